/**
 * The door tally: a show's verified entries, with the anonymous admissions, exits and re-entries logged next to them.
 */
import { Hono } from 'hono';
import type { DoorTally, TallyCounts, TallyKind } from '../../../site/records/night-records.ts';
import { isInTonight } from '../../book/participation/ledger.ts';
import { isShowDay } from '../../operations/day/progress.ts';
import { changeProduction, type ShowAtWork, workOn } from '../../production/productions.ts';
import { read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { body, checkRevision, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOfEarlierNight } from '../../shows/show-night.ts';

/**
 * One reading for a group of people, without names. `at` decides whether it still belongs to the
 * show's current night.
 */
interface TallyEntry extends ShowRow {
  kind: TallyKind;
  count: number;
  note: string;
  by: string;
  at: string;
}

export const stores = () => ({ tallyEntries: new Map<string, TallyEntry>() });

/**
 * Also serves as the list of kinds that can be logged. `other` is missing because it is filled
 * from verified entries alone.
 */
const countedAs: Record<TallyKind, keyof TallyCounts> = {
  paid: 'paid',
  cash: 'cash',
  comp: 'comp',
  guest: 'guest',
  exit: 'exits',
  reentry: 'reentries',
};

/**
 * Entries from an earlier night of the show stay stored but no longer count. If the show is not
 * found, nothing is left out.
 */
const loggedOn = (town: Town, id: string): TallyEntry[] => {
  const show = town.shows.get(id);
  return rowsOn(town.tallyEntries, id).filter(({ at }) => !(show && isOfEarlierNight(show, at)));
};

export const tallyOf = (town: Town, show: string) => {
  const counts: TallyCounts = { paid: 0, cash: 0, comp: 0, guest: 0, other: 0, exits: 0, reentries: 0 };
  // The participation entries that belong to somebody on the guest list.
  const listed = new Set(rowsOn(town.guestEntries, show).map(({ entry }) => entry));
  for (const entry of town.participation.values()) {
    if (entry.show !== show || !isInTonight(town, entry)) continue;
    const kind = (['paid', 'cash', 'comp', 'guest'] as const).find((one) => one === entry.admission);
    // Being on the guest list outweighs the admission, so such a person is counted once, as a
    // guest. An admission outside the four kinds goes to `other`.
    counts[listed.has(entry.id) ? 'guest' : (kind ?? 'other')]++;
    // The people somebody brings are counted apart: a paid entry with 2 guests adds 1 to `paid`
    // and 2 to `other`.
    counts.other += entry.guests ?? 0;
  }
  for (const { kind, count } of loggedOn(town, show)) counts[countedAs[kind]] += count;
  const admissions = counts.paid + counts.cash + counts.comp + counts.guest + counts.other;
  // For example, 39 admissions, 5 exits and 3 re-entries leave 37 inside. The floor of zero covers
  // a night with more exits logged than admissions counted.
  return { counts, admissions, inside: Math.max(0, admissions - counts.exits + counts.reentries) };
};

/**
 * The view and the post route both ask this, so the form is offered on the same days that an entry
 * is accepted.
 */
const mayLog = ({ town, show }: ShowAtWork): boolean => isShowDay(town, show);

/**
 * Does not check the day itself; the route does that first. This lets sample entries be logged for
 * other days.
 */
export const logCount = (work: ShowAtWork, sent: Sent): TallyEntry => {
  const { town, account, show } = work;
  const kind = oneOf(Object.keys(countedAs) as TallyKind[], sent.kind, 'Choose the activity.');
  // `||` rather than `??`, so that zero is refused like an empty field.
  const count = read.count(sent.count) || refuse(400, 'Enter how many people.');
  const note = text(sent.note, 300) || refuse(400, 'Say how staff verified the count.');
  const { inside, counts } = tallyOf(town, show.id);
  // After 5 exits and 3 re-entries, 2 people are outside, and a re-entry of 3 is refused.
  const outside = counts.exits - counts.reentries;
  if (kind === 'exit' && count > inside) refuse(400, `That is more exits than people inside: the tally has ${inside}.`);
  if (kind === 'reentry' && count > outside)
    refuse(400, `That is more re-entries than people who left: the tally has ${outside}. Log their exit first.`);
  // No earlier row is passed, so each count becomes a new entry and a correction does not
  // overwrite an old one.
  return saveRow(town.tallyEntries, show.id, undefined, { kind, count, note, by: account.id, at: town.clock.stamp() });
};

/** Saves the capacity. The old value serves as the revision, so that other changes of the show cause no conflict. */
const setCapacity = ({ town, account, show, production, rights }: ShowAtWork, sent: Sent): void => {
  // The route also lets door staff in to log counts, so the right to edit is checked here.
  if (!rights.edit) refuse(403, 'Only the people who produce this show set its capacity.');
  // An empty field becomes 0, which stands for no confirmed capacity.
  const capacity = read.count(sent.capacity) ?? 0;
  checkRevision(sent.revision, production.capacity, 'Somebody else set the capacity first.');
  const label = capacity ? `set the capacity to ${capacity}` : 'removed the confirmed capacity';
  if (capacity !== production.capacity) changeProduction(town, show.id, account.id, label, { capacity });
};

const tallyView = (work: ShowAtWork): DoorTally => {
  const { town, show, production, rights } = work;
  const tally = tallyOf(town, show.id);
  // Zero becomes null, and `remaining` is then null as well. Otherwise a show without a capacity
  // would seem to be over it.
  const capacity = production.capacity || null;
  return {
    title: show.title,
    ...tally,
    capacity,
    remaining: capacity && capacity - tally.inside,
    recent: loggedOn(town, show.id)
      .slice(-30)
      .reverse()
      .map(({ at, kind, count, note }) => ({ at, kind, count, note })),
    record: mayLog(work),
    editCapacity: rights.edit,
    configRevision: production.capacity,
  };
};

export const routes = new Hono<Env>()
  .get('/workspace/staff/show/:id/door-tally', (call) => call.json(tallyView(workOn(call, 'doorReport'))))
  .post('/workspace/staff/show/:id/door-tally', async (call) => {
    const work = workOn(call, 'doorReport');
    const sent = await body(call);
    const { town, account } = work;
    if (oneOf(['record', 'capacity'], sent.action, 'Choose what to do.') === 'capacity') {
      await once(town, account, sent.requestId, () => setCapacity(work, sent));
      return call.json({ ok: true });
    }
    // The id is required here because a count that is sent twice would otherwise be added twice.
    const operation = text(sent.operationId, 100) || refuse(400, 'Reload the page and record this count again.');
    const log = () =>
      mayLog(work) ? logCount(work, sent) : refuse(409, 'Tally entry opens on show day for authorized door staff.');
    const { id } = await once(town, account, operation, log);
    return call.json({ id });
  });
