/** The preferred dates and venues of a draft show, and the two fields in which staff decide them. */
import { awaitChoice, choiceMade } from '../../kit/forms/field-messages.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import './request-fields.css';
import { options } from '../../kit/forms/choices.ts';
import { years } from '../../kit/forms/form-controls.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { button, iconButton } from '../../kit/parts/buttons.ts';
import { hint } from '../../kit/parts/form-grid.ts';
import { dayLabel } from '../../kit/time/labels.ts';

interface Venue {
  id: string;
  name: string;
}

/**
 * Every row uses the same field name, so the order of the rows is the order of preference in the
 * form data.
 */
const dateRow = (date = ''): Markup =>
  html`<div class="request-date" data-request-date-row>
    <input type="date" name="preferredDates" value="${date}" ${years()} data-guide-field="date" aria-label="Preferred show date">
    ${iconButton('×', 'Remove preferred date', { attributes: html`data-remove-request-date` })}
  </div>`;

/**
 * Draws one empty row when there are no dates, so that there is a field to fill. A confirmed date
 * changes only the hint, not the rows.
 */
export const requestDateMarkup = (dates: readonly string[] = [], confirmed = ''): Markup =>
  html`<fieldset class="field-group request-dates agency-wide" data-request-dates>
    <legend>Preferred show dates</legend>
    ${hint(
      confirmed
        ? `Confirmed for ${dayLabel(confirmed)}. You can still edit the requested dates.`
        : 'Choose at least one date. Add more in order of preference. The first appears on the calendar until K.X approves a date.',
    )}
    <div data-request-date-rows>${(dates.length ? dates : ['']).map(dateRow)}</div>
    ${button('+ Add a date', { small: true, attributes: html`data-add-request-date` })}
  </fieldset>`;

/**
 * Used for the first markup and for each refresh, so both word the count alike.
 */
export const venueCount = (count: number): string => (count ? `${count} selected` : 'optional');

/**
 * Selected venues that the roster lacks are added at the end, still ticked. With the roster `kiln`
 * and the selection `kiln, closed` there are two rows, the second marked as unavailable. Without
 * that row, the next save would silently drop `closed`.
 */
export const requestVenueMarkup = (venues: readonly Venue[] = [], selected: readonly string[] = []): Markup => {
  const gone = selected.filter((id) => !venues.some((venue) => venue.id === id));
  const rows = [...venues, ...gone.map((id) => ({ id, name: '[Venue unavailable]' }))].map(
    ({ id, name }) =>
      html`<label class="checkbox-line" data-request-venue><input type="checkbox" name="requestedVenueIds" value="${id}" ${selected.includes(id) && html`checked`}><span>${name}</span></label>`,
  );
  return html`<details class="choice-picker agency-wide" data-request-venues>
    <summary><span>Requested venues</span> <span data-venue-count>${venueCount(selected.length)}</span></summary>
    <div class="choice-body">
      <input type="search" data-request-venue-search placeholder="Search venues" aria-label="Search venues" autocomplete="off">
      <div class="choice-options" role="group" aria-label="Requested venues">${rows.length ? rows : hint('No venues available.')}</div>
      <p class="hint" role="status" data-request-venue-empty hidden>No venues match your search.</p>
    </div>
  </details>`;
};

/**
 * Empty dates are left out, because the last date row is emptied and never removed. Unticked boxes
 * are not in the form data at all, so the venues need no filter.
 */
export const readRequestOptions = (data: FormData): { preferredDates: string[]; requestedVenueIds: string[] } => ({
  preferredDates: data.getAll('preferredDates').map(String).filter(Boolean),
  requestedVenueIds: data.getAll('requestedVenueIds').map(String),
});

/**
 * A confirmed date replaces the requested ones as the only choice. A single choice is preselected;
 * with two or more, the placeholder is, so that staff have to pick one.
 */
export const decisionDateMarkup = (dates: readonly string[] = [], confirmed = ''): Markup => {
  const choices = confirmed ? [confirmed] : dates;
  return html`<label>Show date<select name="date">${options(
    [['', 'Choose a requested date'], ...choices.map((date) => [date, dayLabel(date)] as const)],
    choices.length === 1 ? choices[0] : '',
  )}</select></label>`;
};

/**
 * Splits the roster into requested and other venues, each in roster order. A requested venue that
 * is no longer in the roster is not offered.
 */
export const decisionVenueMarkup = (
  venues: readonly Venue[] = [],
  requested: readonly string[] = [],
  chosen = '',
): Markup => {
  const group = (label: string, isRequested: boolean) => {
    const members = venues
      .filter(({ id }) => requested.includes(id) === isRequested)
      .map(({ id, name }) => [id, name] as const);
    // A group without venues gives `false` instead of an empty heading.
    return members.length > 0 && html`<optgroup label="${label}">${options(members, chosen)}</optgroup>`;
  };
  return html`<label>K.X venue decision<select name="venueId"><option value="">Decide venue later</option>${group('Requested venues', true)}${group('Venue roster', false)}</select></label>`;
};

