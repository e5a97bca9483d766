/** Expired door copies leave the device also when nobody opens the door again. */
import type { OpenRoom } from '../kit/room.ts';
import { deviceStore } from '../kit/sync/device-store.ts';
import { currentCopies } from './copy-store.ts';

const removeExpired = async (): Promise<void> => {
  if ((await currentCopies()).length) return;
  const detour = await navigator.serviceWorker?.getRegistration('/community/');
  await detour?.unregister();
};

export const openRoom: OpenRoom = () => ({
  name: 'door copies',
  steps: [
    // Where the browser keeps nothing, there is nothing to remove.
    { at: 'start', name: 'expired door copies', run: () => removeExpired().catch(() => {}) },
    // Earlier versions kept entries there in the clear.
    { at: 'start', name: 'door entries in the clear', run: deviceStore('kx-offline-entries').clear },
  ],
});
