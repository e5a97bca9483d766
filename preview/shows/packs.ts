/** Curated selections of the scene: published stories that name pages to follow and shows to go to. */

import type { PageKind, ScenePack } from '../../site/records/show-answers.ts';
import { isInPublicScene } from '../cities/scenes.ts';
import { sharedPage } from '../pages/teams.ts';
import { isInDiscovery, type Story } from '../posts/stories.ts';
import type { Town } from '../server/town.ts';
import { isListed, publicListing, soonestFirst } from './listings.ts';

/**
 * Picks the curated packs out of a town's stories and builds what a reader sees of one: its head,
 * the pages to follow and its listed shows in order of date. Pages and shows that cannot be found
 * are left out silently, so a pack may come out shorter than it was written. Guests see less than
 * members, as entries and shows must then also pass the tests for being public.
 */
export const scenePacks = (town: Town): Story[] =>
  [...town.stories.values()].filter(({ editorial }) => editorial.kind === 'scene_pack');

export const packEntries = (town: Town, keys: string[]): ScenePack['entries'] =>
  keys.flatMap((key) => {
    // A key is a kind and an id joined by a colon, so neither may contain one.
    const [kind, id] = key.split(':') as [PageKind, string];
    const name = sharedPage(town, kind, id)?.name;
    return name ? { kind, id, name } : [];
  });

/** Every band's page is public. The venues and promoters of a city pilot are for members only. */
export const isPublicPage = (town: Town, kind: string, id: string): boolean =>
  kind === 'artist' || !town.cityPilots.has(sharedPage(town, kind, id)?.sceneId ?? '');

export const packHead = ({ title, editorial: { curatorCredit, validThrough } }: Story) => ({
  title,
  ...(curatorCredit && { curator: curatorCredit }),
  ...(validThrough && { validThrough }),
});

/**
 * Shows are filtered before publicListing, which drops the publication fields that isListed reads.
 */
export const packView = (town: Town, pack: Story, isMember: boolean): ScenePack => {
  const { criteria, sceneEntries, eventIds } = pack.editorial;
  return {
    ...packHead(pack),
    body: pack.body,
    ...(criteria && { criteria }),
    current: isInDiscovery(town, pack),
    entries: packEntries(town, sceneEntries).filter(({ kind, id }) => isMember || isPublicPage(town, kind, id)),
    events: eventIds
      .flatMap((id) => town.shows.get(id) ?? [])
      .filter((show) => isListed(show) && (isMember || isInPublicScene(show)))
      .sort(soonestFirst)
      .map(publicListing),
  };
};
