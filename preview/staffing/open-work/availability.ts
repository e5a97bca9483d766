/**
 * When members are free: their rules and blocked dates, the free hours that result, and the effect on offers of work.
 */
import { Hono } from 'hono';
import { clockText, minutesOf } from '../../../site/kit/time/clock-display.ts';
import { dayInZone, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { endInstant } from '../../../site/kit/time/show-clock.ts';
import { dayAfter, noonOf, validDay } from '../../../site/kit/time/show-days.ts';
import type {
  AvailabilityDay,
  AvailabilityEdit,
  AvailabilityRule,
  CrewAvailability,
} from '../../../site/records/open-work-records.ts';
import { body, checkRevision, type Env, member, oneOf, refuse, text, texts, zoneFrom } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isClockTime } from '../local-time.ts';
import type { StoredTerms } from '../shifts/stored-terms.ts';

/**
 * What is stored for an account. The dates and days of the record are left out because they are
 * worked out for each request from the rules and blocked dates.
 */
type Kept = Omit<CrewAvailability, 'from' | 'until' | 'days'>;

export const stores = () => ({
  /** By account. */
  availability: new Map<string, Kept>(),
});

/**
 * Gives an account without an entry a fresh default and stores nothing. Revision 0 therefore means
 * that nothing was ever saved, and the first save makes it 1.
 */
export const availabilityOf = (town: Town, account: string): Kept =>
  town.availability.get(account) ?? {
    timeZone: '',
    sharing: 'private',
    travelMinutes: null,
    interests: [],
    rules: [],
    legacy: [],
    history: [],
    revision: 0,
  };

/**
 * Fields missing from the changes keep their earlier values. The revision and history are spread
 * last, so that the changes can never replace them: each save raises the revision by exactly one
 * and adds one entry to the history.
 */
export const saveAvailability = (town: Town, account: string, changes: Partial<Kept>): void => {
  const before = availabilityOf(town, account);
  const revision = before.revision + 1;
  const history = [...before.history, { revision, at: town.clock.stamp() }];
  town.availability.set(account, { ...before, ...changes, revision, history });
};

/** Blocks a whole day, or frees it again: the offers inbox does both. */
export const blockDate = (town: Town, account: string, date: string, blocked = true): void => {
  if (!validDay(date)) refuse(400, 'Choose a date.');
  const { legacy, timeZone, rules } = availabilityOf(town, account);
  // Taking out the date first means that blocking a day twice leaves one entry, and freeing a day
  // that was not blocked does no harm.
  const others = legacy.filter((block) => block.date !== date);
  // Comparing the first date is enough, since ruleFrom gives an exception the same first and last
  // date.
  const isOverride = ({ kind, from, state }: AvailabilityRule) =>
    kind === 'exception' && from === date && state === 'available';
  const block = { date, timeZone: timeZone || sceneZone };
  // Remove an older "available" exception for this day: it would take precedence over the block.
  if (blocked)
    saveAvailability(town, account, {
      legacy: [...others, block].sort((one, other) => one.date.localeCompare(other.date)),
      rules: rules.filter((rule) => !isOverride(rule)),
    });
  else saveAvailability(town, account, { legacy: others });
};

/* ---- The days ---- */

const dayLong = 1440;
/**
 * Wraps at midnight, so minute 1440 reads 00:00 and minute 1560 reads 02:00. Whoever shows the
 * result must tell the next day apart separately.
 */
const timeOf = (minute: number): string =>
  [Math.floor(minute / 60) % 24, minute % 60].map((part) => String(part).padStart(2, '0')).join(':');

/**
 * Minutes are counted from midnight of the day on which the entry begins, and may pass 1440: 22:00
 * to 02:00 is 1320 to 1560.
 */
interface Stretch {
  from: number;
  to: number;
  state: AvailabilityRule['state'];
}

/**
 * The free and blocked hours of a day. Later layers replace earlier ones: weekdays, ranges, blocked dates, exceptions.
 */
