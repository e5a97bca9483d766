/**
 * The tour dates and press photos of the band form. Each list is stored as JSON in a hidden field, which is a field of
 * the shared draft; the rows are drawn from it and write to it.
 */
import { path } from '../../kit/answers.ts';
import { clockControl, clockStorageFor, setClockField } from '../../kit/forms/clock-fields.ts';
import { input, labelWithNote, select } from '../../kit/forms/form-controls.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, formGrid } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { PressPhoto, TourDate } from '../../records/band-records.ts';

interface Lists {
  tourDates: TourDate;
  pressPhotos: PressPhoto;
}

type List = keyof Lists;

const longest = (characters: number): Markup => html`maxlength="${characters}"`;

// biome-ignore format: a table
const tourFields: [keyof TourDate, label: string, type: string, extra?: Markup][] = [
  ['title', 'Show / event name', 'text', longest(160)],
  ['date', 'Date', 'date'],
  ['time', 'Local start time / optional', 'time'],
  ['timeZone', 'Time zone', 'text', html`placeholder="${sceneZone}" ${longest(80)}`],
  ['location', 'City / state / country label', 'text', longest(160)],
  ['venue', 'Venue / optional', 'text', longest(150)],
  ['url', 'Event / ticket link / optional', 'url', longest(2048)],
];

const usages = Object.entries({
  permission_required: 'Ask permission before reuse',
  press_with_credit: 'Press use with credit permitted',
});

const tourRow = (date: TourDate, at: number): Markup =>
  html`<div class="band-kit-row stack" data-tour-row="${at}" data-key="${date.id}" role="group" aria-label="External date ${at + 1}">
    ${formGrid(
      tourFields.map(([field, label, type, extra]) => {
        const name = `tour-${field}-${at}`;
        const attributes = html`data-tour-field="${field}" ${extra}`;
        return type === 'time'
          ? html`<label>${labelWithNote(label)}${clockControl(name, date[field], false, attributes)}</label>`
          : input(name, label, date[field], type, attributes);
      }),
      { columns: 3 },
    )}
    ${button('Remove date from draft', { small: true, attributes: html`data-artist-remove-date="${at}"` })}
  </div>`;

const pressRow = (photo: PressPhoto, at: number): Markup => {
  const edits = (field: keyof PressPhoto) => html`data-press-field="${field}"`;
  return html`<div class="band-kit-row" data-press-row="${at}" data-key="${photo.id}" role="group" aria-label="Press photo ${at + 1}">
    <img src="${path`/community/media/${photo.id}`}" alt="Selected press photo" loading="lazy">
    <div class="stack">
      ${formGrid([
        input(
          `press-credit-${at}`,
          'Photographer credit',
          photo.credit,
          'text',
          html`${edits('credit')} ${longest(200)}`,
        ),
        input(
          `press-creditUrl-${at}`,
          'Photographer credit link / optional',
          photo.creditUrl,
          'url',
          html`${edits('creditUrl')} ${longest(2048)}`,
        ),
        select(`press-usage-${at}`, 'Usage note', usages, photo.usage, edits('usage')),
      ])}
      <label class="checkbox-line">
        <input type="checkbox" name="press-rightsConfirmed-${at}" ${edits('rightsConfirmed')} ${photo.rightsConfirmed && html`checked`}>I have permission to authorize the selected press use.
      </label>
      ${button('Remove from press kit', { small: true, attributes: html`data-artist-remove-press="${at}"` })}
    </div>
  </div>`;
};

const rows: { [Name in List]: (entry: Lists[Name], at: number) => Markup } = {
  tourDates: tourRow,
  pressPhotos: pressRow,
};

export const rowsField = <Name extends List>(list: Name, entries: Lists[Name][] = []): Markup =>
  html`<input type="hidden" name="${list}" value="${JSON.stringify(entries)}"><div class="band-kit-rows" data-kit-rows="${list}">${entries.map(rows[list])}</div>`;

export const fieldOf = (form: HTMLFormElement, name: string) => form.elements.namedItem(name) as HTMLInputElement;

/** Changes a hidden field as typing would, so that the shared draft and the question on leaving notice it. */
export const rewrite = (field: HTMLInputElement, value: string): void => {
  field.value = value;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};

export const entriesOf = <Name extends List>(form: HTMLFormElement, list: Name): Lists[Name][] =>
  JSON.parse(fieldOf(form, list).value || '[]');

/** Draws the rows again from their hidden field. A row that is being edited keeps the focus. */
export const syncRows = <Name extends List>(form: HTMLFormElement, list: Name): void => {
  const place = form.querySelector(`[data-kit-rows="${list}"]`) as HTMLElement;
  // The hidden field already contains what was typed in a row, so the typing need not be restored.
  forgetTyping(place);
  const times = [...place.querySelectorAll<HTMLInputElement>('[data-clock-input]')].map(
    (field) => [field, field.value, clockStorageFor(field)?.value] as const,
  );
  redraw(place, html`${entriesOf(form, list).map(rows[list])}`);
  // "7" is stored as "19:00" at once, and "7:30" may follow. But a time that another editor has changed is shown.
  for (const [field, typed, before] of times) {
    const now = clockStorageFor(field)?.value;
    if (now === before) field.value = typed;
    else if (now !== undefined) setClockField(field, now);
  }
};

export const changeRows = <Name extends List>(
  form: HTMLFormElement,
  list: Name,
  change: (entries: Lists[Name][]) => Lists[Name][],
): void => {
  rewrite(fieldOf(form, list), JSON.stringify(change(entriesOf(form, list))));
  syncRows(form, list);
};

/** Copies typed text from a row to the hidden field, without redrawing the row. */
export const typedInRow = (form: HTMLFormElement, control: HTMLInputElement): void => {
  const { tourField, pressField: field = tourField } = control.dataset;
  const { tourRow, pressRow: at = tourRow } =
    control.closest<HTMLElement>('[data-tour-row], [data-press-row]')?.dataset ?? {};
  if (!field) return;
  const list = tourField ? 'tourDates' : 'pressPhotos';
  const entries = entriesOf(form, list);
  const { value } = clockStorageFor(control) ?? control;
  Object.assign(entries[Number(at)] ?? {}, { [field]: control.type === 'checkbox' ? control.checked : value });
  rewrite(fieldOf(form, list), JSON.stringify(entries));
};
