/** The rows of a cutover's plan: a decision for each, and a group of fields for each decision. */
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import { dotted, fieldset } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CutoverField, CutoverItem, CutoverPlan } from '../../records/show-queue-records.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import './cutover.css';

/** The label for "create", in the states that allow it. */
const creating = new Map([
  ['check same-day shows', 'Create separate draft after checking'],
  ['new private draft', 'Create private draft'],
]);

/**
 * A state that is not listed here has no tone of its own: planRow then passes the state itself in
 * its place.
 */
const tones = new Map([
  ['new private draft', 'ready'],
  ['matches an existing show', 'ready'],
  ['check same-day shows', 'needs_review'],
  ['date conflict', 'conflict'],
]);

/**
 * Drawing and reading share these two functions, since choicesIn has to look up exactly the names
 * that planRow drew. A source with the id 7 gives row-7, and its field title gives field-7:title.
 */
const decisionName = ({ source }: CutoverItem): string => `row-${source.id}`;
/**
 * The name leaves out the decision, so two boxes of one row can hold the same name. They stay
 * apart only because every box but the chosen one is disabled.
 */
const fieldName = ({ source }: CutoverItem, key: string): string => `field-${source.id}:${key}`;

/**
 * Lists the choices of a row, each with the fields it can change. choicesIn calls it again to find
 * the fields of the decision that was sent. A candidate on another date is no choice: for a source
 * on the 5th, a show on the 6th appears only under the conflicting dates.
 */
const optionsOf = ({ source, state, candidates, draftFields }: CutoverItem) => {
  const create = creating.get(state);
  return [
    { value: 'skip', label: 'Skip', fields: [] },
    ...(create ? [{ value: 'create', label: create, fields: draftFields }] : []),
    ...candidates
      .filter(({ date }) => date === source.date)
      .map(({ id, title, kind, fields }) => ({ value: id, label: `Use ${title} · ${kind}`, fields })),
  ];
};

/**
 * A field that is not editable gets no checkbox, so its key is never among those that choicesIn
 * returns.
 */
const fieldLine = (item: CutoverItem, { key, label, editable, before, after }: CutoverField, ticked: boolean): Markup =>
  html`<div class="cutover-field">
    ${
      editable
        ? html`<label class="checkbox-line"><input type="checkbox" name="${fieldName(item, key)}" value="1" ${ticked && html`checked`}>${label}</label>`
        : html`<strong>${label}</strong>`
    }
    <p><span>${before || 'Blank'}</span> → <span>${after || 'Blank'}</span></p>
  </div>`;

/**
 * The fields of a new draft start ticked and those of an existing show unticked, so a change to an
 * existing show has to be picked field by field. Every box starts disabled because the decision
 * starts at skip.
 */
export const planRow = (item: CutoverItem): Markup => {
  const { source, state, candidates } = item;
  const options = optionsOf(item);
  const dates = candidates.map(({ title, date }) => html`<div>${dotted(title, dayLabel(date))}</div>`);
  const boxes = options
    .filter(({ fields }) => fields.length > 0)
    .map(({ value, fields }) =>
      fieldset(
        'Field comparison',
        fields.map((field) => fieldLine(item, field, value === 'create')),
        { attributes: html`data-key="${value}" data-cutover-box="${value}" hidden disabled` },
      ),
    );
  return html`<div class="cutover-row agency-wide" role="group" aria-label="${source.title}" data-key="${source.id}">
    <div class="stack tight">
      <p class="cutover-source"><small>${dotted(dayLabel(source.date), source.status)}</small> <strong>${source.title}</strong> ${kit.badge(tones.get(state) ?? state, state)}</p>
      ${candidates.some(({ date }) => date !== source.date) && kit.line('Conflicting dates', dates)}
      ${source.ticket && !httpsAddress(source.ticket) && kit.line('Ticket without https://', source.ticket)}
    </div>
    ${selectField(
      decisionName(item),
      'Decision',
      options.map(({ value, label }) => [value, label] as const),
      'skip',
    )}
    ${boxes}
  </div>`;
};

/** Shows only the fields of each row's decision. The others are disabled, so they are not sent. */
export const showChosenBoxes = (section: Element): void => {
  for (const box of section.querySelectorAll<HTMLFieldSetElement>('[data-cutover-box]')) {
    // Looks for the select in the box's parent, so a box has to stay a direct child of its row.
    const isChosen = box.parentElement?.querySelector('select')?.value === box.dataset.cutoverBox;
    Object.assign(box, { hidden: !isChosen, disabled: !isChosen });
  }
};

/** An id may contain any character, so field names are built from the plan instead of being parsed. */
export const choicesIn = (data: FormData, { items }: CutoverPlan) => {
  const bySource = <Value>(read: (item: CutoverItem) => Value) =>
    Object.fromEntries(items.map((item) => [item.source.id, read(item)]));
  // A row without a select in the data counts as skipped. If row 7 is sent as create with only
  // title ticked, the result has decisions 7: create and fields 7: title; a skipped row gets an
  // empty list.
  const decisionOf = (item: CutoverItem) => String(data.get(decisionName(item)) ?? 'skip');
  return {
    decisions: bySource(decisionOf),
    fields: bySource((item) =>
      (optionsOf(item).find(({ value }) => value === decisionOf(item))?.fields ?? [])
        .map(({ key }) => key)
        .filter((key) => data.has(fieldName(item, key))),
    ),
  };
};
