import { computed, inject, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { horloge } from '@commun/kit/horloge';
import type { Changement, Consultation, Envoi, Retour } from '@commun/regles/actions';
import type { GroupeInvitant, Invitation } from '@commun/regles/groupe/actions';
import { initialesGroupe } from '@commun/regles/groupe/groupe-choisi';
import { echeanceTexte, jetonLien, tempsRestant } from '@commun/regles/acces/invitation';

/** Le jeton du lien, pour qu'une page rechargée continue. */
const CLE = 'wonsara_adhesion';
const TITRES: Readonly<Record<string, string>> = {
  'lien-invalide': 'Lien non valable',
  'lien-expire': 'Lien expiré',
  'lien-plein': 'Lien complet',
};

/** Le lien d'invitation par lequel la personne est venue, et ce que le serveur en dit. */
export class InvitationRecue {
  private readonly serveur = inject(FonctionsServeur);
  private jeton = '';

  readonly groupe = signal<GroupeInvitant | null>(null);
  readonly initiales = computed(() => initialesGroupe(this.groupe()?.nom) || 'W');
  /** Un code envoyé sur WhatsApp vérifie le numéro ; sans lui, un responsable accepte l'inscription. */
  readonly whatsapp = signal(false);
  /** Le groupe envoie aussi ses reçus et ses rappels sur WhatsApp. */
  readonly waRecus = signal(false);
  /** Clé de la vérification anti-robot. */
  turnstile = '';

  /** Pourquoi le lien ne mène à rien ; vide tant qu'il sert. */
  readonly codeErreur = signal('');
  readonly erreurLien = signal('');
  readonly titreErreur = computed(() => {
    // Le lien est peut-être bon : rien n'en a été dit.
    if (this.codeErreur() === 'reseau') return 'Chargement impossible';
    return TITRES[this.codeErreur()] ?? TITRES['lien-invalide'];
  });

  private readonly expireMs = signal(0);
  private readonly maintenant = horloge(1000);
  readonly restant = computed(() => tempsRestant(this.expireMs() - this.maintenant()));
  readonly finTexte = computed(() => {
    const fin = echeanceTexte(this.expireMs(), this.maintenant()).replace(/^aujourd'hui à /, '');
    return fin.startsWith('le ') ? `jusqu'au ${fin.slice(3)}` : `jusqu'à ${fin}`;
  });

  /** Ouvre le lien dont la fin d'adresse est donnée, sinon celui que l'onglet a retenu. */
  async ouvrir(fragment: string): Promise<void> {
    const venu = jetonLien(fragment);
    if (venu) ecrireJson(CLE, venu, 'session');
    const jeton = (this.jeton = venu || jetonLien(String(lireJson(CLE, 'session') ?? '')));
    this.groupe.set(null);
    this.codeErreur.set('');
    if (!jeton) {
      this.perdre(
        'lien-invalide',
        "Ce lien n'est pas complet. Ouvrez-le à nouveau depuis le message reçu, ou demandez-en un nouveau au responsable de votre groupe.",
      );
      return;
    }
    // Un autre lien a pu s'ouvrir pendant l'appel : son groupe ne doit pas prendre le nom de celui-ci.
    const encore = () => jeton === this.jeton;
    try {
      const recu = await this.lireDuLien('ouvrir', {});
      if (encore()) this.lire(recu);
    } catch (cause) {
      if (encore() && !this.codeErreur()) {
        this.perdre(enErreurApi(cause).code, texteErreurAppel(cause));
      }
    }
  }

  private lire(recu: Invitation): void {
    if (recu.plein === true) {
      this.perdre(
        'lien-plein',
        "Ce lien a atteint son nombre d'inscriptions : demandez un nouveau lien au responsable de votre groupe.",
      );
      return;
    }
    this.expireMs.set(Number(recu.expireMs) || 0);
    this.whatsapp.set(recu.whatsapp === true);
    this.waRecus.set(recu.waRecus === true);
    this.turnstile = typeof recu.turnstile === 'string' ? recu.turnstile : '';
    this.groupe.set(recu.groupe ?? {});
  }

  /** Une demande au nom de ce lien. S'il ne vaut plus rien, `codeErreur` le dit, et elle échoue. */
  agir<A extends Changement<'adhesion'>>(
    action: A,
    corps: Omit<Envoi<'adhesion', A>, 'jeton'>,
  ): Promise<Retour<'adhesion', A>> {
    const demande = { jeton: this.jeton, ...corps } as Envoi<'adhesion', A>;
    return this.verifier(this.serveur.agir('adhesion', action, demande));
  }

  /** Une question au nom de ce lien, sous les mêmes conditions. */
  lireDuLien<A extends Consultation<'adhesion'>>(
    action: A,
    corps: Omit<Envoi<'adhesion', A>, 'jeton'>,
  ): Promise<Retour<'adhesion', A>> {
    const demande = { jeton: this.jeton, ...corps } as Envoi<'adhesion', A>;
    return this.verifier(this.serveur.lire('adhesion', action, demande));
  }

  private async verifier<T>(appel: Promise<T>): Promise<T> {
    const { jeton } = this;
    try {
      return await appel;
    } catch (cause) {
      const { code, message } = enErreurApi(cause);
      if (code in TITRES && jeton === this.jeton) {
        this.oublier();
        this.perdre(code, message);
      }
      throw cause;
    }
  }

  /** Le compte est créé, ou le lien ne sert plus. */
  oublier(): void {
    ecrireJson(CLE, null, 'session');
  }

  private perdre(code: string, texte: string): void {
    this.codeErreur.set(code);
    this.erreurLien.set(texte);
  }
}
