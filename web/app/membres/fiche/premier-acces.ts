import { inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { AvisCourant, type GesteAvis } from '@commun/kit/avis';
import { lienConnexion } from '@commun/regles/acces/acces';
import { messageLienMdp } from '@commun/regles/acces/demandes-mdp';
import type { Groupe, Membre } from '@commun/regles/enregistrements';
import { lienWa } from '@commun/regles/messages/lien-whatsapp';
import { messageAcces } from '@commun/regles/messages/message-acces';
import { contactsOuvrants, vieDuLien } from '@commun/regles/personnes/nomination';
import { nomComplet } from '@commun/regles/personnes/noms';
import { telAffiche } from '@commun/regles/personnes/telephone';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ouvrirApres } from '../../partage/ouvrir-apres';
import { WHATSAPP_OUVERT } from '../demandes-mdp/demandes-mdp';
import { cibleDe } from './actions-compte';

/**
 * Le message qui dit à un responsable d'entrer par « Mot de passe oublié », à ouvrir dans WhatsApp, ou
 * dans le courrier quand seule son adresse ouvre son compte. Il ne porte aucun secret.
 */
export function adresseFiche(compte: Membre, groupe: Groupe | null | undefined): string {
  const { numero, email } = contactsOuvrants(compte);
  const tel = numero && telAffiche(compte, true);
  const base = adresseServeur() || location.origin;
  const message = messageAcces({
    prenom: compte.prenom,
    groupe: groupe?.nom,
    code: groupe?.code,
    ...(tel ? { tel } : { email }),
    oubli: true,
    lien: lienConnexion(base, groupe?.code, tel || email),
  });
  if (numero) return lienWa(numero, message);
  const [sujet, corps] = ['Votre accès à Wonsara', message].map(encodeURIComponent);
  return `mailto:${email}?subject=${sujet}&body=${corps}`;
}

/** Ce qu'un responsable envoie à qui n'a pas encore choisi son mot de passe, de son propre téléphone. */
export class PremierAcces {
  private readonly k = inject(ClientDonnees);
  private readonly e = inject(EspaceGestion);
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);

  /** À appeler dans le geste : WhatsApp s'ouvre dans une autre fenêtre. */
  async envoyerLien(compte: Membre): Promise<void> {
    const [nom, qui] = [nomComplet(compte), cibleDe(compte)];
    await ouvrirApres('page', async (aller) => {
      const recu = await this.serveur.agir('mdp-oublie', 'lien-fiche', { uid: compte.id });
      aller(lienWa(recu.numero, messageLienMdp(recu.prenom, recu.lien, vieDuLien(compte))));
    });
    const texte = `Lien pour choisir son mot de passe envoyé par WhatsApp à ${nom}`;
    this.e.journaliser('notification', texte, { ...qui, portee: 'individuel', nb: 1 });
    this.avis.montrer(WHATSAPP_OUVERT, 4000);
  }

  envoyerFiche(compte: Membre): void {
    const adresse = adresseFiche(compte, this.e.groupe());
    if (adresse.startsWith('mailto:')) location.assign(adresse);
    else window.open(adresse, '_blank', 'noopener');
  }

  /** Le même envoi, proposé par un avis : l'écran, le groupe ou le compte ont pu changer depuis. */
  geste(compte: Membre, quoi: 'lien' | 'fiche'): GesteAvis {
    const [uid, groupeId] = [this.e.uid, this.e.groupeId()];
    const encore = () => this.k.session()?.uid === uid && this.e.groupeId() === groupeId;
    return {
      nom: quoi === 'lien' ? 'Envoyer le lien' : 'Envoyer sa fiche',
      faire: () => {
        if (!encore()) return;
        if (quoi === 'fiche') this.envoyerFiche(compte);
        else {
          this.envoyerLien(compte).catch((cause: unknown) => {
            if (encore()) this.avis.erreur(texteErreurCompte(cause));
          });
        }
      },
    };
  }
}
