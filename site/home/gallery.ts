/**
 * The gallery: sets of photos, turned with arrows, keys, the wheel or by dragging. Only photos close to the visible set
 * are loaded.
 */
import './gallery.css';
import { html, type Markup } from '../kit/markup.ts';
import { setTurnButtons } from '../kit/page/turn-buttons.ts';
import type { SitePhoto } from '../records/photo-records.ts';
import { initPublicReactions } from '../shows/shared/public-reactions.ts';
import { part, redraw } from './landing.ts';
import { photos, rankedPhotoSets, replacePhotoCatalog } from './photos.ts';

/**
 * The built-in photos are drawn before the request, so the gallery does not wait for the network.
 * The site's own list replaces them later if it is accepted.
 */
export const openGallery = async (section: HTMLElement): Promise<void> => {
  const draw = initPhotoCarousel();
  const offered = await sitePhotos();
  const upgrade = (): void => {
    if (replacePhotoCatalog(offered)) {
      // The thumbnails belong to the old list, so they go when the list is swapped.
      part('photo-thumbnails').replaceChildren();
      draw();
    }
    void initPublicReactions(section);
  };
  const viewer = part<HTMLDialogElement>('photo-dialog');
  // Swapping the list under an open viewer would change the photos being looked at, so it waits
  // until the viewer closes.
  if (viewer.open) viewer.addEventListener('close', upgrade, { once: true });
  else upgrade();
};

/**
 * A network error, an error status and unreadable JSON all end as undefined. The list is passed on
 * as unknown, because replacePhotoCatalog decides whether it can be used.
 */
const sitePhotos = async (): Promise<unknown> => {
  try {
    const answer = await fetch('/api/community/photos?destination=site', { cache: 'no-store' });
    return answer.ok ? ((await answer.json()) as { photos?: unknown }).photos : undefined;
  } catch {
    return undefined;
  }
};

/* ---- The carousel ---- */

