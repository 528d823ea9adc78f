import { computed, inject, signal } from '@angular/core';
import { AvisCourant } from '@commun/kit/avis';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';

type Ecriture = () => Promise<unknown>;

/**
 * Ce que la fiche enregistre pendant qu'on la remplit, et la ligne qui le dit. Ce qui a échoué est
 * retenu : « Valider » le refait, et ne referme la fiche qu'une fois tout enregistré.
 */
export class Sauvegardes {
  private readonly avis = inject(AvisCourant);

  private readonly _etat = signal('');
  /** Vide, « Enregistrement… », « ✓ … » ou « ⚠ … ». */
  readonly etat = this._etat.asReadonly();
  /** Ce qui n'a pas abouti, et de quoi le refaire. */
  private readonly manques = signal<ReadonlyMap<string, () => void>>(new Map());
  readonly enregistre = computed(() => !this.manques().size && /^(✓|$)/.test(this.etat()));

  /** La dernière écriture en route de chaque champ. */
  private readonly dernieres = new Map<string, { fin: Promise<boolean> }>();
  private readonly travaux = new Set<Promise<unknown>>();

  /** Un échec se dit aussi en bas de l'écran : la fiche est peut-être déjà refermée. */
  dire(etat: string): void {
    this._etat.set(etat);
    if (etat.startsWith('⚠')) this.avis.erreur(etat.replace(/^⚠\s*/, ''));
  }

  oublierEchec(): void {
    if (this.etat().startsWith('⚠')) this._etat.set('');
  }

  /** Ceci n'a pas abouti : « Valider » le refera, ou le retour du réseau. */
  remettre(champ: string, refaire: () => void, pourquoi = ''): void {
    this.noter(champ, refaire);
    this.dire(pourquoi && `⚠ ${pourquoi}`);
  }

  /**
   * Le champ se corrige à nouveau : ce qui avait échoué ne se refera plus. Vrai quand une autre valeur
   * est partie ou a échoué : celle de la fiche n'est pas la dernière voulue.
   */
  reprendre(champ: string): boolean {
    const autre = this.manques().has(champ) || this.dernieres.has(champ);
    this.noter(champ, null);
    return autre;
  }

  /** Vrai quand c'est enregistré. Deux écritures du même champ se suivent, la dernière reste. */
  enregistrer(champ: string, ecrire: Ecriture): Promise<boolean> {
    this.noter(champ, null);
    this.dire('Enregistrement…');
    const avant = this.dernieres.get(champ)?.fin;
    const celleCi = { fin: Promise.resolve(true) };
    const derniere = () => this.dernieres.get(champ) === celleCi;
    this.dernieres.set(champ, celleCi);
    celleCi.fin = (async () => {
      await avant;
      try {
        await ecrire();
        this.dire('✓ Enregistré automatiquement');
        return true;
      } catch (cause) {
        // Remplacée depuis par une autre saisie, elle n'a plus à être refaite.
        if (derniere()) this.noter(champ, () => void this.enregistrer(champ, ecrire));
        this.dire(`⚠ ${texteErreurCompte(cause)}`);
        return false;
      } finally {
        if (derniere()) this.dernieres.delete(champ);
      }
    })();
    return this.suivre(celleCi.fin);
  }

  /** Fait attendre « Valider » jusqu'à la fin de ce travail. */
  suivre<T>(travail: Promise<T>): Promise<T> {
    this.travaux.add(travail);
    const fini = () => void this.travaux.delete(travail);
    travail.then(fini, fini);
    return travail;
  }

  /** Refait ce qui avait échoué, attend le reste, et dit si tout est enregistré. */
  async finir(): Promise<boolean> {
    const manques = this.manques();
    if (manques.size) this.manques.set(new Map());
    for (const refaire of manques.values()) refaire();
    while (this.travaux.size) await Promise.allSettled(this.travaux);
    return !this.manques().size;
  }

  private noter(champ: string, refaire: (() => void) | null): void {
    if (!refaire && !this.manques().has(champ)) return;
    const manques = new Map(this.manques());
    if (refaire) manques.set(champ, refaire);
    else manques.delete(champ);
    this.manques.set(manques);
  }
}
