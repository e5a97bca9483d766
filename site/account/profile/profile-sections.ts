/** The sections of a personal page. A section without any content returns nothing. */

import { stickerArtMarkup } from '../../book/shared/sticker-art.ts';
import { path } from '../../kit/answers.ts';
import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { chips, date, reaction } from '../../kit/small-markup.ts';
import { savedDescription } from '../../kit/widgets/community-display.ts';
import { sectionPrivacyHint } from '../../kit/widgets/community-identity.ts';
import { photoAddress } from '../../kit/widgets/photo-address.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import type { PageMembership, PortfolioPhoto, Profile } from '../../records/profile-records.ts';
import { profileTrack, type SectionKey } from '../shared/profile-presentation.ts';
import { FEATURED_LIMIT } from '../shared/profile-vocabulary.ts';

export interface SectionOptions {
  /** Nothing on the page can be pressed. */
  preview: boolean;
  /**
   * Whether the reader is the member. The owner gets links to their own settings and sticker book,
   * and sees the plans here only in a preview.
   */
  owner: boolean;
  /** Added to the end of the creative section. */
  posts: Markup;
  /** What the reader can do with a photo of the portfolio. */
  photoActions(photo: PortfolioPhoto): Markup;
  /** The bands that favourites can refer to. */
  artists: readonly { id: string; name: string }[];
}

/**
 * The shared shape lets `drawSection` hold the sections by key, and lets the caller treat them
 * alike. A section that needs no options simply leaves out the second parameter.
 */
type Section = (profile: Profile, options: SectionOptions) => Markup;

/**
 * Gives `false` if the page can be pressed. The templates here use `false` throughout for a part
 * that is left out.
 */
const disabledIn = (preview: boolean) => preview && html`disabled`;
/**
 * Drops missing and empty parts first, so that no separator is left over: 'Marrow', undefined and
 * 'Sol' with ' • ' between them become 'Marrow • Sol'.
 */
const joined = (parts: (string | undefined)[], between: string) => parts.filter(Boolean).join(between);

/* ---- About ---- */

const secureUrl = (address: string): URL | undefined => {
  // `URL.parse` gives null for an unreadable address where the constructor would throw. Such an
  // address and one without https therefore both end as undefined.
  const url = URL.parse(address);
  return url?.protocol === 'https:' ? url : undefined;
};

/** Links that are not in the list of named links. */
export const extraLinks = (profile: Profile): { label: string; url: string }[] =>
  [profile.music_links, profile.shop_links, profile.booking_links, profile.portfolio_links]
    .flatMap((addresses) => addresses ?? [])
    .flatMap((address) => {
      // An address that fails the check is left out without a message. The label is just the host,
      // while `url` keeps the address as the member entered it.
      const url = secureUrl(address);
      return url ? [{ label: url.host, url: address }] : [];
    });

const about: Section = (profile) => {
  // Named links come first. `extraLinks` has already checked its own addresses but the named ones
  // come straight from the profile, so the filter goes over the joined list. If no link passes,
  // the list counts as empty for the test below.
  const links = [...(profile.links ?? []), ...extraLinks(profile)].filter(({ url }) => httpsAddress(url));
  // Categories alone don't bring up the section, because they are drawn only beneath a business
  // text.
  if (!profile.bio && !profile.business && !links.length) return nothing;
  return html`<div class="profile-block profile-about"><h2>about</h2>
    ${profile.bio && html`<p class="formatted-copy">${richText(profile.bio)}</p>`}
    ${profile.business && html`<p class="formatted-copy">${richText(profile.business)}</p>${chips(profile.categories ?? [])}`}
    ${
      links.length > 0 &&
      html`<nav class="profile-links" aria-label="Profile links">${links.map(({ label, url }) =>
        outsideLink(url, label || secureUrl(url)?.host || url),
      )}</nav>`
    }</div>`;
};

/* ---- In rotation ---- */

