/*
 * Takes one spoken question from the microphone to the guide, across the device's own
 * interruptions. basculer opens a recognition through lancer; its results feed entendre, which
 * builds the dictation and restarts the silence timer. A finished, failed or cancelled listening
 * goes through conclure, which resets the state and may send the text. ecouteur names the current
 * recognition, so events from an older one are ignored. Between two recognitions it is null while
 * ecoute stays true, and the named timers carry the listening across that gap.
 */
import { inject, signal } from '@angular/core';
import { TextesApp } from '@commun/donnees/textes-app';
import { estIOS } from '../plateforme/appareil';
import { estNatif } from '@commun/donnees/pont-natif';
import { Plateforme } from '../plateforme/plateforme';
import { Sons } from '../plateforme/sons/sons';
import { DELAIS_ECOUTE, delaiSilence, fusionnerDictee, memesMots } from './dictee';
import { type Reconnaissance, reconnaissanceVoix } from './voix-navigateur';

/** L'appareil a ce temps pour rendre la phrase après qu'on l'a arrêté. */
const GRACE_MS = 1_500;
/** Un iPhone annonce parfois l'écoute sans ouvrir son micro. */
const MICRO_OUVERT_MS = 1_500;
const RELANCE_IOS_MS = 400;
/** Un micro coupé si tôt se rouvre souvent. */
const COUPURE_MS = 3_000;
const RELANCE_MS = 350;

const RIEN_ENTENDU = "Je n'ai rien entendu : touchez le micro et parlez.";
const RIEN_ENTENDU_MS = 2_800;
const MICRO_MUET = "Le micro n'a pas démarré : réessayez, ou tapez votre question.";
const ERREUR_MS = 4_000;
const REFUSE =
  'Micro refusé : autorisez-le pour ce site dans les réglages du navigateur, ou tapez votre question.';
const SIRI_COUPEE =
  'Siri et la dictée sont désactivés sur cet iPhone : Tuvo ne peut pas vous entendre. Ouvrez ' +
  'Réglages, activez Siri, puis Général › Clavier › Activer Dictée. En attendant, tapez votre question.';
const MICRO_COUPE =
  "Le téléphone a coupé le micro. Si un enregistrement de l'écran ou un appel est en cours, " +
  'arrêtez-le, puis réessayez.';

/** Ce que dit chaque erreur de l'appareil, et pendant combien de temps. */
const ERREURS: Readonly<Partial<Record<string, readonly [texte: string, duree: number]>>> = {
  'not-allowed': [REFUSE, 5_000],
  'service-not-allowed': [REFUSE, 5_000],
  network: ["Pas de connexion : la reconnaissance de la voix a besoin d'Internet.", ERREUR_MS],
  'audio-capture': ['Aucun micro trouvé sur cet appareil : tapez votre question.', ERREUR_MS],
};
const AUTRE_ERREUR = ['Le micro ne marche pas ici : tapez votre question.', ERREUR_MS] as const;

/** Ce que l'oreille demande au guide. */
export interface AutourDeLOreille {
  taire(): void;
  /** La phrase est finie. */
  demander(texte: string): void;
  /** La question se dictera au clavier. */
  versLeClavier(): void;
  /** « Tapez votre question » : il faut un champ où la taper. */
  versLeChamp(): void;
}

type Minuteur = 'silence' | 'attente' | 'max' | 'fin' | 'secours' | 'micro';

/**
 * Écoute une question jusqu'au bout de la phrase. L'appareil s'arrête à la première hésitation : une
 * nouvelle reconnaissance prend alors la suite, et seul un vrai silence envoie ce qui fut entendu.
 */
export class OreilleTuvo {
  private readonly plateforme = inject(Plateforme);
  private readonly sons = inject(Sons);
  private readonly textes = inject(TextesApp);
  private readonly autour: AutourDeLOreille;

