/*
 * Plays tontines through from creation to their last payout: draws, payments, votes, swapped
 * months and a second cycle. An admin page acts, a member page often watches the same record
 * change without a reload, and the assertions also read the server's store directly. `venir` opens
 * the pages, while `creerATrois` goes through the form and `ouvrirADeux` writes a ready record
 * instead. Several tests lose a reply with `perdre`, and some silence the live feed as well, to
 * check what a second attempt does to an entry the server has already counted.
 */
import type { Page } from '@playwright/test';
import type { Tontine } from '../commun/regles/tontine/enregistrements.ts';
import {
  attendreEspace,
  bouton,
  DEMO,
  expect,
  GROUPES,
  perdre,
  test,
  type ServeurEssai,
} from './base.ts';
import { lireCaisse } from './lire-caisse.ts';

const TONTINE = '/.netlify/functions/tontine';
const JOUR_MS = 86_400_000;
const NOM = 'Tontine des trois';
const KHADY = 'Khady Diop';

// Every date in the tests below counts from this start. In the three-person test, 35 days later is
// 6 April and 27 more is 3 May.
test.use({ depart: '2026-03-02T10:00:00Z' });

/** Un téléphone de plus pour cette personne : d'un mois à l'autre, sa session d'avant a expiré. */
async function venir(
  serveur: ServeurEssai,
  qui: 'admin' | 'membreTontine',
  chemin: string,
): Promise<Page> {
  const page = await serveur.nouvellePage(qui);
  await attendreEspace(page);
  // The group is stored once the page is on the site, since localStorage belongs to an origin, and
  // before the `goto`, so that the target page loads with it already chosen.
  await page.evaluate((id) => localStorage.setItem('wonsara_groupe', id), GROUPES.tontine.id);
  await page.goto(chemin);
  return page;
}

/** Khady et deux autres ; rend leurs noms. */
async function creerATrois(page: Page): Promise<string[]> {
  const form = page.getByRole('dialog', { name: 'Nouvelle tontine' });
  await form.getByLabel('Nom de la tontine').fill(NOM);
  await form.getByLabel('Versement par membre').fill('10000');
  await form.getByLabel('Premier tour').selectOption('Mars 2026');
  const noms: string[] = [];
  // `/./` matches any name, so the last two picks take the first option on offer. The names are
  // read from the screen because the test can't know them beforehand.
  for (const qui of [KHADY, /./, /./]) {
    await form.getByRole('combobox', { name: 'Rechercher un membre à ajouter' }).focus();
    const liste = form.getByRole('listbox', { name: 'Membres du groupe' });
    const membre = liste.getByRole('option', { name: qui }).first();
    noms.push((await membre.locator('.nom').innerText()).trim());
    await membre.click();
    // The heading must reach the new count after each click, so a click that adds nobody stops the
    // test at once rather than at creation.
    await expect(
      form.getByRole('heading', { name: `Participants · ${noms.length}` }),
    ).toBeVisible();
    // With `enabled: false` this asserts that the button is disabled: one participant is not
    // enough, two or three are.
    await expect(bouton(form, 'Créer la tontine')).toBeEnabled({ enabled: noms.length > 1 });
  }
  await expect(form.getByText('3 mois · Mars 26 → Mai 26')).toBeVisible();
  await bouton(form, 'Créer la tontine').click();
  return noms;
}

/**
 * Looks the record up by name because its id only exists once the form has been sent. Calling it
 * earlier gives `undefined`, and reading `.id` from that throws.
 */
const laTontine = ({ magasin }: ServeurEssai) => {
  const filtres: [string, '==', string][] = [['nom', '==', NOM]];
  return magasin.chercher({ collection: 'tontines', filtres })[0]!;
};

