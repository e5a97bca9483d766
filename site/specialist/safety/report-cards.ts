/** A private report: the form in which it is written, and its card with the receipt and the review. */

import { clockControl } from '../../kit/forms/clock-fields.ts';
import { area, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { unbroken } from '../../kit/parts/parted.ts';
import {
  actions,
  asTyped,
  button,
  dotted,
  facts,
  fold,
  foldList,
  formGrid,
  hint,
  note,
  section,
  stamp,
  submitButton,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import type { SafetyReport, SafetyShowView } from '../../records/safety-records.ts';
import { personChoices, personLabel, timeLabel } from '../shared/desk-words.ts';
import { documentField } from '../shared/private-documents.ts';
import { usualDay } from './report-day.ts';
import { safetyForm } from './safety-frame.ts';

/**
 * For a field that has to be filled before submission. The draft button's `formnovalidate` skips
 * that check, but the limit on the length of typing holds for drafts too.
 */
const needed = (longest: number): Markup => html`required maxlength="${longest}"`;

/**
 * If the chosen reviewer is no longer available, nobody is preselected: a private report must not go to the first of
 * the list.
 */
const reviewerField = (label: string, reviewers: SafetyShowView['reviewers'], chosen?: string): Markup => {
  // Undefined means that there is no earlier choice, as in a new report, and nobody is gone. An
  // empty string, from a draft without a reviewer, matches nobody and counts as gone.
  const isGone = chosen !== undefined && !reviewers.some(({ id }) => id === chosen);
  // The empty choice comes first and is added only if it is needed. As the select is required, its
  // empty value holds back the submission until somebody is picked: with ines and rafa in the
  // list, a report for ruth starts on the empty choice.
  const choices = [...(isGone ? [['', 'Choose a current reviewer'] as const] : []), ...personChoices(reviewers)];
  return selectField('reviewerId', label, choices, isGone ? '' : chosen, { attributes: html`required` });
};

/** Without a `report`, the form creates one; with `help`, it creates a request for assistance. */
export const reportForm = ({ event, reviewers }: SafetyShowView, help: boolean, report?: SafetyReport): Markup =>
  safetyForm(
    'save',
    report?.id ?? (help ? 'help' : 'new'),
    [
      hint(
        help
          ? 'For immediate needs, use the supplied venue procedure first. This records a private assistance request for later acknowledgement.'
          : 'Only factual details needed for follow-up. A draft stays private to u; submission opens it to the stated reviewers.',
      ),
      formGrid(
        [
          input('day', 'Date · required to submit', report?.day || usualDay(event), 'date', html`required`),
          html`<label>Time · ${eventLocalTimeLabel(event.timeZone)} · required to submit${clockControl('time', report?.time, true)}</label>`,
          input('location', 'Location / coverage zone · required to submit', report?.location, 'text', needed(300)),
          area(
            'body',
            `${help ? 'Assistance needed' : 'What happened? Facts only'} · required to submit`,
            report?.body,
            needed(4000),
          ),
          !help && [
            area(
              'immediate',
              'Action already taken · required to submit (state “none” if applicable)',
              report?.immediate,
              needed(2000),
            ),
            area(
              'involved',
              'Involved-party details · optional; only what is necessary',
              report?.involved,
              html`maxlength="1500"`,
            ),
          ],
          reviewerField('Send to named reviewer', reviewers, report?.reviewerId),
        ],
        { columns: 3 },
      ),
    ],
    [
      button('Save private draft', { submit: true, name: 'draft', value: '1', attributes: html`formnovalidate` }),
      submitButton(help ? 'Submit assistance request' : 'Submit private report'),
    ],
    html`data-report="${report?.id}" ${help && html`data-help`}`,
    hint(
      'Add necessary PDF or image evidence after saving a draft. Unsaved typing stays only in this signed-in tab. Save a private draft before closing or reloading. Evidence is never saved to device storage.',
    ),
  );

/**
 * Makes the forms that act on an existing report. Several cards can have the same kind of form on
 * one page, so the id is part of the key: the transfer of report `sent` has the key
 * `handoff-sent`. The sender reads `data-report` to find the report's revision and to build the
 * path, here `/report/sent/handoff`.
 */
const formOn =
  ({ id }: SafetyReport) =>
  (action: string, key: string, body: Value, label: string): Markup =>
    safetyForm(action, `${key}-${id}`, body, submitButton(label), html`data-report="${id}"`);

/**
 * Drawn on every card, drafts included. Only a report that has left the draft state warns of a
 * reviewer who is no longer assigned; a draft that can be edited asks for a current one in its own
 * form.
 */
const receipt = (report: SafetyReport, zone: string): Markup =>
  section(
    'Handoff receipt',
    [
      !report.reviewerCurrent &&
        report.status !== 'draft' &&
        note('warning', 'Reviewer no longer assigned. A current show lead or admin must transfer this report.'),
      html`<p>Named reviewer: ${personLabel(report.recipient)}<br>Acknowledged: ${recordedLabel(report.acknowledgedAt, zone)}</p>`,
      report.response && asTyped(`Follow-up: ${report.response}`),
      report.handoffs.map(({ at, reason }) =>
        asTyped([html`<b>Transferred ${recordedLabel(at, zone)}</b><br>`, reason]),
      ),
    ],
    { level: 3 },
  );

/**
 * The steps of a reader who may review. To acknowledge and to follow up is for the named reviewer
 * alone, one after the other, while a transfer is offered to whoever gets this part of the card.
 * The referral also needs `canModerate`.
 */
const review = ({ reviewers, canModerate }: SafetyShowView, report: SafetyReport, reader: string): Value => {
  const form = formOn(report);
  // False for anybody but the named reviewer, so neither comparison below can hold for others. For
  // the named one it is the status: `submitted` offers the acknowledgement, `acknowledged` the
  // follow-up, and another status neither.
  const asNamed = report.reviewerId === reader && report.status;
  // The field starts on the present reviewer if they are still in the list, so the reader has to
  // change it to hand the report over. If they are gone, it starts empty.
  const transfer = [
    reviewerField('Recipient', reviewers, report.reviewerId),
    area('reason', 'Minimum handoff context · required', '', needed(1500)),
  ];
  // An earlier referral changes only the label of the button. The summary is asked for and
  // required either way.
  const referral = [
    hint(
      'Only the summary u enter is copied into the admin safety inbox. Evidence is not copied. This is separate from immediate safety action.',
    ),
    area('summary', 'Minimum relevant moderation context · required', '', needed(3000)),
  ];
  return [
    asNamed === 'submitted' && form('acknowledge', 'ack', '', 'Acknowledge this handoff'),
    asNamed === 'acknowledged' &&
      form(
        'resolve',
        'resolve',
        area('response', 'Factual follow-up / resolution · required', '', needed(2000)),
        'Record follow-up',
      ),
    foldList([
      fold('Transfer to another authorized reviewer', form('handoff', 'handoff', transfer, 'Send named handoff')),
      canModerate &&
        fold('Separate community moderation referral', [
          form(
            'moderation',
            'moderation',
            referral,
            report.moderationId ? 'View existing referral receipt' : 'Create private moderation referral',
          ),
        ]),
    ]),
  ];
};

/**
 * A report that can be edited is drawn as its form, another as plain facts. Passing `report.help`
 * on keeps a request for assistance what it is: without it, the form would ask for the two fields
 * of an incident and lose `data-help`, from which the sender takes `help`.
 */
export const reportCard = (view: SafetyShowView, report: SafetyReport, reader: string, open: boolean): Markup => {
  const { id, status, title, day, time, canEdit, files } = report;
  // For recorded moments, such as when the report was saved. The day and time of the incident are
  // shown as they were written, without a zone.
  const zone = view.event.timeZone;
  // A form of its own, as evidence is written to a path below a report that already has an id. The
  // sender reads the fields by the names `evidence` and `necessary`, so these must change on both
  // sides together.
  const evidence = [
    documentField('evidence', 'Necessary evidence · PDF or image, up to 4 MB each'),
    consent('necessary', 'This evidence is necessary for private follow-up.'),
  ];
  // Editing and reviewing have separate conditions. A draft with `canEdit` and without `canReview`
  // gets the form, the upload and the receipt; a submitted report with `canReview` alone gets the
  // facts, the receipt and the review. Files are buttons whose address is in `data-safety-file`,
  // which the room's click listener passes to the download.
  return fold(
    dotted(title, unbroken(dayLabel(day, { empty: 'Undated draft' })), unbroken(timeLabel(time))),
    [
      hint(
        html`Receipt ${id} · saved ${recordedLabel(report.created, zone)}<br>Reporter: ${personLabel(report.owner)}`,
      ),
      canEdit
        ? reportForm(view, report.help, report)
        : facts([
            ['Location', report.location],
            ['Facts', asTyped(report.body)],
            ['Action taken', asTyped(report.immediate || 'Not provided')],
            ['Necessary involved-party details', asTyped(report.involved)],
          ]),
      files.length > 0 &&
        actions(
          files.map(({ href, name }) =>
            button(`Download private evidence · ${name}`, { attributes: html`data-safety-file="${href}"` }),
          ),
        ),
      canEdit && formOn(report)('attachment', 'upload', evidence, 'Attach private evidence'),
      receipt(report, zone),
      report.canReview && status !== 'draft' && review(view, report, reader),
    ],
    {
      stamp: stamp(status === 'acknowledged' ? 'in_review' : status, status),
      open,
      attributes: html`id="report-${id}" data-safety-details="${id}" data-id="${id}"`,
    },
  );
};
