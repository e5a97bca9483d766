/** The field for rich text: a formatted box, with a hidden text area that contains the stored form. */
import { fill, html, type Markup, nothing } from '../markup.ts';
import { richText, textLink } from '../widgets/rich-text.ts';
import { goToField } from './field-messages.ts';
import { editorText } from './rich-text-writer.ts';

/** `extra` has attributes for the hidden text area, such as its maximum length or `required`. */
export const formattedField = (name: string, label: string, value: string | null = '', extra = nothing): Markup => {
  // Drawing any field sets up the page's listeners. They sit on the document, so it doesn't matter
  // that this runs before the markup is on the page.
  installFormatting();
  return html`<div class="formatted-field">
    <span class="formatted-label">${label}</span>
    <textarea name="${name}" hidden aria-hidden="true" tabindex="-1" ${extra}>${'\n'}${value}</textarea>
    <div class="format-toolbar" role="group" aria-label="Text formatting">
      <button type="button" data-format="bold" aria-label="Bold text"><b>B</b></button>
      <button type="button" data-format="italic" aria-label="Italic text"><i>I</i></button>
      <button type="button" data-format="link">link</button>
    </div>
    <div class="rich-editor formatted-copy" data-rich-editor="${name}" contenteditable="true" role="textbox" aria-multiline="true" aria-label="${label}" spellcheck="true">${richText(value)}</div>
    <fieldset class="format-link-editor" aria-label="Link" hidden disabled>
      <label>Link text<input type="text" data-link-label maxlength="200" autocomplete="off"></label>
      <label>Link URL<input type="url" data-link-url placeholder="https://" maxlength="2000" autocomplete="off"></label>
      <div class="actions">
        <button type="button" class="pill" data-format="insert-link">save link</button>
        <button type="button" class="text-button" data-format="remove-link">remove link</button>
        <button type="button" class="text-button" data-format="cancel-link">cancel</button>
      </div>
      <p class="form-error" role="alert" data-link-error></p>
    </fieldset>
    <small class="muted">Select text to add bold, italics or a link.</small>
    <p class="form-error" role="alert" data-format-error></p>
  </div>`;
};

/* ---- Behaviour of the box ---- */

const fieldOf = (target: unknown): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>('.formatted-field') : null;

/**
 * The cast hides a missing element: a hook that no longer matches the markup in `formattedField`
 * gives null here and fails at the caller.
 */
const part = <Kind extends HTMLElement>(field: HTMLElement, hook: string): Kind =>
  field.querySelector<Kind>(hook) as Kind;
const boxOf = (field: HTMLElement) => part(field, '[data-rich-editor]');
const storeOf = (field: HTMLElement) => part<HTMLTextAreaElement>(field, 'textarea');
const labelOf = (field: HTMLElement) => part<HTMLInputElement>(field, '[data-link-label]');
const addressOf = (field: HTMLElement) => part<HTMLInputElement>(field, '[data-link-url]');

/**
 * The toolbar and the link inputs belong to the field but not to the box, so `fieldOf` alone can't
 * tell typing in the box from typing in the link editor.
 */
const isInBox = (target: unknown): boolean =>
  target instanceof Element && Boolean(target.closest('[data-rich-editor]'));

/** The last selection in each box, and the link whose editor is open. */
const selections = new WeakMap<HTMLElement, Range>();
/**
 * Both maps are weak and keyed by the field's element, so a field that is drawn anew starts
 * without entries and the old ones can be collected.
 */
const editedLinks = new WeakMap<HTMLElement, HTMLAnchorElement>();

/**
 * Runs on each selection change in the page. Selections outside a box are ignored, so the last one
 * in the box outlives a move to the link inputs, and `returnToBox` can restore it.
 */
