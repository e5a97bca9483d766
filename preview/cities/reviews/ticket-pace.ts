/** How fast a show's tickets sell: the seller's daily counts, compared with the number that the show needs. */
import { sceneDayOf } from '../../../site/kit/time/scene-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { TicketPaceView, TicketSnapshot } from '../../../site/records/show-review-records.ts';
import { daysBetween } from '../../booking/band-figures.ts';
import { ledgerOf } from '../../money/pay-lines.ts';
import { workOn } from '../../production/productions.ts';
import { hour } from '../../server/clock.ts';
import { rowsOn, type ShowRow, saveRow } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { toolRoutes } from '../tool-routes.ts';

/**
 * `day` is derived from the stamp. It identifies the count within its show and is what the counts
 * are sorted by.
 */
interface TicketCount extends ShowRow, TicketSnapshot {
  day: string;
}

export const stores = () => ({ ticketCounts: new Map<string, TicketCount>() });

/** Saves a count from the ticket seller. Only the last one of each day is kept. */
export const recordTicketCount = (town: Town, show: string, count: TicketSnapshot): void => {
  const day = sceneDayOf(count.stamp);
  const before = rowsOn(town.ticketCounts, show).find((other) => other.day === day);
  // A count from the same day is handed over as the row to replace. Without one, `before` is
  // undefined and the count is a new row.
  saveRow(town.ticketCounts, show, before, { ...count, day });
};

export const routes = toolRoutes('/show/:id/pace', {
  open: (call) => workOn(call, 'financial'),
  read({ town, show, production }): TicketPaceView {
    const counts = rowsOn(town.ticketCounts, show.id).sort((one, other) => one.day.localeCompare(other.day));
    const last = counts.at(-1);
    // Takes the newest count that is at least seven days older than the last. If the last is from
    // the 20th and the 13th is missing, the one from the 12th is used. Without any that old, the
    // net is null, not zero.
    const weekAgo = last && counts.findLast(({ day }) => day <= dayAfter(last.day, -7));
    // A show counts as configured with either a saved count or a seller total. `stale` looks at
    // the exact stamp, so a count 50 hours old is stale, while a show without counts is not. A
    // capacity of zero is sent as null.
    return {
      event: { title: show.title },
      pace: {
        configured: Boolean(last) || town.sellerTotals.has(show.id),
        daysRemaining: show.date ? daysBetween(town.clock.day(0, show.timeZone), show.date) : null,
        capacity: production.capacity || null,
        breakEven: ledgerOf(town, show.id).breakEven,
        sevenDayNet: last && weekAgo ? last.total - weekAgo.total : null,
        stale: last !== undefined && Date.parse(last.stamp) < town.clock.now() - 24 * hour,
        snapshot: last
          ? { total: last.total, paid: last.paid, providerCap: last.providerCap, stamp: last.stamp }
          : null,
        samples: counts.map(({ day, total }) => ({ day, total })),
      },
    };
  },
});
