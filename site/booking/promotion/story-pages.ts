/** The list of editorial stories, and the editor of one. */

import { path } from '../../kit/answers.ts';
import { box, consent, hiddenField, input, reasonField, required, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { parted } from '../../kit/parts/parted.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  badge,
  fieldset,
  fold,
  foldList,
  formGrid,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  split,
} from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { StoryDraft, StoryList } from '../../records/promotion-records.ts';
import { backToStories, datedTitle, form, heading, paging, storiesHref, textArea } from './marketing-markup.ts';

/**
 * A published story gets two ways onward, to the public page and to the editor; a draft gets the
 * editor alone. `hash` goes to the paging unchanged, and the search field is filled again from
 * `list.q`, so the words that produced the list stay visible.
 */
export const storyList = (list: StoryList, hash: string): Value => [
  heading('Editorial / selected stories', {
    actions: linkButton(`${storiesHref}/new`, 'New editorial draft', { kind: 'primary' }),
  }),
  searchBar({
    attributes: html`data-marketing-action="filters"`,
    search: input('q', 'Find a story, curator or criteria', list.q, 'search'),
    apply: 'Search editorial',
  }),
  recordList(
    list.items.map(({ id, title, published, kind, curator }) =>
      recordRow({
        title,
        line: `${spaced(kind)} / ${curator || 'Curator credit missing'}`,
        stamp: published ? badge('published', 'Published') : badge('draft', 'Private draft'),
        actions:
          published && linkButton(path`#/editorial/${id}`, 'Read published editorial', { kind: 'text', small: true }),
        onward: linkButton(storiesHref + path`/${id}`, 'Edit & review'),
      }),
    ),
    { empty: 'No editorial items match.', columns: true },
  ),
  paging(list, hash),
];

/**
 * Pairs of stored value and label. 'scene_pack' and 'pick' are also written out in the editor, at
 * the checklist of the scene pack, and must change together with these.
 */
const kinds = [
  ['pick', 'Curated pick'],
  ['interview', 'Interview'],
  ['scene_pack', 'Shareable scene pack'],
] as const;

/**
 * Each offered pair is a value and its label. A box is ticked if its value is in `chosen`,
 * compared exactly; without a stored list nothing is ticked. `attributes` goes on each box.
 */
const choices = (name: string, offered: string[][], chosen: readonly string[] = [], attributes = nothing): Markup =>
  html`<div class="marketing-choices long" data-marketing-choices>${offered.map(([value = '', label]) =>
    box(name, label, value, chosen.includes(value), attributes),
  )}</div>`;

/**
 * Saving, publishing and withdrawing share one form, and the `intent` field tells them apart. The
 * room's form hooks look at that field too, so its value 'save' must keep its spelling.
 */
export const storyEditor = ({ entry, revision, published, sceneOptions = [], events, history }: StoryDraft): Value => {
  // An entry without editorial details gets an empty object, so that the fields below find no
  // value instead of failing.
  const { editorial = {} } = entry;
  // Bands, venues and promoters share one checklist, so the value joins the kind and the id, in
  // the form 'venue:12'. Equal ids of two kinds stay distinct, and `editorial.sceneEntries` must
  // hold the same form for the ticks to return.
  const pages = sceneOptions.map(({ kind, id, name }) => [`${kind}:${id}`, `${name} · ${kind}`]);
  // The order matters: the form takes the first two of these, or all three if a published version
  // exists. Withdrawal must therefore stay last, or it would be offered for a story that was never
  // published.
  const intents = [
    ['save', 'Save private working draft'],
    ['publish', 'Publish exact editorial'],
    ['withdraw', 'Withdraw published editorial'],
  ] as const;
  // `revision` travels along hidden, so that a save names the state of the story it started from.
  // The credit consent is marked optional, since the same form also saves private drafts.
  const fields = [
    hiddenField('revision', revision),
    formGrid([
      input('title', 'Editorial title', entry.title, 'text', html`${required} maxlength="200"`),
      selectField('kind', 'Type', kinds, editorial.kind),
      input('curatorCredit', 'Public curator credit', editorial.curatorCredit),
      input('credit', 'Other creator / writer credit', entry.credit),
      textArea('criteria', 'Why this was selected / public criteria', editorial.criteria, html`rows="3"`),
      textArea('body', 'Editorial text', entry.body, html`rows="12"`),
      input('validThrough', 'Show in current discovery through', editorial.validThrough, 'date'),
    ]),
    foldList([
      fold(
        'Scene pack bands, venues and promoters',
        choices('sceneEntries', pages, editorial.sceneEntries, chooses('kind', 'scene_pack', 'pick')),
      ),
    ]),
    fieldset('Related canonical public shows', [
      html`<input type="search" placeholder="Find a show" aria-label="Find a related show" data-marketing-search>`,
      choices(
        'eventIds',
        events.map((show) => [show.id, datedTitle(show)]),
        editorial.eventIds,
      ),
    ]),
    reasonField('Change reason', 15_000),
    selectField('intent', 'Save or publish', intents.slice(0, published ? 3 : 2)),
    consent('creditConsent', 'I checked that these public creator/curator credits are appropriate and authorized.', {
      optional: true,
    }),
  ];
  // The account behind a change can be missing; the row then names a 'Former editor' and still
  // keeps its time and reason.
  const changes = history.map(({ action, by, at, reason }) =>
    recordRow({
      title: parted(spaced(action), by?.name ?? 'Former editor', deviceLabel(at)),
      line: reason,
    }),
  );
  return [
    heading('Editorial draft', { back: backToStories }),
    published &&
      note(
        'info',
        'A published version exists. Saving a draft keeps that version visible until a deliberate publish or withdrawal.',
      ),
    split(
      panel('Story, curator & criteria', form('editorial', fields, 'Review action')),
      panel('History', recordList(changes, { empty: 'No editorial changes yet.' })),
    ),
  ];
};
