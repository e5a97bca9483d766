/*
 * Checks the round trip between a stored record and its editor: the real fields are drawn from a
 * record, changed as if somebody had typed, and read back into an entry. Most of the cases concern
 * values whose stored form differs from the shown one, such as times and days, or values that have
 * no field. The merge case compares three versions of one record. The last case puts its form into
 * the document and waits, because there one field changes another.
 */
import { expect, test } from 'vitest';
import { setPicked } from '../../kit/forms/remote-picker.ts';
import { fill, html } from '../../kit/markup.ts';
import type { ContentEntry, ContentFields, ContentKind } from '../../records/content-records.ts';
import { editorFields } from './content-fields.ts';
import { enter, loadedEntry, mergedEntry, readEntry } from './content-reading.ts';

/**
 * The cast lets a test name just the fields it needs. `more` is spread last, so it can add a guide
 * or replace the empty lists.
 */
const recordOf = (kind: ContentKind, entry: ContentFields, more: Partial<ContentEntry> = {}) =>
  ({ kind, entry, scenes: [], links: [], ...more }) as ContentEntry;

/**
 * Typed values are set directly by field name and no event is sent. A name that was not drawn
 * makes the test throw, so a renamed field cannot go unnoticed.
 */
const drawn = (record: ContentEntry, typed: Record<string, string> = {}): HTMLElement => {
  const root = document.createElement('div');
  fill(root, html`${editorFields(record, loadedEntry(record))}`);
  for (const [name, value] of Object.entries(typed))
    (root.querySelector(`[name="${name}"]`) as HTMLInputElement).value = value;
  return root;
};

test('a benefit’s stored instants are read as days of the scene, a blank number as 0, and what has no field stays', () => {
  // At UTC-8 this instant is 23:59 on 5 March, although its UTC date is 6 March. Cutting the date
  // out of the string would give the wrong day.
  const lateEvening = '2027-03-06T07:59:00.000Z';
  const record = recordOf('reward', {
    expires: lateEvening,
    benefit: { reservationDeadline: lateEvening, approval: true, cancellationRule: 'auto_return' },
  });
  // Number('') is 0, hence the limit. The record has no holdMinutes, so the 30 comes from the
  // drawn field.
  expect(readEntry(record, drawn(record, { limit: '' }))).toMatchObject({
    limit: 0,
    expires: '2027-03-05',
    benefit: { reservationDeadline: '2027-03-05', approval: true, plusOne: false, holdMinutes: 30, schema: 1 },
  });
  // The reader's fallback is staff_review, so this value shows that the stored rule wins over it.
  expect(readEntry(record, drawn(record)).benefit?.cancellationRule).toBe('auto_return');
});

test('one changed fact leaves the rest of a guide that came beside the entry', () => {
  const fact = (detail: string) => ({ state: 'provided' as const, detail, source: 'Us', sourceUrl: '', confirmed: '' });
  const facts: ContentEntry['facts'] = [
    ['curfew', 'Curfew', 'text'],
    ['bagRules', 'Bag rules', 'text'],
  ];
  const venue = (bags: string) => recordOf('venue', {}, { facts, guide: { curfew: fact('11'), bagRules: fact(bags) } });
  // The editor was drawn with curfew 11 and bags Small. Here somebody types 12, while the newest
  // record says None for the bags. Only the curfew differs from what was drawn, so None must
  // survive the merge.
  const fields = drawn(venue('Small'), { 'guide.curfew.detail': '12' });
  expect(mergedEntry(venue('Small'), fields, venue('None')).guide).toEqual({
    curfew: fact('12'),
    bagRules: fact('None'),
  });
});

test('a show’s time is read as on its page, stored as a record keeps it, and left alone where nobody touched it', () => {
  const show = (time: string) => recordOf('event', { time });
  const shown = drawn(show('21:00'));
  expect(shown.querySelector<HTMLInputElement>('[name=time]')?.value).toBe('9:00 PM');
  expect(readEntry(show('21:00'), shown).time).toBe('21:00');
  expect(readEntry(show('21:00'), drawn(show('21:00'), { time: '9:30 pm' })).time).toBe('21:30');
  // Text that was not touched must come back exactly, even if it is no plain clock time.
  expect(readEntry(show('doors 19:00'), drawn(show('doors 19:00'))).time).toBe('doors 19:00');
});

// Times without a marker move to the evening, and a later 1:30 is past midnight. A single "pm" or
// 24-hour time leaves the whole text alone, as the last two rows show. The bare 8 has no minutes
// and is not changed.
test.each([
  ['doors 7:30, music 8:30', 'doors 19:30, music 20:30'],
  ['music 8:30 (doors 7:30)', 'music 20:30 (doors 19:30)'],
  ['8 / 8:30 - 1:30', '8 / 20:30 - 01:30'],
  ['9:00-17:00', '9:00-17:00'],
  ['doors 7:30, music 9pm', 'doors 7:30, music 9pm'],
])('the times of a show that are typed as %s are kept as %s', (time, kept) => {
  const record = recordOf('event', {});
  expect(readEntry(record, drawn(record, { time })).time).toBe(kept);
});

test('whoever names a sticker’s show means its criterion, but a newer record keeps its own', async () => {
  const record = recordOf('achievement', {});
  const form = document.body.appendChild(document.createElement('form'));
  form.append(drawn(record));
  // A function, so that each poll reads the form anew.
  const kind = () => readEntry(record, form).criteria?.kind;
  setPicked(form.querySelector('[data-remote-picker=criterionEvent]') as Element, ['thaw-party']);
  await expect.poll(kind).toBe('event');
  // This also replaces the picked show, but as a record's value and not as somebody's choice, so
  // the criterion must not turn back to `event`.
  enter(record, form, { criteria: { kind: 'venues', threshold: 3, eventId: 'exit-sign', contribution: 'crew' } });
  // The criterion may follow a pick with a delay. Without this pause the check could pass before a
  // wrong change arrives.
  await new Promise((done) => setTimeout(done, 10));
  expect(kind()).toBe('venues');
});
