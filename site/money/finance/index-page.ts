/** The first page: what a member is owed, the hours that wait for them, and the shows whose money they keep. */

import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { type DatedRow, monthOf, showsByMonth } from '../../kit/parts/dated-shows.ts';
import { type Figure, figures } from '../../kit/parts/figures.ts';
import { parted } from '../../kit/parts/parted.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import {
  badge,
  cluster,
  dotted,
  emptyLine,
  fold,
  foldList,
  isPhone,
  linkButton,
  recordList,
  recordRow,
  section,
  stack,
  stamp,
} from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { capitalised } from '../../kit/words.ts';
import type { FinanceIndex } from '../../records/finance-records.ts';
import { ledgerPager } from '../shared/ledger-parts.ts';
import { hoursLabel } from '../shared/line-terms.ts';
import { hourlyTerms } from '../shared/payout-terms.ts';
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

type Own = FinanceIndex['own']['items'][number];
type Agreement = FinanceIndex['agreements']['items'][number];
type UnpaidShow = NonNullable<FinanceIndex['withoutPay']>[number];
type KeptShow = FinanceIndex['shows']['items'][number];

/** The amount that a row is read for. */
const sum = (cents: number | null, currency = 'USD'): Value => {
  const words = agreedMoney(cents, currency);
  return cents ? html`<strong class="finance-sum">${words}</strong>` : words;
};

/* ---- A member's own pay ---- */

/** An hourly agreement has no sum before its hours are approved: then this says what it will come to. */
const outstandingWords = (own: Own): string => {
  const { outstanding, claimed, terms } = own;
  if (outstanding !== null || terms.basis !== 'hourly') return money(outstanding);
  return claimed ? `${money(leftOf(own))} once ur hours are approved` : 'known once ur hours are sent in and approved';
};

const ownRow = (own: Own): Markup => {
  const { id, event, terms, amount, paid, claimed } = own;
  const isOpen = amount === null && terms.basis === 'hourly';
  const left = leftOf(own);
  return recordRow({
    title: event.title,
    line: [
      `${capitalised(terms.basis)}${isOpen ? '' : ` / ${money(amount)}`}${dueAfter(terms.due)}`,
      claimed && `U sent in ${hoursLabel(claimed.minutes)} hours at ${money(claimed.rate)}`,
      `Recorded paid: ${money(paid)} / outstanding: ${outstandingWords(own)}`,
    ],
    due: Boolean(left) && sum(left),
    actions: link(lineHref(event.id, id), 'Your agreement & payment records'),
  });
};

const ownPay = (items: Own[]): Value => {
  const { paid = [], owed = [] } = Object.groupBy(items, ({ outstanding }) => (outstanding === 0 ? 'paid' : 'owed'));
  const rows = (some: Own[]) => recordList(some.map(ownRow), { className: 'whole-rows' });
  return [rows(owed), paid.length > 0 && fold('Paid in full', rows(paid), { open: !owed.length, boxed: true })];
};

/** What a finished agreement comes to; nothing while that depends on something. */
const expectedOf = ({ terms: { basis, rate, amount, plannedMinutes } }: Agreement): number | null | undefined =>
  basis === 'hourly' && rate !== null && plannedMinutes ? hourlyTerms(rate, plannedMinutes).expectedPayout : amount;

const sumOf = (amounts: readonly number[]): number => amounts.reduce((one, other) => one + other, 0);

const total = (label: string, amounts: (number | null | undefined)[], unapproved = 0): Figure[] => {
  const known = amounts.filter((cents) => cents != null);
  const open = amounts.length - known.length;
  const value = known.length ? money(sumOf(known)) : 'Not known yet';
  const doubts = [
    unapproved > 0 &&
      (unapproved === sumOf(known)
        ? 'Once ur hours are approved'
        : `${money(unapproved)} of it once ur hours are approved`),
    open > 0 && `${open} without an amount yet`,
  ].filter(Boolean);
  return amounts.length ? [{ label, value, line: doubts.join(' / ') }] : [];
};

/** What is left of a record, with hours that nobody has approved yet counted as they were sent in. */
const leftOf = ({ outstanding, claimed, paid }: Own): number | null =>
  outstanding ?? (claimed ? Math.max(0, claimed.amount - paid) : null);

