/** The gear room with its inventory, and the equipment of one show. Both list reservations. */
import type { Markup, Value } from '../../kit/markup.ts';
import { cluster, dotted, facts, foldList, linkButton, panel, shortFields, stamp } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DeskRecord } from '../../records/deal-records.ts';
import type { GearData, GearReservation, GearRoomView, ShowGearView } from '../../records/staff-home-records.ts';
import { stockOf, stockStatuses } from '../shared/gear-stock.ts';
import { buttonRow, recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

/**
 * The status decides which forms appear. While the item is reserved, the runner or a manager can
 * record the pickup, and only a manager can cancel; while it is out, the same two can record the
 * return with a note on its condition. With any other status the fold holds facts alone. For
 * example, `mine` without `canManage` on a reserved item gives the pickup button and nothing else.
 */
const reservationFold = (record: GearReservation): Markup => {
  const { event_id, event, item, location, mine, canManage, data } = record;
  // The path comes from the record and not from the place, because the gear room has no show of
  // its own and lists reservations of several events.
  const to = kit.showPath(event_id, 'gear');
  const handles = mine || canManage;
  return recordFold(
    record.id,
    [item, event],
    [
      facts([
        ['Pickup', `${dayLabel(data.pickDate)} ${clockText(data.pickTime)}`],
        ['Return', `${dayLabel(data.backDate)} ${clockText(data.backTime)}`],
        ['Pickup location', location],
        ['Instructions', data.note],
        ['Return notes', data.returnNote],
      ]),
      data.status === 'reserved' &&
        buttonRow(
          handles && kit.form(to, '', 'Record pickup', kit.recordAction(record, 'pickup')),
          canManage && kit.form(to, '', 'Cancel reservation', kit.recordAction(record, 'cancel'), { kind: 'danger' }),
        ),
      data.status === 'out' &&
        handles &&
        kit.form(to, kit.area('note', 'Condition on return'), 'Record return', kit.recordAction(record, 'return')),
    ],
    { stamp: kit.badge(data.status) },
  );
};

const reservationsPanel = (reservations: readonly GearReservation[]): Markup =>
  panel('Reservations', foldList(reservations.map(reservationFold), { empty: 'No reservations in this view.' }));

/**
 * Lists the items of the view without checking whether they are free on the chosen dates; that is
 * left to the server, whose refusal `showGear` ties to a field. Both dates start as the event's
 * date, while the times start empty.
 */
const reserveForm = ({ event, items, members }: ShowGearView, { show }: StaffPlace): Markup =>
  kit.form(
    kit.showPath(show, 'gear'),
    [
      kit.select(
        'itemId',
        'Equipment',
        [['', 'Choose item'], ...items.map(({ id, data }) => [id, `${data.name} · ${data.tag}`] as const)],
        '',
        true,
      ),
      kit.people('owner', 'Pickup runner', members, '', true),
      shortFields([
        kit.input('pickDate', 'Pickup date', event.date, 'date', true),
        kit.input('pickTime', 'Pickup time', '', 'time', true),
        kit.input('backDate', 'Return date', event.date, 'date', true),
        kit.input('backTime', 'Return time', '', 'time', true),
      ]),
      kit.area('note', 'Pickup instructions'),
    ],
    'Reserve item',
    { action: 'reserve' },
  );

/**
 * The keys of `refusals` must be pieces of the server's wording, and the values must be field
 * names from `reserveForm`. If either is renamed alone, the message no longer finds its field.
 * Those who do not manage the show see the reservations without the form.
 */
export const showGear: StaffTool<ShowGearView> = {
  draw: (view, place) => [
    kit.showTop('Show equipment', view.event.title),
    reservationsPanel(view.reservations),
    view.manage && panel('Reserve equipment', reserveForm(view, place)),
  ],
  refusals: {
    'The return must be': 'backTime',
    'These dates have passed': 'backDate',
    'is not free': 'itemId',
    'is marked': 'itemId',
    'Choose the pickup runner': 'owner',
  },
};

/**
 * Serves both a stored item and a new one, for which `data` is an empty object. A quantity of 0 is
 * kept, and only null or undefined leaves the field empty. The status goes through `stockOf`, so
 * an older item with `active: false` and no stock status opens as "Retired" and not as a blank
 * choice.
 */
const itemFields = (data: Partial<GearData> = {}): Value => [
  kit.input('name', 'Item name', data.name, 'text', true),
  kit.input('tag', 'Asset tag', data.tag, 'text', true),
  kit.input('location', 'Private pickup location', data.location),
  kit.input('category', 'Category', data.category),
  kit.input('model', 'Brand / model', data.model),
  kit.input('owner', 'Owner', data.owner),
  kit.input('amount', 'Quantity', data.amount ?? '', 'number'),
  kit.input('maintenance', 'Last maintenance', data.maintenance, 'date'),
  kit.area('condition', 'Condition notes', data.condition, 500),
  kit.area('notes', 'Gear notes', data.notes, 1200),
  kit.select('stockStatus', 'Inventory status', stockStatuses, stockOf(data)),
];

/**
 * Shows the facts to anyone who is given the inventory, and adds the form only for editors. The
 * stamp and the form's status field both use `stockOf`, so they agree for older items too.
 */
const itemFold = (item: DeskRecord<GearData>, mayEdit: boolean): Markup => {
  const { data } = item;
  return recordFold(
    item.id,
    [data.name],
    [
      facts([
        ['Asset tag', data.tag],
        ['Category', data.category],
        ['Location', data.location],
        ['Owner', data.owner],
        ['Quantity', data.amount],
        ['Last maintenance', dayLabel(data.maintenance)],
        ['Condition', data.condition],
        ['Notes', data.notes],
      ]),
      mayEdit && kit.form('/gear', itemFields(data), 'Save item', kit.recordAction(item, '')),
    ],
    { stamp: stamp(stockOf(data)) },
  );
};

/**
 * `canView` covers the whole inventory, including the pickup locations, so `mayEdit` has no effect
 * without it. The fold for a new item has a fixed id in place of a record's. Its form and those of
 * the stored items post to the same path, and a refused asset tag leads to the `tag` field in
 * either.
 */
export const gearRoom: StaffTool<GearRoomView> = {
  draw: ({ reservations, canView, mayEdit, items, shows }) => [
    kit.top('Gear room', 'Reservations, pickup and return.'),
    reservationsPanel(reservations),
    canView &&
      panel(
        'Equipment inventory',
        foldList([
          items.map((item) => itemFold(item, mayEdit)),
          mayEdit && recordFold('new item', ['Add equipment'], kit.form('/gear', itemFields(), 'Add item')),
        ]),
      ),
    shows.length > 0 &&
      panel(
        'Reserve for a show',
        cluster(
          shows.map(({ id, date, title }) =>
            linkButton(kit.showLink(id, 'gear'), dotted(dayLabel(date), title), { small: true }),
          ),
        ),
      ),
  ],
  refusals: { 'has this asset tag already': 'tag' },
};
