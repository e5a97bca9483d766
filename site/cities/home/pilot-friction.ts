/** Problems during a pilot: their reports, the fixes, and the second walkthrough that verifies a fix. */

import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { facts, foldList, linkButton, panel } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { PilotView } from '../../records/staff-home-records.ts';
import { frictionCategories, frictionStates } from '../shared/friction-words.ts';
import { buttonRow, recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace } from '../shared/staff-tool.ts';

/**
 * Draws one report, with follow-up forms for members who may triage. `taskId` steers the layout:
 * without one, the triage form also asks for a fix owner and a deadline; with one, those two
 * fields go and a link to the assignment appears. The form starts from the saved status and note,
 * so saving one change keeps the other.
 */
const reportFold = (report: PilotView['friction'][number], view: PilotView, { shell, show }: StaffPlace): Markup => {
  const { category, status, detail, note, taskId, verified } = report.data;
  const to = kit.showPath(show, 'pilot');
  // Four things must hold before the second check is offered: the report is resolved, it has a
  // task, it isn't verified yet, and the viewer is not its owner. So the owner never gets the form
  // for their own report. Once `verified` is set the form goes, and its note shows among the
  // facts. The form also sits inside the `canTriage` block, so that right is needed as well.
  const awaitsCheck = status === 'resolved' && taskId && !verified && report.owner !== shell.userId();
  return recordFold(
    report.id,
    [capitalised(category)],
    [
      facts([
        ['What happened', detail],
        ['Next step', note],
        ['Verified on a second walkthrough', verified?.note],
      ]),
      buttonRow(taskId && linkButton(path`#/assignment/${taskId}`, 'Open assigned fix')),
      view.canTriage && [
        kit.form(
          to,
          [
            kit.select('status', 'Status', frictionStates, status),
            !taskId && [
              kit.people('owner', 'Fix owner', view.triageMembers),
              kit.input('due', 'Fix deadline', '', 'date'),
            ],
            kit.area('note', 'Fix or next step', note),
          ],
          'Save follow-up',
          kit.recordAction(report, 'triage'),
        ),
        awaitsCheck &&
          kit.form(
            to,
            kit.area('note', 'What worked on the second walkthrough', '', 1600, true),
            'Verify fix',
            kit.recordAction(report, 'verify'),
          ),
      ],
    ],
    { stamp: kit.badge(status) },
  );
};

/**
 * Only a member who holds one of the pilot's rows gets the form for a new report, but the list
 * below it is drawn for each viewer of the page. The new report carries `view.revision`, which
 * tells the receiver what state of the pilot the member was looking at.
 */
export const pilotFriction = (view: PilotView, place: StaffPlace): Markup => {
  const { shell, show } = place;
  return panel('Pilot friction', [
    view.rows.some(({ memberId }) => memberId === shell.userId()) &&
      kit.form(
        kit.showPath(show, 'pilot'),
        [
          kit.select('category', 'What got in the way?', frictionCategories),
          kit.area('detail', 'What happened?', '', 2000, true),
        ],
        'Log pilot feedback',
        { action: 'friction', revision: view.revision },
      ),
    foldList(
      view.friction.map((report) => reportFold(report, view, place)),
      { empty: 'Pilot reports appear here as crew log them.' },
    ),
  ]);
};
