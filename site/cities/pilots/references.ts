/** The rows of the source registry and of the public resources: drawing, adding, removing and reading them. */
import { input, longChoice } from '../../kit/forms/form-controls.ts';
import { controlsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, cluster, fieldset, formGrid, hint, wide } from '../../kit/parts.ts';
import type { CityReference, TeamCity } from '../../records/city-records.ts';
import { sourceTypes } from '../shared/city-choices.ts';
import { line } from './city-parts.ts';

/**
 * Keeps lists of references as numbered form rows, without a separate model: the fields on the
 * page are the state. `referenceRows` draws the saved rows plus a blank one in a template, which
 * `addRow` clones for a new row. `referencesIn` reads the rows back in page order and drops their
 * numbers. `changeRows` answers presses, and `followReferences` merges a list saved by somebody
 * else by comparing the contents of rows.
 */
type Row = Partial<CityReference>;
/** A field's name in its row: `url.2`. */
type Naming = (key: string) => string;

const checkedAt = (name: Naming, { url, reviewedAt }: Row): Value => [
  wide(input(name('url'), 'HTTPS reference / no credentials', url, 'url')),
  input(name('reviewedAt'), 'Actually reviewed on', reviewedAt, 'date'),
];

const kinds = {
  sources: {
    legend: 'Source reference',
    add: 'Add source reference',
    note: 'Setup reference only.',
    fields: (name: Naming, row: Row, { providers }: TeamCity): Value => [
      line(name('label'), 'Reference name', row.label),
      longChoice(name('type'), 'Purpose', Object.entries(sourceTypes), row.type ?? 'manual'),
      checkedAt(name, row),
      longChoice(
        name('providerId'),
        'Optional platform-confirmed provider',
        [['', 'No linked provider / manual reference'], ...providers.map(({ id, name }) => [id, name] as const)],
        row.providerId,
      ),
    ],
  },
  resources: {
    legend: 'Public-resource reference',
    add: 'Add resource reference',
    note: 'Public guidance, not private production notes. Keep its source and review date current.',
    fields: (name: Naming, row: Row): Value => [
      line(name('title'), 'Resource title', row.title),
      line(name('credit'), 'Public credit', row.credit),
      checkedAt(name, row),
      input(name('reviewBy'), 'Review again by', row.reviewBy, 'date'),
    ],
  },
};

export const referenceRows = (city: TeamCity, kind: keyof typeof kinds): Markup => {
  const { legend, add, note, fields } = kinds[kind];
  // The template's row is drawn with an empty number, so its fields are named `url.` and the like;
  // `addRow` relies on that trailing dot.
  const drawn = (row: Row, number: number | string) =>
    fieldset(
      legend,
      [
        formGrid(fields((key) => `${key}.${number}`, row, city)),
        cluster(
          [
            hint(note),
            button('Remove this reference from this setup', { small: true, attributes: html`data-city-remove` }),
          ],
          { apart: true },
        ),
      ],
      { attributes: html`data-city-row="${number}"` },
    );
  // The hidden field counts as typed when a row is added or removed.
  return html`<div class="stack" data-city-rows>${city.entry[kind].map(drawn)}<template>${drawn({}, '')}</template>
    <input type="hidden" data-city-list>${button(add, { attributes: html`data-city-add` })}</div>`;
};

/**
 * Content of a template is outside the reach of `querySelectorAll`, so the blank row is neither
 * counted nor saved.
 */
const rowsIn = (within: Element) => [...within.querySelectorAll<HTMLElement>('[data-city-row]')];

/**
 * The part before the dot becomes the key, so `url.2` is read as `url`. Controls without a name
 * are skipped.
 */
const valuesOf = (row: Element): Record<string, string> =>
  Object.fromEntries(controlsOf(row).flatMap(({ name, value }) => (name ? [[name.split('.')[0], value]] : [])));

export const referencesIn = (form: HTMLFormElement) => ({ items: rowsIn(form).map(valuesOf) });

const addRow = (list: Element, values: Row = {}): HTMLElement => {
  const blank = list.querySelector('template') as HTMLTemplateElement;
  const row = blank.content.firstElementChild?.cloneNode(true) as HTMLElement;
  // One above the highest number in use, so names never clash with a row still present: rows 0 and
  // 2 give 3, and an empty list gives 0.
  const number = String(Math.max(-1, ...rowsIn(list).map(({ dataset }) => Number(dataset.cityRow))) + 1);
  row.dataset.cityRow = number;
  for (const control of controlsOf(row)) {
    // Cuts the trailing dot, `url.` to `url`, and so must run before the number is appended below.
    const value = values[control.name.slice(0, -1) as keyof Row];
    // An absent or empty value leaves the control as drawn, for example with "manual" as the type.
    if (value) control.value = value;
    if (control.name) control.name += number;
  }
  blank.before(row);
  // Sent after the row is in the list, so that the event can bubble to listeners further up.
  row.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
  return row;
};

/**
 * Updates rows that are being edited with what somebody else has saved. Rows added or changed here stay. The rest is
 * updated, as the next save would otherwise remove the other person's references.
 */
export const followReferences = (form: HTMLFormElement, before: readonly Row[], after: readonly Row[]): void => {
  const list = form.querySelector('[data-city-rows]');
  if (!list) return;
  // Empty values are left out and the entries sorted, so a row with `url: ''` equals one without a
  // url, whatever the order of its keys.
  const says = (row: Row): string =>
    JSON.stringify(
      Object.entries(row)
        .filter(([, value]) => value)
        .sort(),
    );
  const known = new Set(before.map(says));
  const newest = new Set(after.map(says));
  const kept = new Set<string>();
  for (const row of rowsIn(list)) {
    const text = says(valuesOf(row));
    // A row edited here no longer matches its old text in `known`, so it stays even if the other
    // person removed or changed the original.
    if (known.has(text) && !newest.has(text)) row.remove();
    else kept.add(text);
  }
  // A row that was known before but is no longer in the form was removed or edited here, so it is
  // not brought back.
  for (const row of after) if (!known.has(says(row)) && !kept.has(says(row))) addRow(list, row);
};

/** Handles a press on a button that adds or removes a row. */
export const changeRows = (pressed: Element): void => {
  const tool = pressed.closest('[data-city-add], [data-city-remove]');
  // Looked up before the removal below, since a detached button could no longer find its list.
  const list = tool?.closest('[data-city-rows]');
  if (!tool || !list) return;
  if (tool.matches('[data-city-add]')) addRow(list).querySelector('input')?.focus();
  else {
    tool.closest('[data-city-row]')?.remove();
    // The pressed button has gone with its row, so focus needs a new place.
    list.querySelector<HTMLElement>('[data-city-add]')?.focus();
  }
  // Changing the rows from code fires no input event by itself. `followReferences` does not pass
  // here, so merged rows send none.
  list.querySelector('[data-city-list]')?.dispatchEvent(new Event('input', { bubbles: true }));
};
