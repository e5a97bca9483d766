/** The behaviour of pictures, the song and the rows of photos on personal pages. */
import { built, fill, html } from '../../kit/markup.ts';
import { setTurnButtons } from '../../kit/page/turn-buttons.ts';
import { playerHost } from '../../posts/shared/music-hosts.ts';
import { announcePlayer } from '../../posts/shared/one-player.ts';

/** Shown for a member without a name. */
export const noName = '[display name]';

/* ---- Pictures that cannot be loaded ---- */

const replacePicture = (image: HTMLImageElement, page: Element): void => {
  const holder = image.parentElement as HTMLElement;
  if (holder.matches('.avatar')) {
    const name = page.querySelector('.profile-name :is(h1, h2)')?.textContent?.trim();
    fill(holder, html`${[...(name && name !== noName ? name : 'K.X')][0]}`);
    holder.role = 'img';
    holder.ariaLabel = 'Profile photo unavailable';
    return;
  }
  image.hidden = true;
  if (image.matches('.profile-wallpaper'))
    page.querySelector('.profile-art-credit')?.prepend('Background unavailable · ');
  else if (holder.matches('.profile-cover')) {
    holder.role = 'img';
    holder.ariaLabel = 'Banner image unavailable';
  } else if (holder instanceof HTMLButtonElement) {
    holder.disabled = true;
    holder.textContent = 'Photo unavailable';
  }
};

/* ---- The profile song ---- */

/** Shows the player. The song only plays when the visitor starts it. */
export const loadProfileSong = (button: HTMLElement): void => {
  announcePlayer();
  button.hidden = true;
  const player = `${playerHost('spotify')}/embed/track/${button.dataset.profileSong?.split('/').at(-1)}`;
  button.after(
    built(
      html`<iframe src="${player}" title="Spotify player" height="152" allow="encrypted-media" loading="lazy"></iframe><button type="button" class="text-button" data-unload-song>Close player</button>`,
    ),
  );
};

export const unloadProfileSongs = (): void => {
  for (const song of document.querySelectorAll('.profile-song')) {
    for (const player of song.querySelectorAll('iframe, [data-unload-song]')) player.remove();
    const button = song.querySelector<HTMLElement>('[data-profile-song]');
    if (button) button.hidden = false;
  }
};

/** The listeners stay until the page is closed. */
export const watchProfileMedia = (): void => {
  document.addEventListener(
    'error',
    ({ target }) => {
      const page = target instanceof HTMLImageElement && target.closest('.kx-personal-page');
      if (page) replacePicture(target, page);
    },
    true,
  );
  document.addEventListener('kx:music-intent', unloadProfileSongs);
  window.addEventListener('hashchange', unloadProfileSongs);
  window.addEventListener('pagehide', unloadProfileSongs);
};

/* ---- Rows of photos ---- */

const railOf = (part: Element) => part.closest('.profile-portfolio')?.querySelector<HTMLElement>('.portfolio-rail');

/** Scrolls by as many photos as are visible: back with -1, on with 1. */
export const scrollPortfolio = (button: Element, direction: -1 | 1): void => {
  const rail = railOf(button);
  const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
  rail?.scrollBy({ left: direction * rail.clientWidth, behavior: still ? 'instant' : 'smooth' });
};

/** Disables the buttons at the beginning and end of a row. */
export const setupPortfolioRails = (root: ParentNode): void => {
  for (const rail of root.querySelectorAll<HTMLElement>('.portfolio-rail')) {
    const button = (action: string) =>
      rail.closest('.profile-portfolio')?.querySelector<HTMLButtonElement>(`[data-action="${action}"]`);
    const back = button('portfolio-prev');
    const on = button('portfolio-next');
    if (!back || !on) continue;
    const refresh = () =>
      setTurnButtons(back, on, {
        isFirst: rail.scrollLeft <= 1,
        isLast: rail.scrollLeft >= rail.scrollWidth - rail.clientWidth - 1,
      });
    rail.addEventListener('scroll', refresh, { passive: true });
    new ResizeObserver(refresh).observe(rail);
  }
};
