/**
 * Positions the open menus of the live card: beside the part they change, inside the card, and not covered by bars or
 * the on-screen keyboard.
 */

interface Edges {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

const gap = 6;
const margin = 8;
/** If there is less space than this below, the menu opens above when there is more. */
const comfortable = 170;

export const placePopover = (anchor: Edges, card: Edges, free: Edges, isNarrow: boolean) => {
  const roomAbove = Math.max(0, anchor.top - gap - free.top);
  const roomBelow = Math.max(0, free.bottom - gap - anchor.bottom);
  const above = roomBelow < comfortable && roomBelow < roomAbove;
  const left = Math.max(card.left + gap, free.left + margin);
  const right = Math.min(card.right - gap, free.right - margin);
  const width = Math.floor(Math.max(0, Math.min(350, right - left)));
  const room = Math.min(above ? roomAbove : roomBelow, isNarrow ? 220 : 270);
  return {
    above,
    x: Math.round(Math.max(left, Math.min(anchor.left, right - width)) - anchor.left),
    width,
    height: Math.max(64, Math.floor(room)),
  };
};

const edgesOf = (selector: string): DOMRect | undefined => document.querySelector(selector)?.getBoundingClientRect();

/** The part of the window that is not covered by bars or the keyboard. */
const freeSpace = (isNarrow: boolean): Edges => {
  const view = window.visualViewport;
  const viewTop = view?.offsetTop ?? 0;
  const left = view?.offsetLeft ?? 0;
  const viewBottom = viewTop + (view?.height ?? innerHeight);
  const right = left + (view?.width ?? document.documentElement.clientWidth);
  const tabs = isNarrow ? edgesOf('#community-nav') : undefined;
  const tabsOnTop = tabs && tabs.top >= viewTop - 10 && tabs.top <= viewTop + 100;
  const tabsBelow = tabs && tabs.top > viewTop + 100 && tabs.bottom >= viewBottom - 10;
  const top = Math.max(viewTop, edgesOf('.topbar')?.bottom ?? 0, tabsOnTop ? tabs.bottom : 0) + margin;
  const floor = tabsBelow ? tabs.top : viewBottom;
  const bar = edgesOf('.kx-profile-save');
  const barIsDocked = bar && bar.top > top && bar.top < floor && bar.bottom >= floor - 24;
  return { top, left, right, bottom: (barIsDocked ? bar.top : floor) - margin };
};

const place = (menu: HTMLElement, card: Element): void => {
  const isNarrow = (window.visualViewport?.width ?? innerWidth) <= 760;
  const { above, x, width, height } = placePopover(
    menu.getBoundingClientRect(),
    card.getBoundingClientRect(),
    freeSpace(isNarrow),
    isNarrow,
  );
  menu.style.setProperty('--popover-x', `${x}px`);
  menu.style.setProperty('--popover-width', `${width}px`);
  menu.style.setProperty('--popover-height', `${height}px`);
  menu.toggleAttribute('data-popover-above', above);
};

/** Positions every open menu of the card, until the signal ends it. */
export const mountCardPopovers = (form: HTMLElement, signal: AbortSignal): void => {
  let following: AbortController | undefined;
  const follow = (menu: HTMLElement, card: Element) => {
    following?.abort();
    following = new AbortController();
    const listening = { signal: AbortSignal.any([signal, following.signal]), passive: true };
    const again = () => place(menu, card);
    for (const view of [window, window.visualViewport])
      for (const event of ['scroll', 'resize']) view?.addEventListener(event, again, listening);
    // A choice in the menu can make the card longer and so move the menu.
    const growth = new ResizeObserver(again);
    growth.observe(card);
    listening.signal.addEventListener('abort', () => growth.disconnect());
  };
  form.addEventListener(
    'toggle',
    ({ target }) => {
      const menu = target as HTMLDetailsElement;
      const card = menu.closest('.kx-profile-edit-card');
      if (!card || !menu.matches('[name="profile-card-edit"]')) return;
      if (menu.open) follow(menu, card);
      else if (!card.querySelector('[name="profile-card-edit"][open]')) following?.abort();
    },
    { capture: true, signal },
  );
};
