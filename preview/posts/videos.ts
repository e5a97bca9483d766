/** K.X TV. A release is a video project that was published or scheduled; other projects are not shown here. */

import { Hono } from 'hono';
import { musicTarget } from '../../site/posts/shared/music-context.ts';
import type { VideoList, VideoRelease } from '../../site/records/music-records.ts';
import type { CompanionClip, ReleaseDetails } from '../../site/records/video-work-records.ts';
import type { Account } from '../account/people.ts';
import { type Env, member } from '../server/http.ts';
import { opensShow } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { mediaUrl, permits } from './media.ts';

/**
 * A project becomes a release once it has both release details and a publication that is not
 * unpublished. Until then it is left out of the list, and its thumbnail is not shown on its
 * account.
 */
export interface StoredVideo {
  id: string;
  revision: number;
  /** Empty for a project about artists alone. */
  eventId: string;
  artistIds: string[];
  /** The details that the public reads. */
  release: ReleaseDetails | null;
  publication: { state: VideoRelease['state'] | 'unpublished' } | null;
  companion?: CompanionClip;
}

export const stores = () => ({ videos: new Map<string, StoredVideo>() });

const pageSize = 3;

/**
 * Gives one release or an empty list, so that callers can flatten the results or look at the first
 * entry.
 */
const releaseOf = (town: Town, viewer: Account, video: StoredVideo): VideoRelease[] => {
  const { id, release, publication, companion } = video;
  if (!release || !publication || publication.state === 'unpublished') return [];
  // The thumbnail's id is taken out so that the spread below does not send it; readers get an
  // address instead, and only while the creator permits the use.
  const { thumbnailId, ...details } = release;
  const thumbnail = permits(town.media.get(thumbnailId), 'video_thumbnail') && mediaUrl(town, thumbnailId);
  const show = town.shows.get(video.eventId);
  const videoId = (url: string) => musicTarget(url)?.id ?? '';
  // A clip needs its own publication and that of its release, so a published clip stays back while
  // the release is only scheduled. Its state is not sent.
  const clipOf = ({ state, ...clip }: CompanionClip) =>
    state === 'published' && publication.state === 'published' ? { ...clip, videoId: videoId(clip.url) } : null;
  return [
    {
      id,
      ...details,
      transcript: details.captionStatus === 'transcript' ? details.transcript : '',
      videoId: videoId(release.url),
      ...(thumbnail && { thumbnail, thumbnailCredit: town.media.get(thumbnailId)?.creatorName ?? '' }),
      state: publication.state,
      event: show && opensShow(town, viewer, show) ? { id: show.id, title: show.title } : null,
      artists: video.artistIds.flatMap((id) => {
        // An artist whose band is no longer held is left out, not listed without a name.
        const name = town.bands.get(id)?.name;
        return name ? [{ id, name }] : [];
      }),
      companion: companion ? clipOf(companion) : null,
    },
  ];
};

/** Members see the thumbnail of a release. */
export const showsMedia: ShowsMedia = (town, viewer, id) =>
  viewer?.entry === 'accepted' &&
  [...town.videos.values()].some(
    (video) => video.release?.thumbnailId === id && releaseOf(town, viewer, video)[0]?.thumbnail !== undefined,
  );

export const routes = new Hono<Env>().get('/videos', (call) => {
  const { town } = call.var;
  const viewer = member(call);
  const { eventId, artistId, projectId, offset } = call.req.query();
  // The filters run on what this viewer gets to see. A show that they may not open is null by
  // then, so asking for its id finds nothing and does not reveal the link.
  const found = [...town.videos.values()]
    .flatMap((video) => releaseOf(town, viewer, video))
    .filter(
      ({ id, event, artists }) =>
        (!projectId || id === projectId) &&
        (!eventId || event?.id === eventId) &&
        (!artistId || artists.some((artist) => artist.id === artistId)),
    )
    .sort((one, other) => other.releaseAt.localeCompare(one.releaseAt));
  // A missing or unreadable offset becomes NaN and then 0; -5 also gives 0, and 4.7 gives 4.
  const from = Math.max(0, Math.trunc(Number(offset)) || 0);
  // With seven releases, offset 0 gives three and next 3, offset 3 gives three and next 6, and
  // offset 6 gives the last one and null.
  const next = from + pageSize;
  return call.json({ items: found.slice(from, next), next: next < found.length ? next : null } satisfies VideoList);
});
