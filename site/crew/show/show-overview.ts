/** The cards of a show's overview: its details, lineup and crew, and the work that is still open. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { classes } from '../../kit/parts/extras.ts';
import { longList } from '../../kit/parts/long-list.ts';
import {
  button,
  cardLinks,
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

const pill = (href: string, label: string): Markup => linkButton(href, label, { small: true });

export const details = ({ show, lead }: DeskShowView): Markup =>
  foldingCard(
    'Show details',
    [
      facts([
        ['Date', dateLabel(show.date, 'Fri, March 5, 2027')],
        ['Show start', clockText(show.time) || 'To confirm'],
        ['Doors', clockText(show.doors)],
        ['Load-in', clockText(show.loadIn)],
        ['Venue', show.venue ? link(show.venueId && path`#/venue/${show.venueId}`, show.venue) : 'To confirm'],
        ['Ages', show.age || 'To confirm'],
        show.rights?.manage && ['Show lead', person(lead)],
        show.rights?.audit && ['Show audit', link(staff(show.id, 'audit'), 'Open audit reports')],
      ]),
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

const crewLines = ({ show, crew, coverageGaps }: DeskShowView): Value => [
  coverageGaps.length > 0 && note('warning', `Needs confirmed coverage · ${coverageGaps.map(crewRoleName).join(', ')}`),
  longList(
    recordList(
      crew.map((shift) =>
        recordRow({
          title: crewRoleName(shift.title),
          href: show.rights?.manage ? undefined : shift.href,
          line: [person(shift.person), `${dateLabel(shift.date)} ${clockText(shift.call)}`],
          stamp: shift.newTerms ? chip('New terms', 'changed') : chip(shift.status),
        }),
      ),
      {
        empty: 'No crew shifts are visible here yet.',
        className: classes('long-list', !show.rights?.manage && 'titled-rows'),
      },
    ),
    crew.length,
  ),
];

/** Whoever only works on the show sees nobody's shifts but their own: these are what they came for. */
const hasOwnShifts = ({ show, crew }: DeskShowView): boolean => !show.rights?.manage && crew.length > 0;

export const ownShifts = (view: DeskShowView): Value => hasOwnShifts(view) && card('Crew', crewLines(view));

/** Nothing where they are drawn as somebody's own shifts. */
export const crew = (view: DeskShowView): Value => {
  if (hasOwnShifts(view)) return nothing;
  const { show, crew, coverageGaps } = view;
  const tools =
    show.rights?.manage &&
    cardLinks([
      linkButton(ops(show.id, 'crew'), 'Plan crew & backups'),
      linkButton(staff(show.id, 'reconfirm'), 'Reconfirm crew'),
      linkButton('#/work/staff/workload', 'See workload'),
    ]);
  const said = coverageGaps.length ? 'Needs coverage' : crew.length || undefined;
  return foldingCard('Crew', [crewLines(view), tools], said);
};

export const references = (view: DeskShowView): Value => {
  const { partners } = view;
  return [
    partners.length > 0 &&
      foldingCard(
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
        note('warning', ['Blocked', ...blockers.map(({ label }) => label)].join(' · ')),
    ],
  });
};

export const showHandoffs = (tasks: readonly DeskTaskRow[], show: string): Markup => {
  const open = tasks
    .filter((task) => !isFinishedTask(task))
    .sort(
      (one, other) => (one.due || '9999').localeCompare(other.due || '9999') || one.title.localeCompare(other.title),
    );
  if (!open.length) return nothing;
  return fold(
    'Open handoffs',
    [
      recordList(open.slice(0, 3).map(handoff)),
      open.length > 3 && pill(showPath(show, 'tasks'), `View all ${open.length} open handoffs`),
    ],
    { due: String(open.length) },
  );
};
