/** One case on the staff's side. */
import { checked, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  cluster,
  dotted,
  emptyLine,
  fold,
  foldList,
  hint,
  linkButton,
  note,
  panel,
  section,
  submitButton,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { capitalised } from '../../kit/words.ts';
import type { StaffCase } from '../../records/case-records.ts';
import { caseWords, isDecidedElsewhere, isOpenCase } from '../shared/case-vocabulary.ts';
import { requiredText } from '../shared/desk-fields.ts';
import { ownerName } from '../shared/staff-words.ts';
import { caseDecisions } from './case-decisions.ts';
import {
  actionForm,
  badges,
  caseTime,
  correctionFacts,
  evidenceFold,
  plainSubmit,
  thread,
  waitOf,
} from './case-parts.ts';
import { caseLines } from './case-view.ts';

/**
 * Builds the markup of one case for the staff: its facts, the private conversation, the response
 * forms and a list of folds for evidence, decisions, notes and history. `openCasePane` is the
 * entry, and the rest are helpers that turn the same `StaffCase` into markup without changing it.
 * The response area is driven by the `channels` table, whose keys form this type and whose `body`
 * functions draw the panels. Which tab starts selected is the caller's state, passed in as
 * `channel`. The forms carry only a kind and fields; sending them is wired elsewhere.
 */
export type Channel = keyof typeof channels;

/**
 * The caller passes `back` and `credits` ready made. `credits` may be false or undefined when the
 * case has no credit fold, so it stands in the fold list as an optional value. Optional parts use
 * `&&`, which hands the template a falsy value in place of markup.
 */
export const openCasePane = (held: StaffCase, back: string, channel: Channel, credits: Value): Markup => {
  const { id, subject, category, received, owner, needsTriage, outcome, correction } = held;
  // Routing entries flagged as images are left out of the links, so a case that has only image
  // entries ends up with an empty array and gets no navigation block.
  const records = held.routing
    .filter(({ image }) => !image)
    .map(({ href, label }) => linkButton(href, label, { small: true }));
  // Starts on the empty choice and is required, so the browser holds the form back until a staff
  // member picks who may see the file. Neither audience is preselected, which keeps a file from
  // being shared by default.
  const audience = selectField(
    'audience',
    'File audience',
    Object.entries({ '': 'Choose audience', member: 'Member and authorized staff', staff: 'Authorized staff only' }),
    '',
    {
      attributes: html`required`,
    },
  );
  return html`<article class="stack ci-case" data-key="case ${id}">
    <header class="ci-head record-head">
      <div class="ci-back-wide" data-way-out>${pageBackLink(back, 'Back to filtered Inbox')}</div>
      <p class="eyebrow">Case ${id}</p>
      <h2 class="ci-case-title" tabindex="-1">${subject}</h2>
      ${badges(held)}
      ${hint(dotted(capitalised(caseWords(category)), waitOf(held), caseTime(received)))}
      ${hint(`Owner: ${ownerName(owner)}`)}
      ${hint(held.privacy)}
    </header>
    ${caseLines()}
    ${needsTriage && note('warning', 'Review the facts, assign an owner and mark triage only after an actual review.', { title: 'Restricted report needs admin triage' })}
    ${outcome && panel('Recorded outcome', html`<p class="ci-text">${outcome.text}</p>`, { level: 3, className: 'ci-outcome' })}
    ${records.length > 0 && html`<nav class="actions" aria-label="Related records">${records}</nav>`}
    ${correction && fold('Requested vs recorded correction', [correctionFacts(correction), hint('Use the authorized source editor, then record what actually changed here.')], { boxed: true })}
    ${section('Private conversation', thread(held, 'staff'), { level: 3, line: held.privacy })}
    ${replyTools(held, channel)}
    ${foldList([credits, evidenceFold(held, audience), caseDecisions(held), notes(held), history(held)])}
  </article>`;
};

/**
 * Three outcomes depend on the case. An open case gets the reply form with a choice of next state.
 * A case that is not open but is decided elsewhere gets the same form without that choice.
 * Otherwise a note asks for the case to be reopened and no form is drawn.
 */
const inApp = (held: StaffCase): Value => {
  const after = Object.entries({
    waiting_member: 'Waiting on member',
    waiting_staff: 'Waiting on staff',
    assigned: 'Assigned',
  });
  const isOpen = isOpenCase(held);
  // For a case that is not open the second entry is `false`, so no `state` field is submitted with
  // that reply. The body field is built even when the form is not drawn in the end.
  const fields = [
    requiredText('body', 'Member-visible private response', 4000, 3),
    isOpen && selectField('state', 'After replying', after, 'waiting_member'),
  ];
  return [
    hint('Only the member and authorized staff see this thread. This never sends email or creates a public reply.'),
    isOpen || isDecidedElsewhere(held)
      ? actionForm(held, 'reply', fields, submitButton('Preview in-app reply'))
      : note('info', 'Reopen this case before sending a new staff response.'),
  ];
};

const byEmail = (held: StaffCase): Value => {
  const { contact, emailConfigured, emails } = held;
  // Either missing piece blocks sending: no mail connection, or no contact address on the case.
  // The form is still drawn so that the staff can see why, but its submit button is disabled and
  // carries `data-blocked`.
  const isBlocked = !emailConfigured || !contact;
  const submit = button('Preview email recipient and text', {
    submit: true,
    disabled: isBlocked,
    ...(isBlocked && { attributes: html`data-blocked` }),
  });
  // Each receipt shows the address stored with that email, not the present contact, so the two can
  // differ once the member changes the contact.
  const receipts = emails.map(({ at, state, to, providerId }) =>
    hint(dotted(caseTime(at), caseWords(state), to, providerId)),
  );
  return [
    html`<p>Exact recipient: <strong>${contact || 'No optional email supplied'}</strong>. Internal notes and files are excluded.</p>`,
    actionForm(
      held,
      'email',
      requiredText('body', 'Exact email body', 4000, 3),
      submit,
      checked('email', 'Send email to the contact shown above'),
    ),
    hint(
      emailConfigured
        ? 'Provider acceptance does not prove delivery or reading.'
        : 'Email is not connected; u can reply in app.',
    ),
    html`<div><h4>Email receipts</h4>${receipts.length ? receipts : emptyLine('No email sent from this case.')}</div>`,
  ];
};

/**
 * The kind `note` has its own form, apart from the reply and email forms, so text typed here is
 * not a field of either of them.
 */
const asNote = (held: StaffCase): Value => [
  html`<p><strong>Authorized staff only.</strong> This note cannot be emailed or shown to the member.</p>`,
  actionForm(
    held,
    'note',
    requiredText('body', 'Private internal note', 6000, 3),
    plainSubmit('Preview internal note'),
  ),
];

/**
 * The key is used in several places at once: as the `Channel` value, in the ids of tab and panel,
 * and in `data-id`, which the inbox reads back when a tab is pressed. The order of entries is the
 * order of the tabs. Being a `const`, the table must be set before `replyTools` runs, which holds
 * because that happens only when a pane is drawn.
 */
const channels = {
  reply: { label: 'Reply in app', body: inApp },
  email: { label: 'Send email', body: byEmail },
  note: { label: 'Internal note', body: asNote },
};

/**
 * Only the chosen tab has `tabindex` 0, so the Tab key enters the row at that one and the arrow
 * keys move within it. With `email` chosen, the three tabs get -1, 0 and -1.
 */
const replyTools = (held: StaffCase, chosen: Channel): Markup => {
  const all = Object.entries(channels);
  const tabs = all.map(
    ([key, { label }]) =>
      html`<button type="button" role="tab" id="ci-tab-${key}" aria-controls="ci-channel-${key}" aria-selected="${String(key === chosen)}" tabindex="${key === chosen ? 0 : -1}" data-ci="channel" data-id="${key}">${label}</button>`,
  );
  // The panels are drawn together and those not chosen are hidden. Switching tabs then only
  // toggles `hidden`, with no new drawing, and text typed in one form survives a look at another.
  // The id must match the `aria-controls` of the tab, since the inbox finds the panel through it.
  const panels = all.map(
    ([key, { body }]) =>
      html`<div class="stack" role="tabpanel" id="ci-channel-${key}" aria-labelledby="ci-tab-${key}" ${key !== chosen && html`hidden`}>${body(held)}</div>`,
  );
  return panel(
    'Choose the response channel',
    [html`<div class="ci-channels" role="tablist" aria-label="Case response channel">${tabs}</div>`, panels],
    { level: 3 },
  );
};

const notes = (held: StaffCase): Markup =>
  fold(
    `Private notes · ${held.notes.length}`,
    held.notes.length
      ? held.notes.map(({ at, body }) => html`<div>${hint(caseTime(at))}<p class="ci-text">${body}</p></div>`)
      : emptyLine('No notes yet.'),
  );

/**
 * The `history` property is renamed to `entries` because the function already has that name.
 */
const history = ({ related, history: entries, reviewers }: StaffCase): Markup => {
  const links = related.map(({ href, id, relation }) =>
    linkButton(href, `${caseWords(relation)} · ${id}`, { small: true }),
  );
  // The actor is an id that is looked up among the reviewers. An id that is not found is shown as
  // it is, and an empty one becomes "Actor not recorded".
  const rows = entries.map(
    ({ action, at, actor, reason, outcome }) => html`<li>
      <p><strong>${capitalised(caseWords(action))}</strong> · ${caseTime(at)}</p>
      ${hint(reviewers.find(({ id }) => id === actor)?.name ?? (actor || 'Actor not recorded'))}
      ${reason && html`<p class="ci-text">Private reason: ${reason}</p>`}
      ${outcome && html`<p class="ci-text">Member outcome: ${outcome}</p>`}
    </li>`,
  );
  return fold('Related cases & action history', [
    links.length > 0 && cluster(links),
    rows.length ? html`<ol class="ci-history">${rows}</ol>` : emptyLine('No action has been recorded.'),
  ]);
};
