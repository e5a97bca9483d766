/** The cards of a show's overview: its details, lineup and crew, and the work that is still open. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import {
  button,
  cardLinks,
  dotted,
  facts,
  fold,
  foldedPanel,
  hint,
  linkButton,
  note,
  recordList,
  recordRow,
  statusLine,
  toned,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { CrewShiftLine, DeskShowView } from '../../records/desk-records.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { covers } from '../../staffing/shared/coverage.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import {
  card,
  chip,
  dateLabel,
  foldingCard,
  link,
  ops,
  person,
  pretty,
  showPath,
  staff,
} from '../shared/desk-markup.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';
import { deadlineMarkup, nextTask } from '../shared/state-vocabulary.ts';
import { nextShowAction, reviewsOf } from './next-steps.ts';

const pill = (href: string, label: string): Markup => linkButton(href, label, { small: true });

export const details = ({ show, lead }: DeskShowView): Markup =>
  foldingCard(
    'Show details',
    [
      facts(
        [
          ['Date', dateLabel(show.date, 'Fri, March 5, 2027')],
          ['Show start', clockText(show.time) || 'To confirm'],
          ['Doors', clockText(show.doors)],
          ['Load-in', clockText(show.loadIn)],
          ['Venue', show.venue ? link(show.venueId && path`#/venue/${show.venueId}`, show.venue) : 'To confirm'],
          ['Ages', show.age || 'To confirm'],
          show.rights?.manage && ['Show lead', person(lead)],
          show.rights?.audit && ['Show audit', link(staff(show.id, 'audit'), 'Open audit reports')],
        ],
        { className: 'show-facts' },
      ),
      show.listing && cardLinks(linkButton(path`#/event/${show.listing}`, 'Public show page')),
    ],
    pretty(show.date),
  );

export const lineup = ({ show, lineup }: DeskShowView): Markup =>
  foldingCard(
    'Lineup',
    [
      recordList(
        lineup.map((act) => recordRow(act)),
        { empty: 'The lineup is still being confirmed.', className: 'titled-rows' },
      ),
      show.rights?.manage && cardLinks(linkButton(ops(show.id, 'booking'), 'Band offers & venue holds')),
    ],
    lineup.length || undefined,
  );

/** Whoever runs the show is led to the shift's record among its crew, which opens by the id that its address ends with. */
const shiftRows = ({ show }: DeskShowView, shifts: readonly CrewShiftLine[], empty?: string): Markup => {
  const leadOn = ({ href }: CrewShiftLine): string =>
    show.rights?.manage ? `${ops(show.id, 'crew')}/shift-${href.split('/').at(-1)}` : href;
  return recordList(
    shifts.map((shift) =>
      recordRow({
        title: crewRoleName(shift.title),
        href: leadOn(shift),
        line: [person(shift.person), `${dateLabel(shift.date)} ${clockText(shift.call)}`],
        stamp: chip(shift.status),
      }),
    ),
    { empty, className: 'titled-rows show-crew' },
  );
};

const coverageNote = ({ coverageGaps, show }: DeskShowView): Value => {
  const roles = coverageGaps.map(crewRoleName).join(', ');
  const whereFilled = show.rights?.manage ? ops(show.id, 'crew') : undefined;
  return roles && note('warning', html`Needs confirmed coverage · ${link(whereFilled, roles)}`);
};

const noShifts = 'No crew shifts are visible here yet.';

/** Whoever only works on the show sees nobody's shifts but their own: these are what they came for. */
const hasOwnShifts = ({ show, crew }: DeskShowView): boolean => !show.rights?.manage && crew.length > 0;

export const ownShifts = (view: DeskShowView): Value =>
  hasOwnShifts(view) && card('Crew', [coverageNote(view), shiftRows(view, view.crew)]);

/** A shift without anybody comes before one that waits for a word. */
const missingFirst = (one: CrewShiftLine, other: CrewShiftLine): number =>
  Number(Boolean(one.person)) - Number(Boolean(other.person));

/** Who is missing, then the others in a fold. Nothing where they are drawn as somebody's own shifts. */
export const crew = (view: DeskShowView): Value => {
  if (hasOwnShifts(view)) return nothing;
  const { show, crew, coverageGaps } = view;
  const settled = crew.filter(covers);
  const missing = crew.filter((shift) => !covers(shift)).sort(missingFirst);
  const tools =
    show.rights?.manage &&
    cardLinks([
      linkButton(ops(show.id, 'crew'), 'Plan crew & backups'),
      linkButton(staff(show.id, 'reconfirm'), 'Reconfirm crew'),
      linkButton('#/work/staff/workload', 'See workload'),
    ]);
  const said = coverageGaps.length ? 'Needs coverage' : crew.length || undefined;
  const body = [
    coverageNote(view),
    shiftRows(view, missing, crew.length ? undefined : noShifts),
    settled.length > 0 && fold('Confirmed crew', shiftRows(view, settled), { due: String(settled.length) }),
    tools,
  ];
  return foldingCard('Crew', body, said);
};

export const references = (view: DeskShowView): Value => {
  const { partners, show } = view;
  // Whoever runs the show looks these up; a partner came for them.
  const partnersCard = show.rights?.manage ? foldedPanel : foldingCard;
  return [
    partners.length > 0 &&
      partnersCard(
        'Partner assignments',
        recordList(
          partners.map((one) => recordRow({ ...one, stamp: chip(one.status) })),
          { className: 'titled-rows' },
        ),
        partners.length,
      ),
    importedShow(view),
  ];
};

const importedShow = ({ show: { id, rights }, imported, ready, lead }: DeskShowView): Markup => {
  if (!rights?.notion || !imported) return nothing;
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

const handoff = (task: DeskTaskRow): Markup => {
  const { title, href, blockers } = task;
  const isBlocked = task.status === 'blocked' || blockers.length > 0;
  const owner = nextTask(task).owner || task.owner?.name || 'Unassigned';
  return recordRow({
    title: html`<span class="sr-only">Open assignment </span>${title}`,
    href,
    line: [
      isBlocked && toned('stopped', dotted('Blocked', ...blockers.map(({ label }) => label))),
      html`<span class="sr-only">Next </span>${task.next}`,
      html`<span class="sr-only">Owner </span>${owner}`,
    ],
    due: html`<span class="sr-only">Deadline </span>${deadlineMarkup(task.due, task.timeZone)}`,
  });
};

const openTasks = ({ tasks }: DeskShowView): DeskTaskRow[] =>
  tasks
    .filter((task) => !isFinishedTask(task))
    .sort(
      (one, other) => (one.due || '9999').localeCompare(other.due || '9999') || one.title.localeCompare(other.title),
    );

/** The open tasks that stand neither among the reviews nor as the next step. */
export const otherHandoffs = (view: DeskShowView): DeskTaskRow[] => {
  const named = new Set([nextShowAction(view)?.href, ...reviewsOf(view).map(({ href }) => href)]);
  return openTasks(view).filter(({ href }) => !named.has(href));
};

export const openHandoffs = (view: DeskShowView): Markup => {
  const { length } = openTasks(view);
  const first = otherHandoffs(view).slice(0, 3);
  if (!first.length && length <= 3) return nothing;
  return html`${recordList(first.map(handoff), { className: 'desk-items titled-rows' })}
    ${length > 3 && cardLinks(linkButton(showPath(view.show.id, 'tasks'), `View all ${length} open handoffs`))}`;
};
