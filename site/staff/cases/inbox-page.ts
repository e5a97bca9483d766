/** The inbox around a case: reports that wait for triage, the filters and the list. */

import { path } from '../../kit/answers.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { fold, hint, holdDots, recordList, recordRow, section } from '../../kit/parts.ts';
import { pageBackLink, withReturn } from '../../kit/return-links.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { CaseCard, CaseFilters, StaffCaseList, WaitingReport } from '../../records/case-records.ts';
import { caseColumns, caseLine } from '../shared/case-rows.ts';
import { caseCategories, caseStates, caseWords } from '../shared/case-vocabulary.ts';
import { deskFilters, searchField } from '../shared/desk-filters.ts';
import { ownerName } from '../shared/staff-words.ts';
import { caseList, keyChoices, stateStamp, unreadMark, waitOf } from './case-parts.ts';
import { caseLines } from './case-view.ts';

interface Ways {
  /** The list that is shown, and the one that the reader first came from. */
  hash: string;
  back: string;
}

export const inboxPage = (list: StaffCaseList, { hash, back }: Ways, open?: { id: string; pane: Markup }): Markup => {
  const hrefOf = (id: string) => withReturn(path`#/admin/inbox/${id}`, back);
  const queue = section(
    'Case queue',
    caseList(list, {
      hash,
      resetHref: '#/admin/inbox',
      cards: (items) =>
        html`<div class="case-rows">${caseColumns({ from: 'From' })}${items.map((one) => caseRow(one, hrefOf(one.id), one.id === open?.id))}</div>`,
    }),
    {
      line:
        !open &&
        list.total > 0 &&
        html`<span class="ci-advice">Select a case to review its conversation and actions.</span>`,
      className: 'ci-list of-the-desk',
      unseen: true,
      attributes: html`aria-label="Filtered cases"`,
    },
  );
  return html`${open && html`<div class="ci-back-narrow" data-way-out>${pageBackLink(back, 'Back to Inbox')}</div>`}
    ${triage(list, hrefOf)}
    ${filters(list)}
    ${!open && caseLines()}
    <div class="ci-panes">${queue}${open?.pane}</div>`;
};

const caseRow = (one: CaseCard, href: string, isCurrent: boolean): Markup => {
  const { id, state, unread, subject, category, priority, sender, owner } = one;
  const words = caseLine({
    title: html`${unread && unreadMark} ${holdDots(subject)}`,
    kind: capitalised(caseWords(category)),
    level: priority,
    age: waitOf(one),
    from: sender?.name || 'Visitor',
    owner,
    unowned: ownerName(null),
    stamp: stateStamp(state),
  });
  return html`<a class="case-row" href="${href}" data-key="${id}" data-case-card="${id}" ${isCurrent && html`aria-current="page"`}>${words} <small class="sr-only">Case ${id}</small></a>`;
};

const triageRow = ({ id, category }: WaitingReport, href: string): Markup =>
  recordRow({ href, title: `Triage ${caseWords(category)} · ${id.slice(0, 8)}` });

const triage = (
  { restrictedTriageTotal: total, restrictedTriage }: StaffCaseList,
  hrefOf: (id: string) => string,
): Markup =>
  total
    ? fold(
        `${total} restricted ${total === 1 ? 'report needs' : 'reports need'} triage`,
        [
          hint('Admin-only reports stay visible here while other filters are applied.'),
          recordList(
            restrictedTriage.map((waiting) => triageRow(waiting, hrefOf(waiting.id))),
            { className: 'titled-rows' },
          ),
        ],
        { boxed: true, className: 'ci-triage', attributes: html`data-key="triage"` },
      )
    : nothing;

/** The first choice of each is the usual one. */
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

const unusualChoices = (chosen: CaseFilters): number =>
  choices.filter(([name, , items]) => chosen[name] !== items[0]?.[0]).length;

export const isFiltered = (chosen: CaseFilters): boolean => Boolean(chosen.q || unusualChoices(chosen));

const filters = ({ filters: chosen, total }: StaffCaseList): Markup =>
  deskFilters({
    search: searchField('q', 'Search cases', chosen.q, 'Case ID, subject, member or @handle'),
    fields: choices.map(([name, label, items]) => selectField(name, label, items, chosen[name])),
    chosen: unusualChoices(chosen),
    apply: 'Apply filters',
    count: counted(total, 'matching case'),
    attributes: html`data-case-form="filters" data-key="case filters" data-list="#/admin/inbox"`,
  });
