/** Members' pages, and what each viewer gets to see of them. */

import { plainLook } from '../../site/account/shared/community-customization.ts';
import type { Audience, ProfileSharing } from '../../site/records/account-records.ts';
import type {
  ConnectedPerson,
  Profile,
  ProfileContent,
  ProfileReview,
  ProfileType,
} from '../../site/records/profile-records.ts';
import { hasEnded } from '../../site/shows/shared/event-admission.ts';
import { historyOf } from '../book/attendance.ts';
import { bookOf, shownBook } from '../book/stickers.ts';
import { pagesOf } from '../pages/teams.ts';
import { mediaUrl } from '../posts/media.ts';
import { keyOf, ownedBy } from '../server/http.ts';
import { isAdministrator, isAmong, isCrew, mayMeet, mayPost, opensPage, seesSection } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import { comingShows, isOpen, memberListing, publicListing } from '../shows/listings.ts';
import { photographyFacts } from '../specialist/photography/preferences.ts';
import { publicBorough } from './boroughs.ts';
import { followedBy, followersOf, follows } from './follow-graph.ts';
import { featuredMemory } from './journal.ts';
import { type Account, cardOf } from './people.ts';
import { portfolioOf } from './portfolio.ts';

/** The stored part of a page. Everything else on it is worked out from other records. */
export interface MemberPage extends Omit<ProfileContent, 'username' | 'public' | 'publicRoles'> {
  /**
   * Stays undefined until the member saves a choice of badges. `newPage` leaves it out on purpose,
   * because an empty list already has a meaning of its own.
   */
  publicRoles?: string[];
  /**
   * Types that `profileFor` shows to others next to the approved ones, without looking at
   * `reviews`.
   */
  legacyTypes: ProfileType[];
  /**
   * Holds the approval state of the entries in `types`. Saving a page adds a review for a new type
   * and drops the review of a type that was given up.
   */
  reviews: ProfileReview[];
  /** Badges that staff awarded. */
  roles: string[];
  sharing: ProfileSharing;
  /**
   * Keys to looks that are otherwise locked. An administrator gets `true` in place of this list.
   */
  cosmeticAccess: string[];
  approvalNoticeSeen: boolean;
  /** Counts changes of privacy, audiences and links. */
  settingsRevision: number;
  /**
   * Goes up with a save of the page and with each look that is taken off it. A save must quote the
   * current number, so a draft based on an older page is turned down.
   */
  editRevision: number;
}

/**
 * Keyed by account id. Being a function, it hands each caller an empty map of its own.
 */
export const stores = () => ({ profiles: new Map<string, MemberPage>() });

/**
 * Gives all sections the same audience. The return type makes the compiler ask for a value here
 * when a required section is added.
 */
export const everySection = (audience: Audience): ProfileSharing => ({
  plans: audience,
  attendance: audience,
  book: audience,
  follows: audience,
  media: audience,
  tags: audience,
  activity: audience,
});

/** A page as it is on its first day: private, and plain. */
export const newPage = (display_name: string): MemberPage => ({
  display_name,
  pronouns: '',
  bio: '',
  firstShowMemory: '',
  photo: '',
  banner: '',
  backgroundPhoto: '',
  bannerX: 50,
  bannerY: 50,
  backgroundX: 50,
  backgroundY: 50,
  backgroundCredit: '',
  backgroundCreditUrl: '',
  profileMotion: 'system',
  sections: { order: [], hidden: [] },
  songUrl: '',
  types: ['fan'],
  privacy: 'private',
  historyPublic: false,
  futurePublic: false,
  bookPublic: true,
  profileSceneId: '',
  contactPreference: 'links',
  links: [],
  connections: {},
  music_links: [],
  shop_links: [],
  booking_links: [],
  portfolio_links: [],
  genres: [],
  hometown: '',
  business: '',
  categories: [],
  favorite_genres: [],
  favorite_artist_ids: [],
  featured_artist_id: '',
  featured_artist_note: '',
  featured: [],
  ...plainLook,
  legacyTypes: [],
  reviews: [{ type: 'fan', status: 'approved' }],
  roles: [],
  sharing: everySection('followers'),
  cosmeticAccess: [],
  approvalNoticeSeen: true,
  settingsRevision: 1,
  editRevision: 1,
});

