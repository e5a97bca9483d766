/*
 * Sends a form whose save is refused with a 409 while the page loses one of its two fields. The
 * `latest` step redraws through the shell, finds that the text typed as `lineup` has no control
 * any more, and offers it in a dialog.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError } from '../answers.ts';
import { fill, html } from '../markup.ts';
import { sendForm } from './form-sender.ts';
import { drawLatestWithoutSettled } from './settled-fields.ts';
import { keepTyping, watchTyping } from './typing.ts';

test('what was typed of a settled fact is there to be copied, and the rest stays to be saved', async () => {
  watchTyping();
  const page = document.createElement('main');
  document.body.append(page);
  const draw = (isSettled: boolean) => {
    // What is typed must be taken before `fill` replaces the inputs and put back after it, or the
    // title would come back empty.
    const typing = keepTyping(page);
    const bands = !isSettled && html`<label>Lineup<textarea name="lineup"></textarea></label>`;
    fill(page, html`<form id="sheet"><label>Name<input name="title"></label>${bands}<button>Save</button></form>`);
    typing.restore(page);
  };
  const shell = {
    toast: () => {},
    render: async () => {
      draw(true);
      return true;
    },
  };
  const field = (name: string) => page.querySelector(`[name=${name}]`) as HTMLInputElement;
  draw(false);
  await userEvent.fill(field('title'), 'Two Amps');
  await userEvent.fill(field('lineup'), 'Marrow');

  await sendForm(
    page.querySelector('form') as HTMLFormElement,
    {
      send: () => Promise.reject(apiError('This show changed.', 409)),
      latest: (form) => drawLatestWithoutSettled(form, shell),
    },
    shell,
  );
  const dialog = document.querySelector('dialog') as HTMLDialogElement;
  expect(dialog.textContent).toContain('Lineup can no longer be changed here.');
  expect(dialog.querySelector('textarea')?.value).toBe('Marrow');
  expect(field('title').value).toBe('Two Amps');
  // The form keeps the refusal of the save itself; the reason that `latest` throws stands in the
  // dialog.
  expect(page.querySelector('.form-error')?.textContent).toBe('This show changed.');
});
