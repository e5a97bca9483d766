/** The sample people's part in running the scene: where they are based, what was measured, who has which rights. */
import type { SignupInviteStatus } from '../../site/records/account-records.ts';
import { begin, end, give } from '../account/access.ts';
import { sendAdministratorKey, sendConfirmation, sendReset } from '../account/accounts.ts';
import { invite, takeUp } from '../account/invites.ts';
import { chance, times } from '../art/drawing.ts';
import { hour } from '../server/clock.ts';
import { closeLink } from '../server/mail.ts';
import type { Town } from '../server/town.ts';
import { comingShows } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { boroughs, homeScene } from './places.ts';
import { pick } from './sample-lives.ts';
import { sampleId, samplePerson } from './sample-people.ts';

const day = 24 * hour;

/** People who have not answered the first questions of Crew HQ yet. */
const newcomers = ['theo.l', 'booker', 'pilar.s'];

/** Answers the first questions of Crew HQ for somebody: where they are based, and whether they allow measurement. */
export const passCrewGates = (town: Town, account: string): void => {
  // A home that is already recorded is kept with its own borough and revision. The measurement
  // choice below has no such check: each call writes it anew as enabled, under the version of the
  // rule now in force.
  if (!town.homes.has(account)) town.homes.set(account, { borough: 'Millrace', showOnProfile: false, revision: 1 });
  town.measurementChoices.set(account, { account, enabled: true, version: town.measurementRule.version });
};

/**
 * The two answers are drawn apart, so somebody without a role may have a home but no measurement
 * choice, or the reverse. Whoever has a role in their profile gets both.
 */
const seedCrew = (town: Town): void => {
  const random = chance(9);
  const { version } = town.measurementRule;
  for (const account of town.accounts.values()) {
    if (account.entry !== 'accepted' || newcomers.includes(account.username)) continue;
    const crew = (town.profiles.get(account.id)?.roles.length ?? 0) > 0;
    // For crew the `||` stops before the draw, so they use up no number for it. Giving one person
    // a role therefore shifts the draws of everybody after them in the map.
    if (crew || random() < 0.5)
      town.homes.set(account.id, { borough: pick(boroughs, random).name, showOnProfile: random() < 0.5, revision: 1 });
    if (crew || random() < 0.6)
      town.measurementChoices.set(account.id, { account: account.id, enabled: true, version });
  }
};

/** Four weeks of visits, searches and ticket links. */
const lookAround = (town: Town, coming: ShowRecord[]): void => {
  const random = chance(21);
  // Whoever has an entry here can be picked, so seedCrew has to run first to fill it.
  const members = [...town.measurementChoices.keys()];
  times(600, (index) => {
    const account = pick(members, random);
    // The moments are spread over the last 28 days in no order: a higher attempt number does not
    // mean a later visit.
    const at = town.clock.now() - random() * 28 * day;
    const attemptId = `attempt-${index}`;
    // Listing 'shows' twice gives it two chances in six. Together with 'search', half of the 600
    // attempts, about 300, get past the return below.
    const surface = pick(['shows', 'shows', 'search', 'feed', 'profile', 'book'], random);
    // The key joins attempt and type, so an attempt holds one fact of each type at most. `more` is
    // spread last and can replace the surface, as the show views and ticket links do.
    const report = (type: 'visit' | 'discovery_start' | 'show_view' | 'ticket_out', more = {}) =>
      town.measured.set(`${attemptId}:${type}`, { account, at, type, surface, ...more });
    report('visit', random() < 0.9 ? { sceneId: homeScene } : {});
    if (surface !== 'shows' && surface !== 'search') return;
    const eventId = pick(coming, random).id;
    report('discovery_start', { attemptId });
    if (random() < 0.55) report('show_view', { attemptId, eventId, surface: 'shows' });
    // Drawn apart from the show view, so an attempt can have a ticket link without one.
    if (random() < 0.2) report('ticket_out', { attemptId, eventId, surface: 'shows' });
    // Keyed by member and surface, so a later answer replaces the earlier one and nobody has more
    // than two.
    if (random() < 0.1)
      town.feedback.set(`${account}:${surface}`, {
        account,
        at,
        surface,
        ...(random() < 0.7 ? { outcome: 'helpful', reason: '' } : { outcome: 'not_helpful', reason: 'unclear' }),
      });
  });
};

/* ---- Staff work ---- */

