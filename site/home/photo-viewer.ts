/** Shows a photo of the gallery in full size, above a strip with all the others. */
import './photo-viewer.css';
import { fill, html } from '../kit/markup.ts';
import { photoCreditsMarkup } from '../kit/widgets/photo-credits.ts';
import type { SitePhoto } from '../records/photo-records.ts';
import { part } from './landing.ts';
import { measure } from './measure.ts';
import { nextPhotoIndex, photos } from './photos.ts';

/**
 * Index of the photo on display. `showPhoto` sets it; stepping and the loading of neighbours start
 * from it.
 */
let current = 0;
let bound = false;

/**
 * An unknown id does nothing. The first call also binds the controls and fills the strip; later
 * calls reuse both.
 */
export const openPhoto = (id: string): void => {
  const index = photos.findIndex((photo) => photo.id === id);
  if (index < 0) return;
  // A second binding would make every press move two photos.
  if (!bound) bind();
  const strip = part('photo-thumbnails');
  if (!strip.children.length)
    fill(
      strip,
      html`${photos.map(({ thumbnail, src, label }, at) => {
        const picture = html`<img src="${thumbnail || src}" alt="" loading="lazy">`;
        return html`<button type="button" data-photo-index="${at}" aria-label="View photo ${at + 1}: ${label}" aria-pressed="false">${picture}</button>`;
      })}`,
    );
  const dialog = part<HTMLDialogElement>('photo-dialog');
  // The dialog opens before the photo is shown, because `showPhoto` measures the strip, and a
  // closed dialog has no sizes.
  if (!dialog.open) dialog.showModal();
  showPhoto(index);
};

/**
 * Draws everything that belongs to one photo. An index outside the list leaves the current photo
 * as it is.
 */
export const showPhoto = (index: number): void => {
  const photo = photos[index];
  if (!photo) return;
  current = index;
  measure((analytics) => analytics.photoView(photo.id));
  hangPhoto(photo);
  fill(part('photo-caption'), photoCreditsMarkup(photo, { liner: true }));
  const caption = part('photo-personal-caption');
  fill(caption, html`${photo.caption}`);
  caption.hidden = !photo.caption;
  // A new photo starts whole, even if the last one was enlarged.
  setZoom(false);

  const strip = part('photo-thumbnails');
  [...strip.children].forEach((button, at) => {
    button.setAttribute('aria-pressed', String(at === index));
  });
  // Scrolls the thumbnail to the middle of the strip. With a strip 600 wide at offset 20 and a
  // thumbnail 80 wide at offset 1000, that is 1000 - 20 - 260 = 720.
  const thumbnail = strip.children[index] as HTMLElement | undefined;
  if (thumbnail)
    strip.scrollLeft = thumbnail.offsetLeft - strip.offsetLeft - (strip.clientWidth - thumbnail.offsetWidth) / 2;
};

/** The picture that the gallery already shows, as it is there sooner than the large one. */
const galleryPicture = ({ preview, src }: SitePhoto): string => preview || src;

/**
 * Every photo gets a new frame, so that none is ever shown with the text of another. The small picture fills it until
 * the large one has loaded.
 */
const hangPhoto = (photo: SitePhoto): void => {
  fill(part('photo-stage'), html`<img id="photo-dialog-image" src="${photo.src}" alt="${photo.alt}">`);
  const image = part<HTMLImageElement>('photo-dialog-image');
  image.style.backgroundImage = `url("${galleryPicture(photo)}")`;
  // Only now are the small pictures of both neighbours fetched, so they do not compete with the
  // large one. They are the neighbours of the photo on display at this moment.
  image.addEventListener('load', () => {
    image.style.backgroundImage = '';
    for (const direction of [1, -1]) {
      const neighbour = photos[nextPhotoIndex(current, direction)];
      if (neighbour) new Image().src = galleryPicture(neighbour);
    }
  });
};

const setZoom = (zoomed: boolean): void => {
  const stage = part('photo-stage');
  stage.classList.toggle('is-zoomed', zoomed);
  // Goes back to the corner, or the next photo would start at the place that was last looked at.
  if (!zoomed) stage.scrollTo(0, 0);
  part('photo-zoom').setAttribute('aria-pressed', String(zoomed));
  part('photo-zoom').textContent = zoomed ? 'whole photo' : 'closer';
};

const step = (direction: number): void => showPhoto(nextPhotoIndex(current, direction));

const bind = (): void => {
  bound = true;
  // Can be kept for good, as new photos replace only the contents of the stage.
  const stage = part('photo-stage');
  const isZoomed = (): boolean => stage.classList.contains('is-zoomed');
  part('photo-previous').addEventListener('click', () => step(-1));
  part('photo-next').addEventListener('click', () => step(1));
  part('photo-zoom').addEventListener('click', () => setZoom(!isZoomed()));
  part('photo-dialog').addEventListener('keydown', (event) => {
    // Other keys give undefined and keep their usual effect.
    const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!direction) return;
    event.preventDefault();
    step(direction);
  });
  let start: number | undefined;
  stage.addEventListener('touchstart', ({ touches }) => {
    // With two fingers or an enlarged photo there is no start, so pinching and moving around do
    // not change the photo.
    start = touches.length === 1 && !isZoomed() ? touches[0]?.clientX : undefined;
  });
  stage.addEventListener('touchend', ({ changedTouches }) => {
    // Without a start the distance is NaN, and the comparison below is false.
    const distance = (changedTouches[0]?.clientX ?? 0) - (start ?? Number.NaN);
    // A finger moving from 300 to 200 gives -100, so `step(1)` shows the next photo. Up to 60
    // pixels counts as a tap.
    if (Math.abs(distance) > 60) step(-Math.sign(distance));
  });
};
