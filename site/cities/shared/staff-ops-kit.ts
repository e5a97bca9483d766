/** Shared parts for all tools of the staff desk, so that they have the same look and the same kind of form. */
import { type CrewPerson, personOptions } from '../../crew/shared/crew-people.ts';
import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { area as plainArea, input as plainInput, selectField } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import {
  type ButtonOptions,
  deskHead,
  facts,
  fold,
  formFrame,
  formGrid,
  linkButton,
  stamp,
  submitButton,
  wide,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';

/**
 * An `undefined` value leaves its field out of the form, so callers can pass optional values
 * without checking them first.
 */
type Hidden = Record<string, string | number | undefined>;
/**
 * A plain string is its own value, and `select` derives the label from it.
 */
type Option = string | readonly [value: string, label: string];

/** The hidden fields that identify a form's record. */
const naming = [
  'id',
  'action',
  'key',
  'kind',
  'role',
  'check',
  'slug',
  'day',
  'date',
  'venueId',
  'artistId',
  'exercise',
];

/**
 * Builds a form whose record travels in hidden inputs, beside the visible fields. Without visible
 * fields it is just a button, and the grid is left out.
 */
export const form = (
  to: string,
  fields: Value,
  label: string,
  hidden: Hidden = {},
  options?: ButtonOptions,
): Markup => {
  // The revision is taken out first so that it is sent even when the caller gives none or
  // `undefined`; it is then 0.
  const { revision = 0, ...names } = hidden;
  const values = Object.entries({ revision, ...names }).filter(([, value]) => value !== undefined);
  // The key follows the order of `naming`, not that of `hidden`: path `/gear` with id `g1`,
  // revision 4, action `edit` and label `Save` gives "/gear g1 edit Save". The revision is not
  // part of it, so it stays the same after a save. Only a form without an id gets `data-record`,
  // from its key, its artist or, failing both, the path.
  return formFrame({
    // A page has many forms with the same path. The key distinguishes them, and stays when their records change.
    attributes: html`data-staff-ops-form="${to}" data-key="${[to, ...naming.flatMap((name) => hidden[name] ?? []), label].join(' ')}" ${!hidden.id && html`data-record="${hidden.key ?? hidden.artistId ?? to}"`}`,
    body: [
      values.map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`),
      isGiven(fields) && formGrid(fields),
    ],
    actions: submitButton(label, options),
  });
};

export const top = (title: Value, subtext?: Value, nav?: Value): Markup =>
  deskHead({ title, line: subtext, ways: nav, className: 'agency-header' });

/** The same for a page about one show. */
export const showTop = (tool: Value, show: Value, nav?: Value): Markup =>
  deskHead({ title: tool, show, ways: nav, className: 'agency-header' });

export const sub = (title: Value, content: Value): Markup => fold(title, content, { className: 'agency-record' });

/**
 * A boolean is turned into the word `true` or `false`, because a bare `false` in this markup
 * stands for something left out.
 */
export const line = (label: Value, value: Value): Markup =>
  facts([[label, typeof value === 'boolean' ? String(value) : value]]);

export const badge = (value: string, label?: Value): Markup => stamp(value, label, { className: 'agency-status' });

/**
 * A time gets the clock control inside a label of its own, and the other types share the plain
 * input. Numbers are limited to whole ones from 0, so the browser's own check refuses -1 and 2.5.
 */
export const input = (
  name: string,
  label: string,
  value: string | number = '',
  type = 'text',
  required = false,
): Markup =>
  type === 'time'
    ? html`<label>${label}${clockControl(name, String(value), required)}</label>`
    : plainInput(
        name,
        label,
        value,
        type,
        html`${type === 'number' && html`min="0" step="1"`} ${required && html`required`}`,
      );

/**
 * The limit applies to what the reader types. A stored text that is already longer is not cut by
 * it.
 */
export const area = (name: string, label: string, value = '', longest = 1600, required = false): Markup =>
  wide(plainArea(name, label, value, html`maxlength="${longest}" ${required && html`required`}`));

/**
 * Strings and pairs may be mixed in one list: strings get a capitalised label, pairs keep theirs.
 */
export const select = (name: string, label: string, options: readonly Option[], value = '', required = false): Markup =>
  selectField(
    name,
    label,
    options.map((option) => (typeof option === 'string' ? ([option, capitalised(option)] as const) : option)),
    value,
    { attributes: html`${required && html`required`}` },
  );

export const people = (
  name: string,
  label: string,
  members: readonly CrewPerson[],
  value = '',
  required = false,
): Markup =>
  searchableSelect(name, label, personOptions(members), {
    value,
    required,
    empty: 'Choose account',
    placeholder: 'Name or @username',
  });

/**
 * For requests, relative to `/workspace/staff`; `showLink` gives the page address of the same tab.
 */
export const showPath = (show: string, tab: string): string => path`/show/${show}/${tab}`;

export const showLink = (show: string, tab: string): string => path`#/staff-show/${show}/${tab}`;

export const dayLink = (show: string): Markup => linkButton(path`#/show-day/${show}`, 'Show-day control room');

export const usd = (cents: number | null | undefined): string => moneyLabel(cents, { empty: 'Awaiting estimate' });

/** The hidden values of a form that changes a record. */
export const recordAction = ({ id, revision }: { id: string; revision: number }, action: string): Hidden => ({
  id,
  revision,
  action,
});
