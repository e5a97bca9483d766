/** What a decision, an appeal's outcome or a batch would do, as it is put before the reviewer. */

import { html, type Markup } from '../../kit/markup.ts';
import { hint, linkButton, note, recordList, recordRow } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import { capitalised, counted } from '../../kit/words.ts';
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
import { reviewQueues } from './review-queues.ts';

const scope = hint('This confirmation applies only to the people and actions listed above.');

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
  const listed = (label: string, actions: string[] = []) =>
    actions.length > 0 && html`<p>${label}${actionLabels(actions, ', ')}</p>`;
  return recordRow({
    title: person && applicant(person),
    line: pageName,
    stamp: html`<strong>${capitalised(words(one.decision ?? one.outcome))}</strong>`,
    body: [
      effect && html`<p>${effect}</p>`,
      listed('Page actions: ', one.approvedActions),
      listed('Lost page actions: ', one.lostActions),
      otherOwners !== undefined && html`<p>Other owners remaining: ${otherOwners}</p>`,
      pendingWorkNotice && note('warning', pendingWorkNotice),
      pendingWork && evidence(pendingWork),
      memberMessage && messageLine(memberMessage),
    ],
  });
};

const messageLine = (message: string): Markup =>
  html`<p class="review-text"><strong>Member message:</strong> ${message}</p>`;

/** What happens to everybody alike is said once, before their names. */
const alike = (included: readonly DecisionEffect[]): Partial<DecisionEffect> => {
  const [first, ...others] = included;
  const isAlike = others.every(
    ({ effect, memberMessage }) => effect === first?.effect && memberMessage === first?.memberMessage,
  );
  return first && others.length && isAlike ? first : {};
};

/** Beyond what happens to all of them alike. */
const saysNoMore = (one: DecisionEffect): boolean =>
  !one.approvedActions?.length &&
  !one.lostActions?.length &&
  one.otherOwners === undefined &&
  !one.pendingWorkNotice &&
  !one.pendingWork;

const named = ({ person, pageName }: DecisionEffect): Markup =>
  html`<li>${person && applicant(person)}${pageName && html` <small>${pageName}</small>`}</li>`;

type Named = Pick<DecisionEffect, 'person' | 'pageName'>;

/** "Cleo Dunn (Paper Lanterns)", or with all the pages that somebody asks for. */
const namesOf = (requests: readonly Named[]): string => {
  const byPerson = Map.groupBy(requests, ({ person }) => person?.username);
  const names = [...byPerson.values()].map((own) => {
    const person = own[0]?.person;
    const name = person ? person.name || 'Account' : 'Unavailable request';
    const pages = own.flatMap(({ pageName }) => pageName ?? []);
    return pages.length ? `${name} (${pages.join(', ')})` : name;
  });
  return names.join(', ');
};

/** A reason that several have in common is said once, before their names. */
const leftOut = ({ excluded }: BatchEffect, { items }: ReviewQueue): Markup[] =>
  [...Map.groupBy(excluded, ({ reason }) => reason)].map(([reason, alike]) => {
    const names = namesOf(
      alike.map(({ key, person }) => ({ ...items.find((row) => row.key === key), ...(person && { person }) })),
    );
    return alike.length > 1
      ? html`<li>${reason}<br><span class="muted">${names}</span></li>`
      : html`<li>${names}: ${reason}</li>`;
  });

const batchPanel = (batch: BatchEffect, queue: ReviewQueue): ReviewPanel => {
  const { selected, included, excluded, decision } = batch;
  const { effect, memberMessage = effect && batch.memberMessage } = alike(included);
  const isNamesOnly = Boolean(effect) && included.every(saysNoMore);
  const rows = included.map((one) =>
    effect ? entry({ ...one, effect: '', memberMessage: '' }, {}) : entry(one, batch),
  );
  return {
    title: 'Review exact batch',
    body: html`<p><strong>${selected} selected · ${included.length} ready · ${excluded.length} excluded</strong></p>
      ${effect && html`<div><p>${isNamesOnly && html`<strong>${capitalised(words(decision))}:</strong> `}${effect}</p>${memberMessage && messageLine(memberMessage)}</div>`}
      ${isNamesOnly ? html`<ul class="review-names">${included.map(named)}</ul>` : recordList(rows)}
      ${excluded.length > 0 && note('warning', html`<ul class="review-left">${leftOut(batch, queue)}</ul>`, { title: 'Excluded — will stay unchanged' })}
      ${scope}`,
    confirm: `Confirm ${words(decision)} for ${counted(included.length, 'request')}`,
    blocked: !included.length,
  };
};

const decided: Record<string, string> = { approve: 'Approved', changes: 'Changes requested', deny: 'Denied' };

/** Whoever was decided about is gone from the list: this says who, and where they stand now. */
export const batchNote = ({ decision, included }: BatchEffect, { queue }: ReviewQueue): Markup =>
  note('saved', namesOf(included), {
    title: `${decided[decision] ?? 'Decided'} · ${included.length}`,
    actions: linkButton(`${reviewQueues[queue].href}?status=history&sort=newest`, 'Decision history', { small: true }),
    attributes: html`tabindex="-1"`,
  });

export const decisionPanel = (preview: ReviewPreview, shown: ReviewItem | ReviewQueue): ReviewPanel =>
  'included' in preview
    ? batchPanel(preview, shown as ReviewQueue)
    : {
        title: 'Review exact decision',
        body: [recordList([entry(preview, shown as ReviewItem)]), scope],
        confirm: `Confirm ${words(preview.decision ?? preview.outcome)}`,
        danger: preview.decision === 'revoke',
      };
