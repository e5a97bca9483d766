/** The preview page: signs in as anybody, shows the outbox and causes errors on demand, with plain forms only. */

import { path } from '../../site/kit/answers.ts';
import { options } from '../../site/kit/forms/choices.ts';
import { html, type Markup } from '../../site/kit/markup.ts';
import { instantLabel } from '../../site/kit/time/labels.ts';
import { type Account, cardOf } from '../account/people.ts';
import { conditions, providerNames } from '../cities/integrations/sources.ts';
import { draftedPages, meddling } from '../pages/draft-meddling.ts';
import { writablePlaces, writableShows } from '../production/second-editor.ts';
import { samplePassword } from '../sample/sample-people.ts';
import { faultKinds } from '../server/faults.ts';
import { outbox } from '../server/mail.ts';
import type { Town } from '../server/town.ts';

/**
 * The empty section matches none on the page, so no message shows before the first action. Each
 * action replaces the whole record, so at most one section has a message.
 */
export const stores = () => ({
  /** The last action on the preview page, reported in the section it was taken in. */
  deed: { section: '', words: '' },
});

/**
 * Shown for people who have no `about` of their own. The type asks for a label for each entry
 * state, so a new state does not compile until it has one.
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

/** A section has the name of the path that its forms are sent to. */
const section = (town: Town, name: string, title: string, about: string, content: Markup): Markup => html`
  <section id="${name}">
    <h2>${title}</h2>
    <p class="muted">${about}</p>
    ${town.deed.section === name && html`<p class="deed">${town.deed.words}</p>`}
    ${content}
  </section>`;

/**
 * Has no `type`, so it submits the form around it. A browser sends the name and value of the
 * pressed button only, which lets several buttons in one form stand for different choices. Without
 * a name both attributes are left out and the press adds no field.
 */
const button = (words: string, name = '', value = '', look = 'pill'): Markup =>
  html`<button class="${look}"${name && html` name="${name}" value="${value}"`}>${words}</button>`;

/* ---- People ---- */

const person = (town: Town, account: Account, current: Account | undefined): Markup => {
  // `photoUrl` only decides whether there is a picture. The image itself comes from the preview's
  // own route, since the site shows it to members alone. Without one, the first letter of the name
  // stands in. The current person is found by comparing the account objects themselves, so
  // `current` has to be the town's own record.
  const { username, display_name, photoUrl } = cardOf(town, account);
  return html`
      <button name="username" value="${username}"${account === current && html` aria-current="true"`}>
        ${photoUrl ? html`<img src="${path`/preview/face/${username}`}" alt="" loading="lazy">` : html`<i aria-hidden="true">${display_name[0]}</i>`}
        <span><strong>${display_name}</strong> <small>@${username}</small></span>
        <span>${account.about ?? states[account.entry]}${account.disabled && ' · disabled'}</span>
      </button>`;
};

const people = (town: Town, current: Account | undefined): Markup => {
  // People with an empty `about` only fill the lists, so they are left out.
  const known = [...town.accounts.values()].filter(({ about }) => about !== '');
  const inside = known.filter(({ entry }) => entry === 'accepted');
  // Each known person lands in exactly one group. Admission is asked first: somebody with
  // permissions who is not accepted yet is listed under "On their way in", not under "Staff".
  // Disabled people stay in their group, as choosing them here enables them.
  const groups: [string, Account[]][] = [
    ['Members', inside.filter(({ permissions }) => !permissions.length)],
    ['Staff', inside.filter(({ permissions }) => permissions.length)],
    ['On their way in', known.filter((account) => !inside.includes(account))],
  ];
  // There are two forms because the hidden `to` differs: a visitor lands on the front page, a
  // member on the community page. In the second form each person is a submit button of their own,
  // so one click sends their username.
  return html`
  <section id="sign-in">
    <h1>Who are you tonight?</h1>
    <p class="muted">One click signs you in and opens the site. Its own form takes the password “${samplePassword}” for everybody here.</p>
    <form method="post" action="/preview/sign-in">
      <input type="hidden" name="to" value="/">
      ${button('Look around as a visitor', 'username', '')}
    </form>
    <form method="post" action="/preview/sign-in">
      <input type="hidden" name="to" value="/community/">
      ${groups.map(
        ([title, accounts]) => html`
      <h3>${title}</h3>
      <div class="people">${accounts.map((account) => person(town, account, current))}</div>`,
      )}
    </form>
  </section>`;
};

