/** The settings of an account: its credentials, who sees what of it, and leaving. */

import { options } from '../../kit/forms/choices.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { passwordField } from '../../kit/forms/password-field.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { AccountPreferences, Audience, Privacy, SharedSection } from '../../records/account-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { SessionUser } from '../../records/session-records.ts';
import './account-settings.css';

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

const formEnd = (button: string): Markup =>
  html`<p class="form-error" role="alert"></p><button class="pill primary">${button}</button>`;

/* ---- Who sees what ---- */

const audience = ({ sharing }: AccountPreferences, section: SharedSection): Markup => {
  const [title, about] = sharedSections[section];
  return html`<label class="settings-audience"><strong>${title}</strong> <span>${about}</span><select name="${section}">${options(audienceChoices, sharing[section])}</select></label>`;
};

const preferenceFields = (preferences: AccountPreferences, before: Markup, ...sections: SharedSection[]): Markup =>
  html`<input type="hidden" name="revision" value="${preferences.revision}">${before}${sections.map((section) => audience(preferences, section))}${formEnd('Save these settings')}`;

/** The fields of both preference forms, by the form's marker. */
export const preferenceForms = {
  visibility: (preferences: AccountPreferences): Markup =>
    preferenceFields(
      preferences,
      html`${selectField('privacy', 'Profile access', privacyChoices, preferences.privacy)}
        <p class="muted">Ghost keeps existing followers, following and pending requests. Existing followers can see activity you share with them. Assigned shifts, private work and invoices remain available. Authorized staff still have the records they need to administer shows.</p>
        <p class="muted">Changing profile access never makes private history public. When making a private or ghost profile public, previously limited sections stay with approved followers until u explicitly change their audiences. Section audiences below apply within your profile’s access limit. Administrators can review private sections, with staff-only privacy hints.</p>`,
      'plans',
      'attendance',
      'book',
    ),
  activity: (preferences: AccountPreferences): Markup =>
    preferenceFields(preferences, nothing, 'follows', 'media', 'tags', 'activity'),
};

const preferenceForm = (kind: keyof typeof preferenceForms, preferences: AccountPreferences): Markup =>
  html`<form class="settings-form" data-account-settings="${kind}">${preferenceForms[kind](preferences)}</form>`;

const blockedPeople = ({
  blocked,
}: AccountPreferences): Markup => html`<section class="settings-part"><h2>Blocked people</h2>
  <p class="muted">Blocking removes follows and requests in both directions. It prevents discovery, profile access, new requests and linked tags between these accounts. It cannot erase screenshots, existing text credits or shared show records.</p>
  <form class="settings-form settings-line" data-account-settings="block">
    ${input('username', 'Username', '', 'text', html`required maxlength="60" placeholder="@username" autocapitalize="none" spellcheck="false" autocomplete="off"`)}
    ${formEnd('Block account')}</form>
  <ul class="rows">${blocked.map(
    ({ display_name, username }) =>
      html`<li><div><strong>${display_name}</strong> @${username}</div><button type="button" class="pill" data-account-unblock="${username}">Unblock</button></li>`,
  )}</ul></section>`;

/* ---- The tabs ---- */

const accountTab = ({ email, verified, testAccount }: SessionUser): Markup => html`<h2>Your account</h2>
  <p>${testAccount ? 'Test account · administrator-managed credentials' : email} · ${verified ? 'email confirmed' : 'email not confirmed'}</p>
  <div class="actions"><a class="pill" href="#/edit">Edit public identity</a><a class="pill" href="#/access">Access & invitations</a></div>
  <p class="muted">Changing your bio or appearance does not require your password. Email and password changes do.</p>
  <form class="settings-form" id="settings-form">
    ${
      testAccount
        ? html`<p>K.X administrators manage this test account’s username and password.</p>`
        : input('email', 'Email', email, 'email', html`required maxlength="254" autocomplete="email"`)
    }
    ${passwordField('currentPassword', 'Current password', html`required autocomplete="current-password"`)}
    ${
      !testAccount &&
      html`${passwordField('newPassword', 'New password / optional', html`minlength="12" maxlength="200" autocomplete="new-password"`)}
      ${passwordField('confirmPassword', 'Confirm new password', html`minlength="12" maxlength="200" autocomplete="new-password"`)}
      <p class="muted">A new email needs confirmation. Password changes end your other sessions.</p>`
    }
    <label class="checkbox-line"><input type="checkbox" name="disable">Disable my account and hide my profile</label>
    ${formEnd('Save these settings')}</form>`;

const connectionsTab = ({ connections }: AccountPreferences): Markup => html`<h2>Connections</h2>
  <p class="muted">These are public profile links. K.X has no access to these provider accounts. No follower/listener sync is granted by adding a link.</p>
  <div class="actions"><a class="pill" href="#/edit">Add or change profile links</a></div>
  ${
    connections.length
      ? html`<ul class="rows">${connections.map(
          ({ provider, purpose, state, url }) =>
            html`<li><div><strong>${provider}</strong> ${purpose}<small>${state} · last used/sync: not tracked</small><a href="${url}" target="_blank" rel="noopener noreferrer">${url}</a></div><button type="button" class="pill" data-account-disconnect="${provider}">Disconnect link</button></li>`,
        )}</ul>`
      : html`<p>No profile links added.</p>`
  }`;

