import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { unanswered } from '../../kit/answers.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { built, fill, html } from '../../kit/markup.ts';
import type { CrewShift, ShiftList, ShiftTerms } from '../../records/shift-records.ts';
import { createShiftForms } from './shift-forms.ts';
import { shiftListPage } from './shift-list.ts';
import { shiftPage } from './shift-page.ts';

const terms = {
  role: 'door',
  date: '2030-01-10',
  call: '19:00',
  out: '00:30',
  requirements: [] as string[],
} as ShiftTerms;
const proposal = (expired: boolean) => ({ version: 2, expired, differences: [], terms });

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
  return built(shiftPage(place, shift, { roles: {}, skills: {} }));
};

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
  const offered = forms.flatMap((form) => [
    form.dataset.shiftAction ?? form.dataset.shiftSwap,
    ...[...form.querySelectorAll<HTMLButtonElement>('button[name=action]')].map(({ value }) => value),
  ]);
  expect(offered.join(' ')).toBe(actions);
});

test('a shift of a cancelled show says so on its page and in the list, where it waits for no reply', () => {
  const page = drawn({ mine: true, status: 'confirmed', cancelled: true });
  expect(page.querySelector('.shift-receipt')?.textContent).toBe('Show cancelled');
  const item = {
    id: 's',
    status: 'offered',
    statusLabel: 'Offered',
    title: 'Night',
    terms,
    cancelled: true,
    updated: '',
  };
  const list = { items: [item], total: 1, page: 1, missing: [] as string[] } as ShiftList;
  const place = { hash: '', query: new URLSearchParams(), positions: false };
  const options = { roles: {}, skills: {}, shows: [], members: [] };
  const { textContent } = built(shiftListPage(place, list, options));
  expect(textContent).toContain('Show cancelled');
  expect(textContent).not.toContain('Needs your reply');
});

test.each<[string, Partial<CrewShift>, string[]]>([
  ['the worker', { mine: true }, ['Open Door']],
  ['the worker who has new terms to answer', { mine: true, pending: proposal(false) }, ['Accept proposed version']],
  ['staff', { manager: true }, []],
])('an open door is the main step of its worker, unless an answer is due: %s', (_, shift, labels) => {
  const page = drawn({ status: 'confirmed', doorReadiness: 'ready', ...shift });
  const main = [...page.querySelectorAll('.shift-side .primary:not(.fold *)')];
  expect(main.map(({ textContent }) => textContent)).toEqual(labels);
});

test('the way back leads to the page of My Work that it names, or to the shifts', () => {
  const back = (to: string) =>
    drawn({ status: 'offered' }, `return=${encodeURIComponent(to)}`)
      .querySelector('.kx-back')
      ?.getAttribute('href');
  expect(back('#/work/home?page=2')).toBe('#/work/home?page=2');
  expect(back('https://example.org/#/work/home')).toBe('#/work/shifts?view=mine');
});

test('an offer is declined with the note that stands above both answers, and without what was ticked', async () => {
  const made = madeUpShell({ 'POST /workspace/shifts/s': { id: 's' } });
  const { action } = createShiftForms(made.shell);
  made.main.replaceChildren(drawn({ id: 's', revision: 4, mine: true, status: 'offered' }));
  const form = made.main.querySelector('form') as HTMLFormElement;
  (form.elements.namedItem('confirmTerms') as HTMLInputElement).checked = true;
  (form.elements.namedItem('note') as HTMLTextAreaElement).value = 'Away that week.';
  await sendForm(form, action, made.shell, form.querySelector<HTMLElement>('[value=decline]'));
  const [sent] = made.writes();
  expect(sent).toMatchObject({ action: 'decline', note: 'Away that week.', revision: 4, requirementsConfirmed: false });
  expect(sent).not.toHaveProperty('confirmTerms');
});

test('an offer that is edited after its answer was lost cannot go out twice', async () => {
  const made = madeUpShell({ 'POST /workspace/shifts': () => Promise.reject(unanswered('unknown')) });
  const { editor } = createShiftForms(made.shell);
  fill(made.main, html`<form data-id=""><input name="title"><button type="submit"></button></form>`);
  const form = made.main.querySelector('form') as HTMLFormElement;
  for (const title of ['Doors', 'Door']) {
    (form.elements.namedItem('title') as HTMLInputElement).value = title;
    await sendForm(form, editor, made.shell);
  }
  const [sent, edited] = made.writes();
  expect([sent.requestId, edited.title]).toEqual([edited.requestId, 'Door']);
});
