/** K.X TV work: from the offers of a video to its release. */
import type { OpenRoom } from '../../kit/room.ts';
import { mediaRows } from '../shared/media-room.ts';
import type { VideoWorkUI } from './community-video-work.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    videoWork: VideoWorkUI;
  }
}

export const openRoom: OpenRoom = (shell) => ({
  name: 'video work',
  screens: { videoWork: async () => (await import('./community-video-work.ts')).createVideoWorkUI(shell) },
  routes: [
    {
      path: 'work/video',
      catalogue: 'none',
      screen: 'videoWork',
      draw: (visit) => shell.screen('videoWork').call('page', visit),
    },
  ],
  ...mediaRows(shell, {
    key: 'video',
    refresh: '[data-video-refresh]',
    load: async () => (await import('./video-forms.ts')).videoForms(shell),
  }),
});
