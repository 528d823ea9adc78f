import type { Ecriture, Exacte, ListeDe } from './collections.ts';
import { HEURE_SERVEUR } from './documents.ts';

// Rien ne se vérifie à l'exécution : chaque faute annoncée doit être vue par le compilateur.
const ecrire = <Op extends Ecriture>(_: Exacte<Op>) => undefined;
const suivre = (_: ListeDe<'evenements'>) => undefined;
const evenement = { collection: 'evenements', id: 'e1', type: 'update' } as const;

it('le compilateur arrête une collection ou un champ mal écrit', () => {
  const data = { nom: 'Gamou', createdAt: HEURE_SERVEUR };
  ecrire({ ...evenement, data });
  ecrire({ ...evenement, data: { 'annonce.statut': 'annulee' } });
  // @ts-expect-error collection inconnue
  ecrire({ ...evenement, collection: 'evenement', data });
  // @ts-expect-error champ inconnu
  ecrire({ ...evenement, data: { nomm: 'Gamou' } });
  // @ts-expect-error premier nom inconnu
  ecrire({ ...evenement, data: { 'anonce.statut': 'annulee' } });
  const prepare = { nom: 'Gamou', datte: '2026-03-05' };
  // @ts-expect-error champ inconnu, dans des données préparées à part
  ecrire({ ...evenement, data: prepare });

  suivre({ collection: 'evenements', filtres: [['annonce.prevueMs', '>=', 0]], orderBy: ['date'] });
  // @ts-expect-error filtre sur un champ inconnu
  suivre({ collection: 'evenements', filtres: [['groupId', '==', 'g1']] });
  // @ts-expect-error ordre selon un champ inconnu
  suivre({ collection: 'evenements', orderBy: ['datte'] });
});
