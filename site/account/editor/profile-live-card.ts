/**
 * The live card of the page editor: the member's page with the current values of the form. Only pictures and texts are
 * drawn again, never a control, so that nobody is interrupted while typing.
 */
import { built, type Markup } from '../../kit/markup.ts';
import { animateOnce } from '../../kit/page/motion.ts';
import type { State } from '../../kit/room.ts';
import type { Profile } from '../../records/profile-records.ts';
import { pictureFields, profileData } from './profile-data.ts';

const patience = 65;

/**
 * Where the pieces of the page are on the card. A piece inside another one comes before it, so that it is taken out
 * first.
 */
const pieces = {
  banner: '.profile-cover',
  identity: '.profile-showcase',
  links: '.profile-about .profile-links',
  about: '.profile-about',
  rotation: '.profile-rotation',
  history: '.verified-history',
  stickers: '.featured-sticker-shelf',
};

const box = (form: HTMLFormElement, name: string): boolean =>
  (form.elements.namedItem(name) as HTMLInputElement | null)?.checked === true;

export const chosenFile = (form: HTMLFormElement, name: string): File | undefined =>
  (form.elements.namedItem(name) as HTMLInputElement).files?.[0];

export type LiveCard = ReturnType<typeof createLiveCard>;

export const createLiveCard = (
  form: HTMLFormElement,
  state: State,
  draw: (profile: Profile, preview: boolean) => Markup,
) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasDrawn = false;
  /** Temporary addresses of the chosen files, by field. */
  const chosen = new Map<string, { file: File; url: string }>();

  const urlOf = (field: string): string | undefined => {
    const file = chosenFile(form, field);
    const known = chosen.get(field);
    if (known && known.file === file) return known.url;
    if (known) URL.revokeObjectURL(known.url);
    chosen.delete(field);
    if (!file) return undefined;
    const url = URL.createObjectURL(file);
    chosen.set(field, { file, url });
    return url;
  };

  const written = (stored: Profile): Profile => {
    const data = profileData(form, stored, state.profileOptions);
    const profile: Profile = {
      ...stored,
      ...data,
      portfolio: [],
      plans: [],
      scene: state.profileOptions?.scenes.find(({ id }) => id === data.profileSceneId) ?? null,
      history: (stored.history ?? []).slice(0, 5),
      book: (stored.book ?? []).filter(({ definition }) => definition.published !== false),
      links: data.links.filter(({ url }) => URL.parse(url)?.protocol === 'https:'),
      connections: Object.fromEntries(Object.entries(data.connections).filter(([, url]) => url)),
      adminVisibilityHints: {},
    };
    for (const [field, removal, picture] of pictureFields) {
      const url = box(form, removal) ? '' : urlOf(field);
      if (url !== undefined) profile[`${picture}Url`] = url;
    }
    return profile;
  };

  /** Copies the look of the drawn page to the card. */
  const takeLook = (card: HTMLElement, page: HTMLElement, undone: boolean): void => {
    const { font, frame } = card.dataset;
    for (const name of ['data-dark-font', 'data-dark-background', 'data-uncoloured'])
      card.toggleAttribute(name, page.hasAttribute(name));
    for (const { name, value } of page.attributes) if (name !== 'class') card.setAttribute(name, value);
    const ground = [...page.classList].find((name) => name.endsWith('-bg')) as string;
    if (!card.classList.contains(ground)) {
      card.classList.remove(...[...card.classList].filter((name) => name.endsWith('-bg')));
      card.classList.add(ground);
      card.dataset.background = ground.slice(0, -'-bg'.length);
    }
    if (!wasDrawn) return;
    if (font !== page.dataset.font)
      animateOnce(card.querySelector('.profile-name h2'), [{ opacity: 0.48 }, { opacity: 1 }], { duration: 170 });
    if (frame !== page.dataset.frame)
      animateOnce(card, [{ outline: '2px solid var(--profile-accent-color)' }, { outline: '1px solid #0000' }], {
        duration: undone ? 145 : 185,
      });
  };

  const takeArtwork = (card: HTMLElement, page: HTMLElement): void => {
    const [old, next] = [card, page].map((place) => place.querySelector<HTMLElement>(':scope > .profile-wallpaper'));
    if (old && old.getAttribute('src') === next?.getAttribute('src'))
      old.style.objectPosition = next.style.objectPosition;
    else {
      old?.remove();
      if (next) card.prepend(next);
    }
  };

  const redraw = (undone: boolean): void => {
    const card = form.querySelector<HTMLElement>('.kx-profile-edit-card');
    const { profile } = state.session;
    if (!card || !profile) return;
    const page = built(draw(written(profile), true)).firstElementChild as HTMLElement;
    const menu = card.querySelector('[name="profile-card-edit"][open]');
    const menuTop = menu?.getBoundingClientRect().top ?? 0;
    takeArtwork(card, page);
    for (const [part, selector] of Object.entries(pieces)) {
      const place = card.querySelector(`[data-live-part="${part}"]`) as HTMLElement;
      const piece = page.querySelector(selector);
      piece?.remove();
      for (const link of piece ? [piece, ...piece.querySelectorAll('a')] : []) {
        if (!(link instanceof HTMLAnchorElement)) continue;
        link.removeAttribute('href');
        link.tabIndex = -1;
      }
      if (!piece) place.replaceChildren();
      else if (!place.firstElementChild?.isEqualNode(piece)) place.replaceChildren(piece);
    }
    takeLook(card, page, undone);
    wasDrawn = true;
    // An open menu stays where it is in the window, even if the page above it has grown.
    if (menu) scrollBy({ top: menu.getBoundingClientRect().top - menuTop, behavior: 'instant' });
  };

  return {
    /**
     * Draws the card a moment later, so that several changes in a row are drawn once. A new card is filled at once,
     * before it is visible.
     */
    sync({ undone = false } = {}): void {
      clearTimeout(timer);
      const draw = () => {
        try {
          redraw(undone);
        } catch {
          // Half a word or half an address may not be valid. The card then keeps its last state without an error.
        }
      };
      if (wasDrawn) timer = setTimeout(draw, patience);
      else draw();
    },
    /** Moves the banner while its sliders are dragged. */
    syncBanner(): void {
      const [x, y] = ['bannerX', 'bannerY'].map((name) => (form.elements.namedItem(name) as HTMLInputElement).value);
      const banner = form.querySelector<HTMLElement>('[data-live-part="banner"] img');
      if (banner) banner.style.objectPosition = `${x}% ${y}%`;
    },
    clear(): void {
      clearTimeout(timer);
      for (const { url } of chosen.values()) URL.revokeObjectURL(url);
      chosen.clear();
    },
  };
};
