/** Three pilots: Wexcombe is active, Alder Crossing lacks one review for that, and Pell Harbor has only its name. */
import { personas } from '../../../site/cities/shared/city-choices.ts';
import type { Persona } from '../../../site/records/city-records.ts';
import type { Account } from '../../account/people.ts';
import { changeProduction } from '../../production/productions.ts';
import { slug } from '../../sample/roster.ts';
import { addPeople, sampleId } from '../../sample/sample-people.ts';
import { passCrewGates } from '../../sample/sample-work.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import { ownedBy } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { planOf } from './changes.ts';
import { handoffIntents } from './handoffs.ts';
import { answerInvitation, intakeIntents } from './intake.ts';
import { basisOf } from './pilots.ts';
import { cityAtWork } from './rights.ts';
import { blankCity, creation, setupIntents } from './setup.ts';

/**
 * The keys are usernames, which `seed` uses both to add the accounts and to pass their crew gates.
 * The other usernames below, such as `sol` and `noor.h`, have to exist in the town before `seed`
 * runs.
 */
const people = {
  'june.w': { name: 'June Whitlock', about: 'Operator of two city pilots' },
  'wes.h': { name: 'Wes Halloran', about: 'Reviews a pilot’s shows, and is offered its handoff' },
  'tova.m': { name: 'Tova Marsh', about: 'Organizer in one pilot, invited to another' },
};

/**
 * Both pilots that get a full setup save this same policy. `neutral` has to be the boolean `true`,
 * since the step reads anything else as not ticked.
 */
const policy = {
  onboarding:
    'Accept the invitation, then tell us about one show u put on and who can vouch for it. We answer within a week.',
  eligibility:
    'One show put on in the last two years, bands paid as agreed, and a named person for safety on the night.',
  moderation: 'Wrong listings and date clashes are settled here. Anything about a person goes to platform review.',
  escalation: 'Write to the operator. Without an answer in two days, or when it is about the operator, write to Noor.',
  departure:
    'Thirty days of notice. Open date requests are decided first, and the continuity file goes to whoever comes next.',
  neutral: true,
};

/** Creates a city, and returns the function that writes to it as one of the sample people. */
const begin = (town: Town, name: string) => {
  // The cast hides a missing account, so a mistyped username surfaces later, where the account is
  // used.
  const as = (username: string) => town.accounts.get(sampleId(username)) as Account;
  // The slug decides the ID: `Wexcombe` becomes `scene-wexcombe`, which `fillWexcombe` repeats as
  // a literal. Creation stores this very object in the town, so `city` here shows the effect of
  // later writes.
  const city = blankCity(`scene-${slug(name)}`, name);
  planOf({ town, account: as('sol'), city }, creation, { intent: 'create' }).apply({});
  // One merged map lets `write` run setup, intake and handoff changes alike, where the routes keep
  // them apart. Intent names must not repeat across the three, or the last map would win.
  const intents = { ...setupIntents, ...intakeIntents, ...handoffIntents };
  const write = (username: string, intent: string, sent: Sent = {}) => {
    // Seven hours pass before every write, which spreads the history out. The 121 writes for
    // Wexcombe take 847 hours, about 35 days, so they fit between its start 49 days ago and that
    // of Alder Crossing 9 days ago. Adding many more writes would make the two overlap.
    town.clock.set(town.clock.now() + 7 * hour);
    // `intent` and `version` come after the spread, so `sent` cannot replace them. The version is
    // read at the moment of writing and is therefore the current one.
    planOf(cityAtWork(town, as(username), city.id), intents, { ...sent, intent, version: city.version }).apply({});
  };
  // Without an answer the invitation stays open. Approval makes sense only together with `accept`,
  // because it names the version that an answer leaves behind.
  const invite = (organizer: string, answer?: string, isApproved = false) => {
    write('june.w', 'invite', { organizer, reason: 'Has put on shows here for years.' });
    // The invitation just written is taken from the end of the list, so nothing may be added
    // between the write and this line.
    const inviteId = city.invitations.at(-1)?.id ?? '';
    // A new invitation has version 1, and the answer raises it to 2, which is the `inviteVersion`
    // that the approval sends. The answer goes straight to its function, as it does in the routes,
    // and not through `write`.
    if (answer) answerInvitation(town, as(organizer), inviteId, { intent: answer, version: 1, confirm: true });
    if (isApproved)
      write('june.w', 'approve_organizer', { inviteId, inviteVersion: 2, reason: 'Two rooms vouch for them.' });
  };
  return { town, city, write, invite };
};

type Pilot = ReturnType<typeof begin>;

/**
 * Has to run before June or Wes writes anything, because the rights to save steps come from the
 * roles given here. A platform administrator therefore saves this step.
 */
