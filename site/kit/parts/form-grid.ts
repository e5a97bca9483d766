/** How the fields of `forms/form-controls.ts` stand in a form, and the few fields that desks add to them. */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, isGiven, optional, outer } from './extras.ts';
import { errorLine } from './notes.ts';

interface Form extends Extras {
  body: Value;
  /** Its buttons, in a row; or give a `bar` made with `actionBar`, which stays in view. */
  actions?: Value;
  bar?: Value;
  /** Below the buttons. */
  below?: Value;
  /** On a sheet of its own. Not inside a panel, a fold or a dialog. */
  boxed?: boolean;
}

/** A form: its fields, the line in which the form sender speaks, and its buttons. */
export const formFrame = ({ body, actions, bar, below, boxed, ...extras }: Form): Markup =>
  html`<form ${outer(classes('agency-form', boxed && 'panel'), extras)}>
    ${body}
    ${errorLine()}
    ${isGiven(actions) && html`<div class="actions agency-actions">${actions}</div>`}${bar}${below}
  </form>`;

/** Fields in columns; on a phone in one, unless they are `short` (a date and a time). Text areas take the whole width. */
export const formGrid = (fields: Value, options: Extras & { columns?: 2 | 3; short?: boolean } = {}): Markup =>
  html`<div ${outer(classes('agency-fields', options.short && 'short'), options)}${optional('data-columns', options.columns)}>${fields}</div>`;

/** Short fields within a grid of longer ones: they share its row, and on a phone they stand in pairs. */
export const shortFields = (fields: Value, options: { columns?: 2 | 3 } = {}): Markup =>
  formGrid(fields, { ...options, short: true, className: 'agency-wide' });

/** Takes the whole width of its grid. */
export const wide = (body: Value): Markup => html`<div class="agency-wide stack tight">${body}</div>`;

export const hint = (text: Value, extras?: Extras): Markup => html`<p ${outer('hint', extras)}>${text}</p>`;

/** A field with its hint below it, as one cell of a grid. */
export const hinted = (field: Value, text: Value): Markup => html`<div class="guide-field">${field}${hint(text)}</div>`;

export const fieldset = (legend: Value, body: Value, extras?: Extras): Markup =>
  html`<fieldset ${outer('field-group', extras)}><legend>${legend}</legend>${body}</fieldset>`;

/** Fields of a long form that belong together. */
export const fieldGroup = (legend: Value, fields: Value, options?: Parameters<typeof formGrid>[1]): Markup =>
  wide(fieldset(legend, formGrid(fields, options)));

/** Shows cents as dollars; the form sends the text. */
export const moneyField = (name: string, label: Value, cents?: number | null, attributes?: Markup): Markup =>
  html`<label>${label}<input name="${name}" inputmode="decimal" autocomplete="off" data-money value="${cents != null && `$${(cents / 100).toFixed(2)}`}" ${attributes}></label>`;

interface FileOptions extends Extras {
  accept?: string;
  hint?: Value;
  /** What is attached already, with its buttons. */
  present?: Value;
}

/** The attributes go to the file input. */
export const fileLine = (name: string, label: Value, options: FileOptions = {}): Markup =>
  html`<div ${outer('guide-field agency-wide', { className: options.className })}>
    <label>${label}<input type="file" name="${name}"${optional('accept', options.accept)} ${options.attributes}></label>
    ${isGiven(options.hint) && hint(options.hint)}${isGiven(options.present) && html`<div class="cluster small">${options.present}</div>`}
  </div>`;
