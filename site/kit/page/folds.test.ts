import { expect, onTestFinished, test } from 'vitest';
import { fill, html } from '../markup.ts';
import { showOpenedFolds } from './folds.ts';

test('the first field of a fold opened right above the save bar comes into sight', async () => {
  const form = document.createElement('form');
  fill(
    form,
    html`<div style="height: ${innerHeight - 100}px"></div>
      <details><summary style="height: 40px">Name</summary><input type="hidden"><input style="display: block; height: 40px"></details>
      <div style="height: 1000px"></div>`,
  );
  document.body.append(form);
  document.documentElement.style.scrollPaddingBottom = '60px';
  const leaving = new AbortController();
  onTestFinished(() => {
    leaving.abort();
    form.remove();
    document.documentElement.style.scrollPaddingBottom = '';
  });
  showOpenedFolds(form, leaving.signal);
  const field = form.querySelector('input:not([type])') as Element;
  form.querySelector('summary')?.click();
  await expect.poll(() => field.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight - 60);
  expect(field.getBoundingClientRect().top).toBeGreaterThan(0);
});
