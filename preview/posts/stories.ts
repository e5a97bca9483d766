/** Published editorials. Their drafts are at the Content Desk. */
import { Hono } from 'hono';
import type { StoryFields } from '../../site/records/content-records.ts';
import type { EditorialStory, ListedStory, StoryFacts } from '../../site/records/story-records.ts';
import { type Env, member, refuse } from '../server/http.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { isListed, publicListing } from '../shows/listings.ts';
import { permits, type StoredMedia } from './media.ts';

export interface Story extends StoryFields {
  id: string;
  sceneId: string;
  /** When it was first published. */
  at: string;
  /** For a scene resource: fingerprint of its venues' and shows' facts when it was last published. */
  basis?: string;
}

export const stores = () => ({ stories: new Map<string, Story>() });

export const storyLabels: Record<string, string> = {
  pick: 'Curated pick',
  interview: 'Interview',
  scene_pack: 'Scene pack',
};

export const blankStoryFacts: StoryFacts = {
  kind: 'pick',
  curatorCredit: '',
  criteria: '',
  validThrough: '',
  heroId: '',
  heroAlt: '',
  eventIds: [],
  sceneEntries: [],
  links: [],
};

/** After its last day a story is no longer listed; its own address still opens it. */
export const isInDiscovery = (town: Town, { editorial: { validThrough } }: Story): boolean =>
  !validThrough || validThrough >= town.clock.day();

const newestFirst = (town: Town): Story[] =>
  [...town.stories.values()]
    .filter((story) => isInDiscovery(town, story))
    .sort((one, other) => other.at.localeCompare(one.at));

/** Scene resources have a list of their own. */
export const listedStories = (town: Town): ListedStory[] =>
  newestFirst(town).flatMap(({ id, title, body, credit, editorial }) =>
    editorial.resource ? [] : { id, title, body, credit },
  );

export const storiesAbout = (town: Town, show: string): Pick<Story, 'id' | 'title'>[] =>
  newestFirst(town).flatMap(({ id, title, editorial }) => (editorial.eventIds.includes(show) ? { id, title } : []));

/** A story's image shows for as long as its creator permits it. */
const heroOf = (town: Town, { editorial }: Story): StoredMedia | undefined => {
  const media = town.media.get(editorial.heroId);
  return permits(media, 'site_feature') ? media : undefined;
};

export const showsMedia: ShowsMedia = (town, viewer, id) =>
  viewer?.entry === 'accepted' && [...town.stories.values()].some((story) => heroOf(town, story)?.id === id);

export const routes = new Hono<Env>().get('/editorial/:id', (call) => {
  member(call);
  const { town } = call.var;
  const story = town.stories.get(call.req.param('id')) ?? refuse(404, 'This editorial is not published.');
  const { title, body, credit, editorial } = story;
  const hero = heroOf(town, story);
  return call.json({
    title,
    body,
    credit,
    label: storyLabels[editorial.kind] ?? 'Editorial',
    curator: editorial.curatorCredit,
    criteria: editorial.criteria,
    ...(editorial.validThrough && { validThrough: editorial.validThrough }),
    ...(hero && { hero: { src: hero.url, alt: editorial.heroAlt, credit: hero.credits.credit || hero.creatorName } }),
    links: editorial.links,
    events: editorial.eventIds.flatMap((id) => {
      const show = town.shows.get(id);
      if (!show || !isListed(show)) return [];
      const { title, date, venue } = publicListing(show);
      return [{ id, title, date, ...(venue && { venue }) }];
    }),
    ...(editorial.resource && { resource: true }),
    notice: 'A selection by its curator, not a list of everything that is on.',
  } satisfies EditorialStory);
});
