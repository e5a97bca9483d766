/** What people and organizations have chosen to show in the directory, and who answers for them. */
import { workKinds } from '../../../site/pages/shared/directory-options.ts';
import type {
  DirectorySettings,
  ListingKind,
  WorkListing,
  WorkSample,
} from '../../../site/records/directory-records.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { isPortfolioPhoto } from '../../posts/album.ts';
import { asPhoto } from '../../posts/photo-view.ts';
import { isLive, readsPost, sourceOf } from '../../posts/posts.ts';
import { keyOf, ownedBy, refuse } from '../../server/http.ts';
import { isBlocked, pageRights, seesSection } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { identityOf, pageFrom } from '../access/pages.ts';
import { isArchived, teamOf } from '../teams.ts';

export interface Listing extends DirectorySettings {
  revision: number;
  /** Set for a person's own listing. */
  account?: string;
}

export const stores = () => ({
  /** By `person:<account>`, or by page. */
  workListings: new Map<string, Listing>(),
  /** Blocked pairs of a member and an organization. They cannot send each other work inquiries. */
  stoppedContacts: new Map<string, { account: string; page: string }>(),
});

export const noListing: Listing = {
  revision: 0,
  listed: false,
  adultConfirmed: false,
  workEnabled: false,
  sceneId: '',
  location: '',
  roles: [],
  capabilities: [],
  genres: [],
  summary: '',
  aliases: [],
  availability: 'unknown',
  contactPreference: 'closed',
  contactUserId: '',
  workLinks: [],
  samples: [],
};

export const listingOf = (town: Town, key: string): Listing => town.workListings.get(key) ?? noListing;

export const isAdult = (town: Town, account: string): boolean => listingOf(town, `person:${account}`).adultConfirmed;

/** The account behind a person's listing. */
export const personOf = (town: Town, key: string): Account | undefined =>
  key.startsWith('person:') ? town.accounts.get(key.slice('person:'.length)) : undefined;

/** The key of a person or an organization that can offer work; otherwise a refusal. */
export const listingFrom = (town: Town, { kind = '', id = '' }: { kind?: string; id?: string }): string => {
  if (!workKinds.some((known) => known === kind))
    refuse(404, 'Bands and venues are contacted through their own pages.');
  if (kind !== 'person') return pageFrom(town, { kind, id });
  return town.accounts.has(id) ? `person:${id}` : refuse(404, 'This listing is not available.');
};

export const whoIs = (town: Town, key: string): { kind: ListingKind; id: string; name: string; href: string } => {
  const person = personOf(town, key);
  if (person)
    return { kind: 'person', id: person.id, name: cardOf(town, person).display_name, href: cardOf(town, person).href };
  if (key.startsWith('person:')) return { kind: 'person', id: '', name: 'Former member', href: '' };
  const { kind, id, name, href } = identityOf(town, key);
  return { kind, id, name, href };
};

/** Those who read and answer a listing's inquiries. Of a team, only adults do. */
export const contactsOf = (town: Town, key: string): string[] => {
  if (key.startsWith('person:')) return [key.slice('person:'.length)];
  const { contactUserId } = listingOf(town, key);
  return teamOf(town, key).flatMap(({ account, actions }) => {
    const answers = account === contactUserId || actions.some((action) => /\.(manage|owner)$/.test(action));
    return answers && isAdult(town, account) && pageRights(town, town.accounts.get(account), key).member ? account : [];
  });
};

export const isStopped = (town: Town, account: string, key: string): boolean => {
  const person = personOf(town, key);
  return person ? isBlocked(town, account, person.id) : town.stoppedContacts.has(keyOf(account, key));
};

/** Whether a viewer may see the listing: a person needs a public profile, an organization must not be archived. */
export const isOpenTo = (town: Town, viewer: Account, key: string): boolean => {
  const person = personOf(town, key);
  if (!person) return !isArchived(town, key);
  return isHere(person) && town.profiles.get(person.id)?.privacy === 'public' && !isBlocked(town, viewer.id, person.id);
};

export const canInquire = (town: Town, viewer: Account, key: string): boolean => {
  const { workEnabled, contactPreference, availability } = listingOf(town, key);
  return (
    workEnabled &&
    contactPreference === 'in_app' &&
    availability !== 'unavailable' &&
    isOpenTo(town, viewer, key) &&
    !isStopped(town, viewer.id, key) &&
    contactsOf(town, key).length > 0
  );
};

/** The photos of a listing's portfolio and credited posts that are open to everybody, and so to this viewer. */
export const publicSamples = (town: Town, viewer: Account, key: string): WorkSample[] => {
  const person = personOf(town, key);
  const isShared = !person || (isOpenTo(town, viewer, key) && seesSection(town, undefined, person, 'activity'));
  const samples = new Map<string, WorkSample>();
  const add = (id: string, label: string, credit: string) =>
    samples.set(id, { id, image: `${town.media.get(id)?.url}/preview`, label, credit, roles: [] });
  for (const post of isShared ? town.posts.values() : []) {
    const media = town.media.get(post.mediaId);
    if (!media || media.hidden || !post.credit || sourceOf(post) !== key.replace('person:', 'profile:')) continue;
    if (post.audience === 'everyone' && isLive(town, post) && readsPost(town, viewer, post))
      add(media.id, media.alt, post.credit);
  }
  for (const { id } of ownedBy(town.portfolio, person?.id ?? '')) {
    const media = town.media.get(id);
    if (!media || !isPortfolioPhoto(town, undefined, media) || !isPortfolioPhoto(town, viewer, media)) continue;
    const { alt, label } = asPhoto(town, viewer, media);
    add(id, alt, label);
  }
  return [...samples.values()];
};

/** A chosen photo that is no longer public is no longer a sample. */
export const shownSamples = (town: Town, viewer: Account, key: string): WorkSample[] => {
  const { samples } = listingOf(town, key);
  const open = samples.length ? publicSamples(town, viewer, key) : [];
  return samples.flatMap(({ id, roles }) =>
    open.filter((sample) => sample.id === id).map((sample) => ({ ...sample, roles })),
  );
};

/** The listing as a viewer sees it. If it is not published for them, all choices are empty. */
export const workListing = (town: Town, viewer: Account, key: string): WorkListing => {
  const [kind, id] = key.split(':') as [ListingKind, string];
  const work = listingOf(town, key).workEnabled && (isOpenTo(town, viewer, key) || key === `person:${viewer.id}`);
  const { availability, summary, roles, capabilities, workLinks } = work ? listingOf(town, key) : noListing;
  const samples = work ? shownSamples(town, viewer, key) : [];
  return {
    id,
    kind,
    work,
    availability,
    workSummary: summary,
    roles,
    capabilities,
    samples,
    workLinks,
    // Nobody is offered a way to write to themselves.
    canInquire: canInquire(town, viewer, key) && !contactsOf(town, key).includes(viewer.id),
  };
};
