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
    expect(main.querySelector('[data-flyer-retry]')).toBeNull();
    expect(main.textContent).toContain('Fee unconfirmed');
    expect(main.textContent).not.toMatch(/undefined|null/);
  },
);
