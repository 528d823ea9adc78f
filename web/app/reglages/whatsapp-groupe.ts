/*
 * Shows one switch for each entry of TYPES_WHATSAPP and saves a change to the group's `whatsapp`
 * setting through EcritureReglage. The switches read the group held by EspaceGestion, while the
 * monthly count and the notice come from a separate server read kept in `etat`. An effect restarts
 * that read when the open group changes. Neither path waits for the other.
 */
import {
  Component,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  signal,
} from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import type { Retour } from '@commun/regles/actions';
import {
  TYPES_WHATSAPP,
  type TypeWhatsapp,
  basculerTypeWhatsapp,
  typeWhatsappActif,
} from '@commun/regles/messages/whatsapp';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { EcritureReglage } from './ecriture-reglage';

/** Les messages automatiques du groupe qui partent aussi sur WhatsApp. */
@Component({
  selector: 'w-whatsapp-groupe',
  imports: [Icone, LogoWhatsapp],
  template: `
    <h2>
      <span class="disque"><w-logo-whatsapp /></span> Messages WhatsApp
    </h2>
    <p class="w-discret">
      Par défaut, reçus, rappels et alertes arrivent dans l'application. Activez ceux qui partent
      aussi sur WhatsApp.
    </p>
    @if (etat(); as e) {
      @if (e.pret !== true) {
        <p class="w-note">
          <w-icone nom="clock" [taille]="20" />
          <span
            >L'envoi WhatsApp par Wonsara n'est pas encore ouvert. Vos réglages seront appliqués dès
            son ouverture.</span
          >
        </p>
      }
      <p class="compte">
        <b>{{ e.utilises ?? 0 }}</b>
        {{ (e.utilises ?? 0) > 1 ? 'messages WhatsApp envoyés' : 'message WhatsApp envoyé' }} ce
        mois-ci
      </p>
    }
    @for (type of types; track type.id) {
      <button
        type="button"
        role="switch"
        class="rang"
        [attr.aria-checked]="actif(type.id)"
        [disabled]="bloque()"
        [attr.aria-disabled]="ecriture.enCours() || null"
        (click)="basculer(type.id)"
      >
        <span>
          <b>{{ type.nom }}</b>
          <small>{{ type.aide }}</small>
        </span>
        <span class="w-interrupteur" [class.on]="actif(type.id)"></span>
      </button>
    }
  `,
  styleUrl: './panneau.css',
  styles: `
    .disque {
      display: grid;
      place-items: center;
      flex: none;
      width: 28px;
      height: 28px;
      border-radius: 50%;
      background: var(--whatsapp);
      color: var(--whatsapp-encre);
    }
    .compte {
      margin-top: var(--e3);
    }
  `,
  host: { class: 'w-carte' },
})
export class WhatsappGroupe {
  private readonly g = inject(EspaceGestion);
  private readonly serveur = inject(FonctionsServeur);
  protected readonly ecriture = new EcritureReglage();

  readonly lectureSeule = input(false, { transform: booleanAttribute });

  protected readonly types = TYPES_WHATSAPP;
  /**
   * Used twice: the template disables the switches with it, and `basculer` tests it again before
   * writing.
   */
  protected readonly bloque = computed(() => this.lectureSeule() || !this.g.estAdmin);
  /** L'envoi est-il ouvert, et combien sont partis ; `null` tant que le serveur ne l'a pas dit. */
  protected readonly etat = signal<Retour<'whatsapp', 'etat'> | null>(null);

  constructor() {
    effect(() => {
      const groupeId = this.g.groupeId();
      // Emptied before the new read, so that the previous group's count does not stay on screen
      // while the next one loads.
      this.etat.set(null);
      if (groupeId) void this.charger(groupeId);
    });
  }

  private async charger(groupeId: string): Promise<void> {
    // Sans cette réponse, l'avertissement et le compte ne se montrent pas ; les réglages, si.
    const etat = await this.serveur.lire('whatsapp', 'etat', { groupeId }).catch(() => null);
    // The answer may come after the person has changed group. Open A, then B: if A's answer
    // arrives last, its id no longer equals `groupeId()`, so it is dropped and B's count stays.
    if (groupeId === this.g.groupeId()) this.etat.set(etat);
  }

  protected actif(id: TypeWhatsapp): boolean {
    return typeWhatsappActif(this.g.groupe()?.whatsapp, id);
  }

  protected async basculer(id: TypeWhatsapp): Promise<void> {
    const groupe = this.g.groupe();
    if (!groupe || this.bloque()) return;
    // The target state is fixed from what is displayed at the click, before the write starts; the
    // confirmation and the journal line both use it.
    const actif = !this.actif(id);
    const nom = TYPES_WHATSAPP.find((type) => type.id === id)?.nom ?? '';
    const etat = actif ? 'activé' : 'coupé';
    // The callback puts the type back to its displayed value before toggling it, so the result
    // does not depend on the stored one. Shown off, `actif` is true: the callback sets false and
    // the toggle gives true, even if someone else has just turned it on.
    await this.ecriture.ecrire(
      // Un autre responsable l'a peut-être basculé aussi : c'est ce que la personne a vu qui change.
      ({ whatsapp }) => ({
        whatsapp: basculerTypeWhatsapp({ ...whatsapp, [id]: !actif }, id),
      }),
      `${nom} sur WhatsApp : ${etat}`,
      { journal: `Messages WhatsApp — ${nom} : ${etat}` },
    );
  }
}
