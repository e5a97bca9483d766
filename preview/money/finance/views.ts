/** The data of the finance pages. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type {
  FinanceEvent,
  FinanceFigures,
  FinanceIndex,
  FinanceLineView,
  FinanceRow,
  FinanceSettlementView,
  FinanceShowView,
  LineTerms,
} from '../../../site/records/finance-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { ownWork } from '../../crew/own-work.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { teamOf } from '../../pages/teams.ts';
import { digest } from '../../server/http.ts';
import { isDeleted, pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { matches, pageAt } from '../../staff/paging.ts';
import { agreedOf } from '../line-amounts.ts';
import type { PayLine } from '../pay-lines.ts';
import { budgetOf } from '../sales.ts';
import { financeOf, type ReckonedLine, reckoningOf, type ShowFinance } from './figures.ts';
import { sharedStatementOf, statementsFor, ticketFinanceOf } from './neighbours.ts';
import { financeRights } from './rights.ts';
import { settlementOf, unresolvedOf } from './settlements.ts';
import { revisedPayOf, sourcesOf } from './sources.ts';

/**
 * The default zone applies only where a show has no `timeZone` at all.
 */
const eventOf = ({ id, title, date, timeZone = sceneZone }: ShowRecord): FinanceEvent => ({
  id,
  title,
  date,
  timeZone,
});

const withoutDay = (show: ShowRecord): Omit<FinanceEvent, 'date'> => {
  const { date, ...event } = eventOf(show);
  return event;
};

/**
 * Only the named terms are passed on, so a row carries neither the evidence nor the owner of its
 * line. Those belong to `lineView`.
 */
const rowOf = ({ line: { id, terms }, status, calculation, paid, sourceChanged }: ReckonedLine): FinanceRow => {
  const { payee, basis, currency, due, sourceKey, sourceId } = terms;
  return {
    id,
    status,
    sourceChanged,
    paid,
    terms: agreedOf({ payee, basis, currency, due, sourceKey, sourceId }),
    calculation: { amount: calculation.amount, formula: calculation.formula },
  };
};

/**
 * Shared by the show page and the settlement page, so both show the same figures under the same
 * names. The rows come from `all`, whereas the settlement signs `lines`.
 */
const figuresOf = (finance: ShowFinance): FinanceFigures => {
  const { projectedCost, payable, paid, outstanding, variance, revenue, sales, all } = finance;
  return {
    projectedCost,
    agreedPayable: payable,
    actualPaid: paid,
    outstanding,
    variance,
    revenue,
    sales,
    unresolved: unresolvedOf(finance),
    lines: all.map(rowOf),
  };
};

/** The crew, the teams of the bands, and everybody else who is named in this show's money. */
const peopleOf = (town: Town, show: ShowRecord, { all, sources }: ShowFinance): FinanceShowView['people'] => {
  // The same person can turn up here several times, for instance as a band member and as a payee.
  // The set below removes repeats, and an id for which `personOf` finds nobody drops out.
  const named = [
    ...show.artistIds.flatMap((id) => teamOf(town, `artist:${id}`).map(({ account }) => account)),
    ...all.flatMap(({ line: { terms } }) => [terms.owner, terms.payeeId]),
    ...sources.map((one) => one.payeeId),
  ];
  return [...new Set([...crewPeople(town).map(({ id }) => id), ...named])]
    .flatMap((id) => personOf(town, id) ?? [])
    .map(({ id, name }) => ({ id, name }))
    .sort((one, other) => one.name.localeCompare(other.name));
};

export const showView = ({ town, account, show }: Acting): FinanceShowView => {
  const finance = financeOf(town, show);
  const budget = budgetOf(town, show.id);
  const { admin, edit, hours } = financeRights(town, account, show.id);
  const { status, stale, versions } = settlementOf(town, show, finance);
  const { released, sharedBlockers } = sharedStatementOf(town, show);
  // The stamps are sorted as text and the last one is taken as the latest. Without payments the
  // list is empty and `recordedAt` is undefined.
  const recorded = finance.all.flatMap(({ line }) => line.payments.map(({ at }) => at));
  const view = {
    event: eventOf(show),
    rights: { admin, edit, hours },
    ...figuresOf(finance),
    sharedBlockers,
    settlement: { status, stale, versions: versions.map(({ version, at }) => ({ version, at })) },
    sources: finance.sources.map(({ key, label, evidence, kind, payeeId, terms }) => ({
      key,
      label,
      evidence,
      kind,
      payeeId,
      terms: agreedOf(terms),
    })),
    revisedPay: revisedPayOf(town, finance.sources),
    ticketFinance: ticketFinanceOf(town, show),
    figureSources: {
      estimate: budget && { revision: budget.revision, at: budget.at },
      recordedAt: recorded.sort().at(-1),
      sales: finance.sales && {
        reconciled: finance.revenue.net !== null,
        revision: finance.sales.revision,
        at: finance.sales.at,
        source: finance.sales.source,
      },
      released,
      canReviewProvider: admin,
    },
  };
  const { rights, settlement, sources, revisedPay, projectedCost } = view;
  // The digest covers the reader's rights as well as the figures, so two readers with different
  // rights get a different `basis` for the same show. `people` is added afterwards and does not
  // count.
  const basis = digest([
    finance.basis,
    rights,
    settlement,
    sources,
    revisedPay,
    projectedCost,
    released,
    sharedBlockers,
  ]);
  return { ...view, people: peopleOf(town, show, finance), basis };
};

