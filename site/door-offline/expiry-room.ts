/** Expired door copies leave the device also when nobody opens the door again. */
import type { OpenRoom } from '../kit/room.ts';
import { currentCopies } from './copy-store.ts';

const removeExpired = async (): Promise<void> => {
  if ((await currentCopies()).length) return;
  const detour = await navigator.serviceWorker?.getRegistration('/community/');
  await detour?.unregister();
};

export const openRoom: OpenRoom = () => ({
  name: 'door copies',
  // Where the browser keeps nothing, there is nothing to remove.
  steps: [{ at: 'start', name: 'expired door copies', run: () => removeExpired().catch(() => {}) }],
});
