/** The list of offers, in each of its views. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { actions, cards, clearsForm, deskHead, emptyLine, hint, linkButton } from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { counted } from '../../kit/words.ts';
import type { AmbassadorEntry, AmbassadorList, AmbassadorView } from '../../records/ambassador-records.ts';
import { badgeRow, home, listAddress, offerFacts, prose } from './frame.ts';

/**
 * The `Record` type makes the compiler demand a heading and an empty text for each view, so a new
 * view cannot be forgotten here.
 */
const views: Record<AmbassadorView, [heading: string, empty: string]> = {
  offers: ['Available offers', 'No open offers right now. An ambassador badge is not an entry pass.'],
  access: ['My access', 'No approved access yet. Request an available offer first.'],
  deliverables: ['Your deliverables', 'No accepted advocacy tasks waiting on u.'],
  history: ['Your private history', 'No past requests or completed work yet.'],
  review: ['Review ambassador access & work', 'No offers match this view.'],
};

/**
 * The expiry hint is only for members without an application, since others still have their
 * request to follow. The link carries the current hash, so that `wayBack` on the offer page can
 * lead to this same list, with its search and page.
 */
const card = (offer: AmbassadorEntry, hash: string): Markup =>
  html`<article class="panel stack" data-key="${offer.id}">
    ${badgeRow(offer, offer.application)}
    <h2>${offer.title}</h2>
    ${offerFacts(offer)}
    ${prose(offer.application?.stateReason)}
    ${offer.expired && !offer.application && hint('This offer expired. Ask its contact about a new offer.')}
    ${actions(linkButton(withReturn(path`#/work/ambassador/offer/${offer.id}`, hash), 'Review offer & access'))}
  </article>`;

/**
 * The view and the search text come from the loaded list, not from the address, so heading and
 * form describe what the server answered.
 */
export const listPage = (
  { view, q, show, page, total, hasMore, items, canManage }: AmbassadorList,
  hash: string,
): Value => {
  const [title, empty] = views[view];
  // A list limited to one show passes it on as "?show=", which `creatorPage` reads to select that
  // show from the start.
  const creator = withReturn(`${home}/new${show ? path`?show=${show}` : ''}`, hash);
  // The search form carries the view in `data-amb-filter`, from where `search` puts it into the
  // next address. An empty list blames the search text if there is one, and otherwise uses the
  // view's own words.
  return [
    deskHead({
      eyebrow: 'Private operational workspace',
      title,
      line: 'Exact offers. Actual confirmations. Your work stays private until u choose public advocacy.',
      actions: canManage && linkButton(creator, 'Create ambassador offer', { kind: 'primary' }),
    }),
    searchBar({
      attributes: html`data-amb-filter="${view}"`,
      search: input('q', 'Search offers or shows', q, 'search'),
      filters: linkButton(listAddress(queryOf(hash), ''), 'Clear search', { kind: 'text', attributes: clearsForm }),
      apply: 'Search',
      count: counted(total, 'matching offer'),
    }),
    items.length
      ? cards(items.map((offer) => card(offer, hash)))
      : emptyLine(q ? 'No offers match this search.' : empty),
    pager({ hash, page, more: hasMore, previous: 'Previous page', next: 'More offers' }),
  ];
};
