/** The first page: the member's own pay, hours that they have to approve, and the shows whose finances they manage. */
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  cluster,
  emptyLine,
  fold,
  foldList,
  linkButton,
  recordList,
  recordRow,
  section,
  stamp,
} from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { FinanceIndex } from '../../records/finance-records.ts';
import { ledgerPager } from '../shared/ledger-parts.ts';
import {
  agreedMoney,
  dueAfter,
  type FinancePage,
  home,
  lineHref,
  link,
  money,
  says,
  showHref,
} from './finance-parts.ts';

/**
 * Amount, paid and outstanding come ready from the record; nothing is subtracted here. The due
 * words are joined directly to the amount, so any separator has to come from dueAfter.
 */
const ownRow = ({ id, event, terms, amount, paid, outstanding }: FinanceIndex['own']['items'][number]): Markup =>
  recordRow({
    title: event.title,
    line: [
      `${capitalised(terms.basis)} / ${money(amount)}${dueAfter(terms.due)}`,
      `Recorded paid: ${money(paid)} / outstanding: ${money(outstanding)}`,
    ],
    onward: link(lineHref(event.id, id), 'Your agreement & payment records'),
  });

const agreementFold = ({ label, event, version, terms, href }: FinanceIndex['agreements']['items'][number]): Markup => {
  const { basis, currency, rate, amount } = terms;
  // Only null or undefined count as no amount, so an agreed 0 still goes through agreedMoney. An
  // amount of 12050 is in cents and reads $120.50, while the same amount in EUR reads 'Currency
  // review required / EUR'.
  const flat = amount == null ? 'Amount depends on the recorded agreement' : agreedMoney(amount, currency);
  // An hourly agreement shows its rate, so 2200 reads '$22.00 per hour', and an amount beside it
  // is left unsaid. Every other basis shows the flat words.
  return fold(`${label} / ${event.title}`, [
    says(`Accepted version ${version} / ${spaced(basis)} / ${currency || 'not recorded'}`),
    says(basis === 'hourly' ? `${agreedMoney(rate, currency)} per hour` : flat),
    cluster(link(href, 'Open your exact accepted terms')),
  ]);
};

/**
 * When there is no hours record, the row carries the status not_submitted.
 */
const hoursRow = ({ id, payee, event, hours }: FinanceIndex['hoursQueue']['items'][number]): Markup =>
  recordRow({
    title: `${payee} / ${event.title}`,
    stamp: stamp(hours?.status ?? 'not_submitted'),
    onward: link(lineHref(event.id, id), 'Review actual hours'),
  });

const showRow = ({ id, title, date }: FinanceIndex['shows']['items'][number]): Markup =>
  recordRow({ title, due: deviceLabel(date), onward: link(showHref(id), 'Open private show finances') });

/**
 * Statements and waiting hours appear only when there are some, whereas the member's own two
 * sections stay and say that they are empty. Two lists are paged, shows and own pay, and both
 * pagers get the search text q. A new search goes back to page 1, since a page number from the old
 * result may lie beyond the new one: searching for tide gives ?q=tide&page=1.
 */
export const indexPage = ({ q, partnerStatements, own, agreements, hoursQueue, shows }: FinanceIndex): FinancePage => ({
  head: { title: 'Pay & finance' },
  body: [
    searchBar({
      search: input('q', 'Find a show or your agreement', q, 'search', html`maxlength="200"`),
      apply: 'Search',
      attributes: html`role="search" data-finance-action="filters"`,
    }),
    partnerStatements.length > 0 &&
      section(
        'Shared organizer statements',
        cluster(partnerStatements.map(({ href, title }) => linkButton(href, title))),
      ),
    section(
      'Your pay & agreements',
      recordList(own.items.map(ownRow), {
        empty:
          'No linked pay records match. Accepted source agreements below remain separate until finance links them.',
      }),
    ),
    section(
      'Accepted source agreements',
      foldList(agreements.items.map(agreementFold), { empty: 'No accepted source agreements match.' }),
    ),
    hoursQueue.items.length > 0 && section('Hours awaiting your review', recordList(hoursQueue.items.map(hoursRow))),
    shows.items.length
      ? section('Shows u can account for', recordList(shows.items.map(showRow)))
      : emptyLine('No show-finance access matches this search. Your own agreements stay above.'),
    ledgerPager(home, q, shows, 'Pages of shows'),
    ledgerPager(home, q, own, 'Pages of your pay records'),
  ],
  forms: { filters: ({ q = '' }) => `${home}?${new URLSearchParams({ q, page: '1' })}` },
});
