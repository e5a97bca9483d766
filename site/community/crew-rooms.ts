/** The rooms where shows are made. They open with the first page of Crew HQ, so that nobody else waits for them. */
import type { OpenRoom } from '../kit/room.ts';
import { openProductionRoom } from '../production/room.ts';
import { openStaffRoom } from '../staff/room.ts';

export { crewPageStyle } from '../crew/crew-page-style.ts';

export const crewRooms: readonly OpenRoom[] = [openProductionRoom, openStaffRoom];
