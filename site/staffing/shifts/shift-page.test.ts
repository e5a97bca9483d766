/*
 * Checks the page of a shift by drawing it from small made-up shifts and reading the result
 * through the DOM: which forms it offers, which tools it links to and where its way back leads.
 * Each case gives just the fields that matter to it, and a shared helper fills in the rest before
 * shiftPage runs. The last test goes further and sends one of the drawn forms through the senders
 * of createShiftForms, then looks at the body that the made-up shell recorded.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { built } from '../../kit/markup.ts';
import type { CrewShift, ShiftTerms } from '../../records/shift-records.ts';
import { createShiftForms } from './shift-forms.ts';
import { shiftPage } from './shift-page.ts';

const terms = {
  role: 'door',
  date: '2030-01-10',
  call: '19:00',
  out: '00:30',
  requirements: [] as string[],
} as ShiftTerms;
/**
 * Has the same terms as the agreement and no differences, so the cases turn on the expiry alone.
 */
const proposal = (expired: boolean) => ({ version: 2, expired, differences: [], terms });

/**
 * The given fields are spread last, so a case can replace any default, even the whole terms.
 * Without mine or manager the page draws neither the worker's nor the manager's panel.
 */
const drawn = (more: Partial<CrewShift>, query = '') => {
  const shift = {
    id: 's',
    eventId: 'e',
    event: { id: 'e', title: 'Night' },
    terms,
    acceptedVersions: [],
    history: [],
    schedule: { blocked: false, reasons: [], warnings: [], ack: '' },
    ...more,
  } as CrewShift;
  const place = { hash: '', query: new URLSearchParams(query), positions: false };
  return built(shiftPage(place, shift, { roles: {}, skills: {}, members: [] }));
};

// The last column lists the actions of the forms in page order, joined by spaces; an empty string
// is for a page without forms.
test.each<[string, Partial<CrewShift>, string]>([
  ['an offer', { mine: true, status: 'offered' }, 'accept decline'],
  ['an offer on a cancelled show', { mine: true, status: 'offered', cancelled: true }, ''],
  [
    'an offer whose new terms ran out',
    { mine: true, status: 'offered', pending: proposal(true) },
    'accept_changes decline_changes',
  ],
  ['an agreement whose new terms ran out', { mine: true, status: 'accepted', pending: proposal(true) }, ''],
  ['a confirmed shift', { mine: true, status: 'confirmed' }, 'request'],
  ['a confirmed shift, for staff', { manager: true, status: 'confirmed' }, 'cancel arrive complete'],
  ['new terms, for staff', { manager: true, status: 'accepted', pending: proposal(false) }, 'withdraw_changes cancel'],
  ['an accepted shift, for its lead', { manager: true, status: 'accepted', canConfirm: true }, 'confirm cancel'],
  ['an attended shift, for staff', { manager: true, status: 'attended' }, 'complete'],
  ['a declined offer, for staff', { manager: true, status: 'declined' }, 'reopen cancel'],
  ['a completed shift', { manager: true, mine: true, status: 'completed' }, ''],
])('%s has only the forms that fit it', (_, shift, actions) => {
  const forms = [...drawn(shift).querySelectorAll('form')];
  // A request for a replacement carries data-shift-swap instead of data-shift-action, as in the
  // case of the confirmed shift.
  const offered = forms.map(({ dataset }) => dataset.shiftAction ?? dataset.shiftSwap);
  expect(offered.join(' ')).toBe(actions);
});

test.each<[string, Partial<ShiftTerms>, Partial<CrewShift>, string[]]>([
  ['a photo shift', { role: 'photo' }, { status: 'offered' }, ['Photo brief / access / delivery']],
  ['an accepted security shift', { role: 'security' }, { status: 'accepted' }, []],
  ['a confirmed security shift', { role: 'security' }, { status: 'confirmed' }, ['Security & care']],
  ['a door that is open', {}, { status: 'confirmed', doorReadiness: 'ready' }, ['Open Door']],
])('%s leads to its tool', (_, more, shift, labels) => {
  const page = drawn({ ...shift, terms: { ...terms, ...more }, mine: true });
  const ways = [...page.querySelectorAll('.shift-summary .actions a')];
  expect(ways.map(({ textContent }) => textContent?.trim())).toEqual(labels);
});

test('the way back leads to the page of My Work that it names', () => {
  const back = (to: string) =>
    drawn({ status: 'offered' }, `return=${encodeURIComponent(to)}`)
      .querySelector('.kx-back')
      ?.getAttribute('href');
  expect(back('#/work/home?page=2')).toBe('#/work/home?page=2');
  // Undefined shows that the link itself is absent; a link without an address would give null.
  expect(back('https://example.org/#/work/home')).toBeUndefined();
});

test('an offer is declined with a note of its own, and without what was ticked to accept it', async () => {
  // The reply repeats the id of the sent form, so the sender redraws the page and doesn't move to
  // another shift.
  const made = madeUpShell({ 'POST /workspace/shifts/s': { id: 's' } });
  const { action } = createShiftForms(made.shell);
  made.main.replaceChildren(drawn({ id: 's', revision: 4, mine: true, status: 'offered' }));
  const [accept, decline] = made.main.querySelectorAll('form') as NodeListOf<HTMLFormElement>;
  (accept?.elements.namedItem('confirmTerms') as HTMLInputElement).checked = true;
  (decline?.elements.namedItem('note') as HTMLTextAreaElement).value = 'Away that week.';
  await sendForm(decline as HTMLFormElement, action, made.shell);
  const [sent] = made.writes();
  // The revision arrives as a number though the form holds it as text, and requirementsConfirmed
  // is false because the decline form sends no such ticked box.
  expect(sent).toMatchObject({ action: 'decline', note: 'Away that week.', revision: 4, requirementsConfirmed: false });
  expect(sent).not.toHaveProperty('confirmTerms');
});
