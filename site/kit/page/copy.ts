type Field = HTMLInputElement | HTMLTextAreaElement;

/** Safari writes only while a press is answered, so a text that is still on its way is promised. */
const write = async (text: string | Promise<string>): Promise<void> => {
  if (typeof text === 'string') return navigator.clipboard.writeText(text);
  const type = 'text/plain';
  const promised = text.then((copied) => new Blob([copied], { type }));
  // Whoever asked for the copy hears of a text that does not come.
  promised.catch(() => {});
  return navigator.clipboard.write([new ClipboardItem({ [type]: promised })]);
};

/**
 * Copies a text to the clipboard; to be called at once in the press. Where the browser refuses, the answer is `false`
 * and the text is selected in the field that `fallback` finds or makes, for the reader to copy. A text that does not
 * come raises its own failure.
 */
export const copyText = async (
  text: string | Promise<string>,
  fallback?: Field | null | ((text: string) => Field | null),
): Promise<boolean> => {
  try {
    await write(text);
    return true;
  } catch {
    const wanted = await text;
    const field = typeof fallback === 'function' ? fallback(wanted) : fallback;
    field?.focus();
    field?.select();
    return false;
  }
};

/** The field before `place` that holds a text to be copied by hand; made when it is first needed. */
export const fieldToCopy = (place: Element, label: string, text: string): Field => {
  const made = place.previousElementSibling?.closest<Field>('[data-to-copy]');
  const field = made ?? document.createElement(text.includes('\n') ? 'textarea' : 'input');
  field.readOnly = true;
  field.dataset.toCopy = '';
  field.ariaLabel = label;
  field.value = text;
  if (!made) place.before(field);
  return field;
};
