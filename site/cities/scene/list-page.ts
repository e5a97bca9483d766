/** The lists of resources and opportunities: cards for readers, rows for their editors. */
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { button, filterBar, fold, hint, linkButton, recordList, recordRow, stamp } from '../../kit/parts.ts';
import { pathOf } from '../../kit/return-links.ts';
import { empty } from '../../kit/small-markup.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { SceneListPage, SceneOpportunityRow, SceneResourceRow } from '../../records/scene-listing-records.ts';
import { pageHead } from './page-head.ts';
import { budgetText, itemsOf, type ScenePlace } from './words.ts';

/* ---- One item ---- */

const keeper = ({ state, owner }: SceneResourceRow): string =>
  state === 'archive_record' ? `Editorial credit: ${owner}` : `Maintained by ${owner}`;

/**
 * Kept as two separate facts because the card wraps each in its own element, while the row adds
 * them to its line.
 */
const reviews = ({ reviewedAt, reviewBy }: SceneResourceRow): string[] => [
  `Reviewed ${recordedLabel(reviewedAt)}`,
  `next ${recordedLabel(reviewBy)}`,
];

/**
 * `open` borrows the look of `active` but keeps its own word. Other states are used for both.
 */
const stateStamp = (state: string): Markup => stamp(state === 'open' ? 'active' : state, spaced(state));

/**
 * Without an owner the credit and its line break are both left out, so the review dates move up.
 */
const resourceCard = (row: SceneResourceRow): Markup =>
  html`<li class="resource-card">
    <p class="scene-card-top"><span class="scene-topic">${spaced(row.topic)}</span> ${stateStamp(row.state)}</p>
    <h2>${row.title}</h2>
    <p class="scene-card-facts">${row.owner && html`${keeper(row)}<br>`}<span class="dotted-facts">${reviews(row).map((fact) => html`<span>${fact}</span> `)}</span></p>
    <a class="scene-card-link" href="${row.href}" aria-label="Read resource: ${row.title}">Read resource</a>
  </li>`;

const opportunityCard = (row: SceneOpportunityRow): Markup => {
  const { status, purpose, title, role, scene, terms, expiresAt, contact, href } = row;
  // Split into code points, so that the cut cannot fall inside a character made of two code units,
  // such as an emoji. Terms of exactly 180 are shown whole; from 181 on, the first 180 are
  // followed by dots.
  const letters = [...terms];
  // The wording serves both as the visible link and as the start of its accessible name, so the
  // two cannot drift apart.
  const way = status === 'expired' ? 'Read archived terms' : 'Read terms / respond';
  return html`<li class="opportunity-card on-paper" data-status="${status}">
    <p class="scene-card-top"><span class="scene-topic">${spaced(purpose)}</span> ${stateStamp(status)}</p>
    <h2>${title}</h2>
    <p>${role} · ${scene.name}</p>
    <p class="opportunity-budget">${budgetText(row)}</p>
    <p class="opportunity-terms">${letters.slice(0, 180).join('')}${letters.length > 180 && '...'}</p>
    <p class="scene-card-facts">Closes ${recordedLabel(expiresAt, scene.timeZone)}<br>${contact.name}</p>
    <a class="scene-card-link" href="${href}" aria-label="${way}: ${title}">${way}</a>
  </li>`;
};

/**
 * The editors' counterpart of the card: the same facts in one line, with a link for editing
 * instead of reading.
 */
const resourceRow = (row: SceneResourceRow): Markup =>
  recordRow({
    title: row.title,
    stamp: stateStamp(row.state),
    line: [capitalised(row.topic), row.owner && keeper(row), ...reviews(row)],
    onward: linkButton(row.href, 'Edit resource'),
  });

/**
 * The closing time is shown in the scene's time zone, as on the card, so both lists name the same
 * hour.
 */
const opportunityRow = ({ title, status, purpose, role, expiresAt, scene, href }: SceneOpportunityRow): Markup =>
  recordRow({
    title,
    stamp: stateStamp(status),
    line: [capitalised(purpose), role, `Closes ${recordedLabel(expiresAt, scene.timeZone)}`],
    onward: linkButton(href, 'Manage listing'),
  });

/* ---- The four lists ---- */

interface List {
  title: string;
  /**
   * Filter keys separated by single spaces. A leading space makes the first key empty, which
   * stands for no status and is labelled "All".
   */
  statuses: string;
  /**
   * The heading for an empty list when no filter is set; a filtered one says "No matches" instead.
   */
  none: string;
  /**
   * The parameter is `never` so that drawers of either row type fit in one record. The caller has
   * to cast, and the list's key has to match the rows.
   */
  item(row: never): Markup;
}

/**
 * Keyed by the place's kind and mode with a space between. A place in the mode `edit` has no entry
 * here.
 */
