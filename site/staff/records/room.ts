/** Record Review: merges duplicate bands, venues and shows, or keeps them apart. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { RecordReview } from './community-record-review.ts';

/**
 * Connects the Record Review screen to the shell: its route, forms, buttons and change events. The
 * screen's code is imported only when the screen is first needed, and until then the entries here
 * are light wrappers. Each handler passes its event on to a named method of that screen.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    recordReview: RecordReview;
  }
}

/**
 * Each name yields both a member of `RecordForm` and a deferred form matched by its
 * `data-record-form` value. A name added here therefore needs a handler under the same key in the
 * screen's `forms`.
 */
const forms = ['filters', 'compare', 'choices', 'merge', 'distinct', 'site', 'venue-site', 'genres', 'undo'] as const;

export type RecordForm = (typeof forms)[number];

export const openRoom: OpenRoom = (shell) => {
  // Looks the screen up at each use, so building the room does not need it yet.
  const review = () => shell.screen('recordReview');
  return {
    name: 'record review',
    screens: { recordReview: async () => (await import('./community-record-review.ts')).createRecordReview(shell) },
    routes: [
      { path: 'records', catalogue: 'none', screen: 'recordReview', draw: (visit) => review().call('page', visit) },
    ],
    forms: forms.map((name) =>
      deferredForm(`[data-record-form="${name}"]`, async () => (await review().ready()).forms[name]),
    ),
    // The other forms only choose what is shown.
    guarded: ['[data-record-form]:not([data-record-form="filters"], [data-record-form="compare"])'],
    listeners: [
      { on: 'click', hook: '[data-record-action]', run: (button) => review().call('press', button) },
      {
        on: 'change',
        hook: '[data-record-compare], [data-record-form="choices"]',
        run: (form) => review().call('chosen', form as HTMLFormElement),
      },
      {
        on: 'change',
        hook: '[data-record-form="genres"] [name="label"]',
        run: (field) => review().call('genreNamed', field as HTMLInputElement),
      },
    ],
  };
};
