/** What the records of a show's desk have in common: how their fields are read, how they are saved, and their files. */
import { httpsAddress } from '../../site/kit/outside-link.ts';
import { clockValue } from '../../site/kit/time/clock-display.ts';
import { validDay } from '../../site/kit/time/show-days.ts';
import { typedCents } from '../../site/money/shared/payout-terms.ts';
import { documentOf } from './files.ts';
import { checkRevision, oneOf, refuse, text } from './http.ts';
import { keepPrivateFile } from './private-files.ts';
import type { Town } from './town.ts';

/** The fields of a body, whose values are still to be read. `Sent<DoorAdmission>` knows their names. */
export type Sent<Body = Record<string, unknown>> = { [Name in keyof Body]?: unknown };

/* ---- Fields ---- */

type Reader<Value> = (sent: unknown) => Value;

const asText = (sent: unknown): string => (typeof sent === 'number' ? String(sent) : text(sent));

/** Each reader accepts an empty field too. */
export const read = {
  line: (sent: unknown) => text(sent, 200),
  text: (sent: unknown) => text(sent, 6000).replaceAll('\r\n', '\n'),
  /** What a text area of 3000 characters sends; a line break counts once. */
  passage: (sent: unknown) => text(typeof sent === 'string' && sent.replaceAll('\r\n', '\n'), 3000),
  /** The same for a field of any other length. */
  upTo: (longest: number) => (sent: unknown) =>
    text(typeof sent === 'string' && sent.replaceAll('\r\n', '\n'), longest),
  day: (sent: unknown) =>
    !text(sent) || (validDay(text(sent)) && /^(?:19|20)/.test(text(sent)))
      ? text(sent)
      : refuse(400, 'Enter a real date.'),
  time: (sent: unknown) => text(sent) && (clockValue(text(sent)) || refuse(400, 'Enter a time like 7:00 PM.')),
  link: (sent: unknown) =>
    !text(sent) || httpsAddress(text(sent)) ? text(sent, 2048) : refuse(400, 'A link must begin with https://.'),
  cents: (sent: unknown): number | null =>
    asText(sent)
      ? (typedCents(sent) ?? refuse(400, 'Enter a dollar amount like 1200 or 1200.50, without a comma.'))
      : null,
  count: (sent: unknown): number | null =>
    /^\d{0,7}$/.test(asText(sent)) ? (asText(sent) ? Number(sent) : null) : refuse(400, 'Enter a whole number from 0.'),
  choice:
    <const Choice extends string>(choices: readonly Choice[], refusal: string): Reader<Choice> =>
    (sent) =>
      oneOf(choices, sent, refusal),
  /** Refuses an empty field. */
  needed:
    <Value>(reader: Reader<Value | null>, refusal: string): Reader<Value> =>
    (sent) => {
      const value = reader(sent);
      return value === null || value === '' ? refuse(400, refusal) : value;
    },
};

type Read<Readers> = { [Name in keyof Readers]: Readers[Name] extends Reader<infer Value> ? Value : never };

/** The fields of a record. One that was not sent keeps what it was `before`; on a new record it is read as empty. */
export const fieldsFrom = <Readers extends Record<string, Reader<unknown>>>(
  sent: Sent,
  readers: Readers,
  before?: Partial<Read<Readers>>,
): Read<Readers> =>
  Object.fromEntries(
    Object.entries(readers).map(([name, reader]) => [
      name,
      sent[name] === undefined && before?.[name] !== undefined ? before[name] : reader(sent[name]),
    ]),
  ) as Read<Readers>;

/* ---- Records ---- */

export interface ShowRow {
  id: string;
  show: string;
  revision: number;
}

export const rowsOn = <Row extends { show: string }>(store: Map<string, Row>, show: string): Row[] =>
  [...store.values()].filter((row) => row.show === show);

export const checkRow = (row: { revision: number } | undefined, sent: Sent): void =>
  checkRevision(sent.revision ?? 0, row?.revision ?? 0, 'This record changed since you opened it.');

/** The record that a form names by its id; undefined without one. Refuses if the record has changed since. */
export const namedRow = <Row extends ShowRow>(store: Map<string, Row>, show: string, sent: Sent): Row | undefined => {
  if (!sent.id) return undefined;
  const row = store.get(String(sent.id));
  if (row?.show !== show) return refuse(404, 'This record is no longer on this show.');
  checkRow(row, sent);
  return row;
};

/** The one record of this kind that a show can have. Refuses if it has changed since the form was drawn. */
export const onlyRow = <Row extends ShowRow>(store: Map<string, Row>, show: string, sent: Sent): Row | undefined => {
  const [row] = rowsOn(store, show);
  checkRow(row, sent);
  return row;
};

export const changeRow = <Row extends ShowRow>(row: Row, changes: Partial<Row> = {}): Row =>
  Object.assign(row, changes, { revision: row.revision + 1 });

/** Changes the record that was there `before`, or makes a new one. */
export const saveRow = <Row extends ShowRow>(
  store: Map<string, Row>,
  show: string,
  before: NoInfer<Row> | undefined,
  fields: NoInfer<Omit<Row, keyof ShowRow>>,
): Row => {
  if (before) return changeRow(before, fields as Partial<Row>);
  const row = { ...fields, id: crypto.randomUUID(), show, revision: 1 } as unknown as Row;
  store.set(row.id, row);
  return row;
};

/* ---- Their files ---- */

/** A private file that a record holds. */
export interface Attached {
  id: string;
  name: string;
}

export interface CheckedFile {
  bytes: Buffer;
  type: string;
  name: string;
}

/** The PDF or picture in a body, checked and not stored yet; undefined if there is none. */
export const fileFrom = (sent: Sent): CheckedFile | undefined => {
  if (sent.base64 === undefined) return undefined;
  const bytes = Buffer.from(String(sent.base64), 'base64');
  if (!bytes.length || bytes.length > 4 * 1_048_576) refuse(413, 'Choose a file up to 4 MB.');
  const name = text(sent.fileName ?? sent.name, 255) || 'file';
  return { bytes, ...(documentOf(bytes, name) ?? refuse(400, 'Choose a PDF, JPEG, PNG or WebP file.')) };
};

export const attach = (town: Town, file: CheckedFile): Attached => ({
  id: keepPrivateFile(town, file),
  name: file.name,
});
