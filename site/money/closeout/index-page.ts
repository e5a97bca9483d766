/** The first page of the closeout: shows to review, the member's follow-ups, and private notes. */

import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, spaced, type Value } from '../../kit/markup.ts';
import { type DatedRow, showsByMonth } from '../../kit/parts/dated-shows.ts';
import { parted } from '../../kit/parts/parted.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  badge,
  cards,
  dotted,
  emptyLine,
  fold,
  foldList,
  panel,
  type Row,
  recordList,
  recordRow,
  split,
} from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { counted } from '../../kit/words.ts';
import type { CloseoutIndex, Listed } from '../../records/closeout-records.ts';
import { ledgerPager } from '../shared/ledger-parts.ts';
import { type CloseoutPage, type Context, link } from './closeout-parts.ts';

type ListedShow = CloseoutIndex['shows']['items'][number];

const reviewWords = ({ review }: ListedShow): Value => {
  if (!review) return '';
  const { needs, done, of } = review;
  return dotted(
    needs > 0 && counted(needs, 'open item'),
    done < of ? done > 0 && `${done} of ${of} groups reviewed` : 'All groups reviewed',
  );
};

const rowOf = (show: ListedShow): DatedRow => ({
  title: show.title,
  date: show.date,
  line: show.venue,
  open: reviewWords(show),
  // The first is what to do here, not a state: the arrow of the row says as much.
  stamp:
    show.status === 'closed'
      ? badge(show.status, 'Archived / follow-ups retained')
      : html`<span class="sr-only">Open checklist</span>`,
  ...(show.status === 'closed' && { className: 'stamps-below' }),
  way: [path`#/work/closeout/show/${show.id}`, 'Open closeout'],
});

const isToCome = ({ date }: ListedShow): boolean => date > localToday();

export const indexPage = ({ q, shows, followups, coaching }: CloseoutIndex, { frame }: Context): CloseoutPage => {
  const list = <Item>(title: string, page: Listed<Item>, empty: string, row: (item: Item) => Row) =>
    panel(title, [
      recordList(
        page.items.map((item) => recordRow(row(item))),
        { empty, className: 'whole-rows' },
      ),
      ledgerPager('#/work/closeout', q, page, title),
    ]);
  const search = searchBar({
    search: input('q', 'Find a show', q, 'search'),
    apply: 'Search',
    attributes: html`role="search" data-co-action="filters" data-co-key=""`,
  });
  const { played = [], coming = [] } = Object.groupBy(shows.items, (show) => (isToCome(show) ? 'coming' : 'played'));
  const rows = (some: ListedShow[]) => showsByMonth(some.map(rowOf), 3);
  const toReview = panel('Shows to review', [
    shows.items.length ? rows(played) : emptyLine('No authorized shows match this page/search.'),
    foldList([
      coming.length > 0 &&
        fold('Still to come', rows(coming), { due: coming.length, open: Boolean(q) || !played.length }),
    ]),
    ledgerPager('#/work/closeout', q, shows, 'Shows to review'),
  ]);
  const own = [
    list('Your follow-ups', followups, 'No closeout follow-ups are assigned to u on this page.', (item) => ({
      title: item.title,
      line: `${recordedLabel(item.due)} / ${spaced(item.status)}`,
      body: html`<p>${link(path`#/work/closeout/followup/${item.id}`, 'Open your follow-up')}</p>`,
    })),
    list(
      'Private coaching & appeals',
      coaching,
      'No personal notes or authorized pending appeals on this page.',
      ({ id, own, state }) => ({
        title: parted(own ? 'Your private note' : 'Independent admin appeal', spaced(state)),
        body: html`<p>${link(path`#/work/closeout/coaching/${id}`, 'Open private note')}</p>`,
      }),
    ),
  ];
  // Nothing takes no column from the shows.
  const hasOwn = followups.items.length + coaching.items.length > 0;
  return {
    markup: frame({ title: 'Show closeout' }, [
      search,
      hasOwn ? split(toReview, own) : [toReview, cards(own, { className: 'closeout-own' })],
    ]),
    forms: { filters: ({ q = '' }) => path`#/work/closeout?q=${q}` },
  };
};
