/*
 * Mounts the member's contributions screen on a simulated member space and checks the month grid,
 * the choice of months and the payment requests. In most tests `ouvrir` opens the space for a
 * group, answers the contributions and payments lists, then creates the component. From there a
 * test touches buttons or pushes a new list answer, runs change detection and reads the page again
 * through `ecran`. The variables below are filled again for each test, and the space is closed
 * after it.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import { MOIS } from '@commun/regles/mois/mois';
import type { EspaceMembre } from '../../etat/membre/espace-membre';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { PaiementsSuivis } from '../../paiements/en-cours/paiements-suivis';
import { EtatCotisations } from './etat-cotisations';

let tenu: EspaceTenu;
let e: EspaceMembre;
let montee: ComponentFixture<EtatCotisations>;
let ecran: EcranMonte;

/**
 * The id comes from the month alone, so two deposits for the same month would share one. The
 * default of 2000 is a full month here: three chosen months cost 6 000 FCFA.
 */
const versement = (mois: string, date: string, montant = 2000): Champs => ({
  id: `c-${mois}`,
  membreId: 'awa',
  mois,
  date,
  montant,
});
const EN_LIGNE = { paiementEnLigne: { actif: true, moyens: ['wave-lien', 'om-lien'] } };

/**
 * Payments default to an empty list, which is an answer: it says that nothing is pending, unlike a
 * list still awaited.
 */
function ouvrir(groupe: Champs, cotisations: Champs[], paiements: Champs[] = []): void {
  e = tenu.ouvrir({}, groupe);
  tenu.repondre('cotisations', cotisations);
  tenu.repondre('paiements', paiements);
  montee = TestBed.createComponent(EtatCotisations);
  ecran = new EcranMonte(montee);
  montee.detectChanges();
}
const cases = () => ecran.textes('.w-case');
/**
 * In a pressed cell the short month name is the second word, hence index 1.
 */
const pressees = () => ecran.textes('[aria-pressed=true]').map((texte) => texte.split(' ')[1]);

afterEach(() => tenu.fermer());

describe('un exercice qui commence en septembre', () => {
  // Months count from 0 in `Date`: 9 is October, so today is 10 October 2025.
  beforeEach(() => void (tenu = new EspaceTenu(new Date(2025, 9, 10, 9))));

  it('montre chaque mois, avec la bonne année', () => {
    const verses = [
      versement('Septembre', '2025-09-02'),
      versement('Octobre', '2025-10-02', 1000),
      versement('Janvier', '2025-10-03'),
    ];
    const enVerif = { id: 'p', type: 'cotisation', statut: 'en_attente', preuve: { le: 1 } };
    // `debutAnnee` also counts from 0, 8 being September. The year 2025 names the one in which the
    // period starts.
    ouvrir({ debutAnnee: 8, ...EN_LIGNE }, verses, [
      { ...enVerif, groupeId: 'g', annee: 2025, mois: ['Novembre'] },
    ]);
    // October has 1 000 of its 2 000 FCFA, so it is partial. November has no deposit, only a
    // pending payment with its proof. January was paid ahead, and shows as paid although December
    // is still to come.
    expect(cases().slice(0, 5)).toEqual([
      'Sep ✓ 2 000 FCFA',
      'Oct Partiel · 1 000 FCFA',
      'Nov En vérification',
      'Déc À venir',
      'Jan ✓ 2 000 FCFA',
    ]);
    expect(ecran.dit()).toContain('2025-2026 · 3/12 mois payés');
    // Fifth cell of a period begun in 2025: January already belongs to the civil year 2026.
    expect(ecran.hote.querySelectorAll<HTMLElement>('.w-case')[4]!.title).toBe(
      'Janvier 2026 — versé le 03/10/2025',
    );
  });
});

