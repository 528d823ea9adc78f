import { computed, inject, linkedSignal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { reessayer } from '@commun/donnees/ecritures-argent';
import { modifierSousVersion } from '@commun/donnees/sous-version';
import { Dialogues } from '@commun/kit/dialogues';
import { erreurNatures, lireNatures, naturesAEnregistrer } from '@commun/regles/argent/natures';
import type { ChampsDe, Ecriture } from '@commun/regles/collections';
import type { NatureEntree } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

export type Nature = Omit<NatureEntree, 'releve'>;

export interface ChangementNatures {
  /** Reçoit la liste la plus récente, que la personne n'a peut-être pas encore vue. */
  appliquer: (natures: Nature[]) => Nature[];
  dit?: string;
}

interface Affichees {
  groupeId: string | null;
  natures: Nature[];
  /** Celles de la fiche du groupe quand elles ont été affichées. */
  fiche: Nature[];
}

const PHRASE = {
  'permission-denied': "Réglage réservé à l'administrateur du groupe",
  autre: 'Enregistrement impossible',
};

const memes = (a: Nature[], b: Nature[]) => JSON.stringify(a) === JSON.stringify(b);

/** Les natures du groupe : montrées aussitôt changées, écrites l'une après l'autre. */
export class ListeNatures {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly dialogues = inject(Dialogues);
  private readonly action = new ActionEnCours();
  readonly enCours = this.action.enCours;

  private readonly bloque: () => boolean;
  /** Une ligne se déplace sous le doigt : rien ne bouge d'autre. */
  private readonly tenue: () => boolean;

  /** Une nature sans nom encore : elle ne vit que sur cet appareil. */
  readonly nouvelle = linkedSignal<string | null, Nature | null>({
    source: this.g.groupeId,
    computation: () => null,
  });
  readonly erreur = linkedSignal({ source: this.g.groupeId, computation: () => '' });

  private readonly duGroupe = computed<Nature[]>(
    () => lireNatures(this.g.groupe()?.naturesEntree),
    { equal: memes },
  );
  private readonly affichees = linkedSignal<Affichees & { occupe: boolean }, Affichees>({
    source: () => {
      const fiche = this.duGroupe();
      const occupe = this.enCours() || this.tenue() || !!this.nouvelle();
      return { groupeId: this.g.groupeId(), natures: fiche, fiche, occupe };
    },
    computation: ({ groupeId, fiche, occupe }, avant) => {
      const suivre = !avant || avant.value.groupeId !== groupeId;
      if (!suivre && (occupe || avant.value.fiche === fiche)) return avant.value;
      return { groupeId, natures: fiche, fiche };
    },
  });
  readonly natures = computed(() => {
    const [{ natures }, nouvelle] = [this.affichees(), this.nouvelle()];
    return nouvelle ? [...natures, nouvelle] : natures;
  });

  private file: Promise<unknown> = Promise.resolve();

  constructor(bloque: () => boolean, tenue: () => boolean) {
    this.bloque = bloque;
    this.tenue = tenue;
  }

  /**
   * `preparer` attend son tour : elle part des natures telles qu'elles sont alors. Le groupe quitté
   * entre-temps, son changement s'y écrit quand même. Vrai une fois écrit.
   */
  enregistrer(preparer: (natures: Nature[]) => ChangementNatures | null): Promise<boolean> {
    const groupeId = this.g.groupeId();
    const { natures } = this.affichees();
    const tour = this.file.then(() => this.ecrire(groupeId, natures, preparer));
    this.file = tour.catch(() => undefined);
    return tour;
  }

  private async ecrire(
    groupeId: string | null,
    vues: Nature[],
    preparer: (natures: Nature[]) => ChangementNatures | null,
  ): Promise<boolean> {
    const ici = groupeId === this.g.groupeId();
    if (!groupeId || (ici && this.bloque())) return false;
    const { natures, fiche } = this.affichees();
    const avant = ici ? natures : vues;
    const changement = preparer(avant);
    if (!changement) return false;
    const { appliquer, dit } = changement;
    const apres = appliquer(avant);
    const erreur = erreurNatures(apres);
    if (ici) this.erreur.set(erreur);
    if (erreur) return false;

    const nouvelle = this.nouvelle();
    if (apres.some(({ id }) => id === nouvelle?.id)) this.nouvelle.set(null);
    this.montrer(groupeId, apres);
    let gardees = avant;
    let ecrites = apres;
    const changer = (data: ChampsDe<'groupes'> | null) => {
      gardees = lireNatures(data?.['naturesEntree']);
      ecrites = appliquer(gardees);
      const refus = erreurNatures(ecrites);
      if (refus) throw new Error(refus);
      return { naturesEntree: naturesAEnregistrer(ecrites) };
    };
    const ligne = dit ? this.ligne(dit, groupeId) : [];
    const doc = { collection: 'groupes', id: groupeId } as const;
    const ecrire = () => modifierSousVersion(this.k, doc, changer, () => ligne);
    // Un changement refait sur la liste qui l'a déjà n'y change rien.
    const fait = await this.action.faire(() => reessayer(ecrire), PHRASE);
    // Sans réponse, il a pu arriver quand même : la fiche du groupe le dit alors avant nous.
    const connues = this.duGroupe() === fiche ? gardees : this.duGroupe();
    // La fiche a déjà pu dépasser notre écriture, avec ce qu'un autre vient d'y ajouter.
    this.montrer(groupeId, fait && memes(connues, gardees) ? ecrites : connues);
    if (!fait) this.dialogues.dire(this.action.erreur(), true);
    else if (dit) this.dialogues.dire(dit);
    return fait;
  }

  private ligne(dit: string, groupeId: string): Ecriture[] {
    const texte = `Natures des entrées : ${dit.replace(/[«»]/g, '"')}`;
    return this.g.ligneJournal('modification', texte, { groupeId });
  }

  private montrer(groupeId: string, natures: Nature[]): void {
    // La fiche du groupe arrivera par le flux : d'ici là, ce qui est montré est plus récent qu'elle.
    if (groupeId === this.g.groupeId()) {
      this.affichees.set({ groupeId, natures, fiche: this.duGroupe() });
    }
  }
}
