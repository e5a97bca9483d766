/** The page behind the scenes: it signs in as anybody, holds the mail and makes trouble. */
import { html, type Markup } from '../site/kit/markup.ts';
import { sceneZone } from '../site/kit/scene-clock.ts';
import { faultKinds } from './faults.ts';
import { outbox } from './mail.ts';
import { mediaUrl } from './media.ts';
import type { Account } from './people.ts';
import { samplePassword } from './sample-people.ts';
import type { Town } from './town.ts';

/**
 * Keyed by the type of entry, so a new state does not compile until it has a label here. Both
 * email states read the same, since either way the address is still unconfirmed.
 */
const states: Record<Account['entry'], string> = {
  email_needed: 'Email to confirm',
  email_sent: 'Email to confirm',
  waiting_review: 'Waits for review',
  changes_requested: 'Asked for changes',
  denied: 'Declined',
  restricted: 'Restricted',
  accepted: 'Let in',
};

/**
 * The zone is fixed to that of the scene, so the page shows the same hour whatever zone the server
 * runs in.
 */
const dayAndTime = (instant: number): string =>
  new Date(instant).toLocaleString('en-US', { timeZone: sceneZone, dateStyle: 'medium', timeStyle: 'short' });

/**
 * An empty display name falls back to the username too, as does a missing profile.
 */
const nameOf = (town: Town, { id, username }: Account): string => town.profiles.get(id)?.display_name || username;

/**
 * Each person is a form of their own whose button carries the username, so one click is the whole
 * sign-in. The current one is recognised by object identity: the caller must pass the account held
 * by the town, not a copy. Without an about text the state of entry is shown in its place.
 */
const person = (town: Town, account: Account, current: Account | undefined): Markup => {
  const photo = mediaUrl(town, town.profiles.get(account.id)?.photo);
  return html`
  <form method="post" action="/preview/sign-in">
    <input type="hidden" name="to" value="/community/">
    <button name="username" value="${account.username}"${account === current && html` aria-current="true"`}>
      ${photo && html`<img src="${photo}" alt="" loading="lazy">`}
      <strong>${nameOf(town, account)}</strong>
      <span>@${account.username}</span>
      <span>${account.about ?? states[account.entry]}${account.disabled && ' · disabled'}</span>
    </button>
  </form>`;
};

/**
 * Without accounts there is no heading either, so an empty group leaves no trace on the page.
 */
const group = (town: Town, title: string, accounts: Account[], current: Account | undefined): Markup =>
  accounts.length
    ? html`<div class="people-group"><h3>${title}</h3><div class="people">${accounts.map((account) => person(town, account, current))}</div></div>`
    : html``;

const people = (town: Town, current: Account | undefined): Markup => {
  // The crowd that only fills the lists has nothing told about it.
  const known = [...town.accounts.values()].filter(({ about }) => about !== '');
  // Only an about text that is empty hides an account. One that has none at all, being undefined,
  // stays known and is sorted into a group like the others.
  const inside = known.filter(({ entry }) => entry === 'accepted');
  const staff = inside.filter(({ permissions }) => permissions.length);
  // Taken as the rest after the staff, so nobody appears in two groups. Permissions alone do not
  // make staff of someone who was not let in; they are listed as on their way.
  const members = inside.filter((account) => !staff.includes(account));
  const arriving = known.filter((account) => !inside.includes(account));
  return html`${group(town, 'Members', members, current)}${group(town, 'Staff', staff, current)}${group(town, 'On their way in', arriving, current)}`;
};

/**
 * The three buttons share one form, and the browser sends the value of the one that was pressed
 * together with the note. Only an account that waits for review gets the warning tone.
 */
const decision = (town: Town, account: Account): Markup => html`
  <li>
    <div>
      <strong>${nameOf(town, account)}</strong> <span class="muted">@${account.username}</span>
      <span class="stamp" data-tone="${account.entry === 'waiting_review' ? 'warn' : 'info'}">${states[account.entry]}</span>
      ${account.preparation.bio ? html`<p class="muted">${account.preparation.bio}</p>` : ''}
    </div>
    <form method="post" action="/preview/decide">
      <input type="hidden" name="username" value="${account.username}">
      <input name="message" aria-label="Note to @${account.username}" placeholder="Note to them" maxlength="1000">
      <button class="pill primary" name="decision" value="accepted">Accept</button>
      <button class="pill" name="decision" value="changes_requested">Ask for changes</button>
      <button class="pill" name="decision" value="denied">Decline</button>
    </form>
  </li>`;

const review = (town: Town): Markup => {
  // Declined and restricted accounts and those asked for changes stay on this list, so a decision
  // can be made again. States that begin with email are left out because their address is not
  // confirmed; a new state with that prefix would be left out too.
  const open = [...town.accounts.values()].filter(({ entry }) => entry !== 'accepted' && !entry.startsWith('email'));
  return html`
    <section>
      <h2>Let people in</h2>
      ${open.length ? html`<ul class="rows">${open.map((account) => decision(town, account))}</ul>` : html`<p class="muted">Nobody waits. Sign up on the site and confirm the email.</p>`}
    </section>`;
};

const featureRequests = (town: Town): Markup => {
  // The requests are keyed by show, and the key is all that leads to the title. If the town no
  // longer holds the show, its id is printed instead. Requests that have been decided drop out of
  // the list.
  const waiting = [...town.featureRequests].filter(([, { state }]) => state === 'submitted');
  return html`
    <section>
      <h2>Put shows on the front page</h2>
      ${
        waiting.length
          ? html`<ul class="rows">${waiting.map(([show, { note }]) => featureRequest(town.shows.get(show)?.title ?? show, show, note))}</ul>`
          : html`<p class="muted">Nobody asks. A promoter does it in the guide of a show: Scene & Identity, Show work, Phases.</p>`
      }
    </section>`;
};

