/** The exact effects of a change to a member, shown before it is confirmed. */

import { withoutNull } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, facts, formGrid, hint, linkButton, recordList, recordRow, section } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import { capitalised } from '../../kit/words.ts';
import type { ChangeEffect, MemberChangePreview } from '../../records/member-desk-records.ts';
import { readersTime } from '../shared/staff-words.ts';

/**
 * Turns the preview of a change into the panel that is read before confirming. One member's
 * effects and those of many members go through the same list, and work, deletion and proof of
 * identity add their parts only where the preview has them. Values that are not strings are
 * written as JSON, and undefined becomes empty text.
 */
const words = (value: unknown): string => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''));

/**
 * The old value is left out only when its text is empty. A before of false or 0 still shows, since
 * it has become the text "false" or "0" by then. Expiry is mentioned only beside a scope;
 * otherwise a plain field change would claim "No expiry".
 */
export const effectList = (effects: readonly ChangeEffect[]): Markup =>
  facts(
    effects.map(({ field, before, after, access, effect, scope, expiry }) => [
      field,
      html`${words(before) && html`<del>${words(before)}</del> → `}<ins>${words(after)}</ins>`,
      dotted(
        access || effect,
        scope && `Scope: ${scope}`,
        scope && (expiry ? `Expires: ${readersTime(expiry)}` : 'No expiry'),
      ),
    ]),
    { className: 'member-effects' },
  );

/**
 * The heading prints the count that came with the preview, not the number of rows below it.
 */
const affectedWork = ({ count, notice, items }: NonNullable<MemberChangePreview['work']>): Markup =>
  section(
    `Affected current work · ${count}`,
    recordList(
      items.map(({ kind, title, href }) =>
        recordRow({
          title: dotted(capitalised(kind), title),
          actions: linkButton(href, 'Open source / handoff', { small: true }),
        }),
      ),
    ),
    { level: 3, line: notice },
  );

/**
 * The names of the counts serve as labels, so a new count appears here without a change to this
 * code.
 */
const dataEffects = ({ counts, removed, retained, ownership }: NonNullable<MemberChangePreview['deletion']>): Markup =>
  section(
    'Exact data effects',
    [
      facts(
        Object.entries(counts).map(([name, count]) => [capitalised(name), count]),
        { className: 'member-counts' },
      ),
      [removed, retained, ownership].map((text) => hint(text)),
    ],
    { level: 3 },
  );

/**
 * A deletion asks for the username, reauthRequired for the password, and a preview can ask for
 * both or neither. Capitalisation and spelling help are off because the username must match
 * exactly.
 */
const proofs = ({ deletion, reauthRequired }: MemberChangePreview): Value =>
  (deletion || reauthRequired) &&
  formGrid([
    deletion &&
      input(
        'confirmation',
        'Type the current username exactly',
        '',
        'text',
        html`autocomplete="off" autocapitalize="none" spellcheck="false" data-mm-confirmation`,
      ),
    reauthRequired &&
      input(
        'currentPassword',
        'Your current password / required',
        '',
        'password',
        html`autocomplete="current-password" data-mm-password`,
      ),
  ]);

/**
 * Deletion is tested first, so it keeps its own words even when highRisk is set. Only a high-risk
 * 'permission' change speaks of another admin; a high-risk change of another kind reads "Confirm
 * named changes".
 */
const confirmWords = ({ action, highRisk }: MemberChangePreview): string => {
  if (action === 'delete') return 'Permanently remove this account';
  return action === 'permission' && highRisk ? 'Submit for independent admin' : 'Confirm named changes';
};

export const changeReview = (preview: MemberChangePreview): ReviewPanel => {
  // Nulls are removed first so that the empty lists can stand in for them. The two helpers below
  // take the preview as it came, since they only test whether a value is set or compare it.
  // Without a name the heading reads "Selected members", and itemsPreview then names each one.
  const { action, name, username, effect, changes = [], itemsPreview = [], work, deletion } = withoutNull(preview);
  return {
    title: action === 'delete' ? 'Permanent removal — final review' : 'Review this exact change',
    danger: action === 'delete',
    confirm: confirmWords(preview),
    body: [
      html`<p><strong>${name || 'Selected members'}</strong>${username && ` / @${username}`}</p>`,
      hint(effect || 'Only these reviewed changes will be applied.'),
      effectList(changes),
      itemsPreview.length > 0 &&
        html`<div class="member-reviewed">${itemsPreview.map(
          ({ name, username, changes }) => html`<div><h3>${name} / @${username}</h3>${effectList(changes)}</div>`,
        )}</div>`,
      work && affectedWork(work),
      deletion && dataEffects(deletion),
      proofs(preview),
    ],
  };
};
