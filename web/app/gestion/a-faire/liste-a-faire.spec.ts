import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { MesGroupes } from '../../partage/mes-groupes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ListeAFaire } from './liste-a-faire';

const CLE = 'wonsara_afaire_suivi_g';
const garde = () => Object.keys(JSON.parse(localStorage.getItem(CLE) ?? '{}') as object);

/** Un groupe avec deux reçus contestés ; ses reçus n'ont pas encore répondu. */
function ouvrir({ gere = true, envois = 0, clientUid = '' } = {}) {
  const [recus, admins] = [listeTenue(), listeTenue()];
  const contestes = signal<unknown[]>([]);
  const espace = {
    uid: 'awa',
    estGestion: gere,
    estAdmin: false,
    minute: signal(Date.now()),
    groupeId: signal('g'),
    groupe: signal({ id: 'g', clientUid }),
    anCot: signal(2026),
    fonctions: signal({ membres: true, prets: false, tontine: false, business: false }),
    membres: signal<unknown[]>([]),
    membresTous: signal([]),
    cotisations: signal([]),
    evenements: signal([]),
    wavesSuivis: signal([]),
    recusContestes: contestes,
    listes: { recus, admins, cotisations: listeTenue([]) },
    paiements: { enAttente: listeTenue([]) },
    pret: signal(false),
    erreur: signal(null),
    envoisNonVus: signal(envois),
    ecrire: vi.fn(),
  };
  const k = { ecouterSelon: () => listeTenue([]), ecouterDocSelon: () => signal(null) };
  const groupes = { charger: vi.fn(), liste: signal([]), autres: signal([]) };
  TestBed.configureTestingModule({
    providers: [
      ListeAFaire,
      { provide: EspaceGestion, useValue: espace },
      { provide: ClientDonnees, useValue: k },
      { provide: MesGroupes, useValue: groupes },
      { provide: PretsGroupe, useValue: { suivre: vi.fn(), prets: signal([]) } },
      { provide: TontinesGroupe, useValue: { suivre: vi.fn(), tontines: signal([]) } },
    ],
  });
  const l = TestBed.inject(ListeAFaire);
  const repondre = () => {
    recus.docs.set([]);
    contestes.set([{}, {}]);
    TestBed.tick();
  };
  return { l, espace, repondre };
}

beforeEach(() => localStorage.clear());

it('garde lu ce qui le fut, même quand sa liste arrive après le reste', () => {
  const suivi = { contestes: { sig: 'x', arrive: 1, lu: 2 } };
  suivi.contestes.sig = '2 reçus contestés|Maintenir ou annuler les versements';
  localStorage.setItem(CLE, JSON.stringify(suivi));
  const { l, espace, repondre } = ouvrir();
  espace.pret.set(true);
  TestBed.tick();
  expect([l.elements(), garde()]).toEqual([[], ['contestes']]);
  repondre();
  expect(l.elements()).toMatchObject([{ cle: 'contestes', lu: true }]);
  expect(l.nb()).toBe(0);
});

it('garde lu un retard que les administrateurs, arrivés après les autres, font compter autrement', () => {
  const sig = '2 membres en retard|Relancer par WhatsApp ou notification';
  localStorage.setItem(CLE, JSON.stringify({ retard: { sig, arrive: 1, lu: 2 } }));
  const { l, espace, repondre } = ouvrir({ clientUid: 'c' });
  const [membre, admin] = ['m', 'a'].map((id) => ({ id, montant: 1000 }));
  espace.membres.set([membre]);
  repondre();
  espace.pret.set(true);
  TestBed.tick();
  expect(l.elements().map(({ cle }) => cle)).toEqual(['contestes']);
  espace.membres.set([membre, admin]);
  espace.listes.admins.docs.set([admin]);
  TestBed.tick();
  expect(l.elements().find(({ cle }) => cle === 'retard')).toMatchObject({ lu: true });
});

it('compte le nouveau, le note lu, et l’oublie une fois réglé', () => {
  const { l, espace, repondre } = ouvrir({ envois: 3 });
  repondre();
  // Rien ne s'écrit sur des listes à moitié arrivées.
  expect([l.total(), garde()]).toEqual([4, []]);
  espace.pret.set(true);
  TestBed.tick();
  l.marquerLu('contestes');
  expect([l.total(), garde()]).toEqual([3, ['contestes']]);
  l.ouvrir();
  expect(l.onglet()).toBe('notifs');
  espace.recusContestes.set([]);
  TestBed.tick();
  expect(garde()).toEqual([]);
});

it('ne dit personne en retard quand les cotisations sont refusées', () => {
  const { l, espace } = ouvrir();
  espace.minute.set(new Date(2026, 5, 15).getTime());
  espace.membres.set([{ id: 'm', montant: 1000 }]);
  expect(l.elements()).toMatchObject([{ cle: 'retard', titre: '1 membre en retard' }]);
  espace.listes.cotisations.erreur.set(new ErreurApi('permission-denied', ''));
  expect(l.elements()).toEqual([]);
});

it('n’a rien pour un superviseur', () => {
  const { l, repondre } = ouvrir({ gere: false });
  repondre();
  expect(l.elements()).toEqual([]);
});
