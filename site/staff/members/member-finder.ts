/** The dialog that finds one member among all, from any page of the Member Desk. */
import type { Api } from '../../kit/answers.ts';
import { liveMemberSearch, mountLiveMemberSearch } from '../../kit/forms/member-search.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, dialogFrame } from '../../kit/parts.ts';
import type { FoundMembers } from '../../records/member-desk-records.ts';
import { memberHref } from './desk-view.ts';

/**
 * Draws the closed dialog and its button without behaviour. `mountMemberFinder` finds them by
 * their data attributes, so the names must agree in both.
 */
export const memberFinder = (): Markup =>
  html`<div data-member-finder data-keep="finder">
    ${button('Find a member', { attributes: html`data-finder-open aria-haspopup="dialog"` })}
    <dialog class="page-dialog member-finder" aria-label="Find a member">
      <div>${dialogFrame({
        title: 'Find a member',
        body: liveMemberSearch('Search members'),
        foot: button('Close', { attributes: html`data-finder-close aria-label="Close member search"` }),
      })}</div>
    </dialog>
  </div>`;

interface Finding {
  api: Api;
  /** The results link to Access tabs. */
  access: boolean;
  /**
   * Put into the link of each result, so that the member's page can lead back to where the search
   * began.
   */
  returnTo: string;
  signal: AbortSignal;
}

/**
 * The edges count as inside: for a box from 100 to 500, a click at 100 is inside and one at 99 is
 * outside.
 */
const isOutside = (box: DOMRect, { clientX: x, clientY: y }: MouseEvent): boolean =>
  x < box.left || x > box.right || y < box.top || y > box.bottom;

/**
 * Does nothing if the button or the dialog is absent. The listeners on the window outlive the
 * page's elements, so they too depend on `signal` to be removed.
 */
export const mountMemberFinder = (root: Element, { api, access, returnTo, signal }: Finding): void => {
  const opener = root.querySelector<HTMLElement>('[data-finder-open]');
  const dialog = root.querySelector<HTMLDialogElement>('[data-member-finder] dialog');
  if (!opener || !dialog) return;

  const search = mountLiveMemberSearch<FoundMembers['items'][number]>(dialog, {
    // `URLSearchParams` encodes the typed text, so an `&` in it stays part of `q` and doesn't
    // start a new parameter.
    fetchMembers: (q, page) =>
      api<FoundMembers>(`/admin/members?${new URLSearchParams({ q, page: String(page), picker: 'members' })}`),
    memberRow: ({ id, name, username }) =>
      html`<a href="${memberHref(id, access ? 'access' : 'overview', returnTo)}"><strong>${name}</strong> <span class="muted">@${username}</span></a>`,
    signal,
  });

  /** A phone's keyboard covers part of the window, so the dialog uses only the rest. */
  const fitToViewport = (): void => {
    // Without a visual viewport the whole inner height is used, with a top of 0.
    dialog.style.setProperty('--finder-viewport-height', `${visualViewport?.height ?? innerHeight}px`);
    dialog.style.setProperty('--finder-viewport-top', `${visualViewport?.offsetTop ?? 0}px`);
  };
  // A closed dialog needs no fitting, because `open` measures again before it shows.
  const refit = () => dialog.open && fitToViewport();
  addEventListener('resize', refit, { signal });
  // Scrolling counts as well: the visible part can move, and change its top, without changing its
  // size.
  for (const type of ['resize', 'scroll']) visualViewport?.addEventListener(type, refit, { signal });

  // Every way of closing handled here goes through this function, so focus returns to the button,
  // without making the page jump to it.
  const close = (): void => {
    dialog.close();
    opener.focus({ preventScroll: true });
  };
  // The size is set before the dialog shows, so it doesn't appear at an old height. The search is
  // opened last, when the dialog can hold the focus.
  const open = (): void => {
    fitToViewport();
    dialog.showModal();
    search.open();
  };
  opener.addEventListener('click', open, { signal });
  dialog.addEventListener(
    'keydown',
    (event) => {
      // The browser's own closing is prevented so that `close` can do it and restore the focus.
      // Stopping the event keeps the same key press from handlers further out.
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      close();
    },
    { signal },
  );
  dialog.addEventListener(
    'click',
    (event) => {
      const target = event.target as Element;
      // A click on the backdrop has the dialog itself as its target, but so has one on the
      // dialog's padding. The position tells the two apart.
      const isBackdrop = target === dialog && isOutside(dialog.getBoundingClientRect(), event);
      if (isBackdrop || target.closest('a, [data-finder-close]')) close();
    },
    { signal },
  );
};
