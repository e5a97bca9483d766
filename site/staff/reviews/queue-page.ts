/** A review queue: its filters, its rows and the decision about several of them. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { batchBar } from '../../kit/parts/batch-bar.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  button,
  type Column,
  dotted,
  fold,
  formFrame,
  formGrid,
  hint,
  isPhone,
  linkButton,
  stack,
  submitButton,
  table,
  tick,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { actionLabels, actionsInBrief } from '../../pages/shared/page-vocabulary.ts';
import type { ReviewFilters, ReviewQueue, ReviewRequest } from '../../records/review-records.ts';
import { requiredText } from '../shared/desk-fields.ts';
import { noMatches } from '../shared/no-matches.ts';
import { pacificTime } from '../shared/staff-words.ts';
import { ageOf, applicant, decisionField, formHook, mayApprove, refreshButton, words } from './review-parts.ts';
import { reviewQueues } from './review-queues.ts';

/** `ready` is what the badge beside the title counts. */
export const queuePage = (queue: ReviewQueue, hash: string, userId: string, ready = 0): Markup => {
  const { notice, page, more, items } = queue;
  const open = items.filter(awaitsDecision).length;
  return html`${hint(notice)}
    ${liveLine()}
    <div class="review-bar line-folds">${summary(queue, ready)}${filters(queue)}${open > 0 && selectButton(`Select this page (${open})`, 'all')}${refreshButton('Refresh queue')}${isPhone() && filterWords(queue)}</div>
    <div data-review-preview></div>
    ${
      items.length
        ? batch(queue, hash, userId)
        : noMatches(
            'No requests match',
            !isWholeQueue(queue) && reviewQueues[queue.queue].href,
            'Try another status or clear your search. Decision history is separate from awaiting decisions.',
          )
    }
    ${pager({ hash, page, more, previous: 'Previous page', next: 'Next page' })}`;
};

/** A kind of profile that all rows have in common is said above them. */
const commonKind = ({ queue, items }: ReviewQueue): string | undefined => {
  const label = items[0]?.label;
  const isCommon = queue === 'profiles' && items.length > 1 && items.every((request) => request.label === label);
  return isCommon ? label?.toLowerCase() : undefined;
};

const isWholeQueue = ({ status, q, owner, verification }: ReviewQueue): boolean =>
  status === 'pending' && !q && owner === 'all' && verification === 'all';

const summary = (queue: ReviewQueue, ready: number): Markup => {
  const { total, status, page, more, items } = queue;
  const isWhole = isWholeQueue(queue);
  // On the first page of the whole queue this is only read out.
  const unseen = (words: string, isPlain: boolean) => (isPlain ? html`<span class="sr-only">${words}</span>` : words);
  const hasOnePage = page === 1 && !more;
  const kind = commonKind(queue);
  const isReadyCounted = isWhole && ready > 0 && ready < total;
  const common = [!hasOnePage && kind && `${kind}s`, !isReadyCounted && readiness(items)].filter(Boolean).join(', ');
  const noun = (hasOnePage && kind) || 'request';
  return html`<p><strong>${total}</strong> ${status === 'history' ? 'historical' : unseen('matching', isWhole)} ${noun}${total !== 1 && 's'}${
    // The other pages may hold something else.
    common && !hasOnePage
      ? ` · page ${page}: ${common}`
      : [unseen(` · page ${page}`, page === 1), common && ` · ${common}`]
  }${isReadyCounted && ` · ${ready} ready`}</p>`;
};

const readiness = (items: ReviewRequest[]): string | false =>
  items.length > 0 && items.every(({ ready }) => ready.approve && !ready.issues.length) && 'all ready';

/** Only these can be part of a batch. */
const awaitsDecision = ({ status }: Pick<ReviewRequest, 'status'>): boolean => status === 'pending';

/** The first choice of each is the usual one. */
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

/** Whatever is not the usual choice. */
const chosenIn = (queue: ReviewQueue): Value[] =>
  choices.flatMap(([name, , items]) => (queue[name] === Object.keys(items)[0] ? [] : items[queue[name] as string]));

/** What narrows the queue, for as long as the fold hides the fields that say so. */
const filterWords = (queue: ReviewQueue): Value => {
  const filters = [queue.q && `Search: ${queue.q}`, ...chosenIn(queue)];
  return filters.some(Boolean) && html`<p class="review-filtered">${dotted(...filters)}</p>`;
};