/** The answer to "What am I owed?". The records come in pages, those to be paid first: a cut sum would be a wrong one. */
const totals = (own: FinanceIndex['own'], accepted: Agreement[]): Figure[] => {
  const owed = own.items.filter(({ outstanding }) => outstanding !== 0);
  const isWhole = own.page === 1 && (!own.more || owed.length < own.items.length);
  const unapproved = owed.filter(({ outstanding }) => outstanding === null).map((one) => leftOf(one) ?? 0);
  // Nobody can say what a show that was called off still pays.
  const standing = accepted.filter(({ terms, cancelled }) => terms.currency === 'USD' && !cancelled);
  const { coming = [], played = [] } = Object.groupBy(standing, ({ event }) =>
    periodOf(event.date) === 'coming' ? 'coming' : 'played',
  );
  return [
    ...(isWhole ? total('Still to be paid', owed.map(leftOf), sumOf(unapproved)) : []),
    ...total('Agreed, without a pay record yet', played.map(expectedOf)),
    ...total('Agreed for shows still to come', coming.map(expectedOf)),
  ];
};

/** One sum stands at the end of its heading's line, above the amounts that it is made of. */
const loneTotal = ({ label, value, line }: Figure): Markup =>
  html`<p class="finance-total">${label} <strong class="finance-sum">${value}</strong>${line && html` <small>${line}</small>`}</p>`;

const agreementFold = (agreement: Agreement, reader = ''): Markup => {
  const { label, evidence, event, version, terms, href, cancelled } = agreement;
  const { basis, currency, rate, amount } = terms;
  const isHourly = basis === 'hourly';
  const hourly = `${agreedMoney(rate, currency)} per hour`;
  const flat = amount === null ? 'Amount depends on the recorded agreement' : agreedMoney(amount, currency);
  const expected = expectedOf(agreement);
  return fold(
    event.title,
    [
      says(`Accepted version ${version} / ${spaced(basis)} / ${currency || 'not recorded'}`),
      says(isHourly ? hourly : flat),
      cluster(link(href, 'Open your exact accepted terms')),
    ],
    {
      // Whoever answers for a band reads which one it is.
      line: [
        cancelled && 'Show cancelled, so not counted as owed: ask production whether it still pays',
        evidence,
        label !== reader && label,
        isHourly && hourly,
      ],
      due: !cancelled && expected != null && sum(expected, currency),
    },
  );
};

/* ---- Shows in their order: what was just played, what is coming, what is long over ---- */

const twoWeeks = 14 * 86_400_000;

const periodOf = (date: string): 'recent' | 'coming' | 'earlier' => {
  const ago = Date.parse(localToday()) - Date.parse(date);
  return ago > twoWeeks ? 'earlier' : ago >= 0 ? 'recent' : 'coming';
};

const agreements = (items: Agreement[], reader?: string): Value => {
  const { earlier = [], ...present } = Object.groupBy(items, ({ event }) => periodOf(event.date));
  const folds = [present.recent, present.coming].flatMap((some = []) => some.map((one) => agreementFold(one, reader)));
  const older =
    earlier.length > 0 &&
    fold('Earlier shows', foldList(earlier.map((one) => agreementFold(one, reader))), { open: !folds.length });
  return foldList([folds, older]);
};

const withoutPayRow = ({ band, event, href }: UnpaidShow): Markup =>
  recordRow({
    title: event.title,
    line: [deviceLabel(event.date), band],
    actions: link(href, 'Open the show'),
  });

/** Ahead of a show a band reads here that its pay is still open, rather than miss the show among those with a sum. */
const withoutPaySection = (shows: UnpaidShow[]): Value =>
  shows.length > 0 &&
  section('No pay agreed yet', recordList(shows.map(withoutPayRow), { className: 'whole-rows' }), {
    count: shows.length,
    line: 'Ur band is booked for these shows, but nothing here says what it gets. Ask production before u play.',
  });

const hoursRow = ({ id, payee, event, hours }: FinanceIndex['hoursQueue']['items'][number]): Markup =>
  recordRow({
    title: parted(payee, event.title),
    stamp: stamp(hours?.status ?? 'not_submitted'),
    actions: link(`${lineHref(event.id, id)}?intent=payment`, 'Review actual hours'),
  });

const settlementBadge = ({ date, work }: KeptShow): Value => {
  if (!work) return;
  const { settlement, stale } = work;
  if (stale) return badge(settlement, `${spaced(settlement)} / inputs changed`, 'needs_review');
  const isDue = settlement === 'not_prepared' && periodOf(date) !== 'coming';
  return (
    (isDue || settlement !== 'not_prepared') &&
    badge(settlement, spaced(settlement), isDue ? 'needs_review' : settlement)
  );
};

const outstandingOf = ({ date, work }: KeptShow): Value =>
  work &&
  work.outstanding !== 0 &&
  (work.outstanding === null
    ? periodOf(date) !== 'coming' && 'Outstanding amount not resolved'
    : html`Outstanding ${sum(work.outstanding)}`);

