import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { OperationEcriture } from '@commun/regles/documents';
import type { Groupe } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { ReglagesPrets } from './reglages-prets';

const groupe = signal<Groupe>({ id: 'g' });
const ecrire = vi.fn<(ops: OperationEcriture[]) => Promise<void>>();
const journaliser = vi.fn<(type: string, texte: string) => Promise<void>>();
let ecran: EcranMonte;
let rendre: () => void;

beforeEach(() => {
  vi.resetAllMocks();
  ecrire.mockResolvedValue();
  groupe.set({ id: 'g' });
  const g = { groupe, groupeId: signal('g'), uid: 'awa', estGestion: true, ecrire, journaliser };
  TestBed.configureTestingModule({ providers: [{ provide: EspaceGestion, useValue: g }] });
  const monte = TestBed.createComponent(ReglagesPrets);
  ecran = new EcranMonte(monte);
  rendre = () => monte.detectChanges();
  rendre();
});

const ecrits = () =>
  ecrire.mock.calls.map(([[op]]) => {
    const { 'prets.majPar': par, 'prets.majLe': le, ...data } = op!.data!;
    expect([par, typeof le]).toEqual(['awa', 'number']);
    return data;
  });
const changer = (id: string, valeur: string) => {
  ecran.champ(id).value = valeur;
  ecran.champ(id).dispatchEvent(new Event('change'));
  rendre();
};
const suite = () => new Promise((fini) => setTimeout(fini));

it('n’écrit que ce qui change, deux fois de suite, et le montre aussitôt', async () => {
  expect(ecran.dit()).toMatch(/100.000 FCFA sur 10 mois → total 100.000 FCFA, soit 10.000 FCFA/);
  ecran.bouton("Appliquer un taux d'intérêt")!.click();
  rendre();
  changer('rp-duree', '6');
  expect(ecran.dit()).toMatch(/sur 6 mois → intérêts 5.000, total 105.000 FCFA, soit 17.500 FCFA/);
  expect(ecrits()).toEqual([{ 'prets.tauxActif': true, 'prets.taux': 5 }, { 'prets.dureeMax': 6 }]);
  await suite();
  expect(journaliser.mock.calls[1]![1]).toBe('Réglages des prêts : 5 % une fois, 6 mois au plus');
});

it('ne garde rien d’un enregistrement manqué : la fiche du groupe revient à l’écran', async () => {
  groupe.set({ id: 'g', prets: { montantMax: 50_000 } });
  rendre();
  ecrire.mockRejectedValueOnce(new ErreurApi('permission-denied', 'Réservé aux responsables'));
  changer('rp-montant', '7a0000000000');
  expect(ecran.champ('rp-montant').value).toMatch(/^700.000.000$/);
  await suite();
  rendre();
  expect(ecran.champ('rp-montant').value).toMatch(/^50.000$/);
  expect(ecran.textes('[role=status]')).toEqual(['⚠ Réservé aux responsables']);
  expect(journaliser).not.toHaveBeenCalled();
  changer('rp-duree', '3');
  expect(ecrits()[1]).toEqual({ 'prets.dureeMax': 3 });
});

it.each([
  ['2,5', 2.5, '2,5'],
  ['150', 100, '100'],
  ['1.2.3', 0, '0'],
])('lit le taux « %s »', (tape, taux, montre) => {
  groupe.set({ id: 'g', prets: { tauxActif: true, taux: 100 } });
  rendre();
  changer('rp-taux', tape);
  expect(ecrits()).toEqual([{ 'prets.taux': taux }]);
  expect(ecran.champ('rp-taux').value).toBe(montre);
});