/**
 * Declared below the function that uses it, which works because that function runs only when a
 * page is rendered, after the whole module has loaded.
 */
const featureRequest = (title: string, show: string, note: string): Markup => html`
  <li>
    <div><strong>${title}</strong><p class="muted">${note}</p></div>
    <form method="post" action="/preview/decide-feature">
      <input type="hidden" name="show" value="${show}">
      <input name="message" aria-label="Answer about ${title}" placeholder="Answer to them" maxlength="1000">
      <button class="pill primary" name="decision" value="approved">Approve and publish</button>
      <button class="pill" name="decision" value="declined">Decline</button>
    </form>
  </li>`;

/**
 * A letter with a link keeps it after use, and only the label changes, so that a used link can
 * still be tried. A letter without a link shows its token as text, but only while that is open.
 */
const letters = (town: Town): Markup => {
  const mail = outbox(town);
  return html`
    <section>
      <h2>Outbox</h2>
      ${mail.length ? '' : html`<p class="muted">No mail yet.</p>`}
      <ul class="rows">
        ${mail.map(
          ({ subject, to, at, text, href, open, token }) => html`
        <li>
          <div>
            <strong>${subject}</strong> <span class="muted">to ${to}, ${dayAndTime(at)}</span>
            <p class="muted">${text}</p>
          </div>
          ${href && html`<a class="pill" href="${href}">${open ? 'Open the link' : 'Open the used link'}</a>`}
          ${!href && open && html`<code>${token}</code>`}
        </li>`,
        )}
      </ul>
    </section>`;
};

/**
 * Both forms post to the same address and differ in the kind: the first names a fault from the
 * list, the second sends an empty one to call everything off. That second form appears only while
 * faults are armed. An empty path is listed as any call. The limits on the number are those of the
 * browser's field.
 */
const trouble = (town: Town): Markup => html`
  <section class="panel">
    <h2>Make trouble</h2>
    <form method="post" action="/preview/trouble">
      <label>The next call<select name="kind">${Object.entries(faultKinds).map(([kind, name]) => html`<option value="${kind}">${name}</option>`)}</select></label>
      <label>How many calls<input name="times" type="number" min="1" max="1000" value="1"></label>
      <label>Only this path / optional<input name="path" placeholder="PUT /profile"></label>
      <button class="pill primary">Arm</button>
    </form>
    ${
      town.faults.length
        ? html`
      <ul class="rows">${town.faults.map(({ kind, left, path }) => html`<li><div>${path || 'Any call'} ${faultKinds[kind]}, ${left} more</div></li>`)}</ul>
      <form method="post" action="/preview/trouble"><button class="pill" name="kind" value="">Call it off</button></form>`
        : ''
    }
  </section>`;

/**
 * The button that goes back to now shares its name with the field. The browser then sends at
 * twice, first the field's value and last the empty one, while Set has no name and adds nothing.
 * The field's value carries no zone, so whoever reads it must take it as Morvane time.
 */
const clock = (town: Town): Markup => html`
  <section class="panel">
    <h2>Clock</h2>
    <p>${dayAndTime(town.clock.now())} in Morvane</p>
    <form method="post" action="/preview/clock">
      <label>Set it to, Morvane time<input name="at" type="datetime-local"></label>
      <div class="actions"><button class="pill primary">Set</button><button class="pill" name="at" value="">Back to now</button></div>
    </form>
  </section>`;

/**
 * The form has no fields, since the request itself is the command. The page shows the version held
 * at the time of rendering.
 */
const rule = ({ measurementRule }: Town): Markup => html`
  <section class="panel">
    <h2>Measurement rule</h2>
    <p>Version ${measurementRule.version}. Crew members acknowledge every new one before they enter Crew HQ.</p>
    <form method="post" action="/preview/measurement-rule"><button class="pill">Change the rule</button></form>
  </section>`;

/**
 * A constant and not a function like its neighbours, because it reads nothing from the town and is
 * the same on every page.
 */
const again = html`
  <section class="panel">
    <h2>Start again</h2>
    <p>Everything that was changed since the start is forgotten, and everybody is signed out.</p>
    <form method="post" action="/preview/restart"><button class="pill">Start the town again</button></form>
  </section>`;

/**
 * Builds the whole document anew from the town's present state at each call, and keeps nothing
 * between calls. Every action on it is a plain form post, so the page needs no script, and a
 * change shows once the page is loaded again. The current account matters only to the list of
 * people, where it marks who is signed in; it may be undefined, and then nobody is marked.
 */
export const previewPage = (town: Town, current: Account | undefined): Markup => html`<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>Behind the scenes | Morvane Nightfold</title>
  <link rel="stylesheet" href="/preview/look.css">
</head>
<body>
  <header class="topbar">
    <a class="wordmark" href="/">Morvane<i>.</i>Nightfold</a>
    <span class="top-label">Behind the scenes, on this machine only. Everybody here is made up.</span>
  </header>
  <main>
    <section>
      <h1>Who are you tonight?</h1>
      <p class="muted">One click signs in. On the site’s own form everybody uses the password “${samplePassword}”.</p>
      ${people(town, current)}
    </section>
    ${review(town)}
    ${featureRequests(town)}
    ${letters(town)}
    <div class="desks">${trouble(town)}${clock(town)}${rule(town)}${again}</div>
  </main>
</body>
</html>`;
