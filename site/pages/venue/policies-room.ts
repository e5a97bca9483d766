/** A show's venue policies, on its page and on the booking tab of its operations desk. */
import { deferredForm } from '../../kit/deferred.ts';
import { readAddress } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ShowPoliciesPanel } from './show-policies.ts';

/**
 * Connects the policies of a show to the pages that display them. The screen and its forms are
 * imported on first need, and `panel` and `forms` are the two ways to reach them from listeners
 * and steps. After drawing, the policies are mounted where the page has a place for them; on
 * leaving, a panel that exists is told so.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    showPolicies: ShowPoliciesPanel;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const panel = () => shell.screen('showPolicies');
  const forms = () => import('./policy-forms.ts');
  // The second selector matches by prefix, so one form handler serves `arrival-propose`,
  // `arrival-review` and `arrival-receipt`.
  const rows = { show: '[data-venue-form="show"]', arrival: '[data-venue-form^="arrival-"]' };
  return {
    name: 'show policies',
    screens: { showPolicies: async () => (await import('./show-policies.ts')).createShowPolicies(shell) },
    guarded: Object.values(rows),
    forms: (['show', 'arrival'] as const).map((kind) =>
      deferredForm(rows[kind], async () => (await forms()).policyForms(shell)[kind]),
    ),
    listeners: [
      {
        // Only an exception is saved, so typing one means it.
        on: 'input',
        hook: '[data-venue-form="show"] [data-fact-value]',
        run(field) {
          // The box is clicked rather than set, so its own events fire as if the visitor had
          // ticked it. One already ticked is left alone, since a click would clear it.
          const box = field.closest('[data-venue-field]')?.querySelector<HTMLInputElement>('[name$=_exception]');
          if (box && !box.checked) box.click();
        },
      },
      { on: 'click', hook: '[data-venue-show-reload]', run: (button) => panel().call('pressReload', button) },
      {
        on: 'change',
        hook: '[data-venue-form="arrival-propose"]',
        run: async (form) => (await forms()).offerStates(form),
      },
    ],
    steps: [
      { at: 'leaving', name: 'show policies', run: () => panel().current()?.leave() },
      {
        at: 'drawn',
        name: 'show policies',
        async run({ root, visit: { segments, hash } }) {
          const show = readAddress(':page/:show', segments)?.places.show;
          // Pages without a show or without the place for its policies stop here, before the
          // screen is loaded.
          if (!show || !root.querySelector('[data-event-practical]')) return;
          const policies = await panel().ready();
          // Both conditions are tested after the wait: the visitor may have gone to another
          // address, or another run may have mounted the policies, which would then appear twice.
          if (location.hash === hash && !root.querySelector('[data-venue-show]')) await policies.mountShow(root, show);
        },
      },
    ],
  };
};
