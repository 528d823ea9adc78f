/*
 * Lets the user enter one operation of the business and sends it through `DonneesPerso`. The
 * signals form a chain: type, month and product give a proposed amount, a typed amount overrides
 * it, and the result feeds the cash forecast. `valider` takes a snapshot of the entry, checks it,
 * sends it and closes the `Volet`; `finir` then tells the parent what happened. The operations
 * list can deliver the new entry before the reply does, and several steps exist to keep the
 * display steady during that time.
 */
import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { calculSur } from '@commun/donnees/listes-suivies';
import { ECRITURE_IMPOSSIBLE } from '@commun/donnees/texte-erreur';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Valeur } from '@commun/kit/directives/valeur';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { dateIso } from '@commun/regles/mois/mois';
import { caisseBusiness, effetCaisse, parProduit } from '@commun/regles/perso/bilan-business';
import { LIMITES_BUSINESS } from '@commun/regles/perso/business';
import { chargesDuMois } from '@commun/regles/perso/charges';
import {
  type SaisieOperation,
  type TypeOperation,
  dateDuMois,
  iconesOp,
  montantProduit,
  verifierOperation,
} from '@commun/regles/perso/operations';
import { moisEnLettres } from '@commun/regles/perso/valeurs';
import { Chiffres } from '../chiffres';
import { DonneesPerso } from '../donnees-perso';
import { erreurPassagere } from '../erreur-passagere';

const QUANTITE_MAX = 1_000_000;

/**
 * `satisfies` makes the compiler demand an entry for each `TypeOperation`, so a new type cannot be
 * added without its wording.
 */
const TITRES_OPERATION = {
  vente: {
    titre: 'Nouvelle vente',
    libelle: 'Ce que vous avez vendu',
    exemple: 'Ex. Retouche d’une robe',
  },
  achat: { titre: 'Nouvel achat', libelle: 'Quoi', exemple: 'Ex. Tissus au marché' },
  loyer: { titre: 'Loyer payé', libelle: '', exemple: 'Ex. Loyer du mois' },
  salaire: { titre: 'Salaires payés', libelle: '', exemple: 'Ex. Salaires du mois' },
  charge: { titre: 'Autre charge', libelle: 'Quoi', exemple: 'Ex. Électricité, transport' },
  retrait: { titre: 'Verser dans mes finances', libelle: '', exemple: 'Ex. Pour la maison' },
} as const satisfies Record<TypeOperation, object>;

/**
 * Note une vente, un achat, une charge ou un retrait du commerce. La page fournit `DonneesPerso` ;
 * `fermer` porte la phrase d'un succès.
 */
@Component({
  selector: 'w-volet-operation',
  imports: [Chiffres, Icone, Montant, TempsDeVoir, Valeur, Volet],
  templateUrl: './volet-operation.html',
  styleUrl: './volet-operation.css',
})
export class VoletOperation {
  readonly type = input.required<TypeOperation>();
  /** Le mois que montre la page ; sans eux, le mois en cours. */
  readonly an = input<number | null>(null);
  readonly mois = input<number | null>(null);
  /** Le jour de l'opération partie, à la fermeture : sans réponse, le livre dira si elle est arrivée. */
  readonly partie = output<string>();
  readonly fermer = output<string | undefined>();

  protected readonly d = inject(DonneesPerso);
  private readonly volet = viewChild.required(Volet);
  protected readonly envoi = new ActionEnCours();
  /**
   * Stays undefined until a write succeeds. It then serves twice: as the phrase `fermer` emits and
   * as the lock against another submission.
   */
  private dit: string | undefined;
  /**
   * Empty until an entry passes the checks and leaves. A failed send does not clear it, so the
   * parent still learns which day to look at.
   */
  private jourParti = '';

  protected readonly icones = iconesOp;
  protected readonly limites = LIMITES_BUSINESS;
  protected readonly quantiteMax = QUANTITE_MAX;
  protected readonly mots = computed(() => TITRES_OPERATION[this.type()]);

  /**
   * Read once, so the target month, the default date and the amount due stay consistent if
   * midnight passes while the sheet is open.
   */
  private readonly ouvertLe = dateJuste();
  /**
   * `??` matters here: January is month 0 and must not fall back to the current month.
   */
  private readonly cible = computed(() => ({
    an: this.an() ?? this.ouvertLe.getFullYear(),
    mois: this.mois() ?? this.ouvertLe.getMonth(),
  }));
  private readonly profil = this.d.business;

