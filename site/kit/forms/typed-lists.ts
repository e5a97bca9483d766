/** Reads lists that people type into a text field. */

/** The entries of a list that was typed with commas between them. */
export const csv = (text: string): string[] =>
  text
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean);

/** The entries of a list that was typed with one entry on each line. */
export const typedLines = (text: string): string[] => text.split('\n').flatMap((line) => line.trim() || []);

/** The links of such a list. Links that were copied from a chat may share a line. */
export const typedLinks = (text: string): string[] =>
  typedLines(text.replaceAll(/(https:\S+?)[,;]?\s+(?=https:)/g, '$1\n'));

/**
 * Reads one `label | address` from each line. A line without a label gets an empty label, or is refused when there is a
 * `refusal`.
 */
export const labelledLinks = (text: string, refusal?: string): { label: string; url: string }[] =>
  typedLines(text).map((line) => {
    const bar = line.indexOf('|');
    if (bar < 1 && refusal) throw new Error(refusal);
    return { label: line.slice(0, Math.max(bar, 0)).trim(), url: line.slice(bar + 1).trim() };
  });
