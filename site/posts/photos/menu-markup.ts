/** The photo menu of a band or venue: the chosen photos, and the tagged photos to choose from. */
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actionBar, actions, button, deskHead, emptyLine, filterBar, iconButton, section } from '../../kit/parts.ts';
import type { State } from '../../kit/room.ts';
import { chips } from '../../kit/small-markup.ts';
import { photoAddress } from '../../kit/widgets/photo-address.ts';
import type { CommunityPhoto, PagePhotoMenu, PagePhotoSettings, TaggedPhoto } from '../../records/photo-records.ts';
import { creditLine, imageCredit, ownerLink, photoButton } from '../shared/page-photos.ts';
import './photo-menu.css';

/**
 * The page's texts and the refusal message spell out "three" themselves, so they have to change
 * along with this number.
 */
export const mostFeatured = 3;

/**
 * One open menu: what the server last answered, the search behind it and the choices not yet
 * saved. The handlers change it in place and draw the markup anew from it. `next` is the offset of
 * the following results, or null when there are none left.
 */
export interface OpenMenu extends Pick<PagePhotoMenu, 'page' | 'next' | 'total'> {
  /**
   * A copy of the saved settings, including their revision. An empty image field means that no
   * photo is chosen for it.
   */
  draft: PagePhotoSettings;
  /** All photos that were loaded so far, so that a featured one can be drawn even if a search hides it. */
  known: Map<string, CommunityPhoto>;
  items: TaggedPhoto[];
  /**
   * The search that gave the listed items, not what is being typed, so that loading more continues
   * the same results.
   */
  q: string;
  filter: string;
  dirty: boolean;
}

/**
 * `field` names the entry of the draft that holds the photo's id, `permission` the entry of a
 * tagged photo's permissions that can forbid this use.
 */
const imageFields = [
  { field: 'photoId', label: 'profile photo', permission: 'profile' },
  { field: 'bannerId', label: 'banner photo', permission: 'banner' },
] as const;

const filters = [
  ['all', 'all tagged photos'],
  ['featured', 'saved featured photos'],
  ['reposted', 'reposted photos'],
] as const;

/* ---- The chosen photos ---- */

const sortCard = ({ draft, known }: OpenMenu, id: string, place: number): Markup => {
  // A chosen photo may be missing from the loaded ones. Its card then has no arrows and cannot be
  // dragged, but keeps the remove button, since the id still takes up one of the three places.
  const photo = known.get(id);
  const step = (sign: string, label: string, direction: number, disabled: boolean) =>
    iconButton(sign, label, {
      small: true,
      disabled,
      action: 'move-page-photo',
      attributes: html`data-direction="${direction}"`,
    });
  return html`<li class="page-photo-sort" data-page-photo-sort="${id}" data-id="${id}" draggable="${String(Boolean(photo))}">
    ${
      photo
        ? html`<img src="${photoAddress(photo)}" alt="${photo.label}" draggable="false"><span class="kx-grip" role="img" aria-label="Drag to reorder">⠿</span>`
        : html`<p class="page-photo-gone">This photo is no longer available.</p>`
    }
    <span class="page-photo-position">position ${place + 1}</span>
    ${actions([
      photo && [
        step('←', 'Move photo earlier', -1, place === 0),
        step('→', 'Move photo later', 1, place === draft.featured.length - 1),
      ],
      button(html`<span>remove</span>`, { small: true, action: 'unfeature-page-photo', id }),
    ])}
  </li>`;
};

const imageChoice = ({ draft, known }: OpenMenu, { field, label }: (typeof imageFields)[number]): Markup => {
  // An empty id and the id of a photo that was not loaded both find nothing, and so lead to the
  // same line about the uploaded image.
  const photo = known.get(draft[field]);
  return html`<div class="page-image-choice" data-field="${field}">
    <h3 tabindex="-1">${label}</h3>
    ${
      photo
        ? html`<img src="${photoAddress(photo)}" alt="${photo.label}">
          ${imageCredit(photo, 'by')}
          ${button(html`<span>use uploaded image instead</span>`, { small: true, action: 'clear-page-photo-image', attributes: html`data-field="${field}"` })}`
        : html`<p class="page-photo-gone">Uses the page’s uploaded image, if any.</p>`
    }
  </div>`;
};

/**
 * The headings here can take the focus from code: when a redraw removes the pressed button and no
 * card is left, the focus goes to them.
 */
