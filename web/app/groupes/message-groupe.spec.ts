/*
 * Tests how the group message is saved when replies are lost or texts follow each other quickly.
 * `ouvrir` mounts the component with an empty text and holds each write open, so that a test
 * decides when it ends and whether it succeeds. The checks then bear on the texts sent, in order,
 * and on the status shown.
 */
import { TestBed } from '@angular/core/testing';
import type { Reponse } from '@commun/donnees/essais/faux-serveur';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { MessageGroupe } from './message-groupe';

const avecTexte = (partageGroupe: string) => ({ id: 'g', messagesAuto: { partageGroupe } });

let tenue: GestionTenue;
beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

async function ouvrir() {
  await tenue.ouvrir(avecTexte(''));
  const ecritures: { texte: unknown; finir: (reussi: boolean) => Promise<void> }[] = [];
  // Called once per write: it records the text sent and leaves the promise pending until `finir`,
  // where `false` plays a lost reply.
  tenue.serveur.reponses['bd/ecrire'] = () =>
    new Promise<Reponse>((rendre) => {
      const finir = async (reussi: boolean) => {
        rendre(reussi ? [200, {}] : null);
        await passer();
      };
      const texte = tenue.ecrites().at(-1)!.data!['messagesAuto.partageGroupe'];
      ecritures.push({ texte, finir });
    });
  const ecran = TestBed.createComponent(MessageGroupe);
  const passer = async () => {
    // A timer turn lets the pending promises run before the view is refreshed.
    await new Promise((fini) => setTimeout(fini));
    ecran.detectChanges();
  };
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  const { hote } = vue;
  const champ = hote.querySelector('textarea')!;
  const taper = async (texte: string) => {
    champ.value = texte;
    champ.dispatchEvent(new Event('input'));
    champ.dispatchEvent(new Event('blur'));
    await passer();
  };
  const origine = async () => {
    vue.bouton("Texte d'origine")!.click();
    await passer();
  };
  // `etat` is a function so that each check looks up the element again, in case a render has
  // replaced it.
  return { ecritures, taper, origine, passer, etat: () => hote.querySelector('.etat')! };
}

it('après une réponse perdue, « Texte d’origine » remplace le texte enregistré quand même', async () => {
  const { ecritures, taper, origine, passer, etat } = await ouvrir();
  await taper('Venez');
  // The group comes back with the new text before the write's reply is lost: the text did reach
  // the server, so the status must say saved.
  tenue.repondre('groupes', [avecTexte('Venez')]);
  await ecritures[0]!.finir(false);
  expect(etat().textContent).toBe('✓ Enregistré automatiquement');
  await origine();
  expect(ecritures.map((e) => e.texte)).toEqual(['Venez', '']);
  // This time no group update confirms the empty text, so the lost reply must show as a failure.
  await ecritures[1]!.finir(false);
  await passer();
  expect(etat().textContent).toBe('⚠ Non enregistré : réessayez');
});

it('écrit l’un après l’autre des textes rapprochés, et finit par le dernier', async () => {
  const { ecritures, taper, origine } = await ouvrir();
  await taper('Un');
  await taper('Deux');
  await origine();
  // While the first write is pending, the two later texts wait and nothing more is sent.
  expect(ecritures.map((e) => e.texte)).toEqual(['Un']);
  await ecritures[0]!.finir(true);
  // Only the latest waiting text leaves once the first write ends: "Deux", replaced meanwhile, is
  // never written.
  expect(ecritures.map((e) => e.texte)).toEqual(['Un', '']);
});
