/** The first page of the closeout: shows to review, the member's follow-ups, and private notes. */

import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { badge, emptyLine, fold, panel, parted, type Row, recordList, recordRow, split } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { CloseoutIndex, Listed } from '../../records/closeout-records.ts';
import { ledgerPager } from '../shared/ledger-parts.ts';
import { type CloseoutPage, type Context, link } from './closeout-parts.ts';

const showRow = ({ id, title, date, timeZone, status }: CloseoutIndex['shows']['items'][number]): Markup =>
  recordRow({
    title,
    line: recordedLabel(date, timeZone),
    // The first is what to do here, not a state: the arrow of the row says as much.
    stamp:
      status === 'closed'
        ? badge(status, 'Archived / follow-ups retained')
        : html`<span class="sr-only">Open checklist</span>`,
    actions: link(path`#/work/closeout/show/${id}`, 'Open closeout'),
  });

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
  const today = localToday();
  const { played = [], coming = [] } = Object.groupBy(shows.items, ({ date }) => (date > today ? 'coming' : 'played'));
  const rows = (some: CloseoutIndex['shows']['items']) =>
    recordList(some.map(showRow), { className: 'whole-rows in-columns closeout-shows' });
  const toReview = panel('Shows to review', [
    shows.items.length ? rows(played) : emptyLine('No authorized shows match this page/search.'),
    coming.length > 0 &&
      fold('Still to come', rows(coming), { due: coming.length, open: Boolean(q) || !played.length }),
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
        title: parted(`${own ? 'Your private note' : 'Independent admin appeal'} / ${spaced(state)}`),
        body: html`<p>${link(path`#/work/closeout/coaching/${id}`, 'Open private note')}</p>`,
      }),
    ),
  ];
  return {
    markup: frame({ title: 'Show closeout' }, [search, split(toReview, own)]),
    forms: { filters: ({ q = '' }) => path`#/work/closeout?q=${q}` },
  };
};