/**
 * Each version comes with its reason and snapshot but without the ids of its two signers. Only the
 * current `preparedBy` is handed out, beside the status.
 */
export const settlementView = ({ town, account, show }: Acting): FinanceSettlementView => {
  const finance = financeOf(town, show);
  const { edit, sign } = financeRights(town, account, show.id);
  const { status, stale, revision, preparedBy, versions } = settlementOf(town, show, finance);
  return {
    event: eventOf(show),
    source: figuresOf(finance),
    rights: { edit, sign },
    status,
    stale,
    revision,
    preparedBy,
    versions: versions.map(({ version, at, reason, snapshot }) => ({ version, at, reason, snapshot })),
  };
};

/**
 * One line for three kinds of reader: its payee, staff who may read the show's finance, and
 * whoever handles only hours. Somebody who is neither of the first two falls through to
 * `hoursOnly`, so access must be settled before this is called.
 */
export const lineView = ({ town, account, show }: Acting, line: PayLine): FinanceLineView => {
  const reckoned = reckoningOf(town, show).reckon(line);
  const { status, calculation, projection, amount, paid, outstanding, sourceChanged } = reckoned;
  const { id, revision, terms, hours, payments, receipt, receiptHistory, history, legacy } = line;
  // Being the payee comes first. An administrator who opens a line that pays them gets the payee's
  // form, without the internal notes.
  const own = terms.payeeId === account.id;
  const isStaff = !own && financeRights(town, account, show.id).read;
  const hoursOnly = !own && !isStaff;
  // For staff only. The history still drops `by`, so it tells what happened but not which account
  // did it.
  const notes = {
    terms: agreedOf<LineTerms>(terms),
    calculation,
    history: history.map(({ by, ...step }) => step),
    receipt,
    receiptHistory,
  };
  // The same fields as the staff form where the type needs them, but with evidence, owner,
  // adjustment, pool and formula blanked and both histories empty. A payee is not told their own
  // name; an hours-only reader needs `payee` to know whose line it is.
  const withoutNotes = {
    terms: agreedOf<LineTerms>({ ...terms, evidence: '', owner: '', adjustmentOf: '', customPool: null }),
    calculation: { ...calculation, formula: '' },
    history: [],
    receiptHistory: [],
    event: eventOf(show),
    ...(hoursOnly && { payee: terms.payee }),
  };
  return {
    own,
    hoursOnly,
    line: {
      id,
      revision,
      status,
      hours: hours && { minutes: hours.minutes, status: hours.status },
      payments,
      amount,
      paid,
      outstanding,
      sourceChanged,
      legacy: Boolean(legacy),
      projection: { amount: projection.amount },
      ...(isStaff ? notes : withoutNotes),
    },
  };
};

/**
 * Twenty items a page; `total` counts the whole list, not the page.
 */
const paged = <Item>(page: unknown, all: Item[]) => ({ ...pageAt(page, all, 20), total: all.length });

