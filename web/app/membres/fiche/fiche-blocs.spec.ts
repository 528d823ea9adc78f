/*
 * Checks blocks of the member panel whose content depends on lists that arrive late, change or are
 * refused. Each case opens a panel with `FicheOuverte`, sends a new answer or a refusal through
 * the held subscriptions, and reads the screen again.
 */
import { TestBed } from '@angular/core/testing';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FicheOuverte } from './essais/fiche-ouverte';

const modou = { id: 'm1', prenom: 'Modou', nom: 'Ndiaye', montant: 2000 };

// Undoes the globals and spies set by `FicheOuverte`, and destroys the mounted panel, before the
// next case.
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Le bas de la fiche arrive d'habitude un instant après le haut. */
function montrerTout(fiche: FicheOuverte): void {
  fiche.f.montree.set(true);
  TestBed.tick();
}

it('ne dit pas sa carte impayée quand les cotisations sont refusées', async () => {
  const fiche = await FicheOuverte.de('m1', { membres: [modou] });
  // Leaves the form for the reading view, where the card is drawn.
  fiche.f.edition.set(false);
  TestBed.tick();
  // The fixture has answered `cotisations` with an empty list, so unpaid is a known fact here.
  // After the refusal nothing is known any more, and the card shows « … » instead.
  expect(fiche.ecran.dit()).toContain('Carte payée leNon payée');
  const refus = new ErreurApi('permission-denied', 'Refusé', 403);
  for (const suivi of fiche.suivis.de('cotisations')) suivi.refuser(refus);
  TestBed.tick();
  expect(fiche.ecran.dit()).toContain('Carte payée le…');
});

it('attend les membres du groupe avant de proposer d’en lier un', async () => {
  const fiche = await FicheOuverte.de(null, { admins: null, membres: [modou] });
  const recherche = () => fiche.ecran.hote.querySelector('[role=combobox]');
  montrerTout(fiche);
  expect(fiche.ecran.textes('h3')).toContain('Membres liés');
  // The heading is there but the search is not: `admins` has not answered, so the group's people
  // are not all known.
  expect(recherche()).toBeNull();
  fiche.repondre('admins', []);
  expect(recherche()).not.toBeNull();
});

it('oublie la commission choisie quand un autre responsable la retire du groupe', async () => {
  const [social, accueil] = [
    { id: 'c1', nom: 'Social' },
    { id: 'c2', nom: 'Accueil' },
  ];
  const fiche = await FicheOuverte.de('m1', { membres: [modou], commissions: [social, accueil] });
  const trouver = (libelle: string) =>
    fiche.ecran.hote.querySelector<HTMLInputElement>(`[aria-label="${libelle}"]`);
  montrerTout(fiche);
  const choix = trouver('Commission à ajouter')!;
  choix.value = 'c1';
  choix.dispatchEvent(new Event('change'));
  TestBed.tick();
  const ajouter = trouver('Ajouter la commission')!;
  expect(ajouter.disabled).toBe(false);
  // « Social » (c1) was chosen; the new list holds c2 alone, so the choice falls back to none and
  // the button goes out.
  fiche.repondre('commissions', [accueil]);
  expect(ajouter.disabled).toBe(true);
});

it('distingue par leur numéro deux membres liés du même nom, sans matricule', async () => {
  const awa = { prenom: 'Awa', nom: 'Diop' };
  const membres = [
    { ...modou, lies: ['a', 'b'] },
    { ...awa, id: 'a', tel: '77 123 45 67' },
    { ...awa, id: 'b', matricule: 'M2', tel: '78 000 00 00' },
  ];
  const fiche = await FicheOuverte.de('m1', { membres });
  montrerTout(fiche);
  // Member a has no matricule and is told apart by phone number; member b has both, and the
  // matricule wins.
  const reperes = fiche.ecran.textes('[data-tuvo=lies] .w-etiquette small');
  expect(reperes).toEqual(['77 123 45 67', 'M2']);
});
