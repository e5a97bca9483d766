/** Everything that a member can find, with the words it is found by. */
import { path } from '../../../site/kit/answers.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { plainText } from '../../../site/kit/widgets/rich-text.ts';
import type { SearchResult } from '../../../site/records/search-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import type { Account } from '../../account/people.ts';
import { isHere } from '../../account/people.ts';
import { mayMeet, opensPage, seesSection } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { comingShows, lineupOf, listedShows, publicListing } from '../../shows/listings.ts';
import { withAliases } from '../../staff/records/genre-aliases.ts';
import { publicPhotos } from '../album.ts';
import { openingWords } from '../drafts.ts';
import {
  listedMember,
  listedPage,
  listedPhoto,
  listedShow,
  memberTypes,
  sceneOfBand,
  sceneOfMember,
  sceneOfPhoto,
  showDay,
} from '../listed.ts';
import { mediaUrl } from '../media.ts';
import { livePosts, postFor } from '../posts.ts';

/**
 * Pairs what is shown with what is searched: `hit` goes to the member, while the other fields
 * serve for matching, narrowing by scene and ordering.
 */
export interface Findable {
  hit: SearchResult;
  /** The confirmed scene. Without one, the entry is found from every scene. */
  sceneId: string;
  /** Other texts in which it is found besides its title, by their label. */
  words: Record<string, string | undefined>;
  /** When it was published. */
  at: number;
  /** The date of its next show. */
  next?: string;
}

/**
 * Finders take the viewer because some entries depend on who is looking. Those that show everybody
 * the same leave out the later parameters, and `withGhosts` matters to members alone.
 */
type Finder = (town: Town, viewer: Account, withGhosts: boolean) => Findable[];

/**
 * The key joins type and id, as in `artist:velvet-hinge`. An entry without a recorded arrival gets
 * 0, the earliest time there is.
 */
const arrived = (town: Town, { type, id }: SearchResult): number => town.arrivals.get(`${type}:${id}`) ?? 0;

/**
 * For entries whose time is kept in `arrivals`. Photos and posts carry a time of their own and are
 * put together without this.
 */
const findable = (town: Town, hit: SearchResult, sceneId: string, words: Findable['words']): Findable => ({
  hit,
  sceneId,
  words,
  at: arrived(town, hit),
});

/**
 * The viewer plays no part: every member finds the same shows.
 */
const shows: Finder = (town) =>
  listedShows(town).map((show) => {
    // Venue, times and flyer are taken from the public listing, not from the show itself, so
    // search tells no more about them than the listing does.
    const { age, doorsTime, showTime, flyer, venue } = publicListing(show);
    // Optional details are spread in only when present, so an empty one leaves no key behind.
    // Times are turned into display text here.
    const hit = {
      ...listedShow(show),
      tags: show.genres,
      ...(flyer && { imageAlt: flyer.alt }),
      ...(age && { age }),
      ...(doorsTime && { doorsTime: clockText(doorsTime) }),
      ...(showTime && { showTime: clockText(showTime) }),
    };
    const lineup = lineupOf(town, show).map(({ name }) => name);
    // A show is found by the bands on its bill and by its other names, though neither is part of
    // its title. A missing value stays undefined, which `words` allows.
    const words = { 'On the bill': lineup.join(', '), Venue: venue, 'Also known as': show.aliases?.join(', ') };
    // `next` is kept until the night is over, not just until the show begins. Past shows can still
    // be found but have no `next`.
    return {
      ...findable(town, hit, show.sceneId, words),
      ...(!isNightOver(show, town.clock.now()) && { next: show.date }),
    };
  });

const bands: Finder = (town) => {
  // Worked out once for all bands. Cancelled shows are dropped before the search, so a band's next
  // date skips them and goes to the following one.
  const coming = comingShows(town).filter(({ status }) => status !== 'cancelled');
  return [...town.bands.values()].map(({ id, hometown, genres }) => {
    // `find` stops at the first match, so this relies on the order in which comingShows lists
    // them.
    const next = coming.find(({ artistIds }) => artistIds.includes(id))?.date;
    const subtitle = next ? `${hometown} · plays ${showDay(next)}` : hometown;
    const hit = { ...listedPage(town, 'artist', id, subtitle), tags: genres };
    // The words run through withAliases while the tags keep the band's own genres, so what is
    // searched can be wider than what is shown.
    return {
      ...findable(town, hit, sceneOfBand(town, id), { Genre: withAliases(town, genres).join(', ') }),
      ...(next && { next }),
    };
  });
};

