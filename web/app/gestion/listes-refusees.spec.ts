/*
 * Checks on each listed page that a list still loading, or refused, is not presented as an empty
 * one. Each case withholds a single list, answers the others with nothing, then refuses it,
 * retries and finally answers. The page must avoid the false statement in the first two states,
 * offer a retry after the refusal, and drop that offer once the answer has come.
 */
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { Depenses } from '../caisse/depenses/depenses';
import { Cotisations } from '../caisse/entrees/cotisations';
import { EtatFinancier } from '../caisse/etat-financier/etat-financier';
import { Journal } from '../caisse/journal/journal';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { AnnoncesEvenements } from '../evenements/annonces-evenements';
import { Commissions } from '../evenements/commissions/commissions';
import { Evenements } from '../evenements/page/evenements';
import { Membres } from '../membres/liste/membres';
import { Envois } from '../messages/envois/envois';
import { Rappels } from '../messages/rappels/rappels';
import { PretsGestion } from '../prets/prets-gestion';
import { TontineGestion } from '../tontine/gestion/tontine-gestion';
import { AccueilGestion } from './accueil/accueil-gestion';

let tenue: GestionTenue;
beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

/**
 * Together with the four lists named in the loop below, these are the lists a case answers, so
 * that the one under test is the only one of them missing.
 */
const TOUTES = [
  ...['entrees', 'commissions', 'journal', 'messagesEnvoyes', 'recus', 'paiements'],
  ...['prets', 'tontines', 'rappels', 'jetonsPush', 'affichesEvenements'],
];

// `faux` is what the page would wrongly say if it took the missing list for an empty one. In `\b0
// FCFA` the word boundary catches a zero amount but not the end of 10 FCFA. `type` is given where
// the case needs a group type other than dahira.
it.each<{ page: Type<unknown>; liste: string; faux: RegExp; type?: string }>([
  { page: AccueilGestion, liste: 'cotisations', faux: /\b0 FCFA/ },
  { page: AccueilGestion, liste: 'entrees', faux: /Caisse[^.…]*\b0 FCFA/ },
  { page: Cotisations, liste: 'cotisations', faux: /Aucune entrée/ },
  { page: Cotisations, liste: 'recus', faux: /contesté/ },
  { page: Depenses, liste: 'depenses', faux: /Aucune dépense|\b0 FCFA/ },
  { page: EtatFinancier, liste: 'entrees', faux: /\b0 FCFA/ },
  { page: Journal, liste: 'journal', faux: /Aucune activité|Tout 0/ },
  { page: Evenements, liste: 'evenements', faux: /Aucun événement/ },
  { page: Commissions, liste: 'commissions', faux: /Aucune commission/ },
  { page: Membres, liste: 'members', faux: /Aucun membre/ },
  { page: Membres, liste: 'tontines', faux: /5 étoiles/, type: 'tontine' },
  { page: Envois, liste: 'messagesEnvoyes', faux: /Aucun message|Tout 0/ },
  { page: Rappels, liste: 'cotisations', faux: /Aucun membre/ },
  { page: PretsGestion, liste: 'prets', faux: /Aucun|\b0 FCFA/, type: 'association' },
  { page: TontineGestion, liste: 'tontines', faux: /Aucune tontine/, type: 'tontine' },
])(
  '$page.name, $liste : ni vide en chargeant, ni vide refusée',
  async ({ page, liste, faux, type }) => {
    await tenue.ouvrir({ type: type ?? 'dahira' }, AnnoncesEvenements);
    const ecran = TestBed.createComponent(page);
    const vue = new EcranMonte(ecran);
    // Renders before reading, so each call sees the effect of the latest answer or refusal.
    const dit = () => {
      ecran.detectChanges();
      return vue.dit();
    };
    // A first render before any answer, so the page starts out with nothing received.
    dit();
    for (const autre of ['members', 'cotisations', 'depenses', 'evenements', ...TOUTES])
      if (autre !== liste) tenue.repondre(autre, []);
    // Still loading: the withheld list has neither answered nor failed.
    expect(dit()).not.toMatch(faux);
    tenue.refuser(liste);
    expect(dit()).toContain('Réessayer');
    expect(dit()).not.toMatch(faux);
    vue.bouton('Réessayer')!.click();
    // The answer comes after the click, and it is empty: from here the page may say so, hence only
    // the retry is checked.
    tenue.repondre(liste, []);
    expect(dit()).not.toContain('Réessayer');
  },
);
