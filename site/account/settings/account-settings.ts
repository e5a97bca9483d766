/** The settings of an account: username and password, who can see what, and deleting it. */

import { withoutNull } from '../../kit/answers.ts';
import { checked, input, selectField, sentByButton } from '../../kit/forms/form-controls.ts';
import { passwordField, repeatedPasswordField, ruledPasswordField } from '../../kit/forms/password-field.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import {
  actions,
  button,
  deskHead,
  dotted,
  errorLine,
  fold,
  formFrame,
  formGrid,
  hint,
  hinted,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  stack,
  statusLine,
  submitButton,
  toned,
  workSpace,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { AccountPreferences, Audience, Privacy, SharedSection } from '../../records/account-records.ts';
import type { VisitorPreview } from '../../records/profile-records.ts';
import type { SessionUser } from '../../records/session-records.ts';
import { type SettingsSection, settingsTabs } from '../shared/settings-tabs.ts';

/**
 * Each pair is the stored value and then the label that the member reads. The order here is the
 * order in the list.
 */
const privacyChoices: [Privacy, string][] = [
  ['public', 'Public · visitors can open your page'],
  ['private', 'Private · searchable; approved followers can open'],
  ['ghost', 'Ghost · hidden from search; no new follow requests'],
];

const audienceChoices: [Audience, string][] = [
  ['everyone', 'Visible to everyone'],
  ['followers', 'Visible to approved followers'],
  ['only_you', 'Visible to only you'],
];

/**
 * The type demands an entry for each shared section, so a section added to the records does not
 * compile until it has a title and an explanation here. The key is also the name of its select and
 * the key under which its audience is stored.
 */
export const sharedSections: Record<SharedSection, [title: string, about: string]> = {
  plans: ['Going plans', 'Limits who can see explicit Going declarations. Saving a show always stays private.'],
  attendance: ['Attendance', 'Verified show history, total attendance and show memories.'],
  book: ['Sticker spreads', 'Your collection and featured stickers. Show-specific stickers also obey Attendance.'],
  follows: ['Follows', 'Your followers and following lists. Ghost identities still stay out of discovery.'],
  media: ['Media', 'Your banner and portfolio photographs. Public shared-page publications remain separate.'],
  tags: [
    'Media tags',
    'Whether people can select and link your photographer identity in photo credits. Existing text credits can remain.',
  ],
  activity: [
    'Activity publishing',
    'Personal posts and show associations shown through community feeds. Shared-page posts use the page identity.',
  ],
};

/**
 * One piece of markup used by the account form and both preference forms, so the button reads the
 * same in all three.
 */
const save = submitButton('Save these settings');

/**
 * Starts empty and carries the same marker as the note at the top of the page.
 */
const savedLine = statusLine('', { attributes: html`data-saved-note` });

/* ---- Who sees what ---- */

const audience = ({ sharing }: AccountPreferences, section: SharedSection): Markup => {
  // The section serves three times: it finds the texts, names the select and picks the stored
  // audience. For "book" that gives the title "Sticker spreads" and the value of sharing.book.
  const [title, about] = sharedSections[section];
  return hinted(selectField(section, title, audienceChoices, sharing[section]), about);
};

/**
 * Shown under the choice of profile access, in the visibility form only.
 */
const profileAccess = [
  hint(
    'Ghost keeps existing followers, following and pending requests. Existing followers can see activity you share with them. Assigned shifts, private work and invoices remain available. Authorized staff still have the records they need to administer shows.',
  ),
  hint(
    'Changing profile access never makes private history public. When making a private or ghost profile public, previously limited sections stay with approved followers until u explicitly change their audiences. Section audiences below apply within your profile’s access limit. Administrators can review private sections, with staff-only privacy hints.',
  ),
];

/**
 * The hidden revision tells the server which state of the preferences the member was looking at,
 * so that a save based on an old one can be refused. Only the sections passed as the last
 * arguments get a select. A form therefore speaks for its own sections and leaves the rest out.
 */
const preferenceFields = (preferences: AccountPreferences, before: Markup, ...shown: SharedSection[]): Markup =>
  html`<input type="hidden" name="revision" value="${preferences.revision}">${before}
    ${formGrid(shown.map((section) => audience(preferences, section)))}${errorLine()}${save}`;

