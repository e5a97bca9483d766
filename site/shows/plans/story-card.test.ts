/*
 * Checks the text that is shared about a show and the picture drawn from the same facts. A small
 * show record goes through the real admission, text and drawing code, while spies on the canvas
 * prototype note what is written and where, instead of painting it. Image decoding is replaced
 * too, so that only one flyer name succeeds. The expected baselines follow from the font sizes and
 * gaps in the drawing code and change with them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { EventPage } from '../../records/show-answers.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { eventAdmission } from '../shared/event-admission.ts';
import { sharedText } from '../shared/shared-facts.ts';
import { drawStoryCard } from './story-card.ts';

const view = (also: Partial<CommunityEvent> = {}): EventPage => {
  const event: CommunityEvent = {
    id: 'a',
    title: 'Low Tide',
    date: '2027-01-02',
    showTime: '20:00',
    venue: 'The Tin',
    age: '21+',
    status: 'available',
    ...also,
  };
  // A fixed day a month before the show keeps the result independent of the day the tests run.
  const admission = eventAdmission(event, Date.parse('2026-12-01'));
  return { event, admission, flyerCredit: { name: 'Ruth' }, sharePath: '/community/show/a', source: {} } as EventPage;
};

const pen = CanvasRenderingContext2D.prototype;
const write = vi.spyOn(pen, 'fillText');
const hang = vi.spyOn(pen, 'drawImage');
/** The texts on the card in the typeface of its facts, each with its baseline. */
const card = async (also?: Partial<CommunityEvent>): Promise<Map<string, number>> => {
  const written = new Map<string, number>();
  write.mockImplementation(function (this: CanvasRenderingContext2D, text, x, y) {
    // The bold face leaves out the heading, which starts at the same left edge but has another
    // font.
    if (x === 80 && this.font.startsWith('bold')) written.set(text, y);
  });
  const file = await drawStoryCard(view(also));
  expect([file.type, file.size > 0]).toEqual(['image/png', true]);
  return written;
};

const flyer = (src: string) => ({ src, alt: '', width: 2, height: 3 });

beforeEach(() => {
  // Only the site's own flyers load; all others fail.
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockImplementation(async function (this: HTMLImageElement) {
    // The foreign address in the flyer cases ends the same way and would load, so that case proves
    // the check of the origin.
    if (!this.src.endsWith('/assets/flyer-a.png')) throw new Error('lost');
    // The drawing code scales by these sizes, which an image that never loaded lacks.
    Object.defineProperties(this, { width: { value: 200 }, height: { value: 300 } });
  });
  hang.mockImplementation(() => {});
});
afterEach(() => hang.mockClear());

// A previous date equal to the current one is no change, and a cancellation replaces the line
// about the move.
test.each([
  ['moved', { previousDate: '2026-12-30' }, 'Rescheduled from Dec 30, 2026'],
  ['never moved', { previousDate: '2027-01-02' }, undefined],
  ['moved, then cancelled', { previousDate: '2026-12-30', status: 'cancelled' as const }, 'CANCELLED'],
  ['postponed', { occurrence: { state: 'postponed' as const } }, 'POSTPONED · new date unconfirmed'],
])('the text about a show that was %s', (_, also, change) => {
  expect(sharedText(view(also), true).split('\n')).toEqual([
    'Want to go together?',
    'Low Tide',
    'Jan 2, 2027 · 8:00 PM · America/Los_Angeles',
    'The Tin',
    '21+',
    ...(change ? [change] : []),
    'Price unconfirmed',
    'Flyer: Ruth',
    `${location.origin}/community/show/a`,
    'Community access requires a confirmed, accepted account.',
  ]);
});

test('a longer title moves everything below it, and ends after four lines', async () => {
  const short = await card();
  expect([short.get('Low Tide'), short.get('Jan 2, 2027 · 8:00 PM')]).toEqual([230, 338]);
  const songs = Array.from({ length: 40 }, (_, at) => `Song ${at} 👩‍👩‍👧‍👦`).join(' ');
  const long = await card({ title: songs });
  // One title line takes 64 + 14 = 78, so four lines have baselines 230 to 464, and the date
  // follows at 572, past the limit of 542.
  const lines = [...long].filter(([, baseline]) => baseline < 230 + 4 * 78).map(([line]) => line);
  expect(lines.map((line) => line.endsWith('…'))).toEqual([false, false, false, true]);
  expect(songs.startsWith(lines.join(' ').slice(0, -1))).toBe(true);
  expect(long.get('Jan 2, 2027 · 8:00 PM')).toBe(338 + 3 * 78);
  const word = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';
  // The map keeps the order of writing, so the first two keys are the parts of the split word.
  const [start = '', rest = ''] = (await card({ title: word })).keys();
  expect([start.length > 9, start + rest]).toEqual([true, word]);
});

// The last two columns are the number of flyers drawn and whether the note about a missing flyer
// is written. A refused address gives neither.
test.each([
  ['of the site', flyer('/assets/flyer-a.png'), false, 1, false],
  ['that is lost', flyer('/event-media/lost.png'), false, 0, true],
  ['from elsewhere', flyer('https://k-x.example/assets/flyer-a.png'), false, 0, false],
  ['with a private address on it', flyer('/assets/flyer-a.png'), true, 0, false],
])('a flyer %s', async (_, flyer, addressPrivate, drawn, noted) => {
  const written = await card({ flyer, addressPrivate });
  expect(hang).toHaveBeenCalledTimes(drawn);
  expect(written.has('Flyer unavailable · show details retained')).toBe(noted);
  if (!drawn) return;
  // The flyer is centred, keeps its shape of 200 by 300, and ends at 1460 because the height
  // limits it here.
  const [, x, y, width, height] = hang.mock.calls[0] as unknown as number[];
  expect([x, (width ?? 0) / (height ?? 1), (y ?? 0) + (height ?? 0)]).toEqual([
    (1080 - (width ?? 0)) / 2,
    expect.closeTo(2 / 3),
    expect.closeTo(1460),
  ]);
});
