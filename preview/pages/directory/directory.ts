/** The scene directory: the listings of one scene by tab, filtered, ordered and paged. */

import { Hono } from 'hono';
import {
  capabilitiesOf,
  directoryTabs,
  serviceRoles,
  workAvailability,
} from '../../../site/pages/shared/directory-options.ts';
import { keysOf, labelIn, pageKinds } from '../../../site/pages/shared/page-vocabulary.ts';
import type { DirectoryListing, DirectoryResults, WorkListingAnswer } from '../../../site/records/directory-records.ts';
import type { OrganizationKind, OrganizationRecord } from '../../../site/records/organization-records.ts';
import type { PageKind } from '../../../site/records/page-team-records.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { cityOf, sceneChoices } from '../../cities/scenes.ts';
import { sceneOfMember } from '../../posts/listed.ts';
import { homeScene } from '../../sample/places.ts';
import { type Env, member } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { comingShows } from '../../shows/listings.ts';
import { byName, matcher, paged } from '../access/listing.ts';
import { activePages, identityOf, sceneOfPage } from '../access/pages.ts';
import { representationOf } from '../organizations/organizations.ts';
import { ownersOf } from '../teams.ts';
import { canInquire, isOpenTo, listingFrom, listingOf, noListing, shownSamples, workListing } from './listings.ts';

/** A listing with the data for the search. Data that is slow to calculate is only added for the visible ones. */
interface Entry extends Omit<DirectoryListing, 'samples' | 'canInquire' | 'scene'> {
  /**
   * The kind and the id joined by a colon, as in `person:` and the account id. Together with the
   * scene id, the capabilities and the words, it is removed before a card is sent.
   */
  key: string;
  sceneId: string;
  capabilities: string[];
  /** Further words that it is found by. */
  words: string[];
}

/** The directory choices of a listing. If it is not published, only its location is used. */
const chosen = (town: Town, key: string, sceneId: string) => {
  // A listing that is not published is replaced by an empty one for the choices. Its summary and
  // aliases thus stay out of `words`, and a search cannot reveal them.
  const held = listingOf(town, key);
  const { roles, capabilities, genres, availability, contactPreference, aliases, summary } = held.workEnabled
    ? held
    : noListing;
  const words = [...aliases, summary, ...roles.map((role) => labelIn(serviceRoles, role)), ...capabilities];
  // Taken from the stored listing either way. A scene chosen there goes before the one that the
  // caller worked out.
  const place = { sceneId: held.sceneId || sceneId, location: held.location };
  return { key, work: held.workEnabled, roles, capabilities, genres, availability, contactPreference, words, ...place };
};

const pages = (town: Town, ...kinds: PageKind[]): Entry[] =>
  kinds.flatMap((kind) =>
    activePages(town, kind).map((key) => {
      // The page gives the name, link and picture, and the listing gives the choices. The label of
      // the kind stands in as verification until `organizations` replaces it.
      const { name, href, image } = identityOf(town, key);
      return {
        ...chosen(town, key, sceneOfPage(town, key)),
        kind,
        name,
        href,
        ...(image && { image }),
        verification: pageKinds[kind],
      };
    }),
  );

/**
 * Turns `artist:velvet-hinge` into `velvet-hinge`, the id under which the band itself is stored.
 */
const idOf = ({ key }: Entry): string => key.split(':')[1] as string;

const bands = (town: Town): Entry[] => {
  // Keeps the first date met for a band, which is its next show only as long as `comingShows`
  // gives the soonest first. Going through the shows once spares a search for each band.
  const next = new Map<string, string>();
  // A cancelled show is passed over, so a later one that still takes place becomes the next.
  for (const { artistIds, date, status } of comingShows(town))
    for (const id of status === 'cancelled' ? [] : artistIds) if (!next.has(id)) next.set(id, date);
  return pages(town, 'artist').map((entry) => {
    const { genres = [], hometown = '' } = town.bands.get(idOf(entry)) ?? {};
    const nextShow = next.get(idOf(entry));
    // The hometown is named only if it differs from the city of the scene: a band from Morvane in
    // the Morvane scene gets no location, one from elsewhere does.
    const location = hometown === cityOf(town, entry.sceneId) ? '' : hometown;
    // Genres and location come from the band's own page and replace those of the listing.
    return { ...entry, genres, location, ...(nextShow && { nextShow }) };
  });
};

