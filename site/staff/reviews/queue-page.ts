/** A review queue: its filters, its rows and the decision about several of them. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  button,
  type Column,
  cluster,
  errorLine,
  fold,
  formFrame,
  formGrid,
  hint,
  linkButton,
  submitButton,
  table,
  tick,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { empty } from '../../kit/small-markup.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { actionLabels } from '../../pages/shared/page-vocabulary.ts';
import type { ReviewFilters, ReviewQueue, ReviewRequest } from '../../records/review-records.ts';
import { requiredText } from '../shared/desk-fields.ts';
import { ownerName, pacificTime, staffAge } from '../shared/staff-words.ts';
import { applicant, formHook, refreshButton, requestDecision, words } from './review-parts.ts';
import { reviewQueues } from './review-queues.ts';

/**
 * Draws one loaded queue page. `hash` is the address it is shown under: the pager works from it,
 * and the links in the rows take it along for the way back.
 */
export const queuePage = (queue: ReviewQueue, hash: string): Markup => {
  const { notice, total, status, page, more, items } = queue;
  const summary = html`<p class="review-summary"><strong>${total}</strong> ${status === 'history' ? 'historical' : 'matching'} requests · page ${page}</p>`;
  // The batch form exists just when there are rows. Filters and pager stay on an empty result, so
  // a search that found nothing can be widened again.
  return html`${hint(notice)}
    ${filters(queue)}
    ${liveLine()}
    ${cluster([summary, refreshButton('Refresh queue')], { apart: true })}
    ${
      items.length
        ? batch(queue, hash)
        : empty(
            'No requests match',
            'Try another status or clear your search. Decision history is separate from awaiting decisions.',
          )
    }
    ${pager({ hash, page, more, previous: 'Previous page', next: 'Next page' })}`;
};

/** The first choice of each filter is the default. */
const choices: [name: keyof ReviewFilters, label: string, choices: Record<string, string>][] = [
  [
    'status',
    'Status',
    {
      pending: 'Awaiting decision',
      waiting_member: 'Waiting on member',
      appeals: 'Pending appeals',
      history: 'Decision history',
      all: 'All requests',
    },
  ],
  ['owner', 'Reviewer', { all: 'All reviewers', mine: 'Assigned to me', unassigned: 'Not assigned' }],
  [
    'verification',
    'Verification',
    { all: 'All verification states', confirmed: 'Confirmed', unconfirmed: 'Unconfirmed' },
  ],
  ['sort', 'Received', { oldest: 'Oldest first', newest: 'Newest first' }],
];

/**
 * The queue record carries the filters it was loaded with, so the fields show what the rows below
 * were really chosen by. The names in `choices` must therefore match the record's own keys.
 */
const filters = (queue: ReviewQueue): Markup => {
  const search = html`maxlength="120" placeholder="Name, @handle, page or request"`;
  const fields = [
    input('q', 'Search applicants or pages', queue.q, 'search', search),
    choices.map(([name, label, items]) => selectField(name, label, Object.entries(items), queue[name])),
  ];
  // The first key of each filter counts as its default, so reordering a list above changes what is
  // seen as filtered. A status of `pending` with the other first choices and no search leaves the
  // fold closed; `history` or any search text opens it.
  const isFiltered = Boolean(queue.q) || choices.some(([name, , items]) => queue[name] !== Object.keys(items)[0]);
  return fold(
    'Filter queue',
    formFrame({
      body: formGrid(fields, { columns: 3 }),
      actions: button('Apply filters', { submit: true }),
      attributes: html`${formHook('filters')} role="search" data-list="${reviewQueues[queue.queue].href}"`,
    }),
    { open: isFiltered },
  );
};

/**
 * Builds the texts for all three queues and picks one by the queue's name. In the access queue an
 * empty list of actions is a request in its own right, for membership without editing, and is
 * worded so.
 */
const rights = ({ queue, requestedActions }: ReviewRequest): string =>
  ({
    accounts: 'Ordinary community access',
    profiles: 'This public profile type',
    access: actionLabels(requestedActions, ', ') || 'Page membership; editing is separate',
  })[queue];

/** Only undecided requests are marked as ready or not ready. */
const readiness = ({ approve, issues }: ReviewRequest['ready']): Value => {
  // Approval is checked first, so issues on a request that can be approved are not shown in the
  // row. With neither approval nor issues the result is false and no mark is drawn.
  if (approve) return html`<small>${toned('good', 'Ready for approval')}</small>`;
  return issues.length > 0 && html`<small>${toned('attention', issues.join(' '))}</small>`;
};

/**
 * A function rather than a constant, because the link in the last column needs the address of the
 * page being drawn.
 */
const columns = (hash: string): Column<ReviewRequest>[] => [
  {
    label: 'Select / applicant or page',
    cell: ({ key, person, pageName, status, appeal }) =>
      html`<div class="review-applicant">${tick('selected', `Select ${pageName ? `${pageName}, ` : ''}${person.name || 'Account'} @${person.username}`, key)}<div>${applicant(person)}
        ${pageName && html`<small><b>${pageName}</b></small>`}
        <small>${toned(toneOf(status), words(status))}${appeal === 'pending' && toned('attention', ' · appeal pending')}</small></div></div>`,
  },
  {
    label: 'Request / rights',
    cell: (request) => html`${request.label}<small>${rights(request)}</small>${readiness(request.ready)}`,
  },
  {
    label: 'Received / age',
    cell: ({ received, ageSeconds }) => html`${pacificTime(received)} <small>${staffAge(ageSeconds)}</small>`,
  },
  { label: 'Verification', cell: ({ verification }) => verification },
  { label: 'Reviewer', cell: ({ reviewer }) => ownerName(reviewer) },
  {
    label: 'Action',
    // The link takes the queue's address along, so that the item page can lead back to this view
    // instead of the plain queue.
    cell: ({ key }) =>
      linkButton(withReturn(path`#/admin/reviews/item/${key}`, hash), 'Review request', { kind: 'text', small: true }),
  },
];

const selectButton = (label: string, id: 'all' | 'none') =>
  button(label, { kind: 'text', small: true, action: 'select-reviews', id });

/** The checkboxes belong to the decision form, which contains the whole list. */
const batch = ({ queue, items }: ReviewQueue, hash: string): Markup => {
  // `requestDecision` is called without its argument, so a batch offers approving, requesting
  // changes and denying, but not revoking, which stays a decision about a single request.
  const decision = [
    requestDecision(),
    requiredText('reason', 'Private batch basis', 1500),
    requiredText('memberMessage', 'Message and next step sent privately to each included member', 1500),
  ];
  // The count starts at 0 because no box is drawn ticked, and `role="status"` lets screen readers
  // announce changes to it. The number on the first button is that of the rows on this page, not
  // the queue's total: 20 rows out of 90 read as 20.
  const tools = [
    html`<strong role="status" data-review-selected>0 selected</strong>`,
    selectButton(`Select this page (${items.length})`, 'all'),
    selectButton('Clear selection', 'none'),
  ];
  // The table has to stay inside the form, or the ticked keys would no longer be sent along with
  // the decision. The fields sit in a fold above it, with the error line between the two.
  return html`<form class="stack tight" ${formHook('bulk')}>
    ${cluster(tools)}
    ${fold('Make a batch decision', [formGrid(decision), actions(submitButton('Preview selected decisions'))])}
    ${errorLine()}
    ${table({
      label: reviewQueues[queue].title,
      columns: columns(hash),
      rows: items,
      row: ({ key }) => ({ attributes: html`data-key="${key}"` }),
      className: 'review-table',
    })}
  </form>`;
};
