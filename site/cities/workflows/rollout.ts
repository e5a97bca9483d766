/** The rollout: each workflow is moved from the old calendar through a trial and a review, and can be moved back. */

import { sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { emptyLine, facts, foldList, linkButton, panel, stamp, wide } from '../../kit/parts.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { RolloutView, RolloutWorkflow } from '../../records/workflow-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';

/**
 * Stands in for the status of a workflow without a record. It is also compared with stored
 * statuses and shown on the stamp, so changing the text changes more than a label.
 */
const unbegun = 'notion primary';
const onTrial = 'K.X trial';

/**
 * Picks the forms that fit the current status. Before a trial there is only the start form. During
 * one there is the review and, once a review is saved, the switch to primary. Any begun workflow
 * can be rolled back, which is all that is left after the trial.
 */
const formsOf = ({ kind, evidence, record }: RolloutWorkflow, { today, people }: RolloutView): Value => {
  const { status = unbegun, owner, review } = record?.data ?? {};
  // Each step posts to the same path, and the action tells them apart. The revision of the record
  // goes along, and is undefined while there is no record.
  const step = (action: string, label: string, fields: Value, noteLabel: string, note = '') =>
    kit.form('/rollout', [fields, kit.area('note', noteLabel, note, 1800, action === 'rollback')], label, {
      kind,
      revision: record?.revision,
      action,
    });
  if (status === unbegun) {
    const fields = [
      kit.input('start', 'Date the trial began', today, 'date', true),
      kit.people('owner', 'Trial owner', people, owner, true),
    ];
    return step('trial', 'Start trial', fields, 'Trial handoff plan');
  }
  // The boxes share one name and start ticked. A browser sends just the ticked ones, so unticking
  // a box leaves that piece of evidence out of the review.
  const ticks = evidence.map(
    ({ id, title }) =>
      html`<label class="checkbox-line"><input type="checkbox" name="evidence" value="${id}" checked>${title}</label>`,
  );
  const reviewed = [kit.input('through', 'Review through', today, 'date', true), ticks.length > 0 && wide(ticks)];
  // The note of an earlier review is filled in again, so saving a second review starts from the
  // first text.
  return [
    status === onTrial && [
      step('review', 'Save trial review', reviewed, 'What worked, what still needs follow-up', review?.note),
      review && step('primary', 'Make K.X primary', '', 'Cutover handoff note'),
    ],
    kit.sub('Rollback', step('rollback', 'Make Notion primary again', '', 'Reason for going back to Notion')),
  ];
};

/**
 * Draws a workflow as a fold with its facts, its forms and its history in reverse order, the last
 * entry first.
 */
const workflowFold = (workflow: RolloutWorkflow, view: RolloutView): Markup => {
  // The defaults let a workflow without a record be drawn like the others: it reads as not begun
  // and has an empty history.
  const { status = unbegun, start, review, history = [] } = workflow.record?.data ?? {};
  // Just the first two statuses are listed, so "K.X trial" gives "in_progress" and any status
  // other than these two counts as live.
  const state = { [unbegun]: 'inactive', [onTrial]: 'in_progress' }[status] ?? 'live';
  return recordFold(
    workflow.kind,
    [workflow.label],
    [
      facts([
        ['Trial owner', workflow.owner],
        ['Current workspace', workflow.source],
        ['Trial began', dayLabel(start)],
        ['Review through', dayLabel(review?.through)],
        ['Completed show workflows', review?.shows.length],
        ['Review', review?.note],
      ]),
      formsOf(workflow, view),
      facts(history.toReversed().map(({ at, action, note }) => [`${dayLabel(at)} · ${action}`, note || '—'])),
    ],
    { stamp: stamp(state, status) },
  );
};

export const rollout: StaffTool<RolloutView> = {
  // Two independent panels. The restore form posts to the same path as the workflow steps, with
  // the action "restore" and no kind or revision. It is replaced by a hint while view.configured
  // is false.
  draw: (view) => [
    kit.top(
      'Workflow rollout',
      'Trial a workflow, review the completed work, then choose where the crew should work.',
      linkButton('#/work/staff/cutover', 'Notion import'),
    ),
    panel('Staging restore', [
      facts([
        ['Verified at', instantLabel(view.restored?.restoredAt)],
        ['Production workspaces restored', view.restored?.shows],
      ]),
      view.configured
        ? kit.form(
            '/rollout',
            kit.area('receipt', 'Signed receipt from the staging restore', '', 12_000, true),
            'Verify restore receipt',
            { action: 'restore' },
          )
        : emptyLine('Set the restore verification key on the app server to register a staging restore.'),
    ]),
    panel('Workflows', foldList(view.workflows.map((workflow) => workflowFold(workflow, view))), {
      attributes: sentByButton,
    }),
  ],
};
