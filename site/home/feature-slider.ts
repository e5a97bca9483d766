/** The featured shows, one slide each. The slider never moves by itself. */
import './feature-slider.css';
import { html, type Markup, nothing } from '../kit/markup.ts';
import type { FeatureMedia, PublicShow } from '../records/show-records.ts';
import { communityAdmission } from '../shows/shared/event-admission.ts';
import { publicVenue } from '../shows/shared/public-facts.ts';
import { publicShowStatusMarkup } from '../shows/shared/public-show-status.ts';
import { filterShows, listedDay } from '../shows/shared/show-utils.ts';
import { isLive, landing, part, redraw } from './landing.ts';
import { admissionLink, flyerImage, listedTimes } from './show-row.ts';

/**
 * The id of the slide last made active. An id and not an index, because the order and number of
 * the slides can change between two drawings.
 */
let activeShow = '';

const slider = (): HTMLElement => part('homepage-feature');
const trackOf = (): HTMLElement => part('homepage-feature-track');

export const featuredClip = (
  { src }: FeatureMedia,
  label: string,
  { preload = 'metadata', poster = '' } = {},
): Markup =>
  html`<video class="featured-clip" controls playsinline preload="${preload}" src="${src}" aria-label="${label}"${poster && html` poster="${poster}"`}><a href="${src}">Open the video</a></video>`;

/**
 * Draws the slides and returns to the one that was active, if its show is still featured. Slide
 * states, arrows and the announcement are then set by setFeatureSlide.
 */
export const renderHomepageFeature = (): void => {
  // A show needs the feature mode and at least one video, and it must be neither cancelled nor
  // postponed.
  const shows = filterShows(landing.shows, { status: '', isLive }).filter((show) => {
    const { cancelled, postponed } = communityAdmission(show);
    return show.homepageFeature?.mode === 'feature' && show.homepageFeature.videos.length && !cancelled && !postponed;
  });
  const several = shows.length > 1;
  const slides = shows.map((show, index) => slide(show, `${index + 1} of ${shows.length}`, index === 0));
  // The track is a tab stop just when there is something to turn. With one slide the arrows are
  // left out as well.
  const track = html`<div id="homepage-feature-track"${several && html` tabindex="0" role="group" aria-label="Featured show slides"`}>${slides}</div>`;
  const markup = shows.length
    ? html`${track}${several && arrows}<p class="sr-only" role="status" data-feature-announcement></p>`
    : nothing;
  // A falsy result from redraw ends the work here, which leaves the scroll position and the active
  // slide alone.
  if (!redraw(slider(), markup)) return;
  slider().hidden = !shows.length;
  slider().toggleAttribute('data-multiple', several);
  // findIndex gives -1 when the active show is gone, and the slider then starts again at the first
  // slide.
  const active = Math.max(
    0,
    shows.findIndex(({ id }) => id === activeShow),
  );
  if (!shows.length) activeShow = '';
  else {
    // A new track is at its start anyway. Measuring it would only delay the list below.
    if (active) trackOf().scrollTo({ left: active * trackOf().clientWidth, behavior: 'instant' });
    // Called directly, because a track that is already at its start sends no scroll event that
    // would do it.
    setFeatureSlide(trackOf(), active);
  }
};

/**
 * Both arrows start hidden, and setFeatureSlide reveals those that lead somewhere.
 */
const arrows = html`<div class="feature-turn">
  <button type="button" class="pill" data-feature-step="-1" aria-controls="homepage-feature-track" aria-label="Previous featured show" hidden>←</button>
  <button type="button" class="pill" data-feature-step="1" aria-controls="homepage-feature-track" aria-label="Next featured show" hidden>→</button>
</div>`;

const slide = (show: PublicShow, place: string, isFirst: boolean): Markup => {
  const { id, title, subtitle, date, age, flyer, homepageFeature } = show;
  const day = listedDay(date, 'Fri, Mar 5');
  const admission = communityAdmission(show);
  const facts = [day, publicVenue(show), ...listedTimes(show), age].filter(Boolean);
  const tickets = admissionLink(show, admission, 'homepage_feature', 'pill primary');
  const poster = homepageFeature?.background?.src ?? '';
  // At most one video is drawn, the first. It starts with preload none, so slides out of view
  // fetch no video data until setFeatureSlide raises the setting.
  return html`<div class="feature-slide" role="group" aria-roledescription="slide" aria-label="${place}" data-feature-id="${id}">
    ${flyer && html`<span class="feature-flyer" data-show="${id}">${flyerImage(flyer, isFirst ? 'eager' : 'lazy')}</span>`}
    <div class="feature-words">
      <p class="eyebrow" data-place="${place}">Featured show</p>
      <h2>${title}</h2>
      ${publicShowStatusMarkup(show)}
      ${subtitle && html`<p class="feature-bill">${subtitle}</p>`}
      <p class="feature-facts dotted-facts">${facts.map((fact) => html`<span>${fact}</span> `)}</p>
      <div class="actions">${tickets}<button type="button" class="pill" data-show="${id}">Show info</button></div>
    </div>
    ${homepageFeature?.videos.slice(0, 1).map((film) => html`<div class="feature-film">${featuredClip(film, `${title} video`, { preload: 'none', poster })}</div>`)}
  </div>`;
};

