/** The state of the shows page, derived from its address and the catalogue. Everything on the page is drawn from it. */

import type { State } from '../../kit/room.ts';
import { dayInZone, now as presentInstant } from '../../kit/time/scene-clock.ts';
import type { Scene, ShowDiscoveryCatalog } from '../../records/show-answers.ts';
import type { Day, DiscoveryShow } from '../../records/show-records.ts';
import { hasEnded } from '../shared/event-admission.ts';
import { filterDiscoveryShows, showFacetOptions } from './show-discovery.ts';
import { readShowFilters, type ShowFacet, type ShowFilters } from './show-filters.ts';

export interface Discovery {
  /** The address that this state belongs to. */
  hash: string;
  filters: ShowFilters;
  catalog: ShowDiscoveryCatalog;
  state: Pick<State, 'session' | 'catalogue' | 'saved' | 'following'>;
  scenes: readonly Scene[];
  /** The member's own scene. */
  preferred: Scene | undefined;
  /** The chosen scene; `undefined` for all scenes. */
  scene: Scene | undefined;
  /** Every show of that scene, past and to come. */
  shows: readonly DiscoveryShow[];
  now: number;
  /** In the time zone of the chosen scene. */
  today: Day;
}

export const discover = (
  catalog: ShowDiscoveryCatalog,
  hash: string,
  state: Discovery['state'],
  now = presentInstant(),
): Discovery => {
  const filters = readShowFilters(hash);
  const scenes = catalog.scenes ?? (catalog.scene ? [catalog.scene] : []);
  const sceneCalled = (id: string | undefined) => scenes.find((scene) => scene.id === id);
  const { homeSceneId, sceneId } = state.session.navigation ?? {};
  const preferred = sceneCalled(homeSceneId) ?? sceneCalled(sceneId) ?? scenes[0] ?? catalog.scene;
  const scene = filters.scene === 'all' ? undefined : (sceneCalled(filters.scene) ?? preferred);
  const today = dayInZone(now, (scene ?? preferred)?.timeZone);
  return {
    hash,
    filters,
    catalog,
    state,
    scenes,
    preferred,
    scene,
    now,
    today,
    // Computed only when needed: it would slow down a search at every key.
    get shows() {
      return showsOf(catalog, scene);
    },
  };
};

export const showsOf = (catalog: ShowDiscoveryCatalog, scene: Scene | undefined): readonly DiscoveryShow[] =>
  scene ? catalog.events.filter(({ sceneId }) => sceneId === scene.id) : catalog.events;

/** The shows that match the filters, in display order. */
export const matchingShows = ({ catalog, filters, scene, state, now }: Discovery): DiscoveryShow[] =>
  filterDiscoveryShows(
    catalog.events,
    { ...filters, scene: scene?.id ?? 'all' },
    {
      now,
      saved: state.saved,
      prioritizeActive: !filters.archive,
      isLive: (show, time) => !hasEnded(show, time),
    },
  );

/** The name of a venue, promoter or borough whose key is in the address. */
export const facetName = (
  { events, venues, promoters }: ShowDiscoveryCatalog,
  facet: ShowFacet,
  key: string,
): string => {
  if (facet === 'neighborhood') return key;
  const listed = (facet === 'venue' ? venues : promoters).find(({ id }) => id === key);
  if (listed) return listed.name;
  const show = events.find((event) => showFacetOptions(event, facet).includes(key));
  return (facet === 'venue' ? show?.venue : show?.organizers.find(({ id }) => id === key)?.name) || key;
};