/** The fields of the two preference forms, by the marker of the form. */
export const preferenceForms = {
  // The profile access stands before the sections, and this is the form that has it. Together with
  // the activity form it covers all seven sections, with none in both.
  visibility: (preferences: AccountPreferences): Markup =>
    preferenceFields(
      preferences,
      html`${selectField('privacy', 'Profile access', privacyChoices, preferences.privacy)}${profileAccess}`,
      'plans',
      'attendance',
      'book',
    ),
  // Has no field for privacy, so nothing is put before the grid.
  activity: (preferences: AccountPreferences): Markup =>
    preferenceFields(preferences, nothing, 'follows', 'media', 'tags', 'activity'),
};

/**
 * The kind picks the fields and is also written on the form as its marker. The two must stay the
 * same word, since the marker is how the fields for a form are found again.
 */
const preferenceForm = (kind: keyof typeof preferenceForms, preferences: AccountPreferences): Markup =>
  html`<form class="agency-form" data-account-settings="${kind}">${preferenceForms[kind](preferences)}</form>`;

const blockedPeople = ({ blocked }: AccountPreferences): Markup =>
  panel(
    'Blocked people',
    [
      formFrame({
        attributes: html`data-account-settings="block"`,
        body: input(
          'username',
          'Username',
          '',
          'text',
          html`required maxlength="60" placeholder="@username" autocapitalize="none" spellcheck="false" autocomplete="off"`,
        ),
        actions: submitButton('Block account', { kind: 'danger' }),
      }),
      recordList(
        blocked.map(({ display_name, username }) =>
          recordRow({
            title: display_name,
            line: `@${username}`,
            actions: button('Unblock', { small: true, attributes: html`data-account-unblock="${username}"` }),
          }),
        ),
      ),
    ],
    {
      line: 'Blocking removes follows and requests in both directions. It prevents discovery, profile access, new requests and linked tags between these accounts. It cannot erase screenshots, existing text credits or shared show records.',
    },
  );

/* ---- The tabs ---- */

const currentPassword = (): Markup =>
  stack(passwordField('currentPassword', 'Current password', html`required autocomplete="current-password"`));

/**
 * The session user is enough for this tab; nothing here comes from the preferences. A test account
 * gets a sentence in place of the email field and no fields for a new password, which leaves the
 * current password and the box for disabling.
 */
const accountTab = ({ email, verified, testAccount }: SessionUser): Markup => {
  // The order of the entries is the order on the page. The current password is asked for in both
  // cases, because it goes with every save of this form.
  const fields = [
    testAccount
      ? html`<p>K.X administrators manage this test account’s username and password.</p>`
      : input('email', 'Email', email, 'email', html`required maxlength="254" autocomplete="email"`),
    currentPassword(),
    !testAccount && [
      stack(ruledPasswordField('newPassword', 'New password / optional')),
      stack(repeatedPasswordField('newPassword')),
      hint('A new email needs confirmation. Password changes end your other sessions.'),
    ],
    checked('disable', 'Disable my account and hide my profile'),
  ];
  // The two links lead away to what can be changed without a password. The form keeps the id
  // "settings-form", apart from the preference forms, which go by their data attribute.
  return panel(
    'Your account',
    [
      actions([
        linkButton('#/edit', 'Edit public identity', { kind: 'text', small: true }),
        linkButton('#/access', 'Access & invitations', { kind: 'text', small: true }),
      ]),
      hint('Changing your bio or appearance does not require your password. Email and password changes do.'),
      formFrame({ attributes: html`id="settings-form" ${sentByButton}`, body: formGrid(fields), actions: save }),
    ],
    {
      line: dotted(
        testAccount ? 'Test account · administrator-managed credentials' : email,
        verified ? 'email confirmed' : 'email not confirmed',
      ),
    },
  );
};

/**
 * A link is known by its provider alone: that is what the button carries, and a disconnection
 * names nothing else but the revision. The address is shown through the helper for outside links.
 */
