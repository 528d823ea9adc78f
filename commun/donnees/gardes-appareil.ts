import { heureJuste } from '@commun/regles/mois/heure-juste';
import { ecrireCle, lireCle, lireJson } from './stockage';

/**
 * Ce que l'appareil garde jusqu'à ce qu'un travail soit fini, ou trop vieux (`jusqua`, en
 * millisecondes) ; tous ses onglets le lisent. Sans stockage, la page seule s'en souvient.
 */
export class GardesAppareil<T extends { jusqua: number }> {
  private readonly cle: string;
  /** Ce que le stockage a refusé. */
  private secours: Record<string, T> | null = null;

  constructor(cle: string) {
    this.cle = cle;
  }

  toutes(): Record<string, T> {
    const gardees = this.secours ?? lireJson<Record<string, T>>(this.cle) ?? {};
    const maintenant = heureJuste();
    return Object.fromEntries(
      Object.entries(gardees).filter(([, { jusqua }]) => jusqua > maintenant),
    );
  }

  lire(id: string): T | null {
    return this.toutes()[id] ?? null;
  }

  garder(id: string, valeur: T): void {
    this.ecrire({ ...this.toutes(), [id]: valeur });
  }

  oublier(id: string): void {
    const autres = this.toutes();
    delete autres[id];
    this.ecrire(autres);
  }

  private ecrire(gardees: Record<string, T>): void {
    const texte = Object.keys(gardees).length ? JSON.stringify(gardees) : '';
    ecrireCle(this.cle, texte || null);
    this.secours = lireCle(this.cle) === texte ? null : gardees;
  }
}
