import { Injectable, computed, inject, linkedSignal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import type { PaiementOuvert } from '@commun/regles/argent/actions';
import type { Paiement } from '@commun/regles/enregistrements';

interface Dit {
  /** Ce paiement sans capture, l'a-t-il fait ? */
  paye?: boolean | undefined;
  /** Où payer, là où le serveur ne sait pas le redire. */
  ouvert?: PaiementOuvert;
}

/** Plus qu'un membre n'en laisse attendre. */
const GARDES_MAX = 60;

const cle = (uid: string) => `wonsara_paiements_dits_${uid}`;

/** Ce que l'appareil retient de chaque paiement en ligne du membre connecté. */
@Injectable({ providedIn: 'root' })
export class DitsDuPayeur {
  private readonly k = inject(ClientDonnees);
  private readonly uid = computed(() => this.k.session()?.uid ?? '');
  private readonly dits = linkedSignal<Readonly<Record<string, Dit>>>(
    () => lireJson<Record<string, Dit>>(cle(this.uid())) ?? {},
  );

  de(id: string): Dit {
    return this.dits()[id] ?? {};
  }

  noter(id: string, dit: Dit): void {
    const { [id]: avant, ...autres } = this.dits();
    const gardes = Object.entries(autres).slice(1 - GARDES_MAX);
    this.dits.set({ ...Object.fromEntries(gardes), [id]: { ...avant, ...dit } });
    if (this.uid()) ecrireJson(cle(this.uid()), this.dits());
  }

  /** Il a dit ne pas l'avoir payé : sa fiche peut tarder à partir, ou rester là où rien ne la retire. */
  retire({ id, preuve }: Paiement): boolean {
    return !preuve && this.de(id).paye === false;
  }
}
