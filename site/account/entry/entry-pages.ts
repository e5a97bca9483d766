/** The pages before admission: the state of an account, resetting a password, and a new member's first choices. */

import { path } from '../../kit/answers.ts';
import { area, hiddenField, input, required, selectField } from '../../kit/forms/form-controls.ts';
import { passwordField, repeatedPasswordField, ruledPasswordField } from '../../kit/forms/password-field.ts';
import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import { date, dateTime } from '../../kit/small-markup.ts';
import type { Decision, EntryShow, EntryState, EntryStatus } from '../../records/account-records.ts';
import type { Session, SessionUser } from '../../records/session-records.ts';
import { publicShowStatusMarkup } from '../../shows/shared/public-show-status.ts';
import './entry-pages.css';

/**
 * The refusal is not one of the states in `entry`. It comes from `admission`, so `entryKind` has
 * to combine both sources. The heading, the main button, the private links and the preparation
 * panel are then chosen by this one value.
 */
export type EntryKind = EntryState | 'denied';

/** Which state an account is in. A refusal counts more than everything else. */
export const entryKind = ({ admission, entry }: Session): EntryKind =>
  admission?.status === 'denied' ? 'denied' : (entry?.state ?? 'email_needed');

/**
 * What `gatePage` needs to draw the gate. The functions below only read it and fetch nothing, so
 * whoever builds it must have loaded the shows and the decision already.
 */
export interface Gate {
  /**
   * A session without a `user` is a visitor, who gets the sign-up texts and none of the parts that
   * belong to an account.
   */
  session: Session;
  /** The confirmation link that was just opened did not work. With `retry`, it may work later. */
  link?: { retry: boolean } | undefined;
  /** The confirmation link that was just opened worked, but nobody is signed in here. */
  confirmed: boolean;
  /** Seconds until another confirmation e-mail can be requested. */
  wait: number;
  /** Absent when the shows could not be loaded. */
  shows: readonly EntryShow[] | undefined;
  /** The latest decision about a restricted account; `failed` when it could not be loaded. */
  decision?: Decision | 'failed' | undefined;
}

/* ---- The state of an account ---- */

const headings: Record<EntryKind, [heading: string, text: string]> = {
  email_needed: ['Confirm your email', 'Confirm your email, then K.X administrators will review your account.'],
  email_sent: ['Check your inbox', ''],
  waiting_review: [
    'Waiting for K.X review',
    'Your email is confirmed. K.X administrators will review your request before community access opens.',
  ],
  changes_requested: ['Changes requested', 'K.X administrators asked for an update to your introduction.'],
  denied: [
    'Account request declined',
    'K.X declined this account request. Open your private review to see the decision and available next steps.',
  ],
  restricted: ['Account restricted', 'This account currently has restricted access.'],
  accepted: ['Your account is accepted', 'Your account is ready. Continue to the page u opened.'],
};

/**
 * The first case that applies wins: the result of a link, then a visitor, then the state of the
 * account. `primaryAction` tests in nearly the same order, so a change here usually needs one
 * there, or the text and the button disagree.
 */
const headline = ({ link, session, confirmed }: Gate): [heading: string, text: string] => {
  // This has to come before the plain test for `link`, which is true here as well. Otherwise a
  // brief outage would be reported as an expired link.
  if (link?.retry)
    return ['Could not confirm this link', 'The confirmation service is temporarily unavailable. Try this link again.'];
  // Only `retry: false` is left here. `primaryAction` has no case for it, so the usual button for
  // the visitor or account appears below this text.
  if (link)
    return [
      'Link expired or already used',
      'That confirmation link is unavailable. Sign in to request a fresh link or check your current account status.',
    ];
  // Tested before the missing user, because nobody is signed in here. In the other order, somebody
  // who has just confirmed would be asked to create an account.
  if (confirmed) return ['Email confirmed', 'Sign in to see how your account stands.'];
  if (!session.user)
    return [
      'Join K.X Community',
      'Create an account and confirm your email. K.X administrators review every community request.',
    ];
  // The table answers for every state except `email_sent`, whose text needs the address. A state
  // that the table does not know gets the texts of `email_needed`.
  const kind = entryKind(session);
  if (kind !== 'email_sent') return headings[kind] ?? headings.email_needed;
  // The table holds only the heading for this state. Its text is empty there and is built here
  // from the session.
  return [
    headings.email_sent[0],
    `Open the confirmation link sent to ${session.user.email}. After confirmation, K.X administrators review your account.`,
  ];
};

/**
 * The click listener in the entry room finds these buttons by `data-entry-action` and passes them
 * to `act`. `extra` replaces the default attributes as a whole, so a caller that passes its own
 * must repeat the class, as the resend and skip buttons do.
 */
