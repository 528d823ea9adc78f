import { type Signal, effect, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { accentDuGroupe, appliquerAccent } from '@commun/kit/accents';
import { profondeurDefilement } from '@commun/kit/profondeur-defilement';
import type { Groupe } from '@commun/regles/enregistrements';
import { IconesGroupe } from './reglages/icones-groupe';
import { VeilleCompte } from './verrou/compte/veille-compte';
import { Verrou } from './verrou/verrou';

/**
 * Ce que fait toute coquille en s'ouvrant : les couleurs et l'icône du groupe, son nom au verrou, la veille sur le
 * compte, et la sortie quand la session finit. À appeler pendant sa création.
 */
export function entrerDansLEspace(groupe: Signal<Groupe | null | undefined>): void {
  const k = inject(ClientDonnees);
  const routeur = inject(Router);
  const verrou = inject(Verrou);
  const icones = inject(IconesGroupe);
  inject(VeilleCompte).demarrer();
  profondeurDefilement();
  effect(() => {
    const ouvert = groupe();
    verrou.groupeNom.set(ouvert?.nom ?? '');
    // Avant la réponse, celles de la dernière visite restent.
    if (ouvert === undefined) return;
    appliquerAccent(accentDuGroupe(ouvert));
    icones.maj(ouvert);
  });
  effect(() => {
    if (!k.connecte()) void routeur.navigateByUrl('/connexion');
  });
}
