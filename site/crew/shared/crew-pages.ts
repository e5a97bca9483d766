/**
 * Facts about each page of Crew HQ: title, tone, place in the navigation, and the show it is about. They are listed
 * with the page in the tables of rooms, and everything else is derived from them.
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
  /** The title of the browser window. */
  title: string;
  /** The kind of work, which colours the page. */
  tone: PageTone;
  /** The part of Crew HQ that the page belongs to. A page whose path has `:show` belongs to the shows. */
  area: CrewArea;
  /** The highlighted tab: one of its show, or else of its area. */
  tab: string;
  /** The work tool that the page belongs to. */
  tool: string;
  /**
   * Where the page's show comes from: its path (`named`, the default), or the query or the page's own data (`asked`).
   * `none`: readers of this page may have no access to the show.
   */
  show: 'named' | 'asked' | 'none';
}

/** The facts by path. A longer path contains only what differs from the shorter paths that it begins with. */
export type CrewPages = Readonly<Record<string, Partial<CrewPage>>>;

/** A row of the tables of Crew HQ. The room opens at its `pages`, or adds to those of other rooms (`alsoAt`). */
export interface CrewRoom extends Omit<LateRoom, 'paths'> {
  pages?: CrewPages;
  alsoAt?: string;
}

const known = new Map<string, Partial<CrewPage>>();

export const learnPages = (pages: CrewPages): void => {
  for (const [path, facts] of Object.entries(pages)) known.set(path, facts);
};

/** Creates the rows for the table of rooms, and registers their pages. */
export const roomsOfCrew = (rows: readonly CrewRoom[]): LateRoom[] =>
  rows.map(({ pages = {}, alsoAt, ...row }) => {
    learnPages(pages);
    const paths = alsoAt ?? Object.keys(pages).join(' ');
    return { ...row, ...(paths && { paths }) };
  });

/** The facts of the page at an address, and the id of the show in its path. */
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

/** The id of the show that a page is about, or an empty text. */
export const showRouteId = ({ segments }: RouteParts, query?: URLSearchParams): string => {
  const { id = '', show } = crewPage(segments);
  return show === 'asked' ? (query?.get('show') ?? '') : id;
};

/** The key of the work tool that a page belongs to, or an empty text. */
export const workDestinationOf = ({ segments }: RouteParts): string => crewPage(segments).tool ?? '';

/** The part of Crew HQ that a page belongs to. */
export const workspaceLocation = ({ segments }: RouteParts): CrewArea => crewPage(segments).area ?? 'none';
