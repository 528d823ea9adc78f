/*
 * Mounts the journal and the contribution tiles on the same two contributions, then reads the text
 * they render. One test lets the clock pass midnight while the journal stays mounted; the other
 * compares the tiles for a single year with the tiles for all years. The fake clock is set before
 * each test and restored after it, along with the stubbed globals.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { chiffresTuiles, journalEntrees } from '@commun/regles/argent/journal-entrees';
import { CotisationsTuiles } from './cotisations-tuiles';
import { EntreesJournal } from './entrees-journal';

// Months count from 0, so this is 12 March 2026, 23:59 local time; the 62 seconds advanced later
// end at 00:01:02 on the 13th.
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 12, 23, 59) }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Same member, same month name, different years: 2026 alone gives 2 000, both together 11 000.
 */
const lignes = () =>
  journalEntrees({
    cotisations: [
      { id: 'a', membreId: 'awa', mois: 'Mars', montant: 2000, date: '2026-03-12' },
      { id: 'b', membreId: 'awa', mois: 'Mars', montant: 9000, date: '2025-03-12' },
    ],
    evenements: [],
    entrees: [],
    membres: [],
    natures: [],
    debut: 0,
  });

it('passé minuit, ce qui fut reçu aujourd’hui l’a été hier', () => {
  const ecran = TestBed.createComponent(EntreesJournal);
  ecran.componentRef.setInput('lignes', lignes());
  const jour = () => {
    ecran.detectChanges();
    return new EcranMonte(ecran).textes('h3')[0];
  };
  expect(jour()).toMatch(/^Aujourd’hui /);
  vi.advanceTimersByTime(62_000);
  expect(jour()).toMatch(/^Hier /);
});

it('le premier poste de toutes les années ne se dit pas celui de l’année', () => {
  // Only `matches` and the event methods are provided, and the stub is in place before the
  // component is created.
  const large = Object.assign(new EventTarget(), { matches: true });
  vi.stubGlobal('matchMedia', () => large);
  const ecran = TestBed.createComponent(CotisationsTuiles);
  const chiffres = { periode: '', collecte: 0, attendu: 0, taux: 0 };
  for (const an of [2026, null]) {
    const entrees = chiffresTuiles(lignes(), an);
    for (const [nom, valeur] of Object.entries({ ...chiffres, an, entrees }))
      ecran.componentRef.setInput(nom, valeur);
    ecran.detectChanges();
    expect(new EcranMonte(ecran).textes('section').at(-1)).toContain(
      an
        ? 'Premier poste 2026Cotisations 2 000 FCFA'
        : 'Premier poste · toutes les annéesCotisations 11 000 FCFA',
    );
  }
});
