/*
 * Opens the flyer room in a made-up shell with prepared answers for server paths, goes to the
 * address of a commission and checks what is drawn. The answers hold few fields, so the pages also
 * have to cope with missing ones.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { openRoom } from './room.ts';

test.each(['brief', 'artwork', 'feedback', 'terms'])(
  'a commission of which nothing is settled opens on its tab %s',
  async (tab) => {
    const { open, pageAt, main } = madeUpShell({
      '/workspace/flyers/f1': {
        id: 'f1',
        own: true,
        manage: true,
        open: { state: 'open' },
        commission: { terms: { version: 2 } },
      },
    });
    open(openRoom);
    await pageAt(`#/work/flyers/f1?tab=${tab}`);
    // This element must be absent, or the checks below would be reading something other than the
    // tab.
    expect(main.querySelector('[data-flyer-retry]')).toBeNull();
    expect(main.textContent).toContain('Fee unconfirmed');
    // A missing field that is put into a text without a fallback would show up as one of these
    // words.
    expect(main.textContent).not.toMatch(/undefined|null/);
  },
);

test('the print files of a version can be opened beside its image', async () => {
  const { open, pageAt, main } = madeUpShell({
    '/workspace/flyers/f1': {
      id: 'f1',
      commission: { terms: { version: 1 } },
      deliveries: [{ id: 'v1', version: 1, stage: 'final', fileId: 'a', url: 'https://example.org/print' }],
      files: [{ id: 'a', href: '/files/a', name: 'flyer.png' }],
    },
  });
  open(openRoom);
  await pageAt('#/work/flyers/f1?tab=artwork');
  expect(main.querySelector('[data-flyer-file]')).not.toBeNull();
  expect(main.querySelector('[href="https://example.org/print"]')).not.toBeNull();
});
