/** Whoever waits to be let in may be away when it happens. This device remembers to tell them when they are back. */
import type { ScreenHelpers } from '../../kit/room.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';

const awaited = deviceStore('kx-awaits-admission', { plain: true });

export const noteWaiting = (member: string): void => void awaited.set(member, 'waits');

export const tellAdmission = ({ admitted, toast, userId }: ScreenHelpers): void => {
  const member = userId();
  if (!member || !admitted() || !awaited.get(member)) return;
  awaited.remove(member);
  toast('Your account has been accepted. Welcome in.');
};