  private readonly _ecoute = signal(false);
  private readonly _dictee = signal('');
  private readonly _silence = signal<{ n: number; ms: number } | null>(null);
  /** Vraie aussi entre deux reconnaissances. */
  readonly ecoute = this._ecoute.asReadonly();
  readonly dictee = this._dictee.asReadonly();
  readonly silence = this._silence.asReadonly();

  private ecouteur: Reconnaissance | null = null;
  /** Ce qu'ont entendu les reconnaissances d'avant, dans cette écoute. */
  private acquis = '';
  /**
   * Size of the last result list from the current recognition; a smaller one means the device
   * dropped earlier words.
   */
  private nbResultats = 0;
  private finDemandee = false;
  private relanceIOS = false;
  private debut = 0;
  private derniereVoix = 0;
  /**
   * Not reset between listenings, so each wait gets a number of its own even when its length is
   * the same.
   */
  private nSilence = 0;
  private readonly minuteurs = new Map<Minuteur, ReturnType<typeof setTimeout>>();

  constructor(autour: AutourDeLOreille) {
    this.autour = autour;
  }

  basculer(): void {
    // A second touch ends the phrase and sends it. During the gap before a relaunch ecouteur is
    // null, so a touch starts afresh, and oublierMinuteurs below cancels the pending relaunch.
    if (this.ecouteur) {
      this.finir();
      return;
    }
    this.autour.taire();
    if (!reconnaissanceVoix()) {
      this.direLeClavier();
      return;
    }
    this.oublierMinuteurs();
    this.acquis = '';
    this.finDemandee = false;
    this.relanceIOS = false;
    this.debut = this.derniereVoix = Date.now();
    this._dictee.set('');
    this._silence.set(null);
    if (!this.lancer()) return;
    this.apres('attente', DELAIS_ECOUTE.attente, () => {
      if (!this.ecouteur || this.dictee().trim()) return;
      this.annuler();
      this.plateforme.montrerAvis(RIEN_ENTENDU, RIEN_ENTENDU_MS);
    });
    this.apres('max', DELAIS_ECOUTE.max, () => this.finir());
  }

  /** Envoie ce qui fut entendu, dès que l'appareil a rendu ses derniers mots. */
  finir(): void {
    const e = this.ecouteur;
    if (!e || this.finDemandee) return;
    // Set before stop(), whose onend may run at once: apresLaFin must then conclude, not open a
    // new recognition.
    this.finDemandee = true;
    this.oublierMinuteurs();
    this._silence.set(null);
    // If onend never comes, this concludes with what was heard. It is set before stop() so that an
    // immediate conclusion clears it too.
    this.apres('fin', GRACE_MS, () => {
      if (this.ecouteur === e) this.conclure(true);
    });
    e.stop();
  }

  /** Rien n'est envoyé. */
  annuler(): void {
    this.conclure(false);
  }

  private conclure(envoyer: boolean): void {
    // Read first, as the next lines empty the dictation. The text leaves last, once the sounds are
    // back and the state is ready for another listening.
    const texte = this.dictee().trim();
    this.lacher();
    this.oublierMinuteurs();
    this._silence.set(null);
    this._ecoute.set(false);
    this._dictee.set('');
    this.acquis = '';
    this.finDemandee = false;
    this.sons.taire(false);
    if (envoyer && texte) this.autour.demander(texte);
  }

  // ——— Une reconnaissance

