/*
 * Checks that the preview town still answers and counts correctly after accounts are removed and
 * records merged. The first test collects ids while every record still exists, builds request
 * paths from them, then merges and removes, and finally asks for each path as several readers. The
 * other two take a count, remove accounts and compare, and also search what is left for the
 * removed id. Each test opens a town of its own, because the removals change its stores directly.
 */
import { expect, test } from 'vitest';
import { visit } from '../../testing/visits.ts';
import { removeAccount } from '../account/preferences.ts';
import { placesTaken } from '../book/benefits/reservations.ts';
import type { Correction } from '../book/participation/corrections.ts';
import { changeEvidence, isEntry } from '../book/participation/ledger.ts';
import { tallyOf } from '../money/night/tally.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from './app.ts';
import { hour } from './clock.ts';
import { openTown, type Town } from './town.ts';

/** The members who leave in this test: authors, owners, photographers, deciders and people who were decided about. */
const leaving = 'marisol juno.park mara.voss yuki.b ines.k rafa.d remy.s ada.birch noor.h ida.g vera.m dolores.m';

/**
 * A Map keeps insertion order, so these are the oldest ids. The cap bounds the number of requests,
 * since each id is tried on every route that matches.
 */
const keys = (store: Map<string, unknown>, most = 60): string[] => [...store.keys()].slice(0, most);
const pages = (town: Town): string[] => [...new Set([...town.memberships.values()].map(({ page }) => page))];

