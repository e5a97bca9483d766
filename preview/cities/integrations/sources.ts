/**
 * The outside sources, and how their records are tied to saved shows. Nothing leaves this machine: what a source
 * would answer stands in `outsideListings`.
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

/** What the hosting settings and the source itself would decide; `/preview/` changes it. */
export const conditions = {
  answering: 'Answers',
  down: 'Does not answer',
  unconfigured: 'Is not connected',
  importsOff: 'Show imports are off (Ticket Tailor)',
};

export interface Source {
  condition: keyof typeof conditions;
  /** Disconnected here, whatever the source would answer. */
  paused: boolean;
  /** When the job that is under way ends. */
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
  /** The latest plan. */
  plan: string;
  /** When the ticket seller was last asked for its orders. */
  ordersReadAt?: number;
}

export interface Listing {
  id: string;
  provider: ShowProvider;
  /** Only what the source speaks of. */
  values: SourceValues;
  /** Private, draft or hidden at the source. */
  restricted?: boolean;
}

export interface SourceLink {
  id: string;
  provider: ShowProvider;
  sourceId: string;
  show: string;
  /** Values of the source that a reviewer turned down; they are not asked about again. */
  declined: SourceValues;
  /** What the show last took from the source; where it says otherwise now, somebody changed it here. */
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
  /** Occurrences of the ticket seller that may be a saved show, by their id. */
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
 * The link that speaks for a show. After a merge it may have several: the one that its tickets are sold through speaks,
 * else one that the source still lists. The others only keep their records from coming back.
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

/** A show that was neither deleted nor merged away. */
export const standingShow = (town: Town, id: string): ShowRecord | undefined => {
  const show = town.shows.get(id);
  return show && !show.mergedInto && !isDeleted(town, id) ? show : undefined;
};

/** The show that an occurrence of the ticket seller speaks for, unless that is in dispute. */
export const showOfOccurrence = (town: Town, sourceId: string): { show: ShowRecord; link: SourceLink } | undefined => {
  const [owner, rival] = new Set(linksTo(town, sourceId).flatMap(({ show }) => standingShow(town, show) ?? []));
  const link = owner && !rival ? linkOf(town, 'ticket', owner.id) : undefined;
  return owner && link?.sourceId === sourceId ? { show: owner, link } : undefined;
};

/** Shows that came from outside, or follow a source. */
export const importedShowCount = (town: Town): number => {
  const linked = new Set([...[...town.sourceLinks.values()].map(({ show }) => show), ...showsFromSheets(town)]);
  return [...town.shows.values()].filter(({ id, provider }) => provider || linked.has(id)).length;
};
