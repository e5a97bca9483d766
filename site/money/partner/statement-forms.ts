/** The forms of a shared statement: finance prepares a version, the organizers decide, and finance releases it. */

import { area, checked, consent, hiddenFields, input, required, selectField } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import type { Post } from '../../kit/forms/path-form.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, fold, foldList, formFrame, formGrid, hint, submitButton, wide } from '../../kit/parts.ts';
import type {
  Pair,
  PartnerSettlement,
  StatementSource,
  StatementStep,
  StatementSubmission,
} from '../../records/partner-settlement-records.ts';
import { statementMoney } from '../shared/statement-facts.ts';

/**
 * Builds the forms for each step of a shared statement and turns a posted form back into a request
 * body. Each form carries its action as a hidden field, and bodyOf uses that to choose between a
 * short step and a full submission. Field names are the contract between the two halves: pairs end
 * in A and B, and cost fields end in the cost's position. A change to a name on one side has to be
 * made on the other.
 */
const pairLabels = {
  revenue: 'net receipts in USD',
  fixed: 'guarantee or bonus allocation in USD',
  transfers: 'amount already transferred in USD',
};
/**
 * These names serve three times: as the keys of the labels, as the field names and as the keys for
 * looking up the previous statement's amounts.
 */
const pairNames = Object.keys(pairLabels) as (keyof typeof pairLabels)[];

/**
 * Every action sends the revision it was drawn from. The version goes along only while one is
 * pending, so a first submission has none.
 */
const form = ({ revision, pending }: PartnerSettlement, action: string, body: Value, actions: Markup): Markup =>
  formFrame({
    attributes: html`data-partner-action="${action}" data-key="partner-${action}"`,
    body: [hiddenFields({ action, revision, ...(pending && { version: pending.number }) }), body],
    actions,
  });

/**
 * Required unless the caller passes something else as the last argument; the transfer evidence
 * passes nothing and so becomes optional.
 */
const passage = (name: string, label: string, value = '', extra = required): Markup =>
  wide(area(name, label, value, html`maxlength="3000" rows="2" ${extra}`));

/**
 * A text field with a decimal keypad, not a number field, so the browser hands over what was typed
 * without interpreting it.
 */
const decimal = (name: string, label: string, value: Value, extra = required): Markup =>
  input(name, label, value, 'text', html`inputmode="decimal" autocomplete="off" ${extra}`);

/** The name of K.X.'s field ends in A, that of the co-promoter's in B. */
const pairFields = (name: string, label: string, pair?: Pair, extra = required): Value => [
  decimal(`${name}A`, `K.X. ${label}`, pair && (pair.kx / 100).toFixed(2), extra),
  decimal(`${name}B`, `Co-promoter ${label}`, pair && (pair.partner / 100).toFixed(2), extra),
];

/**
 * Identifies a cost's fields, so that a redraw restores their typing even if another cost was added or removed above.
 */
const knownAs = (name: string): Markup => html`data-known-as="${name}"`;

/**
 * Each form appears only if the view grants that right, and more than one can show at once. They
 * differ in action and each needs its own confirmation.
 */
export const decisionForms = (view: PartnerSettlement): Value => [
  view.canApprove &&
    form(
      view,
      'approve',
      consent('confirm', 'I approve these exact shared figures and terms.'),
      submitButton('Approve this statement version'),
    ),
  view.canRequestChanges &&
    fold(
      'Request a change',
      form(
        view,
        'request_changes',
        [passage('note', 'Requested change'), consent('confirm', 'Send this change back for a new version.')],
        button('Request changes to this version', { submit: true }),
      ),
    ),
  view.canRelease &&
    form(
      view,
      'release',
      consent('confirm', 'I verified both organizer approvals and release this exact statement.'),
      submitButton('Release approved statement'),
    ),
];

/**
 * Field names use the position, while the cost's id sits on the surrounding block. bodyOf counts
 * these blocks in document order to find the position again, so there must be exactly one block
 * per cost, in the order of the list.
 */
const costRow = (
  { draftLines = [] }: PartnerSettlement,
  cost: StatementSource['costs'][number],
  at: number,
): Markup => {
  // A draft line with this id means that the cost was included before. Its absence leaves the box
  // unticked and the fields blank.
  const line = draftLines.find(({ id }) => id === cost.id);
  // These attributes take the place of the default required, so a cost that is not shared can be
  // left blank. They also tie each field to the include box of its own row.
  const attributesOf = (name: string) => html`${knownAs(name)} ${chooses(`include${at}`)}`;
  return fold(
    `${cost.label} / ${statementMoney(cost.amount)}`,
    formGrid(
      [
        wide(checked(`include${at}`, 'Include this shared expense', line !== undefined, knownAs('include'))),
        wide(
          input(
            `label${at}`,
            'Partner-facing cost label',
            line?.label,
            'text',
            html`maxlength="200" ${attributesOf('label')}`,
          ),
        ),
        pairFields(`cost${at}`, 'amount already paid', line?.paid, attributesOf('cost')),
        passage(`evidence${at}`, 'Partner-facing expense evidence summary', line?.evidence, attributesOf('evidence')),
      ],
      { columns: 2, short: true },
    ),
    { attributes: html`data-partner-cost="${cost.id}" data-key="${cost.id}"` },
  );
};