const stretchesOn = ({ rules, legacy }: Kept, date: string): Stretch[] => {
  // Turns the rules of one kind that cover the date into stretches. Both end dates are included.
  // An end at or before the start falls on the next day, and a rule without times fills the whole
  // day.
  const ofKind = (wanted: AvailabilityRule['kind']): Stretch[] =>
    rules
      .filter(({ kind, from, until }) => kind === wanted && from <= date && date <= until)
      .filter(({ weekdays }) => wanted !== 'recurring' || weekdays.includes(noonOf(date).getUTCDay()))
      .map(({ start, end, state }) =>
        start
          ? { from: minutesOf(start), to: minutesOf(end) + (end <= start ? dayLong : 0), state }
          : { from: 0, to: dayLong, state },
      );
  const blocks = legacy.flatMap((block): Stretch[] =>
    block.date === date ? [{ from: 0, to: dayLong, state: 'unavailable' }] : [],
  );
  // The order decides who wins, because the search below takes the last layer that fits. Rules of
  // the same kind keep their saved order, so the later one wins.
  const layers = [...ofKind('recurring'), ...ofKind('range'), ...blocks, ...ofKind('exception')];
  // Between two neighbouring edges no layer begins or ends, so one state holds for the whole
  // piece. Layers 1320 to 1560 and 0 to 1440 give the edges 0, 1320, 1440 and 1560.
  const edges = [...new Set(layers.flatMap(({ from, to }) => [from, to]))].sort((one, other) => one - other);
  const stretches: Stretch[] = [];
  for (const [at, to] of edges.slice(1).entries()) {
    // The entries come from the list without its first edge, so the index points at the edge just
    // before the piece's end.
    const from = edges[at] as number;
    // An entry for the whole day also covers the hours after midnight that an earlier entry runs into.
    const top = layers.findLast((layer) => layer.from <= from && (to <= layer.to || layer.to - layer.from === dayLong));
    // With an available exception for the whole day over a block from 22:00 to 02:00, the
    // exception also tops the piece from 1440 to 1560. That piece lies beyond its end and is
    // dropped, which leaves 0 to 1440 available.
    const isOver = top && to > top.to;
    const last = stretches.at(-1);
    if (!top || isOver) continue;
    // Joins neighbouring pieces of the same state, so that an edge of a covered layer does not
    // split a period.
    if (last?.to === from && last.state === top.state) last.to = to;
    else stretches.push({ from, to, state: top.state });
  }
  return stretches;
};

const dayOf = (kept: Kept, date: string): AvailabilityDay => {
  const stretches = stretchesOn(kept, date);
  // A day with any unavailable stretch is summed up by the first of them, even if an available one
  // comes earlier. Without stretches the state is not_specified.
  const main = stretches.find(({ state }) => state === 'unavailable') ?? stretches[0];
  const partial = Boolean(main && (main.from > 0 || main.to < dayLong));
  return {
    date,
    partial,
    state: main?.state ?? 'not_specified',
    label: main && partial ? `${timeOf(main.from)} – ${timeOf(main.to)}` : '',
    periods: stretches.map(({ from, to, state }) => ({
      start: timeOf(from),
      end: timeOf(to),
      state,
      endDay: to >= dayLong ? dayAfter(date) : date,
    })),
  };
};

/** The reasons why somebody is not available. For a private calendar these do not even include the hours. */
export const unavailableFor = (
  town: Town,
  account: string,
  work: Pick<StoredTerms, 'startsAt' | 'endsAt'>,
): string[] => {
  const kept = town.availability.get(account);
  if (!kept) return [];
  const zone = kept.timeZone || kept.legacy[0]?.timeZone || sceneZone;
  const startsAt = Date.parse(work.startsAt);
  const endsAt = Date.parse(work.endsAt);
  // Carries minutes past midnight over to the next date: minute 1560 becomes 02:00 a day later. If
  // no instant is found, NaN makes the comparisons below false and the stretch gives no reason.
  const instant = (date: string, minute: number) =>
    endInstant(dayAfter(date, Math.floor(minute / dayLong)), timeOf(minute), zone) ?? Number.NaN;
  // The day before counts because its stretches may run past midnight into the work, and the day
  // after because the work itself may. Touching is no overlap: hours that end just as the work
  // starts do not block it.
  const reasons = [-1, 0, 1].flatMap((days) => {
    const date = dayAfter(dayInZone(startsAt, zone), days);
    return stretchesOn(kept, date)
      .filter(
        ({ from, to, state }) =>
          state === 'unavailable' && instant(date, from) < endsAt && instant(date, to) > startsAt,
      )
      .map(({ from, to }) => {
        const hours = to - from === dayLong ? 'all day' : clockText(`${timeOf(from)} – ${timeOf(to)}`);
        return kept.sharing === 'staff'
          ? `Marked unavailable on ${date}, ${hours}.`
          : 'Marked unavailable at this time.';
      });
  });
  // In a private calendar several stretches give the same sentence, which is then told once.
  return [...new Set(reasons)];
};

