import { Component, Injector, afterNextRender, computed, inject, signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { ecrireCle, lireCle } from '@commun/donnees/stockage';
import { Aimant } from '@commun/kit/directives/aimant';
import { Cascade } from '@commun/kit/directives/cascade';
import { Fleches } from '@commun/kit/directives/fleches';
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { Faits } from '@commun/kit/faits';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import { Vignette } from '@commun/kit/vignette';
import { chiffresDeSomme, formatNombre } from '@commun/regles/argent/montants';
import {
  badgeCourtEvenement,
  evenementsOrdonnes,
  texteMontantDemande,
} from '@commun/regles/evenements/evenements';
import { dateNumerique, jourEnToutesLettres } from '@commun/regles/mois/dates-fr';
import { MOIS_ABREGES } from '@commun/regles/mois/mois';
import { CalendrierEvenements } from '../../evenements/calendrier/calendrier-evenements';
import { JourAffiche } from '../../evenements/jour-affiche';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { surParametreUrl } from '../../partage/parametre-url';
import { MesPaiementsEnCours } from '../paiements/mes-paiements-en-cours';
import { VoletEvenementMembre } from './volet-evenement-membre';
import { type VueEvenement, enOr, jourJMoins, vueEvenement } from './vue-evenement';

/** Sur téléphone, le calendrier plutôt que la liste : « 1 » ou « 0 ». */
const CLE_CALENDRIER = 'dunevarosi_mb_cal';

const moisAbrege = (date: Date): string => MOIS_ABREGES[date.getMonth()] ?? '';

/** Ce que montre une ligne du tableau, ou une carte de la liste. */
function ligne(vue: VueEvenement, maintenant: Date) {
  const { e, date, limite, jours, verse, demande } = vue;
  const passe = vue.etat === 'passe';
  const limCourte = `${limite.getDate()}\u00a0${moisAbrege(limite)}`;
  const avant = jours > 0 ? jourJMoins(jours) : '';
  const somme = demande ? `${formatNombre(verse)} / ${formatNombre(demande)}` : formatNombre(verse);
  return {
    ...vue,
    limCourte,
    court: enOr(badgeCourtEvenement(e, verse, maintenant)),
    quand: passe ? 'passé' : avant || 'Jour J',
    enLettres: `${jourEnToutesLettres(date)}${passe ? ` ${date.getFullYear()}` : ` · ${avant || "Aujourd'hui"}`}`,
    sousMob: passe ? `Passé · ${texteMontantDemande(e)}` : `Limite le ${limCourte}`,
    dateFr: dateNumerique(date),
    moisCourt: moisAbrege(date).replace('.', '').toLocaleUpperCase('fr'),
    /** Vide quand la participation est libre, et que rien n'est versé. */
    somme: demande || verse ? `${somme}\u00a0FCFA` : '',
  };
}

/** Les événements du groupe, et ce que le membre a versé pour chacun. */
@Component({
  selector: 'w-mes-evenements',
  imports: [
    Faits,
    Aimant,
    CalendrierEvenements,
    Cascade,
    EnteteMembre,
    Fleches,
    JourAffiche,
    MesPaiementsEnCours,
    Suivi,
    Vignette,
    VoletEvenementMembre,
  ],
  templateUrl: './mes-evenements.html',
  styleUrl: './mes-evenements.css',
})
export class MesEvenements {
  protected readonly e = inject(EspaceMembre);
  private readonly injecteur = inject(Injector);
  protected readonly large = ecranLarge();

  protected readonly cal = signal(lireCle(CLE_CALENDRIER) === '1');
  /** Celui que l'on vient de toucher dans le calendrier. */
  protected readonly surligne = signal<string | null>(null);
  protected readonly ouvert = signal<string | null>(null);
  /** Celui dont le volet s'ouvre sur le paiement. */
  protected readonly cotiserDemande = signal<string | null>(null);
  /** Ce qu'il y propose de verser ; à défaut, ce qui reste. */
  protected readonly montantDemande = signal(0);

  protected readonly evts = computed(() => dejaLa(this.e.evenements()));
  protected readonly lignes = computed(() => {
    const membre = this.e.membre();
    if (!membre) return [];
    const maintenant = new Date(this.e.aujourdhui());
    const images = this.e.imagesEvenements();
    return evenementsOrdonnes(this.evts(), maintenant).map((e) =>
      ligne(vueEvenement(e, membre.id, images, maintenant), maintenant),
    );
  });
  protected readonly nombre = formatNombre;

  constructor() {
    // Lue, la demande quitte l'adresse : la page rechargée ne la refait pas.
    surParametreUrl('evt', (evt, demande) => {
      this.cotiserDemande.set(demande.get('cotiser') === '1' ? evt : null);
      this.montantDemande.set(Number(chiffresDeSomme(demande.get('montant') ?? '').slice(0, 9)));
      this.ouvert.set(evt);
    });
  }

  protected choisirCal(calendrier: boolean): void {
    this.cal.set(calendrier);
    ecrireCle(CLE_CALENDRIER, calendrier ? '1' : '0');
  }

  /** Touché dans le calendrier : son volet s'ouvre, et sa ligne l'attend dessous. */
  protected mettreEnEvidence(id: string): void {
    this.surligne.set(id);
    this.ouvert.set(id);
    this.choisirCal(false);
    const behavior = sansAnimation() ? 'instant' : 'smooth';
    const montrer = () =>
      document.getElementById(`mbevt-${id}`)?.scrollIntoView({ block: 'center', behavior });
    afterNextRender(montrer, { injector: this.injecteur });
  }

  protected fermer(): void {
    this.ouvert.set(null);
    this.cotiserDemande.set(null);
  }
}
