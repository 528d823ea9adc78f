import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { TextesApp } from '@commun/donnees/textes-app';
import { AvisCourant } from '@commun/kit/avis';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { TYPES_GROUPE } from '@commun/regles/groupe/types-groupe';
import { Plateforme } from '../../plateforme/plateforme';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { TuvoBouton } from './tuvo-bouton';

/**
 * An empty component for every route: the tests need the address to change, not a page to appear.
 */
@Component({ template: '' })
class Page {}

/**
 * Two steps, but the main element built before each test holds a target for 'liste' alone. The
 * visit therefore counts one step until a test adds 'ajouter'.
 */
const visite = ['ajouter', 'liste'].map((cible) => ({ cible, titre: cible, texte: 'Voilà.' }));
const page = (nom: string) => ({
  nom,
  bienvenue: { texte: 'Je vous montre en 6 étapes ?' },
  visite,
});
/**
 * Attached to journal and not to membres, so a search made from the default address has to find it
 * on another page.
 */
const faq = [{ q: 'Où est le zébu ?', r: 'Dans le pré.', mots: '' }];
const pages = { membres: page('Membres'), journal: { ...page('Journal'), faq } };
/** Ce que l'assistant du groupe offre. */
let offre = {};
/**
 * offre is read at the time of the call: a test that needs the assistant must set it before
 * mounting, since the component asks for its state as it starts. Any other action gets the answer
 * 'Personne.'.
 */
const lire = (_: string, action: string) =>
  Promise.resolve(action === 'etat' ? offre : { texte: 'Personne.' });
const reglages = { doc: () => ({ contenu: { pages } }), arreter: () => 0 };
const [dahira] = TYPES_GROUPE;
const avis = vi.fn();

async function monter(entrees: object = {}, adresse = '/g/membres') {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', component: Page }]),
      { provide: ClientDonnees, useValue: { ecouterDoc: () => reglages } },
      { provide: FonctionsServeur, useValue: { lire } },
      { provide: TextesApp, useValue: { t: (cle: string) => cle } },
      { provide: Plateforme, useValue: { montrerAvis: avis, erreur: avis } },
    ],
  });
  // Navigation comes before the component is created, so the guide starts on the requested
  // address.
  await TestBed.inject(Router).navigateByUrl(adresse);
  const montee = TestBed.createComponent(TuvoBouton);
  // entrees is spread last and so replaces the defaults. The inputs are set before the first
  // rendering because uid is required and ngOnInit reads it.
  for (const [nom, valeur] of Object.entries({
    uid: 'awa',
    groupeId: 'g',
    gestion: true,
    ...entrees,
  })) {
    montee.componentRef.setInput(nom, valeur);
  }
  montee.autoDetectChanges();
  // Ses textes arrivent quand l'appareil n'a rien à faire.
  await vi.advanceTimersByTimeAsync(500);
  // Advancing the fake clock does not by itself finish a dynamic import; this waits for the
  // module, and the tick that follows renders what it brought.
  await vi.dynamicImportSettled();
  TestBed.tick();
  return { ecran: new EcranMonte(montee), guide: TestBed.inject(GuideTuvo), montee };
}
/**
 * Moving the clock fires timers, but the signals they set reach effects and the screen through the
 * tick. passer(0) therefore serves to apply a change without letting time go by.
 */
const passer = async (ms: number) => {
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
};

