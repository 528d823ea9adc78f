/*
 * Checks family links, stored on the payer as a list of ids, when read from either side, when
 * offering new dependants and when deciding whether a year is paid. One list of members serves all
 * the cases and holds the awkward ones: a self-link, an unknown id and a removed payer placed
 * first.
 */
import type { Cotisation, Membre } from '../enregistrements.ts';
import { candidatsLies, liesDe, parentDe } from './lies.ts';
import { anneeReglee } from './membres.ts';
import { MOIS } from '../mois/mois.ts';

describe('famille', () => {
  const membres: Membre[] = [
    { id: 'parti', supprime: true, lies: ['fils'] },
    { id: 'mere', lies: ['mere', 'fille', 'fils', 'inconnu', 'parti'], prenom: 'Awa' },
    { id: 'fils', prenom: 'Omar' },
    { id: 'fille', prenom: 'Élise', actif: false },
    { id: 'tante', prenom: 'Binta' },
    { id: 'chef', profil: 'superviseur', prenom: 'Ali' },
    { id: 'admin', profil: 'admin' },
  ];
  const ids = (liste: Membre[]) => liste.map((m) => m.id);

  it('relie dans les deux sens, sans les supprimés', () => {
    expect(ids(liesDe(membres[1], membres))).toEqual(['mere', 'fille', 'fils']);
    // The removed member also lists « fils », and comes first, but is passed over as a parent.
    expect(parentDe({ id: 'fils' }, membres)?.id).toBe('mere');
    expect(parentDe({ id: 'mere' }, membres)).toBeNull();
  });

  it('propose qui n’a ni enfants ni autre parent', () => {
    // « fille » is offered because her parent is the very member being edited; « fils » is already
    // chosen.
    expect(ids(candidatsLies('mere', ['fils'], membres))).toEqual(['tante', 'fille']);
    expect(ids(candidatsLies(null, [], membres, true))).toEqual(['chef', 'tante']);
  });

  it('règle l’année quand toute la famille active a payé douze mois', () => {
    const annee = (membreId: string): Cotisation[] =>
      MOIS.map((mois) => ({ id: membreId + mois, membreId, mois, date: '2026-03-01' }));
    const reglee = (cotisations: Cotisation[]) =>
      anneeReglee(membres[1]!, membres, cotisations, 2026);
    expect(reglee(annee('mere'))).toBe(false);
    // « fille » is inactive, so her twelve months are not required.
    expect(reglee([...annee('mere'), ...annee('fils')])).toBe(true);
  });
});
