/** The preview of a moderation change or an audit export. */

import { html } from '../../kit/markup.ts';
import { asTyped } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import { counted } from '../../kit/words.ts';
import type { ModerationPreview } from '../../records/moderation-records.ts';
import { retained, shown } from './moderation-words.ts';

/**
 * Callers spread these texts first and add their own after them, so a later key replaces one of
 * these. The audit export does this with `refused`.
 */
export const refusalTexts = {
  refused: retained,
  failed: `${retained} Read the latest source and preview again if it changed.`,
};

/**
 * Serves several kinds of preview, so each part is drawn only if the preview has it. The count is
 * compared with undefined because 0 is a real answer and must still be shown.
 */
export const exactChange = (preview: ModerationPreview): ReviewPanel => {
  // The action stands in as the decision only when the preview has none. The result sets both the
  // wording of the confirm button and whether it is marked as dangerous.
  const { effect, notice, target, audience, work, message, count, decision = preview.action } = preview;
  return {
    title: 'Review exact change',
    body: html`<p>${effect ?? notice}</p>
      ${target && html`<p><b>${target.label}</b></p>`}
      ${audience && html`<p>Restore audience: ${audience}</p>`}
      ${
        work &&
        html`<p>${counted(work.count, 'active work item')}. ${work.notice}</p>
        <ul>${work.items.map(({ href, title }) => html`<li><a href="${href}">${title}</a></li>`)}</ul>`
      }
      ${message && html`<h3>Notice for the affected member</h3>${asTyped(message)}`}
      ${count !== undefined && html`<p>${count} redacted entries from this filtered page.</p>`}`,
    confirm: `Confirm exact ${shown(decision)}`,
    danger: decision === 'hide' || decision === 'restrict',
  };
};
