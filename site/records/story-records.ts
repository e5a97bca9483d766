/** Editorials: the scene's selected stories. */

/** The facts about a story, besides its text. */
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
  /** Present if the story is also a scene resource. */
  resource?: ResourceFacts | undefined;
}

export interface ResourceFacts {
  topic: string;
  /** The maintainer's name as the public sees it. */
  ownerCredit: string;
  reviewedAt: string;
  /** Empty for an archive record, which is not reviewed. */
  reviewBy: string;
  sources: { label: string; url: string }[];
  artistIds: string[];
  venueIds: string[];
}

/** A story in the catalogue. */
export interface ListedStory {
  id: string;
  title: string;
  body: string;
  credit: string;
}

/** `GET /editorial/<id>`. */
export interface EditorialStory extends Omit<ListedStory, 'id'>, Partial<Pick<StoryFacts, 'criteria' | 'links'>> {
  label: string;
  curator?: string;
  validThrough?: string;
  hero?: { src: string; alt: string; credit: string };
  events?: { id: string; date: string; title: string; venue?: string }[];
  notice: string;
  /** The story is read as a scene resource. */
  resource?: boolean;
}