const keepLedger = (town: Town): void => {
  const random = chance(33);
  times(64, (index) => {
    const id = `fact-${String(index + 1).padStart(3, '0')}`;
    const category = pick(['support_minutes', 'onboarding_minutes', 'correction_minutes'], random);
    // Three facts share a day: indexes 0 to 2 fall on today, and the last, 63, falls 21 days back.
    const date = town.clock.day(-Math.floor(index / 3));
    const state = index === 5 ? 'void' : 'recorded';
    // Values are multiples of five up to 90: a draw of 0.31 gives 5.58, rounded up to 6, so 30.
    town.ledger.set(id, { id, version: 1, date, category, value: 5 * Math.ceil(random() * 18), reference: id, state });
  });
  const monthly: [string, string, number][] = [
    ['recurring_revenue', 'supporters', 41250],
    ['recurring_cost', 'mail-provider', 2900],
  ];
  // The reference is also the id and the key in the ledger, so two monthly rows with one reference
  // would overwrite each other.
  for (const [category, reference, value] of monthly)
    town.ledger.set(reference, {
      id: reference,
      version: 1,
      date: town.clock.day(-2),
      category,
      value,
      reference,
      state: 'recorded',
    });
};

/**
 * Takes the first show of the list for all invitations. With an empty list they are still sent,
 * with an empty show.
 */
const inviteCrew = (town: Town, [show]: ShowRecord[]): void => {
  const account = sampleId('faye.o');
  const statuses: SignupInviteStatus[] = ['sending', 'sent', 'uncertain', 'failed', 'withdrawn', 'expired'];
  const send = (email: string) =>
    invite(town, account, { email, source: 'staffing', role: 'door', show: show?.id ?? '' });
  for (const status of statuses) {
    const sent = send(`${status}@example.org`);
    // Added after `invite` has made the record, so the wanted state stands last in its history.
    sent.history.push({ state: status, at: town.clock.stamp() });
    const link = town.links.get(sent.token);
    // The link is dated a day back, so that it agrees with the state written above.
    if (link && status === 'expired') link.until = town.clock.now() - day;
    if (status === 'withdrawn') closeLink(town, sent.token);
  }
  for (const username of ['otisf', 'priya.n']) {
    // This name hides the outer `account` only inside the loop. `send` still uses the outer one,
    // so faye.o invites and the person named here takes up.
    const account = samplePerson(town, username);
    takeUp(town, send(account.email), account);
  }
};

const giveAccess = (town: Town, next: ShowRecord): void => {
  const person = (username: string) => samplePerson(town, username);
  // Without a show the scope is the whole site, written as '*'.
  const to = (username: string, action: string, show?: ShowRecord) => ({
    userId: sampleId(username),
    action,
    scopeType: show ? 'show' : 'site',
    scopeId: show?.id ?? '*',
    reason: 'Part of the crew for this season.',
  });
  for (const username of ['tomas.r', 'lena.w'])
    person(username).permissions.push({ capability: 'checkin', event_id: 'low-tide-signal' });
  const sol = person('sol');
  give(town, sol, { operation: 'grant', ...to('dev.p', 'show_auditor', next) });
  give(town, sol, { operation: 'invite', ...to('booker', 'street_team') });
  // `give` returns the record it made, so its state can be set afterwards to show an invitation
  // that came to nothing.
  give(town, sol, { operation: 'invite', ...to('juno.park', 'checkin', next) }).state = 'declined';
  give(town, sol, { operation: 'invite', ...to('theo.l', 'checkin', next) }).state = 'cancelled';
  begin(town, give(town, sol, { operation: 'invite', ...to('ines.k', 'show_auditor', next) }));
  end(town, give(town, sol, { operation: 'grant', ...to('ida.g', 'moderation') }), 'revoked');
  end(town, give(town, sol, { operation: 'grant', ...to('harriet', 'attendance_review') }), 'expired');
};

/** Mail with a link of every kind, each sent twice, so that one is used and one still opens. */
const writeLetters = (town: Town): void => {
  sendAdministratorKey(town, samplePerson(town, 'dev.p'));
  const arriving = samplePerson(town, 'otisf');
  const forgetful = samplePerson(town, 'juno.park');
  for (let turn = 0; turn < 2; turn++) {
    sendConfirmation(town, arriving);
    sendReset(town, forgetful);
  }
};

export const seed = (town: Town): void => {
  // Leaving cancelled shows out here keeps them from both the measured visits and the crew
  // invitations.
  const coming = comingShows(town).filter(({ status }) => status !== 'cancelled');
  seedCrew(town);
  lookAround(town, coming);
  keepLedger(town);
  inviteCrew(town, coming);
  // The scene must hold this id. With an undefined show, `to` would choose the whole site as scope
  // instead of one show.
  giveAccess(town, town.shows.get('rust-carnival') as ShowRecord);
  writeLetters(town);
};
