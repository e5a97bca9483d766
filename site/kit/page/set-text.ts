/** Writes a text only if it differs, so that a live region is not read aloud again and a selection stays. */
export const setText = (element: Element | null | undefined, words: string): void => {
  if (element && element.textContent !== words) element.textContent = words;
};
