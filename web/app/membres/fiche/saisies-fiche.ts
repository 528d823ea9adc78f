/*
 * Connects the form's text fields to the draft of a new member or to the saved record of an
 * existing one. Display methods read whichever of the two applies. Typing feeds the draft, while
 * leaving a field checks it, then saves it through the shared `SocleFiche`. On leaving, the order
 * matters: a read-only cut-off sets the entry aside first, then rights are checked, then an
 * earlier write of the same field is taken over before values are compared. An e-mail that needs
 * confirming goes to `attente` instead of being saved.
 */
import { signal } from '@angular/core';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import { lireMontant } from '@commun/regles/argent/montants';
import { confirmationRequise } from '@commun/regles/personnes/coordonnees';
import { lireEmail, matriculeUtilise, prochainMatricule } from '@commun/regles/personnes/identite';
import { erreurAnciennete } from '@commun/regles/personnes/membres';
import { entierDe, nettoyerSaisie } from '@commun/regles/textes/saisie';
import { computed } from '@angular/core';
import { dejaLa, estLa } from '@commun/donnees/listes-suivies';
import type { CoordonneesAttente } from './coordonnees-attente';
import type { SocleFiche } from './socle-fiche';

/** Les champs de texte du formulaire. */
export type ChampFiche = 'prenom' | 'nom' | 'mat' | 'montant' | 'anc';

const LONGUEUR_VALEUR = 120;
export const NOM_OBLIGATOIRE = 'Le prénom et le nom sont obligatoires.';
export const MATRICULE_PRIS = 'Ce matricule existe déjà.';

const saisieDe = (evenement: Event) => evenement.target as HTMLInputElement;

/**
 * Ce qui se tape dans le formulaire. Un nouveau membre garde tout dans son brouillon ; pour les autres,
 * chaque champ se vérifie et s'enregistre dès qu'on le quitte.
 */
export class SaisiesFiche {
  private readonly s: SocleFiche;
  private readonly attente: CoordonneesAttente;

  readonly erreurAnc = signal('');
  readonly erreurEmail: CoordonneesAttente['erreurEmail'];

  /** Sans toutes les fiches du groupe, un matricule ou un numéro déjà pris passerait pour libre. */
  readonly fichesConnues = computed(() => this.fiches().every(estLa));
  /** Le prochain matricule libre ; vide tant qu'on ne peut pas le savoir. */
  readonly matSuivant = computed(() => {
    if (!this.fichesConnues()) return '';
    const tous = dejaLa(this.s.e.membresTous());
    const de = (liste: typeof tous) => liste.map(({ matricule }) => matricule);
    const admins = dejaLa(this.s.e.membres()).filter(({ profil }) => profil === 'admin');
    // Administrators are counted with the active members; deleted members go in a separate list,
    // so their numbers are still known to the calculation.
    return prochainMatricule(
      de([...tous.filter((m) => !m.supprime), ...admins]),
      de(tous.filter((m) => m.supprime)),
    );
  });

  constructor(socle: SocleFiche, attente: CoordonneesAttente) {
    this.s = socle;
    this.attente = attente;
    this.erreurEmail = attente.erreurEmail;
  }

  // ——— Ce que montrent les champs

  val(champ: ChampFiche): string {
    // For a new member, the suggested number shows, and follows the lists, until someone types in
    // that field.
    if (this.s.nouveau()) {
      const brouillon = this.s.brouillon();
      return champ === 'mat' && !brouillon.matManuel ? this.matSuivant() : brouillon[champ];
    }
    const { prenom = '', nom = '', matricule, montant, anciennete } = this.s.compte() ?? {};
    switch (champ) {
      case 'prenom':
        // This field shows the whole name: `prenom` "A" with `nom` "B" gives "A B". `changer`
        // saves it whole in `prenom` and empties `nom`, so the two must change together.
        return `${prenom} ${nom}`.trim();
      case 'nom':
        return nom;
      case 'mat':
        return String(matricule ?? '');
      case 'montant':
        return String(lireMontant(montant));
      case 'anc':
        // A year of 0 shows as an empty field, not as "0".
        return String(anciennete || '');
    }
  }

  valChamp(colonne: string): string {
    const { champs } = this.s.nouveau() ? this.s.brouillon() : (this.s.compte() ?? {});
    const valeur = champs?.[colonne];
    return typeof valeur === 'string' || typeof valeur === 'number' ? String(valeur) : '';
  }

  redemanderFiches(): void {
    for (const liste of this.fiches()) if (liste.erreur()) liste.reessayer();
  }

  private fiches() {
    const { membresTous, admins } = this.s.e.listes;
    return [membresTous, admins];
  }

  matriculePris(matricule: string, idIgnore: string | null = null): boolean {
    const admins = dejaLa(this.s.e.membres()).filter(({ profil }) => profil === 'admin');
    return matriculeUtilise(matricule, dejaLa(this.s.e.membresTous()), admins, idIgnore);
  }

  // ——— Pendant la frappe

  saisie(champ: ChampFiche, evenement: Event): void {
    const element = saisieDe(evenement);
    if (champ === 'anc') {
      // Typing "20a245" leaves "2024": non-digits go first, then the cut to four. The year is
      // judged only at four digits, so "202" shows no error yet.
      const annee = element.value.replace(/\D/g, '').slice(0, 4);
      if (element.value !== annee) element.value = annee;
      this.erreurAnc.set(annee.length === 4 ? erreurAnciennete(annee) : '');
    }
    if (!this.s.nouveau()) return;
    // `matManuel` stays set even if the field is emptied again: `val` then shows the draft, no
    // longer the suggestion.
    this.s.noter({ [champ]: element.value, ...(champ === 'mat' && { matManuel: true }) });
  }

