/** The pages of one follow-up and of one private coaching note. */

import { decisionField, preselected } from '../../kit/forms/decisions.ts';
import { hiddenField, selectField } from '../../kit/forms/form-controls.ts';
import { html } from '../../kit/markup.ts';
import { asTyped, badge, cluster, fold, hint, note, panel, stack } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { CloseoutFollowup, CoachingNote } from '../../records/closeout-records.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { type CloseoutPage, type Context, form, link, previewOf, reviewReason, textField } from './closeout-parts.ts';

const narrow = { className: 'closeout-item' };

/**
 * The first part of each pair is not only the value of the option: the page sends it as the action
 * of the request, so renaming one changes what is asked of the server.
 */
const outcomes = [
  ['done', 'Complete this follow-up'],
  ['open', 'Reopen / still working'],
] as const;

/**
 * Shows the reminder with its linked work, and below it the form that records an outcome.
 * Completing and reopening share that form; only the chosen outcome differs.
 */
export const followupPage = (view: CloseoutFollowup, { route, frame }: Context): CloseoutPage => {
  const { title, event, status, due, href, revision } = view;
  // The outcome starts on the opposite of the present state: a follow-up that is done offers
  // "open", and one with any other status offers "done". The likely next step is thus chosen
  // already.
  const fields = [
    hiddenField('revision', revision),
    selectField('intent', 'Outcome', outcomes, status === 'done' ? 'open' : 'done', { attributes: preselected }),
    textField('note', 'Actual outcome / next action', view.note, { rows: 3 }),
    reviewReason,
  ];
  const body = [
    panel('', [
      cluster(badge(status)),
      asTyped(view.note),
      html`<p><strong>Due ${recordedLabel(due)}</strong></p>`,
      href && cluster(link(href, 'Open actual linked work')),
      hint('Completing this reminder does not itself resolve its linked money, delivery or incident record.'),
    ]),
    panel('', form('followup_done', fields, 'Save actual outcome')),
  ];
  // The chosen intent becomes the action, so picking "Complete this follow-up" sends "done" to the
  // address of this page.
  return {
    markup: frame({ title, ...aboutShow(event) }, stack(body, narrow)),
    forms: { followup_done: ({ intent = '' }) => ({ path: route, action: intent }) },
  };
};

/**
 * The keys are the values the decision form sends. The text of amend is also quoted in the error
 * message of the resolve handler, so the two stay alike when it is reworded.
 */
const decisions = {
  uphold: 'Keep current note',
  amend: 'Replace with corrected note',
  withdraw: 'Withdraw note',
};

/**
 * One page for the person concerned, the author and the deciding admin. Each form depends on its
 * own condition, so several can show at once. They all carry the revision of the note, and save,
 * appeal and resolve go to the same address with different actions.
 */
export const coachingPage = (view: CoachingNote, { route, frame }: Context): CloseoutPage => {
  const { appeal, history } = view;
  const revision = hiddenField('revision', view.revision);
  // Only a pending appeal blocks a new one. Without an appeal the state is undefined, which also
  // differs from "pending", so the form is offered; after a decision it is offered again.
  const mayAppeal = view.own && appeal?.state !== 'pending';
  const edited = textField('body', 'Current private note', view.body, { required: true, rows: 4 });
  // This field is named "body" like the one for editing, but the two stand in separate forms, so
  // only one of them is sent. It starts empty because a replacement makes sense for one of the
  // three decisions only.
  const decided = [
    decisionField('decision', 'Exact decision', decisions),
    textField('body', 'Replacement / only if amending', '', { rows: 3 }),
  ];
  const body = [
    note('info', view.notice),
    panel('Current private note', [asTyped(view.body), hint(`Author: ${view.authorName}`)]),
    view.canEdit &&
      panel('Edit private note', form('coaching_save', [revision, edited, reviewReason], 'Save private revision')),
    mayAppeal && panel('Request a factual review', form('appeal', [revision, reviewReason], 'Send private appeal')),
    appeal &&
      panel('Appeal status', [
        cluster(badge(appeal.state)),
        asTyped(appeal.reason),
        html`<div class="muted">${asTyped(appeal.result || 'Waiting for an independent admin review.')}</div>`,
      ]),
    view.canReview &&
      panel(
        'Independent admin decision',
        form('resolve', [revision, decided, reviewReason], 'Preview independent decision'),
      ),
    fold(
      'Private revision history',
      history.map(({ at, reason, body }) =>
        stack([hint(`${recordedLabel(at)} / ${reason}`), asTyped(body)], { gap: 'tight' }),
      ),
      { boxed: true },
    ),
  ];
  return {
    markup: frame({ title: 'Private post-show coaching' }, stack(body, narrow)),
    forms: {
      coaching_save: () => ({ path: route, action: 'save' }),
      appeal: () => ({ path: route, action: 'appeal' }),
      // Stops a contradiction before anything is sent. With "uphold" chosen and a replacement
      // typed, the text would have no meaning, so the reader must either choose to amend or clear
      // it. The intent accompanies the action because this decision is previewed first; saving and
      // appealing have none.
      resolve({ decision, body }) {
        if (body && decision !== 'amend') throw new Error(`Choose “${decisions.amend}”, or clear the replacement.`);
        return { path: route, action: 'resolve', intent: 'resolve' };
      },
    },
    preview: previewOf(),
  };
};