  /** `reprise` : elle continue une écoute ; `secours` : c'est le second essai d'un micro coupé. */
  private lancer({ reprise = false, secours = false } = {}): boolean {
    const Fabrique = reconnaissanceVoix();
    if (!Fabrique) return false;
    const e = new Fabrique();
    Object.assign(e, { lang: 'fr-FR', interimResults: true, continuous: true, maxAlternatives: 1 });
    this.nbResultats = 0;
    this.ecouteur = e;
    this._ecoute.set(true);
    this.sons.taire(true);

    let [ouvert, entendu] = [false, false];
    let [erreur, motif] = ['', ''];
    e.onaudiostart = () => (ouvert = true);
    e.onresult = ({ results }) => {
      if (this.ecouteur !== e) return;
      entendu = true;
      this.entendre(Array.from(results, (resultat) => resultat[0]?.transcript ?? ''));
    };
    e.onerror = ({ error = 'inconnue', message = '' }) => {
      if (this.ecouteur !== e) return;
      motif = message.slice(0, 120);
      // A resumed recognition that is refused or cut is not reported here. An ordinary one leaves
      // erreur empty, so the text already heard is still sent; a `secours` records 'aborted' so
      // that apresLaFin explains the cut.
      if (reprise && /not-allowed|aborted/.test(error)) {
        if (secours) erreur = 'aborted';
        return;
      }
      erreur = error;
      this.direErreur(error);
    };
    e.onend = () => {
      if (this.ecouteur !== e) return;
      this.ecouteur = null;
      this.apresLaFin({ reprise, erreur, motif, entendu });
    };

    try {
      e.start();
    } catch {
      this.ecouteur = null;
      if (!reprise) this.renoncer(() => this.faireTaper(MICRO_MUET, ERREUR_MS));
      // On a `reprise` nothing is said here: the caller chooses whether to send the text or
      // explain.
      return false;
    }
    // Watches an iPhone launch: with no audio and no word after 1500 ms it is dropped, then
    // reopened 400 ms later, at 1900 ms in all. relanceIOS allows this once per listening.
    if (estIOS() && !this.relanceIOS) {
      this.apres('micro', MICRO_OUVERT_MS, () => {
        if (this.ecouteur !== e || ouvert || entendu || this.finDemandee) return;
        this.lacher();
        this.relanceIOS = true;
        this.relancer('micro', RELANCE_IOS_MS, () => this.faireTaper(MICRO_MUET, ERREUR_MS));
      });
    }
    return true;
  }

  private entendre(textes: readonly string[]): void {
    const avant = this.dictee();
    // L'appareil a oublié ses premiers mots : ils restent à la personne.
    if (textes.length < this.nbResultats) this.acquis = avant;
    this.nbResultats = textes.length;
    // If a list of two results, « je » and « veux », is followed by a list of one, « je veux » is
    // now in acquis and the new list is added behind it.
    const entier = fusionnerDictee([this.acquis, ...textes]);
    if (!entier) return;
    this._dictee.set(entier);
    // Late words after finir still complete the text but set no new wait, and a change of
    // punctuation alone does not push the sending back.
    if (this.finDemandee || memesMots(entier, avant)) return;
    this.derniereVoix = Date.now();
    this.oublierMinuteur('attente');
    this.compterSilence(entier);
  }

  private compterSilence(texte: string): void {
    const ms = delaiSilence(texte);
    this._silence.set({ n: ++this.nSilence, ms });
    // The same name replaces the previous wait, so each new word postpones the sending: « Awa a
    // payé avec » waits 3600 ms, « Awa a payé avec Wave » 2200.
    this.apres('silence', ms, () => this.finir());
  }

  private apresLaFin(fin: {
    reprise: boolean;
    erreur: string;
    motif: string;
    entendu: boolean;
  }): void {
    const { reprise, erreur, motif, entendu } = fin;
    const texte = this.dictee().trim();
    const depuis = (debut: number) => Date.now() - debut;
    const phraseEnCours =
      texte &&
      depuis(this.derniereVoix) < delaiSilence(texte) &&
      depuis(this.debut) < DELAIS_ECOUTE.max;
    // A resumed recognition that heard nothing is not followed by another: without this, a device
    // that stops at once would be reopened again and again until the silence ran out. The text is
    // then sent below.
    if (phraseEnCours && !this.finDemandee && !erreur && (entendu || !reprise)) {
      // The new recognition starts with an empty list, so the words so far move to acquis. The
      // silence timer is left running and still ends the phrase.
      this.acquis = texte;
      if (this.lancer({ reprise: true })) return;
    }
    if (erreur === 'aborted' && !texte && !this.finDemandee) {
      const dire = () => this.direCoupure(motif);
      // A first recognition cut within 3000 ms gets one more try after 350 ms. Returning without
      // conclure keeps ecoute true and the sounds off meanwhile.
      if (!reprise && depuis(this.debut) < COUPURE_MS) {
        this.relancer('secours', RELANCE_MS, dire);
        return;
      }
      dire();
    }
    if (!texte && !erreur) this.plateforme.montrerAvis(RIEN_ENTENDU, RIEN_ENTENDU_MS);
    // 'no-speech' after some words still sends them; any other error sends nothing, even if words
    // were heard.
    this.conclure(!erreur || erreur === 'no-speech');
  }

