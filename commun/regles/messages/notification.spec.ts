/*
 * Fixes the exact French sentences shown before a notification is sent, after it, and in the
 * journal. The cases sit where the wording changes: one or several members, some or no alerts,
 * failures, and alerts that could not be sent at all. Changing a sentence in the module means
 * changing it here too.
 */
import {
  aideSansAlerte,
  bilanNotification,
  bilanSansAlerte,
  journalNotification,
  porteeNotification,
  questionNotification,
} from './notification.ts';

// A single ticked member is « individuel » even when it is the whole list, so that test has to
// come before the comparison with the total.
it.each([
  [1, 1, 'individuel'],
  [1, 10, 'individuel'],
  [3, 10, 'selection'],
  [10, 10, 'groupe'],
])('%i cochés sur %i : %s', (coches, destinataires, portee) => {
  expect(porteeNotification(coches, destinataires)).toBe(portee);
});

it('dit avant l’envoi qui n’aura pas d’alerte, et jusqu’à quand le message se lit', () => {
  const q = questionNotification({ coches: 18, sansAlerte: 7, image: true, evenement: true });
  expect(q).toEqual({
    titre: 'Notifier 18 membres ?',
    texte:
      "Chacun reçoit son message personnalisé et l'image dans sa boîte de l'app, lisible jusqu'à 3 jours après l'événement (et sans se connecter en ouvrant la notification). 7 n'ont pas activé les notifications : pas d'alerte sur leur téléphone, le message les attend dans l'app.",
  });
  const seul = questionNotification({ coches: 1, sansAlerte: 0, image: false, evenement: false });
  // The pattern ends right after the parenthesis: with nobody lacking alerts, no further sentence
  // may follow.
  expect(seul.texte).toMatch(
    /personnalisé dans sa boîte de l'app, lisible 24 h \(.*notification\)\.$/,
  );
  expect(aideSansAlerte(1, false)).toBe(
    "Sans notifications activées, le message l'attend dans sa boîte de l'app (24 h).",
  );
});

// With 5 members and 1 alert, 5 − 1 = 4 others; the 2 failures are reported apart and not
// subtracted.
it.each([
  [5, 5, 0, 'Notification envoyée à 5 membres'],
  [
    ...([5, 1, 2] as const),
    "Notification envoyée à 1 membre · message déposé dans l'app des 4 autres · 2 échecs",
  ],
  [1, 0, 0, "Message déposé dans l'app de 1 membre ; il n'a encore activé les notifications"],
  [3, 0, 0, "Message déposé dans l'app de 3 membres ; aucun n'a encore activé les notifications"],
])('après %i messages et %i alertes (%i échecs)', (membres, alertes, echecs, attendu) => {
  expect(bilanNotification(membres, alertes, echecs)).toBe(attendu);
});

it('garde au journal qui fut alerté, et à qui un envoi groupé est allé', () => {
  expect(journalNotification('Carte', 10, 4, 'En retard')).toBe(
    'Notification « Carte » envoyée à 10 membres (4 alertés sur leur téléphone) (En retard)',
  );
  // null means the alerts failed as a whole, which is worded differently from a count of 0.
  expect(journalNotification('Carte', 1, null)).toBe(
    "Notification « Carte » déposée dans l'app de 1 membre (alerte des téléphones en échec)",
  );
  expect(bilanSansAlerte(2)).toBe(
    "Message déposé dans l'app de 2 membres ; l'alerte sur les téléphones n'a pas pu partir",
  );
});
