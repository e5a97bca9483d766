/*
 * Runs the remote picker in a browser against an imitated server that knows three bands. `open`
 * draws a picker in a form and mounts it on the surrounding `main`, so the listeners outlast a
 * redraw of the form. The tests compare the ids that the form would send with whether the form
 * counts as edited, and check that late or failed answers leave the right results.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { RemoteChoice } from '../../records/choice-records.ts';
import type { Api } from '../answers.ts';
import { fill, html } from '../markup.ts';
import { redraw } from '../redraw.ts';
import { mountRemotePickers, type RemotePicker, remotePicker } from './remote-picker.ts';
import { hasTyping, keepTyping, watchTyping } from './typing.ts';

const bands: RemoteChoice[] = [
  { id: 'marrow', label: 'Marrow' },
  { id: 'owl', label: 'Owl Tax' },
  { id: 'shy', label: 'Shy Band', canSelect: false },
];

const open = (options: Partial<RemotePicker>) => {
  watchTyping();
  const root = document.createElement('main');
  document.body.replaceChildren(root);
  const markup = html`<form id="f">${remotePicker({ name: 'band', type: 'artist', label: 'Bands', note: '', empty: 'None.', ...options })}</form>`;
  fill(root, markup);
  // Matches the search text against the ids, not the labels: "o" finds marrow and owl, "sh" only
  // shy. All three bands come back as `selected`, so the names of chosen ones are known after the
  // first load.
  const api = vi.fn(async (route: string) => {
    const q = new URLSearchParams(route.split('?')[1]).get('q') ?? '';
    return { items: bands.filter(({ id }) => id.includes(q)), more: false, selected: bands };
  });
  const pickers = mountRemotePickers(root, {
    api: api as Api,
    route: '/options',
    signal: new AbortController().signal,
  });
  const search = root.querySelector<HTMLElement>('[data-remote-search]');
  // Looked up on each call, because a redraw may replace the form.
  const form = () => root.querySelector('form') as HTMLFormElement;
  return { root, markup, api, pickers, search, form, sent: () => new FormData(form()).getAll('band') };
};

test('a single picker holds one chip; a pick counts as typing and outlives a redraw', async () => {
  const { root, markup, pickers, search, form, sent } = open({ single: true, selected: ['marrow'] });
  search?.focus();
  await page.getByRole('checkbox', { name: 'Owl Tax' }).click();
  // The new id goes behind "marrow", and a single picker keeps the last one.
  expect([sent(), hasTyping(form())]).toEqual([['owl'], true]);
  await expect.element(page.getByRole('checkbox', { name: 'Marrow' })).not.toBeChecked();
  const typing = keepTyping(root);
  // The old markup brings "marrow" back; the restored typing then sets "owl", and the chips
  // follow.
  fill(root, markup);
  typing.restore(root);
  pickers.reload();
  expect(sent()).toEqual(['owl']);
});

test('what was added and removed is laid over the chips of a newer record', async () => {
  // The edit is "add owl, remove marrow". Laid over the newer "marrow, shy" it gives "owl, shy".
  // "gone" was not part of the edit, so it leaves with the old record.
  const { root, search, form, sent } = open({ selected: ['marrow', 'gone'] });
  search?.focus();
  await page.getByRole('checkbox', { name: 'Owl Tax' }).click();
  await page.getByRole('checkbox', { name: 'Marrow' }).click();
  const newer = remotePicker({
    name: 'band',
    type: 'artist',
    label: 'Bands',
    note: '',
    empty: '',
    selected: ['marrow', 'shy'],
  });
  redraw(root, html`<form id="f">${newer}</form>`);
  expect([sent(), hasTyping(form())]).toEqual([['owl', 'shy'], true]);
});

test('searching is no edit and keeps the chips; what may not be reused is never selected', async () => {
  const { api, form, sent } = open({ selected: ['marrow'] });
  await userEvent.fill(page.getByRole('searchbox'), 'sh');
  await expect.element(page.getByText('1 matching · 1 visible')).toBeVisible();
  // The one visible result may not be selected, so the choice stays as it was and no edit is
  // reported.
  await page.getByRole('button', { name: 'Select visible results only' }).click();
  expect([sent(), hasTyping(form())]).toEqual([['marrow'], false]);
  expect(api).toHaveBeenLastCalledWith('/options/artist?q=sh&page=1&selected=marrow');
});

test('the answer to an older search is dropped, and a failed load can be tried again', async () => {
  const { api, search, root } = open({});
  search?.focus();
  await expect.element(page.getByText('3 matching · 3 visible')).toBeVisible();
  let answerLate = () => {};
  // Holds back the answer to "o" until `answerLate` is called.
  api.mockImplementationOnce(
    () => new Promise((resolve) => (answerLate = () => resolve({ items: bands, more: false, selected: [] }))),
  );
  await userEvent.fill(page.getByRole('searchbox'), 'o');
  // Waits until the search for "o" is really sent. Typing on within the pause would replace it,
  // and no late answer would exist.
  await vi.waitFor(() => expect(api).toHaveBeenCalledTimes(2));
  api.mockRejectedValueOnce(new Error('No line.'));
  await userEvent.fill(page.getByRole('searchbox'), 'owl');
  await expect.element(page.getByRole('alert')).toHaveTextContent('No line.');
  // This answer lists all bands. If it were still accepted, "Marrow" would show up in the results.
  answerLate();
  await page.getByRole('button', { name: 'Retry choices' }).click();
  await expect.element(page.getByText('1 matching · 1 visible')).toBeVisible();
  expect(root.textContent).not.toContain('Marrow');
});
