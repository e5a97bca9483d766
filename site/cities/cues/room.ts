/** The cue sheet and the outage packet of a show, and what becomes of the device's copies at signing out. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffTabRoute } from '../shared/staff-tool.ts';
import { clearOfflineCues, countOfflineCues } from './cue-copies.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'cues',
  routes: [
    staffTabRoute(shell, 'cues', async () => (await import('./cue-sheet.ts')).cueSheet),
    staffTabRoute(shell, 'packet', async () => (await import('./outage-packet.ts')).outagePacket),
  ],
  steps: [
    { at: 'unsent', name: 'cues', run: countOfflineCues },
    { at: 'signedOut', name: 'cues', run: clearOfflineCues },
  ],
});
