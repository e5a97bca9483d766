/** Saving and sharing shows: a part of the shows room. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { PlansExperience } from './community-plans.ts';

/**
 * Adds `plans` to the known screens, which gives `screen('plans')` the type of this experience.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    plans: PlansExperience;
  }
}

/**
 * Declares the route, forms and clicks of this part without loading its code. Only the type of the
 * experience is imported above; the module itself is imported when the screen is first needed.
 */
export const openRoom: OpenRoom = (shell) => {
  const { auth, screen, userId } = shell;
  const plans = () => screen('plans');
  // The form's handler is looked up in the loaded screen by name, so each name here must be a key
  // of its `forms`.
  const form = (hook: string, name: keyof PlansExperience['forms']) =>
    deferredForm(hook, async () => (await plans().ready()).forms[name]);
  return {
    name: 'plans',
    screens: {
      plans: async () => (await import('./community-plans.ts')).createPlansExperience(shell),
    },
    routes: [{ path: 'saved', draw: (visit) => plans().call('page', visit) }],
    actions: {
      'export-calendar': ({ dataset }) => (userId() ? plans().call('calendar', dataset.id) : auth('signin')),
    },
    forms: [
      form('[data-going-form]', 'going'),
      form('[data-subscription-form]', 'subscription'),
      form('[data-public-calendar]', 'publicCalendar'),
    ],
    guarded: ['[data-going-form]'],
    listeners: [
      {
        on: 'click',
        hook: '[data-plans-action]',
        stops: true,
        // One listener serves every button that carries `data-plans-action`; `act` picks the verb.
        run: (button) => plans().call('act', button as HTMLButtonElement),
      },
    ],
  };
};
