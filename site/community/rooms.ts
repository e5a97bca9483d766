/** The rooms that stand open from the start, in the order in which their rows are laid together. */

import { openBoroughRoom } from '../account/borough-room.ts';
import { openEntryRoom } from '../account/entry-room.ts';
import { openMeasurementRoom } from '../account/measurement-room.ts';
import { openProfileRoom } from '../account/profile-room.ts';
import { openAccountRoom } from '../account/room.ts';
import { openFields } from '../kit/field-rows.ts';
import type { OpenRoom } from '../kit/room.ts';
import { openPagesRoom } from '../pages/room.ts';
import { openEventRoom } from '../shows/event-room.ts';
import { openPlansRoom } from '../shows/plans-room.ts';
import { openShowsRoom } from '../shows/room.ts';

export const rooms: readonly OpenRoom[] = [
  openFields,
  openEntryRoom,
  openAccountRoom,
  openProfileRoom,
  openBoroughRoom,
  openMeasurementRoom,
  openShowsRoom,
  openEventRoom,
  openPlansRoom,
  openPagesRoom,
];
