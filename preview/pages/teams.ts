/** The members of all shared pages, their rights there, and the identities under which they may publish. */

import type { PageAction, PageKind, TeamChange } from '../../site/records/page-team-records.ts';
import type { PageMembership } from '../../site/records/profile-records.ts';
import type { ActingIdentity } from '../../site/records/session-records.ts';
import type { Account } from '../account/people.ts';
import { mediaUrl } from '../posts/media.ts';
import { pageImages } from '../posts/tagged-photos.ts';
import { keyOf, ownedBy } from '../server/http.ts';
import { mayMeet, pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

export interface Membership {
  account: string;
  /** The page's kind and id, as in `artist:<id>`. */
  page: string;
  role: string;
  positions: string[];
  /** Their rights on the page. Membership alone gives none. */
  actions: PageAction[];
  /** Whether the member hides it on the page and on their profile. */
  hidden?: boolean;
}

/** Data about a page's team as a whole. */
interface TeamRecord {
  revision: number;
  archived: boolean;
  /** Newest first. */
  history: TeamChange[];
}

/** A vendor brand, a media organization or a service. */
export interface BrandPage {
  name: string;
  sceneId: string;
  bio: string;
  links: string[];
  revision: number;
  photoUrl?: string;
  /** What a vendor sells. */
  categories?: string[];
}

export const stores = () => ({
  memberships: new Map<string, Membership>(),
  /** Both by page, as in `artist:<id>`. */
  teamRecords: new Map<string, TeamRecord>(),
  brandPages: new Map<string, BrandPage>(),
});

export const teamRecordOf = (town: Town, page: string): TeamRecord =>
  town.teamRecords.get(page) ?? { revision: 1, archived: false, history: [] };

export const isArchived = (town: Town, page: string): boolean => teamRecordOf(town, page).archived;

/** An archived page stays in the catalogue, since shows and photos name it; lists leave it out by this mark. */
export const archivedMark = (town: Town, page: string) => isArchived(town, page) && { archived: true };

export const join = (
  town: Town,
  { actions = [], ...membership }: Omit<Membership, 'actions'> & Partial<Membership>,
): void => void town.memberships.set(keyOf(membership.account, membership.page), { ...membership, actions });

/** The team of a page. */
export const teamOf = (town: Town, page: string): Membership[] =>
  [...town.memberships.values()].filter((membership) => membership.page === page);

export const ownersOf = (town: Town, page: string): string[] =>
  teamOf(town, page).flatMap(({ account, actions }) => (actions.includes('organization.owner') ? account : []));

/** Team members whose membership is not hidden, as far as the viewer may see them. */
export const shownTeam = (town: Town, viewer: Account | undefined, page: string): Membership[] =>
  teamOf(town, page).filter(({ account, hidden }) => {
    const person = town.accounts.get(account);
    return !hidden && person && mayMeet(town, viewer, person);
  });

/** The fields that the pages of bands, venues and promoters share. */
interface SharedPage {
  name: string;
  links?: string[];
  addressPrivate?: boolean;
  photoUrl?: string;
  /** An organization's logo, as a media id. */
  photo?: string;
  sceneId?: string;
}

export const sharedPage = (town: Town, kind: string, id: string): SharedPage | undefined => {
  const pages: Record<string, ReadonlyMap<string, SharedPage>> = {
    artist: town.bands,
    venue: town.venues,
    promoter: town.organizers,
    partner: town.partnerPages,
  };
  return Object.hasOwn(pages, kind) ? pages[kind]?.get(id) : town.brandPages.get(`${kind}:${id}`);
};

const addresses: Partial<Record<string, string>> = { artist: 'band', venue: 'venue' };

/** A page as lists show it. `page` is its kind and id, as in `artist:<id>`. */
export const pageCard = (town: Town, page: string) => {
  const [kind = '', id = ''] = page.split(':');
  const {
    name,
    photo,
    photoUrl = mediaUrl(town, photo),
  } = { ...sharedPage(town, kind, id), ...pageImages(town, undefined, page) };
  const href = `#/${addresses[kind] ?? `organization/${kind}`}/${encodeURIComponent(id)}`;
  return name ? { kind: kind as PageKind, id, name, href, ...(photoUrl && { photoUrl }) } : undefined;
};

/** The shared pages of one kind that a member belongs to; `shown` leaves out those that they keep to themselves. */
export const pagesOf = (town: Town, account: string, kind: 'artist' | 'venue', shown = false): PageMembership[] =>
  ownedBy(town.memberships, account).flatMap(({ page, role, positions, hidden }) => {
    if (shown && hidden) return [];
    const [held = '', id = ''] = page.split(':');
    const name = held === kind && sharedPage(town, held, id)?.name;
    return name ? [{ id, name, role, positions }] : [];
  });

/** The identities under which a member may publish: themselves first, then their pages. */
export const identitiesOf = (town: Town, account: string): ActingIdentity[] => [
  { value: 'person', name: town.profiles.get(account)?.display_name ?? '', authority: 'Personal account' },
  ...ownedBy(town.memberships, account).flatMap(({ page, role }) => {
    const name = pageRights(town, town.accounts.get(account), page).publish && pageCard(town, page)?.name;
    return name ? [{ value: page, name, authority: role }] : [];
  }),
];
