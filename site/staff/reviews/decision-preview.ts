/** The preview of a decision, of an appeal's outcome or of a batch. */

import { html, type Markup } from '../../kit/markup.ts';
import { hint, note, recordList, recordRow } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import { counted } from '../../kit/words.ts';
import { actionLabels } from '../../pages/shared/page-vocabulary.ts';
import type {
  Applicant,
  BatchEffect,
  DecisionEffect,
  ReviewItem,
  ReviewPreview,
  ReviewQueue,
} from '../../records/review-records.ts';
import { applicant, evidence, words } from './review-parts.ts';

const scope = hint('This confirmation applies only to the people and actions listed above.');

/**
 * Draws one effect as a row. `whole` fills what the effect lacks: the shared message of a batch,
 * or the person of the item on screen. The defaults step in for undefined alone, so an empty
 * message on the effect stays empty and its line is dropped.
 */
const entry = (one: DecisionEffect, whole: { person?: Applicant; memberMessage?: string }): Markup => {
  const {
    person = whole.person,
    memberMessage = whole.memberMessage,
    pageName,
    effect,
    otherOwners,
    pendingWorkNotice,
    pendingWork,
  } = one;
  // A missing list counts as an empty one, and an empty one gives false, so no label is left
  // standing without actions after it.
  const listed = (label: string, actions: string[] = []) =>
    actions.length > 0 && html`<p>${label}${actionLabels(actions, ', ')}</p>`;
  // `otherOwners` is compared with undefined because 0 remaining owners must still be shown; a
  // plain truth test, as on the other lines, would hide it.
  return recordRow({
    title: person && applicant(person),
    line: pageName,
    stamp: html`<strong>${words(one.decision ?? one.outcome)}</strong>`,
    body: [
      effect && html`<p>${effect}</p>`,
      listed('Page actions: ', one.approvedActions),
      listed('Lost page actions: ', one.lostActions),
      otherOwners !== undefined && html`<p>Other owners remaining: ${otherOwners}</p>`,
      pendingWorkNotice && note('warning', pendingWorkNotice),
      pendingWork && evidence(pendingWork),
      memberMessage && html`<p class="review-text"><strong>Member message:</strong> ${memberMessage}</p>`,
    ],
  });
};

const batchPanel = (batch: BatchEffect, { items }: ReviewQueue): ReviewPanel => {
  const { selected, included, excluded, decision } = batch;
  // A person with no name reads "Account", while a key with no person here or in the queue reads
  // "Unavailable request".
  const left = excluded.map(
    ({ key, person = items.find((row) => row.key === key)?.person, reason }) =>
      html`<li>${person ? person.name || 'Account' : 'Unavailable request'}: ${reason}</li>`,
  );
  // Exclusions warn but do not block. With 4 selected, 1 included and 3 excluded, the confirm
  // button speaks of 1 request; with 0 included the panel is blocked.
  return {
    title: 'Review exact batch',
    body: html`<p><strong>${selected} selected · ${included.length} ready · ${excluded.length} excluded</strong></p>
      ${recordList(included.map((one) => entry(one, batch)))}
      ${left.length > 0 && note('warning', html`<ul>${left}</ul>`, { title: 'Excluded — will stay unchanged' })}
      ${scope}`,
    confirm: `Confirm ${words(decision)} for ${counted(included.length, 'request')}`,
    blocked: !included.length,
  };
};

/**
 * The presence of `included` tells a batch from a single decision. The casts rest on the caller
 * passing the queue along with a batch and the item along with a single preview; the types do not
 * enforce that pairing. An appeal has no decision, so its outcome names the button, and revoking
 * is the one choice marked as dangerous.
 */
export const decisionPanel = (preview: ReviewPreview, shown: ReviewItem | ReviewQueue): ReviewPanel =>
  'included' in preview
    ? batchPanel(preview, shown as ReviewQueue)
    : {
        title: 'Review exact decision',
        body: [recordList([entry(preview, shown as ReviewItem)]), scope],
        confirm: `Confirm ${words(preview.decision ?? preview.outcome)}`,
        danger: preview.decision === 'revoke',
      };
