/*
 * Runs the typing behaviour in a real browser, as it depends on focus, viewport size and layout.
 * Each test fills the body, binds the listeners and then focuses a field or sends pointer events.
 * Most effects come in the next animation frame, so the tests poll for a result, or wait a moment
 * when nothing should happen. The listeners sit on the document and are not removed, so those of
 * earlier tests also run in later ones.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill, html } from '../kit/markup.ts';
import { bindCommunityKeyboard } from './phone-typing.ts';

test('on a phone the page knows when somebody types', async () => {
  fill(document.body, html`<input><input type="checkbox"><div contenteditable="true">Bio</div>`);
  const [name, box, bio] = document.body.children as unknown as HTMLElement[];
  const typing = (expected: boolean) =>
    vi.waitFor(() => expect(document.body.classList.contains('kx-community-typing')).toBe(expected));
  bindCommunityKeyboard();
  await page.viewport(390, 800);
  name?.focus();
  await typing(true);
  // A checkbox has the focus but needs no keyboard, so it does not count as typing. The editable
  // element below counts although it is no input.
  box?.focus();
  await typing(false);
  bio?.focus();
  await typing(true);

  // A press right after typing: the button must not move away from the finger.
  const press = (type: string) => box?.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  // While the pointer is down, the frame that would bring the bars back returns early, even though
  // the focus is now on the checkbox.
  press('pointerdown');
  box?.focus();
  // Lets the animation frame pass. Checked at once, the class would still be there even if it was
  // about to go.
  await new Promise((done) => setTimeout(done, 100));
  await typing(true);
  press('pointerup');
  await typing(false);
  name?.focus();
  await typing(true);
  // The field keeps its focus; only the width changes, past the limit of 760 pixels.
  await page.viewport(1280, 800);
  await typing(false);
});

test('on a phone, a search that was sent gives up the focus', async () => {
  fill(document.body, html`<form><input type="search"><button>Find</button></form>`);
  const field = document.querySelector('input') as HTMLInputElement;
  // Keeps the form from loading another page during the test.
  document.querySelector('form')?.addEventListener('submit', (event) => event.preventDefault());
  bindCommunityKeyboard();
  for (const [width, stays] of [
    [390, false],
    [1280, true],
  ] as const) {
    await page.viewport(width, 800);
    // Enter makes the browser click the form's button, and that click is what takes the focus from
    // the field. On the wide viewport the same click changes nothing.
    await userEvent.type(field, 'a{Enter}');
    expect(document.activeElement === field).toBe(stays);
  }
});

test('a bar that sticks once a form has the focus leaves the field that was pressed in sight', async () => {
  document.documentElement.style.scrollPaddingBottom = '60px';
  fill(
    document.body,
    html`<form>
      <div style="height: 600px"></div>
      <input style="display: block; height: 40px">
      <div style="height: 900px"></div>
      <p style="position: sticky; bottom: 60px; height: 80px; margin: 0">Not saved.</p>
      <div style="position: sticky; bottom: 0; height: 60px">Save</div>
    </form>`,
  );
  await page.viewport(390, 700);
  bindCommunityKeyboard();
  const field = document.querySelector('input') as HTMLInputElement;
  // Without the browser's own scrolling, only the code under test can move the field. It starts
  // 600 pixels down, inside the viewport of 700 but behind the two sticky bars.
  field.focus({ preventScroll: true });
  // The bars are 80 and 60 pixels high, so the field must end above 560. The scroll padding of 60
  // accounts for the lower bar alone.
  await expect.poll(() => field.getBoundingClientRect().bottom).toBeLessThan(700 - 140);
  // This style is on the root element, which filling the body does not reset for the next test.
  document.documentElement.style.scrollPaddingBottom = '';
});

test('the results of a search end above the bar below them', async () => {
  fill(
    document.body,
    html`<div class="crew-picker">
        <input>
        <div class="crew-picker-results" style="overflow: hidden; max-height: var(--room)"><p style="height: 900px"></p></div>
      </div>
      <div style="position: fixed; inset: auto 0 0; height: 100px">Send</div>`,
  );
  await page.viewport(390, 700);
  bindCommunityKeyboard();
  document.querySelector('input')?.focus();
  const end = () => document.querySelector('.crew-picker-results')?.getBoundingClientRect().bottom;
  // The fixed bar covers the lowest 100 of 700 pixels. Until `--room` is set, the list has no
  // height limit and its 900 pixels reach far below that.
  await expect.poll(end).toBeLessThan(600);
});

test('a search field above the keyboard moves up, so that its results are seen', async () => {
  fill(
    document.body,
    html`<div style="height: 560px"></div>
      <div class="crew-picker" style="position: relative">
        <input>
        <div class="crew-picker-results" style="position: absolute; top: 100%"></div>
      </div>
      <div style="height: 900px"></div>
      <div style="position: fixed; inset: auto 0 0; height: 100px">Send</div>`,
  );
  await page.viewport(390, 700);
  bindCommunityKeyboard();
  document.querySelector('input')?.focus({ preventScroll: true });
  const start = () => document.querySelector('.crew-picker-results')?.getBoundingClientRect().top;
  // The results start just under the field, with hardly any room above the bar at 600. They need
  // 176 pixels, so they have to start above 424.
  await expect.poll(start).toBeLessThan(600 - 176);

  // Somebody scrolls away from it.
  document.body.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
  // Back at the top, the results have too little room again, so the page would move if the
  // scrolling were not remembered.
  scrollTo(0, 0);
  // The release is not on the focused field, so the scrolling still counts. A release on the field
  // itself would clear it and let the page move again.
  document.body.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  await new Promise((done) => setTimeout(done, 100));
  expect(scrollY).toBe(0);
});
