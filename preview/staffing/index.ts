/** Shifts, open work and availability. */
import { ambassadors } from './ambassador/index.ts';
import * as crewCalendars from './crew-calendars.ts';
import * as manyItems from './my-work/many-items.ts';
import * as myWork from './my-work/my-work.ts';
import { openWork } from './open-work/index.ts';
import * as reliability from './reliability.ts';
import * as batch from './shifts/batch.ts';
import * as moves from './shifts/moves.ts';
import * as sampleShifts from './shifts/sample-shifts.ts';
import * as shiftRoutes from './shifts/shift-routes.ts';
import * as shifts from './shifts/shifts.ts';
import * as swaps from './shifts/swaps.ts';
import * as skills from './skills.ts';
import { volunteers } from './volunteer/index.ts';

/**
 * Single modules go in whole, with whatever they export, while `openWork`, `ambassadors` and
 * `volunteers` are lists of their own and are spread in place. `as const` keeps the position and
 * exact type of each entry, which a plain array would blur into one union.
 */
export const staffingRoom = [
  skills,
  shifts,
  moves,
  swaps,
  shiftRoutes,
  batch,
  reliability,
  sampleShifts,
  ...openWork,
  ...ambassadors,
  ...volunteers,
  myWork,
  manyItems,
  crewCalendars,
] as const;
