import { ServeurDocuments } from '@commun/donnees/essais/serveur-documents';
import { ErreurFonctionRappel, type OptionsEnvoiRappels, envoyerRappels } from './envoi-rappels';

const options: OptionsEnvoiRappels = { groupeId: 'g', titre: 'Gamou — Rappel', par: 'awa' };
const membres = (nb: number, texte = 'Bonjour') =>
  Array.from({ length: nb }, (_, i) => ({ membreId: `m${i}`, prenom: 'Awa', texte }));

let serveur: ServeurDocuments;
const boites = () => serveur.de('rappels').map(({ membreId }) => membreId);
beforeEach(() => {
  localStorage.clear();
  serveur = new ServeurDocuments();
});

it.each([
  { nb: 0, lots: [1], appels: [] },
  { nb: 450, lots: [450, 1], appels: [450] },
  { nb: 501, lots: [450, 52], appels: [500, 1] },
])('$nb destinataires : lots et alertes bornés', async ({ nb, lots, appels }) => {
  const vus: number[] = [];
  const progres = (deposes: number) => vus.push(deposes);
  const recu = await envoyerRappels(serveur, membres(nb), { ...options, progres });
  expect(serveur.lots).toEqual(lots);
  expect(serveur.alertes.map((a) => (a['envois'] as unknown[]).length)).toEqual(appels);
  expect(recu).toMatchObject({ notifies: appels.length, echecs: 0 });
  expect(vus.at(-1)).toBe(nb);
});

it.each(['coupure', 'reponse-perdue'] as const)(
  'après une %s au deuxième lot, le même envoi finit sans doubler personne',
  async (panne) => {
    serveur.pannes = { 2: panne };
    await expect(envoyerRappels(serveur, membres(1000), options)).rejects.toMatchObject({
      code: 'reseau',
    });
    // Un autre envoi entre les deux essais n'efface pas le souvenir du premier.
    await envoyerRappels(serveur, membres(1, 'Autre'), options);
    const { envoiId } = await envoyerRappels(serveur, membres(1000), options);
    expect(boites()).toHaveLength(1001);
    expect(serveur.de('rappelsEnvois').map(({ id }) => id)).toContain(envoiId);
    // Une fois déposé, le même message peut se renvoyer exprès.
    expect((await envoyerRappels(serveur, membres(1000), options)).envoiId).not.toBe(envoiId);
  },
);

it('des alertes manquées laissent les messages déposés, et le disent', async () => {
  serveur.reponseAlerte = new Error('');
  const manque = await envoyerRappels(serveur, membres(501), options).catch((e: unknown) => e);
  expect(manque).toBeInstanceOf(ErreurFonctionRappel);
  expect(manque).toMatchObject({
    code: 'fonction-rappel',
    message: 'Serveur de notifications indisponible',
  });
  expect(serveur.de('rappelsEnvois')).toMatchObject([
    { id: (manque as ErreurFonctionRappel).envoiId },
  ]);
  expect(serveur.alertes).toHaveLength(1);
  expect(boites()).toHaveLength(501);
});
