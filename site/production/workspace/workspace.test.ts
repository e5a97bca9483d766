/*
 * Drives the workspace screen through the DOM with a fake `api`, and checks what is sent and
 * drawn. `opened` draws two assignments, puts only the first into a dialog and mounts it; tests
 * then submit a form or open the comparison there. `render` is a stub that draws nothing, so a
 * save leaves the dialog's content in place. The last test mounts nothing and compares markup
 * alone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fill } from '../../kit/markup.ts';
import type { WorkspaceOptions } from './work-page.ts';
import { createWorkspaceUI } from './workspace.ts';

// `opened` appends a dialog to the body, which would otherwise remain for the next test.
afterEach(() => document.body.replaceChildren());

const event = { id: 'show', title: 'Exit Sign', date: '2027-03-05' };
const proof = (version: number) => ({ id: `v${version}`, version, stage: 'draft', fileId: `f${version}` });

const taskOf = (id: string) => ({
  id,
  event,
  event_id: 'show',
  kind: 'flyer',
  status: 'in_progress',
  assignee: 'bea',
  revision: 4,
  blockers: [],
  rights: { own: true },
  files: [1, 2, 3].map((version) => ({ id: `f${version}`, name: 'proof.png', mime: 'image/png' })),
  data: { title: id, briefSnapshot: event, comments: [], deliveries: [1, 2, 3].map(proof) },
});

/** A separate screen in a dialog, as lists open it. */
const opened = async (answer: (route: string) => unknown = () => ({}), more: object = {}) => {
  // A read of a task answers with the id at the end of its route, so 'shown' and 'dropped' give
  // different pages. Everything else, writes included, goes to `answer`.
  const api = vi.fn(async (route: string, method = 'GET', _sent?: unknown) =>
    method === 'GET' && route.includes('/tasks/')
      ? { ...taskOf(route.split('/').at(-1) ?? ''), ...more }
      : answer(route),
  );
  const render = vi.fn(async () => true);
  const screen = createWorkspaceUI({ api, render, toast() {}, state: { session: {} } } as unknown as WorkspaceOptions);
  const root = document.body.appendChild(document.createElement('dialog'));
  root.show();
  fill(root, await screen.assignment('shown'));
  // Drawn after the first but never placed in the dialog, so `mount` must find its page by the
  // number on the section and not take the newest.
  await screen.assignment('dropped');
  screen.mount(root);
  const writes = () => api.mock.calls.filter(([, method]) => method && method !== 'GET');
  return { root, render, writes };
};

// 4,194,304 bytes is exactly 4 × 1024 × 1024 and still passes; one byte more is refused.
test.each([
  [4_194_304, '', ''],
  [4_194_305, '', 'Choose a JPEG, PNG or WebP image up to 4 MB.'],
  [10, 'https://gallery.example', 'Add either an image or a link.'],
])('an image of %i bytes beside the link “%s”', async (size, url, refusal) => {
  const { root, render, writes } = await opened();
  const form = root.querySelector('[data-task-submit-delivery]') as HTMLFormElement;
  // A file input accepts only a FileList from a script, and a DataTransfer supplies one.
  const chosen = new DataTransfer();
  chosen.items.add(new File([new Uint8Array(size)], 'lamp.png', { type: 'image/png' }));
  form.image.files = chosen.files;
  form.url.value = url;
  form.requestSubmit();
  if (refusal) await vi.waitFor(() => expect(form.querySelector('.work-error')?.textContent).toContain(refusal));
  else await vi.waitFor(() => expect(render).toHaveBeenCalled());
  // The action is for the task on screen, not for one that was read later and never shown.
  expect(writes()).toMatchObject(
    refusal ? [] : [['/workspace/tasks/shown/files', 'POST', { revision: 4, submit: true }]],
  );
});

// 04:30 UTC on March 6 is 23:30 on March 5 in New York, so the form shows March 5. Left alone, the
// deadline keeps its hour; another day replaces it with a plain date.
test.each([
  ['left alone', '2027-03-05', '2027-03-06T04:30:00Z'],
  ['moved', '2027-03-09', '2027-03-09'],
  ['cleared', '', ''],
])('a deadline with an hour that is %s in the form', async (_, day, due) => {
  const data = { ...taskOf('shown').data, due: '2027-03-06T04:30:00Z' };
  const more = { data, event: { ...event, timeZone: 'America/New_York' }, rights: { assign: true } };
  const { root, writes } = await opened(() => ({ members: [] }), more);
  const form = root.querySelector('[data-work-form=task-edit]') as HTMLFormElement;
  expect(form.due.value).toBe('2027-03-05');
  form.due.value = day;
  form.requestSubmit();
  await vi.waitFor(() => expect(writes()).toMatchObject([['/workspace/tasks/shown', 'PUT', { due, revision: 4 }]]));
});

test('the last two proofs load when they are compared, and a failed one at the next opening', async () => {
  let isDown = true;
  const { root } = await opened((route) => {
    if (isDown && route.endsWith('f3')) throw new Error('Down');
    return { base64: '', mime: 'image/png' };
  });
  const comparison = root.querySelector('[data-flyer-comparison]') as HTMLDetailsElement;
  const loaded = () =>
    [...comparison.querySelectorAll<HTMLElement>('img[src]')].map(({ dataset }) => dataset.proofFile);
  comparison.open = true;
  await vi.waitFor(() => expect(comparison.textContent).toContain('Couldn’t load this proof.'));
  // f1 is not among the last two proofs, and f3 has failed, so only f2 has a source.
  expect(loaded()).toEqual(['f2']);
  isDown = false;
  comparison.open = false;
  comparison.open = true;
  await vi.waitFor(() => expect(loaded()).toEqual(['f2', 'f3']));
});

test('a page that says the same is drawn the same, so that a tick on it still holds', async () => {
  let title = 'Flyer';
  const api = async () => ({ ...taskOf('shown'), data: { ...taskOf('shown').data, title } });
  const screen = createWorkspaceUI({ api, state: { session: {} } } as unknown as WorkspaceOptions);
  const draw = async () => `${await screen.assignment('shown')}`;
  const first = await draw();
  // The page number is part of this markup, so equal text also means that the second drawing kept
  // the number of the first.
  expect(await draw()).toBe(first);
  title = 'Poster';
  expect(await draw()).not.toBe(first);
});
