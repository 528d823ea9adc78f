import { effect, inject, signal, untracked } from '@angular/core';
import { grouperPar } from '@commun/regles/grouper';
import { estCarte } from '@commun/regles/personnes/statuts';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import { Cotisant } from './cotisant';
import { direCartes, direMois } from './phrases-versement';
import { RecusRemis } from './recus-remis';
import { SuitesVersement, anneeDeCarte } from './suites-versement';
import type { LignePayee } from './versement';
import { type VersementGarde, VersementsGardes } from './versements-gardes';

/** Finit les versements restés sans réponse, dès que la liste du groupe les montre. */
export class RepriseVersements {
  private readonly g = inject(EspaceGestion);
  private readonly gardes = inject(VersementsGardes);
  private readonly plateforme = inject(Plateforme);
  private readonly cotisant = new Cotisant(this.g, signal(''));
  private readonly suites = new SuitesVersement(this.g, new RecusRemis(this.g, this.cotisant));

  constructor() {
    effect(() => {
      // Un autre onglet a pu laisser le sien : on regarde de nouveau chaque minute.
      this.g.minute();
      const gardes = this.gardes.du(this.g.uid, this.g.groupeId());
      // Sans les membres, la fin d'un versement passerait pour faite.
      if (!gardes.size || !this.g.pret() || this.g.erreur() || this.g.lectureSeule()) return;
      const enCaisse = new Set(this.cotisant.cots().map(({ id }) => id));
      for (const [id, { cles }] of gardes) {
        if (!Object.keys(cles).some((fiche) => enCaisse.has(fiche))) continue;
        untracked(() => void this.gardes.tenir(id, () => this.reprendre(id)));
      }
    });
  }

  private async reprendre(id: string): Promise<void> {
    // Relu ici : un autre onglet vient peut-être de le finir, ou un autre groupe de s'ouvrir.
    const garde = this.gardes.du(this.g.uid, this.g.groupeId()).get(id);
    if (!garde) return;
    const enCaisse = this.cotisant.cots().filter((fiche) => garde.cles[fiche.id]);
    const personnes = new Map(this.cotisant.tous().map((p) => [String(p.id), p]));
    const lignes = enCaisse.flatMap((fiche): LignePayee[] => {
      const p = personnes.get(String(fiche.membreId));
      // Un autre a pu payer le même mois : sa fiche a sa propre clé.
      return p && fiche.cle === garde.cles[fiche.id] ? [{ id: fiche.id, p, fiche }] : [];
    });
    // Un reçu demandé avant la coupure se redemande pour les mêmes fiches : le serveur rend le même.
    for (const siennes of grouperPar(lignes, ({ fiche }) => fiche.recuId).values()) {
      await this.finir(garde, siennes);
    }
    this.gardes.oublier(
      id,
      enCaisse.map((fiche) => fiche.id),
    );
  }

  private async finir(garde: VersementGarde, lignes: LignePayee[]): Promise<void> {
    const { date = '', tresorier = '' } = lignes[0]!.fiche;
    const payeur = this.cotisant.tous().find((p) => String(p.id) === garde.payeurId);
    const groupe = this.g.groupeTextes();
    if (!payeur) return;
    const carte = estCarte(lignes[0]!.fiche);
    this.plateforme.succes(
      carte ? direCartes(lignes, anneeDeCarte({ date, groupe })) : direMois(lignes),
    );
    await this.suites.faire({ ...garde, payeur, date, tresorier, groupe }, lignes);
  }
}
