/** Parts of the closeout tab: plan against outcome, open points, follow-ups, and the production pilot. */

import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { emptyLine, type Fact, panel, recordList, recordRow } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type {
  CloseoutActions,
  CloseoutException,
  ShowOperationsView as View,
} from '../../records/operations-records.ts';
import { area, form, opt, requiredField } from '../shared/desk-form.ts';
import { details, joined, lines, recordHeading, records, showPath, usd } from '../shared/desk-parts.ts';
import { nameOf } from './people.ts';

/**
 * Draws two panels of the closeout: the exceptions with their follow-ups, and the production
 * pilot. Both take the view for rights, members and paths, and the closeout actions for their
 * content. An open exception links to its assignment if it has one, otherwise to a section of the
 * show's desk. Follow-ups are edited and added through one set of fields, while the pilot moves
 * from waiting, through saved results, to an applied lesson that is only displayed.
 */
const exceptionRow = (view: View, { label, section, taskId, owner }: CloseoutException): Markup =>
  recordRow({
    title: label,
    href: taskId ? path`#/assignment/${taskId}` : path`#/operations/${view.event.id}/${section}`,
    due: nameOf(view, owner) ?? (['Show lead', 'Administrator'].includes(owner) ? owner : 'Assigned coverage owner'),
  });

type Amount = number | null | undefined;

/**
 * The loose comparison catches both null and undefined, so a real zero is still printed: 0 and
 * null give '0 / —'.
 */
const pair = (label: string, one: Amount, other: Amount, say: (amount: number) => string): Fact => [
  label,
  [one, other].map((amount) => (amount == null ? '—' : say(amount))).join(' / '),
];

export const exceptionsPanel = (view: View, { variance, open, followups }: CloseoutActions): Markup => {
  const { plannedAttendance, actualAttendance, projectedRevenue, actualNet, budgetCap, paid } = variance;
  const route = showPath(view, 'closeout_followup');
  const { edit } = view.rights;
  const people = view.members.map(
    ({ id, name, username }) => [id, username ? `${name} / @${username}` : name] as const,
  );
  // The same fields serve each existing follow-up and the form for a new one, which differs by
  // starting as 'open' and carrying no record.
  const fields = [
    requiredField('title', 'Follow-up'),
    opt('owner', 'Owner', [['', 'Choose a member'], ...people]),
    requiredField('due', 'Due date', 'date'),
    opt('status', 'Status', ['open', 'done']),
    area('note', 'Next step'),
  ];
  return panel('Exceptions and follow-ups', [
    lines(
      pair('Paid attendance · planned / actual', plannedAttendance, actualAttendance, String),
      pair('Net revenue · projected / actual', projectedRevenue, actualNet, usd),
      pair('Spending cap / paid', budgetCap, paid, usd),
    ),
    recordList(
      open.map((exception) => exceptionRow(view, exception)),
      { empty: 'No reconciliation or delivery exceptions.' },
    ),
    records(followups, (record) => {
      const { title, status, owner, due, note } = record.data;
      // The owner may no longer be found among the members, in which case a general wording stands
      // in for the name.
      const heading = recordHeading(title, status, joined(nameOf(view, owner) ?? 'Assigned member', dayLabel(due)));
      return details(heading, edit ? form(route, fields, { record }) : lines(['Next step', note]), { id: record.id });
    }),
    edit &&
      details('Assign a follow-up', form(route, fields, { data: { status: 'open' }, button: 'Assign follow-up' }), {
        boxed: true,
      }),
  ]);
};

const pilotFields = [
  requiredField('setupMinutes', 'Minutes to set up', 'number'),
  requiredField('followups', 'Staff follow-ups', 'number'),
  requiredField('reentries', 'Repeated entries', 'number'),
  requiredField('late', 'Late handoffs', 'number'),
  requiredField('lesson', 'One improvement for the next show'),
  opt('targetPreset', 'Add improvement to', [
    ['normal', 'Normal show'],
    ['night', 'Night fest'],
    ['day', 'Day fest'],
  ]),
];

/**
 * The order of the checks matters: first whether the show has taken place, then whether the lesson
 * was applied, and only then the rights of the reader.
 */
const pilotBody = (view: View, { pilot }: CloseoutActions): Value => {
  const { event, today, rights } = view;
  const route = showPath(view, 'production_pilot');
  // A show without a date counts as not yet run. One dated today passes, because only a later date
  // is held back.
  if (!event.date || event.date > today)
    return emptyLine('Record setup time, repeat work and handoffs after running the show.');
  // Once the lesson is applied, nobody gets the forms again, whatever their rights, so the results
  // can no longer be changed from this panel.
  if (pilot?.data.applied) return lines([`Applied to future ${pilot.data.targetPreset} shows`, pilot.data.lesson]);
  // Saving and applying are separate steps on the same path, told apart by the fixed 'apply'
  // value. The second button needs a saved pilot, so an administrator sees it only after results
  // exist.
  return [
    rights.edit
      ? form(route, pilotFields, { record: pilot, single: true, button: 'Save pilot results' })
      : emptyLine('No pilot results saved.'),
    rights.admin &&
      pilot &&
      form(route, [], { record: pilot, values: { apply: 'true' }, quiet: true, button: 'Add lesson to preset' }),
  ];
};

export const pilotPanel = (view: View, actions: CloseoutActions): Markup =>
  panel('Production pilot', pilotBody(view, actions));
