/** Which shows of one date look like one show, and what stands in the way of merging two. */
import { clockText } from '../../../site/kit/time/clock-display.ts';
import type { DuplicateShowPair, ShowIdentity } from '../../../site/records/duplicate-show-records.ts';
import { rowsOn, type ShowRow } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { bare, pairKey } from '../../staff/records/identities.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';

export type Desk = 'public' | 'production';

const startOf = ({ showTime, doorsTime, time }: ShowRecord): string => clockText(showTime || doorsTime || time);

export const identityOf = (show: ShowRecord): ShowIdentity => {
  const { id, title: name, date, venue, published } = show;
  const time = startOf(show);
  return { id, name, date, published, ...(venue && { venue }), ...(time && { time }) };
};

/** One venue alone says little: a room can hold a matinee and a night. */
const evidenceOf = (a: ShowRecord, b: ShowRecord) => {
  const same = (read: (show: ShowRecord) => string | undefined) => Boolean(read(a)) && read(a) === read(b);
  const bands = a.artistIds.filter((id) => b.artistIds.includes(id)).length;
  const name = same(({ title }) => bare(title));
  const link = same(({ url }) => url);
  const venue = same(({ venueId }) => venueId);
  const start = same(startOf);
  // The page shows venue and start next to each show, so they are only listed as a reason if there is no other.
  const evidence = [
    name && (a.title === b.title ? 'Same title' : 'Similar title'),
    link && 'Same ticket page',
    bands > 0 && `${bands} shared ${bands === 1 ? 'artist' : 'artists'}`,
  ].filter((text) => text !== false);
  return {
    isSuspect: name || link || (venue && (start || bands > 0)),
    evidence: evidence.length ? evidence : ['Same venue and start time'],
  };
};

/** The reason against a merge if both shows have figures of the same kind: only one of them would be kept. */
const countedTwice = (town: Town, ...shows: string[]): string => {
  const counted = {
    'reconciled ticket totals': town.sales,
    'a door report': town.doorReports,
    'a settlement': town.settlements,
    'a cash worksheet': town.worksheets,
    'a shared statement': town.partnerStatements,
  };
  const [what] =
    Object.entries(counted).find(([, store]) => shows.every((id) => rowsOn<ShowRow>(store, id).length)) ?? [];
  return what ? `Both shows have ${what}, and the two cannot be merged.` : '';
};

const otherDate = 'Only shows of the same date can be merged.';

/**
 * The reason why two shows cannot be merged at any desk. If only one is cancelled or their dates differ, records of the
 * merged show would change at once, and undoing the merge would not restore them.
 */
export const keptApart = (town: Town, a: ShowRecord, b: ShowRecord): string => {
  if (a.date !== b.date) return otherDate;
  const [off, ...others] = [a, b].filter(({ id }) => isOff(town, id));
  if (off && !others.length) {
    const name = a.title === b.title ? `The show with ID ${off.id}` : off.title;
    return `${name} is cancelled and the other show is not. Settle that first.`;
  }
  return countedTwice(town, a.id, b.id);
};

const blockOf = (town: Town, desk: Desk, a: ShowRecord, b: ShowRecord): string => {
  const both = (holds: (show: ShowRecord) => unknown) => holds(a) && holds(b);
  const apart = a.date ? keptApart(town, a, b) : otherDate;
  if (apart) return apart;
  if (desk === 'production' && both(({ published }) => published))
    return 'Both shows have a public listing. An administrator merges those in the Admin Desk.';
  return '';
};

export const pairOf = (town: Town, desk: Desk, a: ShowRecord, b: ShowRecord): DuplicateShowPair => {
  const blocked = blockOf(town, desk, a, b);
  return {
    a: identityOf(a),
    b: identityOf(b),
    evidence: evidenceOf(a, b).evidence,
    ...(blocked && { blocked }),
  };
};

/** Latest date first. In each pair the public show comes first. */
export const suspectedPairs = (town: Town, shows: ShowRecord[]): [ShowRecord, ShowRecord][] => {
  const byDate = new Map<string, ShowRecord[]>();
  return shows
    .filter(({ date }) => date)
    .sort((one, other) => other.date.localeCompare(one.date) || Number(other.published) - Number(one.published))
    .flatMap((b) => {
      const earlier = byDate.get(b.date) ?? [];
      byDate.set(b.date, [...earlier, b]);
      return earlier
        .filter((a) => evidenceOf(a, b).isSuspect && !town.distinctRecords.has(pairKey('event', a.id, b.id)))
        .map((a): [ShowRecord, ShowRecord] => [a, b]);
    });
};
