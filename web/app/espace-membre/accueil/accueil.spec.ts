/*
 * Checks the member's home screen against answers fed list by list: what is owed, what can be
 * paid, and what shows while a list is missing or refused. ouvrir sets up the space and mounts the
 * screen, repondre delivers one list and refreshes the view, and arriver delivers the three lists
 * most cases need. The expected counts of late months rest on the fixed date of 10 June 2026.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { RappelsEvenements } from '../evenements/rappels-evenements';
import { Accueil } from './accueil';

/**
 * Three codes for the two labels the cases expect, Orange Money and Carte bancaire: a label is
 * listed once.
 */
const EN_LIGNE = { paiementEnLigne: { actif: true, moyens: ['om-lien', 'om', 'carte'] } };
/**
 * One 2000 payment by awa per month named; the month doubles as the id, so a month should be given
 * once.
 */
const payer = (...mois: string[]): Champs[] =>
  mois.map((m) => ({ id: m, membreId: 'awa', mois: m, montant: 2000, date: '2026-06-01' }));

let tenu: EspaceTenu;
let monte: ComponentFixture<Accueil>;
let ecran: EcranMonte;

// Le 10 juin 2026, sur un téléphone.
beforeEach(() => {
  tenu = new EspaceTenu();
  vi.stubGlobal('matchMedia', undefined);
});
afterEach(() => tenu.fermer());

/**
 * The providers come first, since TestBed refuses new configuration once something has been
 * injected.
 */
function ouvrir(membre: Champs | null = {}, groupe: Champs = EN_LIGNE): void {
  TestBed.configureTestingModule({ providers: [RappelsEvenements] });
  tenu.ouvrir(membre, groupe);
  monte = TestBed.createComponent(Accueil);
  ecran = new EcranMonte(monte);
}
/**
 * valeur tells apart queries on the same collection, as with members for 'awa' and for 'g'.
 */
function repondre(collection: string, docs: Champs[], valeur?: string): void {
  tenu.repondre(collection, docs, valeur);
  monte.detectChanges();
}
function arriver(cotisations: Champs[]): void {
  repondre('cotisations', cotisations);
  repondre('evenements', []);
  repondre('paiements', []);
}

it('sa fiche refusée ne fait pas passer l’année pour impayée', () => {
  ouvrir(null);
  arriver(payer('Janvier'));
  expect(ecran.dit()).toMatch(/Chargement impossible.*Réessayer$/);
});

// The current month counts as due: with nothing paid, January to June make 6 late months. The
// earliest gap is offered first, hence March, and someone up to date may pay July ahead.
it.each([
  {
    cas: 'rien versé',
    verses: [],
    etat: '6 mois de retard',
    propose: 'Janvier · 2 000 FCFA · Orange Money, Carte bancaire',
  },
  {
    cas: 'un mois sauté',
    verses: payer('Janvier', 'Février', 'Avril', 'Mai', 'Juin'),
    etat: '1 mois de retard',
    propose: 'Mars · 2 000 FCFA · Orange Money, Carte bancaire',
  },
  {
    cas: 'à jour',
    verses: payer('Janvier', 'Février', 'Mars', 'Avril', 'Mai', 'Juin'),
    etat: 'À jour',
    propose: 'Juillet · 2 000 FCFA · Orange Money, Carte bancaire',
  },
])('$cas : $etat', ({ verses, etat, propose }) => {
  ouvrir();
  arriver(verses);
  expect(ecran.textes('w-carte-mes-cotisations .w-etiquette')).toEqual([etat]);
  expect(ecran.textes('[data-tuvo="je-cotise"] small')).toEqual([propose]);
});

// A refused list is treated like one still loading: offering a month without knowing the pending
// payments could have it paid twice.
it('ne propose de payer qu’une fois connus les paiements qui attendent', () => {
  ouvrir();
  repondre('cotisations', []);
  repondre('evenements', []);
  expect(ecran.bouton('Payer')).toBeUndefined();
  tenu.refuser('paiements');
  monte.detectChanges();
  expect(ecran.bouton('Payer')).toBeUndefined();
  repondre('paiements', []);
  expect(ecran.bouton('Payer')).toBeDefined();
});