/** The profile types that other people see. */
export const approvedTypes = ({ types, reviews }: MemberPage): ProfileType[] =>
  types.filter((type) => reviews.some((review) => review.type === type && review.status === 'approved'));

/* ---- What comes from other records ---- */

const pictureOf = (town: Town, page: MemberPage, field: 'photo' | 'banner' | 'backgroundPhoto'): Partial<Profile> => {
  // Without an address the key is left out entirely, so spreading the result adds nothing. For
  // `photo` the key is `photoUrl`.
  const url = mediaUrl(town, page[field]);
  return url ? { [`${field}Url`]: url } : {};
};

/** Coming shows that the member's own pages play or host, and those that the staff linked them with. */
const associatedShows = (town: Town, account: string): NonNullable<Profile['associatedEvents']> => {
  // The `true` is the same as in `openFacts`, so these shows come from the very pages that viewers
  // find listed as the member's bands and venues.
  const bands = pagesOf(town, account, 'artist', true).map(({ id }) => id);
  const venues = pagesOf(town, account, 'venue', true).map(({ id }) => id);
  return comingShows(town)
    .filter(
      (show) =>
        show.artistIds.some((id) => bands.includes(id)) ||
        venues.includes(show.venueId ?? '') ||
        town.showAssociations.has(keyOf(account, show.id)),
    )
    .map((show) => memberListing(town, show));
};

/**
 * Coming shows that the member plans to attend, as far as the viewer may know. An administrator's view adds private
 * saves.
 */
const plansOf = (
  town: Town,
  account: string,
  viewer: Account | undefined,
  asAdministrator = false,
): NonNullable<Profile['plans']> => {
  // Each plan has an audience of its own. It is checked here in addition to the audience of the
  // whole section, which `profileFor` checks before it calls this.
  const going = ownedBy(town.plans, account)
    .filter((plan) => plan.going && (asAdministrator || isAmong(town, viewer, account, plan.audience)))
    .map(({ show }) => ({ show, planKind: 'going' }));
  // A show that is both planned and saved is listed once, as going. With a plan for A and saves of
  // A and B, an administrator gets A as `going` and B as `private_save`.
  const saved = ownedBy(town.saves, account)
    .filter((save) => asAdministrator && !going.some(({ show }) => show === save.show))
    .map(({ show }) => ({ show, planKind: 'private_save' }));
  return [...going, ...saved].flatMap(({ show, planKind }) => {
    // Plans and saves hold the id of a show, and the show may be gone by now. Returning an empty
    // list from `flatMap` drops it, along with shows that are closed, over or cancelled.
    const held = town.shows.get(show);
    if (!held || !isOpen(held) || hasEnded(held, town.clock.now()) || held.status === 'cancelled') return [];
    // Title, date and description come from the public listing and not from the stored show, so
    // this list tells no more about a show than that listing does.
    const { id, title, date, description = '' } = publicListing(held);
    return [{ id, title, date, description, planKind }];
  });
};

/**
 * Turns ids into cards and keeps their order. Ids without an account and people whom the viewer
 * may not meet drop out, so the list can be shorter than the number of follows.
 */
const people = (town: Town, viewer: Account | undefined, ids: string[]): ConnectedPerson[] =>
  ids.flatMap((id) => {
    const account = town.accounts.get(id);
    // Ghosts are left out for all viewers, administrators included. An account without a stored
    // page does not count as a ghost.
    const isGhost = town.profiles.get(id)?.privacy === 'ghost';
    return account && !isGhost && mayMeet(town, viewer, account) ? [cardOf(town, account)] : [];
  });

/* ---- What a viewer is given ---- */

