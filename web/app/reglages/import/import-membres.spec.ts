/*
 * Mounts the import screen with a fake worker and hand-made services, then hands it a file in
 * three situations: the member list was refused, the list is present, and the list grew after the
 * preview was built. The fake worker answers each request with the same rows, so the content of
 * the chosen file plays no part. The signals erreur and inscrits act as the group's live list, and
 * changing them between steps is what decides each outcome.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { Dialogues } from '@commun/kit/dialogues';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { vi } from 'vitest';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ImportMembres } from './import-membres';

const ROWS = [
  ['Matricule', 'Prénom', 'Nom'],
  ['1', 'Awa', 'Diop'],
  ['2', 'Modou', 'Kane'],
];
/** L'atelier des tableurs : il a toujours lu ces lignes. */
class FauxAtelier extends EventTarget {
  static ouvert: FauxAtelier | undefined;

  constructor() {
    super();
    FauxAtelier.ouvert = this;
    // Deferred, because an event dispatched inside the constructor would come before the creator
    // could attach a listener.
    setTimeout(() => this.dire('pret'));
  }
  postMessage({ id }: { id: number }): void {
    setTimeout(() => this.dire({ id, resultat: ROWS }));
  }
  terminate(): void {
    FauxAtelier.ouvert = undefined;
  }
  private dire(data: unknown): void {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
}

const erreur = signal<ErreurApi | null>(null);
const inscrits = signal<object[]>([]);
const groupe = { id: 'g', nom: 'Jappo', prixCarte: 2000 };
const g = {
  groupe: () => groupe,
  groupeId: () => 'g',
  lectureSeuleRole: false,
  fonctions: () => ({ carteMembre: true }),
  anCot: () => 2026,
  debutAnnee: () => 0,
  membresTous: inscrits,
  membres: inscrits,
  listes: { membres: { erreur } },
};
const dialogues = { dire: vi.fn(), demander: vi.fn() };

afterEach(() => {
  // Tombé, il n'est pas gardé pour les essais suivants.
  FauxAtelier.ouvert?.dispatchEvent(new ErrorEvent('error'));
  vi.unstubAllGlobals();
});

it('sans la liste des membres, personne ne passe pour nouveau', async () => {
  vi.stubGlobal('Worker', FauxAtelier);
  Element.prototype.scrollIntoView = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: Dialogues, useValue: dialogues },
      { provide: ClientDonnees, useValue: {} },
    ],
  });
  const ecran = TestBed.createComponent(ImportMembres);
  const vue = new EcranMonte(ecran);
  ecran.detectChanges();
  const choisir = () => {
    const champ = vue.hote.querySelector<HTMLInputElement>('input[type=file]')!;
    const files = [new File(['x'], 'membres.csv')];
    // An own property hides the input's native files. It must be configurable because the second
    // choisir() defines it again on the same element.
    Object.defineProperty(champ, 'files', { value: files, configurable: true });
    champ.dispatchEvent(new Event('change'));
  };

  erreur.set(new ErreurApi('permission-denied', 'Refusé', 403));
  choisir();
  await vi.waitFor(() =>
    expect(dialogues.dire).toHaveBeenCalledWith(expect.stringContaining('pas encore là'), true),
  );

  erreur.set(null);
  // Matricule 1 is now enrolled, so of the two data rows Awa counts as existing and Modou as the
  // one to create.
  inscrits.set([{ id: 'a', matricule: '1' }]);
  choisir();
  await vi.waitFor(() => {
    ecran.detectChanges();
    expect(vue.dit()).toContain('1 à créer');
  });
  expect(vue.dit()).toContain('1 déjà inscrit');

  // Pendant qu'on relisait l'aperçu, quelqu'un d'autre a inscrit Modou.
  inscrits.update((avant) => [...avant, { id: 'b', matricule: '2' }]);
  // The click analyses the kept rows again: both matricules now exist, so nothing is left to
  // create and no confirmation is asked.
  vue.toucher('Importer 1 membre');
  expect(vue.dit()).toContain('Rien à importer');
  expect(dialogues.demander).not.toHaveBeenCalled();
});
