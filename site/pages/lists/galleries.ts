/** The scene's photos: published galleries, what K.X wrote, and the pictures of shows. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, section } from '../../kit/parts.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import { empty, reaction } from '../../kit/small-markup.ts';
import { smallPhotoAddress } from '../../kit/widgets/photo-address.ts';
import { creditLine, photoActions } from '../../posts/shared/page-photos.ts';
import { rememberPhotos } from '../../posts/shared/photo-cache.ts';
import type { CommunityPhoto, Gallery } from '../../records/photo-records.ts';
import './scene-lists.css';

/** Says which photo a control is for: the same words are below every photo. */
const about = (words: string, { label, alt }: CommunityPhoto): Markup => html`aria-label="${words}: ${label || alt}"`;

/**
 * Draws one photo with its controls. request and the photo's id go onto the feedback button, whose
 * action hands them on as category and target: attribution opens the dialog with the credit
 * fields, image_removal without them. more is the place for the caller's own controls.
 */
const figure = (photo: CommunityPhoto, request: 'attribution' | 'image_removal', more: Value): Markup =>
  html`<figure class="page-photo-card">
    <button type="button" class="page-photo-open" data-action="view-photo" data-id="${photo.id}">
      <img src="${smallPhotoAddress(photo)}" alt="${photo.alt || photo.label}" loading="lazy" decoding="async">
    </button>
    <figcaption>${creditLine(photo)}${photo.caption && html`<p>${photo.caption}</p>`}</figcaption>
    ${reaction('photo', photo.id)}
    <div class="scene-photo-links">
      ${more}
      <button type="button" class="text-button" data-action="feedback" data-kind="${request}" data-id="${photo.id}" ${about('image / credit request', photo)}><span>image / credit request</span></button>
    </div>
  </figure>`;

/** The card shows the first pictures like a pile of prints. */
const galleryCard = ({ id, title, images }: Gallery): Markup => {
  // The catalogue may contain only the number of pictures.
  const prints = images.flatMap((photo) => smallPhotoAddress(photo) || []).slice(0, 3);
  // A picture without an address drops out in flatMap, so if the second of five has none, the
  // prints are the first, third and fourth. The count below comes from images.length instead and
  // stays right even when there is no print at all.
  return html`<article class="gallery-card">
    ${prints.length > 0 && html`<div class="gallery-prints">${prints.map((print) => html`<img src="${print}" alt="" loading="lazy">`)}</div>`}
    <h2><a href="${path`#/gallery/${id}`}">${title}</a></h2>
    <p class="hint">${images.length} photos</p>
  </article>`;
};

/**
 * Photos appear in the order of the catalogue, and the order that the section's line promises
 * rests on that. Without a catalogue the section stays, with no photos in it.
 */
export const legacyPhotos = ({ catalogue }: State): Markup =>
  section(
    'Show Photos',
    html`<div class="scene-photos">${catalogue?.photos.map((photo) =>
      figure(
        photo,
        'attribution',
        photo.owner &&
          html`<a class="text-button" href="${path`#/profile/${photo.owner}`}" ${about('photographer’s page', photo)}><span>photographer’s page</span></a>`,
      ),
    )}</div>`,
    { line: 'most reactions first' },
  );

export const galleries = (state: State): Markup => {
  // The defaults cover a catalogue that has not been loaded and one without these lists. Either
  // way the page draws the empty message and no stories instead of failing.
  const { galleries: published = [], editorial = [] } = state.catalogue ?? {};
  const none = empty(
    'No Published Galleries',
    'The existing K.X show photos are still on the main site. New community galleries appear here after staff publishes them.',
    html`<a class="pill" href="/#photos"><span>explore the photos</span></a>`,
  );
  const stories = editorial.map(
    ({ id, title, body, credit }) => html`<article class="panel stack scene-story">
      <h3><a href="${path`#/editorial/${id}`}">${title}</a></h3>
      <p>${body}</p>
      <p class="hint">${credit}</p>
      ${reaction('editorial', id)}
    </article>`,
  );
  // The show photos are drawn whether or not a gallery is published.
  return html`<div class="scene-list scene-album">
    ${deskHead({ title: 'Photos & Editorial', line: 'Photographer credits stay with the photos. Need an image removed or a credit fixed? Send a private request.' })}
    ${published.length ? html`<div class="scene-cards">${published.map(galleryCard)}</div>` : none}
    ${section('from K.X', html`<div class="scene-stories">${stories}</div>`)}
    ${legacyPhotos(state)}
  </div>`;
};

/**
 * Draws one gallery from a request of its own, since the catalogue's entry may lack the pictures.
 * A failed request rejects, and the caller has to deal with it.
 */
export const gallery = async ({ api, state }: Pick<ScreenHelpers, 'api' | 'state'>, id: string): Promise<Markup> => {
  const { title, images } = await api<Gallery>(path`/galleries/${id}`);
  // The buttons below carry only a photo's id, so the photos themselves go into the cache before
  // there is markup to press.
  rememberPhotos(state, images);
  // Without a profile or a portfolio this gives undefined, so the remove button is left out.
  const isOwn = (photo: CommunityPhoto) => state.session.profile?.portfolio?.some((own) => own.id === photo.id);
  return html`<div class="scene-list">
    ${deskHead({ eyebrow: 'published by K.X', title })}
    <div class="scene-photos large portfolio-grid">${images.map((photo) =>
      figure(photo, 'image_removal', [
        photoActions(state, photo),
        isOwn(photo) &&
          html`<button type="button" class="text-button" data-action="remove-portfolio" data-id="${photo.id}" ${about('remove photo', photo)}><span>remove photo</span></button>`,
      ]),
    )}</div>
  </div>`;
};