/* ---- The page ---- */

const ruleFrom = (sent: Partial<AvailabilityRule> | null): AvailabilityRule => {
  const kind = oneOf(['exception', 'range', 'recurring'], sent?.kind, 'Choose the type of each rule.');
  const state = oneOf(['available', 'unavailable'], sent?.state, 'Choose available or unavailable for each rule.');
  const from = text(sent?.from);
  const until = kind === 'exception' ? from : text(sent?.until);
  if (!validDay(from) || !validDay(until) || until < from) refuse(400, 'Each rule needs its dates, in order.');
  const start = text(sent?.start);
  const end = text(sent?.end);
  if ((start || end) && !(isClockTime(start) && isClockTime(end)))
    refuse(400, 'Give a rule both of its times, or neither.');
  // Filtering the fixed list leaves the days sorted, without duplicates or values outside 0 to 6.
  // They are numbered as getUTCDay does, with 0 for Sunday.
  const weekdays = [0, 1, 2, 3, 4, 5, 6].filter((day) => Array.isArray(sent?.weekdays) && sent.weekdays.includes(day));
  if (kind === 'recurring' && !weekdays.length) refuse(400, 'A recurring rule needs at least one weekday.');
  const id = text(sent?.id, 80) || crypto.randomUUID();
  return { id, kind, state, from, until, start, end, weekdays, note: text(sent?.note, 500) };
};

/**
 * Missing values must return before the conversion, because Number(null) is 0 and would turn no
 * answer into a buffer of no minutes.
 */
const bufferFrom = (sent: unknown): number | null => {
  if (sent === null || sent === undefined || sent === '') return null;
  const minutes = Number(sent);
  return Number.isInteger(minutes) && minutes >= 0 && minutes <= dayLong
    ? minutes
    : refuse(400, 'The travel buffer is a whole number of minutes from 0 to 1440.');
};

export const routes = new Hono<Env>()
  .get('/workspace/availability', (call) => {
    const { town } = call.var;
    const kept = availabilityOf(town, member(call).id);
    const asked = call.req.query('from') ?? '';
    // Dates are compared as text. A start in the year 9999 falls back to today, so that the 27
    // days that follow cannot run past that year.
    const from = validDay(asked) && asked < '9999' ? asked : dayInZone(town.clock.now(), kept.timeZone || sceneZone);
    const days = Array.from({ length: 28 }, (_, at) => dayOf(kept, dayAfter(from, at)));
    return call.json({ ...kept, from, until: dayAfter(from, 27), days } satisfies CrewAvailability);
  })
  .put('/workspace/availability', async (call) => {
    const { town } = call.var;
    const { id } = member(call);
    const sent = await body<AvailabilityEdit>(call);
    // Nothing is awaited between this check and the save, so no other request can slip in and
    // change the revision meanwhile.
    checkRevision(sent.revision, availabilityOf(town, id).revision, 'Your availability was changed in another window.');
    if (!Array.isArray(sent.rules) || sent.rules.length > 200) return refuse(400, 'Keep it to 200 rules.');
    // All values are checked while the argument is built, so one refused rule leaves the stored
    // calendar untouched. Blocked dates are not among the changes and therefore survive.
    saveAvailability(town, id, {
      timeZone: zoneFrom(sent.timeZone),
      sharing: oneOf(['private', 'staff'], sent.sharing, 'Choose who can see this calendar.'),
      travelMinutes: bufferFrom(sent.travelMinutes),
      interests: [...new Set(texts(sent.interests).map((interest) => text(interest, 80)))],
      rules: sent.rules.map(ruleFrom),
    });
    return call.json({ ok: true });
  });
