/*
 * Holds the whole form of a small business in one signal, saisie, and moves a person through its
 * steps. Submitting goes to avancer(), which opens the next step or, on the recap, saves through
 * DonneesPerso. Checks and saving read propre, a cleaned copy of saisie, never the raw rows. A
 * refusal from either passes through refuser(), which shows the message and marks the field at
 * fault. While a save is under way, moving, cancelling and saving again do nothing.
 */
import {
  Component,
  DestroyRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { FormField, FormRoot, applyEach, form, maxLength } from '@angular/forms/signals';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { ECRITURE_IMPOSSIBLE } from '@commun/donnees/texte-erreur';
import { Tel } from '@commun/kit/champ-tel';
import { marquerErreurs } from '@commun/kit/directives/erreurs-champ';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Valeur } from '@commun/kit/directives/valeur';
import { Icone } from '@commun/kit/icone';
import { convertirStocks } from '@commun/regles/perso/bilan-business';
import {
  ETAPES_BUSINESS,
  LIMITES_BUSINESS,
  type ProduitBusiness,
  type ProfilBusiness,
  type SaisieBusiness,
  activites,
  businessVide,
  idBusiness,
  verifierBusiness,
  verifierEtapeBusiness,
} from '@commun/regles/perso/business';
import type { OperationBusiness } from '@commun/regles/perso/operations';
import { sansAccents } from '@commun/regles/perso/valeurs';
import { pluriel } from '@commun/regles/textes/pluriel';
import { retourTelephone } from '../../partage/retour-telephone';
import { Chiffres } from '../chiffres';
import { DonneesPerso } from '../donnees-perso';

/** Le champ que vise un refus ; les autres refus parlent de toute une liste. */
const CHAMPS: Readonly<Record<string, string>> = {
  'Donnez un nom à votre business': 'ab_nom',
  'Indiquez votre activité': 'ab_act',
  "Indiquez le nombre d'employés": 'ab_emp',
  'Jour du loyer : entre 1 et 28': 'ab_jour',
};

/**
 * The form carries the profile and the operations it was built from. Stocks are shown as what is
 * left and saved as a starting figure, so both conversions must use the same operations: a sale
 * arriving meanwhile would otherwise shift the saved stock.
 */
interface Saisie extends SaisieBusiness {
  /** Le profil dont elle est partie. */
  vu: ProfilBusiness | null;
  /** Celles qui ont dit ce qu'il reste de chaque produit. */
  operations: readonly OperationBusiness[];
}

const nomme = ({ nom }: { nom: string }): boolean => !!nom.trim();

/**
 * Met en place un petit commerce en six étapes, ou le change. La page fournit `DonneesPerso`, et un
 * assistant par espace ; `fini` porte la phrase d'un enregistrement, rien quand la personne annule.
 */
@Component({
  selector: 'w-assistant-business',
  imports: [Chiffres, FormField, FormRoot, Icone, Montant, Tel, TempsDeVoir, Valeur],
  templateUrl: './assistant-business.html',
  styleUrl: './assistant-business.css',
})
export class AssistantBusiness {
  readonly initial = input<ProfilBusiness | null>(null);
  /** Faux : un commerce déjà en place que l'on change. */
  readonly premiere = input(true);
  readonly fini = output<string | undefined>();

  protected readonly d = inject(DonneesPerso);
  private readonly injecteur = inject(Injector);
  protected readonly etapes = ETAPES_BUSINESS;
  protected readonly activites = activites;
  protected readonly limites = LIMITES_BUSINESS;

