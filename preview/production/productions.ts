/** The production of each show: how it comes to be, how a route gets at it, and how it changes. */

import { dayInZone } from '../../site/kit/time/scene-clock.ts';
import type { Production, ShowRight, ShowRights } from '../../site/records/production-store-records.ts';
import type { Account } from '../account/people.ts';
import { ownWork } from '../crew/own-work.ts';
import { hour } from '../server/clock.ts';
import { type Call, checkRevision, member, refuse } from '../server/http.ts';
import { isDeleted, showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';

export const stores = () => ({ productions: new Map<string, Production>() });

/** A show with its production, and one member's rights on it. */
export interface ShowAtWork {
  town: Town;
  account: Account;
  show: ShowRecord;
  production: Production;
  rights: ShowRights;
}

const newProduction = (show: ShowRecord): Production => {
  const known = show.published ? 'confirmed' : 'needed';
  return {
    id: show.id,
    revision: 1,
    updated: show.edits.at(-1)?.at ?? '',
    lead: '',
    team: [],
    assigners: [],
    limits: { editProduction: true, assign: true, review: true },
    positions: {},
    state: 'active',
    privateDraft: !show.published,
    dateRequest: {
      status: show.published ? 'approved' : 'draft',
      dates: [],
      venueIds: [],
      requestedVenue: '',
      note: '',
    },
    priorityOverride: '',
    contentStage: '',
    capacity: 0,
    loadIn: '',
    notes: '',
    checks: { lineup: known, venue: known, times: known, tickets: known },
    pilot: false,
    completions: [],
    activity: [],
  };
};

/** Default productions, by show, for shows that have no stored one yet. */
const defaults = new WeakMap<Town['productions'], Map<string, Production>>();

/** The production of a show. Until somebody works on it, a default one is used: reads store nothing. */
export const productionOf = (town: Town, id: string): Production => {
  const held = town.productions.get(id);
  if (held) return held;
  const show = town.shows.get(id) ?? refuse(404, 'This show is no longer available.');
  const others = defaults.get(town.productions) ?? new Map<string, Production>();
  defaults.set(town.productions, others);
  const before = others.get(id);
  // The defaults of a draft and of a public show differ, so make new ones after it was published.
  if (before && before.privateDraft !== show.published) return before;
  const made = newProduction(show);
  others.set(id, made);
  return made;
};

/** The production for a write: stores the default one if there is none yet. */
const keptProduction = (town: Town, id: string): Production => {
  const production = productionOf(town, id);
  defaults.get(town.productions)?.delete(id);
  town.productions.set(id, production);
  return production;
};

const refusals: Partial<Record<ShowRight, string>> = {
  view: 'You have no work on this show.',
  manage: 'Only the people who produce this show can open this.',
  edit: 'You cannot edit this production.',
  assign: 'You cannot assign work on this show.',
  financial: 'Only the show’s lead and administrators see its finances.',
  admin: 'This is for full administrators.',
};

/**
 * The show, its production and the member's rights. Refuses members without any of the `needed` rights. The id of a
 * merged show leads to the one that replaced it.
 */
export const showAtWork = (town: Town, account: Account, id: string, ...needed: ShowRight[]): ShowAtWork => {
  const show = town.shows.get(id);
  if (!show || isDeleted(town, id)) return refuse(404, 'This show is no longer available.');
  if (show.mergedInto) return showAtWork(town, account, show.mergedInto, ...needed);
  const rights = showRights(town, account, id);
  const [first = 'view', ...others] = needed;
  if (![first, ...others].some((right) => rights[right]))
    refuse(403, refusals[first] ?? 'Your access to this show does not include this.');
  return { town, account, show, production: productionOf(town, id), rights };
};

/** The same for the `:id` of a call: `const { town, account, show, production, rights } = workOn(call, 'edit')`. */
export const workOn = (call: Call, ...needed: ShowRight[]): ShowAtWork =>
  showAtWork(call.var.town, member(call), call.req.param('id') ?? '', ...needed);

/** Refuses a write made against an older production. */
export const checkProduction = (production: Production, revision: unknown): void =>
  checkRevision(revision, production.revision, 'This show changed since you opened it. Review it and try again.');

/** Adds a line to the show's activity, sorted by time, as offline devices write late. The revision stays. */
export const noteActivity = (town: Town, id: string, actor: string, label: string): void => {
  const { activity } = keptProduction(town, id);
  const created = town.clock.stamp();
  const before = activity.findLastIndex((line) => line.created <= created);
  activity.splice(before + 1, 0, { label, actor, created });
};

/** Every write to a production ends here: its revision moves on, and a `label` goes into its activity. */
export const changeProduction = (
  town: Town,
  id: string,
  actor: string,
  label = '',
  changes: Partial<Production> = {},
): Production => {
  const production = keptProduction(town, id);
  Object.assign(production, changes, { revision: production.revision + 1, updated: town.clock.stamp() });
  if (label) noteActivity(town, id, actor, label);
  return production;
};

/** The earliest first, undated ones last. */
const byDate = (one: { date: string }, other: { date: string }): number =>
  (one.date || '9').localeCompare(other.date || '9');

/** The shows on which somebody has a right, the earliest first. Removed productions are left out. */
export const showsWith = (town: Town, account: Account, right: ShowRight = 'view'): ShowRecord[] => {
  const work = ownWork(town, account.id);
  return [...town.shows.values()]
    .filter(({ id, mergedInto }) => !mergedInto && town.productions.get(id)?.state !== 'removed')
    .filter(({ id }) => showRights(town, account, id, work)[right])
    .sort(byDate);
};

/** The next ones first, then undated, then past ones, the latest first. A night is past from six in the morning. */
export const comingFirst = <Dated extends { date: string }>(town: Town, all: readonly Dated[]): Dated[] => {
  const night = dayInZone(town.clock.now() - 6 * hour);
  const isPast = ({ date }: Dated) => Boolean(date) && date < night;
  const sorted = all.toSorted(byDate);
  return [...sorted.filter((one) => !isPast(one)), ...sorted.filter(isPast).reverse()];
};

/** The lead and the co-promoters. */
export const producersOf = (town: Town, id: string): string[] => {
  const { lead = '', team = [] } = town.productions.get(id) ?? {};
  return [lead, ...team].filter((account) => town.accounts.has(account));
};
