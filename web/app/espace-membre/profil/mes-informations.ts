/*
 * Lets a member keep their name, phone, email and WhatsApp consent, and derives the texts on their
 * seniority, linked people and commissions. The field handlers tidy or check the input, compare it
 * with the record, and pass what changed to `ecrire`, which updates the member document through
 * `Sauvegardes`. If the network is down the save is put aside, and the constructor's effect
 * resumes it once the space can be written again. `posee` says when the block has settled, so that
 * what follows it can be shown.
 */
import {
  Component,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Valeur } from '@commun/kit/directives/valeur';
import { formatMontant } from '@commun/regles/argent/montants';
import type { DonneesDe } from '@commun/regles/collections';
import type { Membre } from '@commun/regles/enregistrements';
import {
  accordWhatsappDonne,
  accordWhatsappProfil,
  recusOuRappelsWhatsapp,
  whatsappStoppe,
} from '@commun/regles/messages/whatsapp';
import { lireEmail } from '@commun/regles/personnes/identite';
import {
  ROLES_COMMISSION,
  commissionsDuMembre,
  texteAnciennete,
} from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import { erreurTelephone, telGarde } from '@commun/regles/personnes/telephone';
import { nettoyerSaisie } from '@commun/regles/textes/saisie';
import { Sauvegardes } from '../../membres/fiche/sauvegardes';
import { suivreCommissions } from '../commissions/commissions-suivies';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { TelephoneProfil } from './telephone-profil';

/** Ce que le membre tient lui-même, enregistré dès qu'il quitte un champ, et ce que le groupe sait de lui. */
@Component({
  selector: 'w-mes-informations',
  imports: [TelephoneProfil, Valeur],
  templateUrl: './mes-informations.html',
  styleUrl: './mes-informations.css',
})
export class MesInformations {
  protected readonly e = inject(EspaceMembre);
  private readonly k = inject(ClientDonnees);
  protected readonly sauvegardes = new Sauvegardes();

  readonly membre = input.required<Membre>();

  /**
   * The outer trim matters when one part is empty: a first name `Awa Diop` with an empty last name
   * gives `Awa Diop`, without a trailing space that would make `changerNom` see a change.
   */
  protected readonly nom = computed(() => {
    const { prenom = '', nom = '' } = this.membre();
    return `${prenom.trim()} ${nom.trim()}`.trim();
  });
  protected readonly anciennete = computed(() => {
    const { anciennete, inactifJours } = this.membre();
    return texteAnciennete(anciennete, new Date(this.e.aujourdhui()).getFullYear(), inactifJours);
  });
  protected readonly lies = computed(() => this.e.lies().map(nomComplet).join(', '));

  private readonly listeCommissions = suivreCommissions();
  protected readonly commissions = computed(() => {
    const commissions = this.listeCommissions.docs();
    const siennes = commissionsDuMembre(this.membre());
    // Pas encore arrivées, ou refusées : « Aucune » serait faux.
    if (siennes.length && (!commissions || this.listeCommissions.erreur())) return '…';
    return siennes
      .flatMap(({ commissionId, role }) => {
        // A commission missing from the list is dropped rather than shown without a name. The role
        // is added in brackets unless it is the plain `membre`.
        const nom = commissions?.find(({ id }) => id === commissionId)?.nom;
        if (!nom) return [];
        return role === 'membre' ? nom : `${nom} (${ROLES_COMMISSION[role]})`;
      })
      .join(', ');
  });

  /** Le serveur peut envoyer par WhatsApp ; `undefined` avant sa réponse. */
  private readonly waPret = signal<boolean | undefined>(undefined);
  private readonly waDuGroupe = computed(() => recusOuRappelsWhatsapp(this.e.groupe()?.whatsapp));
  /**
   * Offered only when the server can send and the group uses these messages; until the server
   * answers, `undefined` counts as no.
   */
  protected readonly waPropose = computed(() => !!this.waPret() && this.waDuGroupe());
  protected readonly waAccord = computed(() => accordWhatsappDonne(this.membre().whatsapp));
  protected readonly waAide = computed(() => {
    const { tel, whatsapp } = this.membre();
    if (!tel) return "Ajoutez d'abord votre numéro de téléphone.";
    return whatsappStoppe(whatsapp)
      ? 'Vous avez répondu STOP sur WhatsApp. Réactivez pour recevoir de nouveau vos messages.'
      : 'Envoyés par Wonsara. Répondre STOP sur WhatsApp les arrête.';
  });

