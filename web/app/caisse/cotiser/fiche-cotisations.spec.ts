/*
 * Mounts the member sheet's contributions tab, and once the entries page, and checks what the
 * lists make them show. Each test opens the group, creates the component and gives it a member,
 * fills the lists, then runs change detection again before reading or touching the screen through
 * EcranMonte. The shared `tenue` is rebuilt before each test and closed after it, so no list
 * passes from one test to the next.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { CARTE_DE_MEMBRE, MOIS } from '@commun/regles/mois/mois';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { Cotisations } from '../entrees/cotisations';
import { FicheCotisations } from './fiche-cotisations';

let tenue: GestionTenue;
beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

it('qui a réglé ses douze cotisations verse encore à sa tontine', async () => {
  await tenue.ouvrir({ type: 'tontine' });
  const fiche = TestBed.createComponent(FicheCotisations);
  fiche.componentRef.setInput('membreId', 'm');
  const page = TestBed.createComponent(Cotisations);
  for (const ecran of [fiche, page]) ecran.detectChanges();
  // Two turns for the same single participant, so May, touched below, is a month in which this
  // member has a turn.
  const tours = ['2026-05', '2026-06'].map((mois) => ({ mois, membreId: 'm' }));
  tenue.remplir({
    members: [{ id: 'm', prenom: 'Awa', nom: 'Sarr', montant: 1000, profil: 'superviseur' }],
    cotisations: MOIS.map((mois, i) => ({
      ...{ id: mois, membreId: 'm', mois, montant: 1000 },
      date: `2026-0${(i % 6) + 1}-03`,
    })),
    tontines: [
      { id: 't', groupeId: 'g', source: 'tontine', montant: 500, participants: ['m'], tours },
    ],
    ...{ entrees: [], recus: [], prets: [] },
  });
  fiche.detectChanges();
  const vue = new EcranMonte(fiche);
  vue.toucher('Mai');
  // 500 is the tontine's amount; the member's own monthly amount is 1000, so the button can't be
  // showing an ordinary contribution.
  expect(vue.bouton('Cotiser')?.textContent).toMatch(/500\sFCFA/);

  // Il se choisit aussi depuis le journal des entrées.
  page.detectChanges();
  const journal = new EcranMonte(page);
  journal.toucher('Nouvelle entrée');
  journal.toucher("Cotisation d'un membre");
  expect(journal.textes('w-cotisations-choix li b')).toEqual(['Awa Sarr']);
});

it('n’invite à retirer que ce qui fut payé deux fois, ni une carte ni un mois payé par moitiés', async () => {
  await tenue.ouvrir({ debutAnnee: 9 });
  const fiche = TestBed.createComponent(FicheCotisations);
  fiche.componentRef.setInput('membreId', 'm');
  fiche.detectChanges();
  // The id joins month and date, which keeps two payments of the same month as two distinct
  // records.
  const verse = (mois: string, date: string, montant = 1000) => {
    return { id: mois + date, membreId: 'm', mois, date, montant };
  };
  // Three pairs, of which one is a doubling: two cards, March in parts of 600 + 400 = 1000, the
  // member's monthly amount, and February paid twice at 1000.
  tenue.remplir({
    members: [{ id: 'm', prenom: 'Awa', nom: 'Sarr', montant: 1000, profil: 'membre' }],
    cotisations: [
      ...[verse(CARTE_DE_MEMBRE, '2025-11-02'), verse(CARTE_DE_MEMBRE, '2026-01-03')],
      ...[verse('Mars', '2026-03-02', 600), verse('Mars', '2026-03-20', 400)],
      ...[verse('Février', '2026-02-03'), verse('Février', '2026-02-04')],
    ],
    ...{ recus: [], evenements: [] },
  });
  fiche.detectChanges();
  const vue = new EcranMonte(fiche);
  expect(vue.dit()).toContain('1 mois payé plusieurs fois');
  const enTrop = vue.textes('li:has(.w-etiquette.orange) b');
  // The summary counts the month once, but both of its records carry the label.
  expect(enTrop).toEqual(['Février 2026 doublon', 'Février 2026 doublon']);
});

it('ne nomme au bouton que ceux pour qui un mois s’enregistre', async () => {
  await tenue.ouvrir();
  const fiche = TestBed.createComponent(FicheCotisations);
  fiche.componentRef.setInput('membreId', 'khady');
  // The request is set before the lists are filled; the component keeps it pending until they are
  // known and the member is found.
  fiche.componentRef.setInput('cotiser', 1);
  fiche.detectChanges();
  const membre = { nom: 'Diop', montant: 1000, profil: 'membre' };
  tenue.remplir({
    members: [
      { ...membre, id: 'khady', prenom: 'Khady', lies: ['awa', 'ibra'] },
      { ...membre, id: 'awa', prenom: 'Awa' },
      { ...membre, id: 'ibra', prenom: 'Ibra' },
    ],
    cotisations: [{ id: 'c', membreId: 'khady', mois: 'Janvier', date: '2026-01-03' }],
    ...{ recus: [], evenements: [] },
  });
  fiche.detectChanges();
  // January is already paid for the member whose sheet is open, so two people remain: the first is
  // named and the other counted as + 1.
  expect(new EcranMonte(fiche).textes('.envoyer small')).toEqual(['pour Awa Diop + 1']);
});
