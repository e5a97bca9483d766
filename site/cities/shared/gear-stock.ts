/** The state of an item in the gear room, for the page and the preview server. */
import type { GearData, StockStatus } from '../../records/staff-home-records.ts';

export const stockStatuses: readonly StockStatus[] = [
  'Available',
  'In Use',
  'Needs Repair',
  'Out for Repair',
  'Retired',
];

export const stockOf = ({ stockStatus, active }: Partial<GearData>): StockStatus =>
  stockStatus || (active === false ? 'Retired' : 'Available');
