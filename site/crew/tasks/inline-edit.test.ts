import { expect, test, vi } from 'vitest';
import { fill, html } from '../../kit/markup.ts';
import { openInlineEdit } from './inline-edit.ts';
import type { DeskShell } from './task-list.ts';
import type { ListMemory } from './task-panel.ts';

test('only another day is sent as a deadline', async () => {
  const api = vi.fn(async () => ({}));
  const shell = { api, render: async () => true, toast() {} } as unknown as DeskShell;
  const task = { id: 't1', revision: 2, due: '2027-03-05', canEdit: true };
  const memory = { shown: { tasks: [task], members: [] }, inline: new Set() } as unknown as ListMemory;
  fill(document.body, html`<p><button type="button" data-inline-operation="due">Edit</button></p>`);
  const save = (day: string) => {
    openInlineEdit(shell, document.querySelector('button') as HTMLElement, 't1', memory);
    const form = document.querySelector('form') as HTMLFormElement;
    form.value.value = day;
    form.requestSubmit();
  };
  save('2027-03-05');
  expect(document.querySelector('form')).toBeNull();
  save('2027-03-09');
  await vi.waitFor(() => expect(api).toHaveBeenCalled());
  expect(api.mock.calls).toEqual([
    ['/workspace/desk/task/t1', 'POST', { operation: 'due', value: '2027-03-09', revision: 2 }],
  ]);
});
