/**
 * Keeps controls clear of the header after the page has jumped. On narrow screens, also keeps the field in use above
 * the keyboard, and closes the menu after a choice.
 */
import { restAfterJumps } from './rest-clear.ts';

/**
 * Types that are not listed, such as checkboxes, do not count as typing.
 */
const textFields =
  'textarea, input:not([type]), input:is([type=text], [type=search], [type=email], [type=url], [type=number], [type=tel])';

const isTextField = (element: Element | null): element is HTMLElement =>
  element instanceof HTMLElement && (element.isContentEditable || element.matches(textFields));

export const mountCrewViewport = (surface: HTMLElement, sticky: HTMLElement, signal: AbortSignal): void => {
  restAfterJumps();
  const narrow = matchMedia('(width <= 800px), (height <= 500px)');
  const viewport = window.visualViewport;
  const body = document.body;
  let frame = 0;

  const update = () => {
    const focused = document.activeElement;
    const isTyping = narrow.matches && isTextField(focused);
    body.classList.toggle('crew-typing', isTyping);
    const height = viewport?.height ?? innerHeight;
    surface.style.setProperty('--crew-visible-height', `${Math.round(height)}px`);
    // Zooming in also shrinks the visual viewport, so the difference only counts at scale 1. With
    // a window 700 high and 400 visible, it is 300, which is taken for a keyboard; a field
    // reaching below 382 is then moved to the centre.
    const hasKeyboard = viewport?.scale === 1 && innerHeight - height > 120;
    if (!isTyping || !hasKeyboard) return;
    const { top, bottom } = focused.getBoundingClientRect();
    const visibleTop = viewport.offsetTop;
    if (top < visibleTop + 10 || bottom > visibleTop + height - 18) focused.scrollIntoView({ block: 'center' });
  };
  // Replaces a waiting update, so that a change of focus, which fires both focusout and focusin,
  // is measured once, after it has settled.
  const schedule = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(update);
  };
  document.addEventListener('focusin', schedule, { signal });
  document.addEventListener('focusout', schedule, { signal });
  viewport?.addEventListener('resize', schedule, { signal });
  narrow.addEventListener('change', schedule, { signal });
  // The signal removes the listeners, but not a waiting frame or the class on the body.
  signal.addEventListener('abort', () => {
    cancelAnimationFrame(frame);
    body.classList.remove('crew-typing');
  });
  // Measured later: doing it now would force a layout before the page is complete.
  schedule();

  const menu = () => sticky.querySelector<HTMLDetailsElement>('[data-crew-mobile-menu]');
  const close = () => menu()?.removeAttribute('open');
  sticky.addEventListener(
    'click',
    ({ target }) => {
      const chosen = (target as Element).closest('a, button');
      // Closes one frame later, so that the click is handled while the menu is still open.
      if (chosen && menu()?.contains(chosen)) requestAnimationFrame(close);
    },
    { signal },
  );
  surface.addEventListener(
    'keydown',
    (event) => {
      // Focus returns to the summary, since the links inside are hidden once the menu is closed.
      if (event.key !== 'Escape' || !menu()?.open) return;
      close();
      menu()?.querySelector('summary')?.focus();
    },
    { signal },
  );
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!menu()?.contains(target as Node)) close();
    },
    { signal },
  );
};
