/** The page of Record Review. */

import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  deskHead,
  dotted,
  emptyLine,
  filterBar,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  reviewPanel,
  section,
  submitButton,
} from '../../kit/parts.ts';
import type {
  DuplicatePair,
  MergeJournalEntry,
  MergePreview,
  MergeReceipt,
  RecordList,
  ReviewState,
  SelectableRecord,
  VenueSite,
} from '../../records/merge-records.ts';
import { countedTitle } from '../shared/counted-title.ts';
import { duplicatePair } from '../shared/duplicate-pairs.ts';
import { readersTime } from '../shared/staff-words.ts';
import { impactPanel } from './impact-panel.ts';
import { decisionReason, recordButton, recordForm, sendButton, separateForm } from './record-parts.ts';
import './record-page.css';

/**
 * Builds the whole Record Review page from a loaded list, the review state and whatever is open
 * beside the list. `recordPage` decides between two views: with a preview it shows the impact of
 * that merge, without one it shows the comparison form above the suggested duplicates. A receipt,
 * when there is one, comes before either view, and the folds for sites, genres and history follow.
 * The functions return markup and keep no state, so a change appears only when the page is built
 * again. `failurePage` uses the same frame with an error and a retry button.
 */
export const recordKinds = [
  ['artist', 'Bands / artists'],
  ['venue', 'Venues'],
  ['event', 'Shows'],
] as const;

/**
 * Decides whether a next page exists, so it must equal the number of pairs that the list delivers
 * per page.
 */
export const pairsOnPage = 20;

/** The panels that are open beside the list. */
export interface Opened {
  /** The two records that are being compared. */
  pair?: SelectableRecord[];
  /**
   * When set, it takes the place of both the comparison form and the suggestions.
   */
  preview?: MergePreview;
  receipt?: MergeReceipt;
  /**
   * The venue picked in the site fold. Its presence opens the fold and adds the edit form.
   */
  site?: VenueSite;
}

/**
 * The common frame of the working page and the failure page, so the way back to the Admin Desk is
 * there in both.
 */
const surface = (body: Value, line?: string): Markup =>
  html`<section class="staff-desk-surface record-review-surface">${deskHead({
    back: { href: '#/admin/content', label: 'Back to Admin Desk' },
    title: 'Record Review',
    line,
    attributes: html`data-way-out`,
  })}${body}</section>`;

export const failurePage = (message: string): Markup =>
  surface(note('error', message, { actions: recordButton('retry', 'Retry') }));

/**
 * Without a destination there is neither a link nor the recovery hint; the title alone then
 * reports the merge.
 */
const receiptPanel = ({ message, destination, recovery }: MergeReceipt): Markup =>
  reviewPanel({
    done: true,
    title: message || 'Records merged',
    body: destination && hint(recovery),
    actions: destination && linkButton(destination, 'Open kept record'),
    attributes: html`data-record-receipt tabindex="-1"`,
  });

/**
 * For selects that may hold many records: they get a search, and the empty first option does not
 * satisfy `required`.
 */
const searched = { search: true, attributes: html`required` };

/**
 * `records` holds either the two records of a chosen pair or the full selectable list, while
 * `pair` from the state tells which. The form key contains the kind, the search and the pair, so a
 * new search or another pair makes it a different form.
 */
const comparison = (records: SelectableRecord[], { kind, q, pair, keepId, mergeId }: ReviewState): Markup => {
  // For two records, a plain list is enough.
  const choosing = pair ? { attributes: html`required` } : searched;
  // Name, location and id are joined so that records with equal names can be told apart.
  // `filter(Boolean)` drops a missing location, which gives "Name · id" without an empty part
  // between the dots.
  const choices = [
    ['', 'Choose a record'] as const,
    ...records.map(({ id, name, location }) => [id, [name, location, id].filter(Boolean).join(' · ')] as const),
  ];
  // The form for keeping records apart needs two ids, so it appears only after both sides are set
  // in the state.
  return panel(
    'Compare two records',
    [
      pair && html`<p><strong>${records.map(({ name }) => name).join(' / ')}</strong></p>`,
      recordForm(
        'compare',
        `${kind} ${q} ${pair}`,
        formGrid([
          selectField('keepId', 'Keep record', choices, keepId, choosing),
          selectField('mergeId', 'Merge record', choices, mergeId, choosing),
        ]),
        submitButton('Preview relationships and conflicts'),
        html`data-record-compare`,
      ),
      keepId && mergeId && section('Different entities?', separateForm(keepId, mergeId), { level: 3 }),
    ],
    {
      line: 'Choose which identity to keep. Nothing is selected or merged automatically.',
      attributes: html`data-record-comparison tabindex="-1"`,
    },
  );
};

/**
 * `data-index` is the position among the pairs drawn now, so it is only meaningful together with
 * that same list. A pair counts as compared when both ids match in the order a, b.
 */
const pairRow = (
  { a, b, reason, differentLocation }: DuplicatePair,
  index: number,
  compared: ReviewState['pair'],
): Markup =>
  duplicatePair({
    names: `${a.name} / ${b.name}`,
    line: `${a.location || 'Unknown location'} / ${b.location || 'Unknown location'}`,
    reason,
    caution: differentLocation && 'Different locations — verify carefully',
    compare: recordButton('compare', 'Compare', html`data-index="${index}"`),
    isCompared: compared?.[0] === a.id && compared[1] === b.id,
    attributes: html`data-key="${a.id} ${b.id}"`,
  });

