/** Deletes expired door copies from the device, even when nobody opens the door page again. */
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
    // If the browser allows no storage, there is nothing to delete.
    { at: 'start', name: 'expired door copies', run: () => removeExpired().catch(() => {}) },
    // Earlier versions stored entries there without encryption.
    { at: 'start', name: 'door entries in the clear', run: deviceStore('kx-offline-entries').clear },
  ],
});
