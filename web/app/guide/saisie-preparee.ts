import type { PropositionTuvo } from './proposition-tuvo';

/** Au-delà, la personne est passée à autre chose : rien ne se remplit plus tout seul. */
const VALIDITE_MS = 10_000;

interface Preparee {
  p: PropositionTuvo;
  auto: boolean;
  le: number;
}

/** La saisie que la personne a ouverte, le temps que son écran la prenne. */
export class SaisiePreparee {
  private attendue: Preparee | null = null;

  poser(p: PropositionTuvo, auto: boolean): Preparee {
    return (this.attendue = { p, auto, le: Date.now() });
  }

  /** Celle-là seulement, quand elle est dite : une autre a pu la remplacer. */
  oublier(preparee = this.attendue): void {
    if (this.attendue === preparee) this.attendue = null;
  }

  attendPour(membreId: string): boolean {
    const p = this.valide()?.p;
    return !!p && p.type !== 'depense' && p.membreId === String(membreId);
  }

  prendre<T extends PropositionTuvo['type']>(
    type: T,
    membreId?: string,
  ): { p: Extract<PropositionTuvo, { type: T }>; auto: boolean } | null {
    const preparee = this.valide();
    if (preparee?.p.type !== type) return null;
    const { p, auto } = preparee;
    if (membreId && p.type !== 'depense' && p.membreId !== String(membreId)) return null;
    this.attendue = null;
    return { p: p as Extract<PropositionTuvo, { type: T }>, auto };
  }

  private valide(): Preparee | null {
    return this.attendue && Date.now() - this.attendue.le <= VALIDITE_MS ? this.attendue : null;
  }
}