/**
 * Draws one page of suggested pairs. `total` counts the pairs over all pages and `items` holds
 * only the current ones; `records` and `recordTotal` concern the selectable records, not the
 * pairs.
 */
const suggestions = ({ items, total, records, recordTotal }: RecordList, { q, page, pair }: ReviewState): Markup => {
  const none = q
    ? 'No possible duplicates match these filters. Try another search.'
    : 'No suggested duplicates. U can still select known records above.';
  // Pages count from 0. With 45 pairs, page 1 offers a next page because 45 > 40, and page 2 does
  // not because 45 < 60. With exactly 40 pairs, page 1 is the last. If neither button applies, the
  // pager is left out.
  const turns = [
    page > 0 && recordButton('previous', 'Previous'),
    total > (page + 1) * pairsOnPage && recordButton('next', `Next ${pairsOnPage}`),
  ];
  return section(
    countedTitle('Possible duplicates', '·', total),
    [
      items.length ? html`<ul>${items.map((item, index) => pairRow(item, index, pair))}</ul>` : emptyLine(none),
      turns.some(Boolean) && actions(turns, { className: 'pager' }),
    ],
    {
      line: `Matching names are suggestions, never proof. Showing ${records.length} of ${recordTotal} selectable records; search to narrow large lists.`,
      attributes: html`data-record-pairs tabindex="-1"`,
    },
  );
};

/**
 * The record id and the token travel as hidden fields, so the sent form carries what was loaded
 * with this venue. Site ID and room start with the stored values, while the site name starts empty
 * because it belongs to a new ID.
 */
const siteForm = ({ record: { id, siteId, room }, token }: VenueSite): Markup =>
  recordForm(
    'venue-site',
    id,
    [
      html`<input type="hidden" name="id" value="${id}"><input type="hidden" name="token" value="${token}">`,
      input('siteId', 'Physical site ID / reuse for rooms at the same site', siteId, 'text', html`maxlength="100"`),
      input('siteName', 'New site name / needed only for a new ID', '', 'text', html`maxlength="150"`),
      input('room', 'Room or stage', room, 'text', html`maxlength="120"`),
      decisionReason(),
    ],
    sendButton('Save site & room'),
  );

/**
 * Works in two steps: the first form picks a venue, and the second appears once that venue is
 * loaded as `site`. The options come straight from the list's records, so the fold makes sense
 * only while the list holds venues; `recordPage` checks the kind for that reason.
 */
const siteFold = ({ records }: RecordList, site?: VenueSite): Markup => {
  const venues = [['', 'Choose venue'] as const, ...records.map(({ id, name }) => [id, name] as const)];
  return fold(
    'Physical site & room / stage',
    [
      hint('A venue page can identify one room in a shared physical site. Sharing a site does not merge venue pages.'),
      recordForm(
        'site',
        '',
        selectField('id', 'Venue', venues, site?.record.id, searched),
        sendButton('Edit site & room'),
      ),
      site && siteForm(site),
    ],
    { open: Boolean(site) },
  );
};

/**
 * `genres` may be absent from the list. The existing rules are then left out, but the form for
 * adding aliases remains.
 */
const genreFold = ({ genres }: RecordList): Markup =>
  fold('Genre aliases', [
    hint(
      'Search treats approved aliases as one genre. Artists’ original labels stay stored. Do not use this to change their claimed style.',
    ),
    genres?.rules.map(({ label, aliases }) => html`<p><strong>${label}</strong> · ${aliases.join(', ')}</p>`),
    recordForm(
      'genres',
      '',
      [
        input('label', 'Canonical genre / required', '', 'text', html`required maxlength="80"`),
        area('aliases', 'Aliases / one per line'),
        decisionReason(),
      ],
      sendButton('Save genre aliases'),
    ),
  ]);

/**
 * The undo form appears only in state 'merged'; an entry in another state is plain history. The
 * entry id is part of the form key, so several undo forms on one page stay distinct.
 */
const journalRow = ({ id, kind, source_id, target_id, state, created, reason }: MergeJournalEntry): Markup =>
  recordRow({
    title: dotted(kind, `${source_id} → ${target_id}`, state),
    line: [readersTime(created), reason],
    body:
      state === 'merged' &&
      recordForm(
        'undo',
        id,
        [html`<input type="hidden" name="id" value="${id}">`, decisionReason()],
        sendButton('Undo if unchanged'),
      ),
  });

/**
 * `pair` narrows the comparison to two records; without it the selects offer the records of the
 * list. The preview is drawn with the same state that supplies its ids and choices.
 */
export const recordPage = (list: RecordList, state: ReviewState, { pair, preview, receipt, site }: Opened): Markup => {
  // The folds are built once and follow either view, so history and undo stay within reach during
  // a review.
  const folds = foldList([
    state.kind === 'venue' && siteFold(list, site),
    genreFold(list),
    fold('Merge history and recovery', recordList(list.history.map(journalRow), { empty: 'No reviewed merges yet.' })),
  ]);
  return surface(
    [
      filterBar({
        filters: [
          selectField('kind', 'Records', recordKinds, state.kind),
          input('q', 'Search names, IDs or locations', state.q, 'search'),
          sendButton('Find records'),
        ],
        attributes: html`data-record-form="filters"`,
      }),
      receipt && receiptPanel(receipt),
      preview ? impactPanel(preview, state) : [comparison(pair ?? list.records, state), suggestions(list, state)],
      folds,
    ],
    'One real band, venue or show. Keep separate identities separate. Review every relationship before merging.',
  );
};
