/** Asks before a link, another address or leaving the site would drop what somebody typed and did not save. */
import { decoded } from '../kit/answers.ts';
import { forgetTyping, hasTyping, mayDropTyping } from '../kit/forms/typing.ts';
import { refuseMove, watchMoves } from './refused-move.ts';

const isPageOf = (link: HTMLAnchorElement): boolean =>
  link.origin + link.pathname + link.search === location.origin + location.pathname + location.search;

/** Whether a click on a link leaves everything on the page as it is. */
const staysHere = (link: HTMLAnchorElement, event: MouseEvent): boolean =>
  event.ctrlKey ||
  event.metaKey ||
  event.shiftKey ||
  event.altKey ||
  link.target === '_blank' ||
  link.hasAttribute('download') ||
  // There a click opens the link editor.
  link.closest('[data-rich-editor]') !== null ||
  link.hash === location.hash ||
  (isPageOf(link) && /^#[^/]/.test(link.hash) && document.getElementById(decoded(link.hash.slice(1))) !== null);

/** Forms whose edits may go when the page is left. */
let givenUp: Element[] = [];

/** Nobody keeps the page: the edits that were given up go with it. */
export const dropEdits = (): void => givenUp.forEach(forgetTyping);

/** The page stays after all: its edits are asked about again. */
export const keepEdits = (): void => {
  givenUp = [];
};

/**
 * Mounted before any other listener, so that a refusal is known before a screen or the router acts. Gives the
 * question itself, for whatever else takes the page away.
 */
export const mountNavigationGuard = (guarded: () => readonly string[]): (() => boolean) => {
  const unsaved = (): HTMLElement[] =>
    guarded().length
      ? [...document.querySelectorAll<HTMLElement>(guarded().join())].filter(
          (form) => hasTyping(form) && !form.closest('dialog:not([open])') && !givenUp.includes(form),
        )
      : [];

  const mayLeave = (): boolean => {
    const forms = unsaved();
    // A form may have its own words for it.
    const question = forms[0]?.dataset.unsavedQuestion ?? 'Leave this page and discard unsaved edits?';
    if (!mayDropTyping(forms, question)) return false;
    givenUp.push(...forms);
    return true;
  };

  watchMoves();
  // Whoever types on has not left, and has not given that up.
  for (const type of ['input', 'change']) document.addEventListener(type, keepEdits, true);
  document.addEventListener(
    'click',
    (event) => {
      const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href]') : null;
      if (!link || staysHere(link, event)) return;
      keepEdits();
      if (mayLeave()) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
  addEventListener(
    'hashchange',
    (event) => {
      const leaves = mayLeave();
      // Whoever else may keep the page has decided by then; what stands on it is asked about again.
      setTimeout(keepEdits);
      if (leaves) return;
      event.stopImmediatePropagation();
      refuseMove(event);
    },
    true,
  );
  addEventListener('beforeunload', (event) => {
    if (unsaved().length) event.preventDefault();
  });
  return mayLeave;
};
