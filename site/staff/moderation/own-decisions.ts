/** Decisions about a member's own account and content, with the form to appeal. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  asTyped,
  deskHead,
  emptyLine,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  stamp,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { DecisionList } from '../../records/account-records.ts';
import type { OwnDecision } from '../../records/moderation-records.ts';
import { appealLines, deskForm, retained, reviewing, shown, when } from './moderation-words.ts';

export type OwnDecisions = ReturnType<typeof createOwnDecisions>;

/**
 * A row shows the last notice of its decision. Without a notice there is no stamp, and the time
 * reads "Not set".
 */
const listMarkup = ({ items }: DecisionList): Markup =>
  html`${deskHead({
    back: { href: '#/me', label: 'Back to your account' },
    title: 'Your private decisions',
    line: 'Only notices affecting your account or content appear here.',
  })}
  ${recordList(
    items.map(({ id, target, notices }) => {
      const { action = '', at } = notices.at(-1) ?? {};
      return recordRow({
        title: target.label,
        line: when(at),
        stamp: action && stamp(action, shown(action)),
        onward: linkButton(path`#/decisions/${id}`, 'Read decision / appeal'),
      });
    }),
  )}
  ${!items.length && emptyLine('No decisions have been sent to u.', { className: 'empty' })}`;

/**
 * Unlike the list, this shows every notice in the order received. `canAppeal` decides whether the
 * form is drawn; the sentence about a pending appeal appears only without the form, so a member is
 * not told both to write and to wait.
 */
const decisionMarkup = (id: string, decision: OwnDecision): Markup => {
  const { target, notices, currentVisibility, next, appeal, canAppeal, version } = decision;
  // The sender below gets just the form's data, not the decision, so the id and the version have
  // to travel as hidden fields.
  const fields = html`<input type="hidden" name="id" value="${id}"><input type="hidden" name="version" value="${version}">
    ${area('body', 'What should the independent reviewer consider?', '', html`rows="5"`)}`;
  return html`${deskHead({ title: 'Your private decision', back: { href: '#/decisions', label: 'Back to your decisions' } })}
    ${panel(
      target.label,
      notices.map(
        ({ action, policy, message, at, reviewAt }) => html`<article class="stack tight">
          <h3><span class="md-title">${shown(action)}</span></h3>
          <p><b>${policy}</b></p>
          ${asTyped(message)}
          ${hint(`${when(at)} · Review: ${when(reviewAt)}`)}
        </article>`,
      ),
    )}
    <div class="stack tight">
      <p><b>Current state:</b> ${currentVisibility}</p>
      <p>${next}</p>
    </div>
    ${appeal && panel('Your appeal', appealLines(appeal, 'Waiting for independent review.'))}
    ${canAppeal && panel('', deskForm('appeal', fields, 'Send private appeal'))}
    ${!canAppeal && appeal?.state === 'pending' && html`<p>Your appeal is pending. No second submission is needed.</p>`}`;
};

/**
 * Holds no state besides the shell's `api`. `page` loads anew on every call, and `appeal` takes
 * what it needs from the form that `decisionMarkup` drew, so the field names in both must match.
 */
export const createOwnDecisions = (shell: ScreenHelpers) => {
  const { api } = shell;
  return {
    async page(id: string | undefined): Promise<Markup> {
      // An undefined or empty id leads to the list. A failed request rejects the returned promise,
      // so the caller has to deal with it.
      const content = id
        ? decisionMarkup(id, await api<OwnDecision>(path`/entry/moderation/${id}`))
        : listMarkup(await api<DecisionList>('/entry/moderation'));
      return workSpace(content, { width: 'form', attributes: html`data-moderation-desk` });
    },
    appeal: reviewing(
      sending({
        inert: true,
        tail: retained,
        // Form data holds text, so the version is turned back into a number. It is the version the
        // member was reading, not the latest one, and must stay so for a decision that changed in
        // between to be noticed.
        send: (_, data, requestId) =>
          api(path`/entry/moderation/${String(data.get('id'))}`, 'POST', {
            body: data.get('body'),
            action: 'appeal',
            version: Number(data.get('version')),
            requestId,
          }),
        onConflict: 'drawn',
        // Runs after a successful send, when the page on screen still offers the form and does not
        // list the new appeal.
        saved: () => drawAfterWrite(shell, { message: 'Your appeal is waiting for independent review.' }),
      }),
    ),
  };
};