/** Values for the parameters of matching routes, one text for each call. Collected before records are removed. */
const addresses = (town: Town): [RegExp, string[]][] => [
  [
    /^\/admin\/members\/:id/,
    ['odile.f', 'cass.t', 'theo.l'].flatMap((name) =>
      ['overview', 'associations', 'participation', 'recognitions', 'access', 'history'].map(
        (tab) => `${sampleId(name)} ${tab}`,
      ),
    ),
  ],
  [/^\/admin\/content-desk\/options/, ['art', 'person', 'photo', 'feature']],
  [/^\/admin\/content-desk\/:section$/, ['shows', 'venues', 'achievements', 'benefits', 'galleries', 'editorial']],
  [
    /^\/admin\/content-desk/,
    [...keys(town.deskFiles), ...keys(town.galleries).map((id) => `galleries/${id}`)].map((key) =>
      key.replace('/', ' '),
    ),
  ],
  [/^\/admin\/members\/options/, ['artist', 'venue', 'achievement']],
  [/\/cases\//, keys(town.cases)],
  [/\/reviews\//, keys(town.reviewFiles)],
  [/\/moderation/, keys(town.moderation)],
  [/:kind\/:id/, [...pages(town), 'artist:marrow', 'venue:tin-cathedral'].map((page) => page.replace(':', ' '))],
  [/\/promoter\/:id/, keys(town.organizers)],
  [/\/rehearsals\/:poll/, [...town.rehearsals.values()].map(({ id }) => `marrow ${id}`)],
  [/^\/bands\//, ['marrow', 'velvet-hinge', 'dj-lost-property']],
  [/^\/venues\//, keys(town.venues)],
  [/^\/(?:profiles|scene-directory\/person)/, ['theo.l', 'cass.t', 'sol', 'marisol', sampleId('hugo.lund')]],
  [/^\/(?:photos|media-library)/, keys(town.photos)],
  [/^\/posts/, keys(town.posts)],
  [/^\/galleries/, keys(town.galleries)],
  [/^\/editorial/, keys(town.stories)],
  [/scene-packs|^\/scene-resources/, keys(town.stories)],
  [/^\/scene-opportunities/, keys(town.sceneOpportunities)],
  [/show-series/, keys(town.showSeries)],
  [/community-prompts/, keys(town.prompts)],
  [/co-publications\/page/, ['artist:marrow', 'venue:tin-cathedral']],
  [/co-publications/, keys(town.posts, 6)],
  [/^\/page-claims/, keys(town.claims)],
  [/^\/work-inquiries/, keys(town.workInquiries)],
  [/^\/notifications/, keys(town.notices, 20)],
  [/^\/participation\/provider/, keys(town.providerImports)],
  [/^\/participation\/review/, keys(town.participationCorrections)],
  [/^\/participation/, keys(town.participation).concat([...town.participation.keys()].slice(-20))],
  [/^\/benefits\/reservations/, keys(town.reservations)],
  [/^\/benefits/, keys(town.benefits)],
  [
    /./,
    [...town.shows.values()]
      .filter(({ venueId, artistIds }) => venueId === 'corner-cellar' || artistIds.includes('velvet-hinge'))
      .map(({ id }) => id),
  ],
];

test('every answer outlives removed accounts, a merged band and a merged venue', { timeout: 120_000 }, async () => {
  const town = openTown();
  const app = createApp(town);
  const known = addresses(town);
  // Routes with a star are left out because they have no named parameter to fill.
  const paths = app.routes
    .filter(({ method, path }) => method === 'GET' && /^\/(?:api|data|calendars)\/[^*]+$/.test(path))
    .flatMap(({ path }) => {
      // The first matching pattern wins, so narrow patterns must stand above broad ones, and
      // `/./`, which supplies show ids, must stay last. A route without parameters yields the same
      // path once per value; the Set in the request loop drops those repeats.
      const [, values = []] = known.find(([begins]) => begins.test(path.replace('/api/community', ''))) ?? [];
      return values.map((value) => {
        const parts = value.split(' ');
        // Parts are used up from left to right: "artist marrow" turns `:kind/:id` into
        // `artist/marrow`. Parameters beyond the last part become "none".
        return path.replace(/:\w+/g, () => encodeURIComponent(parts.shift() ?? 'none'));
      });
    })
    .concat(
      ['scene', 'following', 'explore'].map(
        (mode) => `/api/community/feed?mode=${mode}&period=month&type=all&sort=recent&location=local`,
      ),
      ['accounts', 'profiles', 'access'].map((queue) => `/api/community/admin/reviews?queue=${queue}`),
    );

  const sol = await visit(app, 'sol');
  // The two records merged away are also the ones by which the last entry of `addresses` picks its
  // shows, so those requests reach shows that the merges touch.
  for (const [kind, keepId, mergeId] of [
    ['artist', 'marrow', 'velvet-hinge'],
    ['venue', 'tin-cathedral', 'corner-cellar'],
  ]) {
    const decide = (sent: object) => sol.call('POST', '/admin/records', { kind, keepId, mergeId, ...sent });
    // The merge has to send back the token that its preview returned, so the order of these two
    // calls matters.
    const { token } = (await decide({ action: 'preview' })).body;
    expect((await decide({ action: 'merge', token, confirmSame: true, reason: 'The same.' })).status).toBe(200);
  }
  for (const id of leaving.split(' ').map(sampleId)) {
    // A misspelled name would otherwise remove nobody and let the test pass without testing
    // anything.
    expect(town.accounts.has(id), id).toBe(true);
    removeAccount(town, id);
  }

  // Failures are gathered instead of asserted one by one, so a single run names every broken path
  // with its reader.
  const broken: string[] = [];
  for (const reader of ['sol', 'cass.t', 'hugo.lund', undefined]) {
    const { ask } = await visit(app, reader);
    // Only a status of 500 or more counts as broken. A 403 or 404 is a proper answer about
    // something that is gone.
    for (const path of new Set(paths)) if ((await ask(path)).status >= 500) broken.push(`${reader} ${path}`);
  }
  // Schedules, reminders and expiries come due about them too.
  town.clock.set(town.clock.now() + 30 * 24 * hour);
  // Here anything but 200 fails, a stricter rule than in the loop above.
  if ((await app.request('/data/shows.json')).status !== 200) broken.push('a month later');
  expect(broken).toEqual([]);
});

test('a benefit that was handed over does not go back into stock when its holder is removed', () => {
  const town = openTown();
  const { account = '', reward = '' } = [...town.reservations.values()].find(({ state }) => state === 'redeemed') ?? {};
  // Must be read before the removal, as it is the number to compare with.
  const taken = placesTaken(town, reward);
  removeAccount(town, account);
  expect(placesTaken(town, reward)).toBe(taken);
  // Searching the serialized store finds the id in any field, nested ones and free text included.
  expect(JSON.stringify([...town.reservations.values()])).not.toContain(account);
});

test('the door still counts whoever came in when their account is removed', () => {
  const town = openTown();
  const show = 'low-tide-signal';
  const { admissions } = tallyOf(town, show);
  const entries = [...town.participation.values()].filter((entry) => entry.show === show && isEntry(entry));
  for (const entry of entries) {
    // Read anew in each turn: removing one person may already have cleared the account from later
    // entries of theirs.
    const { account } = entry;
    if (!account) continue;
    // Puts the id into the entry's history twice, as the one who acted and inside the free text of
    // the reason, so clearing the account field alone would not pass.
    changeEvidence(town, entry, { by: account }, { action: 'correction_rejected', reason: `It was ${account}.` });
    // The entry was anonymous when staff asked to credit it to this member.
    const credit = { record: entry.id, account: undefined, reason: `It was ${account}.` };
    town.participationCorrections.set(entry.id, credit as Correction);
    removeAccount(town, account);
    // `entry` is the object taken from the store before the removal, so the id has to be erased in
    // place; swapping in a cleaned copy would fail here.
    expect(JSON.stringify(entry)).not.toContain(account);
    // The correction names the member only in its reason and through its record, yet it must go
    // entirely, while the entry stays and is counted below.
    expect(town.participationCorrections.has(entry.id)).toBe(false);
  }
  expect(tallyOf(town, show).admissions).toBe(admissions);
});