export const indexView = (town: Town, account: Account, q: string, page: unknown): FinanceIndex => {
  // Shows of the last two weeks first, as their money is being settled; then coming ones, then older ones.
  const distance = ({ date }: ShowRecord) => {
    // Today gives 0 and 14 days ago gives 14; tomorrow gives 14 + 1 = 15, so coming shows follow
    // at once. Fifteen days ago gives 10,015 and lands behind them. A show without a date counts
    // as 5,000 days ahead, which gives 5,014: after the dated coming shows, before the older ones.
    const daysAgo = date ? (Date.parse(town.clock.day()) - Date.parse(date)) / 86_400_000 : -5000;
    return daysAgo < 0 ? 14 - daysAgo : daysAgo + (daysAgo > 14 ? 10_000 : 0);
  };
  const shows = [...town.shows.values()]
    .filter(({ id, mergedInto }) => !mergedInto && !isDeleted(town, id))
    .sort((one, other) => distance(one) - distance(other));
  // Keeps one reckoning per show for this call, so several lines of the same show do not each work
  // it out again.
  const reckonings = new Map<ShowRecord, ReturnType<typeof reckoningOf>>();
  const reckon = (line: PayLine, show: ShowRecord): ReckonedLine => {
    const reckoning = reckonings.get(show) ?? reckoningOf(town, show);
    reckonings.set(show, reckoning);
    return reckoning.reckon(line);
  };
  // Lines whose show cannot be found are left out. Voided lines stay in unless the test drops
  // them, and the search looks at both the show's title and the payee.
  const linesWhere = (test: (line: PayLine, show: ShowRecord) => boolean) =>
    [...town.payLines.values()]
      .flatMap((line) => {
        const show = town.shows.get(line.show);
        return show && test(line, show) && matches(q, show.title, line.terms.payee) ? { line, show } : [];
      })
      .sort((one, other) => distance(one.show) - distance(other.show));
  // All own lines are reckoned before paging, because the order depends on `outstanding`. A null
  // there is not 0, so a line with no known amount sorts among the unpaid.
  const ownLines = linesWhere(({ terms }) => terms.payeeId === account.id)
    .map(({ line, show }) => ({ ...reckon(line, show), show }))
    // Unpaid lines first; within both groups the newest first.
    .sort(
      (one, other) =>
        Number(one.outstanding === 0) - Number(other.outstanding === 0) || other.show.date.localeCompare(one.show.date),
    );
  const own = paged(page, ownLines);
  // Hours waiting for this account to decide. Their own are left out, and the right is checked for
  // each line's show, as it can differ between shows.
  const waiting = linesWhere(
    ({ hours, status, terms }, show) =>
      hours?.status === 'submitted' &&
      status !== 'void' &&
      terms.payeeId !== account.id &&
      financeRights(town, account, show.id).hours,
  );
  // Without the first test, an offer with no band would be checked against the page
  // `artist:undefined`.
  const books = (artistId?: string) => Boolean(artistId) && pageRights(town, account, `artist:${artistId}`).booking;
  const offered = [...town.offers.values()].filter(({ artistId }) => books(artistId));
  // Narrows the shows first, since `sourcesOf` gathers the offers, shifts, tasks and partners of
  // every show it is given.
  const engaged = new Set([...ownWork(town, account.id), ...offered].map(({ show }) => show));
  // Accepted commitments that no pay line covers yet. Band offers go by the booking right, the
  // rest by payee. As `sourcesOf` ignores voided lines, voiding a line brings its commitment back
  // here.
  const agreements = shows
    .filter(({ id }) => engaged.has(id))
    .flatMap((show) =>
      sourcesOf(town, show)
        .filter(({ kind, artistId, payeeId }) => (kind === 'artist' ? books(artistId) : payeeId === account.id))
        .filter(({ lineId, label, evidence }) => !lineId && matches(q, show.title, label, evidence))
        .map(({ label, version, terms: { basis, currency, rate, amount }, href }) => ({
          label,
          version,
          terms: agreedOf({ basis, currency, rate, amount }),
          href,
          event: { title: show.title },
        })),
    );
  const kept = shows.filter(({ id, title }) => matches(q, title) && financeRights(town, account, id).read);
  const keptShows = paged(page, kept);
  // Own lines and shows are cut by the same `page`, so they turn together; the agreements and the
  // hours queue come whole. The spread supplies the paging fields, then `items` is replaced by the
  // shorter form.
  return {
    ...(q && { q }),
    partnerStatements: statementsFor(town, account),
    agreements: { items: agreements },
    own: {
      ...own,
      items: own.items.map(({ line, show, amount, paid, outstanding }) => ({
        id: line.id,
        event: withoutDay(show),
        terms: agreedOf({ basis: line.terms.basis, due: line.terms.due }),
        amount,
        paid,
        outstanding,
      })),
    },
    hoursQueue: {
      items: waiting.map(({ line: { id, terms, hours }, show }) => ({
        id,
        payee: terms.payee,
        event: { id: show.id, title: show.title },
        hours: hours && { status: hours.status },
      })),
    },
    shows: {
      ...keptShows,
      items: keptShows.items.map(({ id, title, date }) => ({ id, title, date })),
    },
  };
};
