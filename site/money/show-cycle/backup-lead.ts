/** The backup for a show's lead, and what they would take over. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { sentByButton } from '../../kit/forms/form-controls.ts';
import type { Value } from '../../kit/markup.ts';
import { actions, asTyped, emptyLine, facts, foldList, hint, linkButton, panel, split } from '../../kit/parts.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { BackupLeadPlan, DueWork } from '../../records/show-cycle-records.ts';
import { datedLines, scheduleLines } from '../shared/schedule-lines.ts';
import { operationsLink, quiet, showLine } from '../shared/staff-page-parts.ts';

/**
 * Serves lead and backup alike; a missing person reads "Unassigned".
 */
const named = (person: BackupLeadPlan['lead']): string =>
  person ? `${person.name} · @${person.username}` : 'Unassigned';

/**
 * Turns each piece of work into the pair of day and text that `datedLines` expects. Without
 * `empty`, an empty list draws nothing at all, so the caller leaves out the "Waiting on" heading
 * itself.
 */
const workLines = (work: DueWork[], empty?: string): Value =>
  datedLines(
    work.map(({ due, title }) => [dayLabel(due), title]),
    empty,
  );

/**
 * Both forms post to the same address and are told apart by `action`: `assign` sends the chosen
 * person and note, `remove` has no fields.
 */
const planning = ({ revision, projectRevision, backup, note, members }: BackupLeadPlan, { show }: StaffPlace) => {
  const to = kit.showPath(show, 'backup-lead');
  // Both revisions are taken from the view being drawn and go along with either form. A form that
  // left one out would no longer say which state of the plan and the project it was based on.
  const revisions = { revision, projectRevision };
  // The fields start from the saved plan, so changing just the note keeps the present backup
  // selected. With no backup yet, the selected id is undefined.
  const fields = [
    kit.people('owner', 'Backup lead', members, backup?.id, true),
    kit.area('note', 'Current handoff instructions', note, 1800),
  ];
  // Removal is offered only while a backup is assigned. `quiet` clears the button's kind, so that
  // it does not compete with "Save backup".
  return kit.sub('Assign or change backup', [
    kit.form(to, fields, 'Save backup', { ...revisions, action: 'assign' }),
    backup && kit.form(to, '', 'Remove backup assignment', { ...revisions, action: 'remove' }, quiet),
  ]);
};

/**
 * Changes nothing by itself: it explains the handoff and links to the lead page with its `handoff`
 * panel named in the query.
 */
const transfer = ({ show }: StaffPlace) =>
  kit.sub('Transfer show-day command', [
    hint(
      'Keep promoter ownership and phase access. Review the incoming confirmed assignment, effective time and outstanding work in Lead Desk.',
    ),
    actions(linkButton(path`#/work/lead/${show}?panel=handoff`, 'Review timed show-day handoff')),
  ]);

/**
 * The facts are drawn for every reader, whereas planning and transfer depend on separate
 * permissions: a person may have one, both or neither.
 */
export const backupLead: StaffTool<BackupLeadPlan> = {
  draw(view, place) {
    const { show } = place;
    // `canPlan` chooses between the planning forms and the line saying that the plan can only be
    // reviewed. `canTransfer` governs both the operations link at the top and the handoff section.
    // The activation time is shown in the zone of the reader's device.
    const { lead, backup, activatedAt, note, canPlan, canTransfer, tasks, waiting, schedule } = view;
    return [
      kit.showTop('Backup lead', showLine(view), canTransfer && operationsLink(show)),
      split(
        [
          panel('Lead and backup', [
            facts([
              ['Current lead', named(lead)],
              ['Backup', named(backup)],
              ['Activated', activatedAt && instantLabel(activatedAt, { zone: 'device' })],
              ['Handoff notes', note && asTyped(note)],
            ]),
            !canPlan && emptyLine('You can review this plan. Activation requires a confirmed incoming Show Lead.'),
            foldList([canPlan && planning(view, place), canTransfer && transfer(place)], { attributes: sentByButton }),
          ]),
          panel('Open work', [
            workLines(tasks, 'No open assignments.'),
            waiting.length > 0 && kit.sub('Waiting on', workLines(waiting)),
          ]),
        ],
        panel('Run of show', scheduleLines(schedule, 'No running order saved.')),
      ),
    ];
  },
};