  saisieEmail(evenement: Event): void {
    const { value } = saisieDe(evenement);
    this.attente.reprendre('email');
    if (this.s.nouveau()) this.s.noter({ email: value });
    // Rechecked while typing only if an error is already showing, so a half-typed address is not
    // faulted before the field is left.
    if (this.erreurEmail()) this.erreurEmail.set(lireEmail(value).erreur);
  }

  // ——— En quittant un champ

  changer(champ: ChampFiche, evenement: Event): void {
    this.s.sauvegardes.oublierEchec();
    const element = saisieDe(evenement);
    // The retry reads the element again, so it saves what the field holds at that moment, not what
    // it held during the cut-off.
    if (this.s.remettre(element, () => this.changer(champ, evenement))) return;
    const compte = this.s.compte();
    const { modifiable, persoModifiable } = this.s.qui;
    const permis = champ === 'prenom' || champ === 'nom' ? persoModifiable() : modifiable();
    if (!compte) return;
    if (!permis) return this.s.perdre(element.value, this.val(champ));

    const texte = nettoyerSaisie(element.value);
    if (champ === 'prenom' || champ === 'nom') {
      // The names given here must be those written below, because together they form the key of
      // the pending write. If the record shows A while B is still being saved, typing A again
      // looks unchanged; `repris` is then true and A is written after B, which would otherwise
      // win.
      const repris = this.s.reprendre(['prenom', 'nom']);
      if (!texte) marquerChampFaux(element, NOM_OBLIGATOIRE);
      else if (repris || texte !== this.val('prenom'))
        void this.s.enregistrer({ prenom: texte, nom: '' });
    } else if (champ === 'mat') {
      // `reprendre` stays on the left of `&&`: it must run even when the text is unchanged, since
      // it also drops the retry of a failed save.
      if (!this.s.reprendre(['matricule']) && texte === this.val('mat')) return;
      if (this.matriculePris(texte, compte.id)) marquerChampFaux(element, MATRICULE_PRIS);
      else void this.s.enregistrer({ matricule: texte });
    } else if (champ === 'anc') {
      const repris = this.s.reprendre(['anciennete']);
      this.erreurAnc.set(erreurAnciennete(element.value));
      const anciennete = entierDe(element.value);
      if (this.erreurAnc()) marquerChampFaux(element);
      else if (repris || anciennete !== entierDe(compte.anciennete))
        void this.s.enregistrer({ anciennete });
    } else {
      const montant = entierDe(element.value);
      // Un administrateur cotise dans plusieurs groupes, un montant pour chacun.
      const cle = this.s.qui.adminCompte() ? `montants.${this.s.e.groupeId()}` : 'montant';
      if (!this.s.reprendre([cle]) && montant === lireMontant(compte.montant)) return;
      void this.s.enregistrer({ [cle]: montant });
    }
  }

  changerChamp(colonne: string, evenement: Event): void {
    const element = saisieDe(evenement);
    if (this.s.remettre(element, () => this.changerChamp(colonne, evenement))) return;
    const texte = nettoyerSaisie(element.value).slice(0, LONGUEUR_VALEUR);
    if (this.s.nouveau()) {
      // `noter` merges only the top level of the draft, so the other columns are copied here or
      // they would be lost.
      this.s.noter({ champs: { ...this.s.brouillon().champs, [colonne]: texte } });
      return;
    }
    const compte = this.s.compte();
    if (!compte) return;
    if (!this.s.qui.modifiable()) return this.s.perdre(texte, this.valChamp(colonne));
    // Un administrateur a ces valeurs sur sa fiche de membre du groupe, quand il en a une.
    const membre = this.s.e.membresTous()?.some(({ id }) => id === compte.id);
    // `undefined` lets `reprendre` and `enregistrer` fall back to the collection of the record
    // shown. Both must receive the same one, or the earlier write would not be recognised. The
    // dotted key changes this column alone.
    const [cle, collection] = [`champs.${colonne}`, membre ? 'members' : undefined] as const;
    if (!this.s.reprendre([cle], collection) && texte === this.valChamp(colonne)) return;
    void this.s.enregistrer({ [cle]: texte }, collection);
  }

  changerEmail(evenement: Event): void {
    this.s.sauvegardes.oublierEchec();
    const element = saisieDe(evenement);
    if (this.s.remettre(element, () => this.changerEmail(evenement))) return;
    const { email, erreur } = lireEmail(element.value);
    // Done before the error check: even an invalid address cancels the retry of the previous one.
    const repris = this.s.reprendre(['email']);
    this.erreurEmail.set(erreur);
    if (erreur) {
      marquerChampFaux(element);
      return;
    }
    element.value = email;
    const compte = this.s.compte();
    if (this.s.nouveau()) this.s.noter({ email });
    if (!compte) return;
    const actuel = compte.email ?? '';
    if (!this.s.qui.emailModifiable()) return this.s.perdre(email, actuel);
    if (!repris && email === actuel) return;
    if (!confirmationRequise(compte, this.s.qui.soi())) {
      void this.s.enregistrer({ email });
      return;
    }
    // The change is not made yet, so the field returns to the current address. A proposal follows
    // only if the address is neither the current one nor the one already waiting.
    element.value = actuel;
    const dejaDit = [actuel, this.attente.attenteEmail()?.valeur];
    if (!dejaDit.includes(email)) this.attente.proposer('email', { email }, element);
  }
}
