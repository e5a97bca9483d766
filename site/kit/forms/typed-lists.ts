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

/** One `label | address` on each line, as far as it is written. A line without a label gets an empty label. */
export const linkLines = (text: string): { label: string; url: string }[] =>
  typedLines(text).map((line) => {
    const bar = line.indexOf('|');
    return { label: line.slice(0, Math.max(bar, 0)).trim(), url: line.slice(bar + 1).trim() };
  });

/**
 * The same, once it is sent. A line without a label is refused when there is a `refusal`. Words after an address would
 * become a part of it, and the link would lead nowhere.
 */
export const labelledLinks = (text: string, refusal?: string): { label: string; url: string }[] => {
  const links = linkLines(text);
  for (const { label, url } of links) {
    if (refusal && !label) throw new Error(refusal);
    if (/^https:\S*\s/i.test(url)) throw new Error(`Enter one address on each line, unlike “${url}”.`);
  }
  return links;
};
