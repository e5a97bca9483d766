/*
 * Runs the viewport behaviour in a real browser, with a small page that has a header menu, a text
 * field and a checkbox. One mounted instance serves all steps, and aborting its signal comes last.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill, html } from '../../kit/markup.ts';
import { mountCrewViewport } from './crew-viewport.ts';

/**
 * Waits two frames, because the code under test does its work in an animation frame of its own.
 */
const frame = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

test('on a phone, typing is marked and the menu closes when it has served', async () => {
  // A width of 390 is within the limit of 800 pixels for narrow screens, without which typing is
  // not marked.
  await page.viewport(390, 700);
  fill(
    document.body,
    html`<section><header><details data-crew-mobile-menu><summary>Menu</summary><a href="#x">Tasks</a></details></header><input><input type="checkbox"></section>`,
  );
  const find = <Kind extends HTMLElement>(hook: string) => document.querySelector(hook) as Kind;
  const menu = find<HTMLDetailsElement>('details');
  const ended = new AbortController();
  mountCrewViewport(find('section'), find('header'), ended.signal);
  const isTyping = async () => {
    await frame();
    return document.body.classList.contains('crew-typing');
  };

  await userEvent.click(find('input'));
  expect(await isTyping()).toBe(true);
  await userEvent.click(find('[type=checkbox]'));
  expect(await isTyping()).toBe(false);
  for (const close of [
    () => userEvent.click(find('a')),
    () => userEvent.keyboard('{Escape}'),
    () => userEvent.click(find('input')),
  ]) {
    await userEvent.click(find('summary'));
    expect(menu.open).toBe(true);
    await close();
    await frame();
    expect(menu.open).toBe(false);
  }
  ended.abort();
  expect(await isTyping()).toBe(false);
});
