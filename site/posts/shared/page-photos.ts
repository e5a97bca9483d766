/** Photos on the pages of bands and venues: image credits, featured photos and reposts. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { chips, dateTime, reaction } from '../../kit/small-markup.ts';
import { photoAddress } from '../../kit/widgets/photo-address.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import type {
  CommunityPhoto,
  ImageAttribution,
  PageImages,
  PhotoPageKind,
  PhotoRepost,
  RepostList,
} from '../../records/photo-records.ts';
import type { CardFrame } from './community-posts-ui.ts';
import { photoActions } from './photo-actions.ts';
import { rememberPhotos } from './photo-cache.ts';
import './page-photos.css';

/**
 * Passes the button on, so that modules drawing page photos can import it from here as well.
 */
export { photoActions };

/**
 * Merges one more field into the room's `State` type. It is optional because it does not exist
 * until `repostSection` first runs.
 */
declare module '../../kit/room.ts' {
  interface State {
    /** The reposts that each page has drawn, by its kind and id joined with a colon. */
    pageReposts?: Map<string, RepostList & { editable: boolean }>;
  }
}

/**
 * The photographer's name is preferred to the free credit text. It becomes a profile link only
 * when a username is known, and is plain text otherwise.
 */
export const imageCredit = (attribution: ImageAttribution | undefined, label: string): Markup => {
  if (!attribution) return nothing;
  const { photographer, credit, photographerUsername: username } = attribution;
  const name = photographer || credit;
  return html`<small class="page-image-credit">${label} ${username ? html`<a href="${path`#/profile/${username}`}">${name}</a>` : name}</small>`;
};

/** Put it inside the banner, which must be positioned. */
export const bannerCredit = ({ bannerAttribution }: PageImages): Markup =>
  bannerAttribution
    ? html`<span class="page-banner-credit">${imageCredit(bannerAttribution, 'photo:')}</span>`
    : nothing;

/** A photo that opens in the viewer. */
export const photoButton = (state: State, photo: CommunityPhoto): Markup => {
  // Must happen whenever the button is drawn: the button carries only the photo's id, and the
  // viewer looks the photo up by that id.
  rememberPhotos(state, [photo]);
  return html`<button type="button" class="page-photo-open" data-action="view-photo" data-id="${photo.id}">
    <img src="${photoAddress(photo)}" alt="${photo.label || photo.alt}" loading="lazy" decoding="async">
  </button>`;
};

export const creditLine = (photo: CommunityPhoto): Markup =>
  html`<p class="page-photo-credit">${photoCreditsMarkup(photo)}</p>`;

export const ownerLink = ({ owner }: CommunityPhoto): Markup =>
  html`<a href="${path`#/profile/${owner ?? ''}`}">@${owner}</a>`;

/**
 * Draws nothing for a missing or an empty list, so a page without featured photos has no bare
 * heading.
 */
export const featuredSection = (state: State, photos: readonly CommunityPhoto[] | undefined): Markup =>
  photos?.length
    ? html`<section class="page-featured-photos">
        <h2>featured photos</h2>
        <div class="page-featured-grid">${photos.map(
          (photo) => html`<article class="page-photo-card">
            ${photoButton(state, photo)}
            ${creditLine(photo)}
            <div class="page-photo-foot">${reaction('photo', photo.id)}${photoActions(state, photo)}</div>
          </article>`,
        )}</div>
      </section>`
    : nothing;

/**
 * Draws one repost, on a page or inside another list. `frame` is for the second case: it adds a
 * key to the article and puts its own markup at the head and foot. `editable` adds the button that
 * removes the repost, which names both the page and the photo.
 */
export const repostCard = (
  state: State,
  repost: PhotoRepost,
  { editable = false, frame }: { editable?: boolean; frame?: CardFrame } = {},
): Markup => {
  const { photo, repostedBy: page } = repost;
  // Falls back to the time of the last update when no creation time is given. With neither, the
  // time element is left out.
  const when = repost.created || repost.updatedAt;
  return html`<article class="page-photo-card page-repost" data-repost-id="${repost.id}"${frame && html` data-motion-card="${frame.key}"`}>
    ${frame?.head}
    <header>
      <p class="page-repost-by">reposted by <a href="${page.href}">${page.name}</a></p>
      <p>${photo.owner && html`<span>originally posted by ${ownerLink(photo)}</span> `}${when && html`<time datetime="${when}">${dateTime(when)}</time>`}</p>
    </header>
    ${photoButton(state, photo)}
    ${creditLine(photo)}
    ${Boolean(photo.genres?.length) && chips(photo.genres ?? [])}
    ${photo.caption && html`<p class="page-photo-caption">${photo.caption}</p>`}
    <div class="page-photo-foot">${reaction('photo', photo.id)}${photoActions(state, photo)}${
      editable &&
      html`<button type="button" class="pill small" data-action="remove-page-repost" data-kind="${page.kind}" data-page-id="${page.id}" data-photo-id="${photo.id}"><span>remove repost</span></button>`
    }</div>
    ${frame?.foot}
  </article>`;
};

/**
 * Draws a page's reposts and also records them in the state, so calling it has an effect beyond
 * the markup.
 */
export const repostSection = (
  state: State,
  { reposts, canEdit = false }: { reposts?: RepostList; canEdit?: boolean },
  kind: PhotoPageKind,
  id: string,
): Markup => {
  // The same key is written to the section's data attribute, which ties the element to its entry
  // in the map. Kind `artist` with id `12` gives `artist:12`; the kind keeps a band and a venue
  // with equal ids apart.
  const key = `${kind}:${id}`;
  state.pageReposts ??= new Map();
  // Missing reposts count as an empty list with an empty `next`, which shows the "none yet" text
  // and hides the button for older ones.
  const { items, next = '' } = reposts ?? { items: [] };
  // Each drawing replaces the page's entry with the list it was given. The array is copied, so
  // adding to or removing from the stored list leaves the caller's array as it was.
  state.pageReposts.set(key, { items: [...items], next, editable: canEdit });
  const menu = kind === 'artist' ? path`#/band-photos/${id}` : path`#/venue-photos/${id}`;
  // The "none yet" text and the button for older reposts are always in the markup and are only
  // hidden, so either can be shown later without drawing the section again.
  return html`<section class="page-reposts" data-page-reposts="${key}">
    <header><h2>posts</h2>${canEdit && html`<a class="pill small" href="${menu}"><span>tagged photos + reposts</span></a>`}</header>
    <div class="page-repost-list">${items.map((repost) => repostCard(state, repost, { editable: canEdit }))}</div>
    <p class="muted page-reposts-none" ${items.length > 0 && html`hidden`}>No portfolio reposts yet.</p>
    <button type="button" class="pill" data-action="more-page-reposts" data-kind="${kind}" data-id="${id}" ${!next && html`hidden`}><span>load older reposts</span></button>
  </section>`;
};