test('une tontine de trois sur deux téléphones, de sa création à sa dernière cagnotte', async ({
  serveur,
}) => {
  test.setTimeout(240_000);
  let gestion = await venir(serveur, 'admin', '/g/accueil');
  const avant = await lireCaisse(gestion);
  await gestion.goto('/g/tontine?creer=1');
  const noms = await creerATrois(gestion);
  let volet = gestion.getByRole('dialog', { name: NOM });
  await expect(volet.getByText('Cycle 1 · tour 1 sur 3')).toBeVisible();
  const chemin = `/m/tontine?t=${laTontine(serveur).id}`;
  let khady = await venir(serveur, 'membreTontine', chemin);
  // A function rather than a stored locator: `revenir` replaces `khady`, and a locator made once
  // would stay tied to the closed page.
  const beneficiaire = () =>
    khady.locator('.ce-mois div', { hasText: 'Bénéficiaire' }).locator('dd');

  /** Ces jours passent ; chacun rouvre la tontine. */
  const revenir = async (jours: number, tour: number) => {
    // Both pages close before the clock jumps. `gestion`, `volet` and `khady` are then assigned
    // again, so the helpers must read these variables on each call and never keep an earlier page.
    await Promise.all([gestion.close(), khady.close()]);
    await serveur.avancer(jours * JOUR_MS);
    gestion = await venir(serveur, 'admin', '/g/tontine');
    await bouton(gestion, new RegExp(NOM)).click();
    volet = gestion.getByRole('dialog', { name: NOM });
    await expect(volet.getByText(`Cycle 1 · tour ${tour} sur 3`)).toBeVisible();
    khady = await venir(serveur, 'membreTontine', chemin);
    await expect(beneficiaire()).toHaveText('À désigner');
  };

  /** Chacun verse sa part ; `perdu` : la première réponse n'arrive pas. */
  const verser = async (perdu = false) => {
    for (const [rang, qui] of noms.entries()) {
      await bouton(volet, `Cotiser pour ${qui}`).click();
      await expect(volet.getByLabel('Montant (FCFA)')).toHaveValue(/^10\s000$/);
      const enregistrer = bouton(volet, 'Enregistrer');
      // Only the first person, at `rang` 0, goes through the lost reply; the others save normally.
      if (perdu && !rang) {
        // Le serveur l'a compté, personne ne l'a su : renvoyé tel quel, il ne compte pas deux fois.
        serveur.essais.perdreReponse(TONTINE, Infinity);
        await enregistrer.click();
        await expect(gestion.getByText('Le serveur ne répond pas')).toBeVisible();
        await serveur.retablir();
        // Le navigateur a pu la renvoyer de lui-même : la saisie se ferme alors sous le doigt.
        await enregistrer.click({ timeout: 5_000 }).catch(() => 0);
      } else await enregistrer.click();
      await expect(volet.getByText(`${rang + 1}/3`, { exact: true })).toBeVisible();
      // The form must be gone before the next person's turn, otherwise the following click would
      // meet the previous form still open.
      await expect(enregistrer).toHaveCount(0);
    }
    // Khady is first in `noms`, so her share was paid in this loop, and her page has to show it
    // without being reloaded.
    await expect(khady.getByText(/✓ 10\s000 \/ 10\s000/)).toBeVisible();
  };

  const remettre = async (montant: number) => {
    await bouton(volet, 'Tegui · remettre la cagnotte').click();
    const champ = volet.getByLabel('Montant remis').first();
    // Three shares of 10 000 make the proposed 30 000. The dot accepts whichever space the page
    // puts between the thousands.
    await expect(champ).toHaveValue(/^30.000$/);
    await champ.fill(`${montant}`);
    await bouton(volet, '✓ Confirmer').first().click();
    // The text is built from whole thousands: 25 000 gives `25`, then a no-break space and `000`.
    // An amount such as 25 500 would give `25.5` and never match.
    await expect(khady.locator('.ce-mois')).toContainText(
      `${montant / 1000}\u00a0000\u00a0FCFA remis`,
    );
  };

  // Mars : le responsable corrige le tirage pour Khady, qui l'apprend sans rien recharger.
  await expect(beneficiaire()).toHaveText('À désigner');
  await bouton(volet, 'Les tirages').click();
  await volet.locator('[data-mois="2026-03"]').click();
  await volet.getByLabel('Bénéficiaire du mois').selectOption({ label: KHADY });
  await expect(beneficiaire()).toHaveText('Vous');
  await verser(true);
  await remettre(30_000);
  await bouton(khady, "J'ai reçu").click();
  await expect(volet.getByText(/30\s000\sFCFA remis\s· reçu/)).toBeVisible();

  // Avril : le jour du Tegui, personne ne tire ; à midi, le serveur le fait devant les deux.
  await revenir(35, 2);
  await expect(volet.getByText('Tirage automatique le 6 avril à 12 h')).toBeVisible();
  // Annoncé le matin, il se fait à midi.
  serveur.essais.avancerHorloge(0);
  // The clock started at 10:00 UTC and has moved by whole days since, so two more hours reach the
  // announced noon.
  await serveur.avancer(2 * 3_600_000);
  serveur.essais.avancerHorloge(0);
  await expect(volet.getByText('Tiré au sort automatiquement le 6 avr. 2026.')).toBeVisible();
  // `slice(1)` leaves Khady out, as she already received in March. The other two names form an
  // alternation, because the draw may fall on either.
  await expect(beneficiaire()).toHaveText(new RegExp(noms.slice(1).join('|')));
  await verser();
  await remettre(30_000);
  // The beneficiary is one of the two people without an open page, so the admin confirms receipt
  // for them. In March, Khady did it herself.
  await bouton(volet, 'Confirmer la remise à sa place').click();
  await expect(volet.getByText('à confirmer')).toHaveCount(0);

  // Mai : il ne reste qu'un nom, et une partie de la cagnotte reste dans la caisse.
  await revenir(27, 3);
  await bouton(volet, 'Tirer au sort').first().click();
  // Either name would pass this check, even April's winner again. The count of distinct ids at the
  // end of the test rules that out.
  await expect(beneficiaire()).toHaveText(new RegExp(noms.slice(1).join('|')));
  await verser();
  await remettre(25_000);
  await expect(volet.getByText('Toutes les cagnottes sont remises')).toBeVisible();
  await expect(khady.getByText('3/3 remis')).toBeVisible();

  const { tours } = laTontine(serveur).data as unknown as Tontine;
  expect(tours.map((t) => [t.mois, t.versements?.length, t.remis?.montant])).toEqual([
    ['2026-03', 3, 30_000],
    ['2026-04', 3, 30_000],
    ['2026-05', 3, 25_000],
  ]);
  // Three different beneficiaries over three months: nobody received twice and nobody was left
  // out.
  expect(new Set(tours.map((t) => t.membreId)).size).toBe(3);
  // Nine payments of 10 000 bring in 90 000, and the payouts take 30 000 + 30 000 + 25 000 = 85
  // 000. The 5 000 held back in May is what the cash balance gains.
  expect(await lireCaisse(gestion)).toBe(avant + 5000);
});

