/*
 * Covers the chain behind the show badges: reading a start from a listed text, turning a
 * wall-clock time into an instant, choosing the state for a moment, and keeping drawn badges up to
 * date. The first three parts are checked with fixed inputs. The last one runs on fake timers and
 * a clock that the test moves by hand.
 */
import { expect, test, vi } from 'vitest';
import { built } from '../../kit/markup.ts';
import { listedStartTime, startInstant, wallClock } from '../../kit/time/show-clock.ts';
import type { PublicShow } from '../../records/show-records.ts';
import { mountPublicShowClock, publicShowStatus, publicShowStatusMarkup } from './public-show-status.ts';

// Each row pairs a start with the texts that must give it. A range gives its first time, and a
// show time wins over the doors. An empty start means that the text settles nothing: "8:00" could
// be morning or evening, while "20:00" is clear.
test.each([
  [
    '20:00',
    [
      '8pm',
      '8 PM',
      '20:00',
      '8:00 PM - 11:00 PM',
      '8pm to 11pm',
      'Doors 7pm / Show 8pm',
      'doors at 19:00, music starts at 8pm',
    ],
  ],
  ['00:00', ['12am', '12:00 AM–2am']],
  ['', ['8:00', '24:00', '13pm', '7pm–late', 'Doors 7pm', '', '19:75']],
])('starts at "%s": %j', (start, texts) => {
  for (const text of texts) expect(listedStartTime(text), text).toBe(start);
});

test('wall clocks across changes of the clocks', () => {
  const at = (day: string, time: string, zone?: string) => startInstant(day, time, zone);
  // Without a zone the scene's own counts, which is seven hours behind UTC in July.
  expect(at('2026-07-04', '20:00')).toBe(Date.parse('2026-07-05T03:00Z'));
  // The clocks jump from 2:00 to 3:00 that night, so 2:30 never happens.
  expect(at('2026-03-08', '02:30')).toBeUndefined();
  // This time happens twice that night; the expected instant is the first one, still in summer
  // time.
  expect(at('2026-11-01', '01:30')).toBe(Date.parse('2026-11-01T08:30Z'));
  // This zone is ten and a half hours ahead of UTC in July, so offsets must not be rounded to
  // whole hours.
  expect(at('2026-07-04', '20:00', 'Australia/Lord_Howe')).toBe(Date.parse('2026-07-04T09:30Z'));
  // An hour before the clocks change in Auckland, the offset is still the winter one of twelve
  // hours.
  expect(at('2026-09-27', '01:00', 'Pacific/Auckland')).toBe(Date.parse('2026-09-26T13:00Z'));
  expect(at('2026-07-04', '25:00')).toBeUndefined();
  // Midnight must read 00:00 on the new day, not 24:00.
  expect(wallClock(Date.parse('2026-01-01T08:00Z'))).toEqual({ date: '2026-01-01', time: '00:00' });
});

/**
 * The flyer is part of the base because a ticket link alone does not make a show confirmed; one
 * case below empties it.
 */
const base: PublicShow = {
  id: 'a',
  title: 'A',
  date: '2026-06-06',
  flyer: { src: '/f', alt: 'f', width: 1, height: 1 },
};
/**
 * The offset is fixed, also for days in winter time: 02:59 on March 8 is really 1:59 on the
 * scene's clock, the last minute before the jump.
 */
const at = (time: string) => Date.parse(`2026-${time}-07:00`);