describe('payer des mois', () => {
  beforeEach(() => {
    tenu = new EspaceTenu();
    Element.prototype.scrollIntoView = vi.fn();
    // `window.open` returning null is what a browser gives when it blocks the window; no real one
    // opens during the tests.
    vi.stubGlobal(
      'open',
      vi.fn(() => null),
    );
  });
  const JANVIER = versement('Janvier', '2026-01-04');

  it('choisit dans l’ordre, et oublie un mois enregistré pendant le choix', () => {
    ouvrir(EN_LIGNE, [JANVIER]);
    ecran.toucher('Je cotise');
    expect(pressees()).toEqual(['Fév']);
    ecran.toucher('Avr');
    // Touching April with February pressed takes March too: 3 × 2 000. The dot in the pattern
    // accepts whichever space separates the thousands.
    expect(ecran.bouton('Valider')!.textContent).toMatch(/3 mois · 6.000 FCFA/);
    // February gets recorded during the choice. It leaves the selection by itself, and March and
    // April remain: 2 × 2 000.
    tenu.repondre('cotisations', [JANVIER, versement('Février', '2026-06-10')]);
    montee.detectChanges();
    expect(ecran.bouton('Valider')!.textContent).toMatch(/2 mois · 4.000 FCFA/);
    // Toute l'année est payée : il ne reste pas enfermé dans un choix vide.
    const annee = MOIS.map((mois) => versement(mois, '2026-06-10'));
    tenu.repondre('cotisations', annee);
    montee.detectChanges();
    expect(ecran.textes('h2')).toEqual(['État de mes cotisations']);
  });

  it('demande les mois au serveur, et n’en propose plus que d’autres', async () => {
    tenu.serveur.reponses['paiement'] = () => [
      200,
      { attente: true, paiementId: 'p1', montant: 4000, om: { numero: '77 000 00 00' } },
    ];
    ouvrir(EN_LIGNE, [JANVIER]);
    ecran.toucher('Je cotise');
    ecran.toucher('Mar');
    ecran.toucher('Orange Money');
    ecran.toucher('Valider');
    // The choice mode ends only once the request has succeeded, so waiting for it ensures that the
    // answer has been handled.
    await vi.waitUntil(() => !e.cotiseMode());
    montee.detectChanges();
    const [demande] = tenu.serveur.demandes.filter(({ chemin }) => chemin === 'paiement');
    expect(demande?.corps).toMatchObject({
      action: 'cotisation',
      groupeId: 'g',
      annee: 2026,
      mois: ['Février', 'Mars'],
      moyen: 'om-lien',
    });
    // Sans capture, il dit d'abord s'il les a payés. Alors rien ne les propose une seconde fois ; les
    // toucher le permet.
    const suivis = TestBed.inject(PaiementsSuivis);
    // Payment p1 covers February, the first month due, and has no answer yet: the question comes
    // first and no month is pressed.
    ecran.toucher('Je cotise');
    expect([suivis.question()?.id, pressees()]).toEqual(['p1', []]);
    suivis.ditPaye();
    suivis.continuer();
    montee.detectChanges();
    expect(pressees()).toEqual(['Avr']);
    const enCours = { id: 'p1', type: 'cotisation', statut: 'en_attente', fournisseur: 'om-lien' };
    // The server's list now carries the same payment. February and March must stay out of what is
    // proposed, without disturbing April.
    tenu.repondre('paiements', [
      { ...enCours, groupeId: 'g', annee: 2026, mois: ['Février', 'Mars'] },
    ]);
    montee.detectChanges();
    ecran.toucher('Juin');
    expect(pressees()).toEqual(['Avr', 'Mai', 'Juin']);
    // Touched directly, March joins the choice even though it is being paid; February, not
    // touched, stays out.
    ecran.toucher('Mar');
    expect(pressees()).toEqual(['Mar', 'Avr', 'Mai', 'Juin']);
  });

  it('un paiement qui n’a pas abouti : ses mois d’abord, sans attendre la liste', async () => {
    const enCours = { groupeId: 'g', type: 'cotisation', statut: 'en_attente', annee: 2026 };
    const lien = { ...enCours, fournisseur: 'wave-lien', moyen: 'wave-lien', montant: 4000 };
    ouvrir(
      EN_LIGNE,
      [JANVIER],
      [
        { ...lien, id: 'wave', mois: ['Février', 'Mars'] },
        { ...lien, id: 'plus tard', mois: ['Mai'] },
      ],
    );
    const suivis = TestBed.inject(PaiementsSuivis);
    ecran.toucher('Je cotise');
    // February, the first month due, belongs to the payment `wave`. The one for May is not asked
    // about.
    expect(suivis.question()?.id).toBe('wave');
    // No new payments list is answered after the withdrawal: the choice must resume on the
    // withdrawn months at once.
    await suivis.retirer('wave');
    montee.detectChanges();
    expect(pressees()).toEqual(['Fév', 'Mar']);
  });

  it('« Oui », puis « Je cotise » : la capture jointe ensuite ne refait pas son choix', () => {
    const enCours = { groupeId: 'g', type: 'cotisation', statut: 'en_attente', annee: 2026 };
    const wave = { ...enCours, id: 'wave', fournisseur: 'wave-lien', mois: ['Février'] };
    ouvrir(EN_LIGNE, [JANVIER], [wave]);
    ecran.toucher('Je cotise');
    TestBed.inject(PaiementsSuivis).ditPaye();
    // This second touch opens the choice on March and drops the question. The proof arriving later
    // must therefore not start the choice again and lose April.
    ecran.toucher('Je cotise');
    ecran.toucher('Avr');
    expect(pressees()).toEqual(['Mar', 'Avr']);
    tenu.repondre('paiements', [{ ...wave, preuve: { le: 1 } }]);
    montee.detectChanges();
    expect(pressees()).toEqual(['Mar', 'Avr']);
  });

  it('garde le choix après un refus, et ne paie pas un groupe en suppression', async () => {
    tenu.serveur.reponses['paiement'] = () => [409, { code: 'deja', erreur: 'Mois déjà payés' }];
    ouvrir(EN_LIGNE, [JANVIER]);
    ecran.toucher('Je cotise');
    ecran.toucher('Valider');
    // The refusal arrives asynchronously, so each poll renders before looking for the message.
    await vi.waitUntil(() => {
      montee.detectChanges();
      return ecran.textes('[role=alert]').includes('Mois déjà payés');
    });
    expect(pressees()).toEqual(['Fév']);

    tenu.repondre('groupes', [{ id: 'g', ...EN_LIGNE, suppression: { statut: 'demandee' } }]);
    montee.detectChanges();
    ecran.toucher('Valider');
    expect(ecran.textes('[role=alert]')).toEqual([
      'Ce groupe a été supprimé par son administrateur.',
    ]);
    // The single request is the refused one: the second touch stopped before reaching the server.
    expect(tenu.serveur.chemins().filter((chemin) => chemin === 'paiement')).toHaveLength(1);
  });

  it.each([
    { cas: 'sans montant mensuel', membre: { montant: 0 }, groupe: EN_LIGNE },
    { cas: 'sans paiement en ligne', membre: {}, groupe: {} },
    { cas: 'désactivé', membre: { actif: false }, groupe: EN_LIGNE },
  ])('rien à payer $cas, mais la grille et le RIB', ({ membre, groupe }) => {
    const virement = { actif: true, rib: 'SN08 0012 0000', banque: 'Sahel', titulaire: 'Dahira' };
    // Spreading `false` adds nothing, so the group without online payment still receives its bank
    // transfer details.
    const paiementEnLigne = {
      ...('paiementEnLigne' in groupe && groupe.paiementEnLigne),
      virement,
    };
    ouvrir({ paiementEnLigne }, [JANVIER]);
    // Answered after opening, this replaces the member; the fields of each case override the
    // amount of 2000.
    tenu.repondre('members', [{ id: 'awa', montant: 2000, ...membre }], 'awa');
    montee.detectChanges();
    expect([cases().length, ecran.bouton('Je cotise')]).toEqual([12, undefined]);
    expect(ecran.dit()).toContain('Par virement : Sahel · Dahira SN08 0012 0000');
  });

  it('ne montre pas tous les mois en retard quand la liste est refusée', () => {
    e = tenu.ouvrir({}, EN_LIGNE);
    // A refused list is not an empty one: an empty one would make unpaid months look late, so
    // nothing at all is displayed.
    tenu.refuser('cotisations');
    montee = TestBed.createComponent(EtatCotisations);
    montee.detectChanges();
    expect(new EcranMonte(montee).dit()).toBe('');
  });
});
