/** A private practice run of the door and of the crew's handoff. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { html, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { dotted, emptyLine, facts, linkButton, panel, recordList, recordRow, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CrewRehearsal } from '../../records/preparation-records.ts';
import { scheduleLines } from '../shared/schedule-lines.ts';
import { quiet } from '../shared/staff-page-parts.ts';

/**
 * Pairs of sent value and label. The chosen value is sent as `action`, the same name that the
 * other rehearsal forms fill with 'start', 'reset' or 'exercise'.
 */
const doorActions = [
  ['scan', 'Scan entry'],
  ['exit', 'Log exit'],
] as const;

/**
 * Has two states. Without a record it offers just the start form, which has no revision to send.
 * With a record it returns three panels: the snapshot, the door and the handoff.
 */
const practice = ({ record, totals, tickets, exercises }: CrewRehearsal, { show }: StaffPlace): Value => {
  const to = kit.showPath(show, 'rehearsal');
  if (!record)
    return panel('Practice with this show', [
      emptyLine('Use fictional ticket codes and practice steps in a rehearsal saved to your own account.'),
      kit.form(to, '', 'Start rehearsal', { action: 'start' }),
    ]);
  // The reset, scan and exercise forms all send this revision, so they must be drawn from the same
  // record as the figures around them.
  const { revision, data } = record;
  // The show's details come from the snapshot kept inside the record, so the panel describes the
  // show as the rehearsal holds it.
  const { date, venue, lineup, schedule } = data.snapshot;
  const snapshot = panel('Show snapshot', [
    facts([
      ['Date and venue', dotted(dayLabel(date, { empty: 'Date not set' }), venue)],
      ['Lineup', lineup],
    ]),
    scheduleLines(schedule),
    kit.sub('Start over', kit.form(to, '', 'Reset this rehearsal', { action: 'reset', revision }, quiet)),
  ]);
  // Figures come from two places: `totals` for inside and first entries, `data.counts` for
  // re-entries and exits. `tickets` maps a kind to its code, and that code is also the key of its
  // note in `scanNotes`. The scan form leaves `action` out of its extra values because the select
  // supplies it.
  const door = panel('Practice the door', [
    figures([
      { label: 'Inside', value: totals.inside },
      { label: 'First entries', value: totals.admissions },
      { label: 'Re-entries', value: data.counts.reentries },
      { label: 'Exits', value: data.counts.exits },
    ]),
    recordList(
      Object.entries(tickets).map(([kind, code]) =>
        recordRow({ title: html`<code>${code}</code>`, line: data.scanNotes[code], stamp: stamp('quiet', kind) }),
      ),
      { label: 'Practice tickets' },
    ),
    kit.form(
      to,
      [kit.input('code', 'Practice ticket code', '', 'text', true), kit.select('action', 'Door action', doorActions)],
      'Record practice scan',
      { revision },
    ),
  ]);
  // An exercise is identified by its own text, which is the title, the entry looked up in
  // `data.exercises` and the value sent. Once it is listed there, the row has a stamp in place of
  // the button.
  const exerciseRow = (exercise: string) =>
    recordRow({
      title: exercise,
      ...(data.exercises.includes(exercise)
        ? { stamp: stamp('done', 'Done') }
        : { actions: kit.form(to, '', 'Mark practiced', { revision, action: 'exercise', exercise }, quiet) }),
    });
  return [snapshot, door, panel('Practice the crew handoff', recordList(exercises.map(exerciseRow)))];
};

export const rehearsal: StaffTool<CrewRehearsal> = {
  draw(view, place) {
    const { show } = place;
    return [
      kit.showTop('Crew rehearsal', view.title, [
        linkButton(kit.showLink(show, 'pilot'), 'Pilot'),
        linkButton(kit.showLink(show, 'readiness'), 'Readiness'),
      ]),
      practice(view, place),
    ];
  },
};
