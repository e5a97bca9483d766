/** A venue's page with its guide, its editor, and the staff's review of what visitors wrote. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { Listener, OpenRoom } from '../../kit/room.ts';
import type { VenueExperienceUI } from './community-venue.ts';
import type { VenueEditor } from './venue-editor.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    venue: VenueExperienceUI;
    venueEditor: VenueEditor;
  }
}

const feedbackForms = ['experience', 'correction', 'reply', 'moderate'] as const;
const hookOf = (kind: string): string => `[data-venue-form="${kind}"]`;

export const openRoom: OpenRoom = (shell) => {
  const editor = () => shell.screen('venueEditor').current();
  const feedback = () => import('./feedback-forms.ts');
  const queue = () => import('./feedback-queue.ts');
  const inEditor = (hook: string, ...events: string[]) =>
    events.map(
      (on) =>
        ({
          on,
          hook: `#venue-page-form ${hook}`,
          run: (field: HTMLElement, event: Event) => editor()?.follow(field, event),
        }) as Listener,
    );
  return {
    name: 'venues',
    screens: {
      venue: async () => (await import('./community-venue.ts')).createVenueExperience(shell),
      venueEditor: async () => (await import('./venue-editor.ts')).createVenueEditor(shell),
    },
    routes: [
      route({
        path: 'venue/:venue',
        catalogue: 'new',
        screen: 'venue',
        draw: (visit) => shell.screen('venue').call('page', visit),
      }),
      route({
        path: 'venue-edit/:venue',
        screen: 'venueEditor',
        draw: ({ params }) => shell.screen('venueEditor').call('page', params.venue),
      }),
      {
        path: 'admin/venue-feedback',
        catalogue: 'none',
        draw: async (visit) => (await queue()).moderation(shell, visit),
      },
    ],
    guarded: feedbackForms.map(hookOf),
    forms: feedbackForms.map((kind) =>
      deferredForm(hookOf(kind), async () => (await feedback()).feedbackForm(shell, kind)),
    ),
    listeners: [
      {
        on: 'click',
        hook: '[data-venue-review], [data-venue-correction], [data-venue-reply], [data-venue-withdraw]',
        run: async (button) => (await feedback()).press(shell, button),
      },
      {
        // The filters change only the query, so the reader keeps place and focus; the next page of experiences starts
        // at its top.
        on: 'click',
        hook: '[data-venue-turn]',
        run() {
          const texts = document.querySelector<HTMLElement>('[data-venue-texts]');
          texts?.scrollIntoView({ behavior: 'instant' });
          texts?.focus({ preventScroll: true });
        },
      },
      { on: 'click', hook: '[data-venue-save-draft]', run: (button) => editor()?.saveDraft(button) },
      {
        on: 'input',
        hook: '[data-venue-queue]',
        takes: (_, { target }) => (target as Element).matches('[type=search]'),
        run: async (page) => (await queue()).filterQueue(page),
      },
      ...inEditor('[data-fact-value]', 'input', 'change'),
      ...inEditor('[name="addressPrivate"]', 'change'),
      ...inEditor('[name="address"]', 'focusin'),
      ...inEditor('[name="guide"]', 'kx:kit-sync'),
    ],
    steps: [
      {
        at: 'drawn',
        name: 'venue feedback filter',
        async run({ root }) {
          if (root.querySelector('[data-venue-queue]')) (await queue()).filterQueue(root);
        },
      },
    ],
  };
};
