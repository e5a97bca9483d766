/** Saved views. A view holds filters only: whoever opens it sees the records of their own scope. */

import { path } from '../../../site/kit/answers.ts';
import { nightInZone } from '../../../site/kit/time/scene-clock.ts';
import { capitalised } from '../../../site/kit/words.ts';
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import type { SavedView, SavedViews, ViewRow } from '../../../site/records/flow-records.ts';
import { filtersOfType, keysOf, viewColumns } from '../../../site/specialist/shared/flow-words.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../../account/people.ts';
import { personOf } from '../../crew/crew-members.ts';
import { productionOf, showsWith } from '../../production/productions.ts';
import { isOpenWork } from '../../production/tasks/tasks.ts';
import { visibleTasks } from '../../production/tasks/views.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text, texts } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { matches } from '../../staff/paging.ts';
import { isLive, isOff, shiftHref, staffsShow, titleOfShow } from '../../staffing/shifts/shifts.ts';
import { pendingDecisions } from './decisions.ts';
import { wholeNumber } from './flow-fields.ts';
import { listingStatus } from './month.ts';

/** `account` is the owner. The built-in views have none. */
type KeptView = Omit<SavedView, 'own'> & { account?: string };

/**
 * Builds one entry of the map that `stores` fills. `more` is spread last, so it overrides the
 * defaults above it. No `account` is set, and `writeView` compares the owner with the caller, so
 * nobody can edit or delete a built-in view.
 */
const houseView = (
  id: string,
  title: string,
  type: SavedView['type'],
  more: Partial<KeptView> = {},
): [string, KeptView] => [
  id,
  {
    id,
    title,
    type,
    shared: true,
    query: '',
    days: 0,
    sort: 'date',
    group: '',
    filter: '',
    columns: keysOf(viewColumns),
    revision: 1,
    ...more,
  },
];

/**
 * A function, so each call gets a map of its own. The order of the entries counts: `viewsFor`
 * keeps it, and `savedViews` opens the first one when the chosen view is not found.
 */
export const stores = () => ({
  flowViews: new Map<string, KeptView>([
    houseView('coming-shows', 'Shows of the next 90 days', 'shows', { days: 90 }),
    houseView('open-work', 'Open assignments by show', 'work', { group: 'show', columns: ['date', 'owner', 'status'] }),
    houseView('waiting', 'Waiting for a decision', 'decisions'),
    houseView('coverage', 'Coverage of the next two weeks', 'coverage', { days: 14, group: 'status' }),
  ]),
});

/**
 * Gives an empty string for a missing or unknown person. `rowsOf` sorts such rows last when it
 * sorts by owner.
 */
const nameOf = (town: Town, id?: string): string => personOf(town, id)?.name ?? '';

/** A view's `filter` is compared with the `kind` of each row. */
const sources: Record<SavedView['type'], (town: Town, account: Account) => (ViewRow & { kind?: string })[]> = {
  // These rows carry no `kind`, so a view of shows with a filter would list nothing. The `show`
  // column holds the venue, as the title is already the show's own.
  shows: (town, account) =>
    showsWith(town, account, 'manage')
      .filter(({ id }) => !isOff(town, id))
      .map((show) => ({
        href: path`#/work/show/${show.id}`,
        title: show.title,
        show: show.venue ?? '',
        date: show.date,
        owner: nameOf(town, productionOf(town, show.id).lead),
        status: listingStatus(town, show),
      })),
  work: (town, account) =>
    visibleTasks(town, account)
      .filter(({ task }) => isOpenWork(task))
      .map(({ task: { id, title, show, due, assignee, status } }) => ({
        href: assignmentPath(id),
        title,
        show: titleOfShow(town, show),
        date: due,
        owner: nameOf(town, assignee),
        status: capitalised(status),
      })),
  // Every row has the same status, so sorting by status leaves these rows in the order
  // `pendingDecisions` gave.
  decisions: (town, account) =>
    pendingDecisions(town, account).map(({ href, title, show, when: date, owner, kind }) => ({
      href,
      title,
      show,
      date,
      owner,
      kind,
      status: 'Waiting',
    })),
  // A shift is listed when it is live or still needed and its show is on. The reader must hold the
  // shift or staff the show. `kind` is the role, so the filter of a coverage view picks one role.
  coverage: (town, account) =>
    [...town.shifts.values()]
      .filter((shift) => (isLive(shift) || shift.status === 'needed') && !isOff(town, shift.show))
      .filter((shift) => shift.account === account.id || staffsShow(town, account, shift.show))
      .map((shift) => ({
        href: shiftHref(shift),
        title: shift.title ?? crewRoleName(shift.terms.role),
        kind: shift.terms.role,
        show: titleOfShow(town, shift.show),
        date: shift.terms.date,
        owner: nameOf(town, shift.account),
        status: capitalised(shift.status),
      })),
};

