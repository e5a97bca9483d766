import { wayBackTo } from '../page/page-position.ts';
import { whileAwaited } from '../sync/writes.ts';

type Holdable = HTMLButtonElement | HTMLSelectElement | HTMLInputElement | HTMLFieldSetElement | HTMLFormElement;

/** What is held now, and whether it is to stay shut afterwards. */
const held = new WeakMap<Element, boolean>();

const shutBy = (control: Element) => (control instanceof HTMLFormElement ? 'inert' : 'disabled');

/**
 * Disables controls, or whole forms, while their write runs. Whoever had the focus there has it again afterwards: on
 * the control, on its copy where it was drawn again, or close by where it is gone.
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
    // What somebody else still holds cannot take the focus yet; they lead back to it.
    const isFree = focused && !held.has(focused);
    if (isFree && document.activeElement === document.body && location.hash === address) goBack?.();
  }
};

/** Disables or enables a button; one that is held stays so until its write has ended. */
export const setDisabled = (button: HTMLButtonElement | HTMLSelectElement, disabled: boolean): void => {
  if (held.has(button)) held.set(button, disabled);
  else button.disabled = disabled;
};

/** A held control is drawn again in place: it stays held, and is afterwards as its new markup wants it. */
export const keepDisabled = (control: Element, next: Element): void => {
  if (!held.has(control)) return;
  held.set(control, next.hasAttribute(shutBy(control)));
  next.toggleAttribute(shutBy(control), true);
  next.ariaBusy = 'true';
};

/** Whoever writes keeps the field, and on a phone the keyboard, while they press one of these buttons. */
export const keepFocusOnPress = (buttons: string): void =>
  document.addEventListener('mousedown', (event) => {
    const isWriting = document.activeElement?.matches('input, textarea, select, [data-rich-editor]');
    if (isWriting && event.target instanceof Element && event.target.closest(buttons)) event.preventDefault();
  });
