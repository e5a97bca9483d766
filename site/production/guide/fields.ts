/** The control of one phase field, and the rows of its tables. */
import { genrePicker } from '../../booking/shared/genre-picker.ts';
import { guestlistLabel, promoterGuest } from '../../crew/shared/workspace-guest.ts';
import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { area, box, checked, input, options, years } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { emptyLine, fieldset, hint, iconButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type {
  FieldValue,
  GuidedView,
  PhaseField,
  RowCells,
  RowValue,
  ShowGuide,
  TableType,
} from '../../records/production-records.ts';
import { isTable, lineupFields, rowKeys } from '../shared/phase-rules.ts';
import { requestDateMarkup, requestVenueMarkup } from '../shared/request-fields.ts';
import { actionButton, approvedDate, chooser, listOf, proposalOf } from './guide-parts.ts';

/**
 * Labels for the columns that rowHTML draws. It looks them up by the keys in rowKeys without a
 * fallback, so a new column key there needs a title here too.
 */
const rowTitles: Record<string, string> = {
  name: 'Band name',
  time: 'Time',
  activity: 'Activity / set',
  owner: 'Responsible person',
  date: 'Date',
  content: 'Post / channel',
  band: 'Guest list',
  first: 'First name',
  last: 'Last name',
};

/**
 * The column key alone picks the control, whatever the table's type. The inputs and the select
 * have no name of their own; data-col tells which column of the row a control holds.
 */
const cell = (key: string, value: string, bands: readonly string[]): Markup => {
  const hook = html`data-col="${key}"`;
  if (key === 'time') return clockControl('', value, false, html`aria-label="Time"`, hook);
  if (key === 'date') return html`<input type="date" value="${value}" ${years()} ${hook}>`;
  // Long free text gets room for 600 characters, as in an activity or a post; names and the
  // remaining text columns stop at 150.
  if (key !== 'band')
    return html`<input value="${value}" maxlength="${key === 'content' || key === 'activity' ? 600 : 150}" ${hook}>`;
  // The saved value joins the choices, so a guest keeps a band that has since left the primary
  // bands. With bands A and B and the value C, the list is promoterGuest, A, B, C. The Set removes
  // repeats, and the filter drops the empty value of a new row, which the placeholder option
  // already covers.
  const choices = [...new Set([promoterGuest, ...bands, value])].filter(Boolean);
  return html`<select ${hook}>${options([['', 'Choose band or Promoter'], ...choices.map((band) => [band, guestlistLabel(band)] as const)], value)}</select>`;
};

/**
 * Draws a saved row, or a blank one when the value is left out. The id goes into data-live-row and
 * is empty for a row without one.
 */
export const rowHTML = (type: string, value: RowValue = {}, bands: readonly string[] = [], id = ''): Markup => {
  // A plain string counts as the name cell, so 'A' is drawn like { name: 'A' }.
  const cells = typeof value === 'string' ? { name: value } : (value as RowCells);
  const tool = (verb: string, sign: string, label: string) =>
    iconButton(sign, label, { attributes: html`data-guide-action="${verb}"` });
  // The key list sets both which columns appear and their order. A type that rowKeys does not know
  // gets the guest columns, and a cell without a value becomes an empty string.
  return html`<div class="repeat-row" data-guide-row data-live-row="${id}">
    <div class="repeat-fields">${(rowKeys[type as TableType] ?? rowKeys.guests).map(
      (key) => html`<label>${rowTitles[key]}${cell(key, String((cells as RowCells)[key] ?? ''), bands)}</label>`,
    )}</div>
    <div class="actions">${tool('up-row', '↑', 'Move row up')}${tool('down-row', '↓', 'Move row down')}${tool('remove-row', '×', 'Remove row')}</div>
  </div>`;
};

export const primaryBands = (guide: ShowGuide): string[] => listOf(proposalOf(guide).primaryBands);

/**
 * The label is tested before the status, so a known time is shown whenever there is one. A closed
 * list with a label reads 'Locked at …', and without one 'Guestlist closed.'
 */
export const guestlistNote = ({ guestlistDeadline: { status, label } }: ShowGuide): string => {
  if (label) return `${status === 'closed' ? 'Locked at' : 'Edits close'} ${clockText(label)}`;
  return status === 'closed'
    ? 'Guestlist closed.'
    : 'A K.X admin must confirm the show start time to open the guestlist.';
};

/**
 * Joins A and B as 'A · B'. An empty list joins to an empty string, which is falsy and so becomes
 * 'None yet'.
 */
export const lineupLine = (names: unknown): string => listOf(names).join(' · ') || 'None yet';

export const scheduleLine = (rows: unknown): string => `${listOf(rows).length} schedule rows`;

/** The suggested text for an empty field. */
export const offeredText = ({ logistics }: ShowGuide, field: string): string =>
  field === 'loadIn' || field === 'parking' ? (logistics?.[field] ?? '') : '';

const closedGuests = (guests: RowCells[]): Markup =>
  guests.length
    ? html`<ul class="guide-lines">${guests.map(({ first, last, band }) => html`<li>${first} ${last} · ${guestlistLabel(String(band))}</li>`)}</ul>`
    : emptyLine('No guests saved.');

/**
 * The value parameter serves the closed guest list alone. Editable rows are taken from the guide's
 * steps instead.
 */
const table = ({ id, type }: PhaseField, title: string, help: Value, value: unknown, guide: ShowGuide): Markup => {
  const above = [help, type === 'guests' && hint(guestlistNote(guide), { attributes: html`data-guestlist-note` })];
  // Any status other than 'open' ends here, not just 'closed'. The guests then appear as plain
  // lines, without inputs, row tools or an add button.
  if (type === 'guests' && guide.guestlistDeadline.status !== 'open')
    return fieldset(title, [above, closedGuests(listOf(value))]);
  // The first step that has rows under this field's id supplies them. These entries carry a row id
  // next to the value, which rowHTML needs for data-live-row.
  const rows = guide.steps.find((step) => step.rows?.[id])?.rows?.[id] ?? [];
  const thing = type === 'bands' ? 'band' : type === 'guests' ? 'guest' : 'row';
  return fieldset(
    title,
    [
      above,
      html`<div class="repeat-list" data-guide-rows>${rows.map((row) => rowHTML(type, row.value, primaryBands(guide), row.id))}</div>`,
      actionButton('add-row', `+ Add ${thing}`, { small: true }),
    ],
    { attributes: html`data-guide-table="${id}" data-type="${type}"` },
  );
};

/** A fact that is edited elsewhere, with a link to that place. */
const carried = (title: string, hook: Markup, words: Markup, href: string, link: string): Markup =>
  html`<div class="guide-field guide-carried agency-wide" ${hook}><strong>${title}</strong> ${words} <a href="${href}">${link}</a></div>`;

/**
 * Special cases by id come before the general rules by type, and the first match returns. A new
 * special case must therefore stand above the type checks, or its type would decide the control.
 */
export const fieldHTML = (
  field: PhaseField,
  value: FieldValue | undefined,
  view: GuidedView,
  prefix = 'guide',
): Markup => {
  const { id, type, label, required } = field;
  const { guide, event, rights } = view;
  const title = required ? `${label}\u00a0*` : label;
  // The prefix keeps help ids apart when the same field is drawn twice on a page, since
  // aria-describedby needs a unique id.
  const helpId = `${prefix}-help-${id}`;
  const help = field.help && hint(field.help, { attributes: html`id="${helpId}"` });
  const isReadOnly = id === 'packet' && !rights.admin;
  const own = html`data-guide-field="${id}" ${help && html`aria-describedby="${helpId}"`} ${isReadOnly && html`readonly`}`;
  // Null and undefined become an empty string, while 0 stays '0'. The checkbox and the lists below
  // read the raw value instead.
  const text = String(value ?? '');
  const wrapped = (control: Value, isWide = false) =>
    html`<div class="guide-field ${isWide && 'agency-wide'}">${control}${help}</div>`;

  if (guide.privateDraft && id === 'date') return requestDateMarkup(guide.request.dates, approvedDate(guide));
  if (guide.privateDraft && id === 'venueVision') {
    // The control is named venueNotes but keeps data-guide-field="venueVision" through own, so a
    // jump to venueVision still finds it.
    const notes = area('venueNotes', 'Venue needs or a venue outside the roster', text, html`${own} maxlength="8000"`);
    return html`${requestVenueMarkup(guide.venues, guide.request.venueIds)}${wrapped(notes, true)}`;
  }
  if (id === 'runOfShow') {
    const count = html`<span data-schedule-count>${scheduleLine(value)}</span>`;
    return carried(
      title,
      html`data-schedule-summary="${id}"`,
      count,
      path`#/operations/${event.id}/schedule`,
      'Open run of show',
    );
  }
  if (id === 'genres')
    return wrapped([html`<span class="guide-label">${title}</span>`, genrePicker(text, guide.genres)], true);
  if (lineupFields.includes(id)) {
    const names = html`<span data-lineup-names>${lineupLine(value)}</span>`;
    const sheet = path`#/work/show/${event.id}/sheet/lineup`;
    return carried(title, html`data-lineup-summary="${id}"`, names, sheet, 'Edit lineup on the Show Sheet');
  }
  // Just a real true ticks the box; the text 'true' or the number 1 leaves it empty.
  if (type === 'checkbox') return wrapped(checked(id, title, value === true, own), true);
  if (type === 'confirmed') {
    // The boxes share the field's id as their name and have the band as value. With primary bands
    // A and B and a saved list of B and C, A is unticked, B is ticked and C gets no box.
    const boxes = primaryBands(guide).map((band) => box(id, band, band, listOf(value).includes(band), own));
    return fieldset(title, [help, boxes.length ? boxes : hint('Add primary bands in Phase 1 first.')], {
      className: 'guide-field',
    });
  }
  // This has to come before the last return, which would draw a table type as a text input.
  if (isTable(field)) return table(field, title, help, value, guide);
  // A saved empty text also falls through to the suggestion, so a cleared load-in or parking field
  // shows it again at the next drawing.
  if (type === 'textarea')
    return wrapped(area(id, title, text || offeredText(guide, id), html`${own} maxlength="8000"`), true);
  if (type === 'select') return wrapped(chooser(id, title, field.options ?? [], text, own));
  const limits =
    type === 'number' ? html`min="0" max="100000" step="1"` : type === 'date' ? nothing : html`maxlength="2000"`;
  // Types other than number, date and url end up as a text input.
  return wrapped(
    input(id, title, text, ['number', 'date', 'url'].includes(type) ? type : 'text', html`${own} ${limits}`),
  );
};

/** The fields in a phase's form. While there is a form for the public listing, that one has the ticket link. */
export const shownFields = (definition: readonly PhaseField[], guide: ShowGuide): PhaseField[] =>
  definition.filter(({ id }) => id !== 'ticketUrl' || !guide.homepageTicket.eligible);
