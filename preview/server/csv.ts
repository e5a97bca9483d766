/** Whether a spreadsheet would run this text as a formula. A negative amount is not a formula. */
const isFormula = (text: string): boolean => /^\s*(?:[=+@]|-(?!\d+(?:\.\d+)?$))/.test(text);

const cell = (text: string): string => `"${(isFormula(text) ? `'${text}` : text).replaceAll('"', '""')}"`;

/** A CSV file. Without the byte order mark at its start, spreadsheets garble letters with accents. */
export const csvOf = (rows: readonly (readonly string[])[]): string =>
  `\uFEFF${rows.map((row) => `${row.map(cell).join(',')}\r\n`).join('')}`;