/** Builds the carousel, and returns the function that draws it again after the list of photos has changed. */
const initPhotoCarousel = (): (() => void) => {
  const track = part('photo-track');
  track.tabIndex = 0;
  const previous = part<HTMLButtonElement>('gallery-previous');
  const next = part<HTMLButtonElement>('gallery-next');
  // The set last activated. While the track is moving it can differ from nearest, which measures
  // the scroll position.
  let active = 0;
  let frame = 0;

  // Read afresh at each use, since draw replaces the sets.
  const slides = (): HTMLElement[] => [...track.children] as HTMLElement[];
  const still = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
  const scrollTo = (index: number, behavior: ScrollBehavior): void =>
    track.scrollTo({ left: slides()[index]?.offsetLeft ?? 0, behavior });

  // Loads a set and its neighbours: index 3 takes sets 2 to 4, as the end of slice is exclusive.
  // Without its data-src an image no longer matches, so it is not loaded twice.
  const loadAround = (index: number): void => {
    for (const slide of slides().slice(Math.max(0, index - 1), index + 2))
      for (const image of slide.querySelectorAll<HTMLImageElement>('img[data-src]')) {
        image.src = image.dataset.src as string;
        delete image.dataset.src;
      }
  };

  const activate = (index: number): void => {
    active = index;
    slides().forEach((slide, at) => {
      slide.inert = at !== index;
      if (at === index) slide.removeAttribute('aria-hidden');
      else slide.setAttribute('aria-hidden', 'true');
    });
    loadAround(index);
  };

  // Picks the set whose left edge is closest to the scroll position. With edges at 0, 800 and 1600
  // and a position of 500, the distances are 500, 300 and 1100, so set 1. An empty track gives 0.
  const nearest = (): number => {
    const distances = slides().map(({ offsetLeft }) => Math.abs(offsetLeft - track.scrollLeft));
    return Math.max(0, distances.indexOf(Math.min(...distances)));
  };

  const update = (): void => {
    const index = nearest();
    if (index !== active) {
      // Must be asked before activate, because a set that turns inert loses the focus.
      const isLeft = slides()[active]?.contains(document.activeElement);
      activate(index);
      if (isLeft) track.focus({ preventScroll: true });
    }
    setTurnButtons(previous, next, { isFirst: index === 0, isLast: index === slides().length - 1 });
    const position = `Set ${index + 1} of ${slides().length} / ${photos.length} photos`;
    // Scrolling calls this again and again, so the text is written just when it differs.
    if (part('gallery-position').textContent !== position) part('gallery-position').textContent = position;
  };

  const draw = (): void => {
    const focused = document.activeElement?.closest<HTMLElement>('#photo-track [data-photo]')?.dataset.photo;
    // The photo to stay with: the focused one, or else the first of the active set. At set 0
    // without focus there is none, so the visitor gets the first set of the new list.
    const kept = focused ?? (active ? slides()[active]?.querySelector<HTMLElement>('[data-photo]')?.dataset.photo : '');
    const sets = rankedPhotoSets();
    redraw(track, html`${sets.map((set, index) => photoSet(set, `Photo set ${index + 1} of ${sets.length}`))}`);
    activate(
      Math.max(
        0,
        sets.findIndex((set) => set.includes(kept ?? '')),
      ),
    );
    // The track has to be in place before update runs, as update takes the active set from the
    // scroll position.
    scrollTo(active, 'instant');
    // When the focused photo is gone, the first one of the visible set gets the focus.
    if (focused)
      (
        track.querySelector<HTMLElement>(`[data-photo="${CSS.escape(focused)}"]`) ??
        slides()[active]?.querySelector<HTMLElement>('[data-photo]')
      )?.focus({ preventScroll: true });
    update();
  };

  // Loads the target early and scrolls there. The active set changes later, when the scroll events
  // reach update.
  const goTo = (index: number): void => {
    const target = Math.min(Math.max(index, 0), slides().length - 1);
    loadAround(target);
    scrollTo(target, still() ? 'instant' : 'smooth');
  };

  previous.addEventListener('click', () => goTo(nearest() - 1));
  next.addEventListener('click', () => goTo(nearest() + 1));
  track.addEventListener('keydown', (event) => {
    const target = { ArrowLeft: active - 1, ArrowRight: active + 1, Home: 0, End: slides().length - 1 }[event.key];
    // Compared with undefined because 0 is a valid target, for Home as well as for ArrowLeft at
    // set 1.
    if (target === undefined) return;
    event.preventDefault();
    goTo(target);
  });
  track.addEventListener('scroll', () => {
    // Several scroll events within one frame lead to a single update.
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(update);
  });
  // A new width shifts the edges of the sets. Scrolling back to the active one first keeps update
  // from taking a neighbour for the nearest.
  new ResizeObserver(() => {
    scrollTo(active, 'instant');
    update();
  }).observe(track);
  turnByWheel(track, (step) => {
    const target = nearest() + step;
    if (!slides()[target]) return false;
    return () => goTo(target);
  });
  turnByDrag(track, (start, step) => goTo(start + step), nearest);
  draw();
  return draw;
};

const photoSet = (ids: readonly string[], label: string): Markup => {
  // An id without a photo is skipped, so a set can come out smaller than its list of ids.
  const shown = ids.flatMap((id) => photos.find((photo) => photo.id === id) ?? []);
  return html`<div class="photo-set${shown.length === 4 && ' four-photos'}" role="group" aria-roledescription="slide" aria-label="${label}">${shown.map(figure)}</div>`;
};

/**
 * The address waits in data-src, so nothing is fetched until loadAround moves it to src.
 */
const figure = ({ id, src, preview, alt, label, scale }: SitePhoto): Markup =>
  html`<figure${scale === 'big' && html` class="big-show-photo"`}>
    <button type="button" data-photo="${id}" aria-label="Explore ${label}"><img data-src="${preview || src}" alt="${alt}" loading="lazy" decoding="async" draggable="false"><span class="dotted-facts">${label.split(' • ').map((fact) => html`<span>${fact}</span> `)}</span></button>
    <div class="reaction-bar" data-reaction-type="photo" data-reaction-id="${id}"></div>
  </figure>`;

