/** The ledger of what it takes to run the community: time that was spent, and money that recurs. */

import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import { validDay } from '../../site/kit/time/show-days.ts';
import type {
  LedgerPreview,
  LedgerWrite,
  OperatorFacts,
  OperatorLedgerEntry,
} from '../../site/records/measurement-records.ts';
import { cityOf } from '../cities/scenes.ts';
import { homeScene } from '../sample/places.ts';
import { checkRevision, type Env, refuse, text } from '../server/http.ts';
import { administrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { type Plan, twoSteps } from '../server/two-steps.ts';
import type { Period } from './measured-period.ts';

/** A fact without a scene is one of the home scene. */
type KeptFact = OperatorLedgerEntry & { scene?: string };

/**
 * Entries are not deleted here. Voiding replaces an entry with a copy in another state, under the
 * same id.
 */
export const stores = () => ({ ledger: new Map<string, KeptFact>() });

/** The name of a scene, or of a pilot that is still being set up. */
export const ledgerName = (town: Town, scene: string): string =>
  cityOf(town, scene) || (town.cityPilots.get(scene)?.setup.identity.name ?? '');

/**
 * The default applies while reading, so older facts need no scene of their own to count for the
 * home scene.
 */
const factsOf = (town: Town, id: string): KeptFact[] =>
  [...town.ledger.values()].filter(({ scene = homeScene }) => scene === id);

/**
 * The entries counted in minutes. amountOf reads their values as whole numbers and those of the
 * other categories as dollars.
 */
const timed = ['support_minutes', 'onboarding_minutes', 'correction_minutes'];
const categories = [...timed, 'recurring_revenue', 'recurring_cost'];
const perPage = 50;

/**
 * Checks no rights; the caller decides who may see the facts and adds canRecord.
 */
export const operatorFacts = (
  town: Town,
  scene: string,
  { from, to }: Period,
  wantedPage?: string,
): Omit<OperatorFacts, 'canRecord'> => {
  // Both ends of the period count. Days are compared as text, and the id settles the order within
  // a day so that pages don't overlap.
  const rows = factsOf(town, scene)
    .filter(({ date }) => date >= from && date <= to)
    .sort((a, b) => b.date.localeCompare(a.date) || a.id.localeCompare(b.id));
  // Void rows stay in the list but not in the sum. Without a recorded row the result is null,
  // which keeps unknown apart from an entered 0.
  const sum = (category: string): number | null => {
    const held = rows.filter((row) => row.category === category && row.state === 'recorded');
    return held.length ? held.reduce((total, { value }) => total + value, 0) : null;
  };
  // The net figure below needs both sides: with revenue of 5000 cents and no cost entered it is
  // null, not 5000.
  const revenueCents = sum('recurring_revenue');
  const costCents = sum('recurring_cost');
  // Anything unusable becomes page 1: abc gives NaN, 0 falls back to 1, and -3 is raised to 1. 2.7
  // becomes 2. A page past the end gives no rows.
  const page = Math.max(1, Math.trunc(Number(wantedPage)) || 1);
  return {
    notice: `Facts that were entered by hand for ${ledgerName(town, scene)}. A category without an entry is unknown, not zero.`,
    minutes: Object.fromEntries(timed.map((category) => [category.replace('_minutes', ''), sum(category)])),
    recurring: {
      revenueCents,
      costCents,
      netCents: revenueCents === null || costCents === null ? null : revenueCents - costCents,
    },
    categories,
    rows: rows.slice((page - 1) * perPage, page * perPage),
    totalRows: rows.length,
    page,
    more: rows.length > page * perPage,
  };
};

/** The number behind what was typed: whole minutes, or dollars as cents. */
const amountOf = (category: string, typed: string): number => {
  if (timed.includes(category)) return /^\d{1,6}$/.test(typed) ? Number(typed) : refuse(400, 'Enter whole minutes.');
  const [, whole = '', part = ''] =
    /^\$?(\d{1,7})(?:\.(\d{1,2}))?$/.exec(typed) ??
    refuse(400, 'Enter a dollar amount like 1200 or 1200.50, without a comma.');
  // The cents are filled up on the right, so 1200.5 has part 5, which becomes 50, and gives 120000
  // + 50 = 120050. Joining whole numbers avoids the rounding of decimal fractions.
  return Number(whole) * 100 + Number(part.padEnd(2, '0'));
};

/**
 * Checks a new entry and returns its cleaned values without storing anything. The first problem
 * found ends the request.
 */
const recorded = (town: Town, scene: string, { entry, reason }: Partial<LedgerWrite>): LedgerPreview['entry'] => {
  const { category = '', date = '', value, reference, actual } = entry ?? {};
  if (!categories.includes(category)) refuse(400, 'Choose what is recorded.');
  // A pilot may lie in another time zone, where today can already be a different day; the check
  // for future days uses its zone when there is one.
  const zone = town.cityPilots.get(scene)?.setup.geography.timeZone;
  if (!validDay(String(date)) || date > town.clock.day(0, zone || undefined))
    refuse(400, 'Choose today or an earlier day.');
  if (!actual) refuse(400, 'Confirm that this is an actual fact, not an estimate.');
  if (!text(reason, 1000)) refuse(400, 'Say why this is recorded.');
  const known = text(reference, 120);
  // A reference must be unique among the recorded entries of its scene. Voiding an entry frees its
  // reference, so a corrected one can be entered under it.
  if (known && factsOf(town, scene).some((row) => row.reference === known && row.state === 'recorded'))
    refuse(409, 'This reference is in the ledger already.');
  return { category, date, value: amountOf(category, text(value)), reference: known };
};

/**
 * Returns the entry as it stands; planOf makes the void copy. The search is limited to the scene,
 * so an id from another scene is not found.
 */
const voided = (town: Town, scene: string, { id = '', version, reason }: Partial<LedgerWrite>): KeptFact => {
  const row = factsOf(town, scene).find((fact) => fact.id === id) ?? refuse(404, 'This entry no longer exists.');
  checkRevision(version, row.version, 'This entry changed since you opened it.');
  if (row.state !== 'recorded') refuse(409, 'This entry is void already.');
  return text(reason, 1000) ? row : refuse(400, 'Say why this entry is wrong.');
};

const planOf = (town: Town, fact: Partial<LedgerWrite>): Plan<Omit<LedgerPreview, 'signature'>, object> => {
  // Whatever is not void counts as recording.
  const intent = fact.intent === 'void' ? 'void' : 'record';
  const scene = text(fact.scene) || homeScene;
  if (!ledgerName(town, scene)) refuse(400, 'This scene is not known.');
  const held = intent === 'void' ? voided(town, scene, fact) : undefined;
  // Voiding keeps the id and raises the version, so a second attempt from an old page is refused.
  // Recording makes a new id each time a plan is built, and the preview leaves that id out.
  const row: KeptFact = held
    ? { ...held, state: 'void', version: held.version + 1 }
    : { id: crypto.randomUUID(), version: 1, ...recorded(town, scene, fact), state: 'recorded', scene };
  const { id, category, date, value, reference = '' } = row;
  const effect = held
    ? 'The entry stays in the list, marked void, and leaves every total.'
    : 'The entry is added to the totals of its day.';
  return {
    revision: held?.version,
    preview: { effect, entry: { category, date, value, reference }, intent },
    // The single write of the plan. Everything before it only reads and checks, so building a plan
    // for the preview changes nothing in the ledger.
    apply() {
      town.ledger.set(id, row);
      return {};
    },
    audit: {
      action: `ledger.${intent}`,
      did: `${held ? 'voided' : 'recorded'} ${category.replaceAll('_', ' ')} of ${date}`,
      object: { id, name: reference, href: path`#/work/measurements?tab=support&scene=${scene}` },
      reason: text(fact.reason),
      scene,
    },
  };
};

export const routes = new Hono<Env>().post('/measurements/ledger', async (call) => {
  // Comes first, so that somebody without the right is turned away before any plan is made.
  administrator(call);
  return call.json(await twoSteps(call, (fact: Partial<LedgerWrite>) => planOf(call.var.town, fact)));
});
