/** Expired door copies leave the device also when nobody opens the door again. */
import type { OpenRoom } from '../kit/room.ts';
import { currentCopies } from './copy-store.ts';

export const openRoom: OpenRoom = () => ({
  name: 'door copies',
  // Where the browser keeps nothing, there is nothing to remove.
  steps: [{ at: 'start', name: 'expired door copies', run: () => currentCopies().catch(() => {}) }],
});
