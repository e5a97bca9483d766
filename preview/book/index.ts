/** The sticker book, attendance and rewards. */
import * as attendance from './attendance.ts';
import * as rewards from './rewards.ts';

export const bookRoom = [attendance, rewards] as const;