  private readonly depart = computed((): Saisie => {
    const vu = this.initial();
    const operations = dejaLa(this.d.operations());
    const produits = convertirStocks(vu?.produits ?? [], operations, 'reste');
    // Order matters: the profile overrides the blank defaults, then the converted products
    // override the profile's own. A null profile spreads to nothing.
    return { ...businessVide(), ...vu, produits, vu, operations };
  });
  /** Suit le profil de la page jusqu'au premier changement. */
  protected readonly saisie = linkedSignal<Saisie, Saisie>({
    source: this.depart,
    // Compared by reference: until the first edit the value is the very object depart produced, so
    // a newer profile replaces it. An edit creates a new object, and from then on the form is
    // kept. Returning a copy of depart here would look like an edit and freeze the form at once.
    computation: (depart, avant) => (avant && avant.value !== avant.source ? avant.value : depart),
  });
  /** Chaque étape vérifie la sienne en avançant (`verifierEtapeBusiness`). */
  protected readonly f = form(
    this.saisie,
    (champ) => {
      // These length rules do not block a submit, because ignoreValidators is 'all'; the step
      // checks decide whether to advance.
      maxLength(champ.nom, LIMITES_BUSINESS.nom);
      applyEach(champ.produits, ({ nom }) => maxLength(nom, LIMITES_BUSINESS.nomProduit));
      applyEach(champ.clients, ({ nom }) => maxLength(nom, LIMITES_BUSINESS.nomClient));
    },
    { submission: { action: () => this.avancer(), ignoreValidators: 'all' } },
  );
  /** Tout changement de la saisie l'efface. */
  protected readonly erreur = linkedSignal({ source: this.saisie, computation: () => '' });
  protected readonly envoi = new ActionEnCours((erreur) => this.erreur.set(erreur));
  /** Ce qui se garde : sans les lignes restées sans nom, et chaque stock revenu à son départ. */
  private readonly propre = computed((): Saisie => {
    const saisie = this.saisie();
    // The reverse of the conversion in depart. With 24 at the start, 17 sold and 40 bought, the
    // field shows 47; typing 3 gives 3 − 23 = −20 as the starting stock, while an untouched 47
    // goes back to 24.
    const produits = convertirStocks(saisie.produits.filter(nomme), saisie.operations, 'depart');
    return { ...saisie, produits, clients: saisie.clients.filter(nomme) };
  });

  protected readonly etape = signal(0);
  /**
   * aller() clamps the index to the list, so a step is found.
   */
  protected readonly courante = computed(() => ETAPES_BUSINESS[this.etape()]!);
  protected readonly derniere = computed(() => this.courante().id === 'recap');

  /**
   * Null means the question has not been answered, and the rent amount decides. An explicit false
   * is kept by ??, and true holds while the rent is still 0.
   */
  private readonly loueDit = signal<boolean | null>(null);
  protected readonly loue = computed(() => this.loueDit() ?? this.saisie().loyer > 0);

  /** Pendant qu'elle se tape, « Commerce » devient peut-être « Commerce de tissus ». */
  protected readonly decrit = signal(false);
  protected readonly description = computed(() => {
    const { activite } = this.saisie();
    // A suggested activity gives an empty description unless decrit is set. Without that flag, the
    // text would vanish at the moment « Commerce » is complete.
    return this.decrit() || !activites.includes(activite) ? activite : '';
  });

  protected readonly recap = computed((): { nom: string; dit: string }[] => {
    const s = this.saisie();
    const employes = `${pluriel(s.employes, 'employé')} · ${this.d.fmt(s.salaires)} de salaires / mois`;
    const noms = s.produits
      .filter(nomme)
      .map(({ nom }) => nom)
      .join(', ');
    return [
      { nom: 'Business', dit: `${s.nom} · ${s.activite}` },
      { nom: 'Forme', dit: s.forme === 'employes' ? employes : 'Seul(e)' },
      { nom: 'Capital de départ', dit: this.d.fmt(s.capital) },
      {
        nom: 'Loyer',
        dit: s.loyer ? `${this.d.fmt(s.loyer)} / mois, avant le ${s.jourLoyer}` : 'Pas de loyer',
      },
      { nom: 'Produits', dit: noms || 'Aucun (ventes décrites à chaque fois)' },
      { nom: 'Clients', dit: s.clients.length ? String(s.clients.length) : 'Aucun pour l’instant' },
    ];
  });

  constructor() {
    // L'envoi qui finit après le départ de la page n'a plus rien à dire.
    inject(DestroyRef).onDestroy(() => this.envoi.lacher());
    // There is somewhere to go back to after the first step, and also on the first step in edit
    // mode, where reculer() closes the assistant.
    retourTelephone(
      () => this.etape() > 0 || !this.premiere(),
      () => this.reculer(),
    );
  }

  protected aller(cible: number): void {
    if (this.envoi.enCours()) return;
    // A forward jump checks each step it leaves, starting from the current one. From index 0 to 4
    // with a fault at index 3, the assistant stops on 3. Going back skips the loop, so an
    // unfinished step can be left that way.
    for (let i = this.etape(); i < cible; i++) {
      const message = verifierEtapeBusiness(this.propre(), ETAPES_BUSINESS[i]!.id);
      if (message) {
        this.etape.set(i);
        return this.refuser(message);
      }
    }
    // Needed because a move does not change saisie, so an old message would otherwise follow the
    // person to the next step.
    this.erreur.set('');
    this.etape.set(Math.max(0, Math.min(cible, ETAPES_BUSINESS.length - 1)));
    scrollTo(0, 0);
  }