const entryButton = (action: string, label: string, extra: Markup = html`class="pill primary"`) =>
  html`<button type="button" data-entry-action="${action}" ${extra}>${label}</button>`;

/**
 * A wait of 30 gives "Resend in 30s"; 0 gives the plain label.
 */
export const resendLabel = (wait: number): string => (wait > 0 ? `Resend in ${wait}s` : 'Resend confirmation link');

/**
 * Returns the main button of the gate, or `nothing`, which `gatePage` checks for so that it draws
 * no empty row.
 */
const primaryAction = ({ session, link, wait, confirmed }: Gate): Markup => {
  if (link?.retry) return entryButton('retry-link', 'Try confirmation again');
  if (confirmed) return html`<button type="button" class="pill primary" data-action="signin">Sign in</button>`;
  if (!session.user)
    return html`<button type="button" class="pill primary" data-action="signup">Create account</button><button type="button" class="pill" data-action="signin">Sign in</button>`;
  const kind = entryKind(session);
  // There is nothing to press after a refusal. `privateLinks` shows the link to the decision as
  // the primary one instead.
  if (kind === 'denied') return nothing;
  // An unconfirmed address comes before the review, even for `accepted`, but a restricted account
  // gets the status button. With `email_needed` and a wait of 0 the label is "Send confirmation
  // link". With a wait of 30 it is "Resend in 30s", the button is disabled, and
  // `data-entry-cooldown` carries the 30.
  if (!session.user.verified && kind !== 'restricted')
    return entryButton(
      'resend',
      kind === 'email_needed' && !wait ? 'Send confirmation link' : resendLabel(wait),
      html`class="pill primary" data-entry-cooldown="${wait}" ${wait > 0 && html`disabled`}`,
    );
  // Besides a restricted account, only confirmed ones get this far. Everything but `accepted` can
  // just look up its status.
  return kind === 'accepted' ? entryButton('continue', 'Continue') : entryButton('status', 'View review status');
};

/**
 * Starts empty in each form that includes it. Because of the alert role, screen readers announce a
 * message as soon as it is written here.
 */
const errorLine = html`<p class="form-error" role="alert"></p>`;

/** Advice for people who are waiting for the confirmation e-mail. */
const emailHelp = ({ email }: { email: string }, entry?: EntryStatus): Markup => html`
  ${entry?.delivery === 'failed' && html`<p class="entry-alert" role="alert">The last email could not be sent. Try resending.</p>`}
  <p class="entry-hint">Check spam or junk. A fresh link replaces the previous link.</p>
  <details class="entry-fold"><summary>Correct my email</summary>
    <form class="entry-form" data-entry-form="email">
      ${input('email', 'Email', email, 'email', html`required maxlength="254" autocomplete="email"`)}
      ${passwordField('currentPassword', 'Current password', html`required autocomplete="current-password"`)}
      ${errorLine}
      <button class="pill primary">Update email & send link</button>
    </form></details>`;

/**
 * The review of an account is addressed as `account:` followed by the member's id. After a
 * refusal, that link takes the place of the general list of reviews.
 */
const privateLinks = (user: SessionUser, kind: EntryKind): Markup =>
  html`<div class="entry-links">${
    kind === 'denied'
      ? html`<a class="pill primary" href="${path`#/reviews/${`account:${user.id}`}`}">Read the decision and appeal options</a>`
      : html`<a href="#/reviews">Your private reviews</a>`
  }<a href="#/cases">Your private cases</a><a href="#/decisions">Moderation notices</a></div>`;

/**
 * A failed load shows an alert, while a missing decision shows nothing. The two must stay apart,
 * or a member would not learn that a decision may exist.
 */
const decisionPanel = (decision: Gate['decision']): Markup => {
  if (decision === 'failed')
    return html`<p class="entry-alert" role="alert">Your private decisions could not load. U can retry from the link below.</p>`;
  // The last notice counts as the current one, so the list has to run from oldest to newest. An
  // empty list gives `undefined`, and the panel is left out.
  const notice = decision?.notices.at(-1);
  if (!decision || !notice) return nothing;
  const review = notice.reviewAt ? dateTime(notice.reviewAt) : 'Not set — u can request review now';
  return html`<section class="entry-decision"><h2>Your access decision</h2><p>${notice.message}</p><p>${notice.policy}</p>
    <p>Review date: ${review}</p><a href="${path`#/decisions/${decision.id}`}">Read decision & appeal</a></section>`;
};

/* ---- Preparing while waiting ---- */

const preparing: EntryKind[] = ['email_needed', 'email_sent', 'waiting_review', 'changes_requested'];

/**
 * Draws the introduction and the show choices, filled in with what was saved before. Without an
 * entry or a preparation, the text is empty and nothing is ticked.
 */