const venues: Finder = (town) =>
  [...town.venues.values()].map(({ id, sceneId, aliases, location }) => {
    // A missing part is dropped before joining, so no stray comma is left. The municipality
    // appears in this line only, while the neighborhood is among the searched words as well.
    const place = [location.neighborhood, location.municipality].filter(Boolean).join(', ');
    const words = { 'Also known as': aliases.join(', '), Neighborhood: location.neighborhood };
    return findable(town, listedPage(town, 'venue', id, place), sceneId, words);
  });

/**
 * Builds a finder for either kind. The map is chosen inside the inner function, when a search
 * brings its town. With no extra words, these pages are found by their title alone.
 */
const organizations =
  (type: 'promoter' | 'partner', subtitle: string): Finder =>
  (town) =>
    [...(type === 'promoter' ? town.organizers : town.partnerPages).values()].map(({ id, sceneId }) =>
      findable(town, { ...listedPage(town, type, id, subtitle), reactionDisabled: true }, sceneId, {}),
    );

/** A closed page is found only by its name and username, and shows no more than its card. */
const members =
  (type?: string): Finder =>
  (town, viewer, withGhosts) =>
    [...town.accounts.values()].flatMap((account) => {
      const page = town.profiles.get(account.id);
      const isGhost = page?.privacy === 'ghost';
      // Accounts without a page, or no longer here, drop out first. After that a ghost depends on
      // `withGhosts` alone, and everybody else on mayMeet.
      if (!page || !isHere(account) || (isGhost ? !withGhosts : !mayMeet(town, viewer, account))) return [];
      const isOpen = opensPage(town, viewer, account);
      // A closed page reports no types, so it drops out of the searches for photographers and
      // vendors on the next line. Otherwise turning up there would give away what the page keeps
      // closed.
      const profileTypes = isOpen ? memberTypes(page) : [];
      if (type && !profileTypes.includes(type)) return [];
      const { background, accent, font, frame, privacy, genres } = page;
      // The media section has a right of its own, so an open page may still come without its
      // banner.
      const banner = seesSection(town, viewer, account, 'media') && mediaUrl(town, page.banner);
      // The card and the first three fields are there for closed pages too. Looks, types, tags and
      // banner are added only when the page is open to this viewer. A ghost cannot be followed.
      const hit = {
        ...listedMember(town, account, page),
        privacy,
        profileAccessible: isOpen,
        canFollow: !isGhost,
        ...(isOpen && { profileTypes, background, accent, font, frame, tags: genres, ...(banner && { banner }) }),
      };
      // Left empty for a closed page, so that a search for a business or category does not lead to
      // it.
      const offers = isOpen ? [page.business, ...page.categories].filter(Boolean).join(', ') : '';
      return [findable(town, hit, sceneOfMember(page), { Username: `@${account.username}`, Offers: offers })];
    });

/**
 * Starts from the photos public to this viewer. The time comes from the stored file, with 0 if
 * there is none.
 */
const photos: Finder = (town, viewer) =>
  publicPhotos(town, viewer).map((photo) => ({
    hit: { ...listedPhoto(photo), subtitle: photo.label, tags: photo.genres ?? [] },
    sceneId: sceneOfPhoto(town, photo),
    words: { Credit: photo.label, Caption: photo.caption },
    at: town.media.get(photo.id)?.at ?? 0,
  }));

const posts: Finder = (town, viewer) =>
  livePosts(town, viewer).map((post) => {
    // Author, text, image and credits are read from the post as prepared for this viewer, so the
    // search matches what they may read. Scene and time come from the stored post.
    const { id, author, image, body, band, venue, credit, genres = [] } = postFor(town, viewer, post);
    // The title is cut from the opening words, up to a limit of 90, but the whole body is
    // searched, so a later word still finds the post. A post without text is called a photo post.
    // The image address gets `/preview` added for the small version.
    return {
      hit: {
        type: 'post',
        id,
        href: path`#/post/${id}`,
        title: openingWords(body, 90) || 'Photo post',
        subtitle: author.display_name,
        tags: genres,
        ...(image && { image: `${image}/preview`, imageAlt: 'Community post photo' }),
      },
      sceneId: post.sceneId,
      words: {
        Author: author.display_name,
        Credit: [band, venue, credit].filter(Boolean).join(' • '),
        'In the text': plainText(body),
      },
      at: post.at,
    };
  });

/** By the kind that a search asks for, in the order in which suggestions come. */
export const finders = new Map<string, Finder>([
  ['artist', bands],
  ['event', shows],
  ['venue', venues],
  ['people', members()],
  ['photographer', members('photographer')],
  ['vendor', members('vendor')],
  ['promoter', organizations('promoter', 'Promoter')],
  ['partner', organizations('partner', 'Partner organization')],
  ['photo', photos],
  ['post', posts],
]);
