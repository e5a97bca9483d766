/** The cue sheets stored on this device. Signing out needs this code on every page, so it stays small. */

import { path } from '../../kit/answers.ts';
import { deviceHours } from '../../kit/sync/device-hours.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { CueSheetView, CueUpdate } from '../../records/cue-records.ts';

export interface OfflineCueCopy {
  snapshot: CueSheetView;
  /** Updates that the server has not accepted yet, the oldest first. */
  queue: CueUpdate[];
  /** When the snapshot was last known to be current. */
  at: number;
  /** The server's reason for refusing the first update. */
  blocked: string;
}

const isCopy = (stored: unknown): stored is OfflineCueCopy => {
  const { snapshot, queue } = Object(stored);
  return [snapshot?.cues, snapshot?.checklist, queue].every(Array.isArray);
};

/** By `<member>:<show>`. */
export const cueCopies = deviceStore('kx-offline-cues', { is: isCopy });

const keptFor = deviceHours * 3_600_000;

export const sweepOfflineCues = (): void => {
  for (const key of cueCopies.members())
    if (!(Date.now() - (cueCopies.get(key)?.at ?? 0) <= keptFor)) cueCopies.remove(key);
};

const copiesOf = (member: string): string[] => cueCopies.members().filter((key) => key.startsWith(path`${member}:`));

/** The updates of a member, at all shows. */
export const countOfflineCues = (member: string): number => {
  sweepOfflineCues();
  return copiesOf(member).flatMap((key) => cueCopies.get(key)?.queue ?? []).length;
};

export const clearOfflineCues = (member: string): void => copiesOf(member).forEach(cueCopies.remove);
