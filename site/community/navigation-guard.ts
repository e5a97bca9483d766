/** Asks before a link, another address or closing the page would lose typing that is not saved. */
import { decoded } from '../kit/answers.ts';
import { forgetTyping, hasTyping, mayDropTyping } from '../kit/forms/typing.ts';
import { refuseMove, watchMoves } from './refused-move.ts';

const isPageOf = (link: HTMLAnchorElement): boolean =>
  link.origin + link.pathname + link.search === location.origin + location.pathname + location.search;

/** Whether a click on a link leaves the page unchanged. */
const staysHere = (link: HTMLAnchorElement, event: MouseEvent): boolean =>
  event.ctrlKey ||
  event.metaKey ||
  event.shiftKey ||
  event.altKey ||
  link.target === '_blank' ||
  link.hasAttribute('download') ||
  // In a text editor, a click opens the dialog for the link.
  link.closest('[data-rich-editor]') !== null ||
  link.hash === location.hash ||
  (isPageOf(link) && /^#[^/]/.test(link.hash) && document.getElementById(decoded(link.hash.slice(1))) !== null);

/** Forms whose unsaved typing may be lost when the page is left. */
let givenUp: Element[] = [];

/** The page is being left, so this typing is forgotten. */
export const dropEdits = (): void => givenUp.forEach(forgetTyping);

/** The page was not left, so people are asked again the next time. */
export const keepEdits = (): void => {
  givenUp = [];
};

/**
 * Call it before any other listener is added, so that a refused move is stopped before a screen or the router reacts.
 * Returns the function that asks, for everything else that closes the page.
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
    // A form can have its own question.
    const question = forms[0]?.dataset.unsavedQuestion ?? 'Leave this page and discard unsaved edits?';
    if (!mayDropTyping(forms, question)) return false;
    givenUp.push(...forms);
    return true;
  };

  watchMoves();
  // People who continue to type have changed their mind about losing it.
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
      // By then, every other step that may keep the reader here has decided. If they are still here, they are asked
      // again.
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
