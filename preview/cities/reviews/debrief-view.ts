/** Compares a show's plan with its results, for the debrief page. */
import type { DebriefView } from '../../../site/records/show-review-records.ts';
import { purchasesOf } from '../../booking/promotion/ticket-links.ts';
import { financeOf } from '../../money/finance/figures.ts';
import { settlementOf } from '../../money/finance/settlements.ts';
import { isOwed } from '../../money/pay-lines.ts';
import { budgetOf, netRevenue, projectedRevenue } from '../../money/sales.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { toolRoutes } from '../tool-routes.ts';
import { debriefOf, writeDebrief } from './debriefs.ts';

/**
 * Being out of date comes first: a settlement that was signed and whose figures then changed must
 * not read as approved.
 */
const settlementWords = ({ isSigned, stale, status }: ReturnType<typeof settlementOf>): string => {
  if (stale) return 'Out of date: the figures changed since it was prepared';
  return isSigned ? 'Approved' : status === 'not_prepared' ? 'Not prepared' : 'Awaiting approval';
};

/**
 * Null means that no debrief has been saved yet. The revision is kept apart from the data, as it
 * belongs to the stored row and is not something to fill in.
 */
const draftOf = ({ town, show }: ShowAtWork): DebriefView['draft'] => {
  const debrief = debriefOf(town, show.id);
  if (!debrief) return null;
  const { id, show: _, revision, ...data } = debrief;
  return { revision, data };
};

/**
 * Gathers the page from the budget, sales, pay lines and settlement without changing any of them.
 * The variance is net minus projected: 1,000 projected and 850 net give -150. If either is unknown
 * the variance is null, so that it does not look like a result. Among the unpaid lines, an owed
 * line whose outstanding amount is unknown counts as unpaid and is listed without an amount.
 */
const debriefView = (work: ShowAtWork): DebriefView => {
  const { town, show, rights } = work;
  // Worked out once and passed on to the settlement, so the costs, the payments and the
  // settlement's state all rest on the same figures.
  const finance = financeOf(town, show);
  const projected = projectedRevenue(town, show.id);
  const net = netRevenue(town, show.id);
  return {
    title: show.title,
    date: show.date,
    today: town.clock.day(0, show.timeZone),
    edit: rights.financial,
    admin: rights.admin,
    draft: draftOf(work),
    attendance: { planned: budgetOf(town, show.id)?.expected ?? null, actual: finance.sales?.paidAttendance ?? null },
    projected,
    net,
    variance: projected === null || net === null ? null : net - projected,
    plannedCost: finance.projectedCost,
    paid: finance.paid,
    settlement: settlementWords(settlementOf(town, show, finance)),
    outcomes: rowsOn(town.outcomes, show.id).map(({ clicks, purchases, source }) => ({ clicks, purchases, source })),
    attribution: {
      links: rowsOn(town.promoLinks, show.id).map((link) => ({
        data: { label: link.label },
        clicks: link.clicks,
        purchases: purchasesOf(town, link),
      })),
    },
    unpaid: finance.lines
      .filter(({ line, outstanding }) => isOwed(line) && (outstanding ?? 1) > 0)
      .map(({ line, outstanding }) => ({ payee: line.terms.payee, amount: outstanding })),
    review: finance.lines
      .filter(({ line }) => line.status === 'approval_requested')
      .map(({ line }) => ({ payee: line.terms.payee })),
  };
};

export const routes = toolRoutes('/show/:id/debrief', {
  // This is the check that `writeDebrief` relies on, as it does not test the right to the finances
  // itself.
  open: (call) => workOn(call, 'financial'),
  read: debriefView,
  write: writeDebrief,
});
