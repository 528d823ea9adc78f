/*
 * Turns the draft of a new member into a record, checks it, then creates the account and, where
 * allowed, sends the access by WhatsApp. creer() drives the whole path and stores the result in
 * the shared cree signal; nouvelleSaisie() resets that state for the next person. The internal
 * address in emailAuth ties the attempts together: it survives a failure, so a retry can recognise
 * a member the previous attempt already wrote.
 */
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { type ErreurChamp, marquerErreurs } from '@commun/kit/directives/erreurs-champ';
import type { AccordWhatsapp as Accord, Membre } from '@commun/regles/enregistrements';
import { accesWhatsappActif, accordWhatsappGestion } from '@commun/regles/messages/whatsapp';
import { adresseInterneAleatoire, lireEmail } from '@commun/regles/personnes/identite';
import { erreurAnciennete, gereCommeMembre } from '@commun/regles/personnes/membres';
import {
  erreurTelephone,
  numeroComplet,
  telAffiche,
  telEtIndicatif,
} from '@commun/regles/personnes/telephone';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import { entierDe, nettoyerSaisie } from '@commun/regles/textes/saisie';
import type { AccordWhatsapp } from './accord-whatsapp';
import type { FicheNouvelle, MembreCree } from './brouillon';
import { creerCompteMembre } from './compte-connexion';
import type { MdpFiche } from './mdp-fiche';
import { MATRICULE_PRIS, NOM_OBLIGATOIRE, type SaisiesFiche } from './saisies-fiche';
import type { SocleFiche } from './socle-fiche';
import type { TelephoneFiche } from './telephone-fiche';
import type { ValeursFiche } from './valeurs-fiche';

interface Parties {
  valeurs: ValeursFiche;
  saisies: SaisiesFiche;
  telephone: TelephoneFiche;
  mdp: MdpFiche;
  whatsapp: AccordWhatsapp;
}

/** Fait d'un brouillon vérifié un membre, avec son compte. */
export class CreationMembre {
  private readonly s: SocleFiche;
  private readonly parties: Parties;

  private readonly envoi = new ActionEnCours();
  readonly enCours = this.envoi.enCours;
  readonly erreur = this.envoi.erreur;

  /** Le même tant que ce brouillon n'a pas abouti : un nouvel essai ne fait pas un second membre. */
  private emailAuth = '';

  constructor(socle: SocleFiche, parties: Parties) {
    this.s = socle;
    this.parties = parties;
  }

  async creer(): Promise<void> {
    if (this.enCours() || !this.s.nouveau()) return;
    // Set before the rights check, so this text replaces the error of the last attempt even when
    // creation stops on the next line.
    this.erreur.set(this.s.e.texteLectureSeule());
    if (!this.s.qui.modifiable()) return;
    const groupeId = this.s.e.groupeId();
    if (!groupeId) {
      this.erreur.set("Sélectionnez d'abord un groupe");
      return;
    }
    // The list of members must be there first: without it dejaCree() finds nobody, and an earlier
    // attempt that did succeed would go unnoticed.
    if (!this.parties.saisies.fichesConnues()) {
      this.parties.saisies.redemanderFiches();
      this.erreur.set('Les membres du groupe ne sont pas encore là : réessayez dans un instant.');
      return;
    }
    const fiche = this.ficheDe(groupeId);
    const fautes = this.fautesDe(fiche);
    if (fautes.length) {
      // Errors handed back by marquerErreurs have no field to show them, so the first one becomes
      // the general message.
      const [sansChamp] = marquerErreurs(fautes, this.s.cadre().hote);
      if (sansChamp) this.erreur.set(sansChamp.message);
      return;
    }
    await this.envoi.faire(async () => {
      this.s.cree.set(await this.envoyer(fiche));
      // Cleared only after success. If envoyer() throws, this line is skipped and the next attempt
      // reuses the same address.
      this.emailAuth = '';
    }, texteErreurCompte);
  }

  nouvelleSaisie(): void {
    this.s.recommencer();
    this.s.cree.set(null);
    this.erreur.set('');
    this.parties.saisies.erreurAnc.set('');
    this.parties.saisies.erreurEmail.set('');
    this.emailAuth = '';
  }

  /** La réponse d'un essai d'avant s'est perdue, et le membre y est déjà. */
  private dejaCree(): Membre | undefined {
    // The first test matters when emailAuth is still '': a member stored with an empty address
    // would otherwise match.
    return this.s.e.membresTous()?.find((m) => !!m.emailAuth && m.emailAuth === this.emailAuth);
  }

