/** The account room: what belongs to one person in the community, and what they decide about it. */
import { deferredForm } from '../kit/deferred.ts';
import { route } from '../kit/places.ts';
import type { FormRow, Listener, OpenRoom, ScreenHelpers } from '../kit/room.ts';
import type { SignupInvitesUI } from './entry/signup-invites.ts';
import type { ShowJournal } from './journal/show-journal.ts';
import type { ConnectionsUI } from './profile/connections.ts';
import type { MyPage } from './profile/my-page.ts';
import type { AccessUI } from './settings/access.ts';
import type { SettingsUI } from './settings/account-settings.ts';
import type { IdentityContextUI } from './settings/identity-context.ts';

declare module '../kit/room.ts' {
  interface Screens {
    settings: SettingsUI;
    access: AccessUI;
    connections: ConnectionsUI;
    signupInvites: SignupInvitesUI;
    journal: ShowJournal;
    myPage: MyPage;
    context: IdentityContextUI;
  }
}

const forms = (shell: ScreenHelpers): FormRow[] => {
  const settings = () => import('./settings/settings-forms.ts');
  return [
    deferredForm('#settings-form', async () => (await settings()).settingsForm(shell)),
    deferredForm('#self-delete-form', async () => (await settings()).selfDeleteForm(shell)),
    deferredForm('[data-account-settings="visibility"]', async () =>
      (await settings()).preferenceForm(shell, 'visibility'),
    ),
    deferredForm('[data-account-settings="activity"]', async () =>
      (await settings()).preferenceForm(shell, 'activity'),
    ),
    deferredForm('[data-account-settings="block"]', async () => (await settings()).blockForm(shell)),
    deferredForm('[data-account-settings="export"]', async () => (await settings()).exportForm(shell)),
    deferredForm('[data-account-settings="deletion"]', async () => (await settings()).deletionForm(shell)),
    deferredForm('[data-show-memory]', async () => (await import('./journal/memory-form.ts')).memoryWriter(shell)),
    deferredForm('[data-access-form]', async () => (await shell.screen('access').ready()).form),
    {
      form: '#connections-search',
      passing: true,
      send: (_, data) => shell.screen('connections').call('show', undefined, String(data.get('q'))),
    },
  ];
};

/** “Saved” holds until the next change or try. */
const forgetNotes = {
  hook: '[data-account-settings], [data-entry-form], #settings-form',
  run() {
    for (const note of document.querySelectorAll('[data-saved-note]')) note.textContent = '';
  },
};

const listeners = (shell: ScreenHelpers): Listener[] => {
  const { screen } = shell;
  return [
    { on: 'input', ...forgetNotes },
    { on: 'submit', ...forgetNotes },
    {
      on: 'click',
      hook: '[data-account-unblock], [data-account-disconnect]',
      stops: true,
      run: async (button) =>
        (await import('./settings/settings-forms.ts')).takeBack(shell, button as HTMLButtonElement),
    },
    {
      on: 'change',
      hook: '[data-context-field] :is(select, [type=checkbox])',
      run: (control) => screen('context').call('save', control as HTMLSelectElement),
    },
    {
      on: 'change',
      hook: '#journal-filter select',
      run: (choice) => screen('journal').call('filter', choice as HTMLSelectElement),
    },
    {
      on: 'change',
      hook: '.journal [data-show-memory]',
      run: (form) => screen('journal').call('tellSharing', form as HTMLFormElement),
    },
    {
      on: 'click',
      hook: '[data-signup-invite]',
      stops: true,
      run: (opener) => screen('signupInvites').call('open', opener),
    },
    { on: 'click', hook: '[data-connection-link]', run: () => shell.dialog.close() },
    { on: 'toggle', hook: '[data-approval-notice]', run: () => screen('myPage').call('approvalSeen') },
  ];
};

export const openRoom: OpenRoom = (shell) => {
  const { screen, state } = shell;
  const decide = (button: HTMLElement) => screen('connections').call('decide', button as HTMLButtonElement);
  return {
    name: 'account',
    screens: {
      settings: async () => (await import('./settings/account-settings.ts')).createSettingsUI(shell),
      access: async () => (await import('./settings/access.ts')).createAccessUI(shell),
      connections: async () => (await import('./profile/connections.ts')).createConnectionsUI(shell),
      signupInvites: async () => (await import('./entry/signup-invites.ts')).createSignupInvitesUI(shell),
      journal: async () => (await import('./journal/show-journal.ts')).createShowJournal(shell),
      myPage: async () => (await import('./profile/my-page.ts')).createMyPage(shell),
      context: async () => (await import('./settings/identity-context.ts')).createIdentityContextUI(shell),
    },
    routes: [
      {
        path: 'me',
        catalogue: 'none',
        screen: 'myPage',
        async draw() {
          // The catalogue is asked for while the screen's code is still on its way.
          const catalog = shell.loadCatalog();
          // Its failure is heard once the screen waits for it.
          catalog.catch(() => {});
          const setup = state.session.entry?.onboarding?.done
            ? {}
            : { setup: await screen('entry').call('onboarding') };
          return screen('myPage').call('myPage', { ...setup, catalog });
        },
      },
      { path: 'journal', screen: 'journal', draw: () => screen('journal').call('render') },
      route({
        path: 'settings/:tab?',
        catalogue: 'none',
        screen: 'settings',
        draw: ({ at }) => screen('settings').call('page', at.tab),
      }),
      { path: 'access', catalogue: 'none', screen: 'access', draw: () => screen('access').call('page') },
      { path: 'context', catalogue: 'none', screen: 'context', draw: () => screen('context').call('page') },
      route({
        path: 'work/signup-invites/:show?',
        catalogue: 'none',
        draw: ({ at }) => screen('signupInvites').call('page', at.show),
      }),
    ],
    forms: forms(shell),
    actions: {
      connections: (button) => screen('connections').call('open', button as HTMLButtonElement),
      'follow-request': decide,
      'remove-follower': decide,
    },
    listeners: listeners(shell),
    steps: [
      {
        at: 'answered',
        place: 10,
        name: 'follow counts',
        run({ route }) {
          if (route === '/follow' && shell.dialog.open) void screen('connections').current()?.recount();
        },
      },
    ],
    guarded: [
      '[data-account-settings="visibility"]',
      '[data-account-settings="activity"]',
      '#settings-form',
      '[data-show-memory]',
      '[data-access-form]',
    ],
  };
};
