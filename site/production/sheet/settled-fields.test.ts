/*
 * Checks that text typed into a field that vanishes on a redraw is offered in a dialog, while the
 * field that remains keeps its text. Both tests start with a typed name and lineup and then redraw
 * without the lineup: one after a save refused with a 409, the other by taking a newer version of
 * a live page. They share one page element, which the setup draws anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError } from '../../kit/answers.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { keepTyping, watchTyping } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import { liveLine, livePage } from '../../kit/sync/live-page.ts';
import { drawLatestWithoutSettled } from './settled-fields.ts';

const page = document.createElement('main');
/**
 * Typing is captured before the fill and put back after it, because the fill draws new, empty
 * inputs. When settled, `bands` is false and the lineup field is left out.
 */
const draw = (isSettled: boolean) => {
  const typing = keepTyping(page);
  const bands = !isSettled && html`<label>Lineup<textarea name="lineup"></textarea></label>`;
  fill(
    page,
    html`${liveLine()}<form id="sheet"><label>Name<input name="title"></label>${bands}<button>Save</button></form>`,
  );
  typing.restore(page);
};
const field = (name: string) => page.querySelector(`[name=${name}]`) as HTMLInputElement;
const offered = () => document.querySelector('dialog.unplaced-typing') as HTMLDialogElement | null;

beforeEach(async () => {
  watchTyping();
  document.body.replaceChildren(page);
  draw(false);
  await userEvent.fill(field('title'), 'Two Amps');
  await userEvent.fill(field('lineup'), 'Marrow');
});

test('what was typed of a settled fact is there to be copied, and the rest stays to be saved', async () => {
  const shell = {
    toast: () => {},
    render: async () => {
      draw(true);
      return true;
    },
  };
  await sendForm(
    page.querySelector('form') as HTMLFormElement,
    {
      send: () => Promise.reject(apiError('This show changed.', 409)),
      onConflict: (form) => drawLatestWithoutSettled(form, shell),
    },
    shell,
  );
  expect(offered()?.textContent).toContain('Lineup can no longer be changed here.');
  expect(offered()?.querySelector('textarea')?.value).toBe('Marrow');
  expect(field('title').value).toBe('Two Amps');
  // The form keeps the server's refusal. The error thrown by drawLatestWithoutSettled does not
  // replace it.
  expect(page.querySelector('.form-error')?.textContent).toBe('This show changed.');
});

test('so it is where somebody takes the newest version of a page that they write on', async () => {
  const load = async () => ({ isSettled: true });
  const shown = { isSettled: false };
  const live = livePage(page, { every: 60_000, shown, load, draw: ({ isSettled }) => draw(isSettled) });
  await live.check();
  await userEvent.click(page.querySelector('[data-live=take]') as HTMLElement);
  await expect.poll(() => offered()?.querySelector('textarea')?.value).toBe('Marrow');
  // One text area, because the name was typed too but still has its field.
  expect(offered()?.querySelectorAll('textarea')).toHaveLength(1);
  expect(field('title').value).toBe('Two Amps');
  offered()?.close();
  expect(document.activeElement).toBe(page.querySelector('[data-live-line]'));
  live.stop();
});
