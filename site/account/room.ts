/** The account room: the way into the community, and everything that belongs to one person in it. */
import { messageOf } from '../kit/answers.ts';
import { deferredForm } from '../kit/form-sender.ts';
import { html } from '../kit/markup.ts';
import type { FormRow, Gate, OpenRoom, ScreenHelpers, Step } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import { empty, guest } from '../kit/small-markup.ts';
import type { AccessUI } from './access.ts';
import type { SignupInviteState } from './account-records.ts';
import type { SettingsUI } from './account-settings.ts';
import type { ConnectionTab } from './connection-records.ts';
import type { ConnectionsUI } from './connections.ts';
import type { EntryUI } from './entry-gate.ts';
import { rememberEntry } from './entry-intent.ts';
import type { IdentityContextUI } from './identity-context.ts';
import type { ShowJournal } from './show-journal.ts';
import type { SignupInvitesUI } from './signup-invites.ts';

declare module '../kit/room.ts' {
  interface Screens {
    entry: EntryUI;
    settings: SettingsUI;
    access: AccessUI;
    connections: ConnectionsUI;
    signupInvites: SignupInvitesUI;
    journal: ShowJournal;
    context: IdentityContextUI;
  }
  interface State {
    /** A confirmation link that was not accepted; with its token while it may work later. */
    failedLink?: { token?: string };
    /** From the link of a password reset. */
    resetToken?: string;
    /** What the server last said about getting an account back. */
    recoveryMessage?: string | undefined;
    signupInvite?: string;
    signupInviteState?: SignupInviteState;
  }
}

const entryGate = ({ state, screen }: ScreenHelpers): Gate => ({
  place: 10,
  page: 'entry',
  ask: ({ page }) =>
    isAdmitted(state.s) && !state.failedLink && page !== 'account' ? undefined : screen('entry').call('gate'),
  failed: (failure) =>
    empty(
      'Community Unavailable',
      messageOf(failure),
      html`<button type="button" class="pill" data-action="page-retry">Try again</button>`,
    ),
});

const entrySteps = (shell: ScreenHelpers): Step[] => [
  {
    at: 'opened',
    place: 10,
    name: 'mail links',
    run: async ({ query }) => {
      if (query.has('verify') || query.has('reset'))
        await (await import('./mail-links.ts')).openMailLinks(shell, query);
    },
  },
  {
    at: 'session',
    place: 10,
    name: 'admission',
    run({ session }) {
      const entry = shell.screen('entry');
      if (session.user && !isAdmitted(session)) void entry.call('awaitAdmission', true);
      else entry.current()?.awaitAdmission(false);
    },
  },
  {
    at: 'signIn',
    place: 10,
    name: 'sign in',
    async run(mode) {
      rememberEntry();
      if (mode === 'forgot') {
        shell.dialog.close();
        return shell.go('#/forgot-password');
      }
      shell.modal((await import('./auth-dialog.ts')).authDialog(mode));
    },
  },
  {
    at: 'drawn',
    place: 10,
    name: 'sign in',
    run({ visit: { page, actor } }) {
      if (page !== 'signup-invite') delete shell.state.signupInvite;
      const mode = { join: 'signup', login: 'signin' }[page] as 'signup' | 'signin' | undefined;
      if (mode && !shell.dialog.open && (!actor || shell.admitted())) shell.auth(mode);
    },
  },
];

const entryForms = (shell: ScreenHelpers): FormRow[] => {
  const auth = () => import('./auth-forms.ts');
  const entry = () => import('./entry-forms.ts');
  return [
    deferredForm('#auth-form', async () => (await auth()).authForm(shell)),
    deferredForm('#reset-form', async () => (await auth()).resetForm(shell)),
    deferredForm('#admin-setup-form', async () => (await auth()).adminSetupForm(shell)),
    deferredForm('[data-entry-form="email"]', async () => (await entry()).emailForm(shell)),
    deferredForm('[data-entry-form="preparation"]', async () => (await entry()).preparationForm(shell)),
    deferredForm('[data-entry-form="onboarding"]', async () => (await entry()).onboardingChoices(shell)),
  ];
};

const settingsForms = (shell: ScreenHelpers): FormRow[] => {
  const forms = () => import('./settings-forms.ts');
  return [
    deferredForm('#settings-form', async () => (await forms()).settingsForm(shell)),
    deferredForm('#self-delete-form', async () => (await forms()).selfDeleteForm(shell)),
    deferredForm('[data-account-settings="visibility"]', async () =>
      (await forms()).preferenceForm(shell, 'visibility'),
    ),
    deferredForm('[data-account-settings="activity"]', async () => (await forms()).preferenceForm(shell, 'activity')),
    deferredForm('[data-account-settings="block"]', async () => (await forms()).blockForm(shell)),
    deferredForm('[data-account-settings="export"]', async () => (await forms()).exportForm(shell)),
    deferredForm('[data-account-settings="deletion"]', async () => (await forms()).deletionForm(shell)),
  ];
};

