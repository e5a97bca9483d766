/** What members can set for their account: settings, access, and the identity they publish under. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { AccessUI } from './access.ts';
import type { SettingsUI } from './account-settings.ts';
import type { IdentityContextUI } from './identity-context.ts';

/**
 * Merges the three screens into the shared `Screens` interface, so that `screen('settings')`,
 * `screen('access')` and `screen('context')` type-check here. Keep these keys equal to those of
 * `screens` below.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    settings: SettingsUI;
    access: AccessUI;
    context: IdentityContextUI;
  }
}

/** "Saved" disappears at the next change or attempt to save. */
const forgetNotes = {
  hook: '[data-account-settings], [data-entry-form], #settings-form',
  run() {
    // Clears the notes of the whole document, not just the form that raised the event, so an old
    // message cannot stand beside a newer change elsewhere.
    for (const note of document.querySelectorAll('[data-saved-note]')) note.textContent = '';
  },
};

/**
 * Returns plain tables of screens, routes, forms and listeners. The modules that do the work sit
 * behind `import()`, so calling this function loads none of them; each arrives when its async
 * function first runs.
 */
export const openRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  // A repeated `import()` gives the same module instance, so every form can call this without
  // keeping the result.
  const forms = () => import('./settings-forms.ts');
  return {
    name: 'settings',
    screens: {
      settings: async () => (await import('./account-settings.ts')).createSettingsUI(shell),
      access: async () => (await import('./access.ts')).createAccessUI(shell),
      context: async () => (await import('./identity-context.ts')).createIdentityContextUI(shell),
    },
    routes: [
      route({
        path: 'settings/:tab?',
        catalogue: 'none',
        screen: 'settings',
        // The tab is optional in the path, so `page` has to cope with an address that names none.
        draw: ({ params }) => screen('settings').call('page', params.tab),
      }),
      { path: 'access', catalogue: 'none', screen: 'access', draw: () => screen('access').call('page') },
      { path: 'context', catalogue: 'none', screen: 'context', draw: () => screen('context').call('page') },
    ],
    forms: [
      deferredForm('#settings-form', async () => (await forms()).settingsForm(shell)),
      deferredForm('#self-delete-form', async () => (await forms()).selfDeleteForm(shell)),
      deferredForm('[data-account-settings="visibility"]', async () =>
        (await forms()).preferenceForm(shell, 'visibility'),
      ),
      deferredForm('[data-account-settings="activity"]', async () => (await forms()).preferenceForm(shell, 'activity')),
      deferredForm('[data-account-settings="block"]', async () => (await forms()).blockForm(shell)),
      deferredForm('[data-account-settings="export"]', async () => (await forms()).exportForm(shell)),
      deferredForm('[data-account-settings="deletion"]', async () => (await forms()).deletionForm(shell)),
      deferredForm('[data-access-form]', async () => (await screen('access').ready()).form),
    ],
    listeners: [
      { on: 'input', ...forgetNotes },
      { on: 'submit', ...forgetNotes },
      {
        on: 'click',
        hook: '[data-account-unblock], [data-account-disconnect]',
        stops: true,
        // One handler serves both buttons. `takeBack` reads the button's data attributes to tell
        // an unblock from a disconnect.
        run: async (button) => (await forms()).takeBack(shell, button as HTMLButtonElement),
      },
      {
        on: 'change',
        hook: '[data-context-field] :is(select, [type=checkbox])',
        // Saves on the change itself, without a submit. The hook admits selects and checkboxes, so
        // `save` can be handed either.
        run: (control) => screen('context').call('save', control as HTMLSelectElement),
      },
    ],
    guarded: [
      '[data-account-settings="visibility"]',
      '[data-account-settings="activity"]',
      '#settings-form',
      '[data-access-form]',
    ],
  };
};