const preparation = (kind: EntryKind, shows: Gate['shows'], entry?: EntryStatus): Markup => {
  const { bio = '', shows: chosen = [] } = entry?.preparation ?? {};
  // Teasers cannot be chosen. If the shows did not load, this stays `undefined` instead of
  // becoming an empty list, and the form below relies on that difference.
  const offered = shows?.filter(({ teaser }) => !teaser);
  const choices = offered?.map(
    ({ id, date: day, title }) =>
      html`<label class="checkbox-line"><input type="checkbox" name="shows" value="${id}" ${chosen.includes(id) && html`checked`}><span>${date(day)} · ${title}</span></label>`,
  );
  // If the shows could not be loaded, the earlier choices are sent again, so that they are not lost.
  const kept = chosen.map((id) => hiddenField('shows', id));
  // When changes are requested, sending the introduction again is the main step, so "Save
  // preparation" gives up its primary look to that button.
  const isAsked = kind === 'changes_requested';
  // `choices` is tested for being there, not for its length: an empty list still draws the
  // fieldset, and only `undefined` brings in the hidden fields. Checkboxes and hidden fields share
  // the name `shows`, so the form sends the ids the same way in both cases. The resubmit button
  // stands outside the form and does not submit it.
  return html`<details class="panel entry-preparation"><summary><h2>Prepare while u wait</h2></summary>
    <p class="muted">Your introduction and show choices stay private here. They are ready for u after acceptance.</p>
    <form class="entry-form" data-entry-form="preparation">
      ${area('bio', 'Introduction for K.X review', bio, html`maxlength="4000" rows="4"`)}
      ${choices ? html`<fieldset class="entry-choices"><legend>Shows to save after acceptance</legend>${choices}</fieldset>` : kept}
      ${errorLine}
      <div class="actions"><button class="pill ${!isAsked && 'primary'}">Save preparation</button><span role="status" data-saved-note></span></div>
    </form>
    ${isAsked && entryButton('resubmit', 'Send updated introduction for review')}</details>`;
};

/* ---- The public shows ---- */

const showLink = ({ id, title }: EntryShow): Markup => html`<a href="${path`#/event/${id}`}">${title}</a>`;

/**
 * Venue and age are filtered before they are joined, so that a missing one leaves no stray dot.
 * Without a lineup, its paragraph is left out.
 */
const upcomingShow = ({ lineup = [], ...show }: EntryShow): Markup => html`<li>
  <time class="muted" datetime="${show.date}">${date(show.date)}</time>
  <h3>${showLink(show)}</h3>
  ${lineup.length > 0 && html`<p>${lineup.join(' / ')}</p>`}
  <p class="muted">${[show.venue, show.age].filter(Boolean).join(' · ')}</p>
  ${publicShowStatusMarkup(show)}</li>`;

const unreadShows = html`<p class="muted">The shows could not be loaded.</p>
  <div class="actions"><button type="button" class="pill" data-action="page-retry">Try again</button></div>`;

/**
 * Keeps the order in which the shows arrive and does not sort them.
 */
const upcomingShows = (shows: Gate['shows']): Markup => {
  // Filtering comes before cutting, so disrupted shows take up no places: of 15 shows with 3
  // disrupted, 12 are listed.
  const listed = shows?.filter(({ disrupted }) => !disrupted).slice(0, 12) ?? [];
  // An empty list is a proper answer, but `undefined` means that loading failed, and only then is
  // there a button to try again.
  const none = shows ? html`<p class="muted">No upcoming shows are listed.</p>` : unreadShows;
  return html`<section class="panel entry-shows"><h2>Upcoming public shows</h2>
    ${listed.length ? html`<ul>${listed.map(upcomingShow)}</ul>` : none}
    <p><a href="/">Browse the public website</a></p></section>`;
};

/**
 * Shows that could not be loaded count as an empty list here, because `upcomingShows` already
 * reports the failure.
 */
const postponedShows = (shows: Gate['shows'] = []): Markup => {
  // This looks at `admissionState`, not at `disrupted` as the list above does.
  const postponed = shows.filter(({ admissionState }) => admissionState === 'postponed').slice(0, 12);
  return postponed.length
    ? html`<section class="panel entry-postponed"><h2>Postponed shows</h2><ul>${postponed.map(
        (show) =>
          html`<li><span class="muted">Original date: ${date(show.date)}</span> ${showLink(show)} <span>New date unconfirmed</span></li>`,
      )}</ul></section>`
    : nothing;
};

/**
 * Puts the gate together from the parts above. A visitor gets the headline, the buttons, the help
 * link and the public shows; the parts guarded by `user` need an account.
 */
