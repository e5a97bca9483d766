/** The readiness page: the items that a show requires or should have, and who is responsible for each. */
import { path } from '../../../site/kit/answers.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { ReadinessItem } from '../../../site/records/desk-records.ts';
import type { ReadinessView } from '../../../site/records/preparation-records.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { readinessOf, withOwner } from '../../crew/readiness.ts';
import { readinessOwnerOf } from '../../crew/readiness-owners.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { noteActivity, type ShowAtWork, workOn } from '../../production/productions.ts';
import { checkRow, read, type Sent } from '../../server/desk-records.ts';
import { keyOf, refuse, text } from '../../server/http.ts';
import { canEditShow, runsShow } from '../../server/rights.ts';
import { isOpen } from '../../shows/listings.ts';
import { pickablePeople } from '../../specialist/flow/flow-fields.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { backupOf } from '../show-cycle/backup-lead.ts';
import { briefStates } from './briefs.ts';
import { reconfirmationsOn } from './reconfirm.ts';

/**
 * Suggestions only: these rows go out with `required: false`. A row with a falsy third entry is
 * dropped. With no briefs at all, `briefs.length` is 0 and the row disappears, which matters
 * because `every` on an empty list would report it as done.
 */
const optionalItems = ({ town, account, show }: ShowAtWork): ReadinessItem[] => {
  const tool = (tab: string) => path`#/staff-show/${show.id}/${tab}`;
  // Gives false instead of a link to an account that may not edit the show. The row is still
  // listed then, just without an `href`.
  const editor = (field: string) => canEditShow(town, account, show.id) && path`#/event-edit/${show.id}/${field}`;
  const briefs = briefStates(town, show);
  const calls = reconfirmationsOn(town, show.id);
  // biome-ignore format: a table
  const items: [key: string, label: string, applies: unknown, done: unknown, href: string | false][] = [
    ['public-venue', 'Name the date and venue on the listing', isOpen(show), show.venue, editor('date-venue')],
    ['public-lineup', 'Name the lineup on the listing', isOpen(show), show.artistIds.length || show.subtitle, editor('lineup')],
    ['briefs', 'Have the crew briefs acknowledged', briefs.length, briefs.every(({ brief, stale, waiting }) => brief && !stale && !waiting.length), tool('briefs')],
    ['reconfirm', 'Reconfirm the crew', calls.length, calls.every(({ status }) => status === 'confirmed' || status === 'arrived'), tool('reconfirm')],
    ['backup', 'Name a backup lead', true, backupOf(town, show.id), tool('backup-lead')],
  ];
  // Until here `done` holds raw values such as a venue name or a number of artists, so it is
  // turned into a boolean before it leaves.
  return items.flatMap(([key, label, applies, done, href]) =>
    applies
      ? withOwner(town, show.id, { key, label, done: Boolean(done), required: false, ...(href && { href }) })
      : [],
  );
};

/**
 * The page and `assignReadiness` both use this list, so an item can be assigned only while the
 * page would list it.
 */
const itemsOf = (work: ShowAtWork): ReadinessItem[] => [...readinessOf(work), ...optionalItems(work)];

/** Only those who produce the show can open what an item leads to. */
const possibleOwners = ({ town, show }: ShowAtWork) =>
  pickablePeople(town).filter(({ id }) => runsShow(town, town.accounts.get(id), show.id));

/**
 * Every refusal in here comes before the store is touched, so a refused request leaves the earlier
 * owner, deadline and revision as they were.
 */
export const assignReadiness = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show, rights } = work;
  if (!rights.assign) refuse(403, 'You cannot assign work on this show.');
  checkStillOn(town, show.id);
  const { key, label, done } =
    itemsOf(work).find((item) => item.key === sent.key) ?? refuse(400, 'Choose an item from the checklist.');
  // Read before the write, because its revision is what the sent one is checked against and also
  // the base of the next one.
  const before = readinessOwnerOf(town, show.id, key);
  const owner = text(sent.owner);
  const due = read.day(sent.due);
  checkRow(before, sent);
  if (done) refuse(409, 'This item is done already.');
  // An empty owner skips this check and is stored as it is, which leaves the item with nobody.
  if (owner && !possibleOwners(work).some(({ id }) => id === owner))
    refuse(400, 'Choose somebody who produces this show.');
  // The days are compared as text. An empty deadline is never greater, so it passes, and a show
  // without a date sets no limit.
  if (show.date && due > show.date) refuse(400, 'Choose a deadline on or before the day of the show.');
  // Replaces the whole row. The first assignment gets revision 1, and a row at revision 3 is
  // followed by 4.
  town.readinessOwners.set(keyOf(show.id, key), { show: show.id, owner, due, revision: (before?.revision ?? 0) + 1 });
  noteActivity(town, show.id, account.id, `Readiness item assigned: ${label}`);
  // Without a deadline the message simply ends after “is yours”.
  const news = `“${label}” is yours${due && `, due ${dayLabel(due)}`}`;
  tellPeople(work, [owner], news, path`#/staff-show/${show.id}/readiness/${key}`);
};

export const routes = toolRoutes('/show/:id/readiness', {
  // Opening the page takes the `manage` right, while assigning takes `assign`. Someone with only
  // the first sees the rows but gets no members to choose from.
  open: (call) => workOn(call, 'manage'),
  // An item that was never assigned reports revision 0, which is what its first assignment has to
  // send back. The empty owner stands before the spread so that an owner on the item replaces it.
  read: (work): ReadinessView => ({
    title: work.show.title,
    rows: itemsOf(work).map((item) => ({
      owner: '',
      ...item,
      revision: readinessOwnerOf(work.town, work.show.id, item.key)?.revision ?? 0,
    })),
    assign: work.rights.assign && !isOff(work.town, work.show.id),
    members: work.rights.assign ? possibleOwners(work) : [],
  }),
  write: assignReadiness,
});
