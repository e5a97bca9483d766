/** Pay, sales and closeout. */

import * as closeouts from './closeouts.ts';
import * as completion from './completion.ts';
import * as finance from './finance/routes.ts';
import * as sampleFinance from './finance/sample-finance.ts';
import * as settlements from './finance/settlements.ts';
import * as incidents from './incidents.ts';
import { manageModules } from './manage/index.ts';
import { nightModules } from './night/index.ts';
import { partnerModules } from './partner/index.ts';
import * as payChanges from './pay-changes/pay-changes.ts';
import * as samplePayChanges from './pay-changes/sample-pay-changes.ts';
import * as payLines from './pay-lines.ts';
import * as positions from './positions.ts';
import { preparationModules } from './preparation/index.ts';
import * as sales from './sales.ts';
import { cycleModules } from './show-cycle/index.ts';
import * as callSheet from './show-tools/call-sheet.ts';
import * as doorDrawer from './show-tools/door-drawer.ts';

/**
 * Joins the modules into one flat list: single files as whole namespaces, subfolders by spreading
 * the lists they export. A new module belongs to the room only once it is added here or to one of
 * the spread lists. `as const` keeps the exact type of each entry, so code that walks the list
 * still knows what each module exports.
 */
export const moneyRoom = [
  payLines,
  sales,
  settlements,
  finance,
  sampleFinance,
  closeouts,
  completion,
  positions,
  incidents,
  payChanges,
  samplePayChanges,
  callSheet,
  doorDrawer,
  ...nightModules,
  ...partnerModules,
  ...preparationModules,
  ...cycleModules,
  ...manageModules,
] as const;