/** Leaves out empty fields, but not an empty list of public badges: that means that none is shown. */
const written = ({ publicRoles, ...page }: Partial<MemberPage>) => ({
  ...withoutEmpty(page),
  ...(publicRoles && { publicRoles }),
});

/** The part that everybody who can open the page sees. */
const openFacts = (town: Town, account: Account, page: MemberPage): Profile => {
  const { id, username } = account;
  const scene = town.scenes.get(page.profileSceneId);
  const associatedEvents = associatedShows(town, id);
  // Takes the bookkeeping out of what others receive. A field that is added to `MemberPage` lands
  // in `shown`, and so in front of other viewers, unless it is named here or removed in
  // `profileFor`.
  const {
    legacyTypes,
    reviews,
    sharing,
    cosmeticAccess,
    approvalNoticeSeen,
    editRevision,
    settingsRevision,
    ...shown
  } = page;
  // Named fields come after the spread so that they win over it, and so that `display_name` is
  // there even if `written` dropped it. The banner's address is missing on purpose: it depends on
  // the media section, so the callers add it.
  return {
    ...written(shown),
    id,
    username,
    display_name: page.display_name,
    ...pictureOf(town, page, 'photo'),
    ...pictureOf(town, page, 'backgroundPhoto'),
    public: page.privacy === 'public',
    scene: scene ? { id: scene.id, name: scene.name } : null,
    publicBorough: publicBorough(town, id),
    bands: pagesOf(town, id, 'artist', true),
    venues: pagesOf(town, id, 'venue', true),
    ...(associatedEvents.length && { associatedEvents }),
  };
};

const attendanceFacts = (town: Town, account: string): Partial<Profile> => {
  // Read once, so that the list and its total cannot differ.
  const history = historyOf(town, account);
  const featured = featuredMemory(town, account);
  return { history, attendanceTotal: history.length, ...(featured && { featuredShowMemory: featured }) };
};

/** The member's own page, with everything on it. */
export const ownProfile = (town: Town, account: Account): Profile => {
  // The fallback page is not stored, so reading a profile leaves no record behind. Code that wants
  // to change the page has to store it first.
  const page = town.profiles.get(account.id) ?? newPage(account.username);
  // The order of the spreads matters. `written(page)` brings in the bookkeeping that `openFacts`
  // leaves out, such as the `editRevision` that the next save must quote. The later `bands` and
  // `venues` replace the shorter calls in `openFacts`. One pending review is enough to make
  // `publicVisible` false: a public page of an accepted member with `fan` approved and
  // `photographer` pending is not yet visible to the public.
  return {
    ...written(page),
    ...openFacts(town, account, page),
    ...pictureOf(town, page, 'banner'),
    ...attendanceFacts(town, account.id),
    types: page.types,
    bands: pagesOf(town, account.id, 'artist'),
    venues: pagesOf(town, account.id, 'venue'),
    publicVisible:
      page.privacy === 'public' &&
      account.entry === 'accepted' &&
      !page.reviews.some(({ status }) => status === 'pending'),
    approvedTypes: approvedTypes(page),
    plans: plansOf(town, account.id, account),
    book: bookOf(town, account.id),
    portfolio: portfolioOf(town, account.id),
    ...photographyFacts(town, account, account.id),
    cosmeticAccess: isAdministrator(account) || page.cosmeticAccess,
    canPost: mayPost(account),
  };
};

