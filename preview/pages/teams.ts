/** Who belongs to which shared page, and as whom that lets them publish. */
import type { PageMembership } from '../../site/records/profile-records.ts';
import type { ActingIdentity } from '../../site/records/session-records.ts';
import { keyOf, ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface Membership {
  account: string;
  /** `artist:<id>` or `venue:<id>`. */
  page: string;
  role: string;
  positions: string[];
}

export const stores = () => ({ memberships: new Map<string, Membership>() });

export const join = (town: Town, membership: Membership): void =>
  void town.memberships.set(keyOf(membership.account, membership.page), membership);

/** What the pages of bands, venues and promoters have in common. */
interface SharedPage {
  name: string;
  links?: string[];
  addressPrivate?: boolean;
}

export const sharedPage = (town: Town, kind: string, id: string): SharedPage | undefined => {
  const pages: Record<string, ReadonlyMap<string, SharedPage>> = {
    artist: town.bands,
    venue: town.venues,
    promoter: town.organizers,
  };
  return pages[kind]?.get(id);
};

/** The shared pages of one kind that a member belongs to. */
export const pagesOf = (town: Town, account: string, kind: 'artist' | 'venue'): PageMembership[] =>
  ownedBy(town.memberships, account).flatMap(({ page, role, positions }) => {
    const [held = '', id = ''] = page.split(':');
    const name = held === kind && sharedPage(town, held, id)?.name;
    return name ? [{ id, name, role, positions }] : [];
  });

/** As whom a member may publish: themselves first, then their pages. */
export const identitiesOf = (town: Town, account: string): ActingIdentity[] => [
  { value: 'person', name: town.profiles.get(account)?.display_name ?? '', authority: 'Personal account' },
  ...(['artist', 'venue'] as const).flatMap((kind) =>
    pagesOf(town, account, kind).map(({ id, name, role }) => ({ value: `${kind}:${id}`, name, authority: role })),
  ),
];
