/*
 * Exercises the CSV reader and the seat mapping through strings short enough to trace by hand. Two
 * helpers build inputs exactly at and just past the limits of 100 rows and 100 columns. Refusals
 * are matched by a fragment of their message, so rewording a message in the reader can fail a test
 * here.
 */
import { expect, test } from 'vitest';
import { mappedSeats, parseParticipationCSV } from './ticket-report.ts';

/**
 * One heading and `count` one-cell rows, so `lines(100)` makes 101 lines and just fits.
 */
const lines = (count: number) => `h${'\nx'.repeat(count)}`;
/**
 * The cells are distinct numbers, as in `0,1,2`, because equal headings would be refused.
 */
const cells = (count: number) => Array.from({ length: count }, (_, at) => at).join();

test('quotes, line ends and blank lines are read as a spreadsheet writes them', () => {
  // The row of blanks before ` a ,b` is dropped, so that line supplies the headings. The quote in
  // `5" disc` stays literal because its cell has already begun.
  expect(parseParticipationCSV('\uFEFF , \r\n a ,b\r"x,\r\n""y""",5" disc\n\n"",z')).toEqual({
    headers: ['a', 'b'],
    rows: [
      ['x,\r\n"y"', '5" disc'],
      ['', 'z'],
    ],
  });
  expect(parseParticipationCSV(lines(100)).rows).toHaveLength(100);
  expect(parseParticipationCSV(`${cells(100)}\n${cells(100)}`).headers).toHaveLength(100);
});

test.each([
  ['101 rows', lines(101), /at most 100 admission rows and 100 columns/],
  ['101 columns', `${cells(101)}\n${cells(101)}`, /100 columns/],
  ['an open quote', 'a\n"b', /unfinished/],
  ['equal headings', 'a, a\n1,2', /unique/],
  ['no rows', 'a,b\n', /at least one row/],
  ['a short row', 'a,b\n1', /same number/],
])('a report with %s is refused', (_, text, why) => expect(() => parseParticipationCSV(text)).toThrow(why));

test('only mapped cells are read, and an unclear admission fails the whole', () => {
  // Positions are text, so the first column is `'0'`, which is truthy and counts as mapped.
  const seats = (text: string, columns: Record<string, string> = { ticketId: '0', orderState: '1', admitted: '2' }) =>
    mappedSeats(parseParticipationCSV(`id,state,in,mail\n${text}`), (column) => columns[column] ?? '');
  expect(seats(' t1 ,Valid,CHECKED in,a@b.c\nt2,valid,,d@e.f')).toMatchObject([
    { index: 0, ticketId: 't1', seatId: '1', orderState: 'valid', admitted: true, scanAt: '' },
    { index: 1, admitted: false },
  ]);
  expect(() => seats('t1,valid,maybe,')).toThrow(/ambiguous/);
  expect(() => seats('t1,valid,yes,', { ticketId: '0' })).toThrow(/Map the ticket ID/);
});
