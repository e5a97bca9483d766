type Field = HTMLInputElement | HTMLTextAreaElement;

/** Safari only allows writing during a press, so a text that is still loading is passed as a promise. */
const write = async (text: string | Promise<string>): Promise<void> => {
  if (typeof text === 'string') return navigator.clipboard.writeText(text);
  const type = 'text/plain';
  const promised = text.then((copied) => new Blob([copied], { type }));
  // The caller handles a text that does not load.
  promised.catch(() => {});
  return navigator.clipboard.write([new ClipboardItem({ [type]: promised })]);
};

/**
 * Copies a text to the clipboard. Call it directly in the press. If the browser refuses, it returns `false`, and the
 * text is selected in the field that `fallback` finds or creates, so that the reader can copy it. If the text itself
 * fails to load, that error is thrown.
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

/** The field before `place` with a text to copy by hand. It is created when it is first needed. */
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
