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

/** À qui part un lien personnel, et ce qu'en dit le message. */
interface Destinataire {
  uid: string;
  nom: string;
  prenom: string | undefined;
  tel: string;
  vie?: string;
}

export const destinataireDe = (compte: Membre): Destinataire => ({
  uid: compte.id,
  nom: nomComplet(compte),
  prenom: compte.prenom,
  tel: telAffiche(compte, true),
  vie: `${vieDuLien(compte)} heures`,
});

/** Ce qu'un responsable envoie à qui n'a pas encore choisi son mot de passe, de son propre téléphone. */
export class PremierAcces {
  private readonly k = inject(ClientDonnees);
  private readonly e = inject(EspaceGestion);
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);

  /** À appeler dans le geste : WhatsApp s'ouvre dans une autre fenêtre. */
  async envoyerLien(compte: Membre): Promise<void> {
    await ouvrirApres('page', async (aller) =>
      aller(
        // Nommé sans l'avoir demandé, il lirait d'ignorer le lien qu'il attend.
        await (compte.contactConfirme
          ? this.lienPersonnel(destinataireDe(compte))
          : this.lienMdp(compte)),
      ),
    );
    this.avis.montrer(WHATSAPP_OUVERT, 4000);
  }

  private async lienMdp(compte: Membre): Promise<string> {
    const recu = await this.serveur.agir('mdp-oublie', 'lien-fiche', { uid: compte.id });
    const texte = `Lien pour choisir son mot de passe envoyé par WhatsApp à ${nomComplet(compte)}`;
    const complement = { ...cibleDe(compte), portee: 'individuel', nb: 1 } as const;
    this.e.journaliser('notification', texte, complement);
    return lienWa(recu.numero, messageLienMdp(recu.prenom, recu.lien));
  }

  /** L'adresse qui ouvre WhatsApp avec son accès : son groupe, et un lien personnel. */
  async lienPersonnel({ uid, nom, ...a }: Destinataire): Promise<string> {
    const groupe = this.e.groupe();
    const { lien, numero } = await this.serveur.agir('mdp-oublie', 'lien-fiche', { uid });
    const texte = `Lien d'accès personnel envoyé par WhatsApp à ${nom}`;
    const ou = groupe ? { groupeId: groupe.id } : {};
    const complement = { cible: { id: uid, nom }, portee: 'individuel', nb: 1, ...ou } as const;
    this.e.journaliser('notification', texte, complement);
    const deQui = { ...a, groupe: groupe?.nom, code: groupe?.code };
    return lienWa(numero, messageAcces({ ...deQui, perso: lien }));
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
