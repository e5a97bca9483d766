/**
 * The cutover: loads or pastes the old calendar's rows, collects a decision for each, saves them as one batch, and can
 * undo it.
 */

import type { PathRule, Post } from '../../kit/forms/path-form.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, emptyLine, foldList, hint, panel, shortFields, wide } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { CutoverBatch, CutoverPlan, CutoverView } from '../../records/show-queue-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import { choicesIn, planRow, showChosenBoxes } from './plan-rows.ts';

/**
 * Draws the cutover screen from one state object and sends its four forms. Fetched and pasted rows
 * both go through the preview step, which stores the plan together with the rows it was made from.
 * Applying needs that stored plan, because the plan gives the field names to read from the form.
 * Saving and undoing both drop the rows and the plan, so the next save has to start from a new
 * preview.
 */
export interface CutoverState {
  week?: string | undefined;
  end?: string | undefined;
  rows?: unknown;
  plan?: CutoverPlan | undefined;
}

const sourceRange = ({ today }: CutoverView, { week, end }: CutoverState): Value => {
  // Before a preview the range runs from the server's today to the end of that year: 2031-03-14
  // gives 2031-12-31. After one, it is the range that came with the plan.
  const range = shortFields([
    kit.input('week', 'From', week ?? today, 'date', true),
    kit.input('end', 'Through', end ?? `${today.slice(0, 4)}-12-31`, 'date', true),
  ]);
  const pasted = kit.area('sourceRows', 'JSON rows with id, title, date, status, ticket', '', 120_000, true);
  return [
    kit.form('/cutover/fetch', range, 'Read Notion and preview'),
    kit.sub('Paste a Notion export', kit.form('/cutover/preview', [range, pasted], 'Preview pasted rows')),
  ];
};

const planPanel = ({ items, signature }: CutoverPlan, rows: unknown, today: string): Markup => {
  // The plan may hold fewer items than the rows that were sent: 40 rows and 37 items give a hint
  // about 3. Rows that are not an array count as none, so no hint appears.
  const others = Array.isArray(rows) ? rows.length - items.length : 0;
  return panel(`Review ${counted(items.length, 'Notion record')}`, [
    others > 0 && hint(`Not listed: ${counted(others, 'row')}. The date may be outside the range.`),
    kit.form(
      '/cutover/apply',
      [items.map(planRow), kit.input('cutover', 'Staff start using the app on', today, 'date', true)],
      'Save selected shows',
      { signature },
    ),
  ]);
};

const undoOf = ({ id, shows, undo }: CutoverBatch): Value => {
  if (undo)
    return kit.line(
      'Undo result',
      undo.result.map(
        ({ id, state, preserved }) =>
          html`<div>${dotted(id, state, preserved > 0 && `${counted(preserved, 'later edit')} kept`)}</div>`,
      ),
    );
  // One show without a sourceId withholds the undo from the whole batch. A batch with no shows
  // still gets the form, since every() is true for an empty list.
  if (!shows.every(({ sourceId }) => sourceId)) return emptyLine('This import predates field-level undo.');
  const promise = wide(emptyLine('Keeps fields and show work that staff changed after import.'));
  return kit.form('/cutover/undo', promise, 'Undo this import', { id });
};

const batchFold = (batch: CutoverBatch): Markup =>
  recordFold(
    batch.id,
    [`${dayLabel(batch.week)} through ${dayLabel(batch.end)}`, counted(batch.shows.length, 'show')],
    [kit.line('Cutover date', dayLabel(batch.cutover)), undoOf(batch)],
  );

/**
 * Checks the syntax only: a lone number passes and goes on to the preview. A missing field becomes
 * the text "undefined", which is not JSON, so it ends in the same message as a typing error.
 */
const parsed = (text: unknown): unknown => {
  try {
    return JSON.parse(String(text));
  } catch {
    throw new Error('Paste valid JSON for the exported rows.');
  }
};

/** The state changes only after the server has answered, so a failure keeps the current plan. */
const cutoverRules = (state: CutoverState, { api }: ScreenHelpers): PathRule[] => {
  const post = <Answer>(step: string, body: object) => api<Answer>(`/workspace/staff/cutover/${step}`, 'POST', body);
  // Rows and plan are cleared unless next brings new ones, so an old plan is never paired with
  // other rows. Week and end stay as they are unless next names them, which is why undoing passes
  // both as undefined to get the default range back.
  const set = (next: CutoverState) => Object.assign(state, { rows: undefined, plan: undefined }, next);
  const preview = async ({ body: { week, end } }: Post, rows: unknown) => {
    const plan = await post<CutoverPlan>('preview', { week, end, rows });
    set({ week: plan.week, end: plan.end, rows, plan });
  };
  return [
    {
      when: '/cutover/fetch',
      send: async (sent) => preview(sent, (await post<{ rows: unknown }>('fetch', sent.body)).rows),
      message: '',
    },
    {
      when: '/cutover/preview',
      // The text is parsed before preview is called, so bad JSON rejects without any request.
      send: async (sent) => preview(sent, parsed(sent.body.sourceRows)),
      message: '',
    },
    {
      when: '/cutover/apply',
      async send({ body: { cutover, signature }, data, requestId }) {
        const { week, end, rows, plan } = state;
        if (!plan) throw new Error('Preview the rows again.');
        // Week, end and rows come from the state and not from the form, because they must be the
        // ones that the plan was made from. The form gives the decisions, the ticked fields, the
        // cutover date and the signature.
        await post('apply', { week, end, rows, ...choicesIn(data, plan), cutover, signature, requestId });
        set({});
      },
    },
    {
      when: '/cutover/undo',
      async send({ body, requestId }) {
        await post('undo', { ...body, requestId });
        set({ week: undefined, end: undefined });
      },
    },
  ];
};

export const cutoverTool = (state: CutoverState): StaffTool<CutoverView> => ({
  draw: (view) => [
    kit.top('Notion cutover', 'Review each proposed field change before moving show work.'),
    panel('Source range', sourceRange(view, state)),
    state.plan && planPanel(state.plan, state.rows, view.today),
    panel('Saved cutovers', foldList(view.history.map(batchFold), { empty: 'No cutover has been saved yet.' })),
  ],
  mount(section, _view, _place, signal) {
    // Change events bubble, so one listener on the section serves every row.
    section.addEventListener('change', () => showChosenBoxes(section), { signal });
    // The boxes are drawn hidden whatever a select holds by now, so they are matched once without
    // waiting for a change.
    showChosenBoxes(section);
  },
  rules: ({ shell }) => cutoverRules(state, shell),
});