test('un vote expire ; redemandé, la majorité l’accepte et le nouveau participant a son tour', async ({
  serveur,
}) => {
  test.slow();
  const id = 'demoTontineVoteExp01';
  const khady = await venir(serveur, 'membreTontine', `/m/tontine?t=${id}`);
  const gestion = await venir(serveur, 'admin', `/g/tontine?t=${id}`);
  const volet = gestion.getByRole('dialog', { name: 'Tontine de la fête de Tabaski' });
  const vote = khady.getByText('Vote des participants');

  // Starts from an expired vote both times: the first is already in the seeded record, the second
  // comes from letting this request run out. It ends once the member's page shows the new vote.
  const demander = async () => {
    await expect(volet.getByText('Vote expiré')).toBeVisible();
    await bouton(volet, 'Modifier la tontine').click();
    const form = gestion.getByRole('dialog', { name: 'Ajouter des participants' });
    await form.getByRole('combobox', { name: 'Rechercher un membre à ajouter' }).focus();
    await form.getByRole('listbox').getByRole('option').first().click();
    await bouton(form, "Demander l'accord").click();
    await bouton(gestion.getByRole('alertdialog'), 'Envoyer la demande').click();
    await expect(volet.getByText("0 d'accord · 0 pas d'accord · 3 en attente")).toBeVisible();
    await expect(vote).toBeVisible();
  };
  await demander();
  // One minute beyond seven days, so that the clock is clearly past the limit and not exactly on
  // it.
  await serveur.avancer(7 * JOUR_MS + 60_000);
  await expect(vote).toBeHidden();

  await demander();
  // Read after the second request, so the write below keeps the current `demande` and changes only
  // its votes. Nobody has voted yet, so replacing the whole `votes` object loses nothing.
  const { demande, participants } = serveur.magasin.champs('tontines', id) as unknown as Tontine;
  const autre = participants.find((p) => p !== DEMO.membreTontine)!;
  serveur.ecrire('tontines', id, { demande: { ...demande, votes: { [autre]: 'oui' } } });
  await expect(khady.getByText(/^\s*1 d'accord · 0 pas d'accord · 2 en attente/)).toBeVisible();
  // Her vote makes two out of three, a majority although one person has still not answered.
  await bouton(khady, "✓ D'accord").click();
  await expect(khady.getByText("la majorité accepte l'ajout")).toBeVisible();

  await bouton(volet, 'Ajouter le participant').click();
  const ajout = gestion.getByRole('dialog', { name: 'Ajouter les participants' });
  await bouton(ajout, 'Ajouter les participants').click();
  await bouton(gestion.getByRole('alertdialog'), 'Ajouter').click();
  await expect(gestion.getByText('ajouté(e) : la tontine est verrouillée')).toBeVisible();
  // Three participants have become four, and the round already paid out still counts as one.
  await expect(khady.getByText('1/4 remis')).toBeVisible();
});

