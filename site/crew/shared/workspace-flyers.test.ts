/*
 * Checks which flyer addresses are accepted, and the life of private thumbnails from the first
 * request to the release of their object URLs.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { fill, html } from '../../kit/markup.ts';
import { calendarFlyer, flyerSource, mountWorkspaceFlyers } from './workspace-flyers.ts';

test('a flyer’s address is https or a path of this site', () => {
  const flyers = [
    { thumb: '/t.webp', src: '/s.webp' },
    'https://a.example/f',
    '//a.example/f',
    'http://a.example',
    'data:image/png',
    '/\\a',
    '/\t/a',
  ];
  // An object gives its thumb before its src. Browsers read a backslash as a slash and drop tabs,
  // so the last two would otherwise lead to another host.
  expect(flyers.map(flyerSource)).toEqual(['/t.webp', 'https://a.example/f', '', '', '', '', '']);
});

test('a private flyer is asked for once when it comes near, goes when it is no picture, and is released with the view', async () => {
  const { shell, main, calls } = madeUpShell({
    '/workspace/files/near': { base64: 'AA==', mime: 'image/png' },
    '/workspace/files/paper': { base64: 'AA==', mime: 'application/pdf' },
    '/workspace/files/gone': refusal(404, 'Gone.'),
    '/workspace/files/far': {},
  });
  const thumbs = ['near', 'near', 'paper', 'gone'].map((file) => calendarFlyer(null, file));
  fill(main, html`${thumbs}<div style="height: 400vh"></div>${calendarFlyer(null, 'far')}`);
  const life = new AbortController();
  mountWorkspaceFlyers(main, shell.api, life.signal);
  await vi.waitFor(() =>
    expect([...main.querySelectorAll('img')].map(({ src }) => src.slice(0, 4))).toEqual(['blob', 'blob', '']),
  );
  // Both thumbnails of "near" share one request, and "far" lies 400vh down, so it is not
  // requested; its empty src is the third one above.
  expect(calls()).toHaveLength(3);
  const released = vi.spyOn(URL, 'revokeObjectURL');
  life.abort();
  expect(released).toHaveBeenCalledOnce();
});