/** A page as somebody else sees it. With `asAdministrator` it has every section, and marks the hidden ones. */
export const profileFor = (
  town: Town,
  viewer: Account | undefined,
  account: Account,
  asAdministrator = false,
): Profile => {
  const page = town.profiles.get(account.id) ?? newPage(account.username);
  const { id, username } = account;
  const { display_name, privacy } = page;
  const opened = opensPage(town, viewer, account);
  // A closed page still gives its name, privacy and photo, and `locked` tells the reader why there
  // is nothing else.
  if (!opened && !asAdministrator)
    return { id, username, display_name, privacy, ...pictureOf(town, page, 'photo'), locked: true };

  // What this viewer may see by their own standing. It is kept apart from `shown` because the
  // hints for administrators need it: if the plans are closed to them, `shown` is true and lists
  // the plans, while `sees` is false and marks them as hidden.
  const sees = (section: keyof ProfileSharing) => opened && seesSection(town, viewer, account, section);
  const shown = (section: keyof ProfileSharing) => asAdministrator || sees(section);
  const attended = shown('attendance');
  const plans = shown('plans') ? plansOf(town, id, viewer, asAdministrator) : [];
  // The book depends on the attendance section too, so that answer is passed along.
  const book = shownBook(town, id, attended);
  // Featured stickers are checked against the book as this viewer gets it. Otherwise the featured
  // ones could reveal a sticker that the book leaves out.
  const isShown = (sticker: string) => book.some((earned) => earned.id === sticker);
  const types = asAdministrator ? page.types : approvedTypes(page);
  // Decided before `legacyTypes` are added, so an old photographer type alone opens neither the
  // portfolio nor the links for booking.
  const isPhotographer = types.includes('photographer');
  // A picture could be opened by its id. The viewer only gets the addresses of the pictures that they may see.
  const {
    photo,
    banner,
    backgroundPhoto,
    firstShowMemory,
    featured,
    bookPublic,
    historyPublic,
    futurePublic,
    ...open
  } = openFacts(town, account, page);
  // Later spreads replace what `open` brought, such as the links of somebody who is not shown as a
  // photographer. The `Set` lists a type once when it is both approved and a legacy type. Follows
  // can point to other things than people, so the pattern keeps those that begin with `profile:`
  // and cuts that off: `profile:7` becomes `7`, and `artist:7` is dropped.
  return {
    ...open,
    types: [...new Set([...types, ...page.legacyTypes])],
    ...(isPhotographer ? photographyFacts(town, viewer, id) : { portfolio_links: [], booking_links: [] }),
    ...(attended
      ? { firstShowMemory: firstShowMemory ?? '', ...attendanceFacts(town, id) }
      : { attendanceHidden: true }),
    ...(plans.length && { plans }),
    ...(shown('book') ? { book, featured: featured?.filter(isShown) ?? [], bookPublic: true } : { bookPublic: false }),
    ...(shown('follows') && {
      connectionLists: {
        followers: people(town, viewer, followersOf(town, `profile:${id}`)),
        following: people(
          town,
          viewer,
          followedBy(town, id).flatMap((target) => target.match(/^profile:(.+)/)?.[1] ?? []),
        ),
      },
    }),
    ...(shown('media') && {
      ...pictureOf(town, page, 'banner'),
      portfolio: isPhotographer ? portfolioOf(town, id) : [],
    }),
    ...(asAdministrator && {
      adminPresentationView: true,
      adminPrivateView: privacy === 'private',
      adminVisibilityHints: { plans: !sees('plans'), history: !sees('attendance'), book: !sees('book') },
    }),
  };
};

/** Everybody who may know of a member sees their photo. Banner and artwork need access to the page. */
export const showsMedia: ShowsMedia = (town, viewer, media) => {
  // The owner is found through the media record, so an unknown id ends in a refusal below.
  const owner = town.accounts.get(town.media.get(media)?.account ?? '');
  const page = owner && town.profiles.get(owner.id);
  if (!owner || !page || !viewer) return false;
  // Compares with the picture that is set now. Once a photo is replaced, its old id no longer
  // passes here.
  if (page.photo === media && (mayMeet(town, viewer, owner) || isCrew(town, viewer))) return true;
  // A member who follows the viewer shows them their photo, even where the viewer could not
  // otherwise meet them.
  if (page.photo === media && follows(town, owner.id, `profile:${viewer.id}`)) return true;
  return (
    opensPage(town, viewer, owner) &&
    (page.backgroundPhoto === media || (page.banner === media && seesSection(town, viewer, owner, 'media')))
  );
};