/** Deux participants, mars puis avril, et le volet ouvert devant un responsable. */
async function ouvrirADeux(serveur: ServeurEssai, avec?: string) {
  const groupeId = GROUPES.tontine.id;
  // An empty array returned to `flatMap` drops `avec` from the list, so putting it back in front
  // on the next line can't make it appear twice.
  const autres = serveur.lire('members', groupeId).flatMap(({ id }) => (id === avec ? [] : id));
  const ids = [...(avec ? [avec] : []), ...autres].slice(0, 2);
  const noms = Object.fromEntries(ids.map((id, rang) => [id, `Personne ${rang + 1}`]));
  // Ranks 0 and 1 give `2026-03` and `2026-04`. The hard-coded zero only suits months of one
  // digit.
  const tours = ids.map((membreId, rang) => ({ mois: `2026-0${rang + 3}`, membreId }));
  const cycle = { debut: '2026-03', montant: 10_000, cycle: 1, participants: ids, noms, tours };
  const data = { groupeId, nom: NOM, source: 'tontine', mode: 'affectation', ...cycle };
  serveur.magasin.ecrire([{ collection: 'tontines', id: 'deux', type: 'set', data }]);
  const page = await venir(serveur, 'admin', '/g/tontine');
  await bouton(page, new RegExp(NOM)).click();
  const volet = page.getByRole('dialog', { name: NOM });
  // Reads the store again on each call, so the assertions see what the server holds and not what
  // the page believes.
  const lire = () => (serveur.magasin.champs('tontines', 'deux') as unknown as Tontine).tours;
  return { page, volet, ids, lire };
}

test('deux tours échangés sans réponse : la liste le dit ; muette, un second essai ne les rend pas', async ({
  serveur,
}) => {
  test.slow();
  const { page, volet, ids, lire } = await ouvrirADeux(serveur);
  const beneficiaires = () => lire().map((tour) => tour.membreId);
  const avec = volet.getByLabel('Échanger avec un autre mois');
  await bouton(volet, 'Les tirages').click();
  await volet.locator('[data-mois="2026-03"]').click();
  await perdre(page, TONTINE);
  await avec.selectOption('2026-04');
  await expect(page.getByText('Tours de Mars 2026 et Avril 2026 échangés')).toBeVisible();
  // The reply was lost but the swap took place on the server, and the page was able to announce it
  // all the same.
  expect(beneficiaires()).toEqual(ids.toReversed());

  // Avril s'est ouvert : l'échanger avec mars est un autre souhait.
  serveur.essais.taireFlux();
  await perdre(page, TONTINE);
  await avec.selectOption('2026-03');
  await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
  // The server has already swapped the months back to their starting order, although the page
  // reports no answer.
  expect(beneficiaires()).toEqual(ids);
  // The same choice sent again must be recognised as the same wish. Carried out a second time, it
  // would reverse the order and the last check would fail.
  await avec.selectOption('2026-03');
  await expect(page.getByText('Tours de Avril 2026 et Mars 2026 échangés')).toBeVisible();
  expect(beneficiaires()).toEqual(ids);
});

test('une demi-part apportée deux fois, la première sans réponse, compte deux fois', async ({
  serveur,
}) => {
  test.slow();
  const { page, volet, lire } = await ouvrirADeux(serveur);
  const sienne = volet.locator('w-versements-tontine .w-ligne', { hasText: 'Personne 1' });
  const apporter = async () => {
    await bouton(volet, 'Cotiser pour Personne 1').click();
    await volet.getByLabel('Montant (FCFA)').fill('5000');
    await bouton(volet, 'Enregistrer').click();
  };
  await perdre(page, TONTINE);
  await apporter();
  await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
  // The leading space keeps this from matching the end of a larger number such as 15 000. The list
  // already shows the first half, so the next entry is made knowingly and has to count.
  await expect(sienne).toContainText(/ 5.000 \/ 10.000/);
  await bouton(volet, 'Annuler').click();
  await apporter();
  await expect(sienne).toContainText(/10.000 \/ 10.000/);
  expect(lire()[0]?.versements?.map(({ montant }) => montant)).toEqual([5000, 5000]);
});

