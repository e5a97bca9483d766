/** Editorials: the scene's selected stories. */

/** What is known about a story beside its words. */
export interface StoryFacts {
  kind: string;
  curatorCredit: string;
  /** Why its shows were selected. */
  criteria: string;
  eventIds: string[];
  /** The last day on which discovery shows it; empty for no end. */
  validThrough: string;
  /** The pages of a scene pack, each `<kind>:<id>`. */
  sceneEntries: string[];
  /** A file of the media library. */
  heroId: string;
  heroAlt: string;
  links: { label: string; url: string }[];
}

/** A story in the catalogue. */
export interface ListedStory {
  id: string;
  title: string;
  body: string;
  credit: string;
}

/** `GET /editorial/<id>`. */
export interface EditorialStory extends Omit<ListedStory, 'id'>, Pick<StoryFacts, 'criteria' | 'links'> {
  label: string;
  curator: string;
  validThrough?: string;
  hero?: { src: string; alt: string; credit: string };
  events: { id: string; date: string; title: string; venue?: string }[];
  notice: string;
}