  /**
   * Builds the record to write. dejaCree() is read before emailAuth is filled in, so a first
   * attempt matches nobody and a retry is matched on the address kept from before.
   */
  private ficheDe(groupeId: string): FicheNouvelle {
    const b = this.s.brouillon();
    // On a retry, the number already stored is kept unless one was typed by hand. If the lost
    // attempt saved 12, the record says 12 again, whatever saisies now offers.
    const matricule =
      (!b.matManuel && this.dejaCree()?.matricule) || this.parties.saisies.val('mat');
    const { email } = lireEmail(b.email);
    const { tel, indicatif } = telEtIndicatif(b.tel, b.ind);
    const colonnes = this.parties.valeurs.colonnes().map(({ id }) => [id, b.champs[id]] as const);
    // Empty columns are dropped; if none remains, champs is left out of the record altogether.
    const champs = Object.fromEntries(colonnes.filter(([, valeur]) => valeur));
    // False when the box is unticked or there is no phone number; spreading false below then adds
    // no whatsapp key.
    const whatsapp: Accord | false = b.wa && !!tel && accordWhatsappGestion(true, true);
    return {
      groupeId,
      matricule: nettoyerSaisie(matricule),
      identifiant: '',
      prenom: nettoyerSaisie(b.prenom),
      nom: '',
      photo: null,
      montant: entierDe(b.montant),
      anciennete: entierDe(b.anc),
      tel,
      indicatif,
      ...(email && { email }),
      profil: this.s.e.estAdmin ? b.profil : this.s.profilDefaut(),
      commissions: [...b.commissions],
      lies: [...b.lies],
      emailAuth: (this.emailAuth ||= adresseInterneAleatoire()),
      ...(whatsapp && { whatsapp }),
      ...(Object.keys(champs).length && { champs }),
    };
  }

  /** Les premières fautes à corriger : celles des champs obligatoires se montrent ensemble. */
  private fautesDe(fiche: FicheNouvelle): ErreurChamp[] {
    const { saisies, telephone } = this.parties;
    const dejaCree = this.dejaCree();
    const obligatoires: ErreurChamp[] = [];
    if (!fiche.prenom) obligatoires.push({ id: 'fi-prenom', message: NOM_OBLIGATOIRE });
    // An amount of 0 counts as missing, except for a tontine group, which may leave it out.
    if (!fiche.montant && !this.s.qui.estTontine()) {
      obligatoires.push({
        id: 'fi-montant',
        message: 'La cotisation mensuelle est obligatoire.',
      });
    }
    if (obligatoires.length) return obligatoires;
    // The member from an earlier attempt is excluded by id, here and for the phone, or a retry
    // would be refused as its own duplicate.
    if (saisies.matriculePris(fiche.matricule ?? '', dejaCree?.id)) {
      return [{ id: 'fi-mat', message: MATRICULE_PRIS }];
    }
    const { tel = '', indicatif = '' } = fiche;
    // An empty number skips both checks: the phone is optional.
    const message =
      tel && (erreurTelephone(tel, indicatif) || telephone.doublon(tel, indicatif, dejaCree?.id));
    if (message) return [{ id: 'fi-tel', message }];

    const { anc, email } = this.s.brouillon();
    // Set even when there is no fault, which clears an old message. The text shows through this
    // signal, so the error returned for the field carries none; the e-mail below works the same
    // way.
    saisies.erreurAnc.set(erreurAnciennete(anc));
    if (saisies.erreurAnc()) return [{ id: 'fi-anc', message: '' }];
    saisies.erreurEmail.set(lireEmail(email).erreur);
    return saisies.erreurEmail() ? [{ id: 'fi-email', message: '' }] : [];
  }

  /**
   * Order matters: the starting password is needed to create the account, and the WhatsApp access
   * needs the uid that creation returns.
   */
  private async envoyer(fiche: FicheNouvelle): Promise<MembreCree> {
    const mdp = await this.parties.mdp.mdpDepart(fiche.groupeId);
    const { groupeId, prenom: nom = '', matricule, tel = '', email = '' } = fiche;
    const numero = matricule ? `matricule ${matricule}` : 'sans matricule';
    const texte = `Membre ${nom} créé (${numero})`;
    const ligne = this.s.e.ligneJournal('ajout', texte, { groupeId });
    const uid = await creerCompteMembre(this.s.k, fiche, mdp, ligne);
    // Needs both the member's agreement on the record and WhatsApp access active for the group;
    // otherwise wa is null.
    const envoyer = fiche.whatsapp && accesWhatsappActif(this.s.e.groupe()?.whatsapp);
    const wa = envoyer ? await this.parties.whatsapp.envoyerAcces(uid) : null;
    // Summary for the screen that follows. The password is included only for someone managed as a
    // plain member, and is '' for others. The identifier is the phone if there is one, else the
    // e-mail: with only an e-mail, parTel is false.
    return {
      uid,
      nom,
      wa,
      mdp: gereCommeMembre(fiche.profil, this.s.qui.avecTours()) ? mdp : '',
      identifiant: tel || email,
      parTel: !!tel,
      num: numeroComplet(fiche),
      tel: telAffiche(fiche, true),
    };
  }
}
