/** The door report of each show. It presets the cash worksheet and shows in closeout; it records no revenue. */
import type { DoorReportData, DoorReportTotals } from '../../../site/records/door-report-records.ts';
import { doorReportMath } from '../../../site/specialist/shared/door-report-math.ts';
import { offerName, plays } from '../../booking/offers.ts';
import { rowsOn, type ShowRow } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';

export interface KeptDoorReport extends ShowRow {
  data: DoorReportData;
  guaranteeMode: 'automatic' | 'manual';
  /** Who saved it last, and when. */
  by: string;
  at: string;
}

export const stores = () => ({ doorReports: new Map<string, KeptDoorReport>() });

/** The guarantee of each confirmed act, and their total. */
export const guaranteesOf = (town: Town, show: string) => {
  const artists = rowsOn(town.offers, show).flatMap((offer) =>
    plays(offer) && offer.guarantee ? { name: offerName(town, offer), amount: offer.guarantee } : [],
  );
  return { artists, total: artists.reduce((sum, { amount }) => sum + amount, 0) };
};

/**
 * Undefined before the first save. A draft follows the confirmed guarantees, unless somebody typed one. A final report
 * keeps the amount that it was submitted with.
 */
export const doorReportOf = (town: Town, show: string): (KeptDoorReport & { totals: DoorReportTotals }) | undefined => {
  const [kept] = rowsOn(town.doorReports, show);
  if (!kept) return undefined;
  const follows = kept.data.status === 'draft' && kept.guaranteeMode === 'automatic';
  const data = follows
    ? { ...kept.data, costs: { ...kept.data.costs, guarantee: guaranteesOf(town, show).total } }
    : kept.data;
  return { ...kept, data, totals: doorReportMath(data) };
};
