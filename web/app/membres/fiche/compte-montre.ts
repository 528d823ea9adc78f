import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import type { Membre } from '@commun/regles/enregistrements';
import { confirmationRequise } from '@commun/regles/personnes/coordonnees';
import { anneeReglee, gereCommeMembre, profilNormalise } from '@commun/regles/personnes/membres';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { CadreFiche } from './cadre-fiche';

const PROFILS_CARTE_VISITE = ['admin', 'tresorier', 'superviseur'];

/** Le compte que montre la fiche, et ce que la personne connectée peut y faire. */
export class CompteMontre {
  private readonly e = inject(EspaceGestion);
  private readonly cadre: Signal<CadreFiche>;

  readonly id = computed(() => this.cadre().entree() || null);
  readonly nouveau = computed(() => !this.id());
  /** `undefined` tant que les listes manquent, `null` quand aucune ne l'a. */
  readonly compte = computed((): Membre | null | undefined => {
    const id = this.id();
    if (!id) return null;
    const { membres, membresTous, admins } = this.e.listes;
    const dans = (liste?: readonly Membre[]) => liste?.find((m) => String(m.id) === id);
    const trouve = dans(membres.docs()) ?? dans(membresTous.docs());
    // La fiche de membre d'un administrateur n'est pas celle qu'il tient : attendre l'autre.
    const attendue = !admins.docs() && (!trouve || trouve.profil === 'admin');
    if (attendue || !membres.docs()) return undefined;
    return trouve ?? (membres.erreur() || admins.erreur() ? undefined : null);
  });

  // ——— Qui regarde qui

  readonly gestion = this.e.estGestion;
  readonly profil = computed(() => profilNormalise(this.compte()));
  readonly adminCompte = computed(() => this.profil() === 'admin');
  readonly soi = computed(() => this.id() === this.e.uid);
  /** Un responsable qui ne fait que lire, sur sa propre fiche. */
  readonly soiMembre = computed(() => !this.gestion && this.soi() && !this.adminCompte());
  readonly adminGere = computed(() => this.adminCompte() && this.e.adminGerable(String(this.id())));
  /** L'accès de cette personne se gère comme celui d'un simple membre. */
  readonly gereCommeMembre = computed(() => gereCommeMembre(this.profil(), this.avecTours()));
  /** Un groupe de tontine, dont les tours sont ouverts. */
  readonly estTontine = computed(() => this.e.estTontine() && this.avecTours());
  readonly avecTours = computed(() => this.e.fonctions().tontine);

  private readonly existe = computed(() => {
    const compte = this.compte();
    return !!compte && !compte.supprime;
  });
  private readonly actif = computed(() => this.existe() && this.compte()?.actif !== false);

  // ——— Ce qui s'écrit

  readonly modifiable = computed(() => {
    if (!this.gestion || this.e.lectureSeule()) return false;
    if (this.nouveau()) return true;
    return this.existe() && (!this.adminCompte() || this.soi() || this.adminGere());
  });
  readonly persoModifiable = computed(
    () => this.modifiable() || (this.soiMembre() && !this.e.lectureSeule() && this.existe()),
  );
  /** Nommé, pas encore entré : nul ne lui change un contact, et il ne peut pas en confirmer un autre. */
  readonly contactsAttendent = computed(
    () => this.adminGere() && this.compte()?.mdpProvisoire === true,
  );
  /** Un trésorier propose un autre numéro à un responsable ; écrit sans lui, il ouvrirait son compte. */
  readonly telModifiable = computed(() => {
    const gere = this.nouveau() || this.soi() || this.e.estAdmin || this.gereCommeMembre();
    const permis = gere || confirmationRequise(this.compte(), false, 'tel');
    return this.persoModifiable() && !this.contactsAttendent() && permis;
  });
  readonly emailModifiable = computed(() => {
    if (this.nouveau()) return this.modifiable();
    if (this.soi() && this.persoModifiable() && this.actif()) return true;
    const permis =
      !this.adminCompte() || this.soi() || (this.adminGere() && !this.contactsAttendent());
    return this.modifiable() && this.e.estAdmin && permis;
  });
  readonly profilModifiable = computed(
    () => this.modifiable() && this.e.estAdmin && (!this.adminCompte() || this.adminGere()),
  );
  readonly peutTraiter = computed(() => this.gestion && !this.e.lectureSeule());
  readonly peutChangerEtat = computed(
    () =>
      this.e.estAdmin &&
      !this.e.lectureSeule() &&
      this.existe() &&
      !this.adminCompte() &&
      !this.soi(),
  );
  readonly peutCotiser = computed(() => {
    const [compte, cotisations] = [this.compte(), this.e.cotisations()];
    if (!this.peutTraiter() || !this.actif() || !compte || !cotisations) return false;
    const tous = dejaLa(this.e.membresTous());
    return !anneeReglee(compte, tous, cotisations, this.e.anCot(), this.e.debutAnnee());
  });
  /** Changer l'accès d'un autre : lui donner un lien pour choisir son mot de passe. */
  readonly peutMdpAutre = computed(() => {
    if (this.soi() || !this.actif()) return false;
    if (this.e.estAdmin && (!this.adminCompte() || this.adminGere())) return true;
    return this.gestion && !this.adminCompte() && this.gereCommeMembre();
  });
  readonly voitAppareils = computed(
    () => this.existe() && (this.soi() || (this.e.estAdmin && !this.adminCompte())),
  );
  /** Sa carte porte le QR code de sa carte de visite. */
  readonly carteVisite = computed(() => PROFILS_CARTE_VISITE.includes(this.profil()));

  // ——— Lire ou remplir

  /** Mesuré à l'ouverture : tourner le téléphone ne change pas de vue en cours de saisie. */
  private readonly telephone = innerWidth <= 767;
  /** Choisi par la personne ; `null` : selon l'écran et ses droits. */
  readonly edition = signal<boolean | null>(null);
  /** Une coupure du réseau éteint les champs, sans emporter le formulaire ni ce qui s'y tape. */
  private readonly seRemplit = linkedSignal<{ id: string | null; oui: boolean }, boolean>({
    source: () => ({
      id: this.id(),
      oui: this.nouveau() || (!this.telephone && (this.modifiable() || this.soiMembre())),
    }),
    computation: ({ id, oui }, avant) => oui || (avant?.source.id === id && avant.value),
  });
  readonly enEdition = computed(() => this.edition() ?? this.seRemplit());
  readonly lectureTel = computed(() => this.telephone && !this.enEdition() && !this.nouveau());

  constructor(cadre: Signal<CadreFiche>) {
    this.cadre = cadre;
  }
}
