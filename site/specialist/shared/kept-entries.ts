/** Entries of the door station that wait for a connection. Each names its own door. */
import { keptQueues } from '../../kit/sync/kept-queues.ts';
import type { DoorAdmission } from '../../records/door-records.ts';
import { doorCopyHours } from './door-rules.ts';

export interface WaitingEntry {
  label: string;
  body: DoorAdmission;
}

export const keptEntries = keptQueues<WaitingEntry>('kx-offline-entries', ({ body }) => body?.operationId, {
  hours: doorCopyHours,
});