/** Shows one slide and makes the others inactive. */
const setFeatureSlide = (track: HTMLElement, index: number): void => {
  const slides = [...track.children] as HTMLElement[];
  const active = slides[index];
  if (!active) return;
  // The arrows come in document order, previous before next. With a single slide there are none,
  // and both names are undefined.
  const [previous, next] = slider().querySelectorAll<HTMLElement>('[data-feature-step]');
  // Read before anything is hidden or made inert, as either can take the focus away from the
  // element.
  const focused = document.activeElement;
  if (previous && next) {
    previous.hidden = index === 0;
    next.hidden = index === slides.length - 1;
    // A hidden button cannot keep the focus, so it passes to the other arrow. At the last of three
    // slides, for example, the next arrow hides and the previous one takes over.
    if (focused === previous && previous.hidden) next.focus({ preventScroll: true });
    if (focused === next && next.hidden) previous.focus({ preventScroll: true });
  }
  // If the focus is inside a slide that is about to become inert, it moves to the track. This has
  // to happen before the loop below.
  if (focused !== track && track.contains(focused) && !active.contains(focused)) track.focus({ preventScroll: true });
  for (const other of slides) {
    const video = other.querySelector('video');
    other.inert = other !== active;
    if (other === active) other.removeAttribute('aria-hidden');
    else other.setAttribute('aria-hidden', 'true');
    // Becoming active lets the browser load the video's metadata. A video on a slide that is left
    // is paused, so it does not play on unseen.
    if (video && other === active) video.preload = 'metadata';
    else video?.pause();
  }
  const id = active.dataset.featureId as string;
  const announcement = slider().querySelector('[data-feature-announcement]');
  // Announced just when the show changes, so drawing the same slide again is not read out. This
  // must stay above the assignment to activeShow.
  if (id !== activeShow && announcement)
    announcement.textContent = `${active.querySelector('h2')?.textContent}, ${index + 1} of ${slides.length}`;
  activeShow = id;
};

/**
 * Slides are counted in track widths: at a width of 800, a scroll position of 1300 gives 1.625, so
 * slide 2, counted from 0. A width of 0 gives no usable index.
 */
const shownSlide = (track: HTMLElement): number => Math.round(track.scrollLeft / track.clientWidth);

/**
 * This does no more than scroll. The scroll listener in bindFeatureSlider notices the new slide
 * and activates it.
 */
const stepFeaturedShow = (direction: number): void => {
  const track = trackOf();
  const index = shownSlide(track) + direction;
  // There is no wrapping round: a step beyond either end does nothing.
  if (!track.children[index]) return;
  const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
  track.scrollTo({ left: index * track.clientWidth, behavior: still ? 'instant' : 'smooth' });
};

/**
 * To be called once, as another call would add the listeners again. They sit on the slider and not
 * on the track, because the track is replaced when the slides are redrawn.
 */
export const bindFeatureSlider = (): void => {
  slider().addEventListener('click', (event) => {
    const step = (event.target as Element).closest<HTMLElement>('[data-feature-step]')?.dataset.featureStep;
    if (step) stepFeaturedShow(Number(step));
  });
  slider().addEventListener('keydown', (event) => {
    const target = event.target as HTMLElement;
    const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    // Arrow keys count on the track itself and on the arrow buttons. Elsewhere, such as in the
    // video controls, they keep their usual effect.
    if (!direction || !(target.id === 'homepage-feature-track' || target.dataset.featureStep)) return;
    event.preventDefault();
    stepFeaturedShow(direction);
  });
  // Scroll events do not bubble, so this listens in the capture phase.
  slider().addEventListener(
    'scroll',
    ({ target }) => {
      const track = target as HTMLElement;
      // The width is checked first, because an unlaid-out track would divide by zero. The switch
      // comes once the next slide is more than half in view.
      const slide = track.clientWidth && (track.children[shownSlide(track)] as HTMLElement | undefined);
      if (slide && slide.dataset.featureId !== activeShow) setFeatureSlide(track, shownSlide(track));
    },
    true,
  );
};
