/** The preview of an action on a case: what it would record. */
import { html, type Value } from '../../kit/markup.ts';
import { hint } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import { capitalised } from '../../kit/words.ts';
import type { CasePreview, StaffCase } from '../../records/case-records.ts';
import { caseWords } from '../shared/case-vocabulary.ts';
import { ownerName } from '../shared/staff-words.ts';
import { namedFacts } from './case-parts.ts';

/**
 * Turns the preview of a case action into the panel that a staff member confirms. The body is one
 * list whose entries after the first two each depend on a preview field, so the same layout serves
 * notes, emails, outcomes, new owners, merges and credit changes. Nothing is sent from here: the
 * result is only a title, the body and the label of the confirm button.
 */
const said = (label: string, words: Value): Value =>
  html`<div><strong>${label}</strong> <p class="ci-text ci-exact">${words}</p></div>`;

export const actionPanel = (preview: CasePreview, { subject, reviewers }: StaffCase, intent: string): ReviewPanel => {
  // The empty default lets namedFacts run Object.entries on proposed when a preview has current
  // credits only; undefined would throw there.
  const {
    id,
    action,
    decision,
    channel,
    effect,
    to,
    text,
    body,
    outcome,
    state,
    owner,
    targetId,
    targetSubject,
    current,
    proposed = {},
  } = preview;
  // The owner row tests for undefined and not for truth, so an empty owner still gets a row. An
  // owner that matches no reviewer reaches ownerName as undefined.
  return {
    title: 'Confirm the exact action',
    body: [
      hint(`Case ${id} · ${subject}`),
      html`<p><strong>${capitalised(caseWords(action ?? decision ?? channel ?? intent))}</strong><br>${effect}</p>`,
      to && html`<p><strong>Email recipient:</strong> ${to}</p><p class="ci-text ci-exact">${text}</p>`,
      body && said(action === 'note' ? 'Internal note — staff only:' : 'Member-visible private response:', body),
      outcome && said('Member outcome:', outcome),
      state && html`<p>Next state: ${caseWords(state)}</p>`,
      owner !== undefined && html`<p>Reviewer: ${ownerName(reviewers.find((one) => one.id === owner))}</p>`,
      targetId && [
        html`<p><strong>Destination case:</strong> ${targetId} · ${targetSubject}</p>`,
        hint('Separate reporters keep separate private views.'),
      ],
      current &&
        html`<div><h4>Current credits</h4>${namedFacts(current)}</div><div><h4>Proposed credits</h4>${namedFacts(proposed)}</div>`,
    ],
    confirm: intent === 'email' ? 'Confirm this exact email' : 'Confirm this action',
  };
};