/** The period of a view begins with the night that is on, but overdue work and decisions stay listed. */
const rowsOf = (town: Town, account: Account, { type, query, days, sort, filter }: KeptView): ViewRow[] => {
  // Dates are compared as strings, and '0' sorts before a date such as 2031-05-01, so it sets no
  // lower limit. An empty date sorts before '0', so undated rows drop out of any view with a
  // period.
  const from = type === 'shows' || type === 'coverage' ? nightInZone(town.clock.now()) : '0';
  const until = town.clock.day(days);
  // `kind` is needed for the filter only and is removed before the rows leave. In the sort, a row
  // with an empty value gives 1 against 0 for a filled one, so it goes last. Only rows that are
  // alike in this are compared by text.
  return sources[type](town, account)
    .filter(({ kind }) => !filter || kind === filter)
    .filter(({ date }) => !days || (date >= from && date <= until))
    .filter(({ title, show, owner, status }) => matches(query, title, show, owner, status))
    .map(({ kind, ...row }) => row)
    .sort((one, other) => Number(!one[sort]) - Number(!other[sort]) || one[sort].localeCompare(other[sort]));
};

const viewsFor = (town: Town, { id }: Account): KeptView[] =>
  [...town.flowViews.values()].filter(({ account, shared }) => shared || account === id);

const mayShare = (account: Account): boolean => holds(account, 'operations_lead');

/** If the chosen view was deleted or is no longer shared, the first one is opened instead. */
export const savedViews = (town: Town, account: Account, chosen = ''): SavedViews => {
  const all = viewsFor(town, account);
  // The owner's id is split off here, so the reader learns only whether the view is their own. The
  // cast relies on `viewsFor` finding at least one view, which the shared built-in ones provide.
  const { account: owner, ...view } = all.find(({ id }) => id === chosen) ?? (all[0] as KeptView);
  // The rows come from the reader's account, even for a view that someone else shared. `total` is
  // counted before the cut: 250 matches give 100 rows and a total of 250.
  const rows = rowsOf(town, account, view);
  return {
    view: { ...view, own: owner === account.id },
    views: all.map(({ id, title, shared }) => ({ id, title, shared })),
    rows: rows.slice(0, 100),
    total: rows.length,
    canShare: mayShare(account),
  };
};

export const writeView = (town: Town, account: Account, sent: Sent): { id: string } => {
  const before = town.flowViews.get(text(sent.id));
  // An id that is unknown, built-in or owned by someone else gets the same answer. Without an id,
  // the call creates a new view.
  if (sent.id && before?.account !== account.id) refuse(404, 'This saved view is not yours, or was removed.');
  if (before) checkRevision(sent.revision, before.revision, 'This view changed since you opened it.');
  // Deleting comes before the check on sharing, so an owner who may no longer share can still
  // remove a shared view. The answer names the view to open next.
  if (sent.action === 'delete') {
    town.flowViews.delete(before?.id ?? '');
    return { id: viewsFor(town, account)[0]?.id ?? '' };
  }
  if (sent.shared && !mayShare(account)) refuse(403, 'Only an operations lead shares a view with the crew.');
  // Settled before the record is built, because the filters allowed depend on the type.
  const type = oneOf(keysOf(sources), sent.type, 'Choose which records to show.');
  // The record is built afresh from what was sent, so a field left out is not carried over from
  // `before`. A new view gets revision 1, and an edit of revision 4 gives 5. Columns are picked
  // from the known keys, which fixes their order and drops unknown or repeated names.
  const view: KeptView = {
    id: before?.id ?? crypto.randomUUID(),
    account: account.id,
    revision: (before?.revision ?? 0) + 1,
    type,
    query: text(sent.query, 200),
    shared: sent.shared === true,
    title: text(sent.title, 60) || refuse(400, 'Name the view.'),
    days: wholeNumber(sent.days, 0, 366, 'Enter a number of days from 0 to 366.'),
    sort: oneOf(['title', 'date', 'owner', 'status'], sent.sort, 'Choose what to sort by.'),
    group: oneOf(['', 'show', 'owner', 'status'], sent.group, 'Choose what to group by.'),
    filter: oneOf(['', ...filtersOfType[type]], sent.filter, 'This record filter does not fit these records.'),
    columns: keysOf(viewColumns).filter((key) => texts(sent.columns).includes(key)),
  };
  // Setting a key that exists keeps its place in the map, so an edited view does not move in the
  // list.
  town.flowViews.set(view.id, view);
  return { id: view.id };
};