  /** Un second essai, si la personne attend encore. */
  private relancer(minuteur: Minuteur, delai: number, dire: () => void): void {
    this.apres(minuteur, delai, () => {
      if (!this.ecoute() || this.ecouteur) return;
      // Both clocks restart, so the failed try does not count against the new one.
      this.debut = this.derniereVoix = Date.now();
      if (!this.lancer({ reprise: true, secours: true })) this.renoncer(dire);
    });
  }

  private renoncer(dire: () => void): void {
    this.conclure(false);
    dire();
  }

  private lacher(): void {
    const e = this.ecouteur;
    this.ecouteur = null;
    if (!e) return;
    // Detached before abort(), which triggers events of its own that no longer concern the
    // listening.
    e.onend = e.onresult = e.onerror = e.onaudiostart = null;
    try {
      e.abort();
    } catch {
      // Elle n'écoutait déjà plus.
    }
  }

  // ——— Les minuteurs de l'écoute

  private apres(nom: Minuteur, delai: number, action: () => void): void {
    this.oublierMinuteur(nom);
    this.minuteurs.set(nom, setTimeout(action, delai));
  }

  private oublierMinuteur(nom: Minuteur): void {
    clearTimeout(this.minuteurs.get(nom));
  }

  private oublierMinuteurs(): void {
    this.minuteurs.forEach((minuteur) => clearTimeout(minuteur));
    this.minuteurs.clear();
  }

  // ——— Dire ce qui ne va pas

  private direLeClavier(): void {
    this.autour.versLeClavier();
    const texte = estNatif()
      ? this.textes.t('tuvo.clavier')
      : 'Le micro ne marche pas dans ce navigateur : tapez votre question.';
    this.plateforme.montrerAvis(texte, 3_600);
  }

  private faireTaper(texte: string, duree: number): void {
    this.autour.versLeChamp();
    this.plateforme.erreur(texte, duree);
  }

  private direErreur(code: string): void {
    // Left to apresLaFin, which knows whether a second try follows.
    if (code === 'aborted') return;
    if (code === 'no-speech') {
      if (!this.dictee().trim()) this.plateforme.montrerAvis(RIEN_ENTENDU, RIEN_ENTENDU_MS);
      return;
    }
    const [texte, duree] = ERREURS[code] ?? AUTRE_ERREUR;
    // The network message does not ask to type, so no field is opened.
    if (code === 'network') this.plateforme.erreur(texte, duree);
    else this.faireTaper(texte, duree);
  }

  private direCoupure(motif: string): void {
    // « Siri and Dictation are disabled » leads to the settings advice for 12 s; no reason gives
    // the general notice for 6 s; any other reason is quoted after that notice for 12 s.
    if (/siri|dictation/i.test(motif)) this.faireTaper(SIRI_COUPEE, 12_000);
    else if (!motif) this.plateforme.erreur(MICRO_COUPE, 6_000);
    else {
      const raison = `Motif donné par le téléphone : «\u00a0${motif}\u00a0».`;
      this.plateforme.erreur(`${MICRO_COUPE} ${raison}`, 12_000);
    }
  }
}
