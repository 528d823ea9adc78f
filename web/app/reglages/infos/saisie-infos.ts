import { DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { heureServeur } from '@commun/donnees/stockage';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import { erreurMotDePasse } from '@commun/regles/acces/mot-de-passe';
import { formatMontant } from '@commun/regles/argent/montants';
import type { DonneesDe, Ecriture } from '@commun/regles/collections';
import type { Groupe } from '@commun/regles/enregistrements';
import { erreurNomGroupe } from '@commun/regles/groupe/nom-groupe';
import { jourLimiteDe } from '@commun/regles/mois/mois';
import { EcritureEspacee } from '../../etat/gestion/ecriture-espacee';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { lireMdpGroupe } from '../../membres/fiche/compte-connexion';
import { MdpNouveaux } from './mdp-nouveaux';

export type ChampInfos = 'nom' | 'prix' | 'jour' | 'mdp';
type Infos = Record<ChampInfos, string>;

/** Ce qui part ensemble : les champs tapés, avec le groupe où ils l'ont été. */
interface Depart {
  id: string;
  auto: boolean;
  infos: Infos;
  tapes: ReadonlySet<ChampInfos>;
  /** Le mot de passe de départ que l'on connaissait. */
  mdpLu: string;
}

const VIDE: Infos = { nom: '', prix: '', jour: '', mdp: '' };
const PHRASE = {
  'permission-denied': "Accès refusé : votre compte n'a pas le droit de faire cette modification",
  autre: 'Enregistrement impossible',
};

/**
 * Ce qui se tape dans les infos du groupe. Un champ quitté s'enregistre (`auto`) ; le bouton le fait
 * aussi, le dit, et donne le mot de passe de départ à qui n'est jamais venu.
 */
export class SaisieInfos {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly dialogues = inject(Dialogues);
  private readonly nouveaux = new MdpNouveaux();
  private readonly ecritures = new EcritureEspacee();

  private readonly _infos = signal<Infos>(VIDE);
  readonly infos = this._infos.asReadonly();
  readonly etat = signal<{ texte: string; erreur?: boolean } | null>(null);
  readonly envoi = signal<'auto' | 'main' | null>(null);

  private readonly bloque: () => boolean;
  private groupeVu: string | null = null;
  private mdpLu = '';
  /**
   * Tapés depuis le dernier enregistrement : la fiche du groupe ne les remplace plus. Les autres la
   * suivent encore : quitter un champ n'y remet pas ce qu'un autre appareil vient de changer.
   */
  private readonly tapes = new Set<ChampInfos>();
  /** Demandé pendant un envoi. Le groupe ou la page quittés, il part quand même, de là où il fut tapé. */
  private aRefaire: 'auto' | 'main' | null = null;
  private readonly laisses: Depart[] = [];
  private vivant = true;

  constructor(bloque: () => boolean) {
    this.bloque = bloque;
    inject(DestroyRef).onDestroy(() => {
      this.laisser();
      this.vivant = false;
    });
    effect(() => {
      const groupe = this.g.groupe();
      untracked(() => this.suivre(groupe));
    });
    // Changé sur un autre appareil, l'ancien n'ouvrirait plus rien : il ne se donne plus à personne.
    const depart = this.k.ecouterDocSelon(() => {
      const id = this.g.groupeId();
      return id && !this.bloque() ? { collection: 'motsDePasse', id: `groupe_${id}` } : null;
    });
    effect(() => {
      const doc = depart();
      untracked(() => {
        if (doc?.mdp && doc.id === `groupe_${this.groupeVu}`) this.noterMdp(doc.mdp);
      });
    });
  }

  saisir(champ: ChampInfos, valeur: string): void {
    this.tapes.add(champ);
    this._infos.update((infos) => ({ ...infos, [champ]: valeur }));
  }

  /** Le champ est quitté. */
  quitter(): void {
    if (this.tapes.size) void this.enregistrer(true);
  }

  async enregistrer(auto: boolean): Promise<void> {
    const groupe = this.g.groupe();
    if (!groupe || this.bloque()) return;
    // Toucher le bouton quitte d'abord le champ : l'appui ne doit pas se perdre dans cet envoi-là.
    if (this.envoi()) this.aRefaire = auto ? (this.aRefaire ?? 'auto') : 'main';
    else await this.envoyer(this.depart(groupe.id, auto));
  }

  private depart(id: string, auto: boolean): Depart {
    return { id, auto, infos: this._infos(), tapes: new Set(this.tapes), mdpLu: this.mdpLu };
  }

  private async envoyer(depart: Depart): Promise<void> {
    const { id, auto, infos, tapes } = depart;
    const [nom, mdp] = [infos.nom.trim(), infos.mdp];
    const [prixCarte, jourLimite] = [parseInt(infos.prix, 10), parseInt(infos.jour, 10)];
    const mdpChange = this.g.estAdmin && tapes.has('mdp') && mdp !== depart.mdpLu;
    const refus = this.refus(id, nom, prixCarte, jourLimite) || (mdpChange ? refusMdp(mdp) : '');
    if (refus) {
      this.direRefus(refus, id, auto);
      return this.reprendre();
    }
    // Les autres champs ont pu changer sur un autre appareil.
    const data: DonneesDe<'groupes'> = {};
    if (tapes.has('nom')) data.nom = nom;
    if (tapes.has('prix')) data.prixCarte = prixCarte;
    if (tapes.has('jour')) data.jourLimite = jourLimite;

    const ops: Ecriture[] = [];
    if (Object.keys(data).length) ops.push({ collection: 'groupes', id, type: 'update', data });
    if (mdpChange) ops.push(this.ecritureMdp(id, mdp));

    const montant = formatMontant(prixCarte);
    const texte = `Infos du groupe « ${nom} » : carte de membre ${montant}, cotisation avant le ${jourLimite} du mois`;
    this.envoi.set(auto ? 'auto' : 'main');
    try {
      await this.ecritures.ecrire(ops, { texte, groupeId: id, seul: auto });
    } catch (cause) {
      this.envoi.set(null);
      const tu = auto && !(this.ici(id) && this.aRefaire === 'main');
      if (this.ici(id)) this.aRefaire = null;
      this.direRefus(texteErreurAppel(cause, PHRASE), id, tu);
      return this.reprendre();
    }
    this.envoi.set(null);
    if (mdpChange && this.ici(id)) this.mdpLu = mdp;
    if (this.ici(id)) this.apresEnvoi(infos, auto);
    if (!auto) {
      this.dialogues.dire(
        `Infos du groupe enregistrées — carte de membre ${montant}, cotisation à payer avant le ${jourLimite} de chaque mois`,
      );
    }
    if (this.g.estAdmin && (!auto || mdpChange)) void this.nouveaux.appliquer(id, mdpChange);
    this.reprendre();
  }

  /** Ce qui fut demandé pendant l'envoi. */
  private reprendre(): void {
    const laisse = this.laisses.shift();
    if (laisse) return void this.envoyer(laisse);
    const suite = this.aRefaire;
    this.aRefaire = null;
    if (suite && this.vivant) void this.enregistrer(suite === 'auto');
  }

  private laisser(): void {
    if (this.aRefaire && this.groupeVu)
      this.laisses.push(this.depart(this.groupeVu, this.aRefaire === 'auto'));
    this.aRefaire = null;
  }

  private suivre(groupe: Groupe | null | undefined): void {
    const id = groupe?.id ?? null;
    if (id !== this.groupeVu) {
      this.laisser();
      this.groupeVu = id;
      this.tapes.clear();
      this.mdpLu = '';
      this.etat.set(null);
      this._infos.set(VIDE);
      if (id) void this.lireMdp(id);
    }
    const prix = groupe?.prixCarte;
    const lues: Partial<Infos> = {
      nom: groupe?.nom ?? '',
      prix: String(typeof prix === 'number' ? prix : 0),
      jour: String(jourLimiteDe(groupe)),
    };
    for (const champ of this.tapes) delete lues[champ];
    this._infos.update((infos) => ({ ...infos, ...lues }));
  }

  private async lireMdp(id: string): Promise<void> {
    // Sans lui, le champ reste vide et n'est pas écrit tant que personne n'y tape.
    const lu = await lireMdpGroupe(this.k, id).catch(() => '');
    if (lu && !this.mdpLu && this.ici(id)) this.noterMdp(lu);
  }

  private noterMdp(mdp: string): void {
    this.mdpLu = mdp;
    if (!this.tapes.has('mdp')) this._infos.update((infos) => ({ ...infos, mdp }));
  }

  private ecritureMdp(groupeId: string, mdp: string): Ecriture {
    const data = { mdp, majLe: heureServeur(), majPar: this.g.uid };
    return { collection: 'motsDePasse', id: `groupe_${groupeId}`, type: 'set', data };
  }

  private refus(id: string, nom: string, prix: number, jour: number): string {
    if (!nom) return 'Le nom du groupe est obligatoire';
    const reserve = erreurNomGroupe(nom);
    if (reserve) return reserve;
    const forme = (texte = '') => texte.trim().toLowerCase();
    if (this.g.groupes()?.some((autre) => autre.id !== id && forme(autre.nom) === forme(nom))) {
      return 'Un autre groupe porte déjà ce nom';
    }
    if (!(prix >= 0)) return 'Saisissez le prix de la carte de membre';
    if (!(jour >= 1 && jour <= 28)) return 'Date limite de la cotisation : un jour de 1 à 28';
    return '';
  }

  private direRefus(texte: string, id: string, auto: boolean): void {
    const ici = this.ici(id);
    if (ici) this.etat.set({ texte: `⚠ ${texte}`, erreur: true });
    if (!ici || !auto) this.dialogues.dire(texte, true);
  }

  private apresEnvoi(envoyees: Infos, auto: boolean): void {
    const actuelles = this._infos();
    for (const champ of this.tapes) {
      if (actuelles[champ] === envoyees[champ]) this.tapes.delete(champ);
    }
    this.etat.set({ texte: auto ? '✓ Enregistré automatiquement' : '✓ Enregistré' });
    if (this.aRefaire !== 'main') this.aRefaire = this.tapes.size ? 'auto' : null;
  }

  /** Ce groupe est encore celui des champs. */
  private ici(id: string): boolean {
    return this.vivant && this.groupeVu === id;
  }
}

function refusMdp(mdp: string): string {
  const erreur = erreurMotDePasse(mdp);
  return erreur && `Mot de passe par défaut : ${erreur.charAt(0).toLowerCase()}${erreur.slice(1)}`;
}
