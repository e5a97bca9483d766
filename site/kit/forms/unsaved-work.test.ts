/*
 * Clicks a link or submits a form while an editor has unsaved work, and checks what gets through.
 * The guard listens on the window in the capture phase, so an event that it holds never reaches
 * `root` and is missing from `went`. Ending `life` after each test unregisters the editor, or its
 * work could hold the events of the next test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fill, html } from '../markup.ts';
import { holdUnsavedWork, type UnsavedWork } from './unsaved-work.ts';

let life: AbortController;
afterEach(() => {
  life.abort();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

/** `went` lists the events that were not stopped. */
const pageWith = (work: Partial<UnsavedWork> = {}) => {
  life = new AbortController();
  const root = document.body.appendChild(document.createElement('div'));
  fill(
    root,
    html`<a href="#/away">Away</a><form data-agency-form="/show/x/hold"><input name="projectRevision" value="1"></form>`,
  );
  const went: string[] = [];
  for (const type of ['click', 'submit'])
    root.addEventListener(type, (event) => {
      event.preventDefault();
      went.push(type === 'click' ? 'link' : `revision ${root.querySelector('input')?.value}`);
    });
  let revision = 1;
  const toast = vi.fn();
  // Raises `revision` from 1 to 2, so `dirty` turns false and the waiting form is sent with max(1,
  // 2) = 2.
  const save = async () => revision++;
  holdUnsavedWork(root, { dirty: () => revision === 1, save, revision: () => revision, toast, ...work }, life.signal);
  return {
    went,
    toast,
    follow: () => root.querySelector('a')?.click(),
    send: () => root.querySelector('form')?.requestSubmit(),
  };
};

test('a form waits for the save, and goes with the revision after it', async () => {
  const { went, send } = pageWith();
  send();
  await expect.poll(() => went).toEqual(['revision 2']);
});

test('a link stays when the save fails', async () => {
  const { went, toast, follow } = pageWith({ save: () => Promise.reject(new Error('No line.')) });
  follow();
  await expect.poll(() => toast.mock.calls).toEqual([['No line.']]);
  expect(went).toEqual([]);
});

test('work that can no longer be saved holds no link, but the route change asks', () => {
  const { went, follow } = pageWith({ canSave: () => false });
  // Nothing can be saved, so the click arrives at once and needs no polling. The work is still
  // dirty, so the route change asks.
  follow();
  expect(went).toEqual(['link']);
  vi.spyOn(window, 'confirm').mockReturnValue(false);
  expect(document.dispatchEvent(new Event('kx-before-hash-route', { cancelable: true }))).toBe(false);
});