const venues = (town: Town): Entry[] =>
  pages(town, 'venue').map((entry) => {
    // A venue is found by its own aliases. They replace the words of the listing and are not added
    // to them.
    const venue = town.venues.get(idOf(entry));
    return {
      ...entry,
      location: venue?.generalArea || (venue?.location.neighborhood ?? ''),
      words: venue?.aliases ?? [],
    };
  });

/** Organizations. Their own page fills in what the work listing leaves empty. */
const organizations = (town: Town, kind: OrganizationKind): Entry[] =>
  pages(town, kind).map((entry) => {
    // Promoters are stored apart from partners, and the kind decides where to look. The id comes
    // from an active page, so its record is taken to exist.
    const record = (kind === 'promoter' ? town.organizers : town.partnerPages).get(idOf(entry)) as OrganizationRecord;
    const isConfirmed = representationOf(town, { kind, page: entry.key, record }) === 'verified';
    return {
      ...entry,
      genres: [...new Set([...entry.genres, ...(record.genres ?? [])])],
      location: entry.location || (record.serviceArea ?? ''),
      verification: `Representation ${isConfirmed ? '' : 'not '}confirmed`,
    };
  });

/** People who chose to be listed. With `withHidden`, administrators also get the names of the others. */
const people = (town: Town, viewer: Account, withHidden = false): Entry[] =>
  [...town.accounts.values()].flatMap((account): Entry | [] => {
    const key = `person:${account.id}`;
    const page = town.profiles.get(account.id);
    // Both are needed: the person's choice to be listed, and a page that is open to this viewer.
    // The same person may therefore appear for one member and not for another.
    const isListed = listingOf(town, key).listed && isOpenTo(town, viewer, key);
    // Somebody without a profile is left out even for administrators.
    if (!page || !(isListed || (withHidden && isHere(account)))) return [];
    const { display_name: name, username, href, photoUrl: image } = cardOf(town, account);
    const who = { kind: 'person' as const, name, username, href };
    // A person who is not listed is entered without their key, so no choices from their settings
    // come along. The row has the name, the username, the link and the privacy, and `adminOnly`
    // marks it for the scene filter.
    return isListed
      ? { ...chosen(town, key, sceneOfMember(page)), ...who, ...(image && { image }) }
      : { ...chosen(town, '', ''), ...who, adminOnly: true, privacy: page.privacy };
  });

/**
 * All entries are called with the same three arguments, and each takes what it needs.
 */
const tabs: Record<keyof typeof directoryTabs, (town: Town, viewer: Account, withHidden: boolean) => Entry[]> = {
  artist: bands,
  venue: venues,
  promoter: (town) => organizations(town, 'promoter'),
  people,
  // Pages of vendors, media teams, services and partners stand here in any case, promoters and
  // people only with a published work listing. `people` is called without its last argument, so
  // hidden people do not come in this way.
  services: (town, viewer) => [
    ...pages(town, 'vendor', 'media_team', 'service'),
    ...organizations(town, 'partner'),
    ...[...organizations(town, 'promoter'), ...people(town, viewer)].filter(({ work }) => work),
  ],
};

/**
 * The order of the keys matters: `results` cuts off the first one for all tabs but the bands, and
 * uses the first that is left as the default.
 */
const orders = {
  // Dates are compared as text. "9" sorts after any year that begins with 1 or 2, so bands without
  // a show come last. Bands with the same date are ordered by name.
  soon: (one, other) => (one.nextShow ?? '9').localeCompare(other.nextShow ?? '9') || byName(one, other),
  name: byName,
  name_desc: (one, other) => byName(other, one),
} satisfies Record<string, (one: Entry, other: Entry) => number>;

/**
 * Called after the paging, so samples and rights are looked up for at most one page of entries.
 * `claimed` has a meaning for pages alone and is left out for people.
 */
const cardFor = (
  town: Town,
  viewer: Account,
  { key, sceneId, capabilities, words, ...card }: Entry,
): DirectoryListing => ({
  ...card,
  scene: cityOf(town, sceneId),
  samples: card.work ? shownSamples(town, viewer, key) : [],
  canInquire: canInquire(town, viewer, key),
  ...(card.kind !== 'person' && { claimed: ownersOf(town, key).length > 0 }),
});