  // ——— Ce qui est vendu ou acheté

  protected readonly produits = computed(() => {
    // For the other types the list is empty, so `produit` is undefined even if an id is still
    // selected, and no product goes out with the entry.
    const surProduit = this.type() === 'vente' || this.type() === 'achat';
    return surProduit ? (this.profil()?.produits ?? []) : [];
  });
  private readonly produitId = signal<string | null>(null);
  /** Rien non plus quand un autre appareil vient de le retirer du commerce. */
  protected readonly produit = computed(() =>
    this.produits().find(({ id }) => id === this.produitId()),
  );
  /**
   * A purchase is valued at cost and the rest at the selling price: a product with `prix` 1 500
   * and `cout` 900 gives 900 for an `achat`. Without a product it is 0.
   */
  private readonly prix = computed(() => {
    const { prix = 0, cout = 0 } = this.produit() ?? {};
    return this.type() === 'achat' ? cout : prix;
  });
  /** Telle que tapée ; vide, elle compte pour un. */
  protected readonly quantiteTapee = signal<number | null>(1);
  protected readonly quantite = computed(() => this.quantiteTapee() ?? 1);
  protected readonly stock = calculSur([this.d.listes.operations], (operations) => {
    const id = this.produit()?.id;
    if (!id) return null;
    const lignes = parProduit(operations, this.profil());
    return lignes.find((ligne) => ligne.id === id)?.stock ?? null;
  });

  // ——— Le montant

  /** Le loyer ou les salaires qui restent dus ; inconnu tant que les opérations manquent. */
  private readonly reste = calculSur([this.d.listes.operations], (operations) => {
    const { an, mois } = this.cible();
    const charges = chargesDuMois(this.profil(), operations, an, mois, this.ouvertLe);
    // When no charge of the month matches the type, nothing is due and the proposal is 0.
    return charges.find(({ type }) => type === this.type())?.reste ?? 0;
  });
  /**
   * A chosen product sets the amount from the quantity; otherwise it is what remains due, with an
   * unknown remainder counted as 0.
   */
  private readonly propose = computed(() => {
    const produit = this.produit();
    if (!produit) return this.reste() ?? 0;
    return montantProduit(this.profil(), produit.id, this.quantite(), this.type());
  });
  /**
   * `null` means the user has not set an amount, and the proposal keeps following its sources. Any
   * number, 0 included, takes precedence over it.
   */
  protected readonly montantTape = signal<number | null>(null);
  protected readonly montant = computed(() => this.montantTape() ?? this.propose());
  protected readonly aide = computed(() => {
    if (this.produit()) {
      // Tests whether an amount was set, not whether it differs: typing the proposed figure again
      // still shows "(modifié)".
      const change = this.montantTape() === null ? '' : ' (modifié)';
      return `${this.d.fmt(this.prix())} × ${this.quantite()}${change}`;
    }
    if (!this.reste()) return '';
    const { an, mois } = this.cible();
    const enCours = an === this.ouvertLe.getFullYear() && mois === this.ouvertLe.getMonth();
    return `Reste à payer ${enCours ? 'ce mois-ci' : `pour ${moisEnLettres(mois, an, this.ouvertLe)}`}`;
  });

  // ——— Le reste de la saisie

  protected readonly libelle = signal('');
  protected readonly payee = signal(true);
  protected readonly clients = computed(() => this.profil()?.clients ?? []);
  private readonly clientId = signal<string | null>(null);
  /**
   * Searched by id in the current profile, so a client removed meanwhile becomes undefined and the
   * typed name is used instead.
   */
  protected readonly client = computed(() =>
    this.clients().find(({ id }) => id === this.clientId()),
  );
  protected readonly clientNom = signal('');
  /** Un loyer ou un salaire se date du mois qu'il règle. */
  protected readonly date = linkedSignal(() => {
    // The user can edit this date, but a change of type or target month computes it afresh and
    // discards the edit.
    const { an, mois } = this.cible();
    const charge = this.type() === 'loyer' || this.type() === 'salaire';
    // Opened on 12 March 2026 for February, a rent is dated 2026-02-28; a sale takes the opening
    // day, whatever month is shown.
    return charge ? dateDuMois(an, mois, this.ouvertLe) : dateIso(this.ouvertLe);
  });

