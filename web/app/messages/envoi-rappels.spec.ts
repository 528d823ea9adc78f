import { ErreurApi, erreurReseau } from '@commun/donnees/erreur-api';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import { ErreurFonctionRappel, type OptionsEnvoiRappels, envoyerRappels } from './envoi-rappels';

/** Le serveur des documents : un lot qui contient un id déjà pris est refusé en entier. */
class Serveur {
  readonly docs = new Map<string, OperationEcriture>();
  readonly lots: number[] = [];
  readonly alertes: Champs[] = [];
  /** Ce que subit le n-ième lot ou appel. */
  pannes: Record<number, 'coupure' | 'reponse-perdue'> = {};
  reponseAlerte: Champs | Error = { notifies: 1 };

  ecrire = async (ops: OperationEcriture[]): Promise<void> => {
    const panne = this.pannes[this.lots.push(ops.length)];
    await Promise.resolve();
    if (panne === 'coupure') throw erreurReseau();
    if (ops.some(({ id }) => this.docs.has(id))) throw new ErreurApi('already-exists', 'Déjà', 409);
    for (const op of ops) this.docs.set(op.id, op);
    if (panne) throw erreurReseau();
  };

  appel = (async (_m: string, _c: string, corps: Champs) => {
    this.alertes.push(corps);
    await Promise.resolve();
    if (this.reponseAlerte instanceof Error) throw this.reponseAlerte;
    return this.reponseAlerte;
  }) as never;

  boites(): string[] {
    const rappels = [...this.docs.values()].filter(({ collection }) => collection === 'rappels');
    return rappels.map(({ data }) => String(data?.['membreId']));
  }
}

const options: OptionsEnvoiRappels = { groupeId: 'g', titre: 'Gamou — Rappel', par: 'awa' };
const membres = (nb: number, texte = 'Bonjour') =>
  Array.from({ length: nb }, (_, i) => ({ membreId: `m${i}`, prenom: 'Awa', texte }));

let serveur: Serveur;
beforeEach(() => {
  localStorage.clear();
  serveur = new Serveur();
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
    expect(serveur.boites()).toHaveLength(1001);
    expect(serveur.docs.get(envoiId)?.collection).toBe('rappelsEnvois');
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
  expect(serveur.docs.has((manque as ErreurFonctionRappel).envoiId)).toBe(true);
  expect(serveur.alertes).toHaveLength(1);
  expect(serveur.boites()).toHaveLength(501);
});
