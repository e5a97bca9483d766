/** The measurement dashboard, in three views. */
import { Hono } from 'hono';
import { dayLabel } from '../../site/kit/time/labels.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { MeasurementDashboard, ShowResults } from '../../site/records/measurement-records.ts';
import { trackedLinks } from '../booking/promotion/ticket-links.ts';
import { financeOf } from '../money/finance/figures.ts';
import { financeRights } from '../money/finance/rights.ts';
import { type Env, member } from '../server/http.ts';
import { canEditShow, holds, isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isCovered, shiftsOn, staffsShow } from '../staffing/shifts/shifts.ts';
import { browsedScene } from './identity.ts';
import { periodOf } from './measured-period.ts';
import { ledgerName, operatorFacts } from './operator-ledger.ts';
import type { Account } from './people.ts';
import { productHealth } from './product-health.ts';

/** Smaller audiences are not reported, so that nobody in them can be identified. */
const minimumAudience = 10;

/**
 * Rounds down to a multiple of ten and reports the range. A count of 37 gives 37 - 7 = 30, shown
 * as 30 to 39; 10 gives 10 to 19; 9 gives 0 and is suppressed, the same as an audience of nobody.
 */
const audience = (count: number): ShowResults['audience'][string] => {
  const min = count - (count % minimumAudience);
  return min
    ? { state: 'shown', range: { min, max: min + minimumAudience - 1 }, reason: 'Shown as a range of ten.' }
    : { state: 'suppressed', reason: 'Too few people to show a number without giving away who they are.' };
};

/**
 * Keeps unknown apart from zero: net revenue stays null until it is reconciled, and payments are
 * null while no finance line holds one.
 */
const financeResults = (town: Town, show: ShowRecord): NonNullable<ShowResults['finance']> => {
  const { revenue, sales, all, paid } = financeOf(town, show);
  const hasPayments = all.some(({ line }) => line.payments.length > 0);
  const ofRevenue = revenue.net === null ? 'Revenue is not reconciled yet.' : 'Revenue is reconciled.';
  const ofPayments = `${all.length} finance ${all.length === 1 ? 'line' : 'lines'}; payments are payouts less refunds.`;
  return {
    coverage: sales || all.length ? `${ofRevenue} ${ofPayments}` : 'No finances are recorded yet.',
    netRecordedRevenue: revenue.net,
    netPaymentsRecorded: hasPayments ? paid : null,
  };
};

/**
 * Attendance, saves and ticket links go to whoever gets this far, so the caller has to check
 * access to the show. Staffing and finance are added by their own rights, and without them the key
 * is missing rather than empty.
 */
const resultsOf = (town: Town, account: Account, show: ShowRecord): ShowResults => {
  const about = (store: Map<string, { show: string }>) => [...store.values()].filter((kept) => kept.show === show.id);
  // Shifts without an account are left out, so offeredOrLater counts those that reached somebody
  // and the other two figures are subsets of it.
  const offered = shiftsOn(town, show.id).filter((shift) => shift.account);
  return {
    event: { id: show.id, title: show.title },
    period: `Everything up to ${dayLabel(town.clock.day())}`,
    notice: 'Separate facts about one show. Don’t add them together, and don’t rank anybody by them.',
    audience: {
      verifiedAttendance: audience(about(town.attendance).length),
      savedShows: audience(about(town.saves).length),
    },
    ticketResults: {
      notice: 'Uses of each ticket link. Purchases are known only where an imported report names the link.',
      links: trackedLinks(town, show),
    },
    ...(staffsShow(town, account, show.id) && {
      staffing: {
        confirmed: offered.filter(isCovered).length,
        completed: offered.filter(({ status }) => status === 'completed').length,
        offeredOrLater: offered.length,
      },
    }),
    ...(financeRights(town, account, show.id).read && { finance: financeResults(town, show) }),
  };
};

const showsView = (town: Town, account: Account, wanted: string | undefined): Partial<MeasurementDashboard> => {
  // Merged shows are skipped, as another show has replaced them. The newest date comes first,
  // which the choice of the default show depends on.
  const mine = [...town.shows.values()]
    .filter(({ id, mergedInto }) => !mergedInto && canEditShow(town, account, id))
    .sort((a, b) => b.date.localeCompare(a.date));
  // The wanted show is looked for among the viewer's own, so the id of another show has no effect.
  // The default is the latest show before today; if there is none, the answer has the list but no
  // results.
  const show = mine.find(({ id }) => id === wanted) ?? mine.find(({ date }) => date < town.clock.day());
  return {
    shows: mine.map(({ id, title, date }) => ({ id, title, date })),
    ...(show && { show: resultsOf(town, account, show) }),
    minimumAudience,
  };
};

export const routes = new Hono<Env>().get('/measurements/dashboard', (call) => {
  const { town } = call.var;
  const account = member(call);
  const asked = call.req.query();
  const full = isAdministrator(account);
  const productAllowed = holds(account, 'operations_lead');
  const period = periodOf(town, asked);
  const cohort = asked.cohort === 'test' ? 'test' : 'non_test';
  // The tab asked for is a wish, not a right. Somebody who asks for support without being an
  // administrator gets product if they may see it, and shows otherwise. Without a tab the same
  // rule applies.
  const tab =
    asked.tab === 'support' && full ? 'support' : asked.tab !== 'shows' && productAllowed ? 'product' : 'shows';
  // Only administrators can choose a scene, and only one that has a name in the ledger. In other
  // cases the scene the member is browsing is used.
  const scene = full && asked.scene && ledgerName(town, asked.scene) ? asked.scene : browsedScene(town, account);
  // Functions, so that just the chosen view is worked out; the figures of the other two are never
  // computed for somebody who may not see them.
  const views = {
    product: () => productHealth(town, period, cohort),
    shows: () => showsView(town, account, asked.show),
    support: () => ({ operations: { ...operatorFacts(town, scene, period, asked.page), canRecord: full } }),
  };
  // The spread at the end adds the fields of the one view to the frame that the three tabs share.
  const answer: MeasurementDashboard = {
    tab,
    productAllowed,
    full,
    window: {
      days: period.days,
      to: period.to,
      label: `${dayLabel(period.from)} to ${dayLabel(period.to)}`,
      timeZone: sceneZone,
    },
    cohort,
    notice: 'Each figure stands on its own; none of them is part of a score.',
    scene,
    ...views[tab](),
  };
  return call.json(answer);
});
