/** The controls of the photo viewer: buttons, zoom, sharing, arrow keys, swipes, and keeping the focus inside. */
import { path } from '../../kit/answers.ts';
import { copyText } from '../../kit/page/copy.ts';

/**
 * What the controls need from the viewer. The listeners stay on the dialog whatever it shows, so
 * they ask `isShowing` before acting.
 */
interface Viewer {
  isShowing(): boolean;
  /** `control` is the name of the control that gets the focus afterwards. */
  step(by: number, control?: string): void;
  /**
   * `place` is an index in the whole group, while `step` counts from the current photo.
   */
  move(place: number, control: string): void;
}

const swipe = { least: 45, straightness: 1.5, tapAfter: 400 };
const arrows: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };
const focusable = 'button, a[href], input:not([type=hidden]), select, textarea, summary, [tabindex]';

/**
 * Matches the step buttons in the viewer's markup, and also serves as the control name for the
 * focus after a step.
 */
const stepButton = (by: number): string => `[data-photo-step="${by}"]`;

const toggleZoom = (button: HTMLElement): void => {
  // `aria-pressed` is the only record of the zoom. The swipe code reads it too, so it must stay
  // correct.
  const zooms = button.ariaPressed !== 'true';
  button.ariaPressed = String(zooms);
  button.ariaLabel = zooms ? 'Fit photo' : 'Zoom photo';
  const stage = button.parentElement as HTMLElement;
  // Scrolls to the middle: content 900 wide in a stage 300 wide gives (900 - 300) / 2 = 300.
  stage.scrollTo((stage.scrollWidth - stage.clientWidth) / 2, (stage.scrollHeight - stage.clientHeight) / 2);
};

const share = async (button: HTMLElement): Promise<void> => {
  const field = button.parentElement?.querySelector('input') as HTMLInputElement;
  field.hidden = false;
  // The link is shown and selected before the copying, so that it can still be copied by hand if
  // that fails.
  field.value = location.origin + path`/community/#/photo/${button.dataset.photoShare ?? ''}`;
  field.focus();
  field.select();
  const outcome = (await copyText(field.value)) ? 'Photo link copied.' : 'Copy the link below.';
  (button.nextElementSibling as HTMLElement).textContent = `${outcome} Its current visibility still applies.`;
};

const keepFocusInside = (dialog: HTMLElement, event: KeyboardEvent): void => {
  // Collected anew at each Tab, because buttons become disabled and the share field appears while
  // the dialog is open.
  const controls = [...dialog.querySelectorAll<HTMLElement>(focusable)].filter(
    (control) =>
      control.tabIndex >= 0 && !control.matches(':disabled') && control.checkVisibility({ visibilityProperty: true }),
  );
  // Going backwards, the first control is the end and the last one the start. Only a Tab on the
  // end is taken over; between the other controls the browser moves the focus itself.
  const [end, start] = event.shiftKey ? [controls[0], controls.at(-1)] : [controls.at(-1), controls[0]];
  if (document.activeElement !== end) return;
  event.preventDefault();
  start?.focus();
};

export const bindViewerControls = (dialog: HTMLElement, { isShowing, step, move }: Viewer): void => {
  let touched: Touch | undefined;
  // Minus infinity means no recent swipe, so the first tap passes the time check.
  let swipedAt = Number.NEGATIVE_INFINITY;

  const clicks: Record<string, (button: HTMLElement, event: Event) => unknown> = {
    '[data-photo-share]': share,
    '[data-photo-step]': ({ dataset }) => step(Number(dataset.photoStep), stepButton(Number(dataset.photoStep))),
    '[data-photo-index]': ({ dataset }) =>
      move(Number(dataset.photoIndex), `[data-photo-index="${dataset.photoIndex}"]`),
    '.kx-photo-zoom'(button, { timeStamp }) {
      // A swipe can end in a click on the zoom button. After a swipe at 1000 ms, a click at 1200
      // ms is ignored, since 200 is not above 400. The reset below lets the next tap count.
      if (timeStamp - swipedAt > swipe.tapAfter) toggleZoom(button);
      swipedAt = Number.NEGATIVE_INFINITY;
    },
  };
  dialog.addEventListener('click', (event) => {
    for (const [hook, run] of Object.entries(clicks)) {
      const button = isShowing() && (event.target as Element).closest<HTMLElement>(hook);
      if (button) run(button, event);
    }
  });

  dialog.addEventListener('keydown', (event) => {
    if (!isShowing()) return;
    if (event.key === 'Tab') keepFocusInside(dialog, event);
    const by = arrows[event.key];
    // Alt or Meta with an arrow belongs to the browser, for example to go back, and text fields
    // need the arrows for the cursor.
    const isTaken = event.defaultPrevented || event.altKey || event.metaKey;
    if (!by || isTaken || (event.target as Element).matches('input, textarea, select')) return;
    event.preventDefault();
    step(by, stepButton(by));
  });

  const passive = { passive: true };
  const begin = ({ touches, target }: TouchEvent): void => {
    // In a zoomed photo a finger scrolls, so no swipe starts there.
    const isOnStage = isShowing() && (target as Element).closest('.kx-photo-stage:not(:has([aria-pressed=true]))');
    // A second finger clears the start, so that a pinch is not taken for a swipe.
    touched = touches.length === 1 && isOnStage ? touches[0] : undefined;
  };
  const end = ({ changedTouches: [lifted], timeStamp }: TouchEvent): void => {
    const from = touched;
    touched = undefined;
    if (!from || !lifted) return;
    const across = lifted.clientX - from.clientX;
    const down = lifted.clientY - from.clientY;
    // With 60 across and 30 down the limit is max(45, 45), so it is a swipe. With 50 down the
    // limit is 75, and the movement counts as scrolling.
    if (Math.abs(across) <= Math.max(swipe.least, swipe.straightness * Math.abs(down))) return;
    swipedAt = timeStamp;
    // A finger moving left gives a negative `across` and so step 1, the next photo. No control is
    // named, as none was used.
    step(-Math.sign(across));
  };
  dialog.addEventListener('touchstart', begin, passive);
  dialog.addEventListener('touchend', end, passive);
};
