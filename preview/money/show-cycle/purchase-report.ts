/** Reads a pasted analytics export: one row for each tracking label, with its purchases. */
import { tooLongReport } from '../../../site/money/shared/promo-links.ts';
import { refuse } from '../../server/http.ts';

const cellsOf = (line: string): string[] =>
  [...`${line},`.matchAll(/("(?:[^"]|"")*"|[^,]*),/g)].map(([, cell = '']) =>
    cell
      .replace(/^"(.*)"$/, '$1')
      .replaceAll('""', '"')
      .trim(),
  );

const columns = ['sessionmanualadcontent', 'ecommercepurchases'];

/** The purchases by tracking label. Rows with labels of other shows are ignored. */
export const purchasesIn = (sent: unknown, labels: string[]): Record<string, number> => {
  const csv = typeof sent === 'string' ? sent : '';
  if (tooLongReport(csv)) refuse(413, tooLongReport(csv));
  // An export opens with lines of comment.
  const lines = csv.split(/[\r\n]+/).filter((line) => line.trim() && !line.trim().startsWith('#'));
  const [headings = [], ...rows] = lines.map(cellsOf);
  const plain = headings.map((heading) => heading.toLowerCase().replace(/[^a-z]/g, ''));
  const [labelAt = -1, countAt = -1] = columns.map((column) => plain.indexOf(column));
  if (labelAt < 0 || countAt < 0)
    refuse(400, 'Paste an export with the columns “Session manual ad content” and “Ecommerce purchases”.');
  const found: Record<string, number> = {};
  for (const cells of rows) {
    const label = cells[labelAt] ?? '';
    const count = cells[countAt] ?? '';
    if (!labels.includes(label)) continue;
    if (label in found) refuse(400, `${label} has more than one row. Export one row per ad content value.`);
    if (!/^(?:\d{1,7}|\d{1,3}(?:,\d{3}){1,2})$/.test(count))
      refuse(400, `The purchases of ${label} must be a whole number.`);
    found[label] = Number(count.replaceAll(',', ''));
  }
  return found;
};
