/** The photo viewer of the member page: a large photo in a dialog, with controls to move through its group. */
import { path, statusOf } from '../../kit/answers.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { built, html } from '../../kit/markup.ts';
import { type CardOrigin, cardOrigin } from '../../kit/page/card-origin.ts';
import { restoreCard } from '../../kit/page/restore-card.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { photoAddress } from '../../kit/widgets/photo-address.ts';
import { mountReactions } from '../../kit/widgets/reaction-bars.ts';
import type { PhotoView } from '../../records/photo-records.ts';
import { goneWords } from '../shared/gone.ts';
import { findPhoto, rememberPhotos } from '../shared/photo-cache.ts';
import { optionsMarkup, repostOptions } from './reposts.ts';
import { bindViewerControls } from './viewer-controls.ts';
import { type Group, viewerMarkup } from './viewer-markup.ts';
import { prepareMotion } from './viewer-motion.ts';

interface PhotoViewerState extends Group {
  opener: HTMLElement;
  /** The index of the photo being loaded. Steps start from here, so that quick presses add up. */
  wanted: number;
  origin: CardOrigin | undefined;
  route: string;
  /** The scroll position of the window. */
  top: number;
}

interface Move {
  direction: number;
  /** The name of the control that gets the focus afterwards. */
  control: string | undefined;
}

const groups =
  '.portfolio-rail, .portfolio-grid, .portfolio-preview, .media-show-gallery, .feed-grid, .search-results, .page-featured-grid';

const notLoaded = 'Could not load photo. Try again.';
const isGone = (failure: unknown): boolean => [403, 404, 410].includes(statusOf(failure) ?? 0);

/** Shows the small picture, which the page has already loaded, until the large one is there. */
const standIn = (image: HTMLImageElement, preview?: string): void => {
  if (!preview || image.complete) return;
  image.style.backgroundImage = `url(${JSON.stringify(preview)})`;
  image.addEventListener('load', () => image.style.removeProperty('background-image'));
};

const picture = (src: string): HTMLImageElement => Object.assign(new Image(), { src });

export type PhotoViewer = ReturnType<typeof createPhotoViewer>;