test('rouverte avant que la liste montre la première, restée sans réponse, la même demi-part ne compte qu’une fois', async ({
  serveur,
}) => {
  test.slow();
  const { page, volet, lire } = await ouvrirADeux(serveur);
  const sienne = volet.locator('w-versements-tontine .w-ligne', { hasText: 'Personne 1' });
  const saisir = async () => {
    await bouton(volet, 'Cotiser pour Personne 1').click();
    await volet.getByLabel('Montant (FCFA)').fill('5000');
  };
  const enregistrer = bouton(volet, 'Enregistrer');
  await saisir();
  // The feed goes quiet before the save, so the form is reopened and filled again while the row
  // still lacks the first payment.
  serveur.essais.taireFlux();
  await perdre(page, TONTINE);
  await enregistrer.click();
  await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
  await bouton(volet, 'Annuler').click();
  await saisir();
  // The row catches up after this, but the form was filled in before that, so its 5 000 still
  // stands for the earlier attempt.
  serveur.essais.couperFlux();
  await expect(sienne).toContainText(/ 5.000 \/ 10.000/);
  await enregistrer.click();
  await expect(page.getByText('Votre saisie précédente était bien enregistrée')).toBeVisible();
  // The second save stored nothing: it only told the person that the first had gone through.
  expect(lire()[0]?.versements).toHaveLength(1);
  // La personne l'a lu : cette fois, c'en est bien une autre.
  await enregistrer.click();
  await expect(sienne).toContainText(/10.000 \/ 10.000/);
});

test('une demi-part sans réponse, annulée par un autre responsable ou tapée de nouveau, ne se dit pas enregistrée', async ({
  serveur,
}) => {
  test.slow();
  const { page, volet, lire } = await ouvrirADeux(serveur);
  const sienne = volet.locator('w-versements-tontine .w-ligne', { hasText: 'Personne 1' });
  const enregistrer = bouton(volet, 'Enregistrer');
  const montant = volet.getByLabel('Montant (FCFA)');
  const precedente = page.getByText('Votre saisie précédente était bien enregistrée');
  // Keeps both rounds as they were before any payment, to write them back later as another admin's
  // cancellation would.
  const [mars, avril] = lire();
  await bouton(volet, 'Cotiser pour Personne 1').click();
  await montant.fill('5000');
  await perdre(page, TONTINE);
  await enregistrer.click();
  await expect(sienne).toContainText(/ 5.000 \/ 10.000/);
  // Stands in for the other admin by emptying March's payments directly in the store. The page has
  // to drop the amount before the test goes on.
  serveur.ecrire('tontines', 'deux', { tours: [{ ...mars, versements: [] }, avril] });
  await expect(sienne).not.toContainText(/ 5.000 \/ 10.000/);
  await enregistrer.click();
  await expect(precedente).toBeVisible();

  await perdre(page, TONTINE);
  await enregistrer.click();
  await expect(sienne).toContainText(/ 5.000 \/ 10.000/);
  // La seconde moitié, que la personne tape en voyant la première.
  await montant.fill('');
  await montant.fill('5000');
  // This click only brings the message back, and the next one adds the second half. Counting from
  // the save whose reply was lost, three clicks leave two payments.
  await enregistrer.click();
  await expect(precedente).toBeVisible();
  await enregistrer.click();
  await expect(sienne).toContainText(/10.000 \/ 10.000/);
  expect(lire()[0]?.versements).toHaveLength(2);
});

