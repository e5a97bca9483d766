/** The rooms that stand open from the start, in the order in which their rows are laid together. */

import { openBoroughRoom } from '../account/boroughs/borough-room.ts';
import { openEntryRoom } from '../account/entry/entry-room.ts';
import { openMeasurementRoom } from '../account/measurement/measurement-room.ts';
import { openProfileRoom } from '../account/profile/profile-room.ts';
import { openAccountRoom } from '../account/room.ts';
import { openFields } from '../kit/forms/field-rows.ts';
import type { OpenRoom } from '../kit/room.ts';
import { openPagesRoom } from '../pages/room.ts';
import { openEventRoom } from '../shows/event/event-room.ts';
import { openPlansRoom } from '../shows/plans/plans-room.ts';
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
