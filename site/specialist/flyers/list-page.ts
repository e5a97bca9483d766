/** The list of an artist's commissions, or of those that the member manages. */
import { withoutNull } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  actions,
  cards,
  deskHead,
  dotted,
  emptyLine,
  factName,
  facts,
  fold,
  hint,
  linkButton,
  panel,
} from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import type { FlyerListView, FlyerRow, PriorClaims } from '../../records/flyer-records.ts';
import { commissionPath } from './flyer-rules.ts';
import {
  amountOf,
  boardPath,
  draftDueOf,
  flyerNavigation,
  ownerOf,
  stageSummary,
  termsOf,
  waitingOn,
  when,
} from './flyer-words.ts';

/**
 * The defaults apply after `withoutNull`, because a default in a destructuring pattern replaces
 * undefined but not null. Without a total from the server, the number of entries received is used.
 */
export const histories = (claims: PriorClaims): Value => {
  const { history = [], historyPage: page = 1, historyTotal, historyHasMore: more = false } = withoutNull(claims);
  const total = historyTotal ?? history.length;
  const links = history.map(
    ({ href, title, endedAt }) => html`<p><a href="${href}">${title} · ${when(endedAt)}</a></p>`,
  );
  // Has a page key of its own and is built on the address of the board, even when the claims are
  // drawn below the list of commissions. Its page number therefore stays apart from that of the
  // list.
  const pages = pager({
    hash: boardPath,
    key: 'historyPage',
    page,
    more,
    previous: 'Previous claims',
    next: 'More prior claims',
    label: 'Prior claims',
  });
  const line = hint('Only your own terms and artwork are available here. A past claim is not an active assignment.');
  // Nothing is shown for a total of 0. From page 2 on the fold starts open, or a reader who moved
  // through the claims would find them hidden again.
  return total > 0 && fold(`Your prior claims · ${total}`, [line, links, pages], { open: page > 1, boxed: true });
};

/**
 * The main button depends on the next duty. Only the artist's own commission with a pending final
 * delivery links straight to the artwork tab; other cards open the commission without naming a
 * tab. Both links carry `hash`, so the commission page can lead back to this list.
 */
const commissionCard = (job: FlyerRow, hash: string): Markup => {
  const href = commissionPath(job.id);
  const zone = job.event.timeZone;
  return panel(
    job.title,
    [
      stageSummary(job),
      facts([
        [factName('Draft due'), when(draftDueOf(job), zone)],
        [factName('Final'), when(termsOf(job)?.finalDue, zone)],
        [factName('Reviewer'), ownerOf(job)],
      ]),
      html`<p>${job.next}</p>`,
      waitingOn(job.missing),
      actions(
        job.own && job.finalDelivery === 'pending'
          ? linkButton(withReturn(`${href}?tab=artwork`, hash), 'Deliver approved final', { kind: 'primary' })
          : linkButton(withReturn(href, hash), 'Open commission'),
      ),
    ],
    { line: dotted(job.event.title, amountOf(termsOf(job))), attributes: html`data-id="${job.id}"` },
  );
};

/**
 * The view serves several parts at once: it holds the rights for the navigation, the rows and the
 * reader's prior claims. The label passed to `flyerNavigation` has to equal one of its tab labels
 * to be marked as current.
 */
export const listPage = (view: FlyerListView, hash: string): Value => {
  const { scope, filter, q, page, hasMore, total, canCreate, items } = view;
  // A show in the address is handed on to the creation pages, which preselect it. From `?show=s1`
  // the first button leads to `#/work/flyers/new?show=s1`, with the way back added.
  const show = queryOf(hash).get('show');
  const creation = (to: string) =>
    withReturn(`#/work/flyers/${to}${show ? `?${new URLSearchParams({ show })}` : ''}`, hash);
  // Only the search text decides between the two wordings, not the chosen filter.
  const none = q
    ? 'No commissions match these filters.'
    : 'No commissions in this view yet. Direct offers will appear here.';
  return [
    flyerNavigation(view, scope === 'manage' ? 'Commission review' : 'My flyers'),
    deskHead({
      title: scope === 'manage' ? 'Flyer commissions' : 'My flyers',
      line: 'Review the brief, work on the exact version, and keep each decision together.',
      actions: canCreate && [
        linkButton(creation('new'), 'Create direct commission', { kind: 'primary' }),
        linkButton(creation('open-new'), 'Create open commission'),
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
      count: `${total} matching commissions`,
    }),
    items.length ? cards(items.map((job) => commissionCard(job, hash))) : emptyLine(none),
    pager({ hash, page, more: hasMore, next: 'More commissions' }),
    histories(view),
  ];
};
