/*
 * Opens folds in a form and measures where the window ends up. formWith draws the given folds with
 * 3000px of room below and starts showOpenedFolds on the form, and its clean-up stops the listener
 * and removes the form. The toggle event comes later than the press, so the tests poll or await it
 * before they judge.
 */
import { expect, onTestFinished, test } from 'vitest';
import { fill, html, type Markup } from '../markup.ts';
import { showOpenedFolds } from './folds.ts';

const formWith = (folds: Markup): HTMLFormElement => {
  const form = document.createElement('form');
  fill(form, html`${folds}<div style="height: 3000px"></div>`);
  document.body.append(form);
  // scrollIntoView keeps clear of scroll padding, so these 60px act as the save bar at the foot of
  // the window.
  document.documentElement.style.scrollPaddingBottom = '60px';
  const leaving = new AbortController();
  onTestFinished(() => {
    leaving.abort();
    form.remove();
    document.documentElement.style.scrollPaddingBottom = '';
  });
  showOpenedFolds(form, leaving.signal);
  return form;
};

test('the first field of a fold opened right above the save bar comes into sight', async () => {
  // Margins aside, the summary fills innerHeight - 100 to innerHeight - 60, so the field opens
  // within the padded strip and has to be scrolled up.
  const form = formWith(html`<div style="height: ${innerHeight - 100}px"></div>
    <details><summary style="height: 40px">Name</summary><input type="hidden"><input style="display: block; height: 40px"></details>`);
  const field = form.querySelector('input:not([type])') as Element;
  form.querySelector('summary')?.click();
  await expect.poll(() => field.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight - 60);
  expect(field.getBoundingClientRect().top).toBeGreaterThan(0);
});

test('a fold stays in sight when a taller one above closes for it', async () => {
  const form =
    formWith(html`<details name="one" open><summary>Links</summary><div style="height: 1500px"></div></details>
    <details name="one"><summary>Bio</summary><textarea></textarea></details>`);
  // The shared name lets one fold be open at a time: pressing Bio closes Links and takes 1500px
  // away above this line.
  const line = form.querySelector('details:not([open]) summary') as HTMLElement;
  line.scrollIntoView({ block: 'center' });
  line.click();
  await expect.poll(() => line.getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
});

test('a fold that opens for a refused field leaves the field and its message in sight', async () => {
  const form = formWith(
    html`<details><summary>Name</summary><input><div style="height: 1500px"></div><input name="refused"></details>`,
  );
  const fold = form.querySelector('details') as HTMLDetailsElement;
  const field = form.querySelector<HTMLElement>('[name=refused]') as HTMLElement;
  // The form listens in the capture phase, so its handler has already run when this listener on
  // the fold resolves the promise.
  const toggled = new Promise((resolve) => fold.addEventListener('toggle', resolve, { once: true }));
  fold.open = true;
  field.focus();
  const place = scrollY;
  await toggled;
  expect(scrollY).toBe(place);
});
