/** Open replies and handoffs of a show, and the follow-ups of all shows. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { joinedBy } from '../../kit/parts/extras.ts';
import { dotted, facts, foldList, linkButton, panel, recordList, recordRow, toned, wide } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AllWaitingView, WaitingRow, WaitingView } from '../../records/workflow-records.ts';
import { buttonRow, recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

/**
 * Words a follow-up date for both tools below, measured against the day that the view supplies and
 * not the browser's clock.
 */
const dueText = (due: string, today: string): Value => {
  // Must come first: an empty text sorts before any date and would be shown as overdue.
  if (!due) return 'No follow-up date';
  // Dates are compared as text, which works for the year-month-day form: "2030-05-09" is before
  // "2030-05-10" and so overdue. A follow-up due today is not overdue yet.
  return due < today ? toned('stopped', `Overdue · ${dayLabel(due)}`) : `Due ${dayLabel(due)}`;
};

/**
 * Draws one open reply or handoff as a fold, with the link to its work and its log in reverse
 * order. Those who can edit also get a form, filled with the current owner, date and next action.
 * It sends the row's id and revision.
 */
const waitingFold = (row: WaitingRow, view: WaitingView, { show }: StaffPlace): Markup => {
  const { id, revision, label, section } = row;
  // These two sections have staff pages of their own. Any other section is taken as a tab of the
  // show's operations, so "booking" leads to "#/operations/", the show and "/booking".
  const isStaffTab = section === 'booking-grid' || section === 'handoffs';
  const href = isStaffTab ? kit.showLink(show, section) : path`#/operations/${show}/${section}`;
  return recordFold(
    id,
    [row.title, label],
    [
      facts([
        ['Waiting on', row.waitingOn],
        ['Next action', row.action],
        ['Owner', row.ownerName],
        ['When', dueText(row.due, view.today)],
      ]),
      buttonRow(linkButton(href, `Open ${label.toLowerCase()} work`)),
      facts(row.updates.toReversed().map(({ at, note }) => [dayLabel(at), note])),
      view.edit &&
        kit.form(
          kit.showPath(show, 'waiting'),
          [
            kit.people('owner', 'Next-action owner', view.team, row.owner),
            kit.input('due', 'Follow up on', row.due, 'date'),
            wide(kit.input('next', 'Next action', row.action, 'text', true)),
            kit.area('note', 'Log contact or a handoff'),
          ],
          'Save follow-up',
          { id, revision },
        ),
    ],
  );
};

export const showWaiting: StaffTool<WaitingView> = {
  // The show comes from the place and not from the rows, and is needed for both the links and the
  // path of the forms. Rows keep the order in which the view lists them.
  draw: (view, place) => [
    kit.showTop('Waiting on', view.title, linkButton('#/work/staff/waiting', 'All follow-ups')),
    panel(
      'Replies and next actions',
      foldList(
        view.rows.map((row) => waitingFold(row, view, place)),
        { empty: 'No replies or handoffs waiting on this show.' },
      ),
    ),
  ],
};

export const allWaiting: StaffTool<AllWaitingView> = {
  // A list to read, without forms: each row links to the waiting page of its show, where the
  // follow-up is edited. Here show is a text to display, and eventId is what the link needs.
  // Mixing them up would break the link.
  draw: ({ today, rows }) => [
    kit.top('Waiting on', 'Follow-ups across the shows you manage.'),
    panel(
      'Upcoming and overdue',
      recordList(
        rows.map(({ title, show, action, ownerName, due, eventId }) =>
          recordRow({
            title,
            line: joinedBy(html`<br>`, [dotted(show, action), dotted(ownerName, dueText(due, today))]),
            onward: linkButton(kit.showLink(eventId, 'waiting'), 'Review follow-up'),
          }),
        ),
        { empty: 'No replies or handoffs waiting.' },
      ),
    ),
  ],
};
