/** The sheet of paper. On screen its facts are fields; in print they are the saved facts, and the run of show follows. */
import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { area, checked, input, options } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actionBar, button, errorLine, hinted, submitButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import type { GuidedView, ShowGuide } from '../../records/production-records.ts';
import { showAgeOptions } from '../../shows/shared/show-age.ts';
import { publishingRule } from '../shared/publishing-rule.ts';
import { isTimeSettled } from '../shared/settled-times.ts';
import { lineupPicker } from './sheet-lineup.ts';

const listingNames: Record<string, string> = { listing: 'Public', teaser: 'Sneak Peek' };

const ticketSites = 'It must be on Ticket Tailor or Eventbrite.';

interface Drawing {
  canEdit: boolean;
  /** What the last save changed for the public. */
  news?: Markup;
}

export const showSheetDocument = (view: GuidedView, { canEdit, news }: Drawing): Markup => {
  const { event, project, guide } = view;
  const zone = event.timeZone || sceneZone;
  const asksForDate =
    guide.privateDraft &&
    guide.dateRequestMode === 'phase-one' &&
    ['draft', 'declined'].includes(guide.dateApproval.status);
  const waitsForDate = guide.privateDraft && guide.dateApproval.status === 'requested';
  const bar = actionBar(
    [
      submitButton('Save Show Sheet'),
      asksForDate && button('Request date approval', { submit: true, name: 'intent', value: 'request-date' }),
    ],
    {
      className: 'screen-only',
      status: waitsForDate
        ? html`Date request: waiting for K.X · <a href="${path`#/work/show/${event.id}`}">What’s next</a>`
        : html`<span class="sheet-publishes"></span>`,
    },
  );
  return html`<article class="sheet-paper" data-show-sheet-print data-print-alone>
    <header class="sheet-masthead">
      <p class="sheet-mark">MORVANE NIGHTFOLD</p>
      <h2>Show Sheet</h2>
      <span class="sheet-badge screen-only">${listingNames[guide.homepageTicket.mode] ?? 'Private'}</span>
      <p class="sheet-copy print-only">${['Saved copy', event.id, `Revision ${project.revision}`, instantLabel(project.updated, { zone }), zone].join(' · ')}</p>
    </header>
    ${news && html`<div class="screen-only">${news}</div>`}
    <form data-guide-form="show-sheet" data-key="show-sheet ${event.id}" data-unsaved-question="Leave this show and discard changes that have not saved yet?">
      ${groups(event.id, guide, canEdit)}
      ${canEdit && [errorLine('', { className: 'screen-only' }), bar]}
    </form>
    <div class="print-only" data-printed-run></div>
  </article>`;
};

/** With a control, the saved value is for print only. */
const fact = (label: string, saved: Value, control?: Markup | false, size = ''): Markup =>
  html`<div class="sheet-fact ${size}">
    ${control && html`<div class="screen-only">${control}</div>`}
    <dl class="${control && 'print-only'}"><dt>${label}</dt><dd>${saved || '—'}</dd></dl>
  </div>`;

const group = (key: string, legend: string, body: Value): Markup =>
  html`<fieldset data-sheet-section="${key}"><legend>${legend}</legend><div class="sheet-facts">${body}</div></fieldset>`;