// The clock is faked before anything is mounted, so the component's timers are created on it.
beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  offre = {};
  Element.prototype.scrollTo = vi.fn();
  document.body.insertAdjacentHTML('beforeend', '<main><b data-tuvo="liste">48</b></main>');
  // Each element reports a 9 by 9 box, so code that measures elements gets a size without any real
  // layout.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 9, 9));
});
afterEach(() => {
  document.querySelector('main')?.remove();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('se range à côté d’une action du bas, tant qu’elle est là', async () => {
  const { ecran, montee } = await monter();
  // The footer is added outside Angular, which has no reason to render again. Marking the view and
  // ticking runs the afterEveryRender hook that looks for neighbours.
  const redessiner = () => {
    montee.componentRef.changeDetectorRef.markForCheck();
    TestBed.tick();
  };
  const action = document.querySelector('main')!.appendChild(document.createElement('footer'));
  action.className = 't-pied';
  redessiner();
  expect(ecran.hote.classList).toContain('au-pied');
  action.remove();
  redessiner();
  expect(ecran.hote.classList).not.toContain('au-pied');
});

it.each([
  { cas: 'sur le côté', largeur: 480, ecarte: '480px' },
  { cas: 'sur tout un écran bas', largeur: 1024, ecarte: '0px' },
])('laisse libres les boutons d’un volet ouvert $cas', async ({ largeur, ecarte }) => {
  const addEventListener = vi.fn();
  // Imitates a minimum-width query by comparing innerWidth with the first number in the text. The
  // match array converts to that number, so a query containing 768px matches at 1024.
  vi.stubGlobal('matchMedia', (requete: string) => ({
    matches: innerWidth >= Number(/\d+/.exec(requete)),
    addEventListener,
    removeEventListener: addEventListener,
  }));
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(largeur);
  // Makes main itself the side panel, before mounting so that the first rendering measures it. At
  // 480 of 1024 the button shifts by 480px; at 1024 the panel is not narrower than the window, so
  // the shift is 0px.
  document.querySelector('main')!.className = 't-volet';
  const { ecran } = await monter();
  expect([innerWidth, ecran.hote.style.getPropertyValue('--tuvo-volet')]).toEqual([1024, ecarte]);
  vi.unstubAllGlobals();
});

it('présente une page nouvelle, avec ce qui y est, et ne recommence pas', async () => {
  const { ecran, guide } = await monter();
  // 1700 ms falls short of the 1800 ms wait, and the next 200 take it past.
  await passer(1700);
  expect(guide.bulle()).toBeNull();
  await passer(200);
  // The configured text says 6 steps; the bubble gives the number whose target is on the page,
  // here 1.
  expect(ecran.textes('.bulle p')).toEqual(['Je vous montre en 1 étape ?']);

  ecran.bouton('Plus tard')!.click();
  // Longer than a full wait: once the page is marked as seen, no new timer is started for it.
  await passer(3000);
  expect([guide.bulle(), guide.vues()]).toEqual([null, { membres: true }]);
  expect(avis).toHaveBeenCalledWith('Tuvo reste en bas à droite si besoin.', 2600);
});

it('se tait devant un dialogue, et ne suit pas la personne avec la bulle d’avant', async () => {
  const { guide } = await monter();
  // When the wait ends under a modal, the bubble is dropped and no timer is set again. The one
  // seen below comes from the move to journal, which reruns the effect with a fresh wait.
  document.querySelector('main')!.setAttribute('aria-modal', 'true');
  await passer(2000);
  expect(guide.bulle()).toBeNull();

  document.querySelector('main')!.removeAttribute('aria-modal');
  await TestBed.inject(Router).navigateByUrl('/g/journal');
  await passer(2000);
  expect(guide.bulle()).toBe('journal');
  // This address has no entry in pages. The effect clears a bubble that belongs to another page
  // straight away, so passer(0) is enough.
  await TestBed.inject(Router).navigateByUrl('/g/menu');
  await passer(0);
  expect(guide.bulle()).toBeNull();
});

it('attend que la personne ait fini d’écrire', async () => {
  const { guide } = await monter();
  const main = document.querySelector('main')!;
  main.insertAdjacentHTML('beforeend', '<input type="search" />');
  const recherche = main.querySelector('input')!;
  recherche.focus();
  // At 1800 ms the focused field turns the wait into a single focusout listener, so no amount of
  // further time shows the bubble.
  await passer(4000);
  expect(guide.bulle()).toBeNull();
  // Leaving the field starts the whole 1800 ms again, hence nothing at 1700 and the bubble at
  // 1900.
  recherche.blur();
  await passer(1700);
  expect(guide.bulle()).toBeNull();
  await passer(200);
  expect(guide.bulle()).toBe('membres');
});

it('attend que l’avis du moment soit parti : il couvrirait ses boutons', async () => {
  const { guide } = await monter();
  TestBed.inject(AvisCourant).succes('Commission créée');
  // The first check, at 1800 ms, finds the notice still there and starts another full wait. The
  // next falls at 3600, within the 5000 ms reached below.
  await passer(2000);
  expect(guide.bulle()).toBeNull();
  await passer(3000);
  expect(guide.bulle()).toBe('membres');
});

it('s’en va avec le groupe dont la suppression est demandée', async () => {
  const { ecran, guide, montee } = await monter();
  const visible = () => document.documentElement.classList.contains('tuvo-visible');
  guide.ouvrirFeuille();
  expect([visible(), guide.actif()]).toEqual([true, true]);
  // One input turns actif false, and the rest follows from it: the guide closes what was open, the
  // class on the root element goes and the button renders no text.
  montee.componentRef.setInput('groupeSupprime', true);
  await passer(0);
  expect([visible(), guide.actif(), guide.feuille(), ecran.dit()]).toEqual([
    false,
    false,
    null,
    '',
  ]);
});

// The address stays on membres in all three cases. Cutting 'prets' touches another page, so the
// button remains.
it.each([
  { cas: 'un type qui s’en passe', coupe: 'tuvo' as const, montre: false },
  { cas: 'une page que le type n’a pas', coupe: 'membres' as const, montre: false },
  { cas: 'une page permise', coupe: 'prets' as const, montre: true },
])('$cas : bouton montré $montre', async ({ coupe, montre }) => {
  // Copies both levels instead of changing them, because TYPES_GROUPE is shared by the other
  // tests.
  const typeGroupe = { ...dahira, fonctions: { ...dahira!.fonctions, [coupe]: false } };
  const { ecran } = await monter({ typeGroupe });
  expect(!!ecran.hote.querySelector('.tete')).toBe(montre);
});

describe('la feuille d’aide', () => {
  const ouvrir = async (entrees: object, question?: string) => {
    const monte = await monter(entrees);
    monte.guide.ouvrirFeuille(question);
    // The first pass renders the opened sheet, the wait lets its code load, and the second pass
    // renders that code.
    await passer(0);
    await vi.dynamicImportSettled();
    await passer(0);
    const chercher = async (terme: string) => {
      const champ = monte.ecran.hote.querySelector('input')!;
      // Assigning value raises no event by itself, so the input event has to be sent by hand.
      champ.value = terme;
      champ.dispatchEvent(new Event('input'));
      await passer(0);
    };
    return { ...monte, chercher };
  };

  it('trouve sans accents la réponse d’une autre page, et l’y ouvre', async () => {
    const { ecran, guide, chercher } = await ouvrir({});
    await chercher('ZEBU');
    expect(ecran.dit()).toContain("1 réponse dans l'aide");
    ecran.bouton('Ouvrir la page')!.click();
    await passer(0);
    // The sheet closes with the change of page, then opens again on the chosen question within the
    // following 300 ms.
    expect([TestBed.inject(Router).url, guide.feuille()]).toEqual(['/g/journal', null]);
    await passer(300);
    expect(guide.feuille()).toEqual({ question: 'Où est le zébu ?' });
    await passer(0);
    expect(ecran.textes('.ouverte .reponse')).toEqual(['Dans le pré.']);
  });

  it('compte aussi les étapes que la page ne montre qu’après', async () => {
    const { ecran } = await ouvrir({});
    expect(ecran.textes('.visiter small')).toEqual(["1 étape · moins d'une minute"]);
    // The sheet stays open while the second target arrives, so its count must follow the page
    // rather than keep the figure from its opening.
    document.querySelector('main')!.insertAdjacentHTML('beforeend', '<b data-tuvo="ajouter"></b>');
    await passer(0);
    expect(ecran.textes('.visiter small')).toEqual(["2 étapes · moins d'une minute"]);
  });

  it('cache les réglages à qui ne les a pas', async () => {
    // gestion keeps its default of true, so the role alone accounts for the hidden page.
    const { ecran } = await ouvrir({ role: 'superviseur' });
    const pages = ecran.textes('.w-chip');
    expect([pages.includes('Journal'), pages.includes('Réglages')]).toEqual([true, false]);
  });

  it.each([
    ['la dictée du clavier', (guide: GuideTuvo) => guide.ouvrirFeuille()],
    ['un micro refusé', (guide: GuideTuvo) => guide.ouvrirVoix()],
  ])('%s mène au champ, qui garde le focus', async (cas, ouvrirAutrement) => {
    offre = { disponible: true };
    // Does nothing until start() replaces it. In the keyboard case there is no recognition to
    // start, and the call below has no effect.
    let refuser = () => undefined as void;
    // The refusal is held back until the test asks for it, then comes as an error followed by the
    // end of listening, so it arrives after the panel has been opened.
    const micro = class {
      onerror?: (e: object) => void;
      onend?: () => void;
      start() {
        refuser = () => (this.onerror?.({ error: 'not-allowed' }), this.onend?.());
      }
      abort() {}
    };
    vi.stubGlobal('SpeechRecognition', cas === 'un micro refusé' ? micro : undefined);
    const { ecran, guide } = await monter();
    // Follows the component's parler(): the sheet when there is no recognition, the voice panel
    // otherwise, and listening toggled in both cases.
    ouvrirAutrement(guide);
    guide.basculerEcoute();
    await passer(0);
    refuser();
    await passer(500);
    expect(document.activeElement).toBe(ecran.hote.querySelector('input'));
    vi.unstubAllGlobals();
  });

  it('lit à voix haute la réponse d’une question dictée au clavier', async () => {
    offre = { disponible: true };
    const { ecran, guide, chercher } = await ouvrir({});
    const parler = vi.spyOn(guide, 'parler');
    // Set after the sheet is open and before the text is entered, to mark the coming question as
    // dictated.
    guide.voixClavier = true;
    await chercher('Qui est en retard ?');
    // requestSubmit raises the submit event that the component listens to; submit() would bypass
    // it.
    ecran.hote.querySelector('form')!.requestSubmit();
    await passer(0);
    // Comparing the whole list of calls also proves that the answer is spoken once and the
    // question is not read back.
    expect(parler.mock.calls).toEqual([['Personne.']]);
    expect(ecran.textes('.tour')).toEqual(['Qui est en retard ?', 'Personne.']);
  });
});