const connectionsTab = ({ connections }: AccountPreferences): Markup =>
  panel(
    'Connections',
    [
      linkButton('#/edit', 'Add or change profile links'),
      recordList(
        connections.map(({ provider, purpose, state, url }) =>
          recordRow({
            title: html`${provider} <span class="hint">${purpose}</span>`,
            line: html`${state} · last used/sync: not tracked <br>${outsideLink(url)}`,
            actions: button('Disconnect link', {
              small: true,
              attributes: html`data-account-disconnect="${provider}"`,
            }),
          }),
        ),
        { empty: 'No profile links added.' },
      ),
    ],
    {
      line: 'These are public profile links. K.X has no access to these provider accounts. No follower/listener sync is granted by adding a link.',
    },
  );

/**
 * A form without fields, for requests that need nothing but a press. The line for the result sits
 * next to the button, so the answer appears by the request it belongs to.
 */
const asking = (name: string, press: Markup): Markup =>
  formFrame({ attributes: html`data-account-settings="${name}"`, body: nothing, actions: [press, savedLine] });

/**
 * Three steps of growing weight: a copy of the data, a request to staff, and the deletion itself.
 * The last one is folded away and asks for three things, namely the password, the username typed
 * out and a ticked box. The username is given as the placeholder, so the field still starts empty
 * and has to be typed. The status line of an earlier request appears only when there is one.
 */
const dataTab = ({ deletionRequest }: AccountPreferences, { username }: SessionUser): Markup => html`
  ${panel('Private account export', asking('export', submitButton('Download my data')), {
    line: 'Download your identity, preferences, posts, saved shows, attendance, stickers, own submissions and upload details. The file contains private information. Keep it somewhere safe. File bytes and shared staff records are not included.',
  })}
  ${panel(
    'Request deletion',
    [
      deletionRequest && html`<p>Latest request: ${deletionRequest.status}</p>`,
      asking('deletion', button('Request account deletion', { submit: true })),
    ],
    { line: 'Send a private request for K.X to review with you. This does not delete or disable your account.' },
  )}
  ${fold(
    toned('stopped', 'Permanently delete my account now'),
    [
      hint(
        'Removes your login, profile, posts, uploads, personal attendance, saves, stickers and private account records. Shared show sheets, financial and incident facts can remain with account references removed. Names already written in shared text or other people’s copies are not automatically erased. Anonymous redeemed-stock totals remain. Deletion cannot be undone.',
      ),
      formFrame({
        attributes: html`id="self-delete-form"`,
        body: formGrid([
          currentPassword(),
          input(
            'confirmation',
            'Type your username exactly',
            '',
            'text',
            html`required placeholder="${username}" autocapitalize="none" spellcheck="false" autocomplete="off"`,
          ),
          checked('confirmPurge', 'I understand this permanently deletes my account'),
        ]),
        actions: submitButton('Permanently delete my account', { kind: 'danger' }),
      }),
    ],
    { boxed: true },
  )}`;

/**
 * What a tab may draw on. The preferences and the user are read once by the page and handed down,
 * so a tab does not fetch them for itself.
 */
interface Held extends Pick<ScreenHelpers, 'screen'> {
  preferences: AccountPreferences;
  user: SessionUser;
}

/**
 * One entry for each settings section, as the type demands. Most draw at once, but one asks
 * another screen and may return a promise, so the caller has to await the result. The own keys of
 * this object also decide which tab names are accepted.
 */
const sections: Record<SettingsSection, (held: Held) => Markup | Promise<Markup>> = {
  account: ({ user }) => accountTab(user),
  visibility: ({ preferences }) =>
    html`${panel('My visibility', [
      preferenceForm('visibility', preferences),
      linkButton('#/settings/visitor', 'View my page as a visitor', { kind: 'text' }),
    ])}${blockedPeople(preferences)}`,
  // Drawn by the geography screen, which gets neither the preferences nor the user from here.
  borough: ({ screen }) => screen('geography').call('settings'),
  activity: ({ preferences }) =>
    panel('Activity sharing', preferenceForm('activity', preferences), {
      line: 'Choose who can see each part of your personal profile.',
    }),
  // Never shown: this address opens the notification center.
  notifications: () => html``,
  connections: ({ preferences }) => connectionsTab(preferences),
  data: ({ preferences, user }) => dataTab(preferences, user),
};