  /** Tout y est, ou ne viendra pas : ce qui la suit peut se montrer sans être repoussé. */
  readonly posee = linkedSignal<boolean, boolean>({
    source: computed(() => {
      const listes = [this.listeCommissions, this.e.listes.membres];
      const arrivees = listes.every(({ docs, erreur }) => docs() || erreur());
      // Offline settles at once, since nothing more will come. Otherwise both lists must have
      // arrived or failed, and the WhatsApp answer is awaited only if the group uses it; `false`
      // is an answer too, `undefined` is not.
      return (
        this.e.horsLigne() || (arrivees && (this.waPret() !== undefined || !this.waDuGroupe()))
      );
    }),
    // Une liste redemandée ne cache pas ce qui se montrait déjà.
    computation: (posee, avant) => posee || !!avant?.value,
  }).asReadonly();

  protected readonly montant = formatMontant;

  constructor() {
    inject(FonctionsServeur)
      .lire('whatsapp', 'etat', {})
      .then(
        ({ pret }) => this.waPret.set(pret === true),
        // Sans réponse, l'accord ne se propose pas.
        () => this.waPret.set(false),
      );
    // Ce qui n'a pas pu partir attend le retour du réseau.
    effect(() => {
      // `lectureSeule` is the one signal meant to rerun this effect; `finir` runs untracked so
      // that whatever it reads does not trigger it again.
      if (!this.e.lectureSeule()) untracked(() => void this.sauvegardes.finir());
    });
  }

  protected changerNom(champ: HTMLInputElement): void {
    this.sauvegardes.oublierEchec();
    // Must be asked before the comparison below: when a save of these fields is taken up again,
    // the text is written even if it equals the record. The record may still show the old name
    // while a newer one has already left.
    const repris = this.sauvegardes.reprendre('prenom,nom');
    // Runs of spaces shrink to one, so `Awa   Diop` is kept as `Awa Diop` and equals the name as
    // displayed.
    const texte = nettoyerSaisie(champ.value).replace(/\s+/g, ' ');
    if (!texte) {
      this.sauvegardes.dire('⚠ Le prénom et le nom sont obligatoires');
      return;
    }
    champ.value = texte;
    // Le nom entier tient dans le prénom.
    if (repris || texte !== this.nom()) this.ecrire({ prenom: texte, nom: '' });
  }

  protected changerTel(numero: { tel: string; indicatif: string }): void {
    this.sauvegardes.oublierEchec();
    const repris = this.sauvegardes.reprendre('tel,indicatif');
    const { tel, indicatif } = telGarde(this.membre());
    // With no number on the record, a different country alone is not a change: an empty field left
    // after choosing 223 writes nothing.
    const memePays = !tel || numero.indicatif === indicatif;
    if (!repris && numero.tel === tel && memePays) return;
    // Il ouvre son compte avec ce numéro : un pays choisi par erreur ne l'en prive pas.
    const erreur = numero.tel && erreurTelephone(numero.tel, numero.indicatif);
    if (erreur) this.sauvegardes.dire(`⚠ ${erreur}`);
    else this.ecrire({ ...numero });
  }

  protected changerEmail(champ: HTMLInputElement): void {
    this.sauvegardes.oublierEchec();
    const repris = this.sauvegardes.reprendre('email');
    const { email, erreur } = lireEmail(champ.value);
    if (erreur) {
      this.sauvegardes.dire(`⚠ ${erreur}`);
      return;
    }
    champ.value = email;
    // A record without an email compares as an empty string, so leaving the empty field untouched
    // writes nothing.
    if (repris || email !== (this.membre().email ?? '')) this.ecrire({ email });
  }

  protected basculerWa(): void {
    this.ecrire({ whatsapp: accordWhatsappProfil(!this.waAccord()) });
  }

  private ecrire(data: DonneesDe<'members'>): void {
    // The key is the written field names in order: `{ prenom, nom }` gives `prenom,nom`, the very
    // string `changerNom` passes to `reprendre`. Adding or reordering a field in one place means
    // changing the other, or the two no longer speak of the same save.
    const [id, champ] = [this.e.uid, Object.keys(data).join()];
    const envoyer = () => this.k.ecrire([{ collection: 'members', id, type: 'update', data }]);
    // Kept as a function so that it can run now or be handed over for later; the data is the one
    // held at the time of typing.
    const enregistrer = () => void this.sauvegardes.enregistrer(champ, envoyer);
    // Three outcomes: writable, it is saved now; offline, it is put aside with its reason;
    // read-only for another cause, nothing is sent.
    if (!this.e.lectureSeule()) enregistrer();
    // La coupure a éteint le champ pendant la saisie.
    else if (this.e.horsLigne())
      this.sauvegardes.remettre(champ, enregistrer, 'Pas de connexion internet');
  }
}
