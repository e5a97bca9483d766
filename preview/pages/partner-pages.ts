/** Organizations that stand by the scene without putting shows on. */
import { homeScene } from '../sample/places.ts';
import { slug } from '../sample/roster.ts';
import type { Town } from '../server/town.ts';

export interface PartnerPage {
  id: string;
  name: string;
  sceneId: string;
  bio: string;
}

export const stores = () => ({ partnerPages: new Map<string, PartnerPage>() });

const samples = {
  'Valley Free Radio': 'Ninety watts of whatever somebody brought in.',
  'Earplug Aid': 'Free ear plugs at every door that asks.',
  'Late Bus Alliance': 'Campaigns for one more bus after the encore.',
};

/**
 * The slug of the name serves as both map key and `id`, so a page can be looked up by its own
 * `id`. Two names that reduce to one slug would leave a single page, that of the later entry.
 */
export const seed = (town: Town): void => {
  for (const [name, bio] of Object.entries(samples))
    town.partnerPages.set(slug(name), { id: slug(name), name, sceneId: homeScene, bio });
};
