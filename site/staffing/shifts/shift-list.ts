/** The list of shifts: one's own, their history, those that wait for confirmation, and the coverage of shows. */
import { path } from '../../kit/answers.ts';
import { input, type PickerItem, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isPastDue } from '../../kit/parts/due-words.ts';
import { factColumns } from '../../kit/parts/fact-columns.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  dotted,
  fold,
  foldList,
  linkButton,
  note,
  recordList,
  recordRow,
  section,
  stack,
  toned,
} from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ShiftList, ShiftListItem, ShiftOptions } from '../../records/shift-records.ts';
import { crewRoleName } from '../shared/crew-roles.ts';
import { isCalledOff } from '../shared/shift-rules.ts';
import { filterPanel, stateBadge } from '../shared/work-tools.ts';
import { type Place, shiftFrame } from './shift-frame.ts';
import { commitment, moment, payLabel, requiredSkills, roleLabel } from './shift-words.ts';

const views: PickerItem[] = [
  ['mine', 'My shifts'],
  ['history', 'My history'],
  ['confirm', 'Waiting on confirmation'],
  ['coverage', 'Coverage by show'],
];

export const showChoices = ({ shows }: ShiftOptions): PickerItem[] =>
  shows.map(({ id, title, date }) => [id, `${title} · ${dayLabel(date)}`]);

const filters = ({ query }: Place, { canManage, total }: ShiftList, options: ShiftOptions): Markup => {
  const choice = (name: string, label: string, items: PickerItem[]) =>
    selectField(name, label, items, query.get(name) ?? '');
  return filterPanel(
    [
      input('q', 'Search show, role or person', query.get('q') ?? '', 'search'),
      choice('role', 'Role', [['', 'All roles'], ...Object.entries(options.roles)]),
      choice('view', 'View', views.slice(0, canManage ? undefined : 2)),
      choice('show', 'Show', [['', 'All permitted shows'], ...showChoices(options)]),
    ],
    {
      clear: '#/work/shifts',
      // That there are none is said in large where they would stand.
      count: html`<span class="${!total && 'sr-only'}" role="status">${total} matching shifts</span>`,
      open: ['q', 'role', 'show'].some((name) => query.get(name)),
      attributes: html`data-shift-filters data-key="shift filters"`,
    },
  );
};

const standing = (item: ShiftListItem): Markup => {
  const { status, statusLabel, pending } = item;
  if (isCalledOff(item)) return stateBadge('called_off', 'Show cancelled', status);
  return pending ? stateBadge('changed', 'New terms', status) : stateBadge(status, statusLabel);
};

/** One's own name is no news in one's own list, and when the record changed in none: they are left to those who listen. */
const shiftRow = (item: ShiftListItem, options: ShiftOptions, isOwn: boolean): Markup => {
  const { id, status, title, task, owner, terms, doorReadiness, pending, cancelled, updated } = item;
  const href = path`#/work/shifts/${id}`;
  const worker = owner?.name ?? 'No worker assigned';
  const alerts = [
    doorReadiness === 'missing_access' && /^(accepted|confirmed)$/.test(status) && 'Door access missing for this show.',
    pending && !cancelled && 'Proposed change awaiting a reply. Original agreement remains.',
  ].filter(Boolean);
  const who = dotted(task, !isOwn && worker, requiredSkills(terms, options));
  return recordRow({
    title: html`<h3><a href="${href}">${roleLabel(terms.role, options)} · ${title}</a></h3> <small>${who}</small>`,
    line: html`${factColumns([16, 14, 8], [commitment(terms), payLabel(terms), terms.location])}
      <span class="sr-only">${dotted(isOwn && worker, `Updated ${moment(updated, terms)}`)}</span>`,
    stamp: standing(item),
    actions: linkButton(href, 'Review offer / history', { small: true }),
    body: alerts.length > 0 && toned('attention', alerts.join(' ')),
  });
};

const asksWorker = ({ status, pending, cancelled }: ShiftListItem): boolean =>
  !cancelled && (status === 'offered' || Boolean(pending));

const byStart = (one: ShiftListItem, other: ShiftListItem): number =>
  one.terms.startsAt.localeCompare(other.terms.startsAt);

/** A shift that began before midnight goes on into the next day. */
const isOver = ({ terms }: ShiftListItem): boolean => isPastDue(terms.date, terms.timeZone) && isPastDue(terms.endsAt);

const nothingFound = ({ query }: Place): Markup =>
  empty(
    'No matching shifts',
    query.get('q') || query.get('show')
      ? 'Clear filters to see other permitted work.'
      : 'No shifts in this view. Available roles don’t become assignments until u accept.',
    actions([
      // Whoever has nothing to confirm looks next at what is covered.
      query.get('view') === 'confirm' && linkButton('#/work/shifts?view=coverage', 'Coverage by show'),
      linkButton('#/work/opportunities', 'Find open opportunities'),
    ]),
  );

export const shiftListPage = (place: Place, list: ShiftList, options: ShiftOptions): Markup => {
  const { items, total, page, hasMore, canManage, missing, eventId } = list;
  const view = place.query.get('view');
  const rows = (some: readonly ShiftListItem[]) =>
    recordList(
      some.map((item) => shiftRow(item, options, !staffed)),
      { className: 'whole-rows in-columns shift-rows' },
    );
  const { over = [], ahead = [] } = Object.groupBy(items, (item) => (isOver(item) ? 'over' : 'ahead'));
  // Where there is nothing else to see, what is over stands open; the history is of that kind by itself.
  const folds = view !== 'history' && over.length > 0 && ahead.length > 0;
  const staffed = view === 'confirm' ? 'Confirm coverage' : view === 'coverage' && 'Show coverage';
  const listed = folds ? ahead : items;
  const shifts = (): Value => {
    if (!items.length) return nothingFound(place);
    const heading = html`<h2 class="sr-only">Shifts</h2>`;
    if (staffed || view === 'history') return [heading, rows(listed)];
    const { asked = [], settled = [] } = Object.groupBy(listed.toSorted(byStart), (item) =>
      asksWorker(item) ? 'asked' : 'settled',
    );
    if (!asked.length) return [heading, rows(settled)];
    return stack(
      [section('Needs your reply', rows(asked)), settled.length > 0 && section('Other shifts', rows(settled))],
      {
        gap: 'loose',
      },
    );
  };
  return shiftFrame(
    place,
    {
      title: staffed || 'Your shifts',
      help: 'Accepted shifts are waiting for lead confirmation. Confirmed shifts are set coverage.',
      show: eventId,
      manager: canManage,
      tab: staffed ? `?view=${view}` : '',
      actions: canManage && linkButton('#/work/pay-changes', 'Review pay changes'),
    },
    [
      filters(place, list, options),
      stack([
        missing.length > 0 &&
          note('warning', `Uncovered preset roles: ${missing.map(crewRoleName).join(', ')}. `, {
            actions: linkButton(path`#/work/shifts/new?show=${eventId}`, 'Offer coverage', { small: true }),
          }),
        shifts(),
        total > 20 && pager({ hash: place.hash, page, more: hasMore, line: `Page ${page}` }),
        folds && foldList([fold('Past shifts', rows(over), { due: over.length, open: Boolean(place.query.get('q')) })]),
      ]),
    ],
  );
};
