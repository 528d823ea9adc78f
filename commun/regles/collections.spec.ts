import type { Ecriture, ListeDe } from './collections.ts';
import { HEURE_SERVEUR } from './documents.ts';

/** Rien ne s'exécute ici : chaque faute annoncée doit être vue par le compilateur. */
const ecrire = (_: Ecriture) => undefined;
const suivre = (_: ListeDe<'evenements'>) => undefined;
const ref = { id: 'e1', type: 'update' } as const;

it('le compilateur arrête une collection ou un champ mal écrit', () => {
  ecrire({ ...ref, collection: 'evenements', data: { nom: 'Gamou', createdAt: HEURE_SERVEUR } });
  ecrire({ ...ref, collection: 'evenements', data: { 'annonce.statut': 'annulee' } });
  // @ts-expect-error collection inconnue
  ecrire({ ...ref, collection: 'evenement', data: { nom: 'Gamou' } });
  // @ts-expect-error champ inconnu
  ecrire({ ...ref, collection: 'evenements', data: { nomm: 'Gamou' } });
  // @ts-expect-error premier nom inconnu
  ecrire({ ...ref, collection: 'evenements', data: { 'anonce.statut': 'annulee' } });

  suivre({ collection: 'evenements', filtres: [['annonce.prevueMs', '>=', 0]], orderBy: ['date'] });
  // @ts-expect-error filtre sur un champ inconnu
  suivre({ collection: 'evenements', filtres: [['groupId', '==', 'g1']] });
  // @ts-expect-error ordre selon un champ inconnu
  suivre({ collection: 'evenements', orderBy: ['datte'] });
});
