/**
 * What Crew HQ knows of each of its pages: how it is called and coloured, where it stands in the navigation, and which
 * show it is about. These facts stand beside the page in the tables of rooms, and everything else is worked out from them.
 */
import type { PageTone } from '../../kit/page-tone.ts';
import { readAddress } from '../../kit/places.ts';
import type { LateRoom, RouteParts } from '../../kit/room.ts';

export type CrewArea =
  | 'calendar'
  | 'shows'
  | 'work'
  | 'cities'
  | 'crew'
  | 'offers'
  | 'vendors'
  | 'desk'
  | 'search'
  | 'create'
  | 'admin'
  | 'none';

export interface CrewPage {
  /** What the window is called. */
  title: string;
  /** The kind of work that colours it. */
  tone: PageTone;
  /** The part of Crew HQ that it stands in. A page whose path names a `:show` stands among the shows. */
  area: CrewArea;
  /** The tab that is lit: among those of its show, or else those of its area. */
  tab: string;
  /** The work tool that it belongs to. */
  tool: string;
  /**
   * The show that it is about: the one that its path has `named` (the default), or that the query or else the page has
   * `asked` for. `none`: whoever comes here may have no way into the show.
   */
  show: 'named' | 'asked' | 'none';
}

/** The facts by path. A longer path says only what differs from the shorter ones that lead to it. */
export type CrewPages = Readonly<Record<string, Partial<CrewPage>>>;

/** A row of the tables of Crew HQ: it opens at its `pages`, or stands by on those of other rooms (`alsoAt`). */
export interface CrewRoom extends Omit<LateRoom, 'paths'> {
  pages?: CrewPages;
  alsoAt?: string;
}

const known = new Map<string, Partial<CrewPage>>();

export const learnPages = (pages: CrewPages): void => {
  for (const [path, facts] of Object.entries(pages)) known.set(path, facts);
};

/** Makes the rows of the table of rooms, and takes note of their pages. */
export const roomsOfCrew = (rows: readonly CrewRoom[]): LateRoom[] =>
  rows.map(({ pages = {}, alsoAt, ...row }) => {
    learnPages(pages);
    const paths = alsoAt ?? Object.keys(pages).join(' ');
    return { ...row, ...(paths && { paths }) };
  });

/** The facts of the page at an address, and the id of the show that its path names. */
export const crewPage = (segments: readonly string[]): Partial<CrewPage> & { id?: string } => {
  const readings = [...known].flatMap(([path, facts]) => {
    const reading = readAddress(path, segments);
    return reading ? { ...reading, facts } : [];
  });
  readings.sort((one, other) => one.score - other.score);
  const page: Partial<CrewPage> = Object.assign({}, ...readings.map(({ facts }) => facts));
  const shows = readings.flatMap(({ places }) => (places as { show?: string }).show ?? []);
  const id = (page.show ?? 'named') === 'named' ? shows[0] : undefined;
  return id ? { ...page, id, area: 'shows' } : page;
};

/** The id of the show that a page is about, or nothing. */
export const showRouteId = ({ segments }: RouteParts, query?: URLSearchParams): string => {
  const { id = '', show } = crewPage(segments);
  return show === 'asked' ? (query?.get('show') ?? '') : id;
};

/** The key of the work tool that a page belongs to, or nothing. */
export const workDestinationOf = ({ segments }: RouteParts): string => crewPage(segments).tool ?? '';

/** The part of Crew HQ that a page stands in. */
export const workspaceLocation = ({ segments }: RouteParts): CrewArea => crewPage(segments).area ?? 'none';
