/**
 * The frame around every page of Crew HQ (the chrome). The page is inside it, so a screen can redraw its own section in
 * place.
 */
import { built, html } from '../../kit/markup.ts';
import { mountFolding } from './folding.ts';
import { areaName, type CrewChromeOptions, isStaffPage, workspaceChrome } from './header.ts';
import './crew-chrome.css';

const localTabs = '.production-subnav, .desk-tabs, .admin-tabs, .staff-mobile-nav';

const childrenOf = (parent: Element, selector: string): Element[] =>
  [...parent.children].filter((child) => child.matches(selector));

/** Returns the page's own section; creates one if the page has none. */
const pageIn = (root: HTMLElement): HTMLElement => {
  const own = root.querySelector<HTMLElement>(
    ':scope > :is(.work-space, .staff-desk-surface), :scope > .record-review-surface > .staff-desk-surface',
  );
  if (own) return own;
  const made = Object.assign(document.createElement('section'), { className: 'work-space' });
  made.append(...root.childNodes);
  return root.appendChild(made);
};

/** Moves the page's own navigation into the header. When the page redraws a piece, the moved one gets its content. */
const liftPieces = (page: HTMLElement, sticky: HTMLElement, signal: AbortSignal): void => {
  const pieces = () => [...page.querySelectorAll('.staff-mobile-nav'), ...childrenOf(page, localTabs)];
  const lifted = pieces();
  sticky.append(...lifted.filter((piece) => piece.matches('.staff-mobile-nav')));
  if (page.matches('[data-rehearsal-surface]'))
    sticky.append(built(html`<p class="rehearsal-header-tag">Rehearsal · practice data</p>`));
  sticky.append(...lifted.filter((piece) => !piece.matches('.staff-mobile-nav')));
  lifted.push(...childrenOf(page, '[data-specialist-nav]'));
  if (!lifted.length) return;

  const redrawn = new MutationObserver(() => {
    for (const piece of childrenOf(page, `${localTabs}, [data-specialist-nav]`)) {
      const moved = lifted.find((one) => one.ariaLabel === piece.ariaLabel && sticky.contains(one));
      if (!moved) continue;
      if (!moved.isEqualNode(piece)) moved.replaceChildren(...piece.childNodes);
      piece.remove();
    }
  });
  redrawn.observe(page, { childList: true });
  signal.addEventListener('abort', () => redrawn.disconnect());
};

/** Adds an optional part once its code has loaded. If that fails, the page works without it. */
const addLater = <Module>(code: Promise<Module>, use: (code: Module) => void): void => {
  code.then(use, () => {});
};

/** Ends when `signal` does. */
export const mountWorkspaceChrome = (root: HTMLElement, options: CrewChromeOptions, signal: AbortSignal): void => {
  const page = pageIn(root);
  const single = page.querySelector<HTMLElement>('[data-staff-single-route]')?.dataset;
  const header = workspaceChrome({
    ...options,
    eventId: options.show?.id ?? page.dataset.workEvent,
    staffHref: single?.staffSingleRoute,
    staffSection: single?.staffSingleTitle,
  });
  const kind = isStaffPage(options) ? 'kx-staff-navigation' : options.show ? 'kx-show-navigation' : '';
  const surface = built(
    html`<div class="production-workspace kx-redesign-workspace"><div class="production-sticky ${kind}">${header}</div></div>`,
  ).firstElementChild as HTMLElement;
  const sticky = surface.firstElementChild as HTMLElement;
  const content = [...root.childNodes];
  root.append(surface);
  surface.append(...content);

  liftPieces(page, sticky, signal);
  addLater(import('./menus.ts'), ({ mountMenus }) => mountMenus(sticky, signal));
  mountFolding(
    sticky,
    [
      [`${areaName(options)} pages`, childrenOf(sticky, `:is(${localTabs}):not(.show-workspace-tabs)`)],
      ['Specialist work', childrenOf(page, '[data-specialist-nav]')],
      ['Workspace tools', [...sticky.querySelectorAll('.production-tools')]],
    ],
    signal,
  );
  addLater(import('../shared/crew-viewport.ts'), ({ mountCrewViewport }) => {
    if (!signal.aborted) mountCrewViewport(surface, sticky, signal);
  });

  // Set on the root element, so that scrolling to an element stops below the header.
  const measured = new ResizeObserver(() =>
    document.documentElement.style.setProperty('--crew-header-height', `${sticky.offsetHeight}px`),
  );
  measured.observe(sticky);
  signal.addEventListener('abort', () => measured.disconnect());

  root.addEventListener(
    'keydown',
    (event) => {
      const search = sticky.querySelector<HTMLElement>('[data-production-search-link]');
      if (!search || !(event.ctrlKey || event.metaKey) || event.key.toLowerCase() !== 'k') return;
      event.preventDefault();
      search.click();
    },
    { signal },
  );
};