const rememberSelection = (): void => {
  const selection = getSelection();
  if (!selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  const around = range.commonAncestorContainer;
  // A caret inside words has a text node as its container, which has no `closest`.
  const element = around instanceof Element ? around : around.parentElement;
  const field = isInBox(element) && fieldOf(element);
  // The selection may go on changing its own range, so a copy is kept.
  if (field) selections.set(field, range.cloneRange());
};

const select = (range: Range): void => {
  const selection = getSelection();
  // Browsers ignore `addRange` while another range is selected, so the old one must go first.
  selection?.removeAllRanges();
  selection?.addRange(range);
};

const presentRange = (): Range => (getSelection() as Selection).getRangeAt(0);

/** The selected text on one line. Only the selection knows where its lines end. */
const selectedWords = (range?: Range): string => {
  if (!range) return '';
  // A lasting side effect: the range stays selected afterwards. `saveLink` relies on this, since
  // its commands act on the selection.
  select(range);
  return String(getSelection()).replace(/\s+/g, ' ').trim();
};

/** Restores the selection in the box, or moves the caret to its end. */
const returnToBox = (field: HTMLElement): Range => {
  const box = boxOf(field);
  let range = selections.get(field);
  if (!range || !box.contains(range.commonAncestorContainer)) {
    range = document.createRange();
    range.selectNodeContents(box);
    // Without an argument, this collapses to the end, not the start.
    range.collapse();
  }
  // Focus comes first, because focusing can place the caret by itself and undo a selection made
  // earlier.
  box.focus();
  select(range);
  return range;
};

/**
 * Browsers apply `maxlength` to what a user types, not to values set by script, so the limit is
 * checked here. It counts the stored form: bold “show” is stored as `**show**` and takes 8
 * characters, not 4.
 */
const checkLength = (field: HTMLElement): void => {
  const { value, maxLength } = storeOf(field);
  // `maxLength` is -1 when the text area has no limit.
  const isLong = maxLength >= 0 && value.length > maxLength;
  storeOf(field).setCustomValidity(isLong ? 'Shorten this text before saving.' : '');
  const words = isLong ? `This text is over the ${maxLength} character limit.` : '';
  const line = part(field, '[data-format-error]');
  // The line is an alert, so writing the same words again at each key press could have them read
  // out again.
  if (line.textContent !== words) line.textContent = words;
};

/**
 * Carries the box to the text area; `redraw` goes the other way. Anything that changes the box
 * must end here, or the form sends the old text.
 */
const sync = (field: HTMLElement): void => {
  const store = storeOf(field);
  store.value = editorText(boxOf(field));
  checkLength(field);
  // Setting a value by script raises no event, so listeners are told here. The event starts at the
  // text area, outside the box, so it doesn't lead back into `sync`.
  store.dispatchEvent(new Event('input', { bubbles: true }));
};

const redraw = (field: HTMLElement): void => {
  fill(boxOf(field), richText(storeOf(field).value));
  checkLength(field);
};

/* ---- Links ---- */

const showLinkEditor = (field: HTMLElement, shown: boolean): void => {
  const editor = part<HTMLFieldSetElement>(field, '.format-link-editor');
  editor.hidden = !shown;
  // An invalid address in a closed link editor must not block the form.
  editor.disabled = !shown;
  part(field, '[data-link-error]').textContent = '';
};

const openLinkEditor = (field: HTMLElement, link?: HTMLAnchorElement | null): void => {
  if (link) editedLinks.set(field, link);
  else editedLinks.delete(field);
  // Must come before the focus below: an input in a hidden, disabled fieldset can't take it.
  showLinkEditor(field, true);
  labelOf(field).value = link?.textContent || selectedWords(selections.get(field));
  addressOf(field).value = link?.getAttribute('href') ?? '';
  // The defaults record what the editor opened with. `saveTypedLinks` compares against them to see
  // whether anything was typed.
  for (const input of [labelOf(field), addressOf(field)]) input.defaultValue = input.value;
  part(field, '[data-format="remove-link"]').hidden = !link;
  addressOf(field).focus();
};

const editedLink = (field: HTMLElement): HTMLAnchorElement | undefined => {
  const link = editedLinks.get(field);
  // The link may have been deleted or redrawn while its editor was open; it then counts as a new
  // link.
  return link?.isConnected ? link : undefined;
};

const saveLink = (field: HTMLElement): void => {
  const words = labelOf(field).value.trim();
  // When `textLink` gives nothing for the address, the editor stays open and enabled, which is how
  // `saveTypedLinks` knows that saving failed.
  const address = textLink(addressOf(field).value.trim());
  if (!words || !address) {
    part(field, '[data-link-error]').textContent = 'Add link text and a complete HTTPS URL.';
    return;
  }
  const range = returnToBox(field);
  const known = editedLink(field);
  // An existing link is replaced whole, whatever part of it was selected.
  if (known) range.selectNodeContents(known);
  // Only commands can be undone. After any other change, Undo would damage the text around it.
  if (selectedWords(range) !== words) {
    document.execCommand('insertText', false, words);
    const { endContainer, endOffset } = presentRange();
    // Inserting leaves the caret behind the new words, so they are found by counting back: for
    // “Tickets” with the caret at 12, the range is 5 to 12. It is selected so that `createLink`
    // covers just these words.
    range.setStart(endContainer, endOffset - words.length);
    range.setEnd(endContainer, endOffset);
    select(range);
  }
  document.execCommand('createLink', false, address);
  const last = presentRange().endContainer;
  const link = (last instanceof Element ? last : last.parentElement)?.closest('a');
  if (link) {
    // The command sets only the address. This attribute lives in the box alone, as the stored text
    // keeps nothing of a link but its words and address.
    link.rel = 'noopener noreferrer nofollow ugc';
    // Leaves the caret behind the link instead of keeping its words selected, where the next key
    // would replace them.
    range.setStartAfter(link);
    range.collapse(true);
    select(range);
  }
  showLinkEditor(field, false);
  sync(field);
};

const removeLink = (field: HTMLElement): void => {
  const link = editedLink(field);
  // Closing restores the old selection, so it must come before the link is selected for `unlink`.
  // The link is looked up beforehand.
  closeLinkEditor(field);
  if (link) {
    const range = document.createRange();
    range.selectNodeContents(link);
    select(range);
    document.execCommand('unlink');
  }
  sync(field);
};

const closeLinkEditor = (field: HTMLElement): void => {
  showLinkEditor(field, false);
  returnToBox(field);
};

/** Saves a link that was typed, but not saved, before a button of the form is pressed: it would be lost. */
const saveTypedLinks = (event: MouseEvent): void => {
  const pressed = (event.target as Element).closest('button');
  // Buttons inside a field, such as “cancel”, handle the link editor themselves.
  if (!pressed?.form || fieldOf(pressed)) return;
  // Closed editors are disabled, so this finds just the open ones.
  for (const editor of pressed.form.querySelectorAll<HTMLFieldSetElement>('.format-link-editor:enabled')) {
    const field = fieldOf(editor) as HTMLElement;
    // A link that was only opened may have been deleted since.
    const isTyped = [labelOf(field), addressOf(field)].some(({ value, defaultValue }) => value !== defaultValue);
    if (!isTyped || !addressOf(field).value.trim()) continue;
    saveLink(field);
    // `saveLink` may have moved the focus into the box.
    pressed.focus();
    // The button that goes on may also be one for a preview.
    if (editor.disabled || !(pressed.type === 'submit' || pressed.matches('.primary'))) continue;
    // The address was refused, so the press is stopped and the user is taken to the address.
    event.preventDefault();
    // Otherwise the menu around the field would close.
    event.stopImmediatePropagation();
    goToField(addressOf(field));
  }
};

/**
 * The keys match the `data-format` values of the buttons. Bold and italic need no `sync` of their
 * own: the browser raises an input event for the command, and the listener for the box syncs.
 */
const commands: Record<string, (field: HTMLElement) => void> = {
  bold: (field) => {
    returnToBox(field);
    document.execCommand('bold');
  },
  italic: (field) => {
    returnToBox(field);
    document.execCommand('italic');
  },
  link: (field) => {
    // A selection that reaches beyond a link has its common container outside it, and so opens the
    // editor for a new link.
    const around = selections.get(field)?.commonAncestorContainer;
    const element = around instanceof Element ? around : around?.parentElement;
    openLinkEditor(field, isInBox(element) ? element?.closest('a') : undefined);
  },
  'insert-link': saveLink,
  'remove-link': removeLink,
  'cancel-link': closeLinkEditor,
};

/* ---- Events ---- */

const onClick = (event: MouseEvent): void => {
  const field = fieldOf(event.target);
  if (!field) return;
  const target = event.target as Element;
  const link = isInBox(target) && target.closest('a');
  if (link) {
    event.preventDefault();
    // Selecting the whole link makes it the place that `returnToBox` goes back to when the editor
    // closes.
    const range = document.createRange();
    range.selectNodeContents(link);
    selections.set(field, range);
    openLinkEditor(field, link);
  }
  // The label is a plain span, so a click on it wouldn't focus the box by itself.
  if (target.closest('.formatted-label')) boxOf(field).focus();
  commands[target.closest<HTMLElement>('[data-format]')?.dataset.format ?? '']?.(field);
};

const onKey = (event: KeyboardEvent): void => {
  const field = event.target instanceof HTMLInputElement && fieldOf(event.target);
  // Only the link inputs are input elements here. Enter in the box, a div, keeps its usual
  // meaning.
  if (!field || (event.key !== 'Enter' && event.key !== 'Escape')) return;
  // Enter in an input would otherwise submit the form around it.
  event.preventDefault();
  event.stopPropagation();
  if (event.key === 'Enter') saveLink(field);
  else closeLinkEditor(field);
};

let installed = false;

/** Handles every formatted field of the page. Called when the first one is drawn. */
export const installFormatting = (): void => {
  if (installed) return;
  installed = true;
  const inBox = <Name extends keyof DocumentEventMap>(
    name: Name,
    run: (event: DocumentEventMap[Name], field: HTMLElement) => void,
  ) =>
    document.addEventListener(name, (event) => {
      const field = isInBox(event.target) && fieldOf(event.target);
      if (field) run(event, field);
    });
  document.addEventListener('selectionchange', rememberSelection);
  document.addEventListener('click', onClick);
  // Listens in the capture phase, so a typed link is in the text area before the button's own
  // handlers run or the form is sent.
  document.addEventListener('click', saveTypedLinks, true);
  document.addEventListener('keydown', onKey);
  document.addEventListener('mousedown', (event) => {
    // Pressing a formatting button leaves focus and selection in the box.
    if (event.target instanceof Element && event.target.closest('.format-toolbar')) event.preventDefault();
  });
  inBox('input', (_, field) => sync(field));
  // Text from elsewhere comes in by pasting, which keeps only its plain text.
  inBox('drop', (event) => event.preventDefault());
  inBox('beforeinput', (event) => {
    // Prevent underlining and other formats that cannot be stored.
    if (/^format(?!Bold|Italic)/.test(event.inputType)) event.preventDefault();
  });
  inBox('paste', (event) => {
    event.preventDefault();
    // A picture has no text. Inserting nothing would delete what is selected.
    const text = event.clipboardData?.getData('text/plain');
    if (text) document.execCommand('insertText', false, text);
  });
  // Here the text area already has the restored text, and only the box has to follow.
  document.addEventListener('kx-typing-restored', (event) => {
    const field = event.target instanceof HTMLTextAreaElement && fieldOf(event.target);
    if (field) redraw(field);
  });
  document.addEventListener('kx:set-formatted-value', (event) => {
    const field = fieldOf(event.target);
    if (!field) return;
    const store = storeOf(field);
    // Without a value in the event, the box is simply drawn again from the stored text.
    store.value = event.detail?.value ?? store.value;
    redraw(field);
    store.dispatchEvent(new Event('input', { bubbles: true }));
  });
};
