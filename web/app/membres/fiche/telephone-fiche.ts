import { DestroyRef, computed, inject, linkedSignal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import { saisirTel } from '@commun/kit/saisir-tel';
import type { Membre } from '@commun/regles/enregistrements';
import { confirmationRequise } from '@commun/regles/personnes/coordonnees';
import {
  doublonTelephone,
  erreurTelephone,
  grouperChiffres,
  telEtIndicatif,
  telGarde,
  telInternational,
  texteDoublonTel,
} from '@commun/regles/personnes/telephone';
import type { CoordonneesAttente } from './coordonnees-attente';
import type { SocleFiche } from './socle-fiche';

interface Numero {
  tel: string;
  indicatif: string;
}

const chiffresDe = (numero?: Partial<Numero> | null) =>
  telInternational(numero?.tel ?? '', numero?.indicatif ?? '').replace(/\D/g, '');

/** Le numéro du membre : il ouvre son compte, et n'est à personne d'autre. */
export class TelephoneFiche {
  private readonly s: SocleFiche;
  private readonly attente: CoordonneesAttente;

  private readonly enregistre = computed(() =>
    JSON.stringify([this.s.compte()?.tel, this.s.compte()?.indicatif]),
  );
  /** Le pays montré quand la saisie a commencé ; ce qui change ailleurs pendant qu'elle dure attend. */
  private depart: string | null = null;
  /** Pays choisi avant que le numéro soit enregistré. */
  readonly indSaisi = linkedSignal<string, string | null>({
    source: this.enregistre,
    computation: (_, avant) => (this.depart ? (avant?.value ?? null) : null),
  });
  private readonly garde = computed(() => telGarde(this.s.compte()));
  readonly indActuel = computed(() =>
    this.s.nouveau() ? this.s.brouillon().ind : (this.indSaisi() ?? this.garde().indicatif),
  );
  /** Chiffres nationaux groupés. */
  readonly telAff = computed(() => (this.s.nouveau() ? this.s.brouillon().tel : this.garde().tel));
  /** Toutes les personnes du groupe : celles où chercher un numéro en double, ou une famille. */
  readonly parents = computed((): Membre[] => [
    ...dejaLa(this.s.e.membresTous()).filter(({ profil }) => profil !== 'admin'),
    ...dejaLa(this.s.e.membres()).filter(({ profil }) => profil === 'admin'),
  ]);

  private surveillance: ReturnType<typeof setTimeout> | undefined;

  constructor(socle: SocleFiche, attente: CoordonneesAttente) {
    this.s = socle;
    this.attente = attente;
    inject(DestroyRef).onDestroy(() => clearTimeout(this.surveillance));
  }

  saisieTel(evenement: Event): void {
    const champ = evenement.target as HTMLInputElement;
    this.attente.reprendre('tel');
    const lu = saisirTel(champ, this.indActuel());
    if (lu.trouve) this.choisir(lu.ind);
    if (!this.s.nouveau()) return;
    this.s.noter({ tel: champ.value });
    this.surveillerNumero(champ);
  }

  /** Un autre pays pour les mêmes chiffres : le numéro qui va avec vient peut-être après. */
  choisirInd(ind: string, champ: HTMLInputElement): void {
    if (!this.s.nouveau() && !this.s.qui.telModifiable()) return;
    this.attente.reprendre('tel');
    const tel = grouperChiffres(champ.value, ind);
    champ.value = tel;
    this.choisir(ind);
    if (!this.s.nouveau()) return;
    this.s.noter({ tel });
    this.numeroPris(tel, champ);
  }

  /** Un numéro du carnet d'adresses. */
  importerTel(numero: string, champ: HTMLInputElement): void {
    if (!this.s.qui.telModifiable()) return;
    champ.value = numero;
    champ.dispatchEvent(new Event('input', { bubbles: true }));
    this.changerTel(champ);
  }

  /** Le numéro et son pays sont quittés. */
  changerTel(champ: HTMLInputElement): void {
    this.s.sauvegardes.oublierEchec();
    if (this.s.remettre(champ, () => this.changerTel(champ))) return;
    // Rien de changé ici : le numéro est celui de la fiche, avec son pays, même venus entre-temps.
    const rien = this.depart === this.indActuel() && champ.value === this.telAff();
    this.depart = null;
    if (rien) this.indSaisi.set(null);
    if (this.s.nouveau()) this.s.noter({ tel: champ.value });
    else if (this.s.qui.telModifiable()) this.garder(champ);
    else this.s.perdre(champ.value, this.telAff());
  }

  /** Le numéro d'un autre membre se dit sous le champ. */
  numeroPris(numero: string, champ: HTMLElement, ind = this.indActuel()): boolean {
    const message = this.doublon(numero, ind);
    if (message) marquerChampFaux(champ, message);
    return !!message;
  }

  /** Qui a déjà ce numéro, en une phrase ; vide quand il est libre. */
  doublon(numero: string, ind: string, id?: string): string {
    const enCours = this.s.nouveau() ? { id, lies: [...this.s.brouillon().lies] } : this.s.compte();
    const autre = doublonTelephone(numero, ind, this.parents(), enCours);
    return autre ? texteDoublonTel(autre) : '';
  }

  private surveillerNumero(champ: HTMLInputElement): void {
    clearTimeout(this.surveillance);
    this.surveillance = setTimeout(() => {
      if (champ.isConnected && this.s.qui.telModifiable()) this.numeroPris(champ.value, champ);
    });
  }

  private choisir(ind: string): void {
    this.depart ??= this.indActuel();
    if (this.s.nouveau()) this.s.noter({ ind });
    else this.indSaisi.set(ind);
  }

  private garder(champ: HTMLInputElement): void {
    const numero = telEtIndicatif(champ.value, this.indActuel());
    const { tel, indicatif } = this.garde();
    const repris = this.s.reprendre(['tel', 'indicatif']);
    const memePays = !tel || numero.indicatif === indicatif;
    if (!repris && numero.tel === tel && memePays) return;
    const erreur = numero.tel && erreurTelephone(numero.tel, numero.indicatif);
    if (erreur) marquerChampFaux(champ, erreur);
    else if (!this.numeroPris(numero.tel, champ, numero.indicatif))
      this.enregistrerTel(numero, champ);
  }

  private enregistrerTel(numero: Numero, champ: HTMLInputElement): void {
    const compte = this.s.compte();
    if (!confirmationRequise(compte, this.s.qui.soi(), 'tel')) {
      void this.s.enregistrer({ ...numero });
      return;
    }
    this.indSaisi.set(null);
    champ.value = this.telAff();
    const dejaDit = [chiffresDe(compte), this.attente.attenteTel()?.valeur.replace(/\D/g, '')];
    if (!dejaDit.includes(chiffresDe(numero))) this.attente.proposer('tel', { ...numero }, champ);
  }
}
