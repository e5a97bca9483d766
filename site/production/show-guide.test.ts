/*
 * Opens the guide through the production room with a made-up shell and checks which phase it shows
 * and what a cancelled show leaves out. The helper answers with one show and lays each test's
 * changes over its guide, so a test names only what differs.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../testing/made-up-shell.ts';
import type { ProductionView, ShowGuide } from '../records/production-records.ts';
import { openProductionRoom } from './room.ts';

const open = async (guide: Partial<ShowGuide> = {}, phase?: string) => {
  const view: ProductionView = {
    event: { id: 'a b', title: 'Rust Carnival' },
    rights: { editProduction: true, admin: false },
    guide: {
      steps: [
        { id: 'proposal', title: 'Proposal' },
        { id: 'promo', title: 'Promotion' },
      ],
      next: 'proposal',
      showState: 'active',
      homepageFeatureRequest: {
        state: 'draft',
        reviewRole: 'K.X Operations',
        revision: 1,
        previousRequests: [],
        media: {},
        mode: 'feature',
        note: '',
      },
      ...guide,
    },
  };
  // The id "a b" has a space, so the answer is found only if the guide encodes it in the path.
  const made = madeUpShell({ '/workspace/shows/a%20b': view });
  made.open(openProductionRoom);
  await made.page(() => made.shell.screen('guide').call('page', 'a b', phase));
  return made.main;
};

// Only "promo" has contents, so the next step "proposal" and the unknown "access" both end at
// Promotion.
test.each([undefined, 'promo', 'access'])(
  'the guide opened at “%s” shows the phase that can be worked on',
  async (phase) => {
    const main = await open({}, phase);
    expect(main.querySelector('[data-guide-phase] h2')?.textContent).toBe('Promotion');
    expect(main.querySelector('[data-promoter-feature]')).not.toBeNull();
  },
);

test('of a show that is off nothing more is asked for', async () => {
  const main = await open({ showState: 'cancelled' });
  expect(main.querySelector('.stamp')?.textContent).toBe('Cancelled show');
  expect(main.querySelector('form')).toBeNull();
});
