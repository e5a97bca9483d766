/** A member's verified attendance and its corrections, beside the visits that they only reported themselves. */
import { path } from '../../../site/kit/answers.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { sceneDayOf, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { AttendanceItem, MemberRecord } from '../../../site/records/member-desk-records.ts';
import { attendanceLimit } from '../../../site/staff/shared/member-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { attendanceVersion, type Evidence, entriesOf, setAttendance } from '../../book/participation/ledger.ts';
import { checkRevision, keyOf, ownedBy, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOpen, soonestFirst } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { matches, pageAt } from '../paging.ts';
import { type Changing, itemsFrom, type Planner, tellMember } from './plans.ts';

/**
 * Takes the day once, so all items of one answer are judged by the same date. `canAdd` needs a
 * show that is open, not cancelled and dated today or earlier; `version` is what a correction must
 * send back.
 */
const itemMaker = (town: Town, { id }: Account) => {
  const today = town.clock.day();
  return (show: ShowRecord): AttendanceItem => ({
    id: show.id,
    title: show.title,
    date: show.date,
    timeZone: show.timeZone || sceneZone,
    checked: town.attendance.has(keyOf(id, show.id)),
    canAdd: isOpen(show) && show.date <= today && show.status !== 'cancelled',
    version: attendanceVersion(town, id, show.id),
  });
};

/** Participation other than verified entries, and the contributions that were verified at this desk. */
const otherRecordsOf = (town: Town, { id }: Account): Partial<MemberRecord> => {
  const ledger = ownedBy(town.participation, id)
    .filter(({ type }) => type !== 'verified_entry')
    .reverse();
  // The show's present title comes first, and the one kept with the record is used when the show
  // is gone.
  const titleOf = ({ show = '', title = '' }: Evidence) => town.shows.get(show)?.title ?? title;
  // A contribution whose key is also in the ledger is left out, or it would be listed twice.
  const verifiedHere = [...town.contributions].filter(
    ([key, { account }]) => account === id && !town.participation.has(key),
  );
  return {
    selfReported: ledger
      .filter(({ type }) => type === 'self_reported')
      .map((record) => ({
        show: titleOf(record) || 'Untitled show',
        date: town.shows.get(record.show ?? '')?.date ?? sceneDayOf(record.observedAt),
        state: record.status,
        detail: record.evidence,
      })),
    otherEvidence: [
      ...ledger
        .filter(({ type }) => type !== 'self_reported')
        .map((record) => ({ type: record.type, state: record.status, show: titleOf(record) })),
      ...verifiedHere.map(([, { contribution }]) => ({ type: contribution, state: 'accepted', show: '' })),
    ],
  };
};

export const participationOf = (town: Town, account: Account, query: Record<string, string>): Partial<MemberRecord> => {
  const { q = '', month = '' } = query;
  // Any other value counts as `all`, so an odd query widens the list and does not fail.
  const checked = query.checked === 'checked' || query.checked === 'unchecked' ? query.checked : 'all';
  const order = query.order === 'oldest' ? 'oldest' : 'newest';
  const itemOf = itemMaker(town, account);
  // Future shows cannot be ticked and would fill the first pages, so they are listed only in a search or a month.
  const until = q || month ? '9999' : town.clock.day(1);
  // Dates are compared as text, and `9999` sorts after any ordinary year. A show with a verified
  // entry passes the first filter even if it is not open, is a teaser or lies later, so that its
  // entry can still be found and removed.
  const found = [...town.shows.values()]
    .filter(
      (show) => (isOpen(show) && !show.teaser && show.date <= until) || town.attendance.has(keyOf(account.id, show.id)),
    )
    .filter((show) => show.date.startsWith(month) && matches(q, show.title, show.venue))
    .map(itemOf)
    .filter((item) => checked === 'all' || item.checked === (checked === 'checked'))
    .sort(soonestFirst);
  if (order === 'newest') found.reverse();
  // `total` counts everything the filters let through, before the page is cut out.
  return {
    attendance: { filters: { q, checked, month, order }, total: found.length, ...pageAt(query.page, found, 20) },
    ...otherRecordsOf(town, account),
  };
};

/**
 * Also the mark by which `tellOfCorrection` finds an unread notice, so every text it sends has to
 * begin with these words.
 */
const corrected = 'K.X corrected your verified attendance';

/**
 * The notice links to the corrected record, which gives the reason; a notice about several shows links to all records.
 */
const tellOfCorrection = (changing: Changing, shows: readonly AttendanceItem[]): void => {
  const { town, account } = changing;
  // A notice that was seen or dismissed is not reused, because the member would miss the new
  // correction.
  const unread = ownedBy(town.notices, account.id).find(
    ({ text, seen, dismissed }) => text.startsWith(corrected) && !seen && !dismissed,
  );
  const [only, ...others] = shows;
  // Only a single show has a record to link to. The last entry is the one just written, so this
  // must run after `setAttendance`. `checked` is the state before the correction, which is why
  // true reads as `no longer counts`.
  const record = only && !others.length && entriesOf(town, account.id, only.id).at(-1);
  // The older console corrects one show at a time, and one notice covers all of them.
  if (unread) Object.assign(unread, { text: `${corrected}.`, href: '#/participation' });
  else if (record)
    tellMember(
      changing,
      `${corrected}: ${only.title} ${only.checked ? 'no longer counts' : 'counts now'}.`,
      path`#/participation/${record.id}`,
    );
  else tellMember(changing, `${corrected}.`, '#/participation');
};

export const planAttendance: Planner<'attendance'> = (changing, sent) => {
  const { town, actor, account, reason } = changing;
  if (actor === account) refuse(403, 'Somebody else has to correct your own attendance.');
  const items = itemsFrom(sent.items, ({ eventId }) => eventId, 'Change at least one show.');
  if (items.length > attendanceLimit) refuse(400, `Change up to ${attendanceLimit} shows at a time.`);
  const itemOf = itemMaker(town, account);
  // Every show is checked before anything is written, so one bad item refuses the whole set. The
  // version comes first; an entry already in the wanted state gets the same 409. `canAdd` matters
  // only for adding, so an entry for a cancelled show can still be removed.
  const shows = items.map(({ eventId, active, expectedVersion }) => {
    const item = itemOf(town.shows.get(eventId) ?? refuse(400, 'One of these shows is no longer listed.'));
    const changed = `The entry for ${item.title} changed since you opened it. Find that show and check it.`;
    checkRevision(expectedVersion, item.version, changed);
    if (item.checked === active) refuse(409, changed);
    if (!item.checked && !item.canAdd) refuse(400, `${item.title} is still to come or was cancelled.`);
    return item;
  });
  // A correction always flips the entry, so the text after it is simply that of `!checked`.
  const words = (checked: boolean) => (checked ? 'Verified' : 'Not verified');
  return {
    effect:
      'Verified entries earn their stickers. Removing an entry keeps the sticker and marks its credit as withdrawn. The member reads the reason.',
    changes: shows.map(({ title, date, checked }) => ({
      field: `${title} · ${dayLabel(date)}`,
      before: words(checked),
      after: words(!checked),
    })),
    did: 'corrected the attendance of',
    // All entries are written before the member is told, since the notice looks up the record it
    // links to.
    apply() {
      for (const { id, checked } of shows)
        setAttendance(town, { account: account.id, show: id, active: !checked, by: actor.id, reason });
      tellOfCorrection(changing, shows);
    },
  };
};
