/*
 * Shows two cards in a row on the same open page and answers the first only after the second is
 * displayed. The stubbed fetch keeps each promise pending, so the test chooses the order of the
 * replies. The late valid reply must be dropped by verifier(), and the refusal of the second must
 * be what remains on screen.
 */
import { TestBed } from '@angular/core/testing';
import { CarteVisitePublique } from './carte-visite';

afterEach(() => vi.unstubAllGlobals());

it('une seconde carte se vérifie à son tour, et la première ne prend pas sa place', async () => {
  // Resolvers are filed by the token read from the `t=` parameter.
  const reponses = new Map<string, (reponse: Response) => void>();
  vi.stubGlobal(
    'fetch',
    (adresse: string) =>
      new Promise<Response>((repondre) => reponses.set(adresse.split('t=')[1]!, repondre)),
  );
  const ecran = TestBed.createComponent(CarteVisitePublique);
  const montrer = async (jeton: string) => {
    ecran.componentRef.setInput('jeton', jeton);
    await ecran.whenStable();
  };
  // Both tokens have the 22 characters the page demands; a shorter one would be refused before
  // fetch, and no resolver would be stored.
  const [vraie, fausse] = ['v'.repeat(22), 'f'.repeat(22)];
  await montrer(vraie);
  await montrer(fausse);
  const carte = { prenom: 'Awa', nom: 'Fall', fonction: 'Trésorière', groupe: 'Dahira' };
  reponses.get(vraie)!(Response.json({ ...carte, verifieLe: 0 }));
  reponses.get(fausse)!(new Response(null, { status: 404 }));
  // Each reply crosses several promises before the signals change, hence the repeated attempts.
  await vi.waitFor(async () => {
    await ecran.whenStable();
    const texte = (ecran.nativeElement as HTMLElement).textContent;
    expect(texte).toContain('Carte non valide');
    expect(texte).not.toContain('AWA FALL');
  });
});
