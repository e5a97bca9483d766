/** The operations desk and the show day. */
import * as sampleBooking from '../booking/workspace/sample-booking.ts';
import * as changes from './changes/changes.ts';
import { dayModules } from './day/index.ts';
import { deskModules } from './desk/index.ts';
import { leadModules } from './lead/index.ts';
import * as partners from './partners.ts';
import { rolesModules } from './roles/index.ts';

export const operationsRoom = [
  ...dayModules,
  partners,
  changes,
  ...deskModules,
  ...leadModules,
  ...rolesModules,
  // After the desk: its samples build on the holds and offers there.
  sampleBooking,
] as const;
