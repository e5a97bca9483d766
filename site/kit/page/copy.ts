type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * Copies a text to the clipboard. Where the browser refuses, the answer is `false` and the text is selected in the
 * field that `fallback` finds or makes, for the reader to copy.
 */
export const copyText = async (text: string, fallback?: Field | null | (() => Field | null)): Promise<boolean> => {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    const field = typeof fallback === 'function' ? fallback() : fallback;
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
