/*
 * Holds which columns a group fills in its import file, and in what order. Ticks and order are
 * read from this device's storage for the open group and saved there on each change, while added
 * columns live in the group's record and go through a versioned write. config joins the three, and
 * the displayed rows are computed from it, so a change to one source reaches the rows without
 * further calls.
 */
import { computed, inject, linkedSignal, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { modifierSousVersion } from '@commun/donnees/sous-version';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import type { ChampsDe, Ecriture } from '@commun/regles/collections';
import {
  COLONNES_BASE,
  type CleBase,
  type ColonneAjoutee,
  type ConfigImport,
  MAX_COLONNES_AJOUTEES,
  colonnesExtras,
  colonnesImport,
  deplacerColonne,
  nouvelleColonne,
  ordreColonnes,
  peutDecocherColonne,
} from '@commun/regles/personnes/colonnes-import';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

const TOUTES: readonly CleBase[] = COLONNES_BASE.map(({ cle }) => cle);
const ORDRE_MAX = 40;

/**
 * The group id is part of both keys, so two groups used on one device keep separate choices.
 */
const cleActives = (groupeId: string) => `wonsara_import_colonnes2_${groupeId}`;
const cleOrdre = (groupeId: string) => `wonsara_import_ordre_${groupeId}`;

/**
 * What storage returns is not assumed to be a list: anything else gives an empty one. Entries
 * become strings, and those past ORDRE_MAX are dropped.
 */
function lireListe(cle: string): string[] {
  const lue = lireJson(cle);
  return Array.isArray(lue) ? lue.slice(0, ORDRE_MAX).map(String) : [];
}

/**
 * Filtering TOUTES rather than the stored list drops unknown keys and restores the base order.
 * Without a first or last name every base column comes back, which also covers a group with
 * nothing stored: ['nom', 'xyz'] gives ['nom'], while ['xyz'] gives them all.
 */
function activesGardees(groupeId: string): readonly CleBase[] {
  const lues = lireListe(cleActives(groupeId));
  const actives = TOUTES.filter((cle) => lues.includes(cle));
  return actives.includes('prenom') || actives.includes('nom') ? actives : TOUTES;
}

export interface LigneColonne {
  cle: string;
  libelle: string;
  /** Sa place dans le fichier ; vide quand elle n'est pas remplie. */
  lettre: string;
  /** Celle du groupe, quand il l'a ajoutée. */
  extra?: ColonneAjoutee;
  cochee: boolean;
  peutBasculer: boolean;
}

/** Les colonnes qu'un groupe remplit dans son fichier : cochées et rangées sur cet appareil. */
export class ColonnesFichier {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly action = new ActionEnCours();

  readonly carteActive = computed(() => this.g.fonctions().carteMembre);
  private readonly extras = computed(() => colonnesExtras(this.g.groupe()?.colonnesMembres));
  /**
   * Writable for basculer, yet read again from storage when the open group changes, so one group's
   * ticks do not follow into the next.
   */
  private readonly actives = linkedSignal(() => activesGardees(this.g.groupeId() ?? ''));
  private readonly ordre = linkedSignal(() => lireListe(cleOrdre(this.g.groupeId() ?? '')));

  /**
   * The card is filtered out here but stays in actives, so its tick is still there if the function
   * is switched back on.
   */
  readonly config = computed((): ConfigImport => ({
    actives: this.actives().filter((cle) => cle !== 'carte' || this.carteActive()),
    extras: this.extras(),
    ordre: this.ordre(),
  }));

  readonly lignes = computed(() =>
    ordreColonnes(this.config())
      .filter((cle) => cle !== 'carte' || this.carteActive())
      .map((cle) => this.ligneDe(cle)),
  );
  readonly place = computed(() => this.extras().length < MAX_COLONNES_AJOUTEES);

  readonly nouvelle = signal('');
  /** La dernière envoyée, tant qu'aucune réponse n'a dit ce qu'elle est devenue. */
  private envoyee: { nom: string; colonne: ColonneAjoutee; ligne: Ecriture[] } | null = null;
  readonly erreur = this.action.erreur;
  readonly enCours = this.action.enCours;

  /**
   * Builds one displayed row. An added column counts as ticked by its mere presence, and an
   * unticked row can be ticked without asking peutDecocherColonne.
   */
  private ligneDe(cle: string): LigneColonne {
    const config = this.config();
    const extra = config.extras.find(({ id }) => id === cle);
    const duNom = cle === 'prenom' || cle === 'nom';
    const cochee = !!extra || config.actives.includes(cle as CleBase);
    // A ticked first or last name also accepts the 'complet' column, and the row then takes that
    // column's letter and label. When nothing matches, the letter stays empty.
    const lue = colonnesImport(config).find((colonne) =>
      extra
        ? colonne.extra === cle
        : colonne.cle === cle || (duNom && cochee && colonne.cle === 'complet'),
    );
    const base = COLONNES_BASE.find((colonne) => colonne.cle === cle)?.libelle ?? '';
    return {
      cle,
      cochee,
      lettre: lue?.lettre ?? '',
      ...(extra && { extra }),
      libelle: extra?.libelle ?? (lue?.cle === 'complet' ? lue.libelle : base),
      peutBasculer: !cochee || peutDecocherColonne(config, cle as CleBase),
    };
  }

  basculer({ cle, cochee, peutBasculer }: LigneColonne): void {
    if (!peutBasculer) return;
    // Rebuilt from TOUTES so the base order holds. The new state is the opposite of the row
    // received, so passing the same row twice does not flip it back.
    this.actives.update((avant) =>
      TOUTES.filter((autre) => (autre === cle ? !cochee : avant.includes(autre))),
    );
    ecrireJson(cleActives(this.g.groupeId() ?? ''), this.actives());
  }

  /** Échange une colonne avec celle qu'on voit au-dessus ou au-dessous. */
  deplacer(cle: string, pas: -1 | 1): void {
    // A step of -1 moves up, 1 moves down.
    let ordre = deplacerColonne(this.config(), cle, pas);
    // La carte n'est pas montrée dans ce groupe : la passer aussi, sinon rien ne semble bouger.
    const passee = ordre[ordre.indexOf(cle) - pas];
    // After a swap, the neighbour passed sits at the new index minus the step: moving b up in [a,
    // b] gives [b, a], and 0 - (-1) = 1 finds a.
    if (passee === 'carte' && !this.carteActive()) {
      ordre = deplacerColonne({ ...this.config(), ordre }, cle, pas);
    }
    this.ordre.set(ordre);
    ecrireJson(cleOrdre(this.g.groupeId() ?? ''), ordre);
  }

  /** Le libellé de la colonne ajoutée, ou rien quand elle ne l'est pas. */
  async ajouter(): Promise<string | null> {
    const nom = this.nouvelle();
    const suite = (extras: ColonneAjoutee[], groupeId: string) => {
      // The same typed name, with that very id and label already in the server's list, means the
      // earlier write went through without its reply arriving. The list is returned unchanged, and
      // envoyee still holds the label to report.
      const deja = this.envoyee?.nom === nom && extras.some(memeQue(this.envoyee.colonne));
      if (deja) return extras;
      const colonne = nouvelleColonne(nom, extras);
      // Thrown so that the action turns it into the message shown by erreur.
      if ('erreur' in colonne) throw new ErreurApi('saisie', colonne.erreur);
      const texte = `Colonne « ${colonne.libelle} » ajoutée aux fiches des membres`;
      const ligne = this.g.ligneJournal('modification', texte, { groupeId });
      // Remembered before the write leaves, as this is what lets a second try recognise it. The
      // journal line is kept with it.
      this.envoyee = { nom, colonne, ligne };
      return [...extras, colonne];
    };
    // The journal line is passed as a function because suite is what fills envoyee; reading it
    // here would give the previous one or nothing.
    const fait = await this.changer(suite, () => this.envoyee?.ligne ?? [], 'Ajout impossible');
    // On failure the typed name and envoyee both stay, ready for another try.
    if (!fait || !this.envoyee) return null;
    const { libelle } = this.envoyee.colonne;
    this.envoyee = null;
    this.nouvelle.set('');
    return libelle;
  }

  retirer({ id, libelle }: ColonneAjoutee): Promise<boolean> {
    const texte = `Colonne « ${libelle} » retirée des fiches des membres`;
    const ligne = this.g.ligneJournal('modification', texte);
    // Matches on the id, so a column someone else has already removed simply leaves the list as it
    // is.
    const suite = (extras: ColonneAjoutee[]) => extras.filter((extra) => extra.id !== id);
    return this.changer(suite, () => ligne, 'Retrait impossible');
  }

  /** Part de la liste du serveur : un autre responsable a pu y ajouter la sienne. */
  private changer(
    suite: (extras: ColonneAjoutee[], groupeId: string) => ColonneAjoutee[],
    ligne: () => readonly Ecriture[],
    phrase: string,
  ): Promise<boolean> {
    // Fixed at the call, so opening another group meanwhile does not redirect the write. Without
    // an open group the answer is false and no action starts.
    const id = this.g.groupeId();
    if (!id) return Promise.resolve(false);
    // A missing record passes null on, and suite is not run for it.
    const changer = (groupe: ChampsDe<'groupes'> | null) =>
      groupe && { colonnesMembres: suite(colonnesExtras(groupe['colonnesMembres']), id) };
    return this.action.faire(
      () => modifierSousVersion(this.k, { collection: 'groupes', id }, changer, ligne),
      phrase,
    );
  }
}

const memeQue = (a: ColonneAjoutee) => (b: ColonneAjoutee) =>
  a.id === b.id && a.libelle === b.libelle;