/* ---- Mail ---- */

type Letter = ReturnType<typeof outbox>[number];

/**
 * A letter with a link always shows it, and its words tell whether it has been used. A letter
 * without a link shows its token to copy, but only while that is still open. Once it is used, only
 * the text remains.
 */
const letter = ({ subject, to, at, text, href, open, token }: Letter): Markup => html`
    <li>
      <div>
        <strong>${subject}</strong> <span class="muted">to ${to}, ${instantLabel(at)}</span>
        <p class="muted">${text}</p>
      </div>
      ${href && html`<a class="pill" href="${href}">${open ? 'Open the link' : 'Open the used link'}</a>`}
      ${!href && open && html`<code>${token}</code>`}
    </li>`;

const letters = (town: Town): Markup => {
  // Relies on the outbox being sorted with the newest first. Of six letters, four are listed and
  // two fold away under "2 older"; with four or fewer there is no fold.
  const mail = outbox(town);
  const older = mail.slice(4);
  return section(
    town,
    'mail',
    'Outbox',
    'No email leaves this machine. It waits here, the newest first, with links that work once.',
    html`<ul class="rows">${mail.slice(0, 4).map(letter)}</ul>
    ${older.length > 0 && html`<details><summary>${older.length} older</summary><ul class="rows">${older.map(letter)}</ul></details>`}`,
  );
};

/* ---- Switches ---- */

const trouble = (town: Town): Markup =>
  section(
    town,
    'trouble',
    'Make trouble',
    'The site’s next calls to the community go wrong, so that you see how its pages take it.',
    html`${town.faults.map(({ kind, left, path }) => html`<p><b>${path || 'Any call'}</b> ${faultKinds[kind]}, ${left === 1 ? 'once' : `${left} times`}.</p>`)}
    <form method="post" action="/preview/trouble">
      <label>The next call<select name="kind">${Object.entries(faultKinds).map(([kind, name]) => html`<option value="${kind}">${name}</option>`)}</select></label>
      <div class="pair">
        <label>How many<input name="times" type="number" min="1" max="1000" value="1"></label>
        <label>Only this path<input name="path" placeholder="PUT /profile"></label>
      </div>
      <div class="actions">
        ${button('Make it happen', '', '', 'pill primary')}
        ${town.faults.length > 0 && button('Call it off', 'kind', '')}
      </div>
    </form>`,
  );

/**
 * Each entry of `meddling` becomes a button whose value is its key, and the route checks against
 * the same record. A new entry therefore gets its button and its route together. The page and the
 * new name are sent with each button, whichever move it stands for.
 */
const coEditing = (town: Town): Markup =>
  section(
    town,
    'co-edit',
    'Edit along',
    'Open the editor of a band or venue page in another window, and be the other person.',
    html`<form method="post" action="/preview/co-edit">
      <label>Page<select name="page">${draftedPages(town).map(([page, name]) => html`<option value="${page}">${name}</option>`)}</select></label>
      <label>Its new name<input name="text" value="The Other Name" maxlength="120"></label>
      <div class="actions">${Object.entries(meddling).map(([move, { label }]) => button(label, 'move', move))}</div>
    </form>`,
  );

/**
 * The route hands all fields of this form to `writeAlong` as they come, so the names `show`,
 * `place` and `words` have to match what is read there. The length limit and `required` hold in
 * the browser only; a plain POST does not meet them.
 */
const coWriting = (town: Town): Markup =>
  section(
    town,
    'co-write',
    'Write along',
    'Open a show’s guide, run of show or Show Sheet in another window. Stay in the same field there to meet a conflict.',
    html`<form method="post" action="/preview/co-write">
      <label>Show<select name="show">${writableShows(town).map(({ id, title }) => html`<option value="${id}">${title}</option>`)}</select></label>
      <label>Where<select name="place">${Object.entries(writablePlaces).map(([place, { label }]) => html`<option value="${place}">${label}</option>`)}</select></label>
      <label>Their words<input name="words" value="Bring the long ladder" maxlength="200" required></label>
      <div class="actions">${button('A colleague types')}</div>
    </form>`,
  );

