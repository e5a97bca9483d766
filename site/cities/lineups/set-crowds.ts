/** The audience counts of each set, which the door crew records on show day. */
import type { Markup } from '../../kit/markup.ts';
import { dotted, emptyLine, foldList, panel } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { SetCrowdsView } from '../../records/show-queue-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

/**
 * Draws one fold for each set, with a form for its audience count while the view is editable and a
 * plain line otherwise. Each form carries its act's ID and `revision`, so a count is saved for one
 * act and against the record that was shown. Nothing is kept on the page.
 */
type Act = SetCrowdsView['artists'][number];

/**
 * `??` keeps a recorded 0 in the field, and only a missing count leaves it blank. The set's own
 * count is required, the final attendance is not.
 */
const countForm = ({ id, crowd, total, revision }: Act, { show }: StaffPlace): Markup =>
  kit.form(
    kit.showPath(show, 'set-crowds'),
    [
      kit.input('crowd', 'People watching the set', crowd ?? '', 'number', true),
      kit.input('total', 'Final show attendance (optional)', total ?? '', 'number'),
    ],
    'Save count',
    { artistId: id, revision },
  );

export const setCrowds: StaffTool<SetCrowdsView> = {
  draw({ title, date, total, editable, artists }, place) {
    const { show } = place;
    // A door total of 0 reads as not recorded, because this tests for truth. A set's count below
    // is compared with null instead, so there 0 reads "0 counted".
    const atDoor = total ? `${total} recorded at the door` : 'No door total recorded yet';
    const sets = artists.map((act) =>
      recordFold(
        act.id,
        [act.name, act.crowd != null && `${act.crowd} counted`],
        editable ? countForm(act, place) : emptyLine('Counts open on show day.'),
      ),
    );
    return [
      kit.showTop('Set crowd counts', dotted(title, dayLabel(date)), kit.dayLink(show)),
      panel('Attendance by set', [
        emptyLine(
          `${atDoor}. Count the people watching each set. The roster estimates the artist’s pull from these counts.`,
        ),
        foldList(sets, { empty: 'Confirm the lineup or add the sets in Run of Show first.' }),
      ]),
    ];
  },
};
