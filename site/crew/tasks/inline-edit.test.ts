/*
 * Checks when a deadline edited in the table is sent, and with which revision. `openDeadline` puts
 * a button on the page, opens the form from it, and returns the list's memory, a way to save a day
 * and the call to expect. The form reads its task from that memory, so a test replaces `shown`
 * there to act as a redraw with newer data.
 */
import { expect, test, vi } from 'vitest';
import { apiError } from '../../kit/answers.ts';
import { fill, html } from '../../kit/markup.ts';
import { openInlineEdit } from './inline-edit.ts';
import type { DeskShell } from './task-list.ts';
import type { ListMemory } from './task-panel.ts';

const openDeadline = (facts: object = {}) => {
  const api = vi.fn(async () => ({}));
  const task = { id: 't1', revision: 2, due: '2027-03-05', canEdit: true, ...facts };
  const memory = { shown: { tasks: [task], members: [] }, inline: new Set() } as unknown as ListMemory;
  const shell = { api, render: async () => true, toast() {} } as unknown as DeskShell;
  fill(document.body, html`<p><button type="button" data-inline-operation="due">Edit</button></p>`);
  openInlineEdit(shell, document.querySelector('button') as HTMLElement, 't1', memory);
  const save = (day: string) => {
    const form = document.querySelector('form') as HTMLFormElement;
    form.value.value = day;
    form.requestSubmit();
  };
  const sent = (value: string, revision: number) => [
    '/workspace/desk/task/t1',
    'POST',
    { operation: 'due', value, revision },
  ];
  return { api, memory, save, sent };
};

test('the day that a deadline has is not sent again, unless it followed the show', async () => {
  const fixed = openDeadline();
  fixed.save('2027-03-05');
  expect(document.querySelector('form')).toBeNull();
  expect(fixed.api).not.toHaveBeenCalled();
  // `dueOffset` marks a deadline that follows the show. The same day is sent here, because it
  // turns into a day of its own.
  const following = openDeadline({ dueOffset: -2 });
  following.save('2027-03-05');
  await vi.waitFor(() => expect(following.api.mock.calls).toEqual([following.sent('2027-03-05', 2)]));
});

test('the first day is sent once somebody else has set another', async () => {
  const { api, memory, save, sent } = openDeadline();
  api.mockImplementationOnce(async () => {
    // The newer row is in memory before the refusal is thrown, so the form finds revision 3 when
    // it handles the conflict.
    Object.assign(memory, { shown: { tasks: [{ ...memory.shown?.tasks[0], revision: 3, due: '2027-03-12' }] } });
    throw apiError('This task changed.', 409);
  });
  save('2027-03-09');
  await vi.waitFor(() => expect(document.querySelector('.form-error')?.textContent).toContain('changed'));
  // This is the day the form opened with, but the record now says March 12, so it must be sent,
  // and with revision 3.
  save('2027-03-05');
  await vi.waitFor(() => expect(api.mock.calls).toEqual([sent('2027-03-09', 2), sent('2027-03-05', 3)]));
});