/* ---- The page as others see it ---- */

export const createSettingsUI = ({ api, state, screen, loadCatalog }: ScreenHelpers) => {
  // Shows what the server says an ordinary visitor may see, based on saved settings and not on
  // choices still open in a form.
  const visitorPage = async (): Promise<Markup> => {
    // The names of the favourite bands come from the catalogue.
    const [{ locked, identity, message, profile }] = await Promise.all([
      api<VisitorPreview>('/account/visitor'),
      loadCatalog(),
    ]);
    // Is falsy when the profile is locked or absent, and then the profile screen is not asked at
    // all. The catalogue has been loaded by this point, because the names of the bands are needed
    // while the preview is drawn.
    const page = !locked && profile && (await screen('profile').call('preview', withoutNull(profile)));
    // Without a page there is a panel with the message instead. When even the identity is missing,
    // its heading is "Ghost profile" and the line with the username is left out.
    return html`${pageBackLink('#/settings/visibility', 'Back to settings')}<h1>View as a visitor</h1>
      <p class="muted">Read-only · an ordinary visitor, without your own or administrator access. This shows saved settings.</p>
      ${
        page
          ? html`<div data-visitor-preview>${page}</div>`
          : html`<section class="panel"><h2>${identity?.display_name ?? 'Ghost profile'}</h2>${identity && html`<p>@${identity.username}</p>`}<p>${message}</p></section>`
      }`;
  };

  return {
    // Draws the tab in the address, or the account tab when the address names none.
    async page(tab = 'account'): Promise<Markup> {
      // The visitor page is no settings section, so it has to be caught here; further down,
      // "visitor" would fall back to the account tab. It also returns before the preferences are
      // read, since it does not use them.
      if (tab === 'visitor') return visitorPage();
      // Read anew each time the page is drawn, so a redraw brings the newest revision with it.
      const preferences = await api<AccountPreferences>('/account/preferences');
      // Asks for own keys, because the name comes from the address: "constructor" exists on every
      // plain object and would otherwise pass for a tab. "no-such-tab" becomes "account" as well,
      // and the tabs then mark that one.
      const current = Object.hasOwn(sections, tab) ? (tab as SettingsSection) : 'account';
      // Awaited before the frame is built, so the page is returned whole and a tab that fails
      // makes the whole call fail.
      const body = await sections[current]({ preferences, screen, user: state.session.user as SessionUser });
      // The revision stands on the frame around every tab, also for buttons outside the preference
      // forms, such as the one that disconnects a link. The note for a saved change starts empty
      // above the tab.
      return workSpace(
        [
          deskHead({ back: { href: '#/me', label: 'Back to Your Profile' }, title: 'Settings' }),
          settingsTabs(current),
          stack([note('saved', '', { attributes: html`data-saved-note` }), body], {
            className: 'settings-tab',
            attributes: html`data-revision="${preferences.revision}"`,
          }),
        ],
        { width: 'form', className: 'settings' },
      );
    },

    /** Nothing can be pressed in the preview of the page. */
    mount(root: HTMLElement): void {
      // Absent on the other tabs and on a locked profile. The loops below then run over empty
      // lists and change nothing.
      const preview = root.querySelector('[data-visitor-preview]');
      // An anchor without an address is no longer a link: it cannot be followed and drops out of
      // the tab order.
      for (const link of preview?.querySelectorAll('a') ?? []) link.removeAttribute('href');
      for (const control of preview?.querySelectorAll<HTMLButtonElement>('button, input, select, textarea') ?? [])
        control.disabled = true;
      // These cannot be disabled like a form control, so they are taken out of the tab order
      // instead.
      for (const stop of preview?.querySelectorAll<HTMLElement>('summary, [tabindex]') ?? []) stop.tabIndex = -1;
    },
  };
};

/**
 * Taken from what the function returns, so the type follows when a method is added or changed.
 */
export type SettingsUI = ReturnType<typeof createSettingsUI>;