const nameTeam = ({ write }: Pilot): void => {
  const [june, wes, noor] = ['june.w', 'wes.h', 'noor.h'].map(sampleId);
  // June holds three roles and Wes two. The escalation contact must be an administrator already,
  // or the team step refuses the entry.
  const entry = {
    operator: june,
    reviewer: wes,
    onboarding: june,
    references: wes,
    moderation: june,
    escalation: noor,
  };
  write('noor.h', 'save_step', { step: 'team', entry, reason: 'Agreed on the first call.' });
};

/** Enough cancelled offers for a second page in the list of the replacement. */
const rehearseHandoffs = ({ town, write }: Pilot): void => {
  // Fifty drills and the real offer at the end of `runWexcombe` make 51. The list shows 50 to a
  // page, newest first, so the second page holds drill 1 alone.
  for (let turn = 1; turn <= 50; turn++) {
    write('june.w', 'propose_handoff', { incomingUsername: 'wes.h', plan: `Handoff drill ${turn}. Nothing to do.` });
    write('june.w', 'cancel_handoff', { reason: 'Only a drill.' });
  }
  // Runs after the drills and before the real offer, so that their notices do not count as unread
  // for Wes. It also covers the notices about his new roles.
  for (const notice of ownedBy(town.notices, sampleId('wes.h'))) notice.seen = true;
};

/**
 * Saves the remaining steps in an order that later ones rely on: geography before the dated
 * references, and the reviews at the very end. The team has to be named already.
 */
const setUp = (
  { town, city, write }: Pilot,
  { identity, geography }: Record<string, Sent>,
  reviewed: readonly Persona[],
): void => {
  // June saves by default. Wes is passed for the sources and resources, as the `references` role
  // is his.
  const save = (step: string, entry: Sent, reason: string, by = 'june.w') =>
    write(by, 'save_step', { step, entry, reason });
  const short = slug(city.setup.identity.name);
  // Taken before the first save. By the time the sources are checked, three writes have moved the
  // clock on by 21 hours, which keeps this day from lying in the future in the city's own time
  // zone.
  const reviewedAt = town.clock.day();
  save('identity', { slug: short, ...identity }, 'The title won the vote at the record fair.');
  save('geography', { ...geography, approved: true }, 'As far as the last bus goes.');
  const sources = [
    { label: 'Flyers on the library door', type: 'manual', reviewedAt },
    {
      label: 'Box office listings',
      type: 'ticketing',
      url: `https://tickets.${short}.example/`,
      reviewedAt,
      providerId: 'ticket',
    },
  ];
  // The manual row leaves out `providerId`, which is then saved as empty. The other row needs
  // `ticket` to be a connected source, since a new city does not refer to a provider yet.
  save('sources', { items: sources }, 'Where shows are announced today.', 'wes.h');
  save('policy', policy, 'Adapted from Morvane’s house rules.');
  const guide = {
    title: 'Getting home after midnight',
    credit: 'The transit riders’ union',
    url: `https://transit.${short}.example/night`,
  };
  // The guide was reviewed on the starting day and falls due 180 days after the day on which this
  // line runs.
  save(
    'resources',
    { items: [{ ...guide, reviewedAt, reviewBy: town.clock.day(180) }] },
    'The question we hear most.',
    'wes.h',
  );
  save('readiness', { capabilities: ['show_listings', 'show_production', 'organizer_onboarding'] }, 'Start small.');
  write('june.w', 'accept_operator');
  // Saving a step makes earlier reviews stale, so these follow the last save. The basis is worked
  // out afresh for each write, and the intent refuses one that no longer matches.
  for (const persona of reviewed) write('wes.h', 'review_preview', { persona, basis: basisOf(town, city) });
};

const runWexcombe = (town: Town): void => {
  const pilot = begin(town, 'Wexcombe');
  const { write, invite } = pilot;
  const identity = {
    title: 'Wexcombe After Dark',
    description: 'A mill town with four stages and one good PA, which travels by wheelbarrow.',
    accent: '#95ceba',
    artMode: 'text_only',
  };
  nameTeam(pilot);
  rehearseHandoffs(pilot);
  // Passing all the personas is what completes the checklist, without which the activation below
  // would be refused.
  setUp(
    pilot,
    { identity, geography: { municipalities: ['Wexcombe', 'Lower Wex'], timeZone: 'America/Chicago' } },
    personas,
  );
  write('noor.h', 'activate');
  // The four invitations leave one of each outcome to look at, with approval given twice: Tova and
  // Bo are approved, Cleo has accepted and waits, and Finn has declined.
  invite('tova.m', 'accept', true);
  invite('bo.haas', 'accept', true);
  invite('cleo.joss', 'accept');
  invite('finn.gale', 'decline');
  write('june.w', 'policy_request', {
    organizer: 'bo.haas',
    effect: 'revoke_city_creation',
    policy: 'Bands are paid as agreed.',
    reason: 'Two bands say that they were not paid in October, and showed me the messages.',
    memberMessage: 'We were told that two bands are still waiting for their pay, and have asked K.X to look at it.',
  });
  // Stays the last write for this city, because an open offer stops counting as soon as a setup
  // step is saved.
  write('june.w', 'propose_handoff', {
    incomingUsername: 'wes.h',
    plan: 'I move over to Alder Crossing in spring. One organizer request is open, Wes has the sources already, and I stay on call for a month.',
  });
};

