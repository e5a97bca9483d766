import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../kit/markup.ts';
import type { Listener } from '../kit/room.ts';
import { installDispatch } from './dispatch.ts';
import { layHouse } from './house.ts';

const page = document.createElement('main');
const toast = vi.fn();
const heard: string[] = [];
const slow = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 80)));
const listener = (place: number, hook: string, stops = false): Listener => ({
  on: 'click',
  place,
  hook,
  stops,
  run: () => heard.push(hook),
});

beforeAll(() => {
  document.body.append(page);
  const room = {
    name: 'test',
    actions: { slow, fail: () => Promise.reject(new Error('Not today.')) },
    listeners: [listener(30, 'main'), listener(20, 'a', true), listener(10, 'i')],
  };
  installDispatch(layHouse([room]), toast);
});
afterEach(() => {
  heard.length = 0;
});

test('a verb runs for a press on its icon, and not again while it runs', async () => {
  fill(page, html`<button type="button" data-action="slow"><b>Go</b></button>`);
  const icon = page.querySelector('b') as Element;
  await userEvent.dblClick(icon);
  expect(slow).toHaveBeenCalledOnce();
  await vi.waitFor(async () => {
    await userEvent.click(icon);
    expect(slow).toHaveBeenCalledTimes(2);
  });
});

test('a verb that fails says so, and a form nobody claims goes nowhere', async () => {
  fill(page, html`<form><button data-action="fail">Go</button></form>`);
  await userEvent.click(page.querySelector('button') as Element);
  await vi.waitFor(() => expect(toast).toHaveBeenCalledExactlyOnceWith('Not today.'));
  expect(page.isConnected).toBe(true);
});

test('rows hear a click in their order, until one stops it', async () => {
  fill(page, html`<a href="#/away"><i>x</i></a>`);
  await userEvent.click(page.querySelector('i') as Element);
  expect([heard, location.hash]).toEqual([['i', 'a'], '']);
});