export const openAccountRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  return {
    name: 'account',
    screens: {
      entry: async () => (await import('./entry-gate.ts')).createEntryUI(shell),
      access: async () => (await import('./access.ts')).createAccessUI(shell),
      connections: async () => (await import('./connections.ts')).createConnectionsUI(shell),
      journal: async () => (await import('./show-journal.ts')).createShowJournal(shell),
      signupInvites: async () => (await import('./signup-invites.ts')).createSignupInvitesUI(shell),
      settings: async () => (await import('./account-settings.ts')).createSettingsUI(shell),
      context: async () => (await import('./identity-context.ts')).createIdentityContextUI(shell),
    },
    gates: [entryGate(shell)],
    routes: [
      ...['forgot-password', 'reset-password', 'account-help'].map((page) => ({
        path: page,
        for: 'everyone' as const,
        quiet: true,
        draw: () => screen('entry').call('recovery', page),
      })),
      { path: 'join', catalogue: 'none', draw: () => guest() },
      { path: 'context', catalogue: 'none', draw: () => screen('context').call('page') },
      { path: 'settings', catalogue: 'none', draw: ({ id }) => screen('settings').call('page', id) },
      { path: 'journal', draw: () => screen('journal').call('render') },
      { path: 'access', catalogue: 'none', draw: () => screen('access').call('page') },
      {
        path: 'work/signup-invites',
        catalogue: 'none',
        draw: ({ section }) => screen('signupInvites').call('page', section),
      },
      {
        path: 'signup-invite',
        for: 'everyone',
        page: 'entry',
        draw: async (visit) => (await import('./signup-invite-entry.ts')).inviteEntry(shell, visit),
      },
      { path: 'login', draw: ({ redirect }) => redirect('#/shows') },
    ],
    forms: [
      ...entryForms(shell),
      ...settingsForms(shell),
      deferredForm('[data-show-memory]', async () => (await import('./memory-form.ts')).memoryWriter(shell)),
      deferredForm('[data-access-form]', async () => (await screen('access').ready()).form),
      {
        form: '#connections-search',
        passing: true,
        send: (_, data) => screen('connections').call('show', undefined, String(data.get('q'))),
      },
    ],
    actions: {
      connections: ({ dataset }) => screen('connections').call('show', dataset.tab as ConnectionTab),
      'follow-request': (button) => screen('connections').call('decide', button as HTMLButtonElement),
      'remove-follower': (button) => screen('connections').call('decide', button as HTMLButtonElement),
      'signup-invite-associate': async (button) =>
        (await import('./signup-invite-entry.ts')).associateInvite(shell, button),
      'signup-invite-signout': async (button) =>
        (await import('./signup-invite-entry.ts')).switchAccount(shell, button),
    },
    listeners: [
      {
        on: 'change',
        place: 10,
        hook: '#journal-filter select',
        run: (choice) => screen('journal').call('filter', choice as HTMLSelectElement),
      },
      {
        on: 'change',
        place: 10,
        hook: '.journal [data-show-memory]',
        run: (form) => screen('journal').call('tellSharing', form as HTMLFormElement),
      },
      {
        on: 'click',
        place: 10,
        hook: '[data-signup-invite]',
        stops: true,
        run: (opener) => screen('signupInvites').call('open', opener),
      },
      { on: 'click', place: 10, hook: '[data-connection-link]', run: () => shell.dialog.close() },
      {
        on: 'click',
        place: 10,
        hook: '[data-account-unblock], [data-account-disconnect]',
        stops: true,
        run: async (button) => (await import('./settings-forms.ts')).takeBack(shell, button as HTMLButtonElement),
      },
      {
        on: 'input',
        place: 10,
        hook: '[data-account-settings], [data-entry-form], #settings-form',
        run() {
          for (const note of document.querySelectorAll('[data-saved-note]')) note.textContent = '';
        },
      },
      {
        on: 'change',
        place: 10,
        hook: '[data-context-field] select',
        run: (select) => screen('context').call('save', select as HTMLSelectElement),
      },
      {
        on: 'click',
        place: 10,
        hook: '[data-entry-action]',
        stops: true,
        run: (button) => screen('entry').call('act', button as HTMLButtonElement),
      },
    ],
    steps: entrySteps(shell),
    guarded: [
      '[data-entry-form="preparation"]',
      '[data-account-settings="visibility"]',
      '[data-account-settings="activity"]',
      '#settings-form',
      '[data-show-memory]',
    ],
  };
};
