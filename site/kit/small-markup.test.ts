import { expect, test } from 'vitest';
import { avatar, csv, date, followLabel, labelledLinks } from './small-markup.ts';

test('a calendar day stays itself in summer and winter', () => {
  expect([date('2026-11-08'), date('2026-07-01'), date('soon')]).toEqual(['Nov 8, 2026', 'Jul 1, 2026', 'soon']);
});

test('a person without a photo has their first letter', () => {
  expect(avatar({ display_name: '🎸 Ines' }).toString()).toContain('>🎸<');
  expect(avatar({}).toString()).toContain('>K<');
});

test('a typed list has no gaps', () => expect(csv(' a, ,b ,')).toEqual(['a', 'b']));

test('a request comes before following back', () => expect(followLabel(false, true, true)).toBe('Requested'));

test('links are split at the first bar of their line, and refused without a label where one is needed', () => {
  expect(labelledLinks(' \r\nMap | https://a.example/x|y\r\n\r\nLater |\nhttps://a.example')).toEqual([
    { label: 'Map', url: 'https://a.example/x|y' },
    { label: 'Later', url: '' },
    { label: '', url: 'https://a.example' },
  ]);
  for (const line of ['https://a.example', '| https://a.example'])
    expect(() => labelledLinks(`Map | https://a.example\n${line}`, 'Use a label.')).toThrow('Use a label.');
});
