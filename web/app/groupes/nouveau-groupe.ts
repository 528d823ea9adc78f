import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import { idAleatoire } from '@commun/regles/argent/ecritures';
import { liesDe, parentDe } from '@commun/regles/personnes/lies';
import { nomComplet } from '@commun/regles/personnes/noms';
import { libelleType } from '@commun/regles/groupe/types-groupe';
import { EspaceGestion } from '../gestion/etat/espace-gestion';
import { EnteteGestion } from '../gestion/etat/entete-gestion';
import { HaloOr } from '../plateforme/halo';
import { AjouterGroupe } from './ajouter-groupe';

interface GroupeSaisi {
  nom: string;
  prixCarte: number;
  type: string;
}

interface GroupeCree {
  id: string;
  /** Dit à l'écran, et dans le journal. */
  texte: string;
  journal: string;
}

/** Un groupe de plus pour ce compte : le créer, ou lier celui où l'on a déjà un compte. */
@Component({
  selector: 'w-nouveau-groupe',
  imports: [AjouterGroupe, Boites, EnteteGestion, HaloOr],
  providers: [Dialogues],
  templateUrl: './nouveau-groupe.html',
  styleUrl: './nouveau-groupe.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NouveauGroupe {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);
  private readonly dialogues = inject(Dialogues);
  private readonly typesG = inject(TypesGroupe);
  protected readonly g = inject(EspaceGestion);

  // ——— Les siens

  private readonly moi = computed(() =>
    this.g.membres()?.find((m) => m.id === this.g.uid || m.adminId === this.g.uid),
  );
  private readonly fiches = computed(() => this.g.membresTous() ?? []);
  /** Le membre sous qui ce compte est lié : lui seul peut ajouter un groupe. */
  protected readonly parent = computed(() => {
    const parent = parentDe(this.moi(), this.fiches());
    return parent && nomComplet(parent);
  });
  protected readonly lies = computed(() =>
    liesDe(this.moi(), this.fiches())
      .filter((m) => m.actif !== false && m.id !== this.g.uid)
      .map((m) => ({ uid: m.id, nom: nomComplet(m) })),
  );

  /** Ce que voit la personne dépend des fiches ; le groupe créé, lui, n'en a pas encore. */
  protected readonly pret = computed(
    () => !!this.cree() || (this.g.groupe() !== undefined && !!this.g.membresTous()),
  );

  // ——— Le groupe à créer

  protected readonly types = this.typesG.proposes;
  protected readonly libelleType = libelleType;
  protected readonly choix = signal('dahira');
  /** Le type choisi, ou le premier quand la liste a changé depuis. */
  protected readonly type = computed(() => {
    const [premier] = this.types();
    const choisi = this.types().find((t) => t.id === this.choix());
    return choisi ?? premier ?? this.typesG.type('dahira');
  });
  protected readonly perso = computed(() => !this.type().fonctions.membres);
  protected readonly avecCarte = computed(() => !this.perso() && this.type().fonctions.carteMembre);
  protected readonly nom = signal('');
  protected readonly prix = signal('');
  protected readonly envoi = signal(false);
  /** Ce qui vient d'être créé ; vide : le formulaire se montre. */
  protected readonly cree = signal('');

  protected async creer(): Promise<void> {
    if (this.envoi()) return;
    const groupe = {
      nom: this.nom().trim(),
      prixCarte: this.avecCarte() ? parseInt(this.prix(), 10) : 0,
      type: this.type().id,
    };
    const erreur = this.erreurDe(groupe);
    if (erreur) return this.dialogues.dire(erreur, true);
    this.envoi.set(true);
    try {
      const { id, texte, journal } = await (this.g.profil()?.clientUid
        ? this.creerSousLeCompte(groupe)
        : this.ecrireGroupe(groupe));
      this.g.ouvrirGroupe(id);
      this.dialogues.dire(texte);
      void this.g.journaliser('ajout', journal, { groupeId: id });
      this.nom.set('');
      this.prix.set('');
      this.cree.set(texte);
    } catch (cause) {
      this.dialogues.dire(enErreurApi(cause).message || 'Création impossible', true);
    } finally {
      this.envoi.set(false);
    }
  }

  protected ouvrir(): void {
    this.cree.set('');
    void this.routeur.navigateByUrl('/g/accueil');
  }

  private erreurDe({ nom, prixCarte }: GroupeSaisi): string {
    if (!nom || Number.isNaN(prixCarte)) {
      return this.avecCarte()
        ? 'Veuillez renseigner le nom du groupe et le prix de la carte'
        : 'Veuillez renseigner le nom';
    }
    const pris = this.g.groupes()?.some((g) => g.nom?.toLowerCase() === nom.toLowerCase());
    if (pris) return 'Un groupe porte déjà ce nom';
    const { clientUid, proprietaire } = this.g.profil() ?? {};
    const dUnAutre = clientUid && !proprietaire && clientUid !== this.g.uid;
    return dUnAutre ? 'Seul le responsable du compte crée un groupe' : '';
  }

  private async creerSousLeCompte(groupe: GroupeSaisi): Promise<GroupeCree> {
    const { groupeId, code } = await this.k.appel<{ groupeId: string; code: string }>(
      'POST',
      '/.netlify/functions/gestion',
      { action: 'creer-groupe', ...groupe },
    );
    const fait = `Groupe « ${groupe.nom} » créé`;
    return {
      id: groupeId,
      texte: `${fait} — matricule ${code}`,
      journal: `${fait} (code ${code})`,
    };
  }

  /** Un administrateur sans compte de rattachement écrit le groupe lui-même ; son matricule viendra après. */
  private async ecrireGroupe(groupe: GroupeSaisi): Promise<GroupeCree> {
    const id = idAleatoire();
    const data = { ...groupe, createdAt: HEURE_SERVEUR };
    await this.g.ecrire([{ collection: 'groupes', id, type: 'set', creer: true, data }]);
    const journal = `Groupe « ${groupe.nom} » créé`;
    return { id, texte: `${journal} avec succès`, journal };
  }
}
