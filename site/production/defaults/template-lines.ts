/** A promotion schedule as text, with one task per line: "day offset | title". */
import { typedLines } from '../../kit/forms/typed-lists.ts';
import type { TemplateRow } from '../../records/work-page-records.ts';

export const templateText = (rows: readonly TemplateRow[]): string =>
  rows.map(([title, offset]) => `${offset} | ${title}`).join('\n');

export const templateRows = (text: string): TemplateRow[] =>
  typedLines(text).map((line) => {
    const bar = line.indexOf('|');
    const offset = Number(line.slice(0, bar));
    if (bar < 0 || !Number.isFinite(offset)) throw new Error('Use day offset | task title on each line.');
    return [line.slice(bar + 1).trim(), offset];
  });
