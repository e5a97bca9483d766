/** The video room: the page of a release, and the buttons of video cards on any page. */
import { path } from '../../kit/answers.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { VideoList } from '../../records/music-records.ts';
import { moreVideos } from './more-videos.ts';
import { releasePage } from './release-page.ts';
import { pressVideo } from './video-player.ts';

export const openRoom: OpenRoom = ({ api }) => ({
  name: 'video',
  routes: [
    route({
      path: 'video/:video',
      // The release is requested as a list filtered by project, so an unknown id can come back as
      // an empty list, which releasePage rejects.
      draw: async ({ params, fresh }) =>
        releasePage(await fresh(api<VideoList>(path`/videos?projectId=${params.video}`))),
    }),
  ],
  listeners: [
    {
      on: 'click',
      hook: '[data-video-load], [data-video-consent], [data-video-stop]',
      run: pressVideo,
    },
    {
      on: 'click',
      hook: '[data-video-more]',
      // The cast is unchecked, so data-video-more belongs on button elements only: moreVideos
      // relies on their disabled state.
      run: (button) => moreVideos(button as HTMLButtonElement),
    },
  ],
});