const favoriteArtists = (profile: Profile, { artists }: SectionOptions): Markup => {
  // The ids win as soon as the field exists, even as an empty list; names are looked at only if it
  // is null or undefined. A name has to match exactly, and one that no band has is dropped, since
  // `flatMap` flattens the empty list away.
  const ids =
    profile.favorite_artist_ids ??
    (profile.favorite_artists ?? []).flatMap((name) => artists.find((artist) => artist.name === name)?.id ?? []);
  // Ids of bands that are not in `artists` are dropped, so the links below can rely on having a
  // name. The member's own order is kept.
  const known = ids.flatMap((id) => artists.find((artist) => artist.id === id) ?? []);
  // Looked up among the favourites and not among all bands: a featured id that is not a known
  // favourite pins nothing.
  const pinned = known.find(({ id }) => id === profile.featured_artist_id);
  // Comparing the objects themselves works because `pinned` was taken from `known`. With A, B and
  // C known and B pinned, the line reads A • C; with nothing pinned, all three stay.
  const others = known.filter((artist) => artist !== pinned);
  return html`${
    pinned &&
    html`<a class="profile-pinned-artist" href="${path`#/band/${pinned.id}`}"><small>on repeat / pinned artist</small><strong>${pinned.name}</strong>${profile.featured_artist_note && html`<span>${profile.featured_artist_note}</span>`}</a>`
  }
    ${
      others.length > 0 &&
      html`<p class="profile-favorites">${others.map(
        ({ id, name }, index) =>
          html`<span>${index > 0 && html`<i aria-hidden="true"> • </i>`}<a href="${path`#/band/${id}`}">${name}</a></span>`,
      )}</p>`
    }`;
};

/**
 * Draws a button and a link, not the player. The button carries the result of `profileTrack` and
 * not the address as saved, and the click listener in the profile room hands that button to
 * `loadProfileSong`. An address that `profileTrack` gives nothing for leaves the song out.
 */
const song = (address: string | undefined, preview: boolean): Markup => {
  const track = profileTrack(address);
  return track
    ? html`<div class="profile-song">
      <h3>Profile track · Spotify</h3>
      <button type="button" class="pill" data-profile-song="${track}" ${disabledIn(preview)}>Load Spotify player</button><small>Spotify loads only when u choose. Playback stays under your control.</small>${outsideLink(track, 'Listen on Spotify')}
    </div>`
    : nothing;
};

const rotation: Section = (profile, options) => {
  const genres = profile.favorite_genres ?? [];
  // The parts are joined before the heading is added, because each decides for itself whether it
  // has something to show. `isEmpty` then judges the result as a whole.
  const content = html`${genres.length > 0 && chips(genres)}${favoriteArtists(profile, options)}${song(profile.songUrl, options.preview)}`;
  return isEmpty(content)
    ? nothing
    : html`<div class="profile-block profile-rotation"><h2>in rotation</h2>${content}</div>`;
};

/* ---- Shows ---- */

const plans: Section = (profile, { owner, preview }) => {
  const hint = sectionPrivacyHint(profile, 'plans');
  // Copied first, since `sort` works in place and would reorder the profile's own list. The
  // earliest date comes first, and shows on the same date go by title.
  const going = [...(profile.plans ?? [])].sort(
    (one, other) => one.date.localeCompare(other.date) || one.title.localeCompare(other.title),
  );
  // Owners get this section only in a preview. For other readers a privacy hint is enough to keep
  // it, even without plans; the list is then empty.
  if ((owner && !preview) || (!going.length && isEmpty(hint))) return nothing;
  return html`<div class="profile-block" data-profile-saves>
    <h2>Going plans ${hint}</h2>
    <p class="profile-note">Explicit Going choices. Neither tickets nor verified attendance.</p>
    <ul class="profile-shows">
      ${going.map(
        (show) =>
          html`<li>
            <a href="${path`#/event/${show.id}`}">${show.title}</a>
            <small>${date(show.date)}</small>
            ${show.planKind === 'private_save' && html`<small>Private save · admin view</small>`}
            ${savedDescription(show.description)}
          </li>`,
      )}
    </ul>
  </div>`;
};

/**
 * With 8 shows in the history, 5 are listed and the fold says 'view 3 more shows'. With 5 or fewer
 * there is no fold.
 */
const shownAtOnce = 5;

/** The shows that the member went to, newest first. */
const historyMarkup = (profile: Profile): Markup => {
  // Sorts a copy, so the profile stays as it came. The operands are swapped to get the newest date
  // first. On the same date 'true' comes before 'false', because the swap turns the alphabetical
  // order round. Dates are compared as text, so they must be written in a form whose text order is
  // their time order.
  const rows = [...(profile.history ?? [])]
    .sort(
      (one, other) =>
        other.event.date.localeCompare(one.event.date) || String(other.verified).localeCompare(String(one.verified)),
    )
    .map(
      ({ event }) =>
        html`<li><a href="${path`#/event/${event.id}`}">${event.title}</a><small>verified • ${date(event.date)}</small></li>`,
    );
  // `slice` past the end gives an empty list, so a short history needs no check of its own.
  const more = rows.slice(shownAtOnce);
  return html`<div class="verified-history"><h3>show history ${sectionPrivacyHint(profile, 'history')}</h3>${
    rows.length
      ? html`<ul class="profile-shows">${rows.slice(0, shownAtOnce)}</ul>`
      : html`<p>No public show history.</p>`
  }${more.length > 0 && html`<details><summary>view ${more.length} more shows</summary><ul class="profile-shows">${more}</ul></details>`}</div>`;
};

