/** Where shows are looked for: the public feed, and the members' shows page. */

import { Hono } from 'hono';
import type { ShowDiscoveryCatalog } from '../../site/records/show-answers.ts';
import type { ShowFeed } from '../../site/records/show-records.ts';
import { isInPublicScene } from '../cities/scenes.ts';
import { memberCatalog } from '../community/catalogue.ts';
import { boroughs, homeScene } from '../sample/places.ts';
import { genres } from '../sample/roster.ts';
import { type Env, member } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { discoveryListing, listedShows, pastShowsIn, publicListing } from './listings.ts';

/**
 * Listed shows outside the public scenes are dropped here, and publicListing shapes the rest. The
 * date is the town's current day, not the day of the last change.
 */
const feed = (town: Town): ShowFeed => ({
  updatedAt: town.clock.day(),
  source: 'K.X public show catalog',
  shows: listedShows(town).filter(isInPublicScene).map(publicListing),
});

/**
 * Open without a member account. With no-cache a stored copy must be checked with the server
 * before it is used again.
 */
export const publicFeed = new Hono<Env>().get('/shows.json', (call) => {
  call.header('Cache-Control', 'no-cache');
  return call.json(feed(call.var.town));
});

export const routes = new Hono<Env>().get('/show-discovery', (call) => {
  const account = member(call);
  const { town } = call.var;
  // Unlike the public feed, this does not filter by public scene. Venues and promoters are cut
  // down to the named fields. Every borough gets a count, even when it is 0. The member part is
  // built only for include=member, as it depends on the account.
  const answer: ShowDiscoveryCatalog = {
    events: listedShows(town).map((show) => discoveryListing(town, show, account)),
    scenes: [...town.scenes.values()],
    venues: [...town.venues.values()].map(({ id, name, aliases, sceneId }) => ({ id, name, aliases, sceneId })),
    promoters: [...town.organizers.values()].map(({ id, name, sceneId }) => ({ id, name, sceneId })),
    genres,
    boroughs: {
      sceneId: homeScene,
      names: boroughs.map(({ name }) => name),
      counts: Object.fromEntries(boroughs.map(({ name }) => [name, pastShowsIn(town, name).length])),
      source: 'https://maps.k-x.example/boroughs',
    },
    ...(call.req.query('include') === 'member' && { member: memberCatalog(town, account) }),
  };
  return call.json(answer);
});
