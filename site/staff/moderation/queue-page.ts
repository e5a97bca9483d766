/** The queue of reports and reviews. */

import { path } from '../../kit/answers.ts';
import { select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { dotted, fold, hint, holdDots, linkButton, section, stamp, toned } from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { ModerationItem, ModerationQueue } from '../../records/moderation-records.ts';
import { appliedFilters } from '../shared/applied-filters.ts';
import { caseColumns, caseLine } from '../shared/case-rows.ts';
import { countedTitle } from '../shared/counted-title.ts';
import { deskFilters, searchField } from '../shared/desk-filters.ts';
import { noMatches } from '../shared/no-matches.ts';
import { asWait } from '../shared/staff-words.ts';
import { choices, shown, when } from './moderation-words.ts';
import { hintOf, openingForm } from './opening-form.ts';

type Filters = ModerationQueue['filters'];

const reviewers = { '': 'Everyone', mine: 'Assigned to me', unassigned: 'Unassigned' };

const furtherFilters = ({ state, priority, owner }: Filters): number =>
  [state !== 'open', priority, owner].filter(Boolean).length;

const filterForm = ({ filters, total }: ModerationQueue): Markup => {
  const { q, state, priority, owner } = filters;
  return deskFilters({
    search: searchField('q', 'Find a case', q),
    fields: [
      select('state', 'Status', choices('open all resolved appealed unassigned'), state),
      select('priority', 'Priority', [['', 'Any priority'], ...choices('routine high urgent')], priority),
      select('owner', 'Reviewer', Object.entries(reviewers), owner),
    ],
    chosen: furtherFilters(filters),
    apply: 'Filter cases',
    count: counted(total, 'matching case'),
    attributes: html`data-md-form="filters" data-list="#/admin/moderation"`,
  });
};

const filterWords = ({ q, state, priority, owner }: Filters): Value[] => [
  `Status: ${state === 'all' ? 'All statuses' : shown(state)}`,
  q && `Search: ${q}`,
  priority && `Priority: ${priority}`,
  owner && `Reviewer: ${reviewers[owner as keyof typeof reviewers] ?? owner}`,
];

const advice = ({ q, state, priority, owner }: Filters): string => {
  if (q || priority || owner) return 'Clear filters or broaden your search.';
  if (state === 'open') return 'Try All statuses to include resolved reviews.';
  return state === 'all'
    ? 'New reviews will appear here when they are opened.'
    : 'Choose All statuses to see reviews at other stages.';
};

const row = (item: ModerationItem, hash: string): Markup => {
  const { id, title, category, priority, ageDays, owner, managed, nextReview, state } = item;
  const age = ageDays ? `${counted(ageDays, 'day')} old` : 'Today';
  const words = caseLine({
    title: html`<h3>${holdDots(title)}</h3>`,
    kind: dotted(
      capitalised(shown(category)),
      !managed && toned('attention', 'Target to be identified'),
      nextReview && `Next review: ${when(nextReview)}`,
    ),
    level: priority,
    age: state === 'resolved' ? age : asWait(age, ageDays * 86_400),
    owner,
    unowned: 'Unassigned',
    stamp: stamp(state, shown(state)),
  });
  const href = withReturn(path`#/admin/moderation/${id}`, hash);
  return html`<li class="case-row">${words} ${linkButton(href, managed ? 'Review case' : 'Identify target')}</li>`;
};

export const queuePage = (queue: ModerationQueue, hash: string): Markup => {
  const { notice, filters, items, total, page, more } = queue;
  const hinted = hintOf(queryOf(hash));
  const isFiltered = Boolean(filters.q || furtherFilters(filters));
  const wholeList = '#/admin/moderation';
  const rows = items.length
    ? html`<div class="case-rows without-sender">${caseColumns()}<ul>${items.map((item) => row(item, hash))}</ul></div>`
    : noMatches('No cases match these filters.', isFiltered && wholeList, advice(filters));
  const pages = pager({ hash, page, more, previous: 'Previous page', next: 'Next page' });
  return html`${hint(notice)}
    ${filterForm(queue)}
    ${isFiltered && appliedFilters(filterWords(filters), items.length > 0 && wholeList)}
    ${section(countedTitle('Cases', '/', total), [rows, pages], { unseen: true })}
    ${fold('Open a review without an existing report', openingForm(hinted), { open: Boolean(hinted.targetId) })}`;
};
