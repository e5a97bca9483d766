/*
 * Checks how clock times are read, guessed and shown, first with plain functions and then with
 * real typing in a browser. The tables cover strict reading, loose entry beside a start time, and
 * times inside longer texts. The field tests share one form: each draws its own values, types into
 * the visible inputs, and compares them with what the form would submit. The listeners are bound
 * once, before the first test, and serve every later drawing.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { suggestCallTime, trackManualCall } from '../../crew/shared/crew-people.ts';
import { bindClockControls, clockControl } from '../forms/clock-fields.ts';
import { formSaved, keepTyping, watchTyping } from '../forms/typing.ts';
import { fill, html } from '../markup.ts';
import {
  clockEntry,
  clockRange,
  clockText,
  clockValue,
  eventLocalTimeLabel,
  localTime,
  showTimeLabels,
} from './clock-display.ts';

// The last group must give the empty text: a bare "7" has neither minutes nor a half of the day,
// and "13pm" goes past the twelve-hour clock.
test.each<[string | null, string]>([
  ['7pm', '19:00'],
  ['12am', '00:00'],
  ['12pm', '12:00'],
  [' 7:30 am ', '07:30'],
  ['19:00', '19:00'],
  ...['7', '24:00', '13pm', '7:60', '7pm!', '', null].map((text) => [text, ''] as [string | null, string]),
])('%s is the time “%s”', (text, time) => expect(clockValue(text)).toBe(time));

// With a start, the nearer reading wins. After 22:00, "2" is 4 hours away as 02:00 but 16 as
// 14:00, so it is night. After 19:00, "7" becomes 07:00, because the same time counts as a whole
// day later.
test.each([
  ['7', '', '19:00'],
  ['12', '', '12:00'],
  ['7am', '', '07:00'],
  ['07:30', '', '07:30'],
  ['0', '', '00:00'],
  ['13', '', '13:00'],
  ['25', '', ''],
  ['2', '22:00', '02:00'],
  ['5', '08:00', '17:00'],
  ['7', '19:00', '07:00'],
  ['12', '22:00', '00:00'],
  ['7:30 p.m.', '', '19:30'],
  ['630pm', '', '18:30'],
  ['6.30', '', '18:30'],
  ['1830', '', '18:30'],
  ['18.30', '', '18:30'],
  ['0730', '', '07:30'],
  ['670', '', ''],
])('typing %s after “%s” means “%s”', (text, start, time) => expect(clockEntry(text, start)).toBe(time));

// Counting starts 240 minutes before the given time. "6:15" beside 18:30 is then 225 minutes on as
// 18:15, but 945 as 06:15, so the evening wins.
test.each([
  ['7', '19:00', '19:00'],
  ['6:15', '18:30', '18:15'],
  ['12', '20:00', '00:00'],
])('typing %s beside “%s” means “%s” if it is no end', (text, start, time) =>
  expect(clockEntry(text, start, 240)).toBe(time),
);

// "7:30" before a 21:00 show lies outside the 60 minutes, yet stays in the evening because the
// show follows within 180 minutes. "6" at 23:00 is 300 minutes ahead of the show, so the morning
// wins.
test.each([
  ['7', '20:00', '19:00'],
  ['7:30', '21:00', '19:30'],
  ['1', '20:00', '01:00'],
  ['6', '23:00', '06:00'],
  ['11', '12:00', '23:00'],
])('a set that is typed as %s, for a show at “%s”, begins at “%s”', (text, start, time) =>
  expect(clockEntry(text, start, 60)).toBe(time),
);

// A single-digit hour without am or pm stays as typed, unless its line also has a time such as
// 17:00 that shows the 24-hour clock is meant. Each line is judged by itself, so "19:00 Doors"
// does not settle the 3:30 below it.
test.each<[string, string]>([
  ['Doors 7pm', 'Doors 7:00 PM'],
  ['Doors 6:30, music 7pm', 'Doors 6:30, music 7:00 PM'],
  ['doors 7:30, music 10:30pm', 'doors 7:30, music 10:30 PM'],
  ['doors 9:30, music 10:30', 'doors 9:30, music 10:30'],
  ['19:00 Doors\nLoad-in: 3:30, side gate', '7:00 PM Doors\nLoad-in: 3:30, side gate'],
  ['9:00-17:00', '9:00 AM-5:00 PM'],
  ['19:00-23:00', '7:00 PM-11:00 PM'],
  ['Set 9:15pm (doors 8)', 'Set 9:15 PM (doors 8)'],
  ...['2026-01-05', '10:30:15', '7:30 am/8 pm', '25:00', '13pm'].map((text) => [text, text] as [string, string]),
])('%s reads %s', (text, shown) => expect(clockText(text)).toBe(shown));

test('shows ranges, labels and the time of the scene', () => {
  expect([clockRange('19:00', '23:30'), clockRange('19:00'), clockRange()]).toEqual([
    '7:00 PM – 11:30 PM',
    '7:00 PM',
    '',
  ]);
  // The listed time is left out here, since it only stands in when neither doors nor show time is
  // known.
  expect(showTimeLabels({ doorsTime: '19:00', showTime: '20:00', time: '8pm' })).toEqual([
    'Doors 7:00 PM',
    'Show 8:00 PM',
  ]);
  expect(showTimeLabels({ time: '8pm' })).toEqual(['Listed time 8:00 PM']);
  expect(localTime('2026-07-01T03:05:00Z')).toBe('8:05 PM');
});

/* ---- Fields ---- */