const filters = (queue: ReviewQueue): Markup => {
  const search = html`maxlength="120" placeholder="Name, @handle, page or request"`;
  const fields = [
    html`<div class="review-search">${input('q', 'Search applicants or pages', queue.q, 'search', search)}</div>`,
    choices.map(([name, label, items]) => selectField(name, label, Object.entries(items), queue[name])),
  ];
  const isFiltered = Boolean(queue.q || chosenIn(queue).length);
  return fold(
    'Filter queue',
    formFrame({
      body: formGrid(fields, { columns: 3, short: true }),
      actions: button('Apply filters', { submit: true }),
      attributes: html`${formHook('filters')} data-list="${reviewQueues[queue.queue].href}"`,
    }),
    // On a phone the open fields would hide what was found.
    { open: isFiltered && !isPhone() },
  );
};

/** The rights that somebody asks for: at a glance, and as they are read out. */
const rights = ({ requestedActions }: ReviewRequest): Value => {
  const brief = actionsInBrief(requestedActions) || 'membership only';
  const whole = actionLabels(requestedActions, ', ') || 'Page membership; editing is separate';
  return html` · <span aria-hidden="true">${brief}</span><span class="sr-only">${whole}</span>`;
};

/** What somebody asks for and what hinders it. An account's queue says the first by its name. */
const requestCell = (request: ReviewRequest): Value => {
  const { queue, label, ready } = request;
  const hindrance = ready.issues.length > 0 && toned('attention', ready.issues.join(' '));
  if (queue === 'accounts') return hindrance && html`<small>${hindrance}</small>`;
  return html`<small>${label}${queue === 'access' && rights(request)}${hindrance && html` · ${hindrance}`}</small>`;
};

const selection = (request: ReviewRequest, userId: string): Markup => {
  const { key, person, pageName } = request;
  return tick(
    'selected',
    `Select ${pageName ? `${pageName}, ` : ''}${person.name || 'Account'} @${person.username}`,
    key,
    {
      attributes: html`form="review-batch" ${!awaitsDecision(request) && html`disabled`} ${mayApprove(request, userId) && html`data-fits-batch`}`,
    },
  );
};

/** What all requests of a queue have in common is not said again in every row, nor what is as it should be. */
const columns = (hash: string, queue: ReviewQueue, userId: string): Column<ReviewRequest>[] => [
  {
    label: 'Select / applicant or page',
    cell: (request) => {
      const { pageName, person, status, appeal } = request;
      return html`<div class="review-applicant">${selection(request, userId)}<div>${pageName || applicant(person)}
        ${pageName && html`<small>${applicant(person)}</small>`}
        ${status !== queue.status && html`<small>${toned(toneOf(status), words(status))}</small>`}
        ${appeal === 'pending' && html`<small>${toned('attention', 'appeal pending')}</small>`}</div></div>`;
    },
  },
  {
    label: 'Request / rights',
    cell: requestCell,
    sparse: true,
  },
  {
    label: 'Received / age',
    // On a phone one of the two is enough.
    cell: (request) =>
      html`<span class="phone-sr-only">${pacificTime(request.received)}</span> <small>${ageOf(request, request.appeal)}</small>`,
  },
  {
    label: 'Verification',
    cell: ({ verification }) => verification,
  },
  { label: 'Reviewer', cell: ({ reviewer }) => reviewer?.name, sparse: true },
  {
    label: 'Action',
    kind: 'actions',
    cell: ({ key, person, pageName }) =>
      linkButton(
        withReturn(path`#/admin/reviews/item/${key}`, hash),
        html`Review request<span class="sr-only"> ${pageName && `${pageName} · `}${person.name || 'Account'} @${person.username}</span>`,
        { small: true },
      ),
  },
];

const selectButton = (label: string, id: 'all' | 'none') =>
  button(label, { kind: 'text', small: true, action: 'select-reviews', id });

/** What is decided about the ticked rows stands below them, in a form of its own that the ticks belong to. */
const batch = (page: ReviewQueue, hash: string, userId: string): Markup => {
  const { queue, items } = page;
  const decision = [
    decisionField(),
    requiredText('reason', 'Private batch basis', 1500, 1),
    requiredText('memberMessage', 'Message and next step sent privately to each included member', 1500, 1),
  ];
  const list = table({
    label: reviewQueues[queue].title,
    columns: columns(hash, page, userId),
    rows: items,
    row: ({ key }) => ({ attributes: html`data-key="${key}"` }),
    className: `review-table of-${queue}`,
  });
  const bar = batchBar({
    selected: html`<span role="status" data-review-selected>0 selected</span>`,
    clear: { action: 'select-reviews', id: 'none' },
    action: 'Make a batch decision',
    wide: true,
    body: formFrame({
      body: formGrid(decision, { columns: 3 }),
      actions: submitButton('Preview selected decisions'),
      attributes: html`id="review-batch" ${formHook('bulk')}`,
    }),
  });
  return stack([list, bar], { gap: 'tight' });
};
