/** A show's vendor logistics: the booths, the needs of each vendor, and whether they have been informed. */

import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { consent, sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { factColumns } from '../../kit/parts/fact-columns.ts';
import {
  type ButtonOptions,
  cluster,
  emptyLine,
  facts,
  fold,
  foldList,
  hint,
  linkButton,
  moreMenu,
  section,
  split,
  wide,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { VendorBooking, VendorLogistics } from '../../records/vendor-records.ts';
import {
  bookingHref,
  bookingStamp,
  coordinatorStamp,
  hasSlot,
  logisticsHref,
  needsFields,
  setupFacts,
  showLine,
} from './vendor-markup.ts';
import './vendor-desk.css';

/**
 * A booth is taken when a vendor whose state still holds a slot has that exact name as `spot`.
 * Once the booking leaves those states, the booth is free again although `spot` may still be
 * filled. The result is undefined for a free booth.
 */
const holderOf = ({ vendors }: VendorLogistics, booth: string) =>
  vendors.find((one) => hasSlot(one) && one.setup.spot === booth);

/**
 * Draws the plan row by row. A taken booth links to its vendor's slot on the same page, while a
 * free one is plain text.
 */
const boothMap = (view: VendorLogistics): Markup => {
  const { rows, powered } = view.plan;
  const place = (booth: string) => {
    // An empty name is an aisle. It still needs an element, because otherwise the booths after it
    // would move one column to the left.
    if (!booth) return html`<span></span>`;
    const holder = holderOf(view, booth);
    // An editor sees "Free" on an open booth; other viewers see just the booth's name and its
    // power mark.
    const words = html`<b>${booth}</b> <span>${holder?.name ?? (view.edit && 'Free')}</span> ${powered.includes(booth) && html`<small>Power</small>`}`;
    return holder
      ? html`<a class="booth" href="${logisticsHref(view.show.id, holder.slot)}">${words}</a>`
      : html`<span class="booth">${words}</span>`;
  };
  // The 0 covers a plan without rows, where `Math.max` with no arguments would give -Infinity and
  // `Array.from` would fail.
  const places = Math.max(0, ...rows.map((row) => row.length));
  // A column gets the full booth width if at least one row has a booth there, and the narrow width
  // otherwise. For the rows A1, aisle, A2 and B1, aisle, B2 the widths are booth, narrow, booth.
  // Shorter rows count as having no booth at the missing places.
  const columns = Array.from({ length: places }, (_, at) =>
    rows.some((row) => row[at]) ? 'var(--booth)' : 'var(--s4)',
  );
  return rows.length
    ? html`<div class="booth-map sideways" style="--booths: ${columns.join(' ')}" role="group" aria-label="Booth map" tabindex="0">${rows.map((row) => html`<div>${row.map(place)}</div>`)}</div>`
    : emptyLine('No booth map yet. Without one, a booth is whatever you call it.');
};

const boothField = (view: VendorLogistics, { setup: { spot = '' } }: VendorBooking): Markup => {
  const { rows, powered } = view.plan;
  // Without a map there are no names to choose from, so the booth is typed freely.
  if (!rows.length) return kit.input('spot', 'Booth', spot);
  // The vendor's present booth is put in first, because the filter would drop it as held by the
  // vendor itself. It also stays selectable when the map no longer has it. The set removes doubles
  // and the last filter removes aisles and an unset spot. With A2 assigned, A1 open and A3 held by
  // another vendor, the choices are A2 and A1.
  const free = [...new Set([spot, ...rows.flat().filter((booth) => !holderOf(view, booth))])].filter(Boolean);
  return kit.select(
    'spot',
    'Booth',
    [['', 'No booth'], ...free.map((booth) => [booth, powered.includes(booth) ? `${booth} · power` : booth] as const)],
    spot,
  );
};

/** The widths of person, booth and arrival, in rem. */
const columns = [9, 6, 8];

/**
 * One vendor's card: the facts, then the buttons for the next actions, then the folded forms. Who
 * sees which form depends on `edit`, on the state and on how far the setup has come.
 */
const vendorFold = (view: VendorLogistics, vendor: VendorBooking): Markup => {
  const { slot, revision, name, state, setup, setupShared, arrivedAt, own, ownerName } = vendor;
  const { edit, show, directory } = view;
  // Each form of the card sends the slot as its id together with the booking's revision, and the
  // action name tells them apart.
  const form = (action: string, label: string, fields: Value = '', options?: ButtonOptions) =>
    kit.form(kit.showPath(show.id, 'vendor-logistics'), fields, label, { id: slot, revision, action }, options);
  const step = (key: string, title: string, body: Value) =>
    fold(title, body, { attributes: html`data-vendor-step="${key}" ${sentByButton}` });
  const isOn = hasSlot(vendor);
  const isConfirmed = state === 'confirmed';
  // The buttons follow the course of a booking, and failed conditions leave false in the list. The
  // setup card can be shared after both booth and arrival time are set, and acknowledged after it
  // was shared. A vendor without an account name cannot acknowledge it, so the viewer records it
  // instead. Logging the arrival does not depend on the acknowledgement, so both buttons can show
  // together.
  const next = [
    edit && state === 'accepted' && form('confirm', 'Confirm vendor'),
    edit &&
      isConfirmed &&
      !setupShared &&
      setup.spot &&
      setup.call &&
      form('share', ownerName ? 'Share setup card' : 'Mark setup card shared'),
    isConfirmed &&
      setupShared &&
      !setup.confirmed &&
      (own || !ownerName) &&
      form('acknowledge', own ? 'Acknowledge setup' : 'Record acknowledgement'),
    isConfirmed && vendor.canLogArrival && !arrivedAt && form('arrival', 'Log arrival'),
    edit && arrivedAt && form('undo-arrival', 'Undo arrival', '', { kind: undefined }),
  ];
  const times = [
    kit.input('call', 'Arrive at', setup.call, 'time'),
    kit.input('leave', 'Pack up by', setup.leave, 'time'),
    kit.area('instructions', 'Setup instructions', setup.instructions),
  ];
  // Directory ids are compared with the name in lower case, so "Corner Crafts" finds the entry
  // "corner crafts". Without an entry the note field starts empty.
  const note = directory.find(({ id }) => id === name.toLowerCase())?.note;
  // The requirements do not need `edit`, unlike the other steps. Cancelling is offered until the
  // arrival is logged; after that the arrival has to be undone first. The directory step needs no
  // slot, so it remains for bookings that have ended.
  const steps = [
    isOn && step('requirements', 'Requirements', form('requirements', 'Save requirements', needsFields(setup))),
    isOn &&
      edit &&
      step('setup', 'Booth & setup', [
        form('place', 'Assign booth', boothField(view, vendor)),
        form('assign', 'Save setup', times),
      ]),
    edit &&
      step(
        'directory',
        'Vendor directory',
        form('directory', 'Save to directory', kit.area('note', 'Note for other coordinators', note)),
      ),
    isOn &&
      edit &&
      !arrivedAt &&
      step(
        'cancel',
        'Cancel this slot',
        form('cancel', 'Cancel vendor slot', wide(consent('confirm', 'Free the booth and end this booking.')), {
          kind: 'danger',
        }),
      ),
  ];
  // The card starts open for the viewer's own booking, or when it is the single one on the show.
  // Editors get the stamp with the next action, others the plain state. `mount` finds the card by
  // its `data-vendor-id`.
  return fold(
    html`<h3>${name}</h3>`,
    [
      facts(setupFacts(vendor)),
      cluster([...next, linkButton(bookingHref(vendor), 'Agreement & packet', { kind: 'text' })]),
      foldList(steps, { className: 'line-folds' }),
    ],
    {
      open: own || view.vendors.length === 1,
      line: factColumns(columns, [
        ownerName || 'Outside K.X',
        setup.spot && `Booth ${setup.spot}`,
        setup.call && `Arrives ${clockText(setup.call)}`,
      ]),
      stamp: edit ? coordinatorStamp(vendor) : bookingStamp(vendor),
      attributes: html`data-vendor-id="${slot}" data-view-anchor="${slot}"`,
    },
  );
};

const tools = ({ show, plan, preset, members, directory }: VendorLogistics): Value => {
  // Adding a vendor creates a booking, so it sends revision 0. The layout and preset actions
  // change the plan and send the plan's revision.
  const form = (action: string, label: string, fields: Value = '') =>
    kit.form(kit.showPath(show.id, 'vendor-logistics'), fields, label, {
      action,
      revision: action === 'offer' ? 0 : plan.revision,
    });
  // An empty name or category is filtered out before joining, so no loose separator remains.
  const known = directory.map(({ id, name, category }) => [id, [name, category].filter(Boolean).join(' · ')] as const);
  const adding = [
    known.length > 0 && kit.select('known', 'From the directory', [['', 'Somebody new'], ...known]),
    kit.input('name', 'Vendor name'),
    kit.people('owner', 'Their account / optional', members),
    kit.input('expires', 'Answer by / optional', '', 'date'),
    kit.area('brief', 'Terms'),
    hint('With an account they get an offer to accept. Without one, add them once they have said yes.'),
  ];
  // The map is turned back into the text that the field asks for: a row A1, aisle, A2 appears as
  // "A1, , A2". The empty place between the commas has to survive editing, since it is the aisle.
  const layout = [
    kit.area(
      'rows',
      'Booths: one row per line, commas between; leave a name out for an aisle',
      plan.rows.map((row) => row.join(', ')).join('\n'),
    ),
    kit.input('powered', 'Booths with power', plan.powered.join(', ')),
    kit.select('applications', 'Applications from members', ['closed', 'open'], plan.open ? 'open' : 'closed'),
    kit.area('note', 'What applicants are told', plan.note),
  ];
  // A preset can be applied if there is one, and saved if the map has rows. The label tells
  // whether saving replaces an existing one.
  const presets = [
    preset && form('apply-preset', 'Apply venue preset'),
    plan.rows.length > 0 && form('save-preset', preset ? 'Replace venue preset' : 'Save venue preset'),
  ];
  // An undefined `preset` hides the preset fold altogether. A value such as null still shows it
  // once there is a map to save.
  return section(
    'Set up',
    foldList([
      fold('Add a vendor', form('offer', 'Add vendor', adding.map(wide))),
      fold('Booth map & applications', form('layout', 'Save booth map', layout.map(wide))),
      preset !== undefined && presets.some(Boolean) && fold(`Preset for ${show.venue}`, presets),
    ]),
  );
};

export const vendorDeskUI: StaffTool<VendorLogistics> = {
  draw(view) {
    const { show, edit, waiting, shows = [] } = view;
    // The present show is left out, and the menu is cut off after twelve entries.
    const others = shows.filter(({ id }) => id !== show.id).slice(0, 12);
    // Vendors holding a slot come first. `toSorted` is stable and returns a copy, so the given
    // order is kept within both groups and `view.vendors` stays as it was.
    const vendors = view.vendors.toSorted((one, other) => Number(hasSlot(other)) - Number(hasSlot(one)));
    // An editor sees the map section even when it is empty, with its line about the missing map.
    // Others see it once there are rows.
    const main = [
      (edit || view.plan.rows.length > 0) && section('Booth map', boothMap(view)),
      section(
        'Vendors',
        foldList(
          vendors.map((vendor) => vendorFold(view, vendor)),
          { empty: 'No vendors on this show yet.', columns: true },
        ),
      ),
    ];
    return [
      kit.showTop('Vendor logistics', html`${show.title} · ${showLine(show)}`, [
        others.length > 0 &&
          moreMenu(
            'Other shows',
            others.map(({ id, title }) => html`<a href="${logisticsHref(id)}">${title}</a>`),
          ),
        edit
          ? linkButton(path`#/work/staff/vendors/${show.id}`, waiting ? `Applications (${waiting})` : 'Vendor Desk')
          : linkButton('#/work/vending', 'Vendor Work'),
      ]),
      edit ? split(main, tools(view)) : main,
    ];
  },

  // Runs on the drawn page and brings forward the card whose slot matches `record`. Without a
  // record, or without a matching card, nothing happens.
  mount(root, _, { record }) {
    // The value goes into a quoted selector, so it is escaped to keep a quotation mark or
    // backslash from breaking the query.
    const card = record && root.querySelector(`[data-vendor-id="${CSS.escape(record)}"]`);
    if (card instanceof HTMLDetailsElement) card.open = true;
    // If the focus is already inside the card, scrolling is skipped so that the page does not move
    // under somebody who is typing. Otherwise it waits for the next frame, after the card was
    // opened, and 'nearest' scrolls no further than needed.
    if (card && !card.contains(document.activeElement))
      requestAnimationFrame(() => card.scrollIntoView({ block: 'nearest' }));
  },
};
