/** The gear room: the inventory, and what is reserved, picked up and brought back for a show. */
import { Hono } from 'hono';
import { stockOf, stockStatuses } from '../../../site/cities/shared/gear-stock.ts';
import { path } from '../../../site/kit/answers.ts';
import type { DeskRecord } from '../../../site/records/deal-records.ts';
import type {
  GearData,
  GearLoan,
  GearReservation,
  GearRoomView,
  ShowGearView,
} from '../../../site/records/staff-home-records.ts';
import type { Account } from '../../account/people.ts';
import { crewMember, producesForHouse } from '../../crew/workspace.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { producersOf, type ShowAtWork, workOn } from '../../production/productions.ts';
import {
  changeRow,
  checkRow,
  fieldsFrom,
  namedRow,
  read,
  type Sent,
  type ShowRow,
  saveRow,
} from '../../server/desk-records.ts';
import { type Env, oneOf, refuse } from '../../server/http.ts';
import { holds, runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { datedShow, showsAtWork } from '../../specialist/flow/flow-fields.ts';
import { isOff, titleOfShow } from '../../staffing/shifts/shifts.ts';
import { toolRoutes } from '../tool-routes.ts';
import { workerFrom, workersFor } from '../workers.ts';

type Item = DeskRecord<GearData>;

/**
 * The owner of a loan is the runner's account id, unlike the owner field of an item, which is a
 * line of free text.
 */
export interface Loan extends ShowRow, GearLoan {
  itemId: string;
  /** The member who picks the item up. */
  owner: string;
}

export const stores = () => ({ gearItems: new Map<string, Item>(), gearReservations: new Map<string, Loan>() });

const itemFields = {
  name: read.needed(read.line, 'Name the item.'),
  tag: read.needed(read.line, 'Give the item an asset tag.'),
  location: read.line,
  category: read.line,
  model: read.line,
  owner: read.line,
  amount: read.count,
  maintenance: read.day,
  condition: read.upTo(500),
  notes: read.upTo(1200),
  stockStatus: read.choice(stockStatuses, 'Choose an inventory status.'),
};

/**
 * Adds an item when no id is sent, and otherwise replaces the stored one with the next revision.
 * The tag must be unique without regard to capitals; the item itself is skipped in that search, so
 * it can keep its tag.
 */
export const saveItem = (town: Town, account: Account, sent: Sent): Item => {
  if (!holds(account, 'operations_lead')) refuse(403, 'The inventory is kept by the operations leads.');
  const before = sent.id
    ? (town.gearItems.get(String(sent.id)) ?? refuse(404, 'This item is no longer in the inventory.'))
    : undefined;
  checkRow(before, sent);
  const data = fieldsFrom(sent, itemFields, before?.data);
  const twin = [...town.gearItems.values()].find(
    (other) => other !== before && other.data.tag.toLowerCase() === data.tag.toLowerCase(),
  );
  if (twin) refuse(400, `${twin.data.name} has this asset tag already.`);
  const item = { id: before?.id ?? crypto.randomUUID(), revision: (before?.revision ?? 0) + 1, data };
  town.gearItems.set(item.id, item);
  return item;
};

const labelOf = (item?: Item): string => (item ? `${item.data.name} · ${item.data.tag}` : 'Unavailable item');
/**
 * An item in use can still be reserved, because it may be free at another time or exist more than
 * once.
 */
const isUsable = ({ data }: Item): boolean => ['Available', 'In Use'].includes(stockOf(data));
export const isOpenLoan = ({ status }: Loan): boolean => status === 'reserved' || status === 'out';

/**
 * Used for reserving and again at pickup, since the stock status can change in between.
 */
const usableItem = (town: Town, id: unknown): Item => {
  const item = town.gearItems.get(String(id)) ?? refuse(400, 'Choose an item.');
  return isUsable(item) ? item : refuse(400, `${item.data.name} is marked “${stockOf(item.data)}”.`);
};

/** The current loans of an item. One that is picked up counts even if its show was called off. */
const loansOf = (town: Town, { id }: Item): Loan[] =>
  [...town.gearReservations.values()].filter(
    ({ itemId, status, show }) => itemId === id && (status === 'out' || (status === 'reserved' && !isOff(town, show))),
  );

/**
 * Date and time are joined in this order so that comparing two texts compares two moments.
 */
const spanOf = (loan: Omit<GearLoan, 'status' | 'returnNote'>) =>
  [`${loan.pickDate} ${loan.pickTime}`, `${loan.backDate} ${loan.backTime}`] as const;

const tellOf = (work: ShowAtWork, people: string[], { itemId }: Loan, news: string): void =>
  tellPeople(
    work,
    people,
    `${labelOf(work.town.gearItems.get(itemId))} ${news}`,
    path`#/staff-show/${work.show.id}/gear`,
  );

const loanFields = {
  pickDate: read.needed(read.day, 'Enter the pickup date.'),
  pickTime: read.needed(read.time, 'Enter the pickup time.'),
  backDate: read.needed(read.day, 'Enter the return date.'),
  backTime: read.needed(read.time, 'Enter the return time.'),
  note: read.upTo(1600),
};

/**
 * Checks who asks, the show, the item, the runner and the times in turn, and saves nothing until
 * the item is free for the whole span.
 */
const reserve = (work: ShowAtWork, sent: Sent): Loan => {
  const { town, account, show, rights } = work;
  if (!rights.manage) refuse(403, 'Only the people who produce this show reserve its equipment.');
  if (!producesForHouse(town, account)) refuse(403, 'K.X equipment for a city pilot is reserved by Operations.');
  checkStillOn(town, show.id);
  const item = usableItem(town, sent.itemId);
  const owner = workerFrom(town, show.id, sent.owner, 'Choose the pickup runner.');
  const fields = fieldsFrom(sent, loanFields);
  const [from, until] = spanOf(fields);
  if (until <= from) refuse(400, 'The return must be after the pickup.');
  // A loan that began in the past is accepted as long as it ends today or later.
  if (fields.backDate < town.clock.day()) refuse(400, 'These dates have passed.');
  const spans = loansOf(town, item).map(spanOf);
  // The number of items away can only peak when one is picked up, so only those moments are checked.
  const moments = [from, ...spans.map(([start]) => start).filter((start) => start > from && start < until)];
  // The end is left out of a span, so an item can be picked up at the moment another comes back.
  // With an amount of 2, loans from 9 to 12 and 11 to 14, and a request from 10 to 13, the moments
  // are 10 and 11. At 10 one item is away, at 11 two are, and the request is refused.
  const awayAt = (moment: string) => spans.filter(([start, end]) => start <= moment && moment < end).length;
  // A missing amount counts as one item, while an amount of zero leaves none to reserve.
  if (moments.some((moment) => awayAt(moment) >= (item.data.amount ?? 1)))
    refuse(400, `${item.data.name} is not free for all of that time.`);
  const loan = saveRow(town.gearReservations, show.id, undefined, {
    ...fields,
    itemId: item.id,
    owner,
    status: 'reserved',
    returnNote: '',
  });
  tellOf(work, [owner], loan, 'is reserved for you to pick up');
  return loan;
};

/**
 * The status a loan must have for an action, and the one it gets. Cancelled and returned do not
 * occur as a start, so they are final.
 */
const moves = { pickup: ['reserved', 'out'], cancel: ['reserved', 'cancelled'], return: ['out', 'returned'] } as const;

export const writeLoan = (work: ShowAtWork, sent: Sent): Loan => {
  const { town, account, show, rights } = work;
  const action = oneOf(['reserve', 'pickup', 'cancel', 'return'], sent.action, 'Choose an action.');
  if (action === 'reserve') return reserve(work, sent);
  const loan = namedRow(town.gearReservations, show.id, sent) ?? refuse(400, 'Choose a reservation.');
  // Cancelling takes the right to manage the show. Pickup and return are also open to the runner
  // the loan names.
  if (!rights.manage && (action === 'cancel' || loan.owner !== account.id))
    refuse(403, 'This reservation is not yours to change.');
  const [from, status] = moves[action];
  // Also stops a second pickup or return of the same loan.
  if (loan.status !== from) refuse(409, `This reservation is ${loan.status}.`);
  if (action === 'pickup') {
    const item = usableItem(town, loan.itemId);
    // Counts the items that are really out, as one may be late and the planned spans in reserve do
    // not show that. This loan is still reserved here and is not counted. With an amount of 1 and
    // one late return, the pickup is refused.
    if (loansOf(town, item).filter((other) => other.status === 'out').length >= (item.data.amount ?? 1))
      refuse(400, `${item.data.name} has not come back yet. Record its return first.`);
  }
  // A note is stored for a return and cleared for the other moves, so the check of returnNote
  // below tells the producers about a return with a note and about nothing else.
  changeRow(loan, { status, returnNote: action === 'return' ? read.upTo(1600)(sent.note) : '' });
  if (action === 'cancel') tellOf(work, [loan.owner], loan, 'is no longer reserved');
  if (loan.returnNote) tellOf(work, producersOf(town, show.id), loan, 'came back with a note');
  return loan;
};

/** A member's own reservations and those of the shows they run, open ones first. */
const reservationsFor = (town: Town, account: Account): GearReservation[] =>
  [...town.gearReservations.values()]
    .sort(
      (one, other) =>
        Number(isOpenLoan(other)) - Number(isOpenLoan(one)) || spanOf(one)[0].localeCompare(spanOf(other)[0]),
    )
    .map(({ id, revision, show, itemId, owner, ...data }) => ({
      id,
      revision,
      data,
      event_id: show,
      event: titleOfShow(town, show),
      item: labelOf(town.gearItems.get(itemId)),
      location: town.gearItems.get(itemId)?.data.location ?? '',
      mine: owner === account.id,
      canManage: runsShow(town, account, show),
    }))
    .filter(({ mine, canManage }) => mine || canManage);

/**
 * The sort works on a copy of the values, so the map keeps its order.
 */
const inventory = (town: Town): Item[] =>
  [...town.gearItems.values()].sort((one, other) => one.data.name.localeCompare(other.data.name));

export const routes = new Hono<Env>()
  .route(
    '/',
    toolRoutes('/gear', {
      open: (call) => ({ town: call.var.town, account: crewMember(call) }),
      read({ town, account }): GearRoomView {
        // Members who do not produce for the house still get their own reservations, but an empty
        // inventory.
        const canView = producesForHouse(town, account);
        // A show without a date counts as coming.
        const isComing = ({ date }: { date: string }) => !date || date >= town.clock.day();
        return {
          canView,
          mayEdit: holds(account, 'operations_lead'),
          items: canView ? inventory(town) : [],
          reservations: reservationsFor(town, account),
          shows: showsAtWork(town, account, 'manage').filter(isComing).map(datedShow),
        };
      },
      write: ({ town, account }, sent) => saveItem(town, account, sent),
    }),
  )
  .route(
    '/',
    toolRoutes('/show/:id/gear', {
      open: (call) => workOn(call),
      read({ town, account, show, rights }): ShowGearView {
        // Matches the first two checks of reserve, so the items and runners are offered just to
        // someone who passes them.
        const manage = rights.manage && producesForHouse(town, account);
        return {
          event: { title: show.title, date: show.date },
          manage,
          reservations: reservationsFor(town, account).filter(({ event_id }) => event_id === show.id),
          items: manage ? inventory(town).filter(isUsable) : [],
          members: manage ? workersFor(town, show.id) : [],
        };
      },
      write: writeLoan,
    }),
  );
