/** The inbox around a case: reports that wait for triage, the filters and the list. */

import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { fold, hint, panel, recordList, recordRow, section } from '../../kit/parts.ts';
import { pageBackLink, withReturn } from '../../kit/return-links.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { CaseCard, CaseFilters, StaffCaseList, WaitingReport } from '../../records/case-records.ts';
import { caseCategories, caseStates, caseWords } from '../shared/case-vocabulary.ts';
import { deskFilters } from '../shared/desk-filters.ts';
import { ownerName } from '../shared/staff-words.ts';
import { badges, caseList, keyChoices, waitOf } from './case-parts.ts';
import { caseLines } from './case-view.ts';

/**
 * Lays out the staff inbox: a way back, the restricted reports that wait for triage, the filters,
 * and the queue beside the open case or a placeholder. inboxPage only arranges markup; its caller
 * supplies the list, the addresses and the finished pane of an open case. The queue and the triage
 * rows share one function for their links, so both carry the same return address. One table of
 * choices gives both the filter fields and the count of active filters.
 */
interface Ways {
  /** The address of the list that is shown, and of the one that the reader first came from. */
  hash: string;
  /**
   * Goes into the links of the rows, so that moving from one case to the next keeps the first way
   * back.
   */
  back: string;
}

export const inboxPage = (list: StaffCaseList, { hash, back }: Ways, open?: { id: string; pane: Markup }): Markup => {
  const hrefOf = (id: string) => withReturn(path`#/admin/inbox/${id}`, back);
  const queue = section(
    'Case queue',
    caseList(list, {
      hash,
      resetHref: '#/admin/inbox',
      // The open case is matched by id. If filters or paging keep it out of these items, no row is
      // marked, but its pane is still shown.
      cards: (items) => recordList(items.map((one) => caseRow(one, hrefOf(one.id), one.id === open?.id))),
    }),
    {
      line: `${counted(list.total, 'matching case')}${open ? '' : ' · Select a case to review its conversation and actions.'}`,
      className: 'ci-list',
      attributes: html`aria-label="Filtered cases"`,
    },
  );
  // caseLines is included so that the live line and the error line have a place while no case is
  // open; sayFailure looks for the latter inside the page.
  const unchosen = panel(
    'Choose a case',
    [
      hint(
        'Open a private report from the list. Reply in app, send an explicitly reviewed email, or keep an internal note.',
      ),
      caseLines(),
    ],
    { className: 'ci-unchosen' },
  );
  // The way back is drawn only when a case is open, and the pane of that case takes the place of
  // the placeholder.
  return html`${open && html`<div class="ci-back-narrow" data-way-out>${pageBackLink(back, 'Back to Inbox')}</div>`}
    ${triage(list, hrefOf)}
    ${filters(list.filters)}
    <div class="ci-panes">${queue}${open?.pane ?? unchosen}</div>`;
};

/**
 * aria-current does more than mark the row. markSeen in the case view finds the row's Unread badge
 * through it, so without it the badge would stay until the list is drawn again. A sender who is
 * missing or has an empty name is shown as 'Visitor'.
 */
const caseRow = (one: CaseCard, href: string, isCurrent: boolean): Markup => {
  const { id, subject, category, sender, owner } = one;
  return recordRow({
    className: 'leads',
    title: html`<a href="${href}" data-case-card="${id}" ${isCurrent && html`aria-current="page"`}>${subject}</a>`,
    line: [capitalised(caseWords(category)), waitOf(one), sender?.name || 'Visitor', ownerName(owner), `Case ${id}`],
    stamp: badges(one),
    state: isCurrent && 'selected',
    attributes: html`data-key="${id}"`,
  });
};

/**
 * Only the first 8 characters of the id are shown, to keep the row short; the link holds the whole
 * id.
 */
const triageRow = ({ id, category }: WaitingReport, href: string): Markup =>
  recordRow({ href, title: `Triage ${caseWords(category)} · ${id.slice(0, 8)}` });

/**
 * The heading uses the total and not the number of rows, so it can count more reports than are
 * listed. A total of 1 gives '1 restricted report needs triage', 3 gives '3 restricted reports
 * need triage', and 0 leaves the fold out.
 */
const triage = (
  { restrictedTriageTotal: total, restrictedTriage }: StaffCaseList,
  hrefOf: (id: string) => string,
): Markup =>
  total
    ? fold(
        `${total} restricted ${total === 1 ? 'report needs' : 'reports need'} triage`,
        [
          hint('Admin-only reports stay visible here while other filters are applied.'),
          recordList(restrictedTriage.map((waiting) => triageRow(waiting, hrefOf(waiting.id)))),
        ],
        { boxed: true, className: 'ci-triage', attributes: html`data-key="triage"` },
      )
    : nothing;

/** The first choice of each filter is the default. */
const choices: [name: keyof CaseFilters, label: string, choices: [string, string][]][] = [
  ['state', 'State', [['open', 'Open cases'], ...keyChoices(caseStates), ['all', 'All cases / history']]],
  ['category', 'Category', [['', 'All categories'], ...keyChoices(caseCategories)]],
  [
    'lane',
    'Route',
    Object.entries({
      '': 'All routes',
      support: 'Support',
      restricted: 'Restricted admin cases',
      attendance: 'Attendance corrections',
      media: 'Media / credits',
      access: 'Access reviews',
      publication: 'Public venue reviews',
    }),
  ],
  ['owner', 'Owner', Object.entries({ all: 'All owners', mine: 'Assigned to me', unassigned: 'Not assigned' })],
  [
    'priority',
    'Priority',
    Object.entries({ '': 'All priorities', routine: 'Routine', high: 'High', urgent: 'Urgent' }),
  ],
  ['sort', 'Order', Object.entries({ oldest: 'Oldest first', newest: 'Newest first', priority: 'Priority first' })],
];

const filters = (chosen: CaseFilters): Markup => {
  // A filter is active if its value differs from its first choice, where an empty or missing value
  // counts as that first choice. For state, both '' and 'open' are inactive and 'all' is active;
  // with priority 'high' as well, the label reads 'Filters (2)'. The search text is not in the
  // table, so it is never counted. Reordering the choices of a filter therefore changes its
  // default.
  const active = choices.filter(([name, , items]) => (chosen[name] || items[0]?.[0]) !== items[0]?.[0]).length;
  return deskFilters({
    search: input('q', 'Search cases', chosen.q, 'search', html`placeholder="Case ID, subject, member or @handle"`),
    name: active ? `Filters (${active})` : 'Filters',
    fields: choices.map(([name, label, items]) => selectField(name, label, items, chosen[name])),
    attributes: html`data-case-form="filters" data-key="case filters" data-list="#/admin/inbox"`,
  });
};
