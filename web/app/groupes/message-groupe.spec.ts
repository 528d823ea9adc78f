import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { OperationEcriture } from '@commun/regles/documents';
import type { Groupe } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { MessageGroupe } from './message-groupe';

const avecTexte = (partageGroupe: string): Groupe => ({ id: 'a', messagesAuto: { partageGroupe } });

function ouvrir() {
  const groupe = signal<Groupe>(avecTexte(''));
  const ecritures: { texte: unknown; finir: (reussi: boolean) => Promise<void> }[] = [];
  const ecrire = ([op]: OperationEcriture[]) =>
    new Promise<void>((reussir, rater) => {
      const finir = async (reussi: boolean) => {
        if (reussi) reussir();
        else rater(new Error('réponse perdue'));
        await passer();
      };
      ecritures.push({ texte: op!.data!['messagesAuto.partageGroupe'], finir });
    });
  const g = {
    groupe,
    groupeId: () => groupe().id,
    ecrire,
    lectureSeule: () => false,
    estGestion: true,
    typeGroupe: () => ({ nom: 'Dahira' }),
  };
  TestBed.configureTestingModule({ providers: [{ provide: EspaceGestion, useValue: g }] });
  const ecran = TestBed.createComponent(MessageGroupe);
  const passer = async () => {
    for (let tour = 0; tour < 5; tour++) await Promise.resolve();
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
  return { groupe, ecritures, taper, origine, passer, etat: () => hote.querySelector('.etat')! };
}

it('après une réponse perdue, « Texte d’origine » remplace le texte enregistré quand même', async () => {
  const { groupe, ecritures, taper, origine, passer, etat } = ouvrir();
  await taper('Venez');
  groupe.set(avecTexte('Venez'));
  await ecritures[0]!.finir(false);
  expect(etat().textContent).toBe('✓ Enregistré automatiquement');
  await origine();
  expect(ecritures.map((e) => e.texte)).toEqual(['Venez', '']);
  await ecritures[1]!.finir(false);
  await passer();
  expect(etat().textContent).toBe('⚠ Non enregistré : réessayez');
});

it('écrit l’un après l’autre des textes rapprochés, et finit par le dernier', async () => {
  const { ecritures, taper, origine } = ouvrir();
  await taper('Un');
  await taper('Deux');
  await origine();
  expect(ecritures.map((e) => e.texte)).toEqual(['Un']);
  await ecritures[0]!.finir(true);
  expect(ecritures.map((e) => e.texte)).toEqual(['Un', '']);
});