test('une cagnotte remise sans réponse, puis annulée par un autre responsable, se remet de nouveau', async ({
  serveur,
}) => {
  test.slow();
  const { page, volet, ids, lire } = await ouvrirADeux(serveur);
  const [mars, avril] = lire();
  // A single person has paid 10 000, so the pot offered below is 10 000 and not the 20 000 of a
  // full round.
  const verse = { ...mars, versements: [{ id: 'v', membreId: ids[0], montant: 10_000 }] };
  // Writes March back with its payment but no `remis`. It prepares the test and later plays the
  // other admin who undoes the payout.
  const rouvrir = () => serveur.ecrire('tontines', 'deux', { tours: [verse, avril] });
  rouvrir();
  const confirmer = bouton(volet, '✓ Confirmer');
  await bouton(volet, 'Tegui · remettre la cagnotte').click();
  await expect(volet.getByLabel('Montant remis')).toHaveValue(/^10.000$/);
  await expect(confirmer, 'le formulaire vient sous les yeux').toBeInViewport();
  // Listening starts before the click so the failure can't be missed. Awaiting it ensures the
  // request has really failed before the screen is checked.
  const echec = page.waitForEvent('requestfailed', (d) => d.url().includes(TONTINE));
  await perdre(page, TONTINE);
  await confirmer.click();
  await echec;
  await expect(volet.getByText('Cagnotte remise le')).toBeVisible();

  // Rouvert ailleurs, le tour montre de nouveau son formulaire.
  rouvrir();
  // The amount and month are the same as in the first attempt, but that payout was undone, so this
  // has to record a new one rather than count as a repeat.
  await confirmer.click();
  await expect(page.getByText(/^Cagnotte de Mars 2026 remise/)).toBeVisible();
  expect(lire()[0]?.remis?.montant).toBe(10_000);
});

test('deux cycles séparés par une pause : le second commence quand on peut encore y verser', async ({
  serveur,
}) => {
  test.setTimeout(240_000);
  // Naming the member places her first, as `Personne 1`, so that she can open this tontine from
  // her own page later on.
  const { page, ids, lire } = await ouvrirADeux(serveur, DEMO.membreTontine);
  let gestion = page;
  const volet = () => gestion.getByRole('dialog', { name: NOM });
  const revenir = async (jour: string) => {
    await gestion.close();
    // `avancer` takes a duration, so the target date becomes the gap from the server's current
    // clock. The dates passed must therefore go forward.
    await serveur.avancer(Date.parse(`${jour}T10:00:00Z`) - serveur.horloge.maintenant());
    gestion = await venir(serveur, 'admin', '/g/tontine?t=deux');
  };
  /** Les deux versent, puis la cagnotte du mois est remise. */
  const tour = async () => {
    for (const rang of [1, 2]) {
      await bouton(volet(), `Cotiser pour Personne ${rang}`).click();
      await bouton(volet(), 'Enregistrer').click();
      await expect(volet().getByText(`${rang}/2`, { exact: true })).toBeVisible();
    }
    await bouton(volet(), 'Tegui · remettre la cagnotte').click();
    await bouton(volet(), '✓ Confirmer').click();
    await expect(gestion.getByText(/^Cagnotte de .* remise/)).toBeVisible();
  };

  await tour();
  await revenir('2026-04-03');
  await tour();
  await expect(volet().getByText('Toutes les cagnottes sont remises')).toBeVisible();

  // Mai, juin et juillet passent ; le 10 août, la date limite du mois est passée aussi.
  await revenir('2026-08-10');
  await bouton(volet(), 'Démarrer le cycle suivant').click();
  const question = gestion.getByRole('alertdialog');
  await expect(question).toContainText('un nouveau tour, à partir de septembre 2026.');
  await bouton(question, 'Démarrer').click();
  await expect(volet().getByText('Cycle 2 · tour 1 sur 2')).toBeVisible();
  expect(lire().map(({ mois }) => mois)).toEqual(['2026-09', '2026-10']);

  const khady = await venir(serveur, 'membreTontine', '/m/tontine?t=deux');
  await expect(khady.getByText('0/2 remis')).toBeVisible();
  // Two rounds of two payments of 10 000 make the 40 000 paid out in the first cycle.
  await expect(khady.getByText(/^1 cycle avant celui-ci, 40.000.FCFA remis\.$/)).toBeVisible();
  await expect(khady.getByText('En retard')).toHaveCount(0);
  await khady.close();

  await revenir('2026-09-02');
  await bouton(volet(), 'Les tirages').click();
  for (const [rang, id] of ids.entries()) {
    const mois = volet().locator(`[data-mois="${lire()[rang]?.mois}"]`);
    await mois.click();
    // Waits until this month is open before choosing, so the selection can't land in the panel of
    // the month handled just before.
    await expect(mois).toHaveAttribute('aria-expanded', 'true');
    await volet().getByLabel('Bénéficiaire du mois').selectOption(id);
    // The store receives the choice some time after the click. Waiting for it means the next pass
    // reads rounds that are up to date.
    await expect.poll(() => lire()[rang]?.membreId).toBe(id);
  }
  await bouton(volet(), 'Les tirages').click();
  await tour();
  await revenir('2026-10-02');
  await tour();
  await expect(volet().getByText('CYCLE 2 TERMINÉ')).toBeVisible();
});
