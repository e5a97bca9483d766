/** The layout of fields from `forms/form-controls.ts` in a form, and a few fields for desks. */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, isGiven, optional, outer } from './extras.ts';
import { errorLine } from './notes.ts';

interface Form extends Extras {
  body: Value;
  /** Its buttons, in a row. Alternatively pass a `bar` made with `actionBar`, which stays visible. */
  actions?: Value;
  bar?: Value;
  /** Below the buttons. */
  below?: Value;
  /** On a sheet of its own. Do not use it inside a panel, a fold or a dialog. */
  boxed?: boolean;
}

/** A form with its fields, the error line that the form sender uses, and its buttons. */
export const formFrame = ({ body, actions, bar, below, boxed, ...extras }: Form): Markup =>
  html`<form ${outer(classes('agency-form', boxed && 'panel'), extras)}>
    ${body}
    ${errorLine()}
    ${isGiven(actions) && html`<div class="actions agency-actions">${actions}</div>`}${bar}${below}
  </form>`;

/**
 * Fields in columns. On a phone there is a single column, unless the fields are `short`, such as a date and a time.
 * Text areas have the full width.
 */
export const formGrid = (fields: Value, options: Extras & { columns?: 2 | 3; short?: boolean } = {}): Markup =>
  html`<div ${outer(classes('agency-fields', options.short && 'short'), options)}${optional('data-columns', options.columns)}>${fields}</div>`;

/** Short fields within a grid of longer ones. They share a row, and on a phone they are in pairs. */
export const shortFields = (fields: Value, options: { columns?: 2 | 3 } = {}): Markup =>
  formGrid(fields, { ...options, short: true, className: 'agency-wide' });

/** Takes the full width of its grid. */
export const wide = (body: Value): Markup => html`<div class="agency-wide stack tight">${body}</div>`;

export const hint = (text: Value, extras?: Extras): Markup => html`<p ${outer('hint', extras)}>${text}</p>`;

/** A field with its hint below it, as one cell of a grid. */
export const hinted = (field: Value, text: Value): Markup => html`<div class="guide-field">${field}${hint(text)}</div>`;

export const fieldset = (legend: Value, body: Value, extras?: Extras): Markup =>
  html`<fieldset ${outer('field-group', extras)}><legend>${legend}</legend>${body}</fieldset>`;

/** Fields of a long form that belong together. */
export const fieldGroup = (legend: Value, fields: Value, options?: Parameters<typeof formGrid>[1]): Markup =>
  wide(fieldset(legend, formGrid(fields, options)));

/** A field for cents, shown as dollars. The form sends the typed text. */
export const moneyField = (name: string, label: Value, cents?: number | null, attributes?: Markup): Markup =>
  html`<label>${label}<input name="${name}" inputmode="decimal" autocomplete="off" data-money value="${cents != null && `$${(cents / 100).toFixed(2)}`}" ${attributes}></label>`;

interface FileOptions extends Extras {
  accept?: string;
  hint?: Value;
  /** The file that is already attached, with its buttons. */
  present?: Value;
}

/** `attributes` are for the file input. */
export const fileLine = (name: string, label: Value, options: FileOptions = {}): Markup =>
  html`<div ${outer('guide-field agency-wide', { className: options.className })}>
    <label>${label}<input type="file" name="${name}"${optional('accept', options.accept)} ${options.attributes}></label>
    ${isGiven(options.hint) && hint(options.hint)}${isGiven(options.present) && html`<div class="cluster small">${options.present}</div>`}
  </div>`;
