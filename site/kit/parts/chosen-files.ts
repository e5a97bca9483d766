/** "Remove file" below a field that holds one: browsers keep a chosen file when their file chooser is closed again. */
import { fieldMounts } from '../forms/field-mounts.ts';
import { forgetTyping } from '../forms/typing.ts';
import { built } from '../markup.ts';
import { button } from './buttons.ts';

/** A redraw takes the button out of the page; the same one is put back, so that it can keep the focus. */
const buttons = new WeakMap<HTMLInputElement, HTMLElement>();

const buttonFor = (field: HTMLInputElement): HTMLElement => {
  const made = built(button('', { name: 'remove-file', small: true })).firstElementChild as HTMLElement;
  made.addEventListener('click', () => {
    emptyFileField(field);
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
    forgetTyping(field.parentElement as Element);
    // The message was about the file.
    field.form?.querySelector('.form-error')?.replaceChildren();
    field.focus();
  });
  buttons.set(field, made);
  return made;
};

/** Adds or removes the button, depending on whether a file is chosen. */
const offerRemoval = (field: HTMLInputElement): void => {
  const count = field.files?.length ?? 0;
  if (!count) {
    buttons.get(field)?.remove();
    return;
  }
  const offered = buttons.get(field) ?? buttonFor(field);
  offered.textContent = count > 1 ? 'Remove files' : 'Remove file';
  // Inside the label, the button would be part of the field's name.
  const place = field.closest('label') ?? field;
  if (place.nextElementSibling !== offered) place.after(offered);
};

/** Empties a file field. Browsers send no event when code does this, so the button is updated here. */
export const emptyFileField = (field: HTMLInputElement): void => {
  // Setting `value` would also empty the list that an undo has kept.
  field.files = new DataTransfer().files;
  offerRemoval(field);
};

const offerIn = (root: ParentNode): void =>
  root.querySelectorAll<HTMLInputElement>('[type=file]').forEach(offerRemoval);

fieldMounts.add(offerIn);
for (const type of ['input', 'change', 'kx-typing-restored'])
  document.addEventListener(type, ({ target }) => {
    if (target instanceof HTMLInputElement && target.type === 'file') offerRemoval(target);
  });
// The event comes before the fields are reset.
document.addEventListener('reset', ({ target }) => setTimeout(() => offerIn(target as HTMLFormElement)));
