/*
 * Drives the joining form through its rendered fields and submit events, with MesGroupes replaced
 * by mocks, and reads the current step from the button label and visible text. Each test gets a
 * fresh component and reset mocks. Most tests start from the helper that fills in code and number
 * and submits the first step, then script the server's next answer before submitting again.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { MesGroupes } from '../partage/mes-groupes';
import { RejoindreGroupe } from './rejoindre-groupe';

/**
 * Shared by the whole file, so a test must set its own answers: the reset before each test removes
 * earlier ones.
 */
const groupes = {
  situer: vi.fn(),
  chercher: vi.fn(),
  verifier: vi.fn(),
  rejoindre: vi.fn(),
  rejoindreParPreuve: vi.fn(),
  charger: vi.fn(),
  basculer: vi.fn(),
};
const TROUVE = { trouve: true, par: 'tel', groupeNom: 'Jappo', mdp: true };
/**
 * The code is repeated in the message so that a test can tell from the screen which refusal was
 * shown.
 */
const refus = (code: string) => new ErreurApi(code, `refus ${code}`, 403);

let ecran: ComponentFixture<RejoindreGroupe>;
let vue: EcranMonte;
/**
 * The assertion only quiets the type checker: once the link is made there is no such button and
 * this returns null.
 */
const bouton = () => vue.hote.querySelector<HTMLButtonElement>('.w-btn-or')!;

async function taper(champs: Record<string, string>): Promise<void> {
  vue.taper(champs);
  await ecran.whenStable();
}
async function envoyer(): Promise<void> {
  vue.hote.querySelector('form')!.dispatchEvent(new Event('submit'));
  await ecran.whenStable();
}
/**
 * The code is typed in lower case without its dash on purpose; the first test expects it to reach
 * the server as DAH-7K3M.
 */
async function trouver(situe: object = TROUVE): Promise<void> {
  groupes.situer.mockResolvedValueOnce(situe);
  await taper({ 'rj-code': 'dah7k3m', 'rj-qui': '701234567' });
  await envoyer();
}

beforeEach(async () => {
  vi.resetAllMocks();
  TestBed.configureTestingModule({ providers: [{ provide: MesGroupes, useValue: groupes }] });
  ecran = TestBed.createComponent(RejoindreGroupe);
  vue = new EcranMonte(ecran);
  // An element outside the document cannot take focus, and the component moves focus between
  // steps.
  document.body.append(vue.hote);
  await ecran.whenStable();
});

it('attend quatre signes après le tiret, puis revient au début quand le numéro change', async () => {
  await taper({ 'rj-code': 'DAH-7K3', 'rj-qui': '701234567' });
  expect(bouton().disabled).toBe(true);
  await trouver();
  expect(groupes.situer).toHaveBeenCalledWith('DAH-7K3M', '+221 70 123 45 67');
  expect([vue.dit().includes('« Jappo »'), bouton().textContent?.trim()]).toEqual([
    true,
    'Recevoir le code',
  ]);
  // One changed digit makes the group found for the old number irrelevant, so its name must go and
  // the first step return.
  await taper({ 'rj-qui': '701234568' });
  expect([vue.dit().includes('« Jappo »'), bouton().textContent?.trim()]).toEqual([
    false,
    'Continuer',
  ]);
});

// The answer for the number ending in 67 is held back until the field ends in 68. Applied late,
// its negative result would raise an alert about a number nobody is asking for any more.
it('ignore la réponse d’un numéro qui n’est plus celui du champ', async () => {
  let repondre: (situe: object) => void = () => undefined;
  groupes.situer.mockReturnValue(new Promise((r) => (repondre = r)));
  await taper({ 'rj-code': 'DAH-7K3M', 'rj-qui': '701234567' });
  vue.hote.querySelector('form')!.dispatchEvent(new Event('submit'));
  await taper({ 'rj-qui': '701234568' });
  repondre({ trouve: false });
  // Releasing the promise does not update the screen at once, hence the polling.
  await vi.waitFor(() => expect(bouton().textContent?.trim()).toBe('Continuer'));
  expect(vue.hote.querySelector('[role=alert]')).toBeNull();
});