export const createPhotoViewer = ({ api, dialog, modal, state }: ScreenHelpers) => {
  let viewer: PhotoViewerState | undefined;
  /** The state of the viewer when a credit link was followed, until the member returns to its page. */
  let pending: PhotoViewerState | undefined;
  const draws = loadGuard();
  const moves = loadGuard();
  /** The next pictures. Keeping a reference makes the browser keep them decoded. */
  let ready: HTMLImageElement[] = [];

  const part = (selector: string) => dialog.querySelector<HTMLElement>(selector);
  const isShowing = (): boolean => dialog.open && part('.kx-photo-viewer') !== null;
  const photoAt = ({ ids }: Group, place: number) => findPhoto(state, ids[place] ?? '');

  const say = (text: string, busy = false): void => {
    const drawn = part('.kx-photo-viewer');
    const spot = part('.kx-photo-loading');
    if (!drawn || !spot) return;
    drawn.ariaBusy = String(busy);
    spot.textContent = text;
  };

  const focus = (control: string | undefined): void =>
    ((control && part(`${control}:enabled`)) || part('.kx-photo-zoom'))?.focus({ preventScroll: true });

  const offerReposts = async (id: string, isNewest: () => boolean): Promise<void> => {
    const options = state.session.user?.verified && (await repostOptions(api, id).catch(() => undefined));
    if (options && isNewest() && isShowing()) part('.kx-photo-notes')?.append(built(optionsMarkup(id, options)));
  };

  /** Loads the photo's data again, as it may have been hidden since its page was drawn. */
  const draw = async (drawing: PhotoViewerState, move?: Move): Promise<void> => {
    const isNewest = draws.begin();
    const id = drawing.ids[drawing.index] ?? '';
    const [answer] = await Promise.allSettled([api<PhotoView>(path`/photos/${id}/view`)]);
    if (!isNewest() || viewer !== drawing || location.hash !== drawing.route || (move && !isShowing())) return;
    if (answer.status === 'fulfilled') rememberPhotos(state, [answer.value.photo]);
    const photo = findPhoto(state, id);
    if (!photo || (answer.status === 'rejected' && isGone(answer.reason))) {
      viewer = undefined;
      return modal(html`<h2>${goneWords[0]}</h2><p>${goneWords[1]}</p>`);
    }

    const play = move && prepareMotion(dialog, move.direction);
    modal(viewerMarkup(state, photo, drawing), true);
    dialog.dataset.kxOverlay = 'photo';
    if (move) focus(move.control);
    play?.();
    if (drawing.wanted !== drawing.index) say('Loading photo…', true);
    else if (answer.status === 'rejected') say(notLoaded);
    const image = part('[data-viewed-photo]') as HTMLImageElement;
    image.addEventListener('error', () => isNewest() && say(notLoaded));
    standIn(image, photo.preview);

    void mountReactions(api, dialog.querySelectorAll<HTMLElement>('[data-reaction-type]'));
    const neighbours = [-1, 1].flatMap((by) => photoAt(drawing, drawing.index + by) ?? []);
    ready = neighbours.map((neighbour) => picture(photoAddress(neighbour)));
    void offerReposts(id, isNewest);
  };

  /** The present photo stays until the next one is decoded, so that the stage is never empty. */
  const move = async (place: number, control?: string): Promise<void> => {
    const moving = viewer;
    if (!moving || place < 0 || place >= moving.ids.length) return;
    const isNewest = moves.begin();
    const target = place !== moving.index && photoAt(moving, place);
    moving.wanted = target ? place : moving.index;
    if (!target) return say('');
    say('Loading photo…', true);
    const image = picture(photoAddress(target));
    ready.push(image);
    const [decoded] = await Promise.allSettled([image.decode()]);
    // The picture of a removed photo fails to load too. Asking the server tells this from a lost connection.
    const isLost =
      decoded.status === 'rejected' && !(await api(path`/photos/${target.id}/view`).then(() => false, isGone));
    if (!isNewest() || !isShowing()) return;
    if (isLost) {
      moving.wanted = moving.index;
      return say(notLoaded);
    }
    const direction = Math.sign(place - moving.index);
    moving.index = place;
    await draw(moving, { direction, control });
  };

  const begin = (opened: PhotoViewerState): Promise<void> => {
    moves.drop();
    pending = undefined;
    viewer = opened;
    return draw(opened);
  };

  bindViewerControls(dialog, { isShowing, move, step: (by, control) => viewer && move(viewer.wanted + by, control) });

  dialog.addEventListener('close', () => {
    if (dialog.open || dialog.dataset.kxOverlay !== 'photo') return;
    delete dialog.dataset.kxOverlay;
    draws.drop();
    moves.drop();
    const closed = viewer;
    viewer = undefined;
    ready = [];
    if (closed?.route !== location.hash || pending) return;
    restoreCard(closed.origin);
    scrollTo({ top: closed.top, behavior: 'instant' });
    closed.opener.focus({ preventScroll: true });
  });

  return {
    open(opener: HTMLElement, id = opener.dataset.id ?? ''): Promise<void> | undefined {
      if (!findPhoto(state, id)) return undefined;
      const buttons = opener.closest(groups)?.querySelectorAll<HTMLElement>('[data-action="view-photo"]') ?? [];
      const ids = [...new Set([...buttons].map(({ dataset }) => dataset.id ?? '').concat(id))].filter((each) =>
        findPhoto(state, each),
      );
      const index = ids.indexOf(id);
      const origin = cardOrigin(opener, document.getElementById('community-main') ?? document);
      return begin({ opener, ids, index, wanted: index, origin, route: location.hash, top: scrollY });
    },

    /** Call it when a credit link is followed. */
    leave(): void {
      const shown = isShowing()
        ? (viewer?.ids.indexOf(part('[data-viewed-photo]')?.dataset.viewedPhoto ?? '') ?? -1)
        : -1;
      if (viewer && shown >= 0) pending = { ...viewer, index: shown, wanted: shown };
    },

    /** Opens the viewer where it was left, if this is the same page. */
    restore(): boolean {
      if (pending?.route !== location.hash) return false;
      scrollTo({ top: pending.top, behavior: 'instant' });
      void begin(pending);
      return true;
    },

    /** Call it when another member signs in. */
    forget(): void {
      viewer = pending = undefined;
    },
  };
};
