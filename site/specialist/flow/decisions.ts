/** All approvals that the member has to decide: one at a time, several at once, or on their own pages. */
import { decisionField } from '../../kit/forms/decisions.ts';
import { box, input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { formGrid, linkButton, panel, recordList, recordRow, section } from '../../kit/parts.ts';
import type { Decisions, PendingDecision } from '../../records/flow-records.ts';
import { decisionLabels } from '../shared/flow-words.ts';
import { card, choice, dateLabel, factRows, form, muted, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/**
 * The kind, id and revision travel as hidden fields, so the answer names the exact state of the
 * record that was on screen. No mode is given, so `form` falls back to `save`, and that is how
 * `isBatch` tells these forms from the batch form, although both have the target `decisions`.
 */
const decide = ({ kind, id, revision }: PendingDecision, fields: Value): Markup =>
  form('decisions', [formGrid(fields), words('note', 'Decision note', { optional: true })], `Record ${kind} decision`, {
    data: { decision: kind, id, revision },
  });

/**
 * Yields `false` instead of a card when the item has no dates, since there would be nothing to
 * pick. Missing `dates` or `venueIds` count as empty lists, so a request without venues still
 * offers the full venue list.
 */
const dateCard = (item: PendingDecision, venues: Decisions['venues']): Value => {
  const { dates = [], venueIds = [] } = item;
  const isRequested = ({ id }: { id: string }) => venueIds.includes(id);
  // Requested venues come before the others, and the two opposite filters place each venue exactly
  // once. With venues a, b, c and `venueIds` of [b], the order is the empty "Keep current choice",
  // then b marked as requested, then a and c.
  const places = [
    ['', 'Keep current choice'] as const,
    ...venues.filter(isRequested).map(({ id, name }) => [id, `${name} · requested`] as const),
    ...venues.filter((venue) => !isRequested(venue)).map(({ id, name }) => [id, name] as const),
  ];
  const fields = [
    choice(
      'date',
      'Requested date',
      dates.map((date) => [date, dateLabel(date)]),
    ),
    choice('venueId', 'Venue', places),
    decisionField('status', 'Decision', { approved: 'Approve', declined: 'Decline' }),
  ];
  return dates.length > 0 && card('Decide here', decide(item, fields));
};

const phaseDecisions = {
  passed: 'Pass',
  revision: 'Request changes',
  proof_required: 'Send back and require proof',
  failed: 'Fail',
};

/**
 * Draws one row and leaves the marks that the rest of the tool reads back: `data-flow-row` holds
 * the lower-case search text for `mount`, and `data-decision-item` with `data-revision` wraps the
 * box that `batchItems`, `carryChoices` and `body` look for. Only an item with `bulk` gets that
 * box.
 */
const record = (item: PendingDecision, venues: Decisions['venues']): Markup => {
  const { id, kind, title, show, when, by, owner, blocks, detail, href, revision, bulk } = item;
  const label = decisionLabels[kind];
  const inBatch = `Include in ${label.toLowerCase()} batch`;
  // The visible texts repeat from row to row, so the accessible name adds the title and show. The
  // parameter `words` hides the imported function of the same name inside this helper.
  const named = (words: string) => html`aria-label="${words}: ${title}, ${show}"`;
  return recordRow({
    title: html`<span class="eyebrow">${label}</span><h3>${title}</h3>`,
    line: [show, dateLabel(when), by],
    actions: linkButton(href, 'Open decision', { small: true, attributes: named('Open decision') }),
    body: [
      factRows({ 'Decision owner': owner, 'Holding up': blocks }),
      muted(detail),
      kind === 'date' && dateCard(item, venues),
      kind === 'phase' && card('Record decision', decide(item, decisionField('status', 'Decision', phaseDecisions))),
      bulk &&
        html`<div data-decision-item="${kind}" data-revision="${revision}">${box('batch', inBatch, id, false, named(inBatch))}</div>`,
    ],
    attributes: html`data-id="${id}" data-flow-row="${[show, title, owner, by, label].join(' ').toLowerCase()}"`,
  });
};

/**
 * Reads the `data-flow-mode` that `form` writes; only the batch form below is drawn with the mode
 * `decisions`.
 */
const isBatch = ({ dataset }: HTMLFormElement): boolean => dataset.flowMode === 'decisions';

/** Includes decisions hidden by the search. */
const batchItems = (root: ParentNode): HTMLElement[] => [
  ...root.querySelectorAll<HTMLElement>('[data-decision-item]:has(:checked)'),
];

/**
 * The cast relies on `record`, which puts a box in each `data-decision-item` element. The value of
 * that box is the decision's id.
 */
const boxOf = (item: HTMLElement) => item.querySelector('input') as HTMLInputElement;

/** After a redraw, restores the search and the ticks of decisions with an unchanged revision. */
const carryChoices = (before: HTMLElement, surface: HTMLElement): void => {
  // Either field can be absent, because `draw` shows the search only when there are items. The
  // text is copied only if both pages have one.
  const [old, search] = [before, surface].map((root) => root.querySelector<HTMLInputElement>('[data-flow-search]'));
  if (old && search) search.value = old.value;
  // Maps the id of each ticked decision to the revision it was ticked at. An id ticked at revision
  // 3 and redrawn at 4 compares "3" with "4" and loses its tick; an id that was not ticked finds
  // `undefined` and stays clear.
  const reviewed = new Map(batchItems(before).map((item) => [boxOf(item).value, item.dataset.revision]));
  for (const item of surface.querySelectorAll<HTMLElement>('[data-decision-item]'))
    boxOf(item).checked = reviewed.get(boxOf(item).value) === item.dataset.revision;
};

/**
 * The boxes are in the rows, outside the batch form, so submitting that form does not carry them.
 * `body` therefore gathers them from the document.
 */
export const decisions: FlowTool<Decisions> = {
  draw: ({ items, venues }) =>
    items.length
      ? section('Waiting on a decision', [
          input('', 'Find a decision', '', 'search', html`data-flow-search placeholder="Show, person, or decision"`),
          recordList(items.map((item) => record(item, venues))),
          items.some(({ bulk }) => bulk) &&
            form(
              'decisions',
              muted('Batch approval is available for promotion or general tasks of the same type.'),
              'Approve selected decisions',
              { mode: 'decisions' },
            ),
        ])
      : panel('You’re caught up', muted('Pending decisions for your shows will appear here.')),
  // The order matters: `carryChoices` must restore the search text before `find` runs, or the
  // redrawn list would show all rows under a filled search field.
  mount({ surface, signal, before }) {
    if (before) carryChoices(before, surface);
    const search = surface.querySelector<HTMLInputElement>('[data-flow-search]');
    const rows = [...surface.querySelectorAll<HTMLElement>('[data-flow-row]')];
    const find = (): void => void narrow(rows, search?.value, ({ dataset }) => dataset.flowRow);
    search?.addEventListener('input', find, { signal });
    find();
  },
  // A single decision adds nothing here, as its form already holds its fields. For a batch, each
  // id is paired with the revision from its own row, and an empty selection throws before there is
  // anything to return.
  body(sent) {
    if (!isBatch(sent)) return {};
    const items = batchItems(document).map((item) => ({ id: boxOf(item).value, revision: item.dataset.revision }));
    if (!items.length) throw new Error('Select the decisions you reviewed.');
    return { items };
  },
  // Gives `false` for a single decision, so the message with the count belongs to batches alone.
  saved: ({ saved }, sent) => isBatch(sent) && { message: `${saved} decisions approved.`, approval: true },
};
