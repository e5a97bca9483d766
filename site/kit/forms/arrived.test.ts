/*
 * Runs `sendForm` against a small server in memory that keeps the first flyer sent under each
 * request id and can lose its answers. Each test lets a first save arrive with its answer lost,
 * corrects the title and presses again. The server refuses the changed copy with a 409, the form
 * code asks for the first answer once more, and `after` draws what follows. `after` must be set
 * before that second press; the first one never gets as far as `saved`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError, unanswered, unreachable } from '../answers.ts';
import { fill, html, type Markup } from '../markup.ts';
import { arrivedMessage } from '../sync/request-ids.ts';
import { sendForm } from './form-sender.ts';
import { hasTyping, watchTyping } from './typing.ts';

interface Flyer {
  title: string;
  fee: string;
}

const page = document.createElement('main');
const toast = vi.fn();
/** What the server has stored, by request id. */
const made = new Map<string, Flyer>();
/** Whether the next answers are lost, in their order. */
let losses: boolean[] = [];
/** What the page shows once a flyer is saved. */
let after: (flyer: Flyer) => Markup;

/**
 * The empty `reason` is required in every copy, so it is left out when a form is compared with
 * what was sent.
 */
const flyerForm = (key: string, { title, fee }: Flyer = { title: '', fee: '' }) =>
  html`<form data-key="${key}"><input name="title" value="${title}"><input name="fee" value="${fee}"><input name="reason" required><button>Save</button></form>`;

/**
 * Storing comes before the loss, so a lost answer still leaves its record. Once `losses` is empty,
 * `shift` gives undefined and the answer gets through. The same id with the same fields is
 * answered as before, with other fields it gets the 409.
 */
const store = async (data: FormData, requestId: string): Promise<Flyer> => {
  const sent = Object.fromEntries(data) as unknown as Flyer;
  const known = made.get(requestId);
  if (!known) made.set(requestId, sent);
  if (losses.shift()) throw unanswered('unknown');
  if (known && JSON.stringify(known) !== JSON.stringify(sent))
    throw apiError(`${arrivedMessage} What stands here is not saved, and sending it makes one more.`, 409, true);
  return sent;
};

/**
 * Looks the form up at each press, since a redraw may have replaced the earlier one.
 */
const press = () => {
  const form = page.querySelector('form') as HTMLFormElement;
  return sendForm(
    form,
    {
      latest: 'unversioned',
      send: (_, data, requestId) => store(data, requestId),
      saved: (flyer) => fill(page, after(flyer)),
    },
    { toast },
  );
};
const write = (name: string, words: string) =>
  userEvent.fill(page.querySelector(`[name=${name}]`) as HTMLInputElement, words);
const said = () => page.querySelector('.form-error')?.textContent;

/** The answer to a new flyer is lost, and its title is corrected. */
const correctAfterLoss = async () => {
  await write('title', 'Rust');
  await write('fee', '40');
  await write('reason', 'New poster');
  await press();
  expect(said()).toBe(unreachable);
  await write('title', 'Rust Carnival');
};

beforeEach(() => {
  document.body.replaceChildren(page);
  watchTyping();
  made.clear();
  toast.mockClear();
  losses = [true];
  fill(page, flyerForm('new'));
});

test('a correction goes on into the form of the record that arrived', async () => {
  after = (flyer) =>
    html`${flyerForm('new')}${flyerForm('other', { title: 'Dust', fee: '' })}${flyerForm('f1', { ...flyer, fee: '$40.00' })}`;
  await correctAfterLoss();
  await press();
  const [empty, other, own] = page.querySelectorAll('form');
  // `f1` is found because title and fee both match: "$40.00" and "40" each reduce to 40, which
  // makes 2 of 2, against 0 of 2 for the other forms.
  expect([empty, other, own].map((form) => form && [...new FormData(form).values()])).toEqual([
    ['', '', ''],
    ['Dust', '', ''],
    ['Rust Carnival', '$40.00', ''],
  ]);
  expect([empty, own].map((form) => form && hasTyping(form))).toEqual([false, true]);
  expect(own?.textContent).toContain('What you changed since stands here, and is still to be saved.');
  expect([...made.values()]).toEqual([{ title: 'Rust', fee: '40', reason: 'New poster' }]);
});

test('the form of a record is known although the record keeps less than was typed', async () => {
  // Only the title matches, 1 of the 2 fields compared. That is 0.5, just enough to count as the
  // form of the record.
  after = ({ title }) => flyerForm('f1', { title, fee: '' });
  await correctAfterLoss();
  await press();
  expect([...new FormData(page.querySelector('form') as HTMLFormElement).values()]).toEqual(['Rust Carnival', '', '']);
});

test.each([
  ['it may be one more', () => flyerForm('new'), () => page],
  ['it is there to be copied', () => html`<p>Thank you.</p>`, () => document.querySelector('dialog')],
])('where the record has no form, the correction is kept: %s', async (_, next, place) => {
  after = next;
  await correctAfterLoss();
  await press();
  const fields = [...(place()?.querySelectorAll<HTMLInputElement>('input, textarea') ?? [])];
  expect(fields.map(({ value }) => value)).toContain('Rust Carnival');
  expect(place()?.textContent).toMatch(
    /^.*did arrive, and is saved\. (?:What stands here is not saved|What you changed since is not)/s,
  );
  expect(made.size).toBe(1);
});

test('where the answer that is asked for again is lost too, nothing is made twice or called saved', async () => {
  after = () => flyerForm('new');
  await correctAfterLoss();
  // The refusal of the changed copy gets through, but the repeat of the first try is lost. At the
  // third press the list is empty, so both are answered.
  losses = [false, true];
  await press();
  expect(said()).toBe(unreachable);
  await press();
  expect(said()).toContain('sending it makes one more');
  expect(made.size).toBe(1);
});
