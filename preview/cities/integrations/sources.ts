/**
 * The outside sources, and the links from their records to saved shows. Nothing is sent anywhere: the answers of the
 * sources are in `outsideListings`.
 */
import type { ProviderKey, SourceField, SourceIssue } from '../../../site/records/integration-records.ts';
import { hour } from '../../server/clock.ts';
import { isDeleted } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import type { SourceValues } from '../../shows/source-fields.ts';
import { showsFromSheets } from '../sheets/imported-sheets.ts';

export const providerNames: Record<ProviderKey, string> = {
  ticket: 'Ticket Tailor',
  notion: 'Notion',
  instagram: 'Instagram',
  descriptions: 'Ticket descriptions',
};

export const providerKeys = Object.keys(providerNames) as ProviderKey[];

/** The sources of whole shows. Their runs only prepare a plan, so they may also run by themselves. */
export type ShowProvider = 'ticket' | 'notion';
export const bringsShows = (key: string): key is ShowProvider => key === 'ticket' || key === 'notion';
export const runEvery = 6 * hour;

export const sampleNotice = 'In this preview the source is played with sample data.';

/** The states that a source can be in. They are chosen at `/preview/`, as there are no real sources. */
export const conditions = {
  answering: 'Answers',
  down: 'Does not answer',
  unconfigured: 'Is not connected',
  importsOff: 'Show imports are off (Ticket Tailor)',
};

export interface Source {
  condition: keyof typeof conditions;
  /** Paused by an administrator, whatever the source would answer. */
  paused: boolean;
  /** The end of the current job. */
  runsUntil: number | null;
  retryAfter: number;
  lastAttempt: string | null;
  lastData: string | null;
  lastComplete: string | null;
  lastPartial: string | null;
  /** Runs that failed in a row; unknown before the first run. */
  failures: number | null;
  error: string;
  message: string;
  issues: SourceIssue[];
  /** The id of the latest plan. */
  plan: string;
  /** When the ticket seller was last asked for its orders. */
  ordersReadAt?: number;
}

export interface Listing {
  id: string;
  provider: ShowProvider;
  /** Only the fields that the source has. */
  values: SourceValues;
  /** Private, draft or hidden at the source. */
  restricted?: boolean;
}

export interface SourceLink {
  id: string;
  provider: ShowProvider;
  sourceId: string;
  show: string;
  /** Values of the source that a reviewer rejected; they are not proposed again. */
  declined: SourceValues;
  /** The values that the show last took from the source. Where the show differs, somebody has edited it here. */
  taken: SourceValues;
}

export interface StoredConflict {
  id: string;
  link: string;
  field: SourceField;
  incoming: string;
  at: string;
}

const newSource = (): Source => ({
  condition: 'answering',
  paused: false,
  runsUntil: null,
  retryAfter: 0,
  failures: null,
  lastAttempt: null,
  lastData: null,
  lastComplete: null,
  lastPartial: null,
  error: '',
  message: '',
  issues: [],
  plan: '',
});

export const stores = () => ({
  importSources: new Map(providerKeys.map((key) => [key, newSource()])),
  outsideListings: new Map<string, Listing>(),
  sourceLinks: new Map<string, SourceLink>(),
  sourceConflicts: new Map<string, StoredConflict>(),
  /** Show dates at the ticket seller that may be a saved show, by their id. */
  showProposals: new Map<string, { id: string; at: string; dueAt: string }>(),
});

export const sourceOf = (town: Town, key: ProviderKey): Source => town.importSources.get(key) as Source;

export const listingsOf = (town: Town, key: ShowProvider): Listing[] =>
  [...town.outsideListings.values()].filter(({ provider }) => provider === key);

export const linksTo = (town: Town, sourceId: string): SourceLink[] =>
  [...town.sourceLinks.values()].filter((link) => link.sourceId === sourceId);

export const linksOn = (town: Town, provider: ShowProvider, show: string): SourceLink[] =>
  [...town.sourceLinks.values()].filter((link) => link.provider === provider && link.show === show);

export const sellsThrough = (show: ShowRecord | undefined, { sourceId }: SourceLink): boolean =>
  Boolean(show?.url?.split(/[/?#]/).includes(sourceId));

/**
 * The link through which a source updates a show. A merged show may have several: the one that its tickets are sold
 * through comes first, then one that the source still lists. The others only prevent their records from being imported
 * again.
 */
export const linkOf = (town: Town, provider: ShowProvider, show: string): SourceLink | undefined => {
  const links = linksOn(town, provider, show);
  const listed = links.filter(({ sourceId }) => town.outsideListings.has(sourceId));
  return listed.find((link) => sellsThrough(town.shows.get(show), link)) ?? listed[0] ?? links[0];
};

export const addLink = (
  town: Town,
  { id: sourceId, provider }: Listing,
  show: string,
  { declined = {}, taken = {} }: Partial<Pick<SourceLink, 'declined' | 'taken'>> = {},
): void => {
  const id = crypto.randomUUID();
  town.sourceLinks.set(id, { id, provider, sourceId, show, declined, taken });
};

/** The show, unless it was deleted or merged into another. */
export const standingShow = (town: Town, id: string): ShowRecord | undefined => {
  const show = town.shows.get(id);
  return show && !show.mergedInto && !isDeleted(town, id) ? show : undefined;
};

/** The show that a date at the ticket seller belongs to. Undefined if several shows claim it. */
export const showOfOccurrence = (town: Town, sourceId: string): { show: ShowRecord; link: SourceLink } | undefined => {
  const [owner, rival] = new Set(linksTo(town, sourceId).flatMap(({ show }) => standingShow(town, show) ?? []));
  const link = owner && !rival ? linkOf(town, 'ticket', owner.id) : undefined;
  return owner && link?.sourceId === sourceId ? { show: owner, link } : undefined;
};

/** The number of shows that were imported or are linked to a source. */
export const importedShowCount = (town: Town): number => {
  const linked = new Set([...[...town.sourceLinks.values()].map(({ show }) => show), ...showsFromSheets(town)]);
  return [...town.shows.values()].filter(({ id, provider }) => provider || linked.has(id)).length;
};
