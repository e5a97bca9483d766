/*
 * Checks how form entries become a request body and which attached files are accepted, with real
 * FormData that dataOf builds from query text or pairs.
 */
import { expect, test } from 'vitest';
import { attachedFile, deskBody } from './desk-body.ts';

/**
 * Appends instead of setting, so repeated names survive. In query text a plus is a space, which
 * makes "first=+" a blank name.
 */
const dataOf = (entries: string | [string, File][]): FormData => {
  const data = new FormData();
  for (const [name, value] of typeof entries === 'string' ? new URLSearchParams(entries) : entries)
    data.append(name, value);
  return data;
};

// In the revision case 9 replaces 0 and then 3 replaces 9, so the gap's revision wins.
test.each([
  ['/shift', 'role=door&suggestedCalls={}&role=sound', { role: 'sound' }],
  ['/commission', 'formats=a&formats=b', { formats: ['a', 'b'] }],
  ['/change', 'shiftIds=a', { shiftIds: ['a'], deadlineIds: [] }],
  ['/x', 'urgent=on&available=false&apply=true', { urgent: true, available: 'false', apply: true }],
  ['/x', 'gapRevision=3&revision=0&projectRevision=9', { gapRevision: '3', revision: '3', projectRevision: '9' }],
  [
    '/x',
    'action=guests&first=+&last=&first=&last=Oh',
    { action: 'guests', first: '', last: 'Oh', guests: [{ first: '', last: 'Oh' }] },
  ],
])('the body for %s from %s', (path, entries, body) => expect(deskBody(path, dataOf(entries))).toEqual(body));

// Three zero bytes are AAAA in base64. The limit is 4 × 1,048,576 = 4,194,304 bytes: that size
// passes, one more fails.
test('a confirmation may be left out; an upload must be there, and at most 4 MB', async () => {
  const sent = (name: string, bytes: number, called = 'a.pdf') =>
    attachedFile(dataOf([[name, new File([new Uint8Array(bytes)], called)]]));
  expect(await sent('confirmationFile', 0, '')).toEqual({});
  expect(await sent('confirmationFile', 3)).toEqual({ base64: 'AAAA', fileName: 'a.pdf' });
  expect((await sent('receiptFile', 4_194_304)).name).toBe('a.pdf');
  for (const bytes of [0, 4_194_305])
    await expect(sent('flyerFile', bytes)).rejects.toThrow('Choose a file up to 4 MB.');
});
