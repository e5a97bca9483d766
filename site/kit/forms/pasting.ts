/**
 * What browsers change in a pasted text without a word: they cut it at the field's `maxlength`, join its lines in a field
 * of one line, and take the digits of anything as a number. "−7" becomes 7, and the cells "12" and "15" become 1215.
 */
import { clearInvalid, describeInvalid } from './field-messages.ts';

/** Texts from a chat have characters that nobody sees. In a link or a username, they make it another one. */
const unseen = /[\u00AD\u200B\u200E\u200F\u202A-\u202E\u2060-\u2069\uFEFF]/g;

/** Perhaps with a currency or a unit beside it, but not with another number. */
const oneNumber = /^[^\d-]*?(-?)\p{Sc}?(\d+(?:[, \u00a0\u202f]\d{3})*(?:\.\d+)?|(?<![\p{L}.])\.\d+)\D*$/u;

const dash = /[‐-―−]/;

const letter = /\p{L}/u;

/** Otherwise, "2 weeks" in a field for days would be 2 days without a word. */
const onlyNumber = 'Only a number fits: words and units are left out.';

const kinds = ['textarea', 'text', 'number', 'url', 'email', 'tel'];

/** The text as the field can take it, and what to say about it. */
const fitted = ({ localName, type }: HTMLInputElement, pasted: string): [text: string, message: string] => {
  // Inserting a text of many lines would take seconds. A list of links is short.
  const text = localName === 'textarea' && pasted.length > 1000 ? pasted : pasted.replace(unseen, '');
  if (localName === 'textarea') return [text, ''];
  if (type === 'number') {
    const [, sign = '', digits] = oneNumber.exec(text.replace(dash, '-')) ?? [];
    if (!digits) return ['', 'Enter one number, like 12 or -7.'];
    return [sign + digits.replace(/[^\d.]/g, ''), letter.test(text) ? onlyNumber : ''];
  }
  const lines = text.split(/[ ,]*[\n\t]\s*/).filter(Boolean);
  const message = `This field takes one line: ${lines.length} were joined with commas.`;
  const line = lines.join(', ');
  // Browsers ignore a plain blank beside an address, but not the non-breaking one that web pages have there.
  return [type === 'email' || type === 'url' ? line.trim() : line, lines.length > 1 ? message : ''];
};

const insert = (event: Event, written = ''): void => {
  const field = event.target as HTMLInputElement;
  const pasted = written.replace(/\r\n?/g, '\n');
  if (!pasted || field.readOnly || !kinds.includes(field.type)) return;
  const [text, joined] = fitted(field, pasted);
  const replaced = (field.selectionEnd ?? 0) - (field.selectionStart ?? 0);
  const lost = field.maxLength > 0 ? field.value.length - replaced + text.length - field.maxLength : 0;
  const message = lost > 0 ? `Only ${field.maxLength} characters fit: the last ${lost} were left out.` : joined;
  if (text !== pasted) {
    event.preventDefault();
    // After a drop, the focus is still where the text was.
    field.focus();
    // Unlike a new `value`, this can be undone.
    if (text) document.execCommand('insertText', false, text);
  }
  // Shortly after the `input` event, the field's earlier message is removed.
  if (message) setTimeout(describeInvalid, 100, field, message);
};

document.addEventListener('paste', (event) => insert(event, event.clipboardData?.getData('text/plain')), true);

/** Characters that the browser has ignored at the cursor of a number field. */
let ignored = '';

// A busy page learns late that the cursor has moved: after "12 people", an 8 in the next field would be -8.
for (const type of ['selectionchange', 'focusin'])
  document.addEventListener(type, () => {
    ignored = '';
  });

/** Browsers ignore letters and long dashes: "2 or 3" would be 23, and "40–60" 4060. With a "-", they refuse both. */
const keepApart = (event: InputEvent, typed: string): void => {
  const field = event.target as HTMLInputElement;
  // The one letter that they take: "3 men, 2 women" would be 3e2, which is 300.
  if (/e/i.test(typed)) event.preventDefault();
  if (dash.test(typed)) {
    event.preventDefault();
    document.execCommand('insertText', false, '-');
  } else if (/\d/.test(typed)) {
    // A comma or a blank alone groups thousands.
    const isOneNumber = /^[,\s]?$/.test(ignored) || !field.value;
    // Two, as one alone would make a number negative that replaces a selected one.
    if (!isOneNumber) document.execCommand('insertText', false, '--');
    ignored = '';
  } else if (!/[.+-]/.test(typed)) {
    ignored += typed;
    // Some browsers show the letter, and refuse the field when its form is sent.
    if (letter.test(typed)) setTimeout(() => field.validity.badInput || describeInvalid(field, onlyNumber));
  }
};

/** The element that had the focus before the present press. */
let focusedBefore: Element | null = null;

document.addEventListener('mousedown', () => {
  focusedBefore = document.activeElement;
});

// A click on a field or its label puts the cursor beside the digit: "4", typed into a preset 1, would be 14 or 41. In a
// longer number, people may delete only the last digit.
document.addEventListener('click', ({ target }) => {
  const field = target as HTMLInputElement;
  if (field.type === 'number' && field.value.length === 1 && field !== focusedBefore) field.select();
});

/** Browsers ignore what is typed into a full field. */
const isFull = ({ value, maxLength, readOnly, selectionStart, selectionEnd }: HTMLInputElement): boolean =>
  !readOnly && maxLength > 0 && value.length >= maxLength && selectionStart === selectionEnd;

// The keyboard of a phone has its own clipboard, and sends no `paste` event. Neither do dictation and dropped text.
document.addEventListener(
  'beforeinput',
  (event) => {
    const { inputType, data, cancelable } = event;
    const target = event.target as HTMLInputElement;
    if (!data || !cancelable || !/^insert(Text|FromDrop)$/.test(inputType)) return;
    if (data.length > 1) insert(event, data);
    else if (target.type === 'number') keepApart(event, data);
    else if (isFull(target)) describeInvalid(target, `Only ${target.maxLength} characters fit.`);
  },
  true,
);

// Some forms are emptied after sending. "Only 65 characters fit." would stay below the empty field.
document.addEventListener('reset', ({ target }) => {
  for (const field of (target as HTMLFormElement).querySelectorAll<HTMLElement>('[data-validation-error]'))
    clearInvalid(field);
});