  protected reculer(): void {
    // On the first step there is nothing before, so going back means cancelling: fini emits
    // without a sentence.
    if (this.etape()) this.aller(this.etape() - 1);
    else if (!this.envoi.enCours()) this.fini.emit(undefined);
  }

  private async avancer(): Promise<void> {
    if (this.derniere()) await this.enregistrer();
    else this.aller(this.etape() + 1);
  }

  private async enregistrer(): Promise<void> {
    if (this.envoi.enCours() || this.d.lectureSeule()) return;
    // Read once, before the wait: the page may change premiere or the profile while the save is
    // running, and the closing sentence must match what was sent.
    const [propre, premiere] = [this.propre(), this.premiere()];
    // The complete check is still needed here, since aller() checks steps from the current one on
    // and not those behind it.
    const message = verifierBusiness(propre);
    if (message) return this.refuser(message);
    this.erreur.set('');
    const fait = await this.envoi.faire(
      () => this.d.enregistrerBusiness(propre, premiere, propre.vu),
      ECRITURE_IMPOSSIBLE,
    );
    // After a failure fait is falsy: the assistant stays open with its form, and the message has
    // come through envoi's callback.
    if (fait) this.fini.emit(premiere ? 'Votre business est prêt' : 'Business enregistré');
  }

  private refuser(message: string): void {
    this.erreur.set(message);
    const vus = new Set<string>();
    // Finds the second product of a pair with the same name: for « Thé » then « the », the second
    // row. Set.add returns the set, which is truthy, so a first sighting gives false and is merely
    // remembered.
    const double = this.propre().produits.find(({ nom }) => {
      const compare = sansAccents(nom);
      return vus.has(compare) || !vus.add(compare);
    });
    // A message tied to a fixed field wins; otherwise the duplicate product's field is marked, and
    // with neither the message stands alone.
    const id = CHAMPS[message] ?? (double && `ab_${double.id}`);
    // L'étape en faute vient peut-être de s'ouvrir.
    if (id) this.ensuite(() => marquerErreurs([{ id, message: '' }]));
  }

  // ——— Ce qui change dans la saisie

  protected basculerLoyer(loue: boolean): void {
    this.loueDit.set(loue);
    // Without this, a rent typed earlier would still be saved after answering that there is none.
    if (!loue) this.f.loyer().value.set(0);
  }

  protected ajouterProduit(): void {
    const neuf = { id: idBusiness(), nom: '', prix: 0, cout: 0, stock: null };
    // Builds a new array, never pushes: the new reference is what tells saisie that the person has
    // edited it.
    this.f.produits().value.update((produits) => [...produits, neuf]);
    this.viser(neuf.id);
  }

  protected retirerProduit(id: string): void {
    this.f.produits().value.update((produits) => produits.filter((produit) => produit.id !== id));
  }

  protected ajouterClient(): void {
    const neuf = { id: idBusiness(), nom: '', tel: '' };
    this.f.clients().value.update((clients) => [...clients, neuf]);
    this.viser(neuf.id);
  }

  protected retirerClient(id: string): void {
    this.f.clients().value.update((clients) => clients.filter((client) => client.id !== id));
  }

  /** « Marge : 33 000 FCFA par unité (39 %) » */
  protected marge({ prix, cout }: ProduitBusiness): string {
    // The rate is a share of the price, not of the cost: price 5000 and cost 3000 give 40 %. A
    // cost above the price gives a negative margin.
    const taux = Math.round(((prix - cout) / prix) * 100);
    return `Marge : ${this.d.fmt(prix - cout)} par unité (${this.d.nb(taux)} %)`;
  }

  /** La ligne que l'on vient d'ajouter attend son nom. */
  private viser(id: string): void {
    this.ensuite(() => document.getElementById(`ab_${id}`)?.focus());
  }

  private ensuite(faire: () => void): void {
    // A new row or a newly opened step is not in the DOM until Angular renders. The injector is
    // passed because these calls come from event handlers, outside any injection context.
    afterNextRender(faire, { injector: this.injecteur });
  }
}
