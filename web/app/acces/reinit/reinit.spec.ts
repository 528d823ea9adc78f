/*
 * Drives the page of a personal link with the data client and the navigation replaced, so that a
 * test scripts the server through appel. Queued answers are used up in call order: first the check
 * of the link, then whatever that check or the person triggers. An answer the check needs must
 * therefore be queued before ouvrir, which mounts the page with a key and waits for it to settle.
 */
import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { Router, provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi, erreurReseau } from '@commun/donnees/erreur-api';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { Acces } from '../../partage/acces';
import { NouveauMdp } from '../nouveau-mdp';
import { Reinit } from './reinit';

/**
 * Shaped to pass the page's own key check, unlike 'abc' in the first test, which is refused before
 * any call.
 */
const CLE = `abcdef.${'x'.repeat(20)}`;
const appel = vi.fn();

async function ouvrir(cle: string) {
  Element.prototype.scrollIntoView = () => undefined;
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      {
        provide: ClientDonnees,
        useValue: { session: signal(null), horsLigne: signal(false), appel },
      },
    ],
  });
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const ecran = TestBed.createComponent(Reinit);
  ecran.componentRef.setInput('cle', cle);
  await ecran.whenStable();
  return ecran;
}
const texte = (ecran: ComponentFixture<Reinit>) => new EcranMonte(ecran).dit();

// mockReset also drops queued answers and the implementation set by the last test, which clearing
// the recorded calls alone would leave in place.
beforeEach(() => void appel.mockReset());

it('une clé mal formée ne part pas au serveur', async () => {
  const ecran = await ouvrir('abc');
  expect(texte(ecran)).toContain("Ce lien n'est pas valable : demandez-en un nouveau.");
  expect(appel).not.toHaveBeenCalled();
});

it.each([
  { cas: 'jamais entrée, à sa première connexion', code: 'DAH-7K3M', mene: '/acces?code=DAH-7K3M' },
  { cas: 'déjà venue, au mot de passe oublié', code: undefined, mene: '/oubli' },
])('ouvert trop tard, un lien mène la personne $cas', async ({ code, mene }) => {
  // Two calls follow: the check fails with 'cle-perimee', and that code alone makes the page ask
  // for the group of the link. With a code the link at the bottom leads to /acces, without one to
  // /oubli.
  appel.mockRejectedValueOnce(new ErreurApi('cle-perimee', 'Ce lien a expiré', 410));
  appel.mockResolvedValueOnce({ code });
  const ecran = await ouvrir(CLE);
  const hote = ecran.nativeElement as HTMLElement;
  const lien = () => hote.querySelector('.ac-bas a')?.getAttribute('href');
  await vi.waitFor(() => expect(lien()).toBe(mene));
});

it('sans réponse du serveur, le lien n’est pas dit expiré, et se rouvre de la page', async () => {
  // A network failure leaves compte at null just like a dead link; sansReponse is what keeps the
  // expired title away.
  appel.mockRejectedValueOnce(erreurReseau());
  const ecran = await ouvrir(CLE);
  await vi.waitFor(() => expect(texte(ecran)).toContain('réessayez'));
  expect(texte(ecran)).not.toContain('expiré');
  appel.mockResolvedValueOnce({ prenom: 'Awa' });
  new EcranMonte(ecran).bouton('Réessayer')?.click();
  await vi.waitFor(() => expect(texte(ecran)).toContain('Pour Awa'));
});

it.each([
  { cas: 'sans identifiant, prend celui du lien et connecte', code: 'DAH-7K3M', auto: true },
  { cas: 'sans matricule, montre la fin et laisse se connecter', code: undefined, auto: false },
])('premier mot de passe : $cas', async ({ code, auto }) => {
  appel.mockResolvedValueOnce({ activation: true, prenom: 'Awa', identifiant: '701234567' });
  const ecran = await ouvrir(CLE);
  expect(document.title).toBe('Créez votre mot de passe — Wonsara');
  expect(texte(ecran)).toContain('Bienvenue Awa. Choisissez le mot de passe de votre espace.');
  // Queued only now, once the check has used up the first answer: this one goes to the password
  // change.
  appel.mockResolvedValueOnce({ code });
  const formulaire = ecran.debugElement.query(By.directive(NouveauMdp));
  // Emitting from the form skips its own checks; the test is about what the page does with a
  // chosen password.
  (formulaire.componentInstance as NouveauMdp).choisi.emit('tabaski-21');
  await ecran.whenStable();
  const acces = TestBed.inject(Acces);
  if (auto) {
    const attendu = { code, identifiant: '701234567', mdp: 'tabaski-21', auto };
    expect(acces.prefill()).toEqual(attendu);
  } else {
    expect(acces.prefill()).toBeNull();
    expect(texte(ecran)).toContain('Mot de passe créé');
  }
});

it('un second lien remplace le premier, même si le serveur répond après lui', async () => {
  const reponses: ((recu: object) => void)[] = [];
  // Promises stay pending until the test calls their stored resolver, which lets it choose the
  // order of the answers.
  appel.mockImplementation(() => new Promise((repondre) => reponses.push(repondre)));
  const ecran = await ouvrir(CLE);
  ecran.componentRef.setInput('cle', undefined);
  ecran.componentRef.setInput('cle', `second.${'y'.repeat(20)}`);
  await ecran.whenStable();
  reponses[1]!({ prenom: 'Khady' });
  // The late answer differs in activation as well as in name: had it been taken, the title would
  // be the one for creating a password. The page drops it because its key is no longer the current
  // one.
  reponses[0]!({ activation: true, prenom: 'Awa' });
  await vi.waitFor(() => expect(texte(ecran)).toContain('Pour Khady'));
  expect(document.title).toBe('Nouveau mot de passe — Wonsara');
});