// Each case lists moments with their expected state, and an empty state means no badge. A show is
// going live from two hours before its start: for 8 PM, 17:59 is still confirmed and 18:00 is not.
// A start after midnight belongs to the night of the date, so with doors at 23:00 on June 6, the
// 00:30 show falls on June 7.
test.each<[string, Partial<PublicShow>, [string, string][]]>([
  [
    'a set past midnight',
    { time: '8:00 PM to 12:30 AM', hasTicketLink: true },
    [
      ['06-06T17:59', 'confirmed'],
      ['06-06T18:00', 'going_live'],
      ['06-06T20:00', 'live'],
      ['06-07T00:29', 'live'],
      ['06-07T00:30', 'past'],
    ],
  ],
  [
    'no end: at rest after the start, past at four in the morning',
    { showTime: '20:00' },
    [
      ['06-06T19:00', 'going_live'],
      ['06-07T03:59', ''],
      ['06-07T04:00', 'past'],
    ],
  ],
  [
    'a morning without an end: past at midnight',
    { showTime: '10:00' },
    [
      ['06-06T23:59', ''],
      ['06-07T00:00', 'past'],
    ],
  ],
  [
    'doors in the evening, a start after midnight',
    { doorsTime: '23:00', showTime: '00:30' },
    [
      ['06-05T23:00', ''],
      ['06-06T23:00', 'going_live'],
      ['06-07T03:59', ''],
      ['06-07T04:00', 'past'],
    ],
  ],
  [
    'a start in the skipped hour',
    { date: '2026-03-08', showTime: '02:30', endTime: '04:00' },
    [
      ['03-08T03:15', ''],
      ['03-09T04:00', 'past'],
    ],
  ],
  [
    'an end in the skipped hour',
    { date: '2026-03-07', showTime: '22:00', endTime: '02:20' },
    [
      ['03-08T02:59', 'live'],
      ['03-08T03:00', 'past'],
    ],
  ],
  ['cancelled before anything else', { teaser: true, status: 'cancelled' }, [['06-06T12:00', 'cancelled']]],
  ['a sneak peek', { teaser: true }, [['06-09T12:00', 'teaser']]],
  ['postponed, also after its first date', { occurrence: { state: 'postponed' } }, [['06-09T12:00', 'postponed']]],
  ['completed on this date', { occurrence: { state: 'completed', date: '2026-06-06' } }, [['06-06T12:00', 'past']]],
  [
    'completed before it moved',
    { occurrence: { state: 'completed', date: '2026-05-06' }, previousDate: '2026-05-06' },
    [['06-06T12:00', 'rescheduled']],
  ],
  ['the same previous date is no move', { previousDate: '2026-06-06' }, [['06-06T12:00', '']]],
  [
    'tickets without a flyer',
    { hasTicketLink: true, flyer: { ...base.flyer, src: '' } as never },
    [['06-06T12:00', '']],
  ],
  [
    'a zone nobody knows',
    { timeZone: 'Moon/Base', previousDate: '2026-06-01', showTime: '20:00' },
    [['06-06T20:30', 'rescheduled']],
  ],
])('%s', (_, more, states) => {
  // The second argument puts the moment into the failure message, as one case checks several.
  for (const [time, state] of states) expect(publicShowStatus({ ...base, ...more }, at(time)).state, time).toBe(state);
});

test('badges of the page follow the clock, but not under the visitor’s focus', () => {
  vi.useFakeTimers();
  let time = at('06-06T19:00');
  const show: PublicShow = { ...base, time: '8pm - 10pm', livestreamUrl: 'https://stream.example/a' };
  // A status that comes with the show is kept as it is: this badge says Live from the first check
  // to the last.
  const given: PublicShow = { ...show, showStatus: { state: 'live', href: 'javascript:alert(1)' } };
  // This is no known state, although every object inherits a property of that name, so the state
  // is worked out from the times instead.
  const odd: PublicShow = { ...show, showStatus: { state: 'constructor' } };
  document.body.replaceChildren(...[show, given, odd].map((each) => built(publicShowStatusMarkup(each, time))));
  // The badges ask this function for the time, so the test moves the clock and the timer
  // separately.
  mountPublicShowClock(document, () => time);
  const labels = () => [...document.querySelectorAll('.kx-public-show-badge')].map(({ textContent }) => textContent);
  expect(labels()).toEqual(['Going Live', 'Live', 'Going Live']);

  time = at('06-06T20:00');
  // One tick of the half-minute timer redraws the badges for the new time.
  vi.advanceTimersByTime(30_000);
  const link = document.querySelector<HTMLAnchorElement>('[data-public-show-clock] a');
  expect(link).toMatchObject({
    href: 'https://stream.example/a',
    rel: 'noopener noreferrer',
    ariaLabel: 'Live · Watch livestream',
  });

  // A badge that holds the focus is left alone, since replacing it would take the focus away. At
  // 22:00 the first badge still says Live while the third turns to Past; after the blur, the next
  // tick catches up.
  link?.focus();
  time = at('06-06T22:00');
  vi.advanceTimersByTime(30_000);
  expect(labels()).toEqual(['Live', 'Live', 'Past']);
  link?.blur();
  vi.advanceTimersByTime(30_000);
  expect(labels()).toEqual(['Past', 'Live', 'Past']);
});
