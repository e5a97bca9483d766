/** The answers of the finance pages. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { hourlyTerms } from '../../../site/money/shared/payout-terms.ts';
import type {
  FinanceEvent,
  FinanceFigures,
  FinanceIndex,
  FinanceLineView,
  FinanceRow,
  FinanceSettlementView,
  FinanceShowView,
  FinanceWork,
} from '../../../site/records/finance-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { ownWork } from '../../crew/own-work.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { advanceHref } from '../../pages/advances.ts';
import { confirmedShows } from '../../pages/band-workspace.ts';
import { pagesOf, teamOf } from '../../pages/teams.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import { isDeleted, pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { matches, pageAt } from '../../staff/paging.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import type { PayLine } from '../pay-lines.ts';
import { budgetOf } from '../sales.ts';
import { financeOf, hasNoPay, type ReckonedLine, reckoningOf, type ShowFinance } from './figures.ts';
import { reportedTakings, sharedStatementOf, statementsFor, ticketFinanceOf } from './neighbours.ts';
import { financeRights } from './rights.ts';
import { settlementOf, unresolvedOf } from './settlements.ts';
import { revisedPayOf, sourcesOf } from './sources.ts';

const eventOf = ({ id, title, date, timeZone = sceneZone }: ShowRecord): FinanceEvent => ({
  id,
  title,
  date,
  timeZone,
});

const claimOf = ({ terms, hours }: PayLine) => {
  const { basis, currency, rate } = terms;
  if (basis !== 'hourly' || currency !== 'USD' || rate === null || !hours) return undefined;
  return { claimed: { minutes: hours.minutes, rate, amount: hourlyTerms(rate, hours.minutes).expectedPayout ?? 0 } };
};

const rowOf = ({ line: { id, terms }, status, calculation, paid, sourceChanged }: ReckonedLine): FinanceRow => {
  const { payee, basis, currency, due, sourceKey, sourceId } = terms;
  return {
    id,
    status,
    sourceChanged,
    paid,
    terms: { payee, basis, currency, due, sourceKey, sourceId },
    calculation: { amount: calculation.amount, formula: calculation.formula },
  };
};

const figuresOf = (finance: ShowFinance): FinanceFigures => {
  const { projectedCost, payable, paid, outstanding, variance, uncounted, revenue, sales, all } = finance;
  return {
    projectedCost,
    agreedPayable: payable,
    actualPaid: paid,
    outstanding,
    variance,
    uncounted,
    revenue,
    sales,
    unresolved: unresolvedOf(finance),
    lines: all.map(rowOf),
  };
};

/** The crew, the bands' people, and whoever else this show's money names. */
const peopleOf = (town: Town, show: ShowRecord, { all, sources }: ShowFinance): FinanceShowView['people'] => {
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
  const { revision = 0, at = '', source = '' } = finance.sales ?? {};
  const recorded = finance.all.flatMap(({ line }) => line.payments.map(({ at }) => at));
  const view = {
    event: eventOf(show),
    rights: { admin, edit, hours },
    ...figuresOf(finance),
    sharedBlockers,
    settlement: { status, stale, versions: versions.map(({ version, at }) => ({ version, at })) },
    sources: finance.sources.map(({ href, artistId, deposit, cap, ...linkable }) => linkable),
    revisedPay: revisedPayOf(town, finance.sources),
    ticketFinance: ticketFinanceOf(town, show),
    reported: admin && !finance.sales ? reportedTakings(town, show) : undefined,
    figureSources: {
      estimate: budget && { revision: budget.revision, at: budget.at },
      recordedAt: recorded.sort().at(-1),
      sales: { reconciled: finance.revenue.net !== null, revision, at, source },
      released,
      canReviewProvider: admin,
    },
  };
  const { rights, settlement, sources, revisedPay, projectedCost } = view;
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

export const settlementView = ({ town, account, show }: Acting): FinanceSettlementView => {
  const finance = financeOf(town, show);
  const { edit, sign } = financeRights(town, account, show.id);
  const { status, stale, revision, preparedBy, versions } = settlementOf(town, show, finance);
  return {
    event: eventOf(show),
    source: figuresOf(finance),
    basis: finance.basis,
    rights: { edit, sign },
    status,
    stale,
    revision,
    preparedBy,
    versions: versions.map(({ version, at, reason, snapshot }) => ({ version, at, reason, snapshot })),
  };
};

export const lineView = ({ town, account, show }: Acting, line: PayLine): FinanceLineView => {
  const reckoned = reckoningOf(town, show).reckon(line);
  const { status, calculation, projection, amount, paid, outstanding, sourceChanged } = reckoned;
  const { id, revision, terms, hours, payments, receipt, receiptHistory, history, legacy } = line;
  const own = terms.payeeId === account.id;
  const isStaff = !own && financeRights(town, account, show.id).read;
  const notes = { terms, calculation, history: history.map(({ by, ...step }) => step), receipt, receiptHistory };
  const withoutNotes = {
    terms: { ...terms, evidence: '', owner: '', adjustmentOf: '', customPool: null },
    calculation: { ...calculation, formula: '' },
    history: [],
    receiptHistory: [],
  };
  return {
    own,
    hoursOnly: !own && !isStaff,
    line: {
      id,
      revision,
      status,
      hours,
      payments,
      amount,
      paid,
      outstanding,
      sourceChanged,
      legacy: Boolean(legacy),
      event: eventOf(show),
      payee: terms.payee,
      projection: { amount: projection.amount },
      ...(isStaff ? notes : withoutNotes),
    },
  };
};

const paged = <Item>(page: unknown, all: Item[]) => ({ ...pageAt(page, all, 20), total: all.length });

const workOn = (town: Town, show: ShowRecord): FinanceWork => {
  const finance = financeOf(town, show);
  const { status, stale } = settlementOf(town, show, finance);
  return { outstanding: finance.outstanding, doubts: unresolvedOf(finance).length, settlement: status, stale };
};

const withoutPay = (town: Town, account: Account, q: string): NonNullable<FinanceIndex['withoutPay']> =>
  pagesOf(town, account.id, 'artist')
    .filter(({ id }) => pageRights(town, account, `artist:${id}`).booking)
    .flatMap(({ id, name }) =>
      confirmedShows(town, id)
        .filter((show) => show.date >= town.clock.day() && !isOff(town, show.id) && matches(q, show.title, name))
        .filter((show) => hasNoPay({ id, name }, sourcesOf(town, show), rowsOn(town.payLines, show.id)))
        .map((show) => ({ band: name, event: eventOf(show), href: advanceHref(id, show.id) })),
    )
    .sort((one, other) => one.event.date.localeCompare(other.event.date));

export const indexView = (town: Town, account: Account, q: string, page: unknown): FinanceIndex => {
  // The last two weeks stand first, since their money is being settled; then what is to come, then what is older.
  const distance = ({ date }: ShowRecord) => {
    const daysAgo = date ? (Date.parse(town.clock.day()) - Date.parse(date)) / 86_400_000 : -5000;
    return daysAgo < 0 ? 14 - daysAgo : daysAgo + (daysAgo > 14 ? 10_000 : 0);
  };
  const shows = [...town.shows.values()]
    .filter(({ id, mergedInto }) => !mergedInto && !isDeleted(town, id))
    .sort((one, other) => distance(one) - distance(other));
  const reckonings = new Map<ShowRecord, ReturnType<typeof reckoningOf>>();
  const reckon = (line: PayLine, show: ShowRecord): ReckonedLine => {
    const reckoning = reckonings.get(show) ?? reckoningOf(town, show);
    reckonings.set(show, reckoning);
    return reckoning.reckon(line);
  };
  const linesWhere = (test: (line: PayLine, show: ShowRecord) => boolean) =>
    [...town.payLines.values()]
      .flatMap((line) => {
        const show = town.shows.get(line.show);
        return show && test(line, show) && matches(q, show.title, line.terms.payee) ? { line, show } : [];
      })
      .sort((one, other) => distance(one.show) - distance(other.show));
  const ownLines = linesWhere(({ terms }) => terms.payeeId === account.id)
    .map(({ line, show }) => ({ ...reckon(line, show), show }))
    // What is still to be paid comes first, and the newest of it before the rest.
    .sort(
      (one, other) =>
        Number(one.outstanding === 0) - Number(other.outstanding === 0) || other.show.date.localeCompare(one.show.date),
    );
  const own = paged(page, ownLines);
  const waiting = linesWhere(
    ({ hours, status, terms }, show) =>
      hours?.status === 'submitted' &&
      status !== 'void' &&
      terms.payeeId !== account.id &&
      financeRights(town, account, show.id).hours,
  );
  const books = (artistId?: string) => Boolean(artistId) && pageRights(town, account, `artist:${artistId}`).booking;
  const offered = [...town.offers.values()].filter(({ artistId }) => books(artistId));
  const engaged = new Set([...ownWork(town, account.id), ...offered].map(({ show }) => show));
  const agreements = shows
    .filter(({ id }) => engaged.has(id))
    .flatMap((show) =>
      sourcesOf(town, show)
        .filter(({ kind, artistId, payeeId }) => (kind === 'artist' ? books(artistId) : payeeId === account.id))
        .filter(({ lineId, label, evidence }) => !lineId && matches(q, show.title, label, evidence))
        .map(({ label, evidence, version, terms, href }) => ({
          label,
          evidence,
          version,
          terms,
          href,
          event: eventOf(show),
          ...(isOff(town, show.id) && { cancelled: true }),
        })),
    );
  const kept = shows.filter(({ id, title }) => matches(q, title) && financeRights(town, account, id).read);
  const keptShows = paged(page, kept);
  return {
    q,
    partnerStatements: statementsFor(town, account),
    agreements: { items: agreements },
    withoutPay: withoutPay(town, account, q),
    own: {
      ...own,
      items: own.items.map(({ line, show, amount, paid, outstanding }) => ({
        id: line.id,
        event: eventOf(show),
        terms: { basis: line.terms.basis, due: line.terms.due },
        amount,
        paid,
        outstanding,
        ...(amount === null && claimOf(line)),
      })),
    },
    hoursQueue: {
      items: waiting.map(({ line: { id, terms, hours }, show }) => ({
        id,
        payee: terms.payee,
        event: eventOf(show),
        hours: hours && { status: hours.status },
      })),
    },
    shows: {
      ...keptShows,
      items: keptShows.items.map((show) => ({
        id: show.id,
        title: show.title,
        date: show.date,
        venue: show.venue,
        work: workOn(town, show),
      })),
    },
  };
};
