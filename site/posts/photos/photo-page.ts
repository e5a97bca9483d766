/** The page of a single photo, to which shared links lead. */
import { path, statusOf } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty, reaction } from '../../kit/small-markup.ts';
import { photoAddress } from '../../kit/widgets/photo-address.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import type { PhotoView } from '../../records/photo-records.ts';
import { goneWords } from '../shared/gone.ts';
import { rememberPhotos } from '../shared/photo-cache.ts';
import './photo-page.css';

/**
 * Loads the photo through `fresh` and draws it, or draws the words for an unavailable photo when
 * the answer has none.
 */
export const photoPage = async (
  { api, state }: ScreenHelpers,
  { params, fresh }: Visit<{ photo: string }>,
): Promise<Markup> => {
  const { photo } = await fresh(
    api<Partial<PhotoView>>(path`/photos/${params.photo}/view`).catch((failure): Partial<PhotoView> => {
      // A 404 becomes an empty object, so `photo` is undefined below and the page says the photo
      // is gone. Other failures are thrown again, so that an outage is not shown as a missing
      // photo.
      if (statusOf(failure) === 404) return {};
      throw failure;
    }),
  );
  if (!photo) return html`<h1 class="sr-only">Photo</h1><h2 class="sr-only">Unavailable</h2>${empty(...goneWords)}`;
  // The button below passes on only the photo's id, so the record goes into the cache from which
  // the viewer's markup looks up photos by id.
  rememberPhotos(state, [photo]);
  return html`${pageBackLink('#/galleries', 'Back to Photos')}
    <section class="media-photo-detail">
      <h1 class="page-heading">Photo</h1>
      <button type="button" class="portfolio-open" data-action="view-photo" data-id="${photo.id}">
        <img src="${photoAddress(photo)}" alt="${photo.alt || photo.caption || photo.label || 'Photo'}">
      </button>
      <p class="media-photo-credit">${photoCreditsMarkup(photo)}</p>
      ${photo.caption && html`<p>${photo.caption}</p>`}
      ${reaction('photo', photo.id)}
    </section>`;
};