const results = (town: Town, viewer: Account, asked: Record<string, string>): DirectoryResults => {
  // Gives the matching choice, or undefined for an absent or unknown value. A wrong query thus
  // falls back to a default and does not end in an error.
  const known = <Key extends string>(name: string, choices: readonly Key[]) =>
    choices.find((choice) => choice === asked[name]);
  const tab = known('tab', keysOf(directoryTabs)) ?? 'artist';
  const offersWork = tab === 'people' || tab === 'services';
  // These filters count under people and services alone. On another tab they become empty, so a
  // role left in the address cannot empty the list of venues.
  const ofWork = (name: string, choices: readonly string[]) => (offersWork && known(name, choices)) || '';
  const role = ofWork('role', keysOf(serviceRoles));
  // Depends on the chosen role. A capability that belongs to another role is then unknown below
  // and is dropped.
  const capabilities = capabilitiesOf(role ? [role] : undefined);
  // The search text is trimmed first and then cut to 120 characters. The genre is not checked
  // against a list, and one that nobody has simply finds nothing.
  const filters = {
    q: (asked.q ?? '').trim().slice(0, 120),
    role,
    capability: ofWork('capability', capabilities),
    availability: ofWork('availability', keysOf(workAvailability)),
    genre: tab === 'venue' ? '' : (asked.genre ?? ''),
  };
  const { q, capability, availability, genre } = filters;
  // Bands can be sorted by `soon`, `name` and `name_desc`, and begin with `soon`. The other tabs
  // have the last two and begin with `name`.
  const sorts = keysOf(orders).slice(tab === 'artist' ? 0 : 1);
  const sort = known('sort', sorts) ?? (sorts[0] as keyof typeof orders);
  // A scene that is absent or unknown becomes the home scene, so a result belongs to one scene in
  // any case.
  const sceneId =
    known(
      'sceneId',
      sceneChoices(town).map(({ id }) => id),
    ) ?? homeScene;
  // Decided by the account and the tab, and sent along so that the page knows whether to offer the
  // choice. The request alone cannot switch it on.
  const canIncludeGhost = tab === 'people' && isAdministrator(viewer);
  const includeGhost = canIncludeGhost && asked.includeGhost === '1';

  // Entries for administrators were made without a scene and would all be lost here, so they pass
  // in every scene.
  const inScene = tabs[tab](town, viewer, includeGhost).filter((entry) => entry.adminOnly || entry.sceneId === sceneId);
  const matches = matcher(q);
  // An empty filter lets everything through, and those that are set must all hold.
  const found = inScene.filter(
    (entry) =>
      (!role || entry.roles.includes(role)) &&
      (!capability || entry.capabilities.includes(capability)) &&
      (!availability || entry.availability === availability) &&
      (!genre || entry.genres.includes(genre)) &&
      matches(entry.name, entry.username, entry.location, entry.genres, entry.words),
  );
  // Sorting changes an array in place, which does no harm here because `filter` has just made this
  // one. It has to come before the paging, or each page of 24 would be sorted by itself.
  const { items, ...paging } = paged(found.sort(orders[sort]), asked.page, 24);
  // Collected before the other filters apply, so choosing one genre does not take the rest away.
  // The requested genre is added even if nobody in the scene has it, so that it can still be shown
  // as chosen.
  const genres = [...new Set([...inScene.flatMap((entry) => entry.genres), genre])].filter(Boolean).sort();
  return {
    ...filters,
    ...paging,
    tab,
    sort,
    sceneId,
    scenes: sceneChoices(town),
    capabilities,
    genres,
    activeFilters: filters,
    items: items.map((entry) => cardFor(town, viewer, entry)),
    canIncludeGhost,
    includeGhost,
  };
};

export const routes = new Hono<Env>()
  .get('/scene-directory', (call) => call.json(results(call.var.town, member(call), call.req.query())))
  .on('GET', ['/scene-directory/person/:id', '/scene-directory/organization/:kind/:id'], (call) => {
    const { town } = call.var;
    const listing = workListing(
      town,
      member(call),
      listingFrom(town, { kind: call.req.param('kind') ?? 'person', id: call.req.param('id') ?? '' }),
    );
    return call.json({ listing } satisfies WorkListingAnswer);
  });
