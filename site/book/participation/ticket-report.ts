/** Reads a ticket provider's CSV report, and the seats in the columns that staff have mapped. */
import type { MappedSeat } from '../../records/participation-records.ts';

export interface TicketReport {
  headers: string[];
  rows: string[][];
}

/**
 * Typed as `never`, so a call can stand inside an expression, as in `admittedBy`, without widening
 * its type.
 */
const fail = (message: string): never => {
  throw new Error(message);
};

export const notTabular = 'Use a CSV with unique column headings and at least one row.';
const tooLarge = 'Use at most 100 admission rows and 100 columns per report.';

/**
 * Walks the text once: letters gather in `cell`, cells in `cells` and rows in `lines`. The limits
 * are checked while reading, so a report that is too large stops at the first cell or row beyond
 * them. Headings come back trimmed; the other cells keep their spaces.
 */
export const parseParticipationCSV = (source: string): TicketReport => {
  if (source.length > 1_000_000) fail('Use a report below 1 MB and at most 100 admission rows.');
  // With a byte order mark left in, the first cell would not be empty when its opening quote
  // arrives, and a heading `"id"` would keep its quotes.
  const text = source.replace(/^\uFEFF/, '');
  const lines: string[][] = [];
  let cells: string[] = [];
  let cell = '';
  let isQuoted = false;
  const endCell = () => {
    // `push` returns the new length, so the 101st cell of a row is refused.
    if (cells.push(cell) > 100) fail(tooLarge);
    cell = '';
  };
  const endRow = () => {
    endCell();
    // Rows with nothing but blanks are neither kept nor counted. The limit is 101 because the
    // heading row is in `lines` too.
    if (cells.some((one) => one.trim()) && lines.push(cells) > 101) fail(tooLarge);
    cells = [];
  };
  for (let at = 0; at < text.length; at++) {
    const letter = text[at];
    // Has to come before the next branch: inside quotes, a doubled quote is one literal quote, and
    // `++at` steps over the second. Otherwise the first of the pair would end the quoted part.
    if (letter === '"' && isQuoted && text[at + 1] === '"') cell += text[++at];
    else if (letter === '"' && (isQuoted || !cell)) isQuoted = !isQuoted;
    else if (isQuoted) cell += letter;
    else if (letter === ',') endCell();
    // The empty row between CR and LF is dropped like any other.
    else if (letter === '\r' || letter === '\n') endRow();
    else cell += letter;
  }
  if (isQuoted) fail('This CSV has an unfinished quoted field. Export it again.');
  // The last row may lack a line end. If it has one, this adds an empty row, which is dropped.
  endRow();
  const [first = [], ...rows] = lines;
  const headers = first.map((heading) => heading.trim());
  // Compared after trimming, so `a, a` counts as two equal headings. An empty text also ends here,
  // since it leaves no rows.
  if (!rows.length || new Set(headers).size < headers.length) fail(notTabular);
  if (rows.some((row) => row.length !== headers.length)) fail('Every CSV row must have the same number of fields.');
  return { headers, rows };
};

export const evidenceColumns = {
  ticketId: 'Issued ticket ID',
  seatId: 'Separate seat ID · optional for individual tickets',
  orderState: 'Ticket / order state · valid, refunded, voided, cancelled, transferred',
  admitted: 'Actual checked-in / ever-admitted value',
  scanAt: 'Admission timestamp · optional ISO with time zone',
  refundAt: 'Refund / void timestamp · optional ISO with time zone',
  purchasedAt: 'Purchase timestamp · optional ISO with time zone',
};

type Column = keyof typeof evidenceColumns;

const yes = ['true', 'yes', '1', 'checked in', 'attended'];
const no = ['false', 'no', '0', '', 'not checked in', 'not attended'];

/**
 * Expects a trimmed word in lower case. An empty word means not admitted, while one in neither
 * list, such as `maybe`, throws and so fails the whole report.
 */
const admittedBy = (word: string): boolean =>
  yes.includes(word) ||
  (!no.includes(word) && fail('Admission values must say Yes/No or True/False; do not map an ambiguous column.'));

/** `positionOf` gives a column's place in the file as text, or the empty text. No other cell is read. */
export const mappedSeats = (report: TicketReport | undefined, positionOf: (column: Column) => string): MappedSeat[] => {
  if (!report) return fail('Choose a CSV report first.');
  // Any non-empty position passes, `'0'` included. This runs before the rows are read, so a
  // missing mapping is reported even if cells are faulty too.
  if (!(['ticketId', 'orderState', 'admitted'] as const).every(positionOf))
    fail('Map the ticket ID, ticket/order state and actual admission columns.');
  return report.rows.map((cells, index) => {
    // The first check matters because `Number('')` is 0: without it, an unmapped column would read
    // the first cell. A position beyond the row gives the empty text as well.
    const cell = (column: Column): string => (positionOf(column) && cells[Number(positionOf(column))]?.trim()) || '';
    return {
      index,
      ticketId: cell('ticketId'),
      seatId: cell('seatId') || '1',
      orderState: cell('orderState').toLowerCase(),
      admitted: admittedBy(cell('admitted').toLowerCase()),
      scanAt: cell('scanAt'),
      refundAt: cell('refundAt'),
      purchasedAt: cell('purchasedAt'),
    };
  });
};

/**
 * `index` counts from 0 and the label from 1: ticket `t1`, seat `1` at index 0 reads `Row 1 · t1 /
 * seat 1`.
 */
export const seatLabel = ({ ticketId, seatId }: Pick<MappedSeat, 'ticketId' | 'seatId'>, index: number): string =>
  `Row ${index + 1} · ${ticketId} / seat ${seatId}`;
