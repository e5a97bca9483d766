/** K.X TV work: from the offers for a video to its release. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { mediaRows } from '../shared/media-room.ts';
import type { VideoWorkUI } from './community-video-work.ts';

/**
 * Merges `videoWork` into the shared `Screens` interface, so that the name and its methods are
 * known to the type checker. The import above is type-only and does not load the pages.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    videoWork: VideoWorkUI;
  }
}

const page = { catalogue: 'none', screen: 'videoWork' } as const;

/**
 * The pages load on demand through a dynamic import. The pattern `work/video/:project/:tab?` also
 * fits `work/video/new`, so the fixed path stands ahead of it.
 */
export const openRoom: OpenRoom = (shell) => ({
  name: 'video work',
  screens: { videoWork: async () => (await import('./community-video-work.ts')).createVideoWorkUI(shell) },
  routes: [
    { ...page, path: 'work/video', draw: (visit) => shell.screen('videoWork').call('list', visit) },
    { ...page, path: 'work/video/new', draw: (visit) => shell.screen('videoWork').call('create', visit) },
    route({
      ...page,
      path: 'work/video/:project/:tab?',
      draw: (visit) => shell.screen('videoWork').call('project', visit),
    }),
  ],
  ...mediaRows(shell, {
    key: 'video',
    refresh: '[data-video-refresh]',
    load: async () => (await import('./video-forms.ts')).videoForms(shell),
  }),
});
