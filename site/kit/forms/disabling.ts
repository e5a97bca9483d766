import { wayBackTo } from '../page/page-position.ts';
import { whileAwaited } from '../sync/writes.ts';

type Holdable = HTMLButtonElement | HTMLSelectElement | HTMLInputElement | HTMLFieldSetElement | HTMLFormElement;

/** The controls disabled at the moment, and whether each stays disabled afterwards. */
const held = new WeakMap<Element, boolean>();

const shutBy = (control: Element) => (control instanceof HTMLFormElement ? 'inert' : 'disabled');

/**
 * Disables controls, or whole forms, while their write runs. If one of them had the focus, it gets it back afterwards:
 * on the control, on its copy after a redraw, or nearby if it is gone.
 */
export const whileDisabled = async <Result>(
  controls: readonly Holdable[],
  work: () => Promise<Result>,
): Promise<Result> => {
  const { activeElement } = document;
  const focused = controls.some((control) => control.contains(activeElement)) ? (activeElement as HTMLElement) : null;
  const goBack = focused && wayBackTo(focused, focused.closest<HTMLElement>('dialog, main') ?? document.body);
  const address = location.hash;
  const mine = controls.filter((control) => !held.has(control));
  for (const control of mine) {
    held.set(control, control.hasAttribute(shutBy(control)));
    control.toggleAttribute(shutBy(control), true);
    control.ariaBusy = 'true';
  }
  try {
    return await whileAwaited(work);
  } finally {
    for (const control of mine) {
      control.toggleAttribute(shutBy(control), held.get(control));
      control.ariaBusy = null;
      held.delete(control);
    }
    // A control that another write still disables cannot take the focus; that write restores it.
    const isFree = focused && !held.has(focused);
    if (isFree && document.activeElement === document.body && location.hash === address) goBack?.();
  }
};

/**
 * Enables or disables a button. If a write is disabling it at the moment, this takes effect when the write has ended.
 */
export const setDisabled = (button: HTMLButtonElement | HTMLSelectElement, disabled: boolean): void => {
  if (held.has(button)) held.set(button, disabled);
  else button.disabled = disabled;
};

/**
 * Call it when a disabled control is redrawn in place: it stays disabled, and then gets the state of its new markup.
 */
export const keepDisabled = (control: Element, next: Element): void => {
  if (!held.has(control)) return;
  held.set(control, next.hasAttribute(shutBy(control)));
  next.toggleAttribute(shutBy(control), true);
  next.ariaBusy = 'true';
};

/** Pressing one of these buttons leaves the focus in the text field, so that a phone's keyboard stays open. */
export const keepFocusOnPress = (buttons: string): void =>
  document.addEventListener('mousedown', (event) => {
    const isWriting = document.activeElement?.matches('input, textarea, select, [data-rich-editor]');
    if (isWriting && event.target instanceof Element && event.target.closest(buttons)) event.preventDefault();
  });