const groups = (id: string, guide: ShowGuide, canEdit: boolean): Markup => {
  const { sheetFacts: sheet, homepageTicket, bookingManaged } = guide;
  const movable = canEdit && !sheet.scheduleLocked;
  const isOpen = (name: 'doorsTime' | 'startTime') =>
    canEdit && !isTimeSettled(name, sheet, guide.publicEventId !== undefined);
  const link = (desk: string, label: string) =>
    canEdit && html`<p class="sheet-link screen-only"><a href="${path`#/operations/${id}`}/${desk}">${label}</a></p>`;
  // Beside a settled date the facts stand together; who may come is chosen beside the show's name.
  const isSettled = canEdit && sheet.scheduleLocked;
  const settledFact = isSettled ? 'quarter' : '';
  const time = (name: 'doorsTime' | 'startTime' | 'endTime', label: string, isField: boolean, size = '') =>
    fact(
      label,
      clockText(sheet[name]),
      isField && html`<label>${label}${clockControl(name, sheet[name])}</label>`,
      size,
    );
  const bookedTime = (name: 'doorsTime' | 'startTime', label: string) =>
    time(name, label, isOpen(name), isOpen(name) && isSettled ? 'after-facts' : settledFact);
  const address = (name: 'url' | 'livestreamUrl', label: string, rule?: string) => {
    const looks = html`maxlength="2048" placeholder="https://" ${rule && html`aria-describedby="sheet-${name}-rule"`}`;
    const field = input(name, label, sheet[name], 'url', looks);
    return fact(label, '', rule ? hinted(field, html`<span id="sheet-${name}-rule">${rule}</span>`) : field, 'half');
  };

  // Only their fields need more room than the facts that follow.
  const placeWidth = movable ? 'half' : settledFact;
  const details = [
    fact(
      'Show name',
      sheet.title,
      canEdit && input('title', 'Show name', sheet.title, 'text', html`required maxlength="140"`),
      'whole sheet-title',
    ),
    fact(
      'Date',
      dayLabel(sheet.date),
      movable && input('date', 'Date', sheet.date, 'date', html`required`),
      placeWidth,
    ),
    fact('Venue', sheet.venue, movable && venuePicker(guide), placeWidth),
    fact('Ages', sheet.age, canEdit && agesField(sheet.age), isSettled ? 'beside-title' : ''),
    bookedTime('doorsTime', 'Doors'),
    bookedTime('startTime', 'Music start'),
    sheet.scheduleLocked && link('changes', 'Change date, time or venue'),
  ];
  const bill = [
    fact('Lineup', sheet.lineup, canEdit && !bookingManaged && lineupPicker(sheet.lineup, guide.sheetBands), 'half'),
    bookingManaged && link('booking', 'Manage lineup'),
    fact(
      'Public description',
      sheet.description && html`<div class="sheet-prose">${richText(sheet.description)}</div>`,
      canEdit && area('description', 'Public description', sheet.description, html`rows="3" maxlength="8000"`),
      'half sheet-description',
    ),
  ];
  const listing =
    canEdit && homepageTicket.eligible
      ? [
          address(
            'url',
            'Ticket link',
            homepageTicket.mode === 'listing' ? ticketSites : `${publishingRule} ${ticketSites}`,
          ),
          html`<div class="sheet-fact half sheet-tick screen-only">${hinted(checked('sneakPeek', 'Sneak Peek', sheet.sneakPeek), sneakPeekWords(guide))}</div>`,
          address('livestreamUrl', 'Livestream link'),
          time('endTime', 'End time', true, 'sheet-end'),
        ]
      : homepageTicket.mode === 'listing'
        ? fact('Ticket link', sheet.url, false, 'half')
        : canEdit &&
          guide.privateDraft &&
          html`<div class="sheet-fact half screen-only">
            <span>Ticket link</span>
            <p class="hint">It is entered here once the date is approved.</p>
          </div>`;
  const priceLooks = html`maxlength="100" placeholder="Dollars, Free, or Pay what you can"`;
  const priceField = input('price', 'Ticket price', sheet.price, 'text', priceLooks);
  const reading = html`<span data-price-reading>Fans read: ${guide.publicPreview.admissionLabel}</span>`;
  const price = fact('Ticket price', sheet.price, canEdit && hinted(priceField, reading), 'half sheet-price');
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

/** A night without advance tickets has no link to publish it by: its way leads through the Sneak Peek. */
const sneakPeekWords = ({ publicEventId, homepageTicket: { mode } }: ShowGuide): Value => {
  const shown = 'Fans see only the show’s name and date.';
  if (mode === 'teaser')
    return html`${shown} Tickets only at the door?
      <a href="${path`#/event-edit/${publicEventId ?? ''}/ticket-plan`}">Show everything, with admission at the door</a>`;
  return mode === 'listing'
    ? shown
    : `${shown} Tickets only at the door? Tick this and save; then u can show the rest from here.`;
};

const venuePicker = ({ venues, sheetFacts: { venueId, venue } }: ShowGuide): Markup => {
  const isOffered = !venueId || venues.some(({ id }) => id === venueId);
  const all = isOffered ? venues : [{ id: venueId, name: venue || venueId }, ...venues];
  return searchableSelect(
    'venueId',
    'Venue',
    all.map(({ id, name }) => [id, name] as const),
    { value: venueId, empty: 'No venue', placeholder: 'Search venues', retainSelection: true, toggle: true },
  );
};

/** An older policy in other words is shown, and being disabled is not sent. */
const agesField = (age: string): Markup => {
  const choices = [['', 'Choose ages'] as const, ...showAgeOptions.map((name) => [name, name] as const)];
  const isOlder = !choices.some(([value]) => value === age);
  return html`<label>Ages<select name="age">${options(choices, age)}${isOlder && html`<option selected disabled>${age}</option>`}</select></label>`;
};
