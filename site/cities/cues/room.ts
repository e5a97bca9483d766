/** The cue sheet and the outage packet of a show, and what happens to the device's copies after signing out. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';
import { clearOfflineCues, countOfflineCues } from './cue-copies.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'cues',
  routes: [
    staffRoute(shell, 'staff-show/:show/cues', async () => (await import('./cue-sheet.ts')).cueSheet),
    staffRoute(shell, 'staff-show/:show/packet', async () => (await import('./outage-packet.ts')).outagePacket),
  ],
  steps: [
    { at: 'unsent', name: 'cues', run: () => countOfflineCues(shell.userId()) },
    { at: 'signedOut', name: 'cues', run: clearOfflineCues },
  ],
});