/* ---- Wheel and mouse ---- */

const stepPause = 650;
const turnPause = 180;
const turnAmount = 35;

/** Turns one set for each push of the wheel, however many events the browser sends for it. */
const turnByWheel = (track: HTMLElement, prepare: (step: number) => false | (() => void)): void => {
  let sum = 0;
  let lastTurn = 0;
  let lastStep = Number.NEGATIVE_INFINITY;
  track.addEventListener(
    'wheel',
    (event) => {
      const { deltaX, deltaY, shiftKey, timeStamp } = event;
      const sideways = Math.abs(deltaX) > Math.abs(deltaY);
      // An upright wheel movement still scrolls the page, unless Shift is held.
      if (!sideways && !shiftKey) return;
      const amount = sideways ? deltaX : deltaY;
      // Asked before preventDefault: when there is no set in that direction, the event stays with
      // the page.
      const step = prepare(Math.sign(amount));
      if (!step) return;
      event.preventDefault();
      // For 650 ms after a turn, events are consumed but not counted, so the tail of a long push
      // does not turn another set.
      if (timeStamp - lastStep < stepPause) return;
      // After more than 180 ms without a counted event a new push begins, and leftovers of the
      // last one do not add to it.
      if (timeStamp - lastTurn > turnPause) sum = 0;
      lastTurn = timeStamp;
      sum += amount;
      if (Math.abs(sum) <= turnAmount) return;
      sum = 0;
      lastStep = timeStamp;
      step();
    },
    { passive: false },
  );
};

/** Lets people drag the sets with the mouse. The click at the end of a drag does not open a photo. */
const turnByDrag = (track: HTMLElement, turn: (start: number, step: number) => void, nearest: () => number): void => {
  let drag: { x: number; left: number; set: number; moved: boolean } | undefined;
  // Mouse only: touch and pen keep the browser's own scrolling.
  track.addEventListener('pointerdown', ({ pointerType, button, clientX }) => {
    if (pointerType === 'mouse' && button === 0)
      drag = { x: clientX, left: track.scrollLeft, set: nearest(), moved: false };
  });
  track.addEventListener('pointermove', ({ clientX, pointerId }) => {
    if (!drag) return;
    const distance = clientX - drag.x;
    // Up to 8 pixels still count as a click. The pointer is captured after that, so a plain click
    // stays with the photo's button.
    if (!drag.moved && Math.abs(distance) <= 8) return;
    if (!drag.moved) {
      drag.moved = true;
      track.setPointerCapture(pointerId);
      track.classList.add('is-dragging');
    }
    // Measured from where the drag began, so errors do not add up. From 800, a move from 300 to
    // 260 gives 840.
    track.scrollLeft = drag.left - distance;
  });
  const end = ({ clientX }: PointerEvent): void => {
    if (!drag) return;
    const { x, set, moved } = drag;
    // Cleared first, so a second end event finds no drag and does nothing.
    drag = undefined;
    if (!moved) return;
    track.classList.remove('is-dragging');
    const distance = clientX - x;
    // Counts from the set where the drag began, as the nearest may have changed on the way. A
    // distance of -80 gives step 1; one of 40 gives 0 and brings the starting set back.
    turn(set, Math.abs(distance) > 60 ? -Math.sign(distance) : 0);
    const swallow = (event: Event): void => {
      event.preventDefault();
      event.stopPropagation();
    };
    track.addEventListener('click', swallow, { capture: true, once: true });
    // If no click follows the drag, the handler has to go, or it would swallow the visitor's next
    // real click.
    setTimeout(() => track.removeEventListener('click', swallow, true));
  };
  track.addEventListener('pointerup', end);
  track.addEventListener('pointercancel', end);
};
