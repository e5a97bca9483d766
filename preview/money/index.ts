/** Pay, sales and closeout. */
import * as closeouts from './closeouts.ts';
import * as completion from './completion.ts';
import * as incidents from './incidents.ts';
import * as payChanges from './pay-changes/pay-changes.ts';
import * as samplePayChanges from './pay-changes/sample-pay-changes.ts';
import * as payLines from './pay-lines.ts';
import * as positions from './positions.ts';
import * as sales from './sales.ts';

export const moneyRoom = [
  payLines,
  sales,
  closeouts,
  completion,
  positions,
  incidents,
  payChanges,
  samplePayChanges,
] as const;