const memories: Section = (profile) => {
  const { firstShowMemory, featuredShowMemory: featured } = profile;
  // A privacy hint for administrators counts as history too. The history part is then drawn
  // without rows and says that there is no public show history, with the hint beside its heading.
  const hasHistory = Boolean(profile.history?.length || profile.adminVisibilityHints?.history);
  // Any one of the three is enough for the section. The inner block has its own check, so a member
  // with history but no memories gets no empty frame.
  if (!hasHistory && !firstShowMemory && !featured) return nothing;
  return html`<div class="profile-block profile-memories">
    <h2>show memories</h2>
    ${
      (firstShowMemory || featured) &&
      html`<div class="profile-memory">
    ${firstShowMemory && html`<div class="profile-first-show"><small>first show memory</small><p>${firstShowMemory}</p></div>`}
    ${
      featured &&
      html`<article class="profile-featured-memory">
        <h3>${featured.eventId ? html`<a href="${path`#/event/${featured.eventId}`}">${featured.title}</a>` : featured.title}</h3>
        ${featured.verification && html`<small>${featured.verification}</small>`}
        ${featured.note && html`<p>${featured.note}</p>`}
        ${featured.lineup && html`<p>${featured.lineup}</p>`}
        ${
          Boolean(featured.photos?.length) &&
          html`<div class="profile-memory-photos">${featured.photos?.map(({ url, alt }) => html`<img src="${url}" alt="${alt}" loading="lazy">`)}</div>`
        }
      </article>`
    }
</div>`
    }
    ${hasHistory && historyMarkup(profile)}
  </div>`;
};

/* ---- Stickers ---- */

