/*
 * Fills the visitor's and the staff's correction markup into one shared `main`, sends the forms
 * through `sendForm` with a mocked `api`, and reads the words back from the page. The helpers
 * query `main` at every call, so they follow whatever was filled in last. Receipts live in session
 * storage and outlast the markup, so storage and mocks are reset after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { watchTyping } from '../../kit/forms/typing.ts';
import { fill } from '../../kit/markup.ts';
import {
  checkReceipt,
  correctionReviewForm,
  correctionReviewMarkup,
  guestCorrectionForm,
  guestCorrectionMarkup,
} from './show-corrections.ts';

const api = vi.fn();
const shell = { api, toast: vi.fn() };
const main = document.createElement('main');
watchTyping();
const form = () => main.querySelector('form') as HTMLFormElement;
const receipt = () => main.querySelector<HTMLButtonElement>('[data-check-receipt]');
const said = (selector = '[data-correction-status]') => main.querySelector(selector)?.textContent;

/**
 * Sets the message directly, without typing, and returns the promise of `sendForm`, so a test can
 * wait until the answer is on the page.
 */
const flag = (message: string) => {
  (form().elements.namedItem('message') as HTMLTextAreaElement).value = message;
  return sendForm(form(), guestCorrectionForm(shell), shell);
};

beforeEach(() => document.body.append(main));
afterEach(() => {
  sessionStorage.clear();
  vi.resetAllMocks();
});

test('a mistake is flagged once however often it is tried, and its receipt stays in the tab', async () => {
  fill(main, guestCorrectionMarkup('s1', { title: 'Rust Carnival', date: 'Jan 2, 2027' }));
  expect(receipt()).toBeNull();
  // Fails the first attempt only. The typed message has to survive the failure so that it can be
  // sent again.
  api.mockRejectedValueOnce(new Error('Try later.'));
  await flag('Doors are at 7.');
  expect([said('.form-error'), form().message.value]).toEqual(['Try later.', 'Doors are at 7.']);
  api.mockResolvedValue({ id: 'r1', message: 'Thank you.' });
  await flag('Doors are at 7.');
  expect([said(), form().message.value]).toEqual(['Thank you.', '']);
  await flag('Doors are at 7.');
  // The third argument of each call is the body. The failed attempt and its repeat share one
  // request id, which lets a server recognise them as one report. After a success the same words
  // count as a new report with a new id.
  const ids = api.mock.calls.map(([, , { requestId }]) => requestId);
  expect(ids[0]).toBe(ids[1]);
  expect(ids[1]).not.toBe(ids[2]);

  // Two reports were accepted by now, but `saved` adds the receipt button only if there is none.
  expect(main.querySelectorAll('[data-check-receipt]')).toHaveLength(1);
  api.mockResolvedValue({ message: 'In review.' });
  await checkReceipt(shell, receipt() as HTMLButtonElement);
  expect(api).toHaveBeenLastCalledWith('/entry/shows/s1/corrections/r1');
  expect(said('[data-correction-receipt] p')).toBe('In review.');

  // Receipts are kept by show, so the one for `s1` must not appear at `s2`.
  fill(main, guestCorrectionMarkup('s2'));
  expect(receipt()).toBeNull();
});

test('a review moves on until it is over', async () => {
  const item = { id: 'r1', field: 'venue' as const, body: 'It moved.', olderRevision: true, status: 'new' as const };
  expect(correctionReviewMarkup('s1', []).toString()).toBe('');
  fill(main, correctionReviewMarkup('s1', [item]));
  // Returns the body of the last call, to show which status the form believed to be current when
  // it was sent.
  const update = async (status: string) => {
    api.mockResolvedValue({ status, message: `Now ${status}.` });
    await userEvent.selectOptions(form().querySelector('select') as HTMLElement, status);
    await sendForm(form(), correctionReviewForm(shell), shell);
    return api.mock.lastCall?.[2];
  };
  expect(await update('reviewing')).toEqual({ status: 'new', action: 'reviewing' });
  expect(await update('resolved')).toEqual({ status: 'reviewing', action: 'resolved' });
  expect(said()).toBe('Now resolved.');
  // The fieldset is disabled, which disables the select and the button inside it: two matches.
  expect(form().querySelectorAll(':is(button, select):disabled')).toHaveLength(2);
});