export const gatePage = (gate: Gate): Markup => {
  const { session, shows } = gate;
  const { user, entry } = session;
  const kind = entryKind(session);
  const [heading, text] = headline(gate);
  // Advice about the e-mail would not help after a refusal or restriction, so both are left out
  // even if the address is unconfirmed.
  const confirming = user && !user.verified && kind !== 'denied' && kind !== 'restricted';
  const action = primaryAction(gate);
  return html`<div class="entry-gate">
    <section class="entry-poster">
      <div class="entry-side"><h1>${heading}</h1><p class="entry-lead">${text}</p></div>
      <div class="entry-side">
        ${decisionPanel(gate.decision)}
        ${user && privateLinks(user, kind)}
        ${user && entry?.memberMessage && html`<p class="entry-message">${entry.memberMessage}</p>`}
        ${!isEmpty(action) && html`<div class="actions">${action}</div>`}
        ${confirming && emailHelp(user, entry)}
      </div>
      <div class="entry-links"><a href="#/account-help">Help</a>${
        user && html`<button type="button" class="text-button" data-action="logout">Sign out</button>`
      }</div>
    </section>
    ${user && preparing.includes(kind) && preparation(kind, shows, entry)}
    ${upcomingShows(shows)}${postponedShows(shows)}</div>`;
};

/* ---- Resetting a password ---- */

export interface Recovery {
  /**
   * Shown above the form on both password pages. Without it, the paragraph is left out.
   */
  message?: string | undefined;
  /** Whether the page was opened by a reset link. */
  reset: boolean;
}

/** The style sheet adds the arrow to the link. */
const backToAccount = html`<a class="kx-back" href="#/me">Back to account</a>`;

/**
 * The keys are the paths of the routes in the entry room. The ids `auth-form` and `reset-form` are
 * what its deferred forms look for, so they have to change together.
 */
const recoveryPages: Record<string, (recovery: Recovery) => Markup> = {
  'account-help': () => html`<h1>Account help</h1>
    <p>Check the email address u used and look in spam or junk for the K.X message. A new confirmation link replaces the previous one.</p>
    <p>Email confirmation sends your account to K.X administrators for review. Use the status button to check their decision.</p>
    <div class="entry-links"><a class="pill primary" href="#/me">View my account status</a><a href="#/forgot-password">Reset my password</a><a href="/">Contact links on the K.X website</a></div>`,

  'forgot-password': ({ message }) => html`${backToAccount}<h1>Reset your password</h1>
    ${message && html`<p class="entry-message" role="status">${message}</p>`}
    <form class="entry-form" id="auth-form" data-mode="forgot">
      ${input('email', 'Email', '', 'email', html`required maxlength="254" autocomplete="email"`)}
      ${errorLine}
      <div class="actions"><button class="pill primary">Send reset link</button></div></form>`,

  'reset-password': ({ message, reset }) => html`${backToAccount}<h1>Choose a new password</h1>
    ${message && html`<p class="entry-message" role="status">${message}</p>`}
    ${
      reset
        ? html`<form class="entry-form" id="reset-form">
            ${ruledPasswordField('password', 'New password', required)}
            ${repeatedPasswordField('password', required)}
            ${errorLine}
            <div class="actions"><button class="pill primary">Save new password</button><a href="#/forgot-password">Request a new reset link</a></div></form>`
        : html`<p>This reset link is unavailable. Request a new one to continue.</p>
            <p>If you reloaded this page, the link in the email may still open it.</p>
            <div class="actions"><a class="pill primary" href="#/forgot-password">Request reset link</a></div>`
    }`,
};

export const recoveryPage = (kind: string, recovery: Recovery): Markup => {
  // An unknown kind gets the page for requesting a reset link.
  const page = recoveryPages[kind] ?? recoveryPages['forgot-password'];
  const look = kind === 'account-help' ? 'entry-poster' : 'panel entry-recovery';
  return html`<div class="entry-gate"><section class="${look}">${page?.(recovery)}</section></div>`;
};

/* ---- A new member's first choices ---- */

export const onboardingForm = (entry?: EntryStatus): Markup => {
  // Only a finished onboarding hides the form. Without an entry it is still shown.
  if (entry?.onboarding?.done) return nothing;
  const prepared = entry?.preparation?.shows.length ?? 0;
  // Skipping is an entry action and not a submit, so it does not send the form. An empty
  // `homeScene` stands for no choice.
  return html`<form class="entry-form" data-entry-form="onboarding"><h2>Scene & interests</h2>
    ${selectField('homeScene', 'Home scene', [
      ['', 'Skip for now'],
      ['scene-morvane', 'Morvane Valley'],
    ])}
    ${input('interests', 'Interests (optional, comma separated)', '', 'text', html`placeholder="Punk, shoegaze"`)}
    ${prepared > 0 && html`<label class="checkbox-line"><input type="checkbox" name="savePrepared">Save the ${prepared} shows I prepared</label>`}
    ${errorLine}
    <div class="actions"><button class="pill primary">Save choices</button>${entryButton('skip', 'Skip', html`class="pill"`)}</div></form>`;
};
