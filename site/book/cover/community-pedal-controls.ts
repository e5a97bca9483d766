/** Turning the knobs and moving the faders of a cover, by pointer and by keyboard. */
import type { CoverControls } from '../../records/book-design-records.ts';
import { type CoverSettingsNeeds, createCoverSettings } from './cover-settings.ts';

/**
 * One press, from pointer down to release. The values are taken at the press and stay as they are,
 * so later events are measured against the same start.
 */
interface Drag {
  input: HTMLInputElement;
  /**
   * Whoever was active at the press. If that has changed by the release, the writer ignores the
   * value instead of giving it to the next member.
   */
  member: string;
  pointer: number;
  x: number;
  y: number;
  /**
   * The value before the press. A knob turns from here, a lost pointer goes back to it, and a
   * release compares with it.
   */
  start: number;
  box: DOMRect;
}

/**
 * The whole range from 0 to 100 takes about 133 pixels of movement, and 40 pixels make 30 steps.
 */
const STEPS_PER_PIXEL = 0.75;

const isKnob = (input: HTMLInputElement): boolean => input.dataset.pedalType === 'knob';

/** A knob turns with the pointer's distance to the right and up; a fader is where the pointer is. */
const valueAt = ({ input, x, y, start, box }: Drag, { clientX, clientY }: PointerEvent): number =>
  isKnob(input) ? start + STEPS_PER_PIXEL * (clientX - x + y - clientY) : (100 * (box.bottom - clientY)) / box.height;

/**
 * Rounds and then holds the value between 0 and 100, so 81.6 becomes 82 and 130 becomes 100. The
 * input is the one place where the value is kept, and the custom property on its parent moves the
 * picture. Setting a value by script fires no input event, so drawing during a drag does not save
 * anything.
 */
const draw = (input: HTMLInputElement, value: number): void => {
  input.value = String(Math.min(100, Math.max(0, Math.round(value))));
  input.parentElement?.style.setProperty(isKnob(input) ? '--knob-value' : '--fader-value', input.value);
};

/** Handles every editable cover inside `root`, also those that are drawn later. */
export const createPedalControls = (root: HTMLElement, { save, ...needs }: CoverSettingsNeeds<CoverControls>) => {
  const writer = createCoverSettings<number>({
    ...needs,
    action: 'cover-controls',
    // The answer is a whole design, of which the caller gets just the controls. An answer without
    // them becomes an empty object.
    save: (member, design) => save(member, design.coverControls ?? {}),
  });
  // Without a member the writer takes the one active now, which suits the keyboard. A drag passes
  // the member of its press.
  const record = (input: HTMLInputElement, member?: string) =>
    writer.set(input.dataset.pedalControl ?? '', input.valueAsNumber, member);
  // The drag under way, at most one for all covers in this root.
  let drag: Drag | undefined;

  root.addEventListener('pointerdown', (event) => {
    // A cover drawn anew takes the old input out of the page, and the end of that drag may not
    // reach the root. Without this line the old drag would block the next ones.
    if (!drag?.input.isConnected) drag = undefined;
    const hit = (event.target as Element).closest('.kx-pedal-hit');
    // Keeps out second fingers, other buttons and a press during a running drag.
    if (!hit || drag || !event.isPrimary || event.button !== 0) return;
    const member = needs.active();
    if (!member) return;
    // Holds back the mouse events that would follow the press; the focus is set by hand below.
    event.preventDefault();
    const input = hit.previousElementSibling as HTMLInputElement;
    drag = {
      input,
      member,
      pointer: event.pointerId,
      x: event.clientX,
      y: event.clientY,
      start: input.valueAsNumber,
      box: hit.getBoundingClientRect(),
    };
    // After a drag the arrow keys carry on with the same control.
    input.focus({ preventScroll: true });
    // From here on the pointer's events go to this area even when it leaves the cover, and from
    // there they rise to the root.
    hit.setPointerCapture(event.pointerId);
    // A fader jumps to the pointer at once. A knob has not been moved yet, so it stays at its
    // start.
    draw(input, valueAt(drag, event));
  });

  // Passes on events of the pointer that began the drag and drops those of others, or those that
  // come when there is no drag. The two that end a drag clear it themselves.
  const whileDragging = (
    type: 'pointermove' | 'pointerup' | 'lostpointercapture',
    act: (drag: Drag, event: PointerEvent) => void,
  ) =>
    root.addEventListener(type, (event) => {
      if (drag?.pointer === event.pointerId) act(drag, event);
    });

  whileDragging('pointermove', (moved, event) => draw(moved.input, valueAt(moved, event)));
  whileDragging('pointerup', (ended, event) => {
    // Cleared first, because a release is followed by the loss of the capture. With the drag still
    // set, that event would put the old value back.
    drag = undefined;
    draw(ended.input, valueAt(ended, event));
    // A control that ends where it began causes no write.
    if (ended.input.valueAsNumber !== ended.start) record(ended.input, ended.member);
  });
  // Reached when the capture goes without a release, for example when the browser takes the
  // gesture over. The control returns to its start and nothing is saved.
  whileDragging('lostpointercapture', ({ input, start }) => {
    drag = undefined;
    draw(input, start);
  });

  // Serves the keyboard, which changes the input directly. The check on the data attribute leaves
  // other inputs inside the root alone.
  root.addEventListener('input', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || !target.dataset.pedalControl) return;
    draw(target, target.valueAsNumber);
    // Saved at each step, with no release to wait for. The writer gathers the steps made during a
    // write, so holding a key down does not start a request for each one.
    record(target);
  });

  // Whoever draws the cover needs this to lay unsaved values over the saved ones; otherwise a
  // redraw during a write would show the old position.
  return { settings: writer.settings };
};
