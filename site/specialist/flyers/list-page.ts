/** An artist's commissions, or those that somebody manages. */
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { saidOnce } from '../../kit/parts/said-once.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { deskHead, emptyLine, fold, hint, linkButton, recordList, recordRow } from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { FlyerListView, FlyerRow, PriorClaims } from '../../records/flyer-records.ts';
import { commissionPath } from './flyer-rules.ts';
import {
  amountOf,
  boardPath,
  draftDueOf,
  flyerNavigation,
  ownerOf,
  stageStamp,
  termsOf,
  waitingOn,
  when,
} from './flyer-words.ts';

export const histories = ({ history, historyPage: page, historyTotal, historyHasMore: more }: PriorClaims): Value =>
  historyTotal > 0 &&
  fold(
    `Your prior claims · ${historyTotal}`,
    [
      hint('Only your own terms and artwork are available here. A past claim is not an active assignment.'),
      history.map(({ href, title, endedAt }) => html`<p><a href="${href}">${title} · ${when(endedAt)}</a></p>`),
      pager({
        hash: boardPath,
        key: 'historyPage',
        page,
        more,
        previous: 'Previous claims',
        next: 'More prior claims',
        label: 'Prior claims',
      }),
    ],
    { open: page > 1, boxed: true },
  );

/** `reviewer` is left out where the list has named them already. */
const commissionRow = (job: FlyerRow, hash: string, reviewer: Value): Markup => {
  const href = commissionPath(job.id);
  const zone = job.event.timeZone;
  const dayOf = (instant?: string) => dayLabel(instant, { zone, empty: 'Unconfirmed' });
  return recordRow({
    title: html`${job.title} <small>${job.event.title} · ${amountOf(termsOf(job))}</small>`,
    line: [job.next, reviewer],
    due: html`Draft due: ${dayOf(draftDueOf(job))} <small>Final: ${dayOf(termsOf(job)?.finalDue)}</small>`,
    stamp: stageStamp(job),
    actions: [
      job.own &&
        job.finalDelivery === 'pending' &&
        linkButton(withReturn(`${href}?tab=artwork`, hash), 'Deliver approved final', { kind: 'primary', small: true }),
      linkButton(withReturn(href, hash), 'Open commission', { small: true }),
    ],
    body: waitingOn(job.missing),
  });
};

const commissionList = (items: readonly FlyerRow[], hash: string): Value => {
  const { common, own, unless } = saidOnce(items.map((job) => [`Reviewer: ${ownerOf(job)}`]));
  return [
    common.length > 0 && hint([unless, ' ', common]),
    recordList(
      items.map((job, at) => commissionRow(job, hash, own[at])),
      { className: 'whole-rows in-columns flyer-rows' },
    ),
  ];
};

export const listPage = (view: FlyerListView, hash: string): Value => {
  const { scope, filter, q, page, hasMore, total, canCreate, items } = view;
  const show = queryOf(hash).get('show');
  const creation = (to: string) =>
    withReturn(`#/work/flyers/${to}${show ? `?${new URLSearchParams({ show })}` : ''}`, hash);
  const none = q
    ? 'No commissions match these filters.'
    : 'No commissions in this view yet. Direct offers will appear here.';
  return [
    flyerNavigation(view, scope === 'manage' ? 'Commission review' : 'My flyers'),
    deskHead({
      title: scope === 'manage' ? 'Flyer commissions' : 'My flyers',
      line: 'Review the brief, work on the exact version, and keep each decision together.',
      actions: canCreate && [
        linkButton(creation('open-new'), 'Create open commission'),
        linkButton(creation('new'), 'Create direct commission', { kind: 'primary' }),
      ],
    }),
    searchBar({
      attributes: html`data-flyer-filter data-scope="${scope}"`,
      search: input('q', 'Search commissions or shows', q, 'search', html`maxlength="200"`),
      filters: selectField(
        'filter',
        'Show',
        Object.entries({ active: 'Active', history: 'History', all: 'All' }),
        filter,
      ),
      apply: 'Filter',
      // Of none the line below says more.
      count: html`<span class="${!total && 'sr-only'}">${total} matching commissions</span>`,
    }),
    items.length ? commissionList(items, hash) : emptyLine(none),
    pager({ hash, page, more: hasMore, next: 'More commissions' }),
    histories(view),
  ];
};
