import {
  Component,
  type OnInit,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import {
  MAX_LENGTH,
  metadata,
  FormField,
  FormRoot,
  form,
  required,
  validate,
} from '@angular/forms/signals';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { Montant } from '@commun/kit/directives/montant';
import { montrerErreurs } from '@commun/kit/formulaire';
import { LONGUEUR_NOM } from '@commun/regles/textes/longueurs';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { lireMontant } from '@commun/regles/argent/montants';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import type { Evenement } from '@commun/regles/enregistrements';
import { expirationAffiche } from '@commun/regles/evenements/affiches';
import {
  annoncePrevue,
  champsEvenement,
  erreurEvenement,
  nouvelEvenement,
} from '@commun/regles/evenements/evenements';
import { reglesRappelAuto, texteRappelAuto } from '@commun/regles/messages/rappels-auto';
import { jourEnToutesLettres, dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { dateIso } from '@commun/regles/mois/mois';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { suivreVolet } from '../../guide/guide-tuvo';
import { AfficheEvenement } from './affiche-evenement';

interface Saisie {
  nom: string;
  date: string;
  limite: string;
  /** 0 : participation libre. */
  montant: number;
  prevenir: boolean;
}

const JOUR = /^\d{4}-\d{2}-\d{2}$/;
const AFFICHE_PERDUE = "— l'affiche n'a pas pu être enregistrée : réessayez par « Modifier »";
const REFUS = {
  'permission-denied': 'Action refusée : vos droits ne le permettent pas',
  autre: 'Enregistrement impossible',
};

/**
 * Créer un événement, ou en modifier un ; `ferme` porte la phrase à dire.
 *
 *   <w-form-evenement [edition]="evenement" retour="Événement" (ferme)="fin($event)" />
 */
@Component({
  selector: 'w-form-evenement',
  imports: [FormField, FormRoot, Icone, Montant, Volet],
  templateUrl: './form-evenement.html',
  styleUrl: './form-evenement.css',
})
export class FormEvenement implements OnInit {
  /** L'événement à modifier, tel qu'il était à l'ouverture ; rien : un nouveau. */
  readonly edition = input<Evenement | null>(null);
  /** Le jour proposé pour un nouvel événement, AAAA-MM-JJ. */
  readonly dateInitiale = input<string | null>(null);
  readonly retour = input('Événements');
  readonly ferme = output<string | null>();

  protected readonly g = inject(EspaceGestion);
  private readonly argent = inject(EcrituresArgent);
  private readonly volet = viewChild.required(Volet);
  protected readonly affiche = new AfficheEvenement(computed(() => this.edition()?.id));
  protected readonly envoi = new ActionEnCours();
  protected dit: string | null = null;

  private readonly saisie = signal<Saisie>({
    nom: '',
    date: '',
    limite: '',
    montant: 0,
    prevenir: true,
  });
  protected readonly f = form(
    this.saisie,
    (champ) => {
      // Un nom ancien, plus long, n'empêche pas d'enregistrer le reste.
      metadata(champ.nom, MAX_LENGTH, () => LONGUEUR_NOM);
      validate(champ.nom, ({ value }) =>
        value().trim() ? null : { kind: 'vide', message: "Donnez un nom à l'événement." },
      );
      required(champ.date, { message: "Choisissez la date de l'événement." });
      validate(champ.limite, ({ value, valueOf }) => {
        const [nom, date] = [valueOf(champ.nom), valueOf(champ.date)];
        if (!nom.trim() || !date) return null;
        const erreur = erreurEvenement({ nom, date, dateLimite: value() });
        return erreur ? { kind: 'limite', message: `${erreur}.` } : null;
      });
    },
    {
      submission: {
        action: () => this.enregistrer(),
        onInvalid: (f) => {
          this.envoi.erreur.set('');
          montrerErreurs(f);
        },
      },
    },
  );

  protected readonly titre = computed(() =>
    this.edition() ? "Modifier l'événement" : 'Créer un événement',
  );
  /** L'événement tel qu'il est maintenant : son annonce peut partir pendant qu'on le modifie. */
  private readonly vivant = computed(() => {
    const edition = this.edition();
    const connus = this.g.listes.evenements.docs();
    return edition && (connus?.find(({ id }) => id === edition.id) ?? edition);
  });
  protected readonly annoncePrevue = computed(() => annoncePrevue(this.vivant() ?? {}));
  protected readonly annoncePartie = computed(
    () => annoncePrevue(this.edition() ?? {}) && this.vivant()?.annonce?.statut === 'envoyee',
  );
  protected readonly regleRappels = computed(() => {
    const { evenement } = reglesRappelAuto(this.g.groupe());
    return evenement.actif
      ? `Rappels ${texteRappelAuto(evenement)} : le montant restant à qui n'a pas tout versé (jusqu'à la date limite), la date aux autres, et la veille pour tous.`
      : "Les rappels d'événements du groupe sont coupés (Messages › Automatique › Événement).";
  });
  protected readonly finAffiche = computed(() =>
    jourEnToutesLettres(new Date(expirationAffiche({ date: this.saisie().date }))),
  );

  constructor() {
    suivreVolet(() => 'v-evenement');
  }

  ngOnInit(): void {
    const edition = this.edition();
    const propose = this.dateInitiale() ?? '';
    const jour = JOUR.test(propose) ? propose : dateIso();
    const date = edition ? (edition.date ?? '') : jour;
    this.saisie.set({
      nom: edition?.nom ?? '',
      date,
      limite: edition?.dateLimite || date,
      montant: Math.max(0, lireMontant(edition?.montant)),
      prevenir: edition?.rappels !== false,
    });
  }

  /** La date limite ne reste jamais après l'événement ; elle ne recule pas d'elle-même. */
  protected suivreDate(): void {
    const { date, limite } = this.saisie();
    if (date && (!limite || limite > date)) this.saisie.update((s) => ({ ...s, limite: date }));
  }

  protected async choisirAffiche({ target }: Event): Promise<void> {
    this.envoi.erreur.set('');
    this.envoi.erreur.set(await this.affiche.choisir(target as HTMLInputElement));
  }

  /** Appelé une fois les règles passées ; pendant qu'il court, un second envoi ne fait rien. */
  private async enregistrer(): Promise<void> {
    const groupeId = this.edition()?.groupeId ?? this.g.groupeId();
    const refus = this.refus();
    this.envoi.erreur.set(refus);
    if (refus || !groupeId) return;
    const edition = this.edition();
    await this.envoi.faire(async () => {
      this.dit = edition ? await this.modifier(edition, groupeId) : await this.creer(groupeId);
      this.volet().fermer();
    }, REFUS);
  }

  private refus(): string {
    if (!this.g.estGestion) return "Action réservée à l'administrateur";
    return this.g.lectureSeule() ? this.g.texteLectureSeule() : '';
  }

  private champs() {
    const { limite: dateLimite, prevenir: rappels, ...champs } = this.saisie();
    return { saisie: { ...champs, dateLimite }, rappels };
  }

  private async modifier({ id, date }: Evenement, groupeId: string): Promise<string> {
    const { saisie, rappels } = this.champs();
    const data = { ...champsEvenement(saisie), rappels };
    const texte = `Événement « ${data.nom} » modifié`;
    await this.argent.ecrire([
      { collection: 'evenements', id, type: 'update', data },
      ...this.g.ligneJournal('modification', texte, { groupeId }),
    ]);
    const affichee = await this.affiche.enregistrer(groupeId, id, saisie.date, date);
    return `Événement modifié${affichee ? '' : ` ${AFFICHE_PERDUE}`}`;
  }

  private async creer(groupeId: string): Promise<string> {
    const { saisie, rappels } = this.champs();
    const { nom, date, ...reste } = champsEvenement(saisie);
    const texte = `Événement « ${nom} » créé (${dateEnChiffres(date)})`;
    let id = '';
    await this.argent.creerSaisie(
      `evenements/${groupeId}`,
      { nom, date, ...reste, rappels },
      (nouvelId) => {
        id = nouvelId();
        const data = { ...nouvelEvenement(groupeId, saisie), rappels, createdAt: HEURE_SERVEUR };
        return [
          { collection: 'evenements', id, type: 'set', creer: true, data },
          ...this.g.ligneJournal('ajout', texte, { groupeId }),
        ];
      },
    );
    const affichee = await this.affiche.enregistrer(groupeId, id, date);
    return affichee
      ? 'Événement créé — annonce aux membres dans 10 min (page Événements : envoyer maintenant ou modifier)'
      : `Événement créé ${AFFICHE_PERDUE}`;
  }
}