const lists: Record<string, List> = {
  'resources list': {
    title: 'Scene resources',
    none: 'No public resources yet',
    item: resourceCard,
    statuses: ' current needs_review owner_needed archive_record',
  },
  'resources manage': {
    title: 'Maintain scene resources',
    none: 'No saved items yet',
    item: resourceRow,
    statuses: ' current needs_review owner_needed draft review archived',
  },
  'opportunities list': {
    title: 'Scene opportunities',
    none: 'No open opportunities yet',
    item: opportunityCard,
    statuses: 'open expired all',
  },
  'opportunities manage': {
    title: 'Your opportunities',
    none: 'No saved items yet',
    item: opportunityRow,
    statuses: 'all open expired draft archived',
  },
};

/**
 * The singular is used for a count of exactly one; zero takes the plural, which is the kind
 * itself.
 */
const oneOf = { resources: 'resource', opportunities: 'opportunity' };

const footnotes = {
  resources: 'Sources and contributors retain their credit. Scene guidance never replaces an owner’s official page.',
  opportunities:
    'Responses use private work inquiries. There are no open discussion rooms, lodging offers or unrestricted DMs here.',
};

/**
 * A link that the reader may not use leaves `false` in the list. Creating is decided differently
 * for the two kinds: a resource needs the managing list to be open, an opportunity needs
 * `canCreate`.
 */
const ways = ({ canManage, canCreate }: SceneListPage, { kind, mode }: ScenePlace): Value[] => {
  const way = (href: string, label: string) => linkButton(href, label, { kind: 'text', small: true });
  return kind === 'resources'
    ? [
        way('#/shows', 'Shows'),
        way('#/opportunities', 'Scene opportunities'),
        canManage && way('#/admin/resources', 'Maintain resources'),
        mode === 'manage' && linkButton('#/admin/resources/new', 'Create resource', { kind: 'primary' }),
      ]
    : [
        way('#/shows', 'Shows'),
        way('#/resources', 'Scene resources'),
        canCreate && linkButton('#/opportunities/edit/new', 'Create opportunity', { kind: 'primary' }),
        canManage && way('#/opportunities/manage', 'Your listings'),
      ];
};

/**
 * The topic filter belongs to resources and the purpose filter to opportunities. `' current
 * needs_review'` splits into an empty key, `current` and `needs_review`; the empty one has no word
 * to capitalise and so becomes "All". Scenes come from `options` if it has them, otherwise from
 * the view itself.
 */
const filterForm = ({ filters, options, purposes, scenes }: SceneListPage, place: ScenePlace, list: List): Markup =>
  filterBar({
    search: input('q', 'Search', filters.q, 'search'),
    filters: [
      place.kind === 'resources'
        ? select('topic', 'Topic', [['', 'All'], ...itemsOf(options?.topics)], filters.topic)
        : select('purpose', 'Purpose', [['', 'All'], ...itemsOf(purposes)], filters.purpose),
      select(
        'status',
        'Status',
        list.statuses.split(' ').map((key) => [key, capitalised(key) || 'All']),
        filters.status,
      ),
      select('scene', 'Scene', [['', 'Any scene'], ...itemsOf(options?.scenes ?? scenes)], filters.scene),
      button('Apply filters', { submit: true }),
    ],
    attributes: html`data-sr-form="filters" data-key="filters" data-list="${pathOf(place.back)}"`,
  });

export const listPage = (view: SceneListPage, place: ScenePlace): Markup => {
  const { kind, mode, back: hash } = place;
  const { q, topic, purpose, scene, status = '' } = view.filters;
  // The cast hides a missing entry from the type checker, so a new kind or mode needs its own list
  // above; without one, reading the title would fail.
  const list = lists[`${kind} ${mode}`] as List;
  // The statuses empty, `all` and `open` do not count as filters. An empty list under `open` with
  // no search text thus shows the list's own message, while one under `draft` suggests other
  // filters.
  const isFiltered = Boolean(q || topic || purpose || scene) || !['', 'all', 'open'].includes(status);
  // The cast matches the `never` in `List`: rows of this view are drawn by the drawer picked for
  // the same kind.
  const items = view.items.map((row) => list.item(row as never));
  const none = isFiltered
    ? empty('No matches', 'Try different filters.')
    : empty(list.none, 'Only deliberately published, currently available records appear here.');
  const head = pageHead(place, {
    title: list.title,
    line: view.notice,
    ways: ways(view, place),
  });
  // The count is the view's total, not the number of rows drawn on this page. An empty result gets
  // a hidden "Results" heading unless the page is framed.
  return html`${head}
    <div class="scene-filters">
      ${fold('Search & filters', filterForm(view, place, list))}
      <p class="hint" role="status">${view.total} matching ${view.total === 1 ? oneOf[kind] : kind}</p>
    </div>
    ${!items.length ? html`${!place.framed && html`<h2 class="sr-only">Results</h2>`}${none}` : mode === 'manage' ? recordList(items) : html`<ul class="scene-cards">${items}</ul>`}
    ${pager({ hash, page: view.page, more: view.more, previous: 'Previous page', next: 'Next page' })}
    ${hint(footnotes[kind])}`;
};