const dataTab = ({ deletionRequest }: AccountPreferences, { username }: SessionUser): Markup => html`
  <section class="settings-part"><h2>Private account export</h2>
    <p class="muted">Download your identity, preferences, posts, saved shows, attendance, stickers, own submissions and upload details. The file contains private information. Keep it somewhere safe. File bytes and shared staff records are not included.</p>
    <form data-account-settings="export"><p class="form-error" role="alert"></p><button class="pill primary">Download my data</button><p role="status" data-saved-note></p></form></section>
  <section class="settings-part"><h2>Request deletion</h2>
    <p class="muted">Send a private request for K.X to review with you. This does not delete or disable your account.</p>
    ${deletionRequest && html`<p>Latest request: ${deletionRequest.status}</p>`}
    <form data-account-settings="deletion"><p class="form-error" role="alert"></p><button class="pill">Request account deletion</button><p role="status" data-saved-note></p></form></section>
  <details class="settings-part settings-danger"><summary>Permanently delete my account now</summary>
    <p class="muted">Removes your login, profile, posts, uploads, personal attendance, saves, stickers and private account records. Shared show sheets, financial and incident facts can remain with account references removed. Names already written in shared text or other people’s copies are not automatically erased. Anonymous redeemed-stock totals remain. Deletion cannot be undone.</p>
    <form class="settings-form" id="self-delete-form">
      ${passwordField('currentPassword', 'Current password', html`required autocomplete="current-password"`)}
      ${input('confirmation', 'Type your username exactly', '', 'text', html`required placeholder="${username}" autocapitalize="none" spellcheck="false" autocomplete="off"`)}
      <label class="checkbox-line"><input type="checkbox" name="confirmPurge">I understand this permanently deletes my account</label>
      ${formEnd('Permanently delete my account')}</form></details>`;

interface Held extends Pick<ScreenHelpers, 'screen'> {
  preferences: AccountPreferences;
  user: SessionUser;
}

const tabs: Record<string, [label: string, draw: (held: Held) => Markup | Promise<Markup>]> = {
  account: ['Account', ({ user }) => accountTab(user)],
  visibility: [
    'My visibility',
    ({ preferences }) =>
      html`<h2>My visibility</h2>${preferenceForm('visibility', preferences)}
        <p><a href="#/settings/visitor">View my page as a visitor</a></p>${blockedPeople(preferences)}`,
  ],
  borough: ['Borough', ({ screen }) => screen('geography').call('settings')],
  activity: [
    'Activity sharing',
    ({ preferences }) =>
      html`<h2>Activity sharing</h2><p>Choose who can see each part of your personal profile.</p>${preferenceForm('activity', preferences)}`,
  ],
  // Only a link: the notification center draws this address.
  notifications: ['Notifications', () => html``],
  connections: ['Connections', ({ preferences }) => connectionsTab(preferences)],
  data: ['Data', ({ preferences, user }) => dataTab(preferences, user)],
};

/* ---- The page as others see it ---- */

interface VisitorPreview {
  /** An ordinary visitor cannot open the page. */
  locked: boolean;
  identity?: { display_name: string; username: string };
  message?: string;
  profile?: Profile;
}

export const createSettingsUI = ({ api, state, screen }: ScreenHelpers) => {
  const visitorPage = async (): Promise<Markup> => {
    const { locked, identity, message, profile } = await api<VisitorPreview>('/account/visitor');
    const page = !locked && profile && (await screen('profile').call('preview', profile));
    return html`${pageBackLink('#/settings/visibility', '← Back to settings')}<h1>View as a visitor</h1>
      <p class="muted">Read-only · an ordinary visitor, without your own or administrator access. This shows saved settings.</p>
      ${
        page
          ? html`<div data-visitor-preview>${page}</div>`
          : html`<section class="panel"><h2>${identity?.display_name ?? 'Ghost profile'}</h2>${identity && html`<p>@${identity.username}</p>`}<p>${message}</p></section>`
      }`;
  };

  return {
    async page(section = 'account'): Promise<Markup> {
      if (section === 'visitor') return visitorPage();
      const preferences = await api<AccountPreferences>('/account/preferences');
      const current = Object.hasOwn(tabs, section) ? section : 'account';
      return html`<div class="settings">${pageBackLink('#/me', '← Back to Your Profile')}<h1>Settings</h1>
        <nav class="page-tabs" aria-label="Settings sections">${Object.entries(tabs).map(
          ([key, [label]]) =>
            html`<a href="#/settings/${key}" ${key === current && html`aria-current="page"`}>${label}</a>`,
        )}</nav>
        <div class="settings-tab" data-revision="${preferences.revision}"><p role="status" data-saved-note></p>${await tabs[current]?.[1]({ preferences, screen, user: state.s.user as SessionUser })}</div></div>`;
    },

    /** Nothing can be done on the page that is only looked at. */
    mount(root: HTMLElement): void {
      const preview = root.querySelector('[data-visitor-preview]');
      for (const link of preview?.querySelectorAll('a') ?? []) link.removeAttribute('href');
      for (const control of preview?.querySelectorAll<HTMLButtonElement>('button, input, select, textarea') ?? [])
        control.disabled = true;
      for (const stop of preview?.querySelectorAll<HTMLElement>('summary, [tabindex]') ?? []) stop.tabIndex = -1;
    },
  };
};

export type SettingsUI = ReturnType<typeof createSettingsUI>;
