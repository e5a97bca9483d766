/*
 * Checks the private feedback dialog from the outside: each test opens it in a made-up shell,
 * changes fields the way a member would, and looks at the write that results. The first test
 * follows an attendance correction through redraws, a refusal and a retry; the second follows a
 * photo credit correction and then a change of category. The POST is refused at first, so the form
 * stays open and can be sent again.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { Catalog } from '../../records/catalog-records.ts';
import { openRoom as openFeedbackRoom } from './room.ts';

const events = [
  { id: 'old', date: '2026-01-02', title: 'Old' },
  { id: 'new', date: '2026-03-04', title: 'New' },
];
const photo = { id: 'p', src: '/p.webp', revision: 7, band: 'Marrow', venue: 'A yard', credit: 'Mara' };

const open = async (kind: string, target: string) => {
  const made = madeUpShell({
    '/credit-request?target=p': { photo, photographers: [] },
    'POST /submissions': refusal(400, 'Not now.'),
  });
  made.shell.state.catalogue = { events, artists: [], venues: [], categories: { genres: [] } } as unknown as Catalog;
  made.open(openFeedbackRoom);
  await made.shell.screen('feedback').call('feedback', kind, target, 'Details');
  const form = made.shell.dialog.querySelector('form') as HTMLFormElement;
  const field = (name: string) => form.elements.namedItem(name) as HTMLSelectElement;
  // The room reacts to change events from the fields, so setting the value alone would not redraw
  // anything.
  const set = (name: string, value: string) => {
    field(name).value = value;
    field(name).dispatchEvent(new Event('change', { bubbles: true }));
  };
  const send = async () => {
    const before = made.writes().length;
    form.requestSubmit();
    // The write is counted before its answer has been handled, so this also waits for the busy
    // mark to go.
    await vi.waitFor(() =>
      expect([made.writes().length, form.querySelector('[aria-busy]')]).toEqual([before + 1, null]),
    );
    return made.writes().at(-1);
  };
  return { ...made, form, field, set, send };
};

test('an attendance correction names the chosen show, and its retry is the same request', async () => {
  const { field, set, send, answers, shell } = await open('tip', 'old');
  set('kind', 'attendance');
  await vi.waitFor(() => expect(field('attendanceEvent')?.value).toBe('old'));
  expect([...field('attendanceEvent').options].map(({ value }) => value)).toEqual(['', 'new', 'old']);
  const rename = async (target: string) => {
    const slot = field('attendanceEvent');
    set('target', target);
    // The redraw is over only when another select has taken the old one's place.
    await vi.waitFor(() => expect([undefined, slot]).not.toContain(field('attendanceEvent')));
  };
  await rename('The night before');
  expect(field('attendanceEvent').value).toBe('old');
  set('attendanceEvent', 'new');
  set('attendanceVerified', 'no');
  await rename('The night after');
  set('evidenceLinks', ' https://a.example \n  \n');
  const first = await send();
  expect(first).toMatchObject({
    target: 'new',
    correction: { eventId: 'new', verified: false },
    evidenceLinks: ['https://a.example'],
  });
  // Now the answer succeeds, but its href lies outside the page's own addresses, so the dialog
  // leads to the list of cases.
  answers['POST /submissions'] = { message: 'Sent.', href: 'https://elsewhere.example/' };
  expect(await send()).toEqual(first);
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalledWith('#/cases'));
});

test('a credit correction sends the revision that it showed, and another category sends no credits', async () => {
  const { form, set, send } = await open('attribution', 'p');
  set('credit', 'Juno');
  expect((await send()).proposedCredits).toMatchObject({ band: 'Marrow', credit: 'Juno', revision: 7 });
  set('kind', 'image_removal');
  await vi.waitFor(() => expect(form.querySelector('img')).toBeNull());
  expect(await send()).not.toHaveProperty('proposedCredits');
});