/**
 * The same path as Wexcombe up to the reviews, without the drills and the activation.
 */
const prepareAlderCrossing = (town: Town): void => {
  const pilot = begin(town, 'Alder Crossing');
  const identity = {
    title: 'Alder Crossing Nights',
    description: 'Two rivers, three record shops and a band in every second basement.',
    accent: '#ffb3c4',
    artMode: 'house_art',
    artAsset: '/assets/kx-logo-still.webp',
    artCredit: 'House mark by K.X',
  };
  const geography = {
    municipalities: ['Alder Crossing', 'East Alder'],
    areas: ['The Locks'],
    timeZone: 'America/Denver',
  };
  nameTeam(pilot);
  // `slice(0, -1)` drops the last persona, so three of the four perspectives are reviewed and
  // activation stays out of reach.
  setUp(pilot, { identity, geography }, personas.slice(0, -1));
  // With no answer given, Tova has an open invitation here while she is already approved in
  // Wexcombe.
  pilot.invite('tova.m');
};

/** Wexcombe's first listed show, and the time and money that the city has taken so far. */
const fillWexcombe = (town: Town): void => {
  // Must equal the ID that `begin` builds from the name, or the show and the ledger rows would
  // belong to no city.
  const sceneId = 'scene-wexcombe';
  const id = 'wheelbarrow-sessions';
  const venueId = 'grain-exchange';
  const venue = 'The Grain Exchange';
  town.venues.set(venueId, {
    id: venueId,
    name: venue,
    sceneId,
    aliases: [],
    address: '2 Millers Walk, Wexcombe',
    addressPrivate: false,
    guide: {},
    location: { neighborhood: '', municipality: 'Wexcombe' },
    bio: 'The prices on the wall are from 1962. So is the wiring.',
  });
  // Written straight into the town, so nothing fills in or checks these fields. The time zone
  // repeats the one saved in Wexcombe's geography.
  town.shows.set(id, {
    id,
    title: 'Wheelbarrow Sessions',
    date: town.clock.day(58),
    showTime: '20:00',
    timeZone: 'America/Chicago',
    sceneId,
    venueId,
    venue,
    artistIds: ['horse-insurance'],
    organizerIds: [],
    genres: ['Country'],
    url: '',
    ticketing: { state: 'no_ticket' },
    status: 'available',
    published: true,
    publication: 'published',
    viewRevision: 1,
    edits: [],
  });
  // Follows the storing of the show, which the production refers to by ID. Tova can lead it as an
  // approved organizer of this city.
  changeProduction(town, id, sampleId('tova.m'), 'Production started', { lead: sampleId('tova.m') });
  const facts = { support_minutes: 90, onboarding_minutes: 255, recurring_revenue: 6000, recurring_cost: 8450 };
  for (const [category, value] of Object.entries(facts)) {
    const reference = `wexcombe-${slug(category)}`;
    // The reference serves as key, ID and reference at once, so a category can have one row here.
    // `scene` is what ties the row to the city.
    town.ledger.set(reference, {
      id: reference,
      version: 1,
      date: town.clock.day(-9),
      category,
      value,
      reference,
      state: 'recorded',
      scene: sceneId,
    });
  }
};

/**
 * The order matters: the people must have accounts and passed gates before a team can name them,
 * and the cities are built from the oldest to the newest.
 */
export const seed = (town: Town): void => {
  addPeople(town, people);
  for (const username of Object.keys(people)) passCrewGates(town, sampleId(username));
  // Read once, before the clock is moved. The offsets below all count from this moment, and not
  // from wherever the writes of the previous city left the clock.
  const now = town.clock.now();
  const ago = (days: number) => town.clock.set(now - days * 24 * hour);
  ago(49);
  runWexcombe(town);
  ago(9);
  prepareAlderCrossing(town);
  ago(1);
  begin(town, 'Pell Harbor');
  // Ends the rewinding before Wexcombe is filled, since its show lies 58 days ahead and its ledger
  // rows 9 days back, counted from the present.
  town.clock.set();
  fillWexcombe(town);
};
