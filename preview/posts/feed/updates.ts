/** Everything that can appear in a member's feed, worked out from the records behind it. */

import type { FeedSource, PlainUpdate, PostUpdate, RepostUpdate } from '../../../site/records/feed-records.ts';
import type { ContentType } from '../../../site/records/post-records.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { creditedPages } from '../../pages/organizations/organizer-credits.ts';
import { isArchived, pageCard } from '../../pages/teams.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { mayMeet } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { comingShows, savedUpdate } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isPortfolioPhoto, publicPhotos } from '../album.ts';
import {
  listedMember,
  listedPage,
  listedPhoto,
  listedShow,
  memberTypes,
  sceneOfBand,
  sceneOfMember,
  sceneOfPhoto,
} from '../listed.ts';
import { repostsFor } from '../page-photos.ts';
import { livePosts, postFor, sourceOf } from '../posts.ts';

export interface Candidate {
  card: PostUpdate | RepostUpdate | PlainUpdate;
  contentType: ContentType;
  /** When it appeared; unknown for the oldest pages. */
  at: number | undefined;
  sceneId: string;
  /** Keys of the members and pages that it comes from, the author first. */
  sources: string[];
  /** Key of what its reactions belong to, if that is not the update itself. */
  about?: string;
  show?: ShowRecord;
}

export const stores = () => ({
  /** When a show or a page was first listed, by its key; `undefined` for those older than this record. */
  arrivals: new Map<string, number | undefined>(),
});

export const sourceFor = (town: Town, key: string): FeedSource | undefined => {
  const [kind = '', id = ''] = key.split(':');
  const account = kind === 'profile' && town.accounts.get(id);
  if (account) {
    const { display_name: name, href } = cardOf(town, account);
    return { key, kind, id, name, href };
  }
  const page = pageCard(town, key);
  return page && { key, kind, id, name: page.name, href: page.href };
};

/** When a show or page was first listed. One without a record is new, and recorded now. */
const arrival = (town: Town, key: string, now: number): number | undefined => {
  if (!town.arrivals.has(key)) town.arrivals.set(key, now);
  return town.arrivals.get(key);
};

const posts = (town: Town, viewer: Account): Candidate[] =>
  livePosts(town, viewer).map((post) => ({
    card: { ...postFor(town, viewer, post), type: 'post' },
    contentType: post.contentType,
    at: post.at,
    sceneId: post.sceneId,
    sources: [sourceOf(post)],
  }));

const photos = (town: Town, viewer: Account): Candidate[] => [
  ...publicPhotos(town, viewer).flatMap((photo): Candidate[] => {
    const media = town.media.get(photo.id);
    if (!media || !isPortfolioPhoto(town, viewer, media)) return [];
    const sources = [`profile:${media.account}`];
    return [
      { card: listedPhoto(photo), contentType: 'media', at: media.at, sceneId: sceneOfPhoto(town, photo), sources },
    ];
  }),
  ...repostsFor(town, viewer).map(
    (repost): Candidate => ({
      card: { ...repost, type: 'photo' },
      contentType: 'media',
      at: Date.parse(repost.created ?? '') || undefined,
      sceneId: sceneOfPhoto(town, repost.photo),
      sources: [`${repost.repostedBy.kind}:${repost.repostedBy.id}`],
      about: `photo:${repost.photo.id}`,
    }),
  ),
];

const shows = (town: Town, viewer: Account, now: number): Candidate[] =>
  comingShows(town).flatMap((show) => {
    const news = savedUpdate(town, show, viewer);
    const card = {
      ...listedShow(show),
      ...(news?.unreadUpdate && { savedUpdate: true, updateDetails: news.updateDetails }),
    };
    const facts = { contentType: 'shows' as const, sceneId: show.sceneId, show };
    const announced = arrival(town, `event:${show.id}`, now);
    const sources = [
      ...creditedPages(town, show),
      ...(show.venueId && !show.addressPrivate ? [`venue:${show.venueId}`] : []),
      ...show.artistIds.map((id) => `artist:${id}`),
    ];
    const reposts = [...town.showReposts.values()].flatMap(({ id, page, show: reposted, at }): Candidate[] => {
      const repostedBy = reposted === show.id && pageCard(town, page);
      if (!repostedBy) return [];
      const repost = { ...card, id, eventId: show.id, repostedBy };
      return [{ ...facts, card: repost, at, sources: [page], about: `event:${show.id}` }];
    });
    // A change brings a saved show back to the top.
    const at = news?.unreadUpdate ? Date.parse(show.edits.at(-1)?.at ?? '') : announced;
    return [{ ...facts, card, at, sources }, ...reposts];
  });

const pages = (town: Town, viewer: Account, now: number): Candidate[] => {
  const page = (card: PlainUpdate, sceneId: string): Candidate => {
    const key = `${card.type}:${card.id}`;
    return { card, contentType: 'community', at: arrival(town, key, now), sceneId, sources: [key] };
  };
  return [
    ...[...town.bands.values()].map(({ id, bio }) => page(listedPage(town, 'artist', id, bio), sceneOfBand(town, id))),
    ...[...town.venues.values()].map(({ id, bio, sceneId }) => page(listedPage(town, 'venue', id, bio), sceneId)),
    // Members are introduced once they are more than a fan, and public.
    ...[...town.accounts.values()].flatMap((account) => {
      const profile = town.profiles.get(account.id);
      const isKnown = profile?.privacy === 'public' && memberTypes(profile).some((type) => type !== 'fan');
      return isKnown && mayMeet(town, viewer, account)
        ? [page(listedMember(town, account, profile), sceneOfMember(profile))]
        : [];
    }),
  ].filter(({ card }) => !isArchived(town, `${card.type}:${card.id}`));
};

export const candidatesFor = (town: Town, viewer: Account, now: number): Candidate[] =>
  [posts, photos, shows, pages].flatMap((kind) => kind(town, viewer, now));

/** The sample scene did not come all at once: a show every few hours, a page every few days. */
export const seed = (town: Town): void => {
  const spread = (keys: string[], first: number, apart: number) => {
    for (const [index, key] of keys.entries())
      town.arrivals.set(key, index * apart < 9000 ? town.clock.now() - (first + index * apart) * hour : undefined);
  };
  const keys = (kind: string, ids: Iterable<string>) => [...ids].map((id) => `${kind}:${id}`);
  spread(
    keys(
      'event',
      comingShows(town).map(({ id }) => id),
    ),
    12,
    19,
  );
  spread(keys('artist', town.bands.keys()), 15, 130);
  spread(keys('venue', town.venues.keys()), 40, 1400);
  spread(keys('profile', town.accounts.keys()), 2000, 20);
  town.arrivals.set(`profile:${sampleId('cass.t')}`, town.clock.now() - 33 * hour);
};
