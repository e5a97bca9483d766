/** Reads lists that people type into a text field. */

/** The entries of a list that was typed with commas between them. */
export const csv = (text: string): string[] =>
  text
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean);

/** The entries of a list that was typed with one entry on each line. */
export const typedLines = (text: string): string[] => text.split('\n').flatMap((line) => line.trim() || []);

/** The links of such a list, as far as it is written. Links that were copied from a chat may share a line. */
export const writtenLinks = (text: string): string[] =>
  typedLines(text.replaceAll(/(https:\S+?)[,;]?\s+(?=https:)/g, '$1\n'));

/** Refuses words after an address. They would become a part of it, and the link would lead nowhere. */
export const oneAddress = (url: string): string => {
  if (/^https:\S*\s/i.test(url)) throw new Error(`Enter one address on each line, unlike “${url}”.`);
  return url;
};

/** The links of such a list, once it is sent. */
export const typedLinks = (text: string): string[] => writtenLinks(text).map(oneAddress);

/** The same for a field of a record. Links that are stored already do not hold up the rest of its form. */
export const linksIn = (form: HTMLFormElement, name: string): string[] => {
  const { value, defaultValue } = form.elements.namedItem(name) as HTMLTextAreaElement;
  const stored = writtenLinks(defaultValue);
  return writtenLinks(value).map((link) => (stored.includes(link) ? link : oneAddress(link)));
};

/** One `label | address` on each line, as far as it is written. A line without a label gets an empty label. */
export const linkLines = (text: string): { label: string; url: string }[] =>
  typedLines(text).map((line) => {
    const bar = line.indexOf('|');
    return { label: line.slice(0, Math.max(bar, 0)).trim(), url: line.slice(bar + 1).trim() };
  });

/** The same, once it is sent. A line without a label is refused when there is a `refusal`. */
export const labelledLinks = (text: string, refusal?: string): { label: string; url: string }[] => {
  const links = linkLines(text);
  for (const { label, url } of links) {
    if (refusal && !label) throw new Error(refusal);
    oneAddress(url);
  }
  return links;
};
