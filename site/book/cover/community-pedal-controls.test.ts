/*
 * Works the knobs and faders of a drawn pedal and checks what is shown, what is sent and whose
 * settings it touches. `pedal` joins the real cover markup to the real `createPedalControls` and
 * fakes just the request and the two callbacks. Changes are noted in `sent` as soon as a request
 * starts, but the request stays open until the test calls `answer`. That lets a test make further
 * changes, or switch members, in the middle of a write.
 */
import { expect, test, vi } from 'vitest';
import type { Api } from '../../kit/answers.ts';
import { fill } from '../../kit/markup.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { coverMarkup } from './community-book-cover.ts';
import { createPedalControls } from './community-pedal-controls.ts';

const pedal = () => {
  const root = document.body.appendChild(document.createElement('div'));
  // The value of a fader depends on its measured height, so the cover gets a fixed width to be
  // laid out in.
  root.style.width = '400px';
  // This material and this emblem together put both knobs and faders on one cover.
  fill(root, coverMarkup({ ...defaultBookDesign().cover, material: 'stompbox', emblem: 'eq' }, [], { editable: true }));
  const sent: unknown[] = [];
  // The functions that settle the open requests, the oldest first.
  const waiting: ((answer: unknown) => void)[] = [];
  const api = ((_route, _method, body) => {
    sent.push((body as { changes: unknown }).changes);
    return new Promise<unknown>((answer) => waiting.push(answer));
  }) as Api;
  const page = { member: 'ada', save: vi.fn(), report: vi.fn() };
  // `active` reads the member at each call, so a test changes who is signed in by setting
  // `page.member`.
  const { settings } = createPedalControls(root, { ...page, api, active: () => page.member });
  const input = (control: string) => root.querySelector(`[data-pedal-control=${control}]`) as HTMLInputElement;
  return {
    page,
    sent,
    settings,
    input,
    // Settles the oldest open request. Resolving it with a rejected promise makes it fail. The
    // timeout lets the code that waits for the answer run on, up to sending the next write, before
    // the test continues.
    answer: async (failure?: string) => {
      waiting.shift()?.(failure ? Promise.reject(new Error(failure)) : { coverControls: { drive: 1 } });
      await new Promise((done) => setTimeout(done));
    },
    // Does what a key press on the slider would do. The event has to bubble, because the listener
    // is on the root.
    key: (control: string, value: number) => {
      input(control).valueAsNumber = value;
      input(control).dispatchEvent(new Event('input', { bubbles: true }));
    },
    point: (control: string, type: string, at: PointerEventInit = {}) => {
      const hit = input(control).nextElementSibling as HTMLElement;
      // Made-up events have no active pointer behind them, and the real method throws for an
      // unknown pointer.
      hit.setPointerCapture = () => {};
      // The handler ignores pointers that are not primary, and events made by script are not
      // primary unless told so. The pointer id stays at its default of 0, so press, move and
      // release belong together.
      hit.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, ...at }));
    },
  };
};

// The knob starts at 37. Moving 40 right and 20 up adds 0.75 × 60 = 45 and gives 82. Moving 500
// left would give -338 and is held at 0. Moving 30 right and 30 down cancels out, so the value is
// back at its start and nothing is written.
test.each([
  ['right and up', 40, -20, [{ drive: 82 }]],
  ['past the end', -500, 0, [{ drive: 0 }]],
  ['as far right as down', 30, 30, []],
])('a knob dragged %s is saved on release', (_, clientX, clientY, writes) => {
  const { point, sent } = pedal();
  point('drive', 'pointerdown');
  point('drive', 'pointermove', { clientX, clientY });
  // Moving draws the knob but sends nothing; the write waits for the release.
  expect(sent).toEqual([]);
  point('drive', 'pointerup', { clientX, clientY });
  expect(sent).toEqual(writes);
});

test('a fader jumps to a main-button press, and back when the pointer is lost', () => {
  const { point, sent, input } = pedal();
  const { bottom, height } = (input('eq2').nextElementSibling as HTMLElement).getBoundingClientRect();
  const drawn = () => input('eq2').parentElement?.style.getPropertyValue('--fader-value');
  // Three quarters of the way up the area, which is 75 on a scale from 0 to 100.
  const clientY = bottom - height * 0.75;
  // A press with the secondary button leaves the fader at its starting 49.
  point('eq2', 'pointerdown', { clientY, button: 2 });
  expect(drawn()).toBe('49');
  point('eq2', 'pointerdown', { clientY });
  expect(drawn()).toBe('75');
  // Losing the pointer ends the drag and puts 49 back, so the release that comes after it finds no
  // drag and sends nothing.
  point('eq2', 'lostpointercapture');
  point('eq2', 'pointerup', { clientY });
  expect([drawn(), sent]).toEqual(['49', []]);
});

// The first value, 38, leaves at once. 39 and 40 arrive during that write and 40 replaces 39, so
// the next write has 40 alone. When this one fails, its change is put back beside the waiting
// tone. Nothing is sent again until the level changes, and then the three leave together.
test('changes made during a write leave together, and a failed write goes again with the next change', async () => {
  const { key, sent, answer, settings, page } = pedal();
  for (const value of [38, 39, 40]) key('drive', value);
  await answer();
  expect(page.save).toHaveBeenCalledWith('ada', { drive: 1 });
  key('tone', 10);
  await answer('The line is down');
  expect(page.report).toHaveBeenCalledWith('The line is down');
  // Unconfirmed values lie over the saved ones: drive is 40 and not the saved 1, while level, not
  // changed yet, keeps its 5.
  expect(settings('ada', { drive: 1, level: 5 })).toEqual({ drive: 40, tone: 10, level: 5 });
  key('level', 7);
  expect(sent).toEqual([{ drive: 38 }, { drive: 40 }, { drive: 40, tone: 10, level: 7 }]);
});

// Drive is already on its way when the member changes, and tone still waits. Whether the write
// succeeds or fails, the waiting tone is dropped, neither callback is called and no unsaved values
// remain for the first member.
test.each([undefined, 'Refused'])('nothing reaches the next member (failure: %s)', async (failure) => {
  const { key, sent, answer, settings, page } = pedal();
  key('drive', 38);
  key('tone', 10);
  page.member = 'bo';
  await answer(failure);
  expect([sent.length, page.save.mock.calls, page.report.mock.calls, settings('ada', {})]).toEqual([1, [], [], {}]);
});