// Two refusals each add a field: no code can be sent, so the other group's password is asked for,
// then the current one is required too. The button stays disabled until that second field is
// filled, and the last call carries both passwords.
it('sans code possible, demande le mot de passe de l’autre groupe, puis l’actuel s’il le faut', async () => {
  await trouver();
  groupes.chercher.mockRejectedValue(refus('sans-email'));
  await envoyer();
  expect(vue.dit()).toContain('refus sans-email');
  await taper({ 'rj-mdp': 'ancien-1' });
  groupes.rejoindre.mockRejectedValueOnce(refus('mdp-actuel-requis'));
  await envoyer();
  expect(bouton().disabled).toBe(true);
  await taper({ 'rj-actuel': 'actuel-1' });
  groupes.rejoindre.mockResolvedValue({ lie: true });
  await envoyer();
  expect(groupes.rejoindre).toHaveBeenLastCalledWith('DAH-7K3M', '+221 70 123 45 67', {
    mdp: 'ancien-1',
    pour: '',
    mdpActuel: 'actuel-1',
  });
  // Sans compte à ouvrir, il ne reste qu'à en lier un autre.
  expect(vue.textes('button')).toEqual(['Lier un autre groupe']);
});

it('un compte sans mot de passe prend l’actuel, sauf si le serveur veut une preuve', async () => {
  await trouver({ ...TROUVE, mdp: false });
  await taper({ 'rj-actuel': 'actuel-1' });
  // This refusal cancels the shortcut of giving only the current password: the form falls back to
  // proving ownership by a received code.
  groupes.rejoindre.mockRejectedValueOnce(refus('mdp-groupe-requis'));
  await envoyer();
  expect(groupes.rejoindre.mock.lastCall?.[2]).toMatchObject({ mdp: '', mdpActuel: 'actuel-1' });
  expect([vue.dit().includes('refus mdp'), bouton().textContent?.trim()]).toEqual([
    true,
    'Recevoir le code',
  ]);
});

it('une preuve périmée ramène au formulaire, avec sa raison', async () => {
  await trouver();
  groupes.chercher.mockResolvedValue({ ref: 'r', canal: 'email', vers: 'a•••@b.sn' });
  await envoyer();
  await taper({ 'rj-recu': ' 12a34 567' });
  // Non-digits are removed before the cut to six, so the letter and spaces cost no place and the 7
  // is what falls off.
  expect(vue.champ('rj-recu').value).toBe('123456');
  groupes.verifier.mockResolvedValue({ preuve: 'p', resume: { groupeNom: 'Jappo' } });
  await envoyer();
  // The summary has neither first nor last name, so the dash stands in for them.
  expect(vue.dit()).toContain('Prénom et nom—');
  await taper({ 'rj-confirmer': 'actuel-1' });
  groupes.rejoindreParPreuve.mockRejectedValue(refus('preuve'));
  await envoyer();
  expect([vue.dit().includes('refus preuve'), bouton().textContent?.trim()]).toEqual([
    true,
    'Recevoir le code',
  ]);
});

// When acting for someone else, the password field is there from the first step, so a single
// submit links the account. Changing the person afterwards must clear the form, or one person's
// password would be left in another's.
it('pour une personne reliée : son mot de passe tout de suite, et un formulaire neuf à chacune', async () => {
  ecran.componentRef.setInput('pour', { uid: 'e1', nom: 'Sokhna' });
  await ecran.whenStable();
  await taper({ 'rj-code': 'DAH-7K3M', 'rj-qui': '701234567', 'rj-mdp': 'sien-1' });
  groupes.rejoindre.mockResolvedValue({ lie: true, uid: 'e2' });
  await envoyer();
  expect(groupes.rejoindre.mock.lastCall?.[2]).toMatchObject({ pour: 'e1', mdp: 'sien-1' });
  expect(vue.dit()).toContain('Compte de Sokhna relié.');
  expect(bouton()).toBeNull();
  ecran.componentRef.setInput('pour', { uid: 'e3', nom: 'Pape' });
  await ecran.whenStable();
  expect(vue.champ('rj-mdp').value).toBe('');
});
