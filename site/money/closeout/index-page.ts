/** The first page of the closeout: shows to review, the member's follow-ups, and private notes. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, spaced } from '../../kit/markup.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { badge, panel, type Row, recordList, recordRow } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { CloseoutIndex, Listed } from '../../records/closeout-records.ts';
import { ledgerPager } from '../shared/ledger-parts.ts';
import { type CloseoutPage, type Context, link } from './closeout-parts.ts';

/**
 * Draws three separate lists under one search field. The lists differ in the fields of a row, so
 * each passes its own function from item to row, while the panel, the empty text and the pager are
 * shared.
 */
export const indexPage = ({ q, shows, followups, coaching }: CloseoutIndex, { frame }: Context): CloseoutPage => {
  // Generic over the item, so that each row function is checked against its own kind of record.
  // The pager gets the search text as well, so that turning a page can keep the search, and the
  // title tells which of the three lists it belongs to.
  const list = <Item>(title: string, page: Listed<Item>, empty: string, row: (item: Item) => Row) =>
    panel(title, [
      recordList(
        page.items.map((item) => recordRow(row(item))),
        { empty },
      ),
      ledgerPager('#/work/closeout', q, page, title),
    ]);
  // The filters form gives back an address and not a write, unlike the forms of the other pages:
  // searching for "jazz" leads to #/work/closeout?q=jazz. A form without q counts as an empty
  // search.
  return {
    markup: frame({ title: 'Show closeout' }, [
      searchBar({
        search: input('q', 'Find a show', q, 'search'),
        apply: 'Search',
        attributes: html`role="search" data-co-action="filters" data-co-key=""`,
      }),
      list('Shows to review', shows, 'No authorized shows match this page/search.', ({ id, title, date, status }) => ({
        title,
        due: recordedLabel(date),
        stamp: badge(status, status === 'closed' ? 'Archived / follow-ups retained' : 'Open checklist'),
        onward: link(path`#/work/closeout/show/${id}`, 'Open closeout'),
      })),
      list('Your follow-ups', followups, 'No closeout follow-ups are assigned to u on this page.', (item) => ({
        title: item.title,
        line: `${recordedLabel(item.due)} / ${spaced(item.status)}`,
        onward: link(path`#/work/closeout/followup/${item.id}`, 'Open your follow-up'),
      })),
      list(
        'Private coaching & appeals',
        coaching,
        'No personal notes or authorized pending appeals on this page.',
        ({ id, own, state }) => ({
          title: `${own ? 'Your private note' : 'Independent admin appeal'} / ${spaced(state)}`,
          onward: link(path`#/work/closeout/coaching/${id}`, 'Open private note'),
        }),
      ),
    ]),
    forms: { filters: ({ q = '' }) => path`#/work/closeout?q=${q}` },
  };
};
