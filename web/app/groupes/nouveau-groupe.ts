import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import {
  FormField,
  FormRoot,
  form,
  maxLength,
  min,
  required,
  validate,
} from '@angular/forms/signals';
import { Router } from '@angular/router';
import { aRefuse } from '@commun/donnees/cle-envoi';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { montrerErreurs } from '@commun/kit/formulaire';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import { liesDe, parentDe } from '@commun/regles/personnes/lies';
import { libelleType } from '@commun/regles/groupe/types-groupe';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { HaloOr } from '../plateforme/halo';
import { AjouterGroupe } from './ajouter-groupe';

/** Ce que tient le formulaire ; un champ de nombre vide vaut `null`. */
interface Saisie {
  type: string;
  nom: string;
  prix: number | null;
}

interface GroupeSaisi {
  nom: string;
  prixCarte: number;
  type: string;
}

interface GroupeCree {
  id: string;
  /** Dit à l'écran. */
  texte: string;
}

/** Un groupe de plus pour ce compte : le créer, ou lier celui où l'on a déjà un compte. */
@Component({
  selector: 'w-nouveau-groupe',
  imports: [AjouterGroupe, Boites, EnteteGestion, FormField, FormRoot, HaloOr],
  providers: [Dialogues],
  templateUrl: './nouveau-groupe.html',
  styleUrl: './nouveau-groupe.css',
})
export class NouveauGroupe {
  private readonly serveur = inject(FonctionsServeur);
  private readonly argent = inject(EcrituresArgent);
  private readonly routeur = inject(Router);
  private readonly dialogues = inject(Dialogues);
  private readonly typesG = inject(TypesGroupe);
  protected readonly g = inject(EspaceGestion);

  // ——— Les siens

  private readonly moi = computed(() =>
    this.g.membres()?.find((m) => m.id === this.g.uid || m.adminId === this.g.uid),
  );
  private readonly fiches = computed(() => dejaLa(this.g.membresTous()));
  protected readonly relie = computed(() => !!parentDe(this.moi(), this.fiches()));
  protected readonly lies = computed(() => liesDe(this.moi(), this.fiches()));

  /** Ce que voit la personne dépend des fiches ; le groupe créé, lui, n'en a pas encore. */
  protected readonly pret = computed(
    () => !!this.cree() || (this.g.groupe() !== undefined && !!this.g.membresTous()),
  );

  // ——— Le groupe à créer

  protected readonly types = this.typesG.proposes;
  protected readonly libelleType = libelleType;
  /** Le type choisi, ou le premier quand la liste a changé depuis. */
  private readonly saisie = linkedSignal<readonly { id: string }[], Saisie>({
    source: this.types,
    computation: (types, avant) => {
      const saisie = avant?.value ?? { type: 'dahira', nom: '', prix: null };
      const offert = types.some(({ id }) => id === saisie.type);
      return offert ? saisie : { ...saisie, type: types[0]?.id ?? 'dahira' };
    },
  });
  private readonly type = computed(() => this.typesG.type(this.saisie().type));
  protected readonly perso = computed(() => !this.type().fonctions.membres);
  protected readonly avecCarte = computed(() => !this.perso() && this.type().fonctions.carteMembre);
  private readonly manque = () =>
    this.avecCarte()
      ? 'Veuillez renseigner le nom du groupe et le prix de la carte'
      : 'Veuillez renseigner le nom';

  /** Ses règles disent ce qui manque ; ce qui dépend du compte se vérifie à l'envoi. */
  protected readonly f = form(
    this.saisie,
    (champ) => {
      required(champ.nom, { message: this.manque });
      validate(champ.nom, ({ value }) =>
        value() && !value().trim() ? { kind: 'blanc', message: this.manque() } : null,
      );
      maxLength(champ.nom, 80);
      required(champ.prix, { message: this.manque, when: this.avecCarte });
      min(champ.prix, 0, { message: this.manque, when: this.avecCarte });
    },
    {
      submission: {
        action: () => this.creer(),
        onInvalid: (f) => montrerErreurs(f, (message) => this.dialogues.dire(message, true)),
      },
    },
  );
  /** Ce qui vient d'être créé ; vide : le formulaire se montre. */
  protected readonly cree = signal('');
  /** Le dernier nom resté sans réponse : le groupe qui le porte est peut-être déjà celui-ci. */
  private sansReponse = '';

  /** Appelé une fois les règles passées ; pendant qu'il court, un second envoi ne fait rien. */
  private async creer(): Promise<void> {
    const { type, nom, prix } = this.saisie();
    const groupe = {
      nom: nom.trim(),
      prixCarte: this.avecCarte() ? Math.trunc(prix ?? 0) : 0,
      type,
    };
    const refus = this.refusDe(groupe.nom);
    if (refus) return this.dialogues.dire(refus, true);
    try {
      const { id, texte } = await (this.g.profil()?.clientUid
        ? this.creerSousLeCompte(groupe)
        : this.ecrireGroupe(groupe));
      this.sansReponse = '';
      this.g.ouvrirGroupe(id);
      this.dialogues.dire(texte);
      this.f().reset({ type, nom: '', prix: null });
      this.cree.set(texte);
    } catch (cause) {
      this.sansReponse = aRefuse(cause) ? '' : groupe.nom;
      this.dialogues.dire(texteErreurAppel(cause, 'Création impossible'), true);
    }
  }

  protected ouvrir(): void {
    this.cree.set('');
    void this.routeur.navigateByUrl('/g/accueil');
  }

  private refusDe(nom: string): string {
    const pris = this.g.groupes()?.some((g) => g.nom?.toLowerCase() === nom.toLowerCase());
    if (pris && nom !== this.sansReponse) return 'Un groupe porte déjà ce nom';
    const { clientUid, proprietaire } = this.g.profil() ?? {};
    const dUnAutre = clientUid && !proprietaire && clientUid !== this.g.uid;
    return dUnAutre ? 'Seul le responsable du compte crée un groupe' : '';
  }

  private async creerSousLeCompte(groupe: GroupeSaisi): Promise<GroupeCree> {
    const { groupeId, code } = await this.serveur.agir('gestion', 'creer-groupe', groupe);
    return { id: groupeId, texte: `Groupe « ${groupe.nom} » créé — matricule ${code}` };
  }

  /** Un administrateur sans compte de rattachement écrit le groupe lui-même ; son matricule viendra après. */
  private async ecrireGroupe(groupe: GroupeSaisi): Promise<GroupeCree> {
    const data = { ...groupe, createdAt: HEURE_SERVEUR };
    let id = '';
    await this.argent.creerSaisie('groupes', groupe, (nouvelId) => {
      id = nouvelId();
      return [{ collection: 'groupes', id, type: 'set', creer: true, data }];
    });
    const texte = `Groupe « ${groupe.nom} » créé`;
    this.g.journaliser('ajout', texte, { groupeId: id });
    return { id, texte: `${texte} avec succès` };
  }
}
