/** The video room: the page of a release, and the buttons of video cards on whichever page they stand. */
import { path } from '../../kit/answers.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { VideoList } from '../../records/music-records.ts';

export const openVideoRoom: OpenRoom = ({ api }) => ({
  name: 'video',
  routes: [
    {
      path: 'video/:',
      async draw({ id = '', fresh }) {
        const list = api<VideoList>(path`/videos?projectId=${id}`);
        const [{ releasePage }, found] = await fresh(Promise.all([import('./release-page.ts'), list]));
        return releasePage(found);
      },
    },
  ],
  listeners: [
    {
      on: 'click',
      place: 30,
      hook: '[data-video-load], [data-video-consent], [data-video-stop]',
      run: async (button) => (await import('./video-player.ts')).pressVideo(button),
    },
    {
      on: 'click',
      place: 30,
      hook: '[data-video-more]',
      run: async (button) => (await import('./more-videos.ts')).moreVideos(button as HTMLButtonElement),
    },
  ],
});