const showRow = (show: KeptShow): DatedRow => {
  const { id, title, date, venue, work } = show;
  return {
    title,
    date,
    line: venue,
    // Before a show is played its books cannot be complete.
    open: dotted(periodOf(date) !== 'coming' && work?.doubts ? `${work.doubts} to review` : '', outstandingOf(show)),
    stamp: settlementBadge(show),
    way: [showHref(id), 'Open private show finances'],
  };
};

/** Two weeks need no month. */
const groupOf = ({ date }: { date: string }): string => {
  const period = periodOf(date);
  if (period === 'recent') return 'Tonight and the last two weeks';
  return `${period === 'coming' ? 'Coming up' : 'Earlier'} · ${monthOf({ date })}`;
};

/** Nothing was paid or signed yet of a show that is still to be played. */
const isQuiet = (show: KeptShow): boolean =>
  periodOf(show.date) === 'coming' && !settlementBadge(show) && !outstandingOf(show);

/** What was just played comes first here: its books are to be closed. */
const keptShows = (items: KeptShow[], isSearched: boolean): Markup => {
  const quiet = items.filter(isQuiet);
  const busy = items.filter((show) => !isQuiet(show));
  const open = busy.length > 0 && showsByMonth(busy.map(showRow), 3, groupOf);
  const rest = fold(html`<h3>Coming up, nothing to settle yet</h3>`, showsByMonth(quiet.map(showRow), 4), {
    due: quiet.length,
    open: isSearched || !busy.length,
  });
  return stack([open, foldList([quiet.length > 0 && rest])]);
};

/** They stand beside the search, each as high as its field; a phone keeps them folded. */
const sharedStatements = (statements: FinanceIndex['partnerStatements']): Markup => {
  const title = html`<h2>Shared organizer statements</h2>`;
  const links = cluster(statements.map((one) => linkButton(one.href, one.title)));
  return isPhone() ? fold(title, links) : html`<section>${title}${links}</section>`;
};

/** Whoever keeps other people's money, and has no pay record of their own, has their work first. */
export const isOwnFirst = ({ own, shows }: FinanceIndex): boolean => own.items.length > 0 || !shows.items.length;

interface Reader {
  name?: string | undefined;
  /** Their own pay comes before the shows, also while a search finds none of it. */
  ownFirst: boolean;
}

export const indexPage = (
  { q, partnerStatements, own, agreements: accepted, withoutPay = [], hoursQueue, shows }: FinanceIndex,
  { name, ownFirst }: Reader,
): FinancePage => {
  const isWhole = own.page === 1 && !own.more && !q;
  const paid = sumOf(own.items.map((one) => one.paid));
  const hasOwn = own.items.length + accepted.items.length > 0;
  const paidWords = paid ? `Paid so far: ${money(paid)}.` : 'Nothing has been paid yet.';
  const sums = totals(own, accepted.items);
  const [first, second] = sums;
  const pay = section(
    'Your pay & agreements',
    [
      second && figures(sums),
      own.items.length
        ? ownPay(own.items)
        : emptyLine(
            'No linked pay records match. Accepted source agreements below remain separate until finance links them.',
          ),
    ],
    { line: isWhole && paidWords, actions: first && !second && loneTotal(first) },
  );
  const sources = section(
    'Accepted source agreements',
    accepted.items.length ? agreements(accepted.items, name) : emptyLine('No accepted source agreements match.'),
    { line: 'Shifts, offers and other work u said yes to. Finance has not made pay records of them yet.' },
  );
  const noShows = emptyLine(
    `No show-finance access matches this search.${hasOwn && ownFirst ? ' Your own agreements stay above.' : ''}`,
  );
  const statements = partnerStatements.length > 0 && sharedStatements(partnerStatements);
  return {
    head: { title: 'Pay & finance' },
    body: [
      html`<div class="finance-finding">${[
        searchBar({
          search: input('q', 'Find a show or your agreement', q, 'search', html`maxlength="200"`),
          apply: 'Search',
          attributes: html`role="search" data-finance-action="filters"`,
        }),
        statements,
      ]}</div>`,
      ownFirst && [pay, sources],
      withoutPaySection(withoutPay),
      hoursQueue.items.length > 0 && section('Hours awaiting your review', recordList(hoursQueue.items.map(hoursRow))),
      // Whoever searched for nothing, and keeps no show's money, misses none.
      (shows.items.length > 0 || q) &&
        section('Shows u can account for', shows.items.length ? keptShows(shows.items, Boolean(q)) : noShows),
      ledgerPager(home, q, shows, 'Pages of shows'),
      ledgerPager(home, q, own, 'Pages of your pay records'),
      !ownFirst && [pay, sources],
    ],
    forms: { filters: ({ q = '' }) => `${home}?${new URLSearchParams({ q, page: '1' })}` },
  };
};