export const choicesMarkup = (menu: OpenMenu): Markup => {
  const { featured } = menu.draft;
  return html`<div class="page-featured-choice">
      <h2 tabindex="-1">featured photos <span class="head-count">${featured.length} / ${mostFeatured}</span></h2>
      <p class="muted small">Hold the grip and drag to reorder, or use the arrows. Save your photo choices below.</p>
      ${
        featured.length
          ? html`<ol>${featured.map((id, place) => sortCard(menu, id, place))}</ol>`
          : html`<p class="page-photo-gone">Choose up to three photos below.</p>`
      }
    </div>
    ${imageFields.map((image) => imageChoice(menu, image))}`;
};

export const saveState = ({ dirty }: OpenMenu): string => (dirty ? 'unsaved choices' : 'all choices saved');

/* ---- The photos to choose from ---- */

const taggedCard = (state: State, { page, draft }: OpenMenu, photo: TaggedPhoto): Markup => {
  const { id, reposted = false, permissions } = photo;
  // The `checked` attribute sets the box when it is first drawn; later redraws also set its
  // property. A button is disabled when its permission is exactly false, so a missing permission
  // leaves it usable. Removing a repost stays possible even without the permission to repost.
  return html`<article class="page-photo-card page-tagged" data-id="${id}">
    ${photoButton(state, photo)}
    ${creditLine(photo)}
    ${photo.owner && html`<p class="page-photo-credit">original post: ${ownerLink(photo)}</p>`}
    ${Boolean(photo.genres?.length) && chips(photo.genres ?? [])}
    <label class="checkbox-line"><input type="checkbox" data-feature-page-photo value="${id}" ${draft.featured.includes(id) && html`checked`}>feature on this page</label>
    ${actions([
      imageFields.map(({ field, label, permission }) =>
        button(html`<span>${label}</span>`, {
          small: true,
          action: 'use-page-photo-image',
          id,
          pressed: draft[field] === id,
          disabled: permissions?.[permission] === false,
          attributes: html`data-field="${field}"`,
        }),
      ),
      button(html`<span>${reposted ? 'remove repost' : 'repost'}</span>`, {
        small: true,
        action: 'toggle-page-menu-repost',
        disabled: !reposted && permissions?.repost === false,
        attributes: html`data-kind="${page.kind}" data-page-id="${page.id}" data-photo-id="${id}" data-reposted="${String(reposted)}"`,
      }),
    ])}
  </article>`;
};

/**
 * The total counts the matches of the search, not the cards below: with 60 matches and 24 loaded
 * it says 60. The button for more stays in the markup and is hidden once `next` is null.
 */
export const resultsMarkup = (state: State, menu: OpenMenu): Markup =>
  html`<p class="muted" role="status">${menu.total} tagged ${menu.total === 1 ? 'photo' : 'photos'}</p>
    ${
      menu.items.length
        ? html`<div class="page-tagged-grid">${menu.items.map((photo) => taggedCard(state, menu, photo))}</div>`
        : emptyLine(
            'No matching public portfolio photos. Photographers must select this page in the photo credits; text-only credits do not link a photo.',
          )
    }
    ${button(html`<span>load more tagged photos</span>`, { action: 'more-tagged-photos', attributes: html`${menu.next === null && html`hidden`}` })}`;

export const menuMarkup = (state: State, menu: OpenMenu): Markup => {
  // Whatever is not an artist is worded as a venue.
  const isBand = menu.page.kind === 'artist';
  // The parts that change stand in `.page-photo-choices` and `.page-photo-results`, which are
  // redrawn on their own. The search form lies outside both, so typed words survive a redraw. The
  // handlers look these classes up by name.
  return html`<section class="page-photo-menu">
    ${deskHead({
      back: { href: menu.page.href, label: isBand ? 'Back to Band Page' : 'Back to Venue Page' },
      eyebrow: `${isBand ? 'band' : 'venue'} / member photo menu`,
      title: menu.page.name,
      line: 'Choose credited photos, feature up to three, or repost them to this page. The photographer’s original stays attached.',
    })}
    <div class="page-photo-choices panel">${choicesMarkup(menu)}</div>
    ${section('tagged portfolio photos', [
      filterBar({
        attributes: html`id="page-photo-search"`,
        search: input('q', 'Search tagged photos', '', 'search', html`maxlength="120"`),
        filters: [selectField('filter', 'Show', filters, 'all'), button(html`<span>find</span>`, { submit: true })],
      }),
      html`<div class="page-photo-results">${resultsMarkup(state, menu)}</div>`,
    ])}
    ${actionBar(button(html`<span>save photo choices</span>`, { kind: 'primary', action: 'save-page-photos' }), { status: saveState(menu) })}
  </section>`;
};