const fieldsOf = (picker: Element): HTMLInputElement[] => [...picker.querySelectorAll('input')];

/** Puts a date into the first empty row or a new one. Without a date, adds an empty row and moves to it. */
export const addPreferredDate = (picker: Element, date = ''): void => {
  const fields = fieldsOf(picker);
  // A date that is already listed is not added twice.
  if (date && fields.some(({ value }) => value === date)) return;
  // Without a date this is an empty text, so the call goes on to append a row even if another one
  // is still empty.
  const empty = date && fields.find(({ value }) => !value);
  if (empty) empty.value = date;
  else picker.querySelector('[data-request-date-rows]')?.append(built(dateRow(date)));
  // Reads the fields again, because the new row was not there for the first reading.
  if (!date) fieldsOf(picker).at(-1)?.focus();
};

/**
 * Keeps at least one row in the picker: the last one is only emptied. The focus goes to the next
 * row, or to the previous one if there is none, so that it is not lost with the pressed button.
 */
const removeDate = (picker: Element, row: Element): void => {
  // Must be read before the row is removed, since a detached row has no siblings.
  const neighbour = row.nextElementSibling ?? row.previousElementSibling;
  const field = (neighbour ?? row).querySelector('input') as HTMLInputElement;
  if (neighbour) row.remove();
  else field.value = '';
  field.focus();
  // Neither removing a row nor setting a value by script fires an event, so the form would miss
  // the change. It is sent from a field that remains, as one from the removed row would not bubble
  // to the form.
  fieldsOf(picker)[0]?.dispatchEvent(new Event('input', { bubbles: true }));
};

/**
 * Brings the visible rows, the message, the count and the validity of the search field in line
 * with the text and the ticks. It derives all of them from the page, so running it twice gives the
 * same result.
 */
const refreshVenues = (list: Element): void => {
  const field = list.querySelector('[data-request-venue-search]') as HTMLInputElement;
  const search = field.value.trim();
  const isAny = narrow(list.querySelectorAll<HTMLElement>('[data-request-venue]'), search);
  // An empty search never shows the message, even when the roster has no venues.
  const isNoneShown = Boolean(search) && !isAny;
  // A ticked box counts here even if the search hides it. With nothing ticked, text left in the
  // search keeps the form from being valid.
  if (list.querySelector(':checked')) choiceMade(field);
  else awaitChoice(field);
  list.querySelector('[data-request-venue-empty]')?.toggleAttribute('hidden', !isNoneShown);
  list.querySelector('[data-venue-count]')?.replaceChildren(venueCount(list.querySelectorAll(':checked').length));
};

/** Two screens may be mounted on one root, but each press must count once. */
const served = new WeakSet<Event>();

/**
 * Listens on the root, so rows added later work without listeners of their own. Aborting the
 * signal removes all the listeners.
 */
export const mountRequestOptions = (root: HTMLElement, signal: AbortSignal): void => {
  const on = (type: string, hook: string, run: (element: Element, event: Event) => unknown) =>
    root.addEventListener(
      type,
      (event) => {
        const element = (event.target as Element).closest(hook);
        // An event that another mount has already handled is skipped. Otherwise one press on the
        // add button would add two rows.
        if (!element || served.has(event)) return;
        served.add(event);
        run(element, event);
      },
      { signal },
    );
  on('click', '[data-add-request-date], [data-remove-request-date]', (pressed) => {
    const picker = pressed.closest('[data-request-dates]');
    const row = pressed.closest('[data-request-date-row]');
    // The add button is outside the rows, so a press within a row means removal.
    if (picker) row ? removeDate(picker, row) : addPreferredDate(picker);
  });
  // Enter ticks the first venue that the search has left.
  on('keydown', '[data-request-venue-search]', (search, event) => {
    if ((event as KeyboardEvent).key !== 'Enter') return;
    // Comes before the check for an empty search, so Enter in this field never submits the form.
    event.preventDefault();
    const list = search.closest('[data-request-venues]');
    if (!list || !(search as HTMLInputElement).value.trim()) return;
    // Filters by the current text first, so that the first visible row is a real match.
    refreshVenues(list);
    const first = list.querySelector<HTMLInputElement>('[data-request-venue]:not([hidden]) input');
    // A click fires the events that update the count and tell the form; setting `checked` would
    // not. A venue that is already ticked is left alone, because a click would untick it.
    if (!first?.checked) first?.click();
  });
  // Ticking a box fires both `input` and `change`, so the list is then refreshed twice.
  for (const type of ['input', 'change', 'kx-typing-restored']) on(type, '[data-request-venues]', refreshVenues);
};
