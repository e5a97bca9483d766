/** The gear room with its inventory, and the equipment of one show. Both list reservations. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { factColumns, factLine } from '../../kit/parts/fact-columns.ts';
import { headForm } from '../../kit/parts/head-form.ts';
import { showFinder } from '../../kit/parts/show-finder.ts';
import { facts, fieldGroup, foldList, shortFields, stamp } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DeskRecord } from '../../records/deal-records.ts';
import type { GearData, GearReservation, GearRoomView, ShowGearView } from '../../records/staff-home-records.ts';
import { stockOf, stockStatuses } from '../shared/gear-stock.ts';
import { buttonRow, recordFold } from '../shared/record-folds.ts';
import { recordAction, type StaffOpsKit } from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import './home.css';

/** An asset tag is never broken in two. */
const whole = (tag: string): Markup => html`<span class="gear-tag">${tag}</span>`;

/** A reservation's item ends with its tag: "Crew radio set · KX-RAD-01". */
const itemName = (item: string): Markup => factLine(...item.split(' · '));

/** Show and days, in rem. */
const reservationColumns = [12, 15];

const reservationFold = (record: GearReservation, { kit, show }: StaffPlace): Markup => {
  const { event_id, event, item, location, mine, canManage, data } = record;
  const to = kit.showPath(event_id, 'gear');
  const handles = mine || canManage;
  const span = `${dayLabel(data.pickDate)} to ${dayLabel(data.backDate)}`;
  return recordFold(
    record.id,
    [itemName(item)],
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
          handles && kit.form(to, '', 'Record pickup', recordAction(record, 'pickup')),
          canManage && kit.form(to, '', 'Cancel reservation', recordAction(record, 'cancel'), { kind: 'danger' }),
        ),
      data.status === 'out' &&
        handles &&
        kit.form(to, kit.area('note', 'Condition on return'), 'Record return', recordAction(record, 'return')),
    ],
    {
      line: show ? span : factColumns(reservationColumns, [event, span]),
      stamp: kit.badge(data.status),
    },
  );
};

const reservationsPanel = (reservations: readonly GearReservation[], place: StaffPlace): Markup =>
  place.kit.panel(
    'Reservations',
    foldList(
      reservations.map((record) => reservationFold(record, place)),
      { className: 'in-columns', empty: 'No reservations in this view.' },
    ),
  );

const reserveForm = ({ event, items, members }: ShowGearView, { kit, show }: StaffPlace): Markup =>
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

export const showGear: StaffTool<ShowGearView> = {
  draw: (view, place) => [
    place.kit.showTop('Show equipment', view.event.title),
    view.manage && headForm('Reserve equipment', reserveForm(view, place), { open: !view.reservations.length }),
    reservationsPanel(view.reservations, place),
  ],
  refusals: {
    'The return must be': 'backTime',
    'These dates have gone by': 'backDate',
    'is not free': 'itemId',
    'is marked': 'itemId',
    'Choose the pickup runner': 'owner',
  },
};

const itemFields = (kit: StaffOpsKit, data: Partial<GearData> = {}): Value => [
  fieldGroup('The item', [
    kit.input('name', 'Item name', data.name, 'text', true),
    kit.input('tag', 'Asset tag', data.tag, 'text', true),
    kit.input('location', 'Private pickup location', data.location),
    kit.input('category', 'Category', data.category),
    kit.input('model', 'Brand / model', data.model),
    kit.input('owner', 'Owner', data.owner),
    kit.input('amount', 'Quantity', data.amount ?? '', 'number'),
  ]),
  fieldGroup('Its condition', [
    kit.input('maintenance', 'Last maintenance', data.maintenance, 'date'),
    kit.area('condition', 'Condition notes', data.condition, 500),
    kit.area('notes', 'Gear notes', data.notes, 1200),
    kit.select('stockStatus', 'Inventory status', stockStatuses, stockOf(data)),
  ]),
];

/** Asset tag and category, in rem. */
const itemColumns = [12, 15];

const itemFold = (item: DeskRecord<GearData>, mayEdit: boolean, kit: StaffOpsKit): Markup => {
  const { data } = item;
  return recordFold(
    item.id,
    [data.name],
    [
      facts([
        ['Location', data.location],
        ['Owner', data.owner],
        ['Quantity', data.amount],
        ['Last maintenance', dayLabel(data.maintenance)],
        ['Condition', data.condition],
        ['Notes', data.notes],
      ]),
      mayEdit &&
        kit.sub('Edit this item', kit.form('/gear', itemFields(kit, data), 'Save item', recordAction(item, ''))),
    ],
    { line: factColumns(itemColumns, [whole(data.tag), data.category]), stamp: stamp(stockOf(data)) },
  );
};

export const gearRoom: StaffTool<GearRoomView> = {
  draw: ({ reservations, canView, mayEdit, items, shows }, place) => [
    place.kit.top('Gear room', 'Reservations, pickup and return.'),
    canView && mayEdit && headForm('Add equipment', place.kit.form('/gear', itemFields(place.kit), 'Add item')),
    reservationsPanel(reservations, place),
    shows.length > 0 &&
      place.kit.panel(
        'Reserve for a show',
        showFinder(
          shows.map(({ id, date, title }) => ({ href: place.kit.showLink(id, 'gear'), date, title })),
          { first: 3 },
        ),
      ),
    canView &&
      place.kit.panel(
        'Equipment inventory',
        foldList(
          items.map((item) => itemFold(item, mayEdit, place.kit)),
          { className: 'in-columns', empty: 'No equipment yet.' },
        ),
      ),
  ],
  refusals: { 'has this asset tag already': 'tag' },
};