export const statementForm = (view: PartnerSettlement): Markup => {
  const { choices = [], costs = [] } = view;
  // A new version starts from the pending statement, or else from the last released one. Without
  // either, the fields start blank.
  const from = (view.pending ?? view.released.at(-1))?.statement;
  const organizations = [
    ['', 'Choose an accepted co-promoter'] as const,
    ...choices.map(({ id, name }) => [id, name] as const),
  ];
  // The first option has an empty value, so with required set the browser won't submit until an
  // organization is chosen. Stored values are converted for typing: a share of 6250 basis points
  // shows as 62.5, and an amount of 12345 cents as 123.45.
  const fields = [
    wide(
      selectField('organizationId', 'Co-promoter organization', organizations, view.organizationId, {
        attributes: required,
      }),
    ),
    passage('agreement', 'Shared terms or agreed reference', from?.agreement),
    passage('scope', 'Included and excluded income and costs', from?.scope),
    wide(
      hint(
        'After fixed allocations, a positive remainder uses the profit shares and a negative remainder uses the loss shares. K.X.’s share rounds to the nearest cent and the co-promoter gets the balance.',
      ),
    ),
    decimal('profitPercent', 'K.X. agreed profit share (%)', from && from.profitBps / 100),
    decimal('lossPercent', 'K.X. agreed loss share (%)', from && from.lossBps / 100),
    pairNames.map((name) => pairFields(name, pairLabels[name], from?.[name])),
    passage('revenueEvidence', 'Partner-facing revenue evidence summary', from?.revenueEvidence),
    passage(
      'transferEvidence',
      'Partner-facing prior transfer evidence / if applicable',
      from?.transferEvidence,
      nothing,
    ),
  ];
  // The position given to each cost row here is the number that ends up in its field names,
  // starting at 0.
  return form(
    view,
    'submit',
    [
      html`<p>
        Current net revenue after recorded exclusions and deductions: <strong>${statementMoney(view.netRevenue)}</strong>.
        Enter both parties’ actual amounts, including explicit zeroes. Consult the private ledger for source records.
      </p>`,
      formGrid(fields, { columns: 2, short: true }),
      html`<h3>Choose shared expenses and identify who paid</h3>`,
      foldList(
        costs.map((cost, at) => costRow(view, cost, at)),
        { empty: 'No approved costs are recorded for this show.' },
      ),
      passage('revisionNote', 'Why this version is being submitted'),
      consent('confirm', 'I checked the figures and the exact shared fields for both organizers.'),
    ],
    submitButton('Send statement to both organizers'),
  );
};

/** The request body of a form: amounts as they were typed, and only the ticked costs. */
export const bodyOf = ({ form, data }: Pick<Post, 'form' | 'data'>): StatementStep | StatementSubmission => {
  // A field that is not in the form reads as empty text, not as the word null.
  const text = (name: string): string => String(data.get(name) ?? '');
  // Joins the two fields of a pair again: revenueA goes to kx and revenueB to partner.
  const pair = (name: string) => ({ kx: text(`${name}A`), partner: text(`${name}B`) });
  // These fields are shared by all actions. A ticked confirmation is recognised by being present
  // at all, since an unticked box isn't posted. A form without a note field gives null, which
  // stays distinct from a note left empty.
  const step: StatementStep = {
    action: text('action'),
    revision: Number(text('revision')),
    version: data.has('version') ? Number(text('version')) : undefined,
    confirm: data.has('confirm'),
    note: data.has('note') ? text('note') : null,
  };
  // Approving, requesting changes and releasing need no more than this. Only a submission has the
  // figures and costs read below.
  if (step.action !== 'submit') return step;
  // The position counts every cost block, ticked or not, before the unticked ones are dropped.
  // With three costs of which the first and third are ticked, the result has two entries, read
  // from the fields ending in 0 and 2. Counting only ticked blocks would pair the third cost with
  // the second one's fields.
  return {
    ...step,
    ...textsOf(data, 'organizationId', 'agreement', 'scope', 'profitPercent', 'lossPercent'),
    ...textsOf(data, 'revenueEvidence', 'transferEvidence', 'revisionNote'),
    revenue: pair('revenue'),
    fixed: pair('fixed'),
    transfers: pair('transfers'),
    expenses: [...form.querySelectorAll<HTMLElement>('[data-partner-cost]')].flatMap(({ dataset }, at) =>
      data.has(`include${at}`)
        ? {
            id: dataset.partnerCost,
            label: text(`label${at}`),
            paid: pair(`cost${at}`),
            evidence: text(`evidence${at}`),
          }
        : [],
    ),
  };
};
