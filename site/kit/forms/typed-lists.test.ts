/*
 * Checks how typed text becomes entries, and which readers throw on words after an address.
 */
import { expect, test } from 'vitest';
import { csv, labelledLinks, linkLines, typedLinks } from './typed-lists.ts';

test('a typed list has no gaps', () => expect(csv(' a, ,b ,')).toEqual(['a', 'b']));

test('links that share a line stay several links, and other words stay in their line', () => {
  // A line is split only where one address directly follows another, so "the flyer" keeps its
  // link.
  const typed = 'https://a.example/1, https://a.example/2 https://a.example/3 \r\n\r\nthe flyer https://a.example/4';
  const links = ['https://a.example/1', 'https://a.example/2', 'https://a.example/3', 'the flyer https://a.example/4'];
  expect(typedLinks(typed)).toEqual(links);
  for (const line of ['https://a.example - my lights', 'https://a.example/1 https://a.example/2 my lights'])
    expect(() => typedLinks(line)).toThrow('Enter one address');
});

test('links are split at the first bar of their line, and refused without a label where one is needed', () => {
  // Only the first bar separates, so "x|y" stays whole. With no bar, the label is empty and the
  // whole line is the address.
  expect(labelledLinks(' \r\nMap | https://a.example/x|y\r\n\r\nLater |\nhttps://a.example')).toEqual([
    { label: 'Map', url: 'https://a.example/x|y' },
    { label: 'Later', url: '' },
    { label: '', url: 'https://a.example' },
  ]);
  for (const line of ['https://a.example', '| https://a.example'])
    expect(() => labelledLinks(`Map | https://a.example\n${line}`, 'Use a label.')).toThrow('Use a label.');
  expect(() => labelledLinks('Plot | https://a.example/plot (2nd page)')).toThrow('Enter one address');
  // `linkLines` does not check addresses, so unfinished text passes here.
  expect(linkLines('Plot | https://a.example and')).toEqual([{ label: 'Plot', url: 'https://a.example and' }]);
});