// January to April are paid, leaving May and June. While a payment is pending nothing beyond June
// is offered, so covering both months leaves no proposal rather than July.
it.each([
  { cas: 'tout ce qu’il doit', mois: ['Mai', 'Juin'], propose: [] },
  { cas: 'une partie', mois: ['Mai'], propose: [expect.stringMatching(/^Juin/)] },
])('un paiement en cours pour $cas : seul le reste se propose', ({ mois, propose }) => {
  ouvrir();
  arriver(payer('Janvier', 'Février', 'Mars', 'Avril'));
  const lien = { statut: 'en_attente', fournisseur: 'om-lien', groupeId: 'g', annee: 2026 };
  repondre('paiements', [{ id: 'paiement01234', type: 'cotisation', ...lien, mois }]);
  expect(ecran.textes('[data-tuvo="je-cotise"] small')).toEqual(propose);
});

it('des versements refusés ne sont pas des mois en retard', () => {
  ouvrir();
  repondre('evenements', []);
  tenu.refuser('cotisations');
  monte.detectChanges();
  expect(ecran.dit()).toContain('Chargement impossible');
  expect(ecran.dit()).not.toContain('de retard');
});

// The first cotisations answer concerns awa alone, so Fatou's name can appear while her late
// months are still unknown.
it('les mois d’une personne liée attendent ses versements', async () => {
  ouvrir({ lies: ['fatou'] });
  repondre('cotisations', [], 'awa');
  repondre('evenements', []);
  repondre('members', [{ id: 'awa' }, { id: 'fatou', prenom: 'Fatou', montant: 1000 }], 'g');
  await vi.waitFor(() => {
    monte.detectChanges();
    expect(ecran.dit()).toContain('Fatou');
  });
  // No label yet: counting now would show her as late on months she may have paid.
  expect(ecran.textes('w-mes-lies .w-etiquette')).toEqual([]);
  const mai = { id: 'c', membreId: 'fatou', mois: 'Mai', montant: 1000, date: '2026-05-02' };
  repondre('cotisations', [mai]);
  // May is paid, which leaves January, February, March, April and June.
  expect(ecran.textes('w-mes-lies .w-etiquette')).toEqual(['5 mois de retard']);
});

// Leaving takes a confirmation, and cancelling it removes the confirming button.
it('désactivé, on demande à revenir ; deux touches pour partir', async () => {
  ouvrir({ actif: false });
  arriver([]);
  expect(ecran.bouton('Payer')).toBeUndefined();
  ecran.toucher('Quitter le groupe');
  expect(ecran.dit()).toContain('Quitter définitivement ?');
  ecran.toucher('Annuler');
  expect(ecran.bouton('Oui, quitter')).toBeUndefined();
  ecran.bouton('Demander la réactivation')!.click();
  const envoyes = () => tenu.serveur.demandes.filter(({ chemin }) => chemin === 'espace');
  await vi.waitFor(() => {
    monte.detectChanges();
    expect(ecran.dit()).toContain('Demande de réactivation envoyée');
  });
  // A single entry also shows that the cancelled departure sent nothing.
  expect(envoyes().map(({ corps }) => corps['action'])).toEqual(['demande-reactivation']);

  // Traitée par un responsable, la demande peut se refaire.
  const fiche = { id: 'awa', montant: 2000, actif: false };
  // The button follows the record: disabled while demandeReactivation is present, enabled again
  // once it is gone.
  repondre('members', [{ ...fiche, demandeReactivation: { le: 1 } }], 'awa');
  expect(ecran.bouton('Demander la réactivation')!.disabled).toBe(true);
  repondre('members', [fiche], 'awa');
  expect(ecran.bouton('Demander la réactivation')!.disabled).toBe(false);
});
