/**
 * Narrows a list that is drawn already to the rows that hold what somebody types, without a read, and gives whether any
 * is left. A row's words are those it shows, unless `wordsOf` names others.
 */
export const narrow = (
  rows: Iterable<HTMLElement>,
  typed = '',
  wordsOf = (row: HTMLElement): string | undefined => row.textContent,
): boolean => {
  const words = typed.trim().toLowerCase();
  let isAny = false;
  for (const row of rows) {
    row.hidden = !wordsOf(row)?.toLowerCase().includes(words);
    isAny ||= !row.hidden;
  }
  return isAny;
};
