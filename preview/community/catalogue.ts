/** The whole scene in one answer, which the member page keeps while somebody is signed in. */

import { Hono } from 'hono';
import type { Bootstrap, Catalog, MemberCatalog, Photographers } from '../../site/records/catalog-records.ts';
import type { Band } from '../../site/records/page-records.ts';
import { followRecord } from '../account/follow-graph.ts';
import type { Account } from '../account/people.ts';
import { approvedTypes } from '../account/profile-view.ts';
import { offeredStickers } from '../book/sticker-catalogue.ts';
import { archivedMark } from '../pages/teams.ts';
import { ratingCounts } from '../pages/venues/experiences.ts';
import { galleriesFor, photosFor } from '../posts/album.ts';
import { listedStories } from '../posts/stories.ts';
import { pageImages } from '../posts/tagged-photos.ts';
import { genres, services } from '../sample/roster.ts';
import { type Env, member, ownedBy } from '../server/http.ts';
import { mayMeet, seesSection } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { catalogueShows } from '../shows/listings.ts';
import { reactionTotals } from './reactions.ts';

/** Photographers who let this member credit them by name. */
export const photographers = (town: Town, viewer: Account): MemberCatalog['photoCredits']['photographers'] =>
  [...town.accounts.values()].flatMap((account) => {
    const { id, username } = account;
    const page = town.profiles.get(id);
    // All four conditions must hold. The page is checked first because the next condition and the
    // name are read from it. The empty array makes `flatMap` leave the account out.
    return page &&
      approvedTypes(page).includes('photographer') &&
      mayMeet(town, viewer, account) &&
      seesSection(town, viewer, account, 'tags')
      ? [{ id, name: page.display_name, username }]
      : [];
  });

/** The member's own part of the catalogue. */
export const memberCatalog = (town: Town, account: Account): MemberCatalog => ({
  savedEventIds: ownedBy(town.saves, account.id).map(({ show }) => show),
  follows: followRecord(town, account.id),
  photoCredits: { photographers: photographers(town, account) },
});

const bandPages = (town: Town): Band[] => {
  // Counted once for all bands, since each call goes through every reaction in the town.
  const totals = reactionTotals(town);
  // Makes new objects, so the stored bands stay as they are. Where names clash, the later spreads
  // win over the band's own fields. A band without reactions has no key in the totals, hence the
  // 0.
  return [...town.bands.values()].map((band) => ({
    ...band,
    ...archivedMark(town, `artist:${band.id}`),
    ...pageImages(town, undefined, `artist:${band.id}`),
    reactionTotal: totals.get(`artist:${band.id}`) ?? 0,
  }));
};

/**
 * Sorts the given array in place and returns the same array, so pass a list whose order nobody
 * else relies on.
 */
const mostReactedFirst = (town: Town, photos: Catalog['photos']): Catalog['photos'] => {
  const totals = reactionTotals(town);
  // Photos with 2, 5 and no reactions come out as 5, 2, 0. The sort is stable, so photos with
  // equal totals keep the order they came in.
  return photos.sort((one, other) => (totals.get(`photo:${other.id}`) ?? 0) - (totals.get(`photo:${one.id}`) ?? 0));
};

/**
 * Shows, photos and galleries are worked out for this account. The other parts are read from the
 * town alone and are the same for every member.
 */
const catalogOf = (town: Town, account: Account): Catalog => ({
  events: catalogueShows(town, account),
  artists: bandPages(town),
  venues: [...town.venues.values()].map((venue) => ({
    ...venue,
    ...archivedMark(town, `venue:${venue.id}`),
    ratings: ratingCounts(town, venue.id),
    ...pageImages(town, undefined, `venue:${venue.id}`),
  })),
  photos: mostReactedFirst(town, photosFor(town, account)),
  achievements: offeredStickers(town),
  galleries: galleriesFor(town, account),
  editorial: listedStories(town),
  categories: { genres, services },
});

export const routes = new Hono<Env>()
  .get('/bootstrap', (call) => {
    const account = member(call);
    // Without `include=member` this is false, and spreading false adds nothing, so the answer has
    // no `member` key at all.
    const own = call.req.query('include') === 'member' && { member: memberCatalog(call.var.town, account) };
    return call.json({ ...catalogOf(call.var.town, account), ...own } satisfies Bootstrap);
  })
  .get('/photo-credits', (call) => {
    // The same list as `photoCredits` in the member's part, for a caller that needs it without the
    // whole catalogue.
    return call.json({ photographers: photographers(call.var.town, member(call)) } satisfies Photographers);
  });
