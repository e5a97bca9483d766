/**
 * The sheet itself. On screen its facts are fields. In print they are the saved values, followed by the run of show.
 */
import { path } from '../../kit/answers.ts';
import { clockAfter, clockControl } from '../../kit/forms/clock-fields.ts';
import { area, checked, input, options } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { actionBar, button, errorLine, submitButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import type { GuidedView, ShowGuide } from '../../records/production-records.ts';
import { showAgeOptions } from '../../shows/shared/show-age.ts';
import { joined } from '../shared/run-of-show-rows.ts';
import { lineupPicker } from './sheet-lineup.ts';

/**
 * Any other mode gets the badge "Private".
 */
const listingNames: Record<string, string> = { listing: 'Public', teaser: 'Sneak Peek' };

/**
 * Lays out the paper and its form. The facts come from `groups`, which decides field by field what
 * can be edited; the error line and the buttons are added only for somebody who can edit. The
 * element for the printed run stays empty here and is filled by drawPrintedRun after the page is
 * drawn.
 */
export const showSheetDocument = (view: GuidedView, { canEdit }: { canEdit: boolean }): Markup => {
  const { event, project, guide } = view;
  const zone = event.timeZone || sceneZone;
  // A declined date can be requested again, while an approved one cannot. The button submits the
  // same form with the intent "request-date", which lets sheetForm send the request even if no
  // field was changed.
  const asksForDate =
    guide.privateDraft &&
    guide.dateRequestMode === 'phase-one' &&
    ['draft', 'declined'].includes(guide.dateApproval.status);
  const bar = actionBar(
    [
      submitButton('Save Show Sheet'),
      asksForDate && button('Request date approval', { submit: true, name: 'intent', value: 'request-date' }),
    ],
    { className: 'screen-only' },
  );
  return html`<article class="sheet-paper" data-show-sheet-print data-print-alone>
    <header class="sheet-masthead">
      <p class="sheet-mark">MORVANE NIGHTFOLD</p>
      <h2>Show Sheet</h2>
      <span class="sheet-badge screen-only">${listingNames[guide.homepageTicket.mode] ?? 'Private'}</span>
      <p class="sheet-copy print-only">${joined('Saved copy', event.id, `Revision ${project.revision}`, instantLabel(project.updated, { zone }), zone)}</p>
    </header>
    <form data-guide-form="show-sheet" data-key="show-sheet ${event.id}" data-unsaved-question="Leave this show and discard changes that have not saved yet?">
      ${groups(event.id, guide, canEdit)}
      ${canEdit && [errorLine('', { className: 'screen-only' }), bar]}
    </form>
    <div class="print-only" data-printed-run></div>
  </article>`;
};

/** If there is a control, the saved value is only printed. */
const fact = (label: string, saved: Value, control?: Markup | false, size = ''): Markup =>
  html`<div class="sheet-fact ${size}">
    ${control && html`<div class="screen-only">${control}</div>`}
    <dl class="${control && 'print-only'}"><dt>${label}</dt><dd>${saved || '—'}</dd></dl>
  </div>`;

/**
 * An entry of `body` may be false where a fact or link does not apply.
 */
const group = (key: string, legend: string, body: Value): Markup =>
  html`<fieldset data-sheet-section="${key}"><legend>${legend}</legend><div class="sheet-facts">${body}</div></fieldset>`;

/**
 * Chooses for each fact whether it gets a control. Three things decide: the right to edit, whether
 * date and venue are settled, and who manages the lineup. A fact without a control shows its saved
 * value on screen as well as in print, so a reader's sheet has no gaps.
 */
const groups = (id: string, guide: ShowGuide, canEdit: boolean): Markup => {
  const { sheetFacts: sheet, homepageTicket, bookingManaged } = guide;
  // A locked schedule counts as approved, whatever the status of the date approval says.
  const isApproved = sheet.scheduleLocked || guide.dateApproval.status === 'approved';
  // Date and venue stop being fields once approved, while the doors and start times stay fields
  // until the schedule is locked. With an approved date and an unlocked schedule, only the times
  // can still be typed.
  const movable = canEdit && !isApproved;
  // A date may be approved before its times are known.
  const hasTimes = canEdit && !sheet.scheduleLocked;
  const link = (desk: string, label: string) =>
    canEdit && html`<p class="sheet-link screen-only"><a href="${path`#/operations/${id}`}/${desk}">${label}</a></p>`;
  // The end time also gets a reference to the start, or to the doors if no start is saved: with
  // doors at 19:00 and no start, it is 19:00. The other two times get none.
  const time = (name: 'doorsTime' | 'startTime' | 'endTime', label: string, isField: boolean) =>
    fact(
      label,
      clockText(sheet[name]),
      isField &&
        html`<label>${label}${clockControl(name, sheet[name], false, name === 'endTime' ? clockAfter(sheet.startTime || sheet.doorsTime) : nothing)}</label>`,
    );
  const address = (name: 'url' | 'livestreamUrl', label: string) =>
    fact(label, '', input(name, label, sheet[name], 'url', html`maxlength="2048" placeholder="https://"`), 'half');

  // The link at the end takes the place of the date and venue fields once these are approved.
  // `link` gives false to somebody who cannot edit.
  const details = [
    fact(
      'Show name',
      sheet.title,
      canEdit && input('title', 'Show name', sheet.title, 'text', html`required maxlength="140"`),
      'whole sheet-title',
    ),
    fact('Date', dayLabel(sheet.date), movable && input('date', 'Date', sheet.date, 'date', html`required`), 'half'),
    fact('Venue', sheet.venue, movable && venuePicker(guide), 'half'),
    fact('Ages', sheet.age, canEdit && agesField(sheet.age)),
    time('doorsTime', 'Doors', hasTimes),
    time('startTime', 'Music start', hasTimes),
    isApproved && link('changes', 'Change date, time or venue'),
  ];
  // A lineup managed through booking is plain text here, with a link to the booking desk in place
  // of the picker. Without the picker the form sends no lineup, so a save leaves it alone.
  const bill = [
    fact('Lineup', sheet.lineup, canEdit && !bookingManaged && lineupPicker(sheet.lineup, guide.sheetBands), 'half'),
    fact(
      'Public description',
      sheet.description && html`<div class="sheet-prose">${richText(sheet.description)}</div>`,
      canEdit && area('description', 'Public description', sheet.description, html`rows="3" maxlength="8000"`),
      'half sheet-description',
    ),
    bookingManaged && link('booking', 'Manage lineup'),
  ];
  // The listing fields need both the right to edit and an eligible show. Otherwise only the ticket
  // link is shown, and only for a show in the "listing" mode. The end time is passed `true`, so
  // unlike doors and start it stays a field when the schedule is locked.
  const listing =
    canEdit && homepageTicket.eligible
      ? [
          address('url', 'Ticket link'),
          html`<div class="sheet-fact half screen-only">${checked('sneakPeek', 'Sneak Peek', sheet.sneakPeek)}</div>`,
          address('livestreamUrl', 'Livestream link'),
          time('endTime', 'End time', true),
        ]
      : homepageTicket.mode === 'listing' && fact('Ticket link', sheet.url, false, 'half');
  const priceLooks = html`maxlength="100" placeholder="Dollars, Free, or Pay what you can"`;
  const price = fact(
    'Ticket price',
    sheet.price,
    canEdit && input('price', 'Ticket price', sheet.price, 'text', priceLooks),
    'half',
  );
  // Without a flyer a reader sees a dash, while an editor sees the link "Add flyer".
  const flyer = html`<div class="sheet-fact half sheet-flyer screen-only">
    <span>Flyer</span>
    ${
      sheet.flyer?.src
        ? html`<figure><img src="${sheet.flyer.src}" alt="Show flyer" loading="lazy">${sheet.flyer.credit && html`<figcaption>${sheet.flyer.credit}</figcaption>`}</figure>`
        : !canEdit && html`<p>—</p>`
    }
    ${link('flyers', sheet.flyer?.src ? 'Manage flyer' : 'Add flyer')}
  </div>`;

  return html`${group('booking', 'Show details', details)}
    ${group('lineup', 'Lineup & description', bill)}
    ${group('artwork', 'Public listing', [listing, price, flyer])}`;
};

const venuePicker = ({ venues, sheetFacts: { venueId, venue } }: ShowGuide): Markup => {
  const isOffered = !venueId || venues.some(({ id }) => id === venueId);
  // A saved venue that is no longer offered is put first in the list, so that it can stay
  // selected. Without it the select could not hold the saved id, and sheetEdits would take the
  // difference for an edit. If its name is empty, the id serves as its label.
  const all = isOffered ? venues : [{ id: venueId, name: venue || venueId }, ...venues];
  return searchableSelect(
    'venueId',
    'Venue',
    all.map(({ id, name }) => [id, name] as const),
    { value: venueId, empty: 'No venue', placeholder: 'Search venues', retainSelection: true, toggle: true },
  );
};

/** An older age policy with another text is shown as a disabled choice, so it is not sent. */
const agesField = (age: string): Markup => {
  const choices = [['', 'Choose ages'] as const, ...showAgeOptions.map((name) => [name, name] as const)];
  // The empty value is among the choices, so a sheet without an age shows "Choose ages" and does
  // not count as older.
  const isOlder = !choices.some(([value]) => value === age);
  return html`<label>Ages<select name="age">${options(choices, age)}${isOlder && html`<option selected disabled>${age}</option>`}</select></label>`;
};
