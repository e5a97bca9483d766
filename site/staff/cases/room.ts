/** Private cases: a member's own, and the staff's inbox. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { privatePageFailed } from '../shared/private-page.ts';
import type { OwnCases } from './own-cases.ts';
import type { StaffInbox } from './staff-inbox.ts';

/**
 * Connects the case pages to the app: it names the two screens, their routes, forms and listeners,
 * and loads the code of each screen only on demand. The module is extended so that `shell.screen`
 * knows the type behind each screen name. Handlers reach the screens through the shell and hold no
 * state here.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    ownCases: OwnCases;
    staffInbox: StaffInbox;
  }
}

/**
 * Forms are matched by side, `own` or `staff`, and by kind. The kinds with a handler of their own
 * stand before the general entry of the same side, whose selector matches them as well.
 */
export const openRoom: OpenRoom = (shell) => {
  const own = () => shell.screen('ownCases');
  const staff = () => shell.screen('staffInbox');
  // `form('own', 'file')` gives `[data-case-inbox="own"] [data-case-form="file"]`. Without a kind
  // the last part is just `[data-case-form]`, which matches every kind on that side.
  const form = (side: string, kind = '') => `[data-case-inbox="${side}"] [data-case-form${kind && `="${kind}"`}]`;
  return {
    name: 'cases',
    screens: {
      ownCases: async () => (await import('./own-cases.ts')).createOwnCases(shell),
      staffInbox: async () => (await import('./staff-inbox.ts')).createStaffInbox(shell),
    },
    routes: [
      route({
        path: 'cases/:case?',
        for: 'signed-in',
        screen: 'ownCases',
        draw: (visit) => own().call('page', visit),
        failed: privatePageFailed('Your private cases', 'Retry your cases', '#/cases'),
      }),
      route({
        path: 'admin/inbox/:case?',
        catalogue: 'none',
        screen: 'staffInbox',
        draw: (visit) => staff().call('page', visit),
      }),
    ],
    forms: [
      deferredForm(form('own', 'file'), async () => (await own().ready()).upload),
      deferredForm(form('own'), async () => (await own().ready()).form),
      deferredForm(form('staff', 'filters'), async () =>
        (await import('../shared/desk-fields.ts')).filterForm(shell.go),
      ),
      deferredForm(form('staff', 'file'), async () => (await staff().ready()).upload),
      deferredForm(form('staff'), async () => (await staff().ready()).reviewed),
    ],
    listeners: [
      { on: 'click', hook: '[data-case-inbox="own"] [data-ci]', run: (button) => own().call('press', button) },
      { on: 'click', hook: '[data-case-inbox="staff"] [data-ci]', run: (button) => staff().call('press', button) },
      {
        on: 'click',
        hook: '[data-case-inbox="staff"] [data-case-card]',
        // `current()` may be undefined when the screen is not there, so these small handlers then
        // do nothing instead of loading it.
        run: (card) => staff().current()?.keepPlace(card),
      },
      { on: 'keydown', hook: '[data-ci="channel"]', run: (tab, event) => staff().current()?.stepChannel(tab, event) },
      { on: 'change', hook: form('staff', 'credit'), run: () => staff().current()?.syncCredits() },
    ],
    steps: [{ at: 'placing', name: 'case inbox', run: (arrival) => staff().current()?.place(arrival) }],
    guarded: ['[data-case-form]:not([data-case-form="filters"])'],
  };
};
