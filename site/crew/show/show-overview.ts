/** The cards of a show's overview: its details, lineup and crew, and the work that is still open. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import {
  actions,
  button,
  dotted,
  facts,
  fold,
  hint,
  linkButton,
  note,
  recordList,
  recordRow,
  statusLine,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { DeskShowView } from '../../records/desk-records.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { card, chip, dateLabel, link, ops, person, staff, workspaceHref } from '../shared/desk-markup.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';
import { deadlineMarkup, nextTask } from '../shared/state-vocabulary.ts';

const pill = (href: string, label: string): Markup => linkButton(href, label, { small: true });

/**
 * A missing start time, venue or age reads "To confirm", while doors and load-in are passed on
 * without such a text. The venue's address is built only when there is a `venueId`, and the lead
 * is listed for managers only.
 */
const details = ({ show, lead }: DeskShowView): Markup =>
  card('Show details', [
    facts([
      ['Date', dateLabel(show.date, 'Fri, March 5, 2027')],
      ['Show start', clockText(show.time) || 'To confirm'],
      ['Doors', clockText(show.doors)],
      ['Load-in', clockText(show.loadIn)],
      ['Venue', show.venue ? link(show.venueId && path`#/venue/${show.venueId}`, show.venue) : 'To confirm'],
      ['Ages', show.age || 'To confirm'],
      show.rights?.manage && ['Show lead', person(lead)],
    ]),
    show.listing && actions(pill(path`#/event/${show.listing}`, 'Public show page')),
  ]);

/**
 * The arrow function passes each act alone; handing `recordRow` straight to `map` would also pass
 * the index and the array.
 */
const lineup = ({ show, lineup }: DeskShowView): Markup =>
  card('Lineup', [
    recordList(
      lineup.map((act) => recordRow(act)),
      { empty: 'The lineup is still being confirmed.' },
    ),
    show.rights?.manage && actions(pill(ops(show.id, 'booking'), 'Band offers & venue holds')),
  ]);

/**
 * The links depend on the viewer. Those who do not manage the show get a link to each shift in its
 * row, while managers get the planning links under the list. The warning about gaps in coverage is
 * shown to both.
 */
const crew = ({ show: { id, rights }, crew, coverageGaps }: DeskShowView): Markup =>
  card('Crew', [
    recordList(
      crew.map((shift) =>
        recordRow({
          title: crewRoleName(shift.title),
          line: [person(shift.person), `${dateLabel(shift.date)} ${clockText(shift.call)}`],
          stamp: chip(shift.status),
          actions: !rights?.manage && pill(shift.href, 'Open shift'),
        }),
      ),
      { empty: 'No crew shifts are visible here yet.' },
    ),
    coverageGaps.length > 0 &&
      note('warning', `Needs confirmed coverage · ${coverageGaps.map(crewRoleName).join(', ')}`),
    rights?.manage &&
      actions([
        pill(ops(id, 'crew'), 'Plan crew & backups'),
        pill(staff(id, 'reconfirm'), 'Reconfirm crew'),
        pill('#/work/staff/workload', 'See workload'),
      ]),
  ]);

/**
 * Puts the cards in reading order. Details, lineup and crew are part of every overview; the audit
 * card needs its own right, and partner assignments appear only when there are some.
 */
export const overview = (view: DeskShowView): Value => {
  const { show, partners } = view;
  return [
    details(view),
    lineup(view),
    crew(view),
    show.rights?.audit && card('Show audit', actions(pill(staff(show.id, 'audit'), 'Open audit reports'))),
    partners.length > 0 &&
      card('Partner assignments', recordList(partners.map((one) => recordRow({ ...one, stamp: chip(one.status) })))),
    importedShow(view),
  ];
};

/**
 * Needs both the `notion` right and an imported record, so other viewers do not learn that a
 * source sheet exists.
 */
const importedShow = ({ show: { id, rights }, imported, ready, lead }: DeskShowView): Markup => {
  if (!rights?.notion || !imported) return nothing;
  // Gathers what the import left open: unfinished readiness items with one of five keys, a missing
  // lead and a schedule whose wording needs a look. With "date" and "door" unfinished, a lead
  // assigned and no schedule flag, the list has two links. Conditions that fail leave a false
  // value behind, and these must be filtered out, or the length test below would show the heading
  // over an empty list.
  const toConfirm = [
    ...ready
      .filter(({ key, done }) => !done && ['date', 'lineup', 'schedule', 'listing', 'door'].includes(key))
      .map(({ href, label }) => link(href, label)),
    !lead && link(path`#/production/${id}/access`, 'Assign a show lead'),
    imported.scheduleNeedsReview && link(ops(id, 'schedule'), 'Review schedule wording from Notion'),
  ].filter(Boolean);
  return fold(
    'Notion source sheet',
    [
      hint(`Calendar status at import · ${imported.status}`),
      facts([
        ['Venue in Notion', imported.venue],
        ['Pending acts', imported.pending],
        ['Staff named in Notion', imported.staff?.join(', ')],
        ['Media team named in Notion', imported.media?.join(', ')],
      ]),
      toConfirm.length > 0 &&
        html`<h3>Still to confirm</h3><ul>${toConfirm.map((item) => html`<li>${item}</li>`)}</ul>`,
      pill(path`#/work/staff/notion-sheets/${imported.id}`, 'Open original show sheet'),
      imported.hasFlyer &&
        html`<div class="stack tight" data-notion-show-files="${imported.id}">${button('View imported files', { small: true })}${statusLine()}</div>`,
    ],
    { boxed: true, className: 'work-disclosure' },
  );
};

/**
 * The owner of the next task is named before the owner of the whole task, and "Unassigned" stands
 * when neither has a name. Either a blocked status or a listed blocker brings up the warning, so a
 * task blocked without a stated reason still shows "Blocked".
 */
const handoff = (task: DeskTaskRow): Markup => {
  const { title, href, blockers } = task;
  return recordRow({
    title,
    href,
    actions: pill(href, 'Open assignment'),
    body: [
      facts(
        [
          ['Next', task.next],
          ['Owner', nextTask(task).owner || task.owner?.name || 'Unassigned'],
          [html`<span class="sr-only">Deadline</span>`, deadlineMarkup(task.due, task.timeZone)],
        ],
        { className: 'handoff-facts' },
      ),
      (task.status === 'blocked' || blockers.length > 0) &&
        note('warning', dotted('Blocked', ...blockers.map(({ label }) => label))),
    ],
  });
};

export const showHandoffs = (tasks: readonly DeskTaskRow[], show: string): Markup => {
  // `filter` makes a new array, so sorting leaves the caller's read-only list as it was. Dates are
  // compared as texts, and a task without one counts as "9999", which places it after every dated
  // task. Tasks with the same deadline follow by title.
  const open = tasks
    .filter((task) => !isFinishedTask(task))
    .sort(
      (one, other) => (one.due || '9999').localeCompare(other.due || '9999') || one.title.localeCompare(other.title),
    );
  // With no open task the whole card is left out, not drawn empty.
  if (!open.length) return nothing;
  // Shows the three most urgent tasks. The link below counts all open ones and not the remainder:
  // with five open, three rows are followed by "View all 5 open handoffs". With three or fewer
  // there is no link.
  return card('Open handoffs', [
    recordList(open.slice(0, 3).map(handoff)),
    open.length > 3 && actions(pill(workspaceHref(show, 'tasks'), `View all ${open.length} open handoffs`)),
  ]);
};
