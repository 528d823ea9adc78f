import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import type { OperationEcriture } from '@commun/regles/documents';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { NouvelleDepense } from './nouvelle-depense';

it('enregistre sans un geste la dépense que le guide a préparée et que la personne a acceptée', async () => {
  const p = { motif: 'Bâches', montant: 40_000, categorie: 'Voyage', date: '2026-03-08' };
  const envoyees: OperationEcriture[] = [];
  const creerSaisie = (_e: string, _c: unknown, ops: (id: () => string) => OperationEcriture[]) => {
    envoyees.push(...ops(() => 'id'));
    return Promise.resolve('ok');
  };
  const ligneJournal = (_type: string, texte: string) => [
    { collection: 'journal', data: { texte } },
  ];
  const liste = listeTenue([]);
  const g = {
    listes: { cotisations: liste, depenses: liste, evenements: liste, entrees: liste },
    entrees: liste.docs,
    erreur: signal(null),
    fonctions: signal({ depenses: true }),
    groupeId: signal('g'),
    nomTresorier: () => 'Awa Ndiaye',
    notifierResponsables: vi.fn<() => void>(),
    ligneJournal,
  };
  const store = { ...liste, suivre: () => 0, entreesCaisse: () => 0, sortiesCaisse: () => 0 };
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: EcrituresArgent, useValue: { creerSaisie } },
      { provide: GuideTuvo, useValue: { prendre: () => ({ p, auto: true }), poserVolet: () => 0 } },
      { provide: PretsGroupe, useValue: { ...store, groupeId: signal(null) } },
      { provide: TontinesGroupe, useValue: { ...store, groupeId: signal(null) } },
    ],
  });
  const ecran = TestBed.createComponent(NouvelleDepense);
  const dit = new Promise((fini) => ecran.componentInstance.fermer.subscribe(fini));
  ecran.autoDetectChanges();

  expect(await dit).toBe('Dépense enregistrée avec succès');
  expect(envoyees).toMatchObject([
    {
      collection: 'depenses',
      creer: true,
      data: { evenement: 'Bâches', montant: 40_000, categorie: 'Autre', date: '2026-03-08' },
    },
    {
      collection: 'journal',
      data: {
        texte: expect.stringMatching(/« Bâches » : 40\s000\sFCFA \(Autre\) — préparée/) as unknown,
      },
    },
  ]);
});
