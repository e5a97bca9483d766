/** What people who are not members can read about the scene. */

import { Hono } from 'hono';
import { httpsAddress } from '../../site/kit/outside-link.ts';
import { arrivalFacts, factValue } from '../../site/pages/shared/venue-facts.ts';
import { listeningContext, musicTarget } from '../../site/posts/shared/music-context.ts';
import type {
  ArrivalFact,
  GuestSceneView,
  GuestShowView,
  PageKind,
  ScenePackList,
} from '../../site/records/show-answers.ts';
import { hasEnded } from '../../site/shows/shared/event-admission.ts';
import { readerOf } from '../cities/scene/readers.ts';
import { isInPublicScene } from '../cities/scenes.ts';
import { survivorOf } from '../pages/access/merged-teams.ts';
import { creditedPromoters } from '../pages/organizations/organizer-credits.ts';
import { sharedPage } from '../pages/teams.ts';
import { policiesOf } from '../pages/venues/show-facts.ts';
import { isInDiscovery } from '../posts/stories.ts';
import { lineupNames } from '../production/guide/lineup.ts';
import { type Call, type Env, refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { isOpen, lineupOf, listedShows, publicFacts, publicListing, soonestFirst } from './listings.ts';
import { isPublicPage, packHead, packView, scenePacks } from './packs.ts';
import type { ShowRecord } from './shows.ts';

/**
 * A show that anybody may read about. Drafts, private shows and those of a city pilot do not exist here. The id of a
 * merged show leads to the one that replaced it.
 */
export const openShow = (town: Town, id: string): ShowRecord => {
  const named = town.shows.get(id);
  // Follows a merge by one step. If the show was not merged, or its replacement is not in the
  // town, the named show is used.
  const show = town.shows.get(named?.mergedInto ?? '') ?? named;
  // The conditions are tested on the show that is left after the merge, so an old id works as long
  // as the replacement is open. Callers get the result of publicFacts, not the plain record.
  return show && isOpen(show) && isInPublicScene(show) ? publicFacts(show) : refuse(404, 'This show is not available.');
};

const addressOf = (town: Town, id = ''): ArrivalFact[] => {
  // A missing id and an unknown venue both end as an empty object, and so as no address at all.
  const { address, addressPrivate } = town.venues.get(id) ?? {};
  return address && !addressPrivate ? [{ label: 'Address', value: address, scope: 'other' }] : [];
};

const known = (policies: ReturnType<typeof policiesOf>): ArrivalFact[] =>
  policies
    .filter(({ effective }) => effective.state !== 'unknown')
    .map(({ label, effective, show }) => {
      const { state, detail, confirmed } = effective;
      // In the state provided, the detail stands alone. Otherwise the value comes first: 'Yes'
      // with the detail 'side door' becomes 'Yes · side door'. An empty detail is dropped along
      // with its separator.
      const value = [state !== 'provided' && factValue(effective), detail].filter(Boolean).join(' · ');
      return { label, value, ...(confirmed && { confirmed }), scope: show ? 'show' : 'venue' };
    });

/** The known facts about getting there and getting in. */
const arrivalOf = (town: Town, show: ShowRecord): ArrivalFact[] => [
  ...(show.addressPrivate ? [] : addressOf(town, show.venueId)),
  ...known(policiesOf(town, show).filter(({ key }) => arrivalFacts.includes(key))),
];

/** The whole lineup, including acts without a page. */
const actsOn = (town: Town, show: ShowRecord): GuestShowView['lineup'] => {
  // A teaser must not tell who plays, so it stops before any name is looked up.
  if (show.teaser) return [];
  const bands = lineupOf(town, show);
  // The names decide the order and who is included; the bands only add details. They are matched
  // by exact name, and an act without a match keeps its name alone.
  return lineupNames(town, show).map((name) => bands.find((band) => band.name === name) ?? { name });
};

/**
 * For a private address the venue id is emptied as well, because it would lead to the venue's
 * page. The contact is that of the first credited promoter.
 */
const guestShow = (town: Town, show: ShowRecord): GuestShowView => {
  const event = publicListing(show);
  return {
    event,
    lineup: actsOn(town, show),
    arrival: arrivalOf(town, show),
    venueId: show.addressPrivate ? '' : (show.venueId ?? ''),
    arrivalContact: creditedPromoters(town, show)[0]?.contactUrl ?? '',
  };
};

/**
 * Tells for each kind of page whether a show belongs on it. Its keys are also the kinds that
 * scenePage accepts.
 */
const plays: Record<PageKind, (show: ShowRecord, id: string, town: Town) => boolean> = {
  artist: (show, id) => show.artistIds.includes(id),
  // A show with a private address is kept off the venue's page, which would otherwise reveal the
  // place.
  venue: (show, id) => show.venueId === id && !show.addressPrivate,
  promoter: (show, id, town) => creditedPromoters(town, show).some((promoter) => promoter.id === id),
};

/**
 * Gives undefined whenever the page is closed to visitors, and the route turns that into one and
 * the same refusal.
 */
const scenePage = (town: Town, kind: string, id: string): GuestSceneView | undefined => {
  const page = sharedPage(town, kind, id);
  // Must come before the kind is used as a key of plays. Object.hasOwn also turns away names that
  // every object inherits, such as toString.
  if (!page || page.addressPrivate || !Object.hasOwn(plays, kind)) return undefined;
  const { name, links = [] } = page;
  const pageKind = kind as PageKind;
  // Shows that have ended are left out. This list also helps decide below whether the page opens.
  const shows = listedShows(town)
    .filter((show) => isInPublicScene(show) && plays[pageKind](show, id, town) && !hasEnded(show, town.clock.now()))
    .sort(soonestFirst);
  // The page of a pilot's promoter opens if a public show credits them.
  if (!isPublicPage(town, kind, id) && !shows.length) return undefined;
  // Only artists have a kit here. For other kinds it is undefined, and the music comes from the
  // page's links.
  const kit = kind === 'artist' ? town.bandKits.get(id) : undefined;
  const played = listeningContext(kit).links.map(({ url }) => url);
  // A band's own site usually offers its music, so its links count too. Of other pages, only links to music do.
  const offered = links.filter((url) => kind === 'artist' || musicTarget(url));
  // The set drops repeated addresses and keeps the first, so links from the kit come before those
  // of the page. The filter has to run before new URL, which throws on text that is not an
  // address.
  const music = [...new Set([...played, ...offered])].filter(httpsAddress).map((url) => {
    const label = musicTarget(url)?.label ?? new URL(url).hostname;
    // The song's name belongs to one address of the kit, so it is put before the label of that
    // link and no other.
    const song = url === kit?.musicUrl && kit.musicLabel;
    return { url, label: song ? `${song} · ${label}` : label };
  });
  return {
    name,
    kind: pageKind,
    shows: shows.map(publicListing),
    music,
  };
};

/**
 * Packs of a city pilot are shown to readers only; other packs are open to anybody. The list and
 * the single pack both start from here, so they follow the same rule.
 */
const packsFor = (call: Call) =>
  scenePacks(call.var.town).filter(({ sceneId }) => readerOf(call) || !call.var.town.cityPilots.has(sceneId));

export const routes = new Hono<Env>()
  .get('/entry/shows/:id', (call) => {
    const { town } = call.var;
    return call.json(guestShow(town, openShow(town, call.req.param('id'))));
  })
  .get('/entry/scene/:kind/:id', (call) => {
    const { town } = call.var;
    const { kind, id } = call.req.param();
    // The id of a merged page is exchanged for its survivor first, so old links still open.
    return call.json(
      scenePage(town, kind, survivorOf(town, kind, id)) ?? refuse(404, 'This page is not open to visitors.'),
    );
  })
  .get('/entry/scene-packs', (call) => {
    const { town } = call.var;
    // The list asks for isInDiscovery on top of packsFor. The route for a single pack does not, so
    // a pack missing from the list can still be opened by its id.
    const items = packsFor(call).flatMap((pack) =>
      isInDiscovery(town, pack) ? { id: pack.id, ...packHead(pack) } : [],
    );
    return call.json({ items } satisfies ScenePackList);
  })
  .get('/entry/scene-packs/:id', (call) => {
    const { town } = call.var;
    const pack =
      packsFor(call).find(({ id }) => id === call.req.param('id')) ?? refuse(404, 'This selection was withdrawn.');
    return call.json(packView(town, pack, Boolean(readerOf(call))));
  });
