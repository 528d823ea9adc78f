/*
 * Checks what the expense form does with an expense prepared by the guide: saving it unaided,
 * cutting a motif that is too long, and notifying the right group. GuideTuvo is replaced by a
 * small object whose prendre hands over the prepared values, with auto deciding whether the form
 * submits itself. GestionTenue supplies the group's data and gives back the writes through
 * ecrites().
 */
import { TestBed } from '@angular/core/testing';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { NouvelleDepense } from './nouvelle-depense';

it('enregistre sans un geste la dépense que le guide a préparée et que la personne a acceptée', async () => {
  // 'Voyage' is expected to come out as 'Autre' below, so this value also covers the fallback for
  // a category the form does not know.
  const p = { motif: 'Bâches', montant: 40_000, categorie: 'Voyage', date: '2026-03-08' };
  const guide = {
    prendre: () => ({ p, auto: true }),
    poserVolet: () => 0,
    noterEnregistree: () => 0,
  };
  const tenue = new GestionTenue();
  await tenue.ouvrir({}, { provide: GuideTuvo, useValue: guide });
  const ecran = TestBed.createComponent(NouvelleDepense);
  // Subscribed before the first rendering: the form submits itself right after it, and an output
  // does not replay what it emitted to a late subscriber.
  const dit = new Promise((fini) => ecran.componentInstance.fermer.subscribe(fini));
  ecran.autoDetectChanges();

  expect(await dit).toBe('Dépense enregistrée avec succès');
  // On an array, toMatchObject also requires the same length and order: the expense, then its
  // journal line, and no third write.
  expect(tenue.ecrites()).toMatchObject([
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
  tenue.fermer();
});

it('un motif préparé trop long se coupe, comme s’il avait été tapé', async () => {
  const p = { motif: 'a'.repeat(300), montant: 500, categorie: 'Voyage', date: '2026-03-08' };
  const guide = { prendre: () => ({ p, auto: false }), poserVolet: () => 0 };
  const tenue = new GestionTenue();
  await tenue.ouvrir({}, { provide: GuideTuvo, useValue: guide });
  const ecran = TestBed.createComponent(NouvelleDepense);
  ecran.autoDetectChanges();
  await ecran.whenStable();
  const motif = (ecran.nativeElement as HTMLElement).querySelector<HTMLInputElement>('#dp_motif')!;
  // Both the limit on the field and the value it received are checked: the attribute restrains
  // typing, while the 300 prepared letters have to be cut to 200 by the code.
  expect([motif.maxLength, motif.value.length]).toEqual([200, 200]);
  tenue.fermer();
});

it('un autre groupe s’ouvre avant la réponse : les responsables du premier sont prévenus', async () => {
  const p = { motif: 'Bâches', montant: 500, categorie: 'Autre', date: '2026-03-08' };
  const guide = {
    prendre: () => ({ p, auto: true }),
    poserVolet: () => 0,
    noterEnregistree: () => 0,
  };
  const tenue = new GestionTenue('admin');
  const profil = { prenom: 'Awa', clientUid: 'chef' };
  tenue.serveur.reponses['v2/moi'] = () => [200, { uid: 'awa', profil }];
  const g = await tenue.ouvrir({}, { provide: GuideTuvo, useValue: guide });
  tenue.repondre('groupes', [
    { id: 'g', nom: 'Dahira' },
    { id: 'h', nom: 'Autre' },
  ]);
  const rama = { id: 'rama', groupeId: 'g', prenom: 'Rama', profil: 'tresorier' };
  tenue.remplir({ admins: [], members: [rama] });
  // The other group opens while the write is still waiting for its reply, and the tick lets the
  // change spread before the reply arrives. The code after the write therefore runs with 'h' open.
  tenue.serveur.reponses['bd/ecrire'] = () => {
    g.ouvrirGroupe('h');
    TestBed.tick();
    return [200, {}];
  };
  TestBed.createComponent(NouvelleDepense).autoDetectChanges();
  const avis = () => tenue.ecrites().filter(({ collection }) => collection === 'rappels');
  // The notice is sent without being awaited by the form, so the test polls until it appears.
  await vi.waitUntil(() => avis().length);
  expect(g.groupeId()).toBe('h');
  // groupeId is still 'g': the group and its members were captured before the write.
  expect(avis()).toMatchObject([{ data: { membreId: 'rama', groupeId: 'g' } }]);
  tenue.fermer();
});
