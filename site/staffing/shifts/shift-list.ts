/** The list of shifts: the member's own, their history, those waiting for confirmation, and the coverage of shows. */
import { path, withoutNull } from '../../kit/answers.ts';
import { input, type PickerItem, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { hint, linkButton, note, recordList, recordRow, stack, toned } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ShiftList, ShiftListItem, ShiftOptions } from '../../records/shift-records.ts';
import { filterPanel, stateBadge } from '../shared/work-tools.ts';
import { type Place, shiftFrame } from './shift-frame.ts';
import { moment, roleLabel, termsFacts } from './shift-words.ts';

/**
 * The order counts: the filters cut this list after two entries for members who can't manage, so
 * the views open to them have to come first.
 */
const views: PickerItem[] = [
  ['mine', 'My shifts'],
  ['history', 'My history'],
  ['confirm', 'Waiting on confirmation'],
  ['coverage', 'Coverage by show'],
];

export const showChoices = ({ shows }: ShiftOptions): PickerItem[] =>
  shows.map(({ id, title, date }) => [id, `${title} · ${dayLabel(date)}`]);

/**
 * The field names double as query parameters: current values are read from the address, and
 * sending the form writes them back under the same names. The entry with an empty id stands for no
 * restriction.
 */
const filters = ({ query }: Place, { canManage }: ShiftList, options: ShiftOptions): Markup => {
  const choice = (name: string, label: string, items: PickerItem[]) =>
    selectField(name, label, items, query.get(name) ?? '');
  return filterPanel(
    [
      input('q', 'Search show, role or person', query.get('q') ?? '', 'search'),
      choice('role', 'Role', [['', 'All roles'], ...Object.entries(options.roles)]),
      choice('view', 'View', views.slice(0, canManage ? undefined : 2)),
      choice('show', 'Show', [['', 'All permitted shows'], ...showChoices(options)]),
    ],
    { clear: '#/work/shifts', attributes: html`data-shift-filters data-key="shift filters"` },
  );
};

const shiftRow = (item: ShiftListItem, options: ShiftOptions): Markup => {
  const { id, status, statusLabel, title, owner, terms, doorReadiness, pending, updated } = item;
  const href = path`#/work/shifts/${id}`;
  // Missing door access is raised only once the shift is accepted or confirmed, so an open offer
  // goes without that alert. An entry whose condition fails stays in the list as a falsy value and
  // yields no paragraph below.
  const alerts = [
    doorReadiness === 'missing_access' && /^(accepted|confirmed)$/.test(status) && 'Door access missing for this show.',
    pending && 'Proposed change awaiting a reply. Original agreement remains.',
  ];
  return recordRow({
    title: html`<h3><a href="${href}">${roleLabel(terms.role, options)} · ${title}</a></h3>`,
    line: [owner?.name ?? 'No worker assigned', `Updated ${moment(updated, terms)}`],
    stamp: stateBadge(statusLabel),
    actions: linkButton(href, 'Review offer / history', { small: true }),
    body: [termsFacts(terms, options), alerts.map((alert) => alert && html`<p>${toned('attention', alert)}</p>`)],
  });
};

/**
 * A search text or a chosen show brings the advice to clear filters; with just a role or a view
 * chosen, the second text appears.
 */
const nothingFound = ({ query }: Place): Markup =>
  empty(
    'No matching shifts',
    query.get('q') || query.get('show')
      ? 'Clear filters to see other permitted work.'
      : 'No shifts in this view. Available roles don’t become assignments until u accept.',
    linkButton('#/work/opportunities', 'Find open opportunities'),
  );

export const shiftListPage = (place: Place, list: ShiftList, options: ShiftOptions): Markup => {
  // Destructuring defaults replace undefined but not null, so nulls are taken out first; a null in
  // missing would otherwise break the length check below.
  const { items, total, page, hasMore, canManage, missing = [], eventId } = withoutNull(list);
  const view = place.query.get('view');
  // The two staff views get titles of their own. The same value picks the tab, which must match an
  // entry of the frame's tools exactly: "confirm" gives "?view=confirm", while "history" gives an
  // empty string and so highlights "My shifts".
  const staffed = view === 'confirm' ? 'Confirm coverage' : view === 'coverage' && 'Show coverage';
  // The pager depends on the total and not on the items drawn: 20 matches give none, 21 give one.
  // A page without items can therefore show the empty message and a pager together.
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
        hint(`${total} matching shifts`, { attributes: html`role="status"` }),
        eventId &&
          missing.length > 0 &&
          note('warning', `Uncovered preset roles: ${missing.map(spaced).join(', ')}. `, {
            actions: linkButton(path`#/work/shifts/new?show=${eventId}`, 'Offer coverage', { small: true }),
          }),
        items.length > 0 && html`<h2 class="sr-only">Shifts</h2>`,
        items.length ? recordList(items.map((item) => shiftRow(item, options))) : nothingFound(place),
        total > 20 && pager({ hash: place.hash, page, more: hasMore, line: `Page ${page}` }),
      ]),
    ],
  );
};
