/** A member's verified attendance, beside what they only say themselves, and corrections of it. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { AttendanceItem, MemberRecord } from '../../../site/records/member-desk-records.ts';
import { attendanceLimit } from '../../../site/staff/shared/member-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { attendanceOf, checkIn } from '../../book/attendance.ts';
import { grantEarned } from '../../book/stickers.ts';
import { checkRevision, keyOf, ownedBy, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOpen, soonestFirst } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { itemsFrom, type Planner, tellMember } from './plans.ts';
import { matches, numberFor, pageOfList } from './standing.ts';

const itemMaker = (town: Town, { id }: Account) => {
  const entries = new Map(attendanceOf(town, id).map(({ show, at }) => [show, at]));
  const today = town.clock.day();
  return (show: ShowRecord): AttendanceItem => ({
    id: show.id,
    title: show.title,
    date: show.date,
    timeZone: show.timeZone || sceneZone,
    checked: entries.has(show.id),
    canAdd: isOpen(show) && show.date <= today && show.status !== 'cancelled',
    version: entries.has(show.id) ? numberFor(entries.get(show.id)) : 0,
  });
};

export const participationOf = (town: Town, account: Account, query: Record<string, string>): Partial<MemberRecord> => {
  const { q = '', month = '' } = query;
  const checked = query.checked === 'checked' || query.checked === 'unchecked' ? query.checked : 'all';
  const order = query.order === 'oldest' ? 'oldest' : 'newest';
  const itemOf = itemMaker(town, account);
  const found = [...town.shows.values()]
    .filter((show) => (isOpen(show) && !show.teaser) || itemOf(show).checked)
    .filter((show) => show.date.startsWith(month) && matches(q, show.title, show.venue))
    .map(itemOf)
    .filter((item) => checked === 'all' || item.checked === (checked === 'checked'))
    .sort(soonestFirst);
  if (order === 'newest') found.reverse();
  return {
    attendance: { filters: { q, checked, month, order }, total: found.length, ...pageOfList(found, query.page, 20) },
    // The journal is private: what members write there is nobody's evidence.
    selfReported: [],
    otherEvidence: ownedBy(town.contributions, account.id).map(({ contribution }) => ({
      type: contribution,
      state: 'verified',
      show: '',
    })),
  };
};

export const planAttendance: Planner<'attendance'> = (changing, sent) => {
  const { town, actor, account } = changing;
  if (actor === account) refuse(403, 'Somebody else has to correct your own attendance.');
  const items = itemsFrom(sent.items, ({ eventId }) => eventId, 'Change at least one show.');
  if (items.length > attendanceLimit) refuse(400, `Change up to ${attendanceLimit} shows at a time.`);
  const itemOf = itemMaker(town, account);
  const shows = items.map(({ eventId, active, expectedVersion }) => {
    const item = itemOf(town.shows.get(eventId) ?? refuse(400, 'One of these shows is not listed any more.'));
    const changed = `The entry for ${item.title} changed meanwhile. Find that show and check it.`;
    checkRevision(expectedVersion, item.version, changed);
    if (item.checked === active) refuse(409, changed);
    if (!item.checked && !item.canAdd) refuse(400, `${item.title} is still to come or was cancelled.`);
    return item;
  });
  const words = (checked: boolean) => (checked ? 'Verified' : 'Not verified');
  return {
    effect: 'Verified entries earn their stickers. Removing an entry keeps the sticker and marks its credit as withdrawn.',
    changes: shows.map(({ title, date, checked }) => ({
      field: `${title} · ${date}`,
      before: words(checked),
      after: words(!checked),
    })),
    did: 'corrected the attendance of',
    apply() {
      for (const { id, checked } of shows) {
        if (checked) town.attendance.delete(keyOf(account.id, id));
        else checkIn(town, account.id, id, town.clock.stamp());
      }
      grantEarned(town, account.id);
      tellMember(changing, 'K.X corrected your verified attendance.', '#/journal');
    },
  };
};
