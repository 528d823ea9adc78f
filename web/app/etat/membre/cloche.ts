/*
 * Runs when the bell is touched: leaves at once if the push service reports an obstacle or
 * notifications cut for this account, then either renews a missing registration or asks for
 * permission.
 */
import { inject } from '@angular/core';
import { NotificationsPush } from '../../plateforme/notifs-push';
import { Plateforme } from '../../plateforme/plateforme';

const DUREE_AVIS_MS = 2500;

/** Toucher la cloche propose les notifications de cet appareil, ou les rétablit sans rien dire. */
export class Cloche {
  private readonly push = inject(NotificationsPush);
  private readonly avis = inject(Plateforme);
  private readonly uid: string;
  private readonly groupeId: string;

  constructor(uid: string, groupeId: string) {
    this.uid = uid;
    this.groupeId = groupeId;
  }

  async toucher(): Promise<void> {
    const { push, uid, groupeId } = this;
    if (push.obstacle() || push.coupees(uid)) return;
    const permission = push.permission();
    // No notice follows: the next line returns, since the permission is not 'default'.
    if (permission === 'granted' && !push.inscription()?.ok) await push.inscrire(uid, groupeId);
    if (permission !== 'default' || (await push.demander()) !== 'granted') return;
    // Only this first acceptance, once registered, shows the notice.
    const { ok } = await push.inscrire(uid, groupeId);
    if (ok) this.avis.montrerAvis('Notifications activées sur cet appareil', DUREE_AVIS_MS);
  }
}