  /** `undefined` : le capital ou les opérations ne sont pas connus. */
  protected readonly caisseApres = calculSur([this.d.listes.operations], (operations) => {
    const profil = this.profil();
    const op = { type: this.type(), montant: this.montant(), payee: this.payee() };
    // The id of the operation this sheet has sent. It is left out of the list because
    // `effetCaisse` already counts it; otherwise the cash would move twice.
    const envoyee = this.d.envoyee(this);
    const autres = operations.filter(({ id }) => id !== envoyee);
    // With a capital of 100 000, 20 000 of rent already paid and 30 000 being entered, this gives
    // 50 000.
    return profil ? caisseBusiness(profil, autres) + effetCaisse(op) : undefined;
  });

  constructor() {
    erreurPassagere(this.envoi.erreur);
  }

  protected choisirProduit(id: string | null): void {
    this.produitId.set(id);
    // The typed amount belonged to the previous product, so the proposal takes over again.
    this.montantTape.set(null);
    this.envoi.erreur.set('');
  }

  protected changerQte(pas: 1 | -1): void {
    // Keeps the buttons between 1 and the maximum. An empty field counts as 1, so "+" takes it to
    // 2.
    this.poserQte(Math.max(1, Math.min(this.quantite() + pas, QUANTITE_MAX)));
  }

  /**
   * Both the buttons and typing lose a hand-set amount here, since it was meant for another
   * quantity. `null` is an emptied field.
   */
  protected poserQte(quantite: number | null): void {
    this.quantiteTapee.set(quantite);
    this.montantTape.set(null);
  }

  protected choisirClient(id: string): void {
    // Tapping the selected client again deselects it.
    this.clientId.update((choisi) => (choisi === id ? null : id));
  }

  protected finir(): void {
    // Emitted before `fermer`, so the parent knows the day by the time it handles the closing.
    if (this.jourParti) this.partie.emit(this.jourParti);
    this.fermer.emit(this.dit);
  }

  protected quitter(): void {
    this.volet().quitter();
  }

  /**
   * Spreading `undefined` or `false` adds no key, so product fields appear only with a product and
   * client fields only on a sale. A known client goes out by id with a null name; otherwise the
   * typed name goes out with a null id.
   */
  private saisie(): SaisieOperation {
    const [type, produit, client] = [this.type(), this.produit(), this.client()];
    return {
      type,
      date: this.date(),
      montant: this.montant(),
      libelle: this.libelle(),
      ...(produit && {
        produitId: produit.id,
        quantite: this.quantite(),
        prixUnitaire: this.prix(),
      }),
      ...(type === 'vente' && {
        clientId: client?.id ?? null,
        clientNom: client ? null : this.clientNom(),
        payee: this.payee(),
      }),
    };
  }

  protected async valider(): Promise<void> {
    // Un second appui peut arriver pendant que la feuille s'en va.
    if (this.dit || this.envoi.enCours() || this.d.lectureSeule()) return;
    // One snapshot serves the check, the write and the final phrase, so signals that change during
    // the wait cannot mix two entries.
    const saisie = this.saisie();
    const manque = verifierOperation(saisie, this.profil());
    // Leaves before `jourParti` is set: a refused entry was never sent, so `partie` stays silent.
    if (manque) return this.envoi.erreur.set(manque);
    // Arrivé dans la liste, un loyer payé ne laisserait plus rien à proposer.
    if (!saisie.produitId) this.montantTape.set(saisie.montant);
    // Set before the wait, because the sheet may be left without a reply having come.
    this.jourParti = saisie.date;
    // `this` identifies the sender, the same key `caisseApres` passes to `d.envoyee`. A withdrawal
    // has its own call, with its label trimmed.
    const fait = await this.envoi.faire(() => {
      const { type, montant, date, libelle } = saisie;
      return type === 'retrait'
        ? this.d.verserDansFinances(montant, date, libelle?.trim() ?? '', this)
        : this.d.ajouterOperation(saisie, this);
    }, ECRITURE_IMPOSSIBLE);
    if (!fait) return;
    // Must precede the closing: `finir` emits this phrase, and the guard above relies on it while
    // the sheet slides away.
    this.dit = succes(saisie);
    this.volet().fermer();
  }
}

function succes({ type, payee }: SaisieOperation): string {
  if (type === 'retrait') return 'Versé dans vos finances';
  if (type !== 'vente') return 'Enregistré';
  return payee ? 'Vente enregistrée' : 'Vente à crédit enregistrée';
}
