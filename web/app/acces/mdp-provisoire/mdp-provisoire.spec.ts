/*
 * Checks the page that replaces a provisional password, by filling in its real form over a fake
 * ClientDonnees. Both tests share `client` and its session signal, and the second ends by setting
 * it to null, so the first relies on running before it. The password noted at sign-in passes
 * through Acces, which is examined after each outcome.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { Acces } from '../../partage/acces';
import { MdpProvisoire } from './mdp-provisoire';

const changerMonMdp = vi.fn<(actuel: string, nouveau: string) => Promise<void>>();
const client = {
  session: signal<{ uid: string; role: string } | null>({ uid: 'u1', role: 'tresorier' }),
  horsLigne: signal(false),
  moi: () => Promise.resolve({ uid: 'u1', profil: { prenom: 'Awa', matricule: '12' } }),
  changerMonMdp,
};

it('reprend le mot de passe de la connexion, et le redemande si le serveur le refuse', async () => {
  Element.prototype.scrollIntoView = () => undefined;
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: client }] });
  const aller = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  // Must come before the component is created: this is what makes the page leave out the
  // `#moActuel` field.
  TestBed.inject(Acces).noterMdpConnexion('depart-21');
  const ecran = TestBed.createComponent(MdpProvisoire);
  const vue = new EcranMonte(ecran);
  const { hote } = vue;
  // `requestSubmit` fires the submit event that the form listens to, which `submit()` would skip.
  // Returns the alert shown, or undefined when there is none.
  const enregistrer = async (saisie: Record<string, string>) => {
    vue.taper(saisie);
    hote.querySelector('form')!.requestSubmit();
    await ecran.whenStable();
    return hote.querySelector('[role=alert]')?.textContent;
  };
  await ecran.whenStable();
  expect(hote.querySelector('h1')?.textContent).toBe('Choisissez votre mot de passe, Awa');
  expect(hote.querySelector('#moActuel')).toBeNull();

  // The first pair breaks two rules, since it contains "awa" and its confirmation differs, so it
  // also fixes which reason is given first. The third repeats the password noted at sign-in.
  const refus: [string, string, string][] = [
    ['awa-tabaski-21', 'autre', 'Le mot de passe ne doit contenir ni votre nom ni votre numéro'],
    ['tabaski-21', 'tabaski-12', 'Les deux mots de passe ne sont pas identiques'],
    ['depart-21', 'depart-21', 'Choisissez un mot de passe différent du provisoire'],
  ];
  for (const [moNouv, moConf, raison] of refus) {
    expect(await enregistrer({ moNouv, moConf })).toBe(raison);
  }
  expect(changerMonMdp).not.toHaveBeenCalled();

  // Refused once only, so the next attempt succeeds with the same mock.
  changerMonMdp.mockRejectedValueOnce(new ErreurApi('auth/invalid-credential', 'Faux', 401));
  const nouveau = { moNouv: 'tabaski-21', moConf: 'tabaski-21' };
  expect(await enregistrer(nouveau)).toBe('Mot de passe provisoire incorrect');
  expect(TestBed.inject(Acces).mdpConnexion()).toBeNull();
  // Only the current password is typed again: the second call still carries 'tabaski-21', which
  // proves that the other two fields kept their content.
  await enregistrer({ moActuel: 'depart-22' });
  expect(changerMonMdp.mock.calls).toEqual([
    ['depart-21', 'tabaski-21'],
    ['depart-22', 'tabaski-21'],
  ]);
  expect(aller).toHaveBeenCalledWith('/g');
  // Le provisoire ne prouverait plus rien au choix du code du verrou.
  const acces = TestBed.inject(Acces);
  expect([acces.mdpConnexion(), acces.mdpPourCode()]).toEqual([null, 'tabaski-21']);
});

it('sa session finie ailleurs, la page laisse la connexion dire pourquoi', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: client }] });
  const aller = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const ecran = TestBed.createComponent(MdpProvisoire);
  await ecran.whenStable();
  expect(aller).not.toHaveBeenCalled();
  // Ending the session from outside is what must trigger the navigation, as the check just before
  // shows that none happened while it was open.
  client.session.set(null);
  await ecran.whenStable();
  expect(aller).toHaveBeenCalledWith('/connexion');
});
