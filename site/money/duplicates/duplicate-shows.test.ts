/*
 * Runs the duplicate shows room in a made-up shell and checks what it sends after a preview was
 * refused. The answers are keyed by method and address and can be exchanged between presses, so
 * the same form first fails and then succeeds. The test waits for a visible result after each
 * press, since the next press depends on what was drawn.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { openRoom } from './room.ts';

test('a preview that failed saved nothing: the next one is sent at once, with the changed choice', async () => {
  const [a, b] = ['a', 'b'].map((id) => ({ id, name: `Exit Sign ${id}`, date: '2027-03-05', published: false }));
  const fact = [{ name: 'Doors', value: '7 PM' }];
  // The choice "keep" is the starting value, which is why the first preview sends it although the
  // test has chosen nothing.
  const plan = {
    showFields: [{ id: 'times', label: 'Times', keep: fact, merge: fact, choice: 'keep' }],
    counts: {},
    blocked: [],
    token: 't',
  };
  const route = '/workspace/duplicate-shows';
  const { answers, main, open, pageAt, writes } = madeUpShell({
    [`${route}?kind=event&view=duplicate-shows&q=&date=&page=0`]: { items: [{ a, b, evidence: [] }], history: [] },
    [`POST ${route}`]: plan,
  });
  open(openRoom);
  await pageAt('#/work/duplicate-shows');
  const press = (form: string) =>
    main.querySelector<HTMLElement>(`[data-duplicate-form=${form}] [type=submit]`)?.click();
  // Setting the value fires no change event, so the new choice can only be noticed when the form
  // is read.
  const choose = (side: string) => {
    (main.querySelector('[name="field.times"]') as HTMLSelectElement).value = side;
  };
  press('compare');
  await vi.waitFor(() => expect(main.querySelector('[name="field.times"]')).not.toBeNull());
  answers[`POST ${route}`] = refusal(504, 'No answer.');
  press('preview');
  await vi.waitFor(() => expect(main.textContent).toContain('No answer.'));
  answers[`POST ${route}`] = plan;
  choose('merge');
  press('preview');
  await vi.waitFor(() => expect(main.querySelector('[data-duplicate-outcome]')).not.toBeNull());
  // Comparing sends no choices, the refused preview sends "keep" and the repeated one "merge". A
  // fourth entry, or "keep" in the last, would mean that the refused request was repeated.
  expect(writes().map(({ showChoices }) => showChoices)).toEqual([{}, { times: 'keep' }, { times: 'merge' }]);
});