/**
 * The form sends no field, because the route simply flips `confirms`. The label is chosen from the
 * present state and says what the next press will do.
 */
const videoCheck = (town: Town): Markup =>
  section(
    town,
    'video-check',
    'YouTube check',
    'Publishing a K.X TV video asks whether it is available. Here the preview answers.',
    html`<form method="post" action="/preview/video-check">
      <div class="actions">${button(town.videoHost.confirms ? 'Stop confirming videos' : 'Confirm videos again')}</div>
    </form>`,
  );

/**
 * Both lists come from the records that the route also uses for its answer. Each state is offered
 * with each source, but the route takes `importsOff` for the ticket source alone. Other sources
 * get a refusal, which then appears in this section.
 */
const outsideSources = (town: Town): Markup =>
  section(
    town,
    'outside-sources',
    'Outside sources',
    'The imports of Integration Health read sample data from this machine. Choose the state of a source.',
    html`<form method="post" action="/preview/outside-sources">
      <label>Source<select name="source">${options(Object.entries(providerNames))}</select></label>
      <label>From now on<select name="condition">${options(Object.entries(conditions))}</select></label>
      <div class="actions">${button('Set the source')}</div>
    </form>`,
  );

/**
 * The receipt comes back as the message of this section, ready to be copied into the rollout. It
 * stays there until the next action on the page replaces it.
 */
const stagingRestore = (town: Town): Markup =>
  section(
    town,
    'staging-restore',
    'Staging restore',
    'The workflow rollout asks for the signed receipt of a restored backup. Here the preview writes one.',
    html`<form method="post" action="/preview/staging-restore">
      <div class="actions">${button('Restore a backup')}</div>
    </form>`,
  );

/**
 * The field and "Back to now" are both called `at`. A browser sends them in the order of the page,
 * and Hono's `parseBody` keeps the last value of a repeated name, so the button has to stay after
 * the field for its empty value to win. The same holds for `kind` in the form that makes trouble.
 * A `datetime-local` field sends no offset, so the route reads it as local time.
 */
const clock = (town: Town): Markup =>
  section(
    town,
    'clock',
    'Clock',
    'Badges, “tonight” and links that run out all follow it.',
    html`<p><b>${instantLabel(town.clock.now())}</b> in Morvane</p>
    <form method="post" action="/preview/clock">
      <label>Set it to<input name="at" type="datetime-local"></label>
      <div class="actions">${button('Set', '', '', 'pill primary')}${button('Back to now', 'at', '')}</div>
    </form>`,
  );

/**
 * The button names the version in force before the press, and the message afterwards names the one
 * that follows it.
 */
const rule = (town: Town): Markup =>
  section(
    town,
    'measurement-rule',
    'Measurement rule',
    'After a change, crew members acknowledge the new version before they enter Crew HQ.',
    html`<form method="post" action="/preview/measurement-rule">${button(`Change version ${town.measurementRule.version}`)}</form>`,
  );

const again = (town: Town): Markup =>
  section(
    town,
    'restart',
    'Start again',
    'Forgets whatever was changed since the start, and signs everybody out.',
    html`<form method="post" action="/preview/restart">${button('Start the town again')}</form>`,
  );

/**
 * Drawn anew from the town on each GET. That is how a change shows: the form posts, the route
 * redirects back here, and the page reads the new state. Only the list of people needs `current`,
 * to mark who is signed in.
 */
export const previewPage = (town: Town, current: Account | undefined): Markup => html`<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>Behind the scenes | Morvane Nightfold</title>
  <link rel="icon" href="/site-mark.svg" type="image/svg+xml">
  <link rel="stylesheet" href="/preview/look.css">
</head>
<body>
  <header class="topbar">
    <a class="wordmark" href="/">Morvane<i>.</i>Nightfold</a>
    <nav><a href="#sign-in">People</a> <a href="#mail">Outbox</a> <a href="#trouble">Switches</a> <a href="/preview/parts">Parts</a> <a href="/community/?desktop=1#/login">Desktop edition</a></nav>
  </header>
  <main>
    <div>${people(town, current)}${letters(town)}</div>
    <aside>${trouble(town)}${coEditing(town)}${coWriting(town)}${videoCheck(town)}${outsideSources(town)}${stagingRestore(town)}${clock(town)}${rule(town)}${again(town)}</aside>
  </main>
</body>
</html>`;
