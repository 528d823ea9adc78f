import { effect, inject, signal, untracked } from '@angular/core';
import { estCarte } from '@commun/regles/personnes/statuts';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import { Cotisant } from './cotisant';
import { direCartes, direMois } from './phrases-versement';
import { RecusRemis } from './recus-remis';
import { SuitesVersement, anneeDeCarte } from './suites-versement';
import { type LignePayee, idsDe } from './versement';
import { VersementsGardes } from './versements-gardes';

/** Finit les versements restés sans réponse, ou sans reçu, dès que la liste du groupe les montre. */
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

  private async reprendre(id: string): Promise<boolean> {
    // Relu ici : un autre onglet vient peut-être de le finir, ou un autre groupe de s'ouvrir.
    const garde = this.gardes.du(this.g.uid, this.g.groupeId()).get(id);
    if (!garde) return true;
    const vues = this.cotisant.cots().filter((fiche) => garde.cles[fiche.id]);
    const personnes = new Map(this.cotisant.tous().map((p) => [String(p.id), p]));
    const payeur = personnes.get(garde.payeurId);
    const lignes = vues.flatMap((fiche): LignePayee[] => {
      const p = personnes.get(String(fiche.membreId));
      // Un autre a pu payer le même mois : sa fiche a sa propre clé.
      return p && fiche.cle === garde.cles[fiche.id] ? [{ id: fiche.id, p, fiche }] : [];
    });
    const aSuivre = payeur && garde.etape !== 'fini' ? lignes : [];
    const connues = new Set(vues.map((fiche) => fiche.id));
    const reste = Object.keys(garde.cles).filter((fiche) => !connues.has(fiche));
    this.gardes.encaisser(id, idsDe(aSuivre), reste, 'suite');
    if (!payeur || !aSuivre.length) return true;
    const { date = '', tresorier = '' } = aSuivre[0]!.fiche;
    const groupe = this.g.groupeTextes();
    if (!garde.etape) this.annoncer(aSuivre, anneeDeCarte({ date, groupe }));
    return this.suites.faire(id, { ...garde, payeur, date, tresorier, groupe }, aSuivre);
  }

  private annoncer(lignes: readonly LignePayee[], annee: string): void {
    const carte = estCarte(lignes[0]!.fiche);
    this.plateforme.succes(carte ? direCartes(lignes, annee) : direMois(lignes));
  }
}
