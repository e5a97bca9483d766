/**
 * The films of the page: the silent ones behind rows of the list, and the one in the show dialog. They play only while
 * they are visible, and only if the visitor does not mind.
 */
import { part } from './landing.ts';

/**
 * One object per row film, changed by the observer and by the button, and read by `settle`.
 */
interface RowFilm {
  video: HTMLVideoElement;
  toggle: HTMLElement | null | undefined;
  inView: boolean;
  /** What the visitor chose with the film's own button. */
  wish?: 'play' | 'pause';
}

/**
 * Read anew at each decision, as the setting can change while the page is open.
 */
const prefersStill = matchMedia('(prefers-reduced-motion: reduce)');

const initShowVideos = (dialog: HTMLDialogElement) => {
  let films: RowFilm[] = [];
  let dialogFilm: HTMLVideoElement | undefined;
  let dialogPlayed = false;

  // The one place that starts or stops a row film. Callers change the state first and then call
  // this.
  const settle = (film: RowFilm): void => {
    const { video, inView, wish } = film;
    // A choice made with the button beats the motion setting: 'play' plays even under reduced
    // motion. It does not beat the conditions below, so a film out of view still rests.
    const wanted = wish === 'play' || (!wish && !prefersStill.matches);
    if (inView && wanted && !document.hidden && !dialog.open) {
      // The address waits in `data-src`, so nothing is fetched for a film that never plays.
      if (!video.src) video.src = video.dataset.src as string;
      video.play().catch(() => relabel(film));
    } else video.pause();
  };
  const settleAll = (): void => films.forEach(settle);

  const relabel = ({ video, toggle }: RowFilm): void => {
    if (!toggle) return;
    toggle.textContent = video.paused ? '▶' : 'Ⅱ';
    toggle.setAttribute('aria-label', `${video.paused ? 'Play' : 'Pause'} ${video.dataset.title} background video`);
  };

  const watcher = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        const film = films.find(({ video }) => video === target);
        // A report can still arrive for a film that a redraw has taken out of the list.
        if (!film) continue;
        film.inView = isIntersecting;
        settle(film);
      }
    },
    { threshold: 0.1 },
  );

  // Rows are reused between redraws. A film found here keeps its listeners and the visitor's wish.
  const bound = new WeakMap<HTMLVideoElement, RowFilm>();

  const bind = (video: HTMLVideoElement): RowFilm => {
    const toggle = video.closest('.show-row')?.querySelector<HTMLElement>('[data-background-toggle]');
    const film: RowFilm = { video, toggle, inView: false };
    bound.set(video, film);
    video.muted = true;
    for (const change of ['play', 'pause']) video.addEventListener(change, () => relabel(film));
    toggle?.addEventListener('click', () => {
      // The wish is the opposite of what the film is doing now, not of the last wish.
      film.wish = video.paused ? 'play' : 'pause';
      settle(film);
    });
    return film;
  };

  const observeRows = (): void => {
    // Films that left the page are released before the list is replaced. If such a row returns,
    // observing it again brings a fresh first report.
    for (const { video } of films) if (!video.isConnected) watcher.unobserve(video);
    films = [...document.querySelectorAll<HTMLVideoElement>('.show-row-video')].map(
      (video) => bound.get(video) ?? bind(video),
    );
    for (const { video } of films) watcher.observe(video);
  };

  const startDialog = (): void => {
    dialogFilm?.pause();
    // The dialog is open by now, so this pauses the films behind it.
    settleAll();
    dialogFilm = dialog.querySelector<HTMLVideoElement>('.dialog-show-video') ?? undefined;
    if (!dialogFilm) return;
    const film = dialogFilm;
    film.muted = true;
    film.autoplay = !prefersStill.matches;
    film.currentTime = 0;
    film.addEventListener('error', () => {
      const line = dialog.querySelector<HTMLElement>('.show-video-error');
      if (line) line.hidden = false;
    });
    if (prefersStill.matches) film.pause();
    else film.play().catch(() => {});
  };

  dialog.addEventListener('close', () => {
    if (dialogFilm) {
      dialogFilm.pause();
      dialogFilm.currentTime = 0;
      dialogFilm = undefined;
    }
    settleAll();
  });
  document.addEventListener('visibilitychange', () => {
    settleAll();
    if (!dialogFilm) return;
    if (document.hidden) {
      // Noted before pausing, so that a film the visitor had paused stays paused on return.
      dialogPlayed = !dialogFilm.paused;
      dialogFilm.pause();
    } else if (dialogPlayed && dialog.open && !prefersStill.matches) dialogFilm.play().catch(() => {});
  });
  prefersStill.addEventListener('change', () => {
    if (prefersStill.matches) {
      dialogFilm?.pause();
      // Turning on reduced motion clears earlier wishes to play, so all films stop. A wish to
      // pause is kept, and the button can start a film again.
      for (const film of films) if (film.wish === 'play') delete film.wish;
    }
    settleAll();
  });

  return { observeRows, startDialog };
};

/**
 * Shared by all callers, since a second controller would know none of the wishes.
 */
let videos: ReturnType<typeof initShowVideos> | undefined;

/** The controller of all films of the page, created on first use. */
export const showVideos = (): ReturnType<typeof initShowVideos> => {
  videos ??= initShowVideos(part('show-dialog'));
  return videos;
};