const stickers: Section = (profile, { owner }) => {
  const book = profile.book ?? [];
  // Only an explicit `false` closes the book to others; a missing value counts as public. Owners
  // still see their own closed book, but an empty book hides the shelf from them as well.
  if (!book.length || (!owner && profile.bookPublic === false)) return nothing;
  // Follows the order in which the member chose the stickers. Ids that are not in the book are
  // dropped before the cut, so a missing sticker doesn't use up one of the places.
  const featured = (profile.featured ?? [])
    .flatMap((id) => book.find((sticker) => sticker.id === id) ?? [])
    .slice(0, FEATURED_LIMIT);
  const none = owner ? 'Choose earned stickers in your sticker book.' : 'No featured stickers yet.';
  // Owners are led to their own book, other readers to the member's book by username. The whole
  // shelf is one link, so nothing inside it may be a link or a button.
  return html`<a class="profile-block featured-sticker-shelf" href="${owner ? '#/book' : path`#/book/${profile.username ?? ''}`}"><h2>featured stickers ${sectionPrivacyHint(profile, 'book')}</h2>${
    featured.length
      ? html`<span class="featured-sticker-grid">${featured.map(
          ({ definition }) =>
            html`<span class="featured-sticker" title="${definition.name}">${stickerArtMarkup(definition)}<strong>${definition.name}</strong></span>`,
        )}</span>`
      : html`<p>${none}</p>`
  }</a>`;
};

/* ---- Creative work ---- */

const photoFacts = ({ photography }: Profile, owner: boolean): Markup => {
  // Owners get the block even without any photography details, because it holds the links to their
  // preferences and assignments. Other readers need details to see it.
  if (!photography && !owner) return nothing;
  return html`<div class="profile-photography">
    <h3>photography</h3>
    ${
      photography &&
      html`${photography.style && html`<p>${photography.style}</p>`}
        <p>${(photography.availability || 'Not set').replaceAll('_', ' ')}${photography.scene && ` · ${photography.scene.name}`}</p>
        <p>${photography.booking === 'not_accepting' ? 'Not accepting booking inquiries' : 'Use the photographer’s contact / booking links'}</p>
        ${
          Boolean(photography.galleries?.length) &&
          html`<nav class="profile-links" aria-label="Galleries">${photography.galleries?.map(({ id, title }) => html`<a href="${path`#/gallery/${id}`}">${title}</a>`)}</nav>`
        }`
    }
    ${
      owner &&
      html`<nav class="profile-links" aria-label="Your photography"><a href="#/work/photography/profile">Photography preferences</a><a href="#/work/photography">Photo assignments</a></nav>`
    }
  </div>`;
};

/**
 * Shows the first three photos in the order given, or fewer if there are fewer. The label is both
 * the name of the button and the text of the image, and leaves out credits that are missing. The
 * buttons carry the same action and id as those in the full portfolio.
 */
const portfolioPreview = (photos: readonly PortfolioPhoto[], preview: boolean): Markup =>
  html`<div class="profile-portfolio-preview">
    <h3>Portfolio Preview</h3>
    <div class="portfolio-preview">${photos.slice(0, 3).map((photo) => {
      const label = joined([photo.band, photo.venue, photo.credit], ' • ');
      return html`<button type="button" class="portfolio-open" data-action="view-photo" data-id="${photo.id}" aria-label="${label}" ${disabledIn(preview)}><img src="${photoAddress(photo)}" alt="${label}" loading="lazy"></button>`;
    })}</div>
    <small>Full photos + credits below.</small>
  </div>`;

/**
 * The class `portfolio-rail` is what the profile room looks for after drawing, to set up the
 * sideways scrolling; the two arrow buttons use the actions of that room. In a preview the photos
 * are disabled, and reactions and `photoActions` are left out.
 */
const portfolioMarkup = (photos: readonly PortfolioPhoto[], { preview, photoActions }: SectionOptions): Markup =>
  html`<details>
    <summary>View portfolio photos + credits</summary>
    <div class="profile-portfolio">
      <header>
        <h3>photos + work</h3>
        <button type="button" class="pill" data-action="portfolio-prev" aria-label="Previous portfolio photos">←</button><button type="button" class="pill" data-action="portfolio-next" aria-label="Next portfolio photos">→</button>
      </header>
      <div class="portfolio-rail" tabindex="0" role="group" aria-label="Portfolio photos. Scroll sideways to explore.">
        ${photos.map(
          (photo) =>
            html`<figure class="portfolio-photo">
              <button type="button" class="portfolio-open" data-action="view-photo" data-id="${photo.id}" ${disabledIn(preview)}><img src="${photoAddress(photo)}" alt="${photo.band || '[band]'} • ${photo.venue || '[venue]'} • ${photo.credit || '[photographer]'}" loading="lazy"></button>
              <figcaption>
                ${photoCreditsMarkup(photo)}${photo.genres?.length ? chips(photo.genres) : ''}${photo.caption && html`<p>${photo.caption}</p>`}${!preview && [reaction('photo', photo.id), photoActions(photo)]}
              </figcaption>
            </figure>`,
        )}
      </div>
    </div>
  </details>`;

const creative: Section = (profile, options) => {
  const { preview, owner, posts } = options;
  const isPhotographer = profile.types?.includes('photographer') ?? false;
  // A portfolio is used only while the member counts as a photographer. Photos saved by someone
  // who no longer has that type stay in the profile but are not drawn.
  const photos = isPhotographer ? (profile.portfolio ?? []) : [];
  // `posts` is added for every type of member, so posts alone can bring up the section for someone
  // who is not a photographer.
  const content = html`${isPhotographer && photoFacts(profile, owner)}${photos.length > 0 && html`${portfolioPreview(photos, preview)}${portfolioMarkup(photos, options)}`}${posts}`;
  return isEmpty(content) ? nothing : html`<div class="profile-block profile-creative">${content}</div>`;
};

/* ---- Pages ---- */

const pages: Section = ({ bands = [], venues = [] }) => {
  // An empty list of positions joins to an empty text, so `||` falls back to the role just as it
  // does for a missing list. The positions 'drums' and 'vocals' read 'drums / vocals'.
  const row = (href: string, { name, positions, role }: PageMembership) =>
    html`<li><a href="${href}">${name}</a><small>${positions?.join(' / ') || role}</small></li>`;
  return bands.length + venues.length
    ? html`<div class="profile-block">
      <h2>band & venue pages</h2>
      <ul class="profile-shows">${bands.map((band) => row(path`#/band/${band.id}`, band))}${venues.map((venue) => row(path`#/venue/${venue.id}`, venue))}</ul>
    </div>`
    : nothing;
};

/**
 * The type demands a function for each `SectionKey`, so a new key without a section here doesn't
 * compile.
 */
export const drawSection: Record<SectionKey, Section> = { about, rotation, creative, plans, memories, stickers, pages };