const form = document.createElement('form');
form.id = 'shift';
const draw = (values: Record<string, string>) =>
  fill(form, html`${Object.entries(values).map(([name, value]) => clockControl(name, value))}`);
/**
 * The visible input holds the text as typed, while the form submits the stored time under the
 * plain name. The tests compare the two.
 */
const shown = (name: string) => form.querySelector(`[data-clock-input="${name}"]`) as HTMLInputElement;
const stored = () => Object.fromEntries(new FormData(form));

beforeAll(() => {
  document.body.append(form);
  watchTyping();
  bindClockControls();
});

test('an end is read after the start of its row, and shown when the field is left', async () => {
  draw({ call: '22:00', in: '', out: '' });
  await userEvent.type(shown('out'), '1');
  // `in` is still empty, so the end is read after the call at 22:00. Once `in` is 08:00, the same
  // "1" means 13:00.
  expect(stored()).toEqual({ call: '22:00', in: '', out: '01:00' });
  await userEvent.fill(shown('in'), '8am');
  await userEvent.fill(shown('out'), '1');
  await userEvent.tab();
  expect([stored().out, shown('out').value]).toEqual(['13:00', '1:00 PM']);
});

test('a worker may come before the call, and a set may begin with the doors', async () => {
  draw({ call: '19:00', in: '', doorsTime: '19:00', setTime_marrow: '' });
  await userEvent.fill(shown('in'), '6:45');
  await userEvent.fill(shown('setTime_marrow'), '7');
  // Without an allowance before the start, "7" beside doors at 19:00 would become 07:00.
  expect([stored().in, stored().setTime_marrow]).toEqual(['18:45', '19:00']);
  await userEvent.fill(shown('setTime_marrow'), '12:30');
  expect(stored().setTime_marrow).toBe('00:30');
});

test('the last set of a festival is in the evening', async () => {
  draw({ doorsTime: '13:00', setTime_marrow: '' });
  await userEvent.fill(shown('setTime_marrow'), '9:30');
  expect(stored().setTime_marrow).toBe('21:30');
});

test('what is no time holds up the form and leaves the last good one', async () => {
  draw({ call: '19:00' });
  await userEvent.fill(shown('call'), 'late');
  // The stored time outlives the bad text, but clearing the field empties it as well.
  expect([shown('call').validationMessage, stored().call]).toEqual(['Enter a time like 7:00 PM.', '19:00']);
  await userEvent.clear(shown('call'));
  expect([shown('call').validationMessage, stored().call]).toEqual(['', '']);
});

test('an older note stays stored until someone changes it', async () => {
  draw({ call: '8ish' });
  await userEvent.click(shown('call'));
  await userEvent.tab();
  expect([form.checkValidity(), stored().call]).toEqual([true, '8ish']);
  await userEvent.fill(shown('call'), '8');
  formSaved(form);
  await userEvent.tab();
  expect(stored().call).toBe('20:00');
  // The original note is accepted again even after another time was typed and saved.
  await userEvent.fill(shown('call'), '8ish');
  expect([form.checkValidity(), stored().call]).toEqual([true, '8ish']);
});

test('a redraw keeps a typed time', async () => {
  draw({ call: '19:00' });
  await userEvent.fill(shown('call'), '9');
  // The typing has to be taken before the redraw, which brings back 19:00; restoring it then
  // yields 21:00 again.
  const typing = keepTyping(document.body);
  draw({ call: '19:00' });
  typing.restore(document.body);
  expect(stored().call).toBe('21:00');
});

test('a role brings its call time, until someone types one', async () => {
  const calls = { door: '18:00', sound: '16:30' };
  const suggest = (role: string, day = '2026-03-01') => {
    suggestCallTime(form, calls, day, role);
    return stored().call;
  };
  draw({ call: '' });
  form.append(Object.assign(document.createElement('input'), { name: 'date', value: '2026-03-01' }));
  trackManualCall(form, new AbortController().signal);
  expect([suggest('door'), shown('call').value, suggest('sound')]).toEqual(['18:00', '6:00 PM', '16:30']);
  // The calls belong to the day in the date field, so asking for another day empties the
  // suggestion.
  expect(suggest('sound', '2026-03-02')).toBe('');
  await userEvent.fill(shown('call'), '5');
  // The typed 17:00 wins over the 18:00 of the door role.
  expect(suggest('door')).toBe('17:00');
});

test('the name of a zone’s time', () => {
  expect(['', 'America/Los_Angeles', 'America/New_York'].map(eventLocalTimeLabel)).toEqual([
    'Morvane time',
    'Morvane time',
    'New York time',
  ]);
});
