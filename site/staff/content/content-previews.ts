/** The two previews of the Content Desk: the live card, and the server's preview of a change. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, facts, hint, stack } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { plainText } from '../../kit/widgets/rich-text.ts';
import { counted } from '../../kit/words.ts';
import type { RemoteChoice } from '../../records/choice-records.ts';
import type {
  ContentBulkPreview,
  ContentChange,
  ContentEffect,
  ContentFields,
  ContentKind,
  ContentPreview,
} from '../../records/content-records.ts';
import { codeTitle, codeWords, readersTime, storedValue } from '../shared/staff-words.ts';

/**
 * Without a threshold the rule counts as 1, so the example reads "0 is below the requirement; 1
 * meets the requirement". A threshold of 3 gives 2 and 3.
 */
const stickerExample = ({ artwork = '', criteria }: ContentFields): Markup => {
  const threshold = criteria?.threshold ?? 1;
  // Artwork that begins with /assets/ or /event-media/ is already an address and is used as it
  // stands. Other text goes into the media route as an id, so "abc" becomes
  // /community/media/abc?variant=thumb. Empty artwork also gets an address here, but the image
  // below is then left out.
  const address = /^\/(?:assets|event-media)\//.test(artwork)
    ? artwork
    : path`/community/media/${artwork}?variant=thumb`;
  return html`${artwork && html`<img class="cc-artwork" src="${address}" alt="Sticker artwork preview">`}
    <p><strong>Rule: ${codeWords(criteria?.kind)} ≥ ${threshold}</strong></p>
    ${hint(`Example: ${threshold - 1} is below the requirement; ${threshold} meets the requirement. Only accepted evidence counts.`)}`;
};

/**
 * A draft may lack both lists, so they default to empty ones and their lengths can be read. One
 * entry in either list is enough to switch the example to the sentence about missing requirements.
 */
const benefitExample = ({ type, terms, allocation, limit, achievementIds = [], roles = [] }: ContentFields): Markup => {
  const example =
    achievementIds.length || roles.length
      ? 'A member missing any required sticker or recognition cannot reserve. Having them all passes only this part of eligibility.'
      : 'No sticker or recognition is required by this draft.';
  return html`<p><strong>${codeWords(type)}</strong> · ${terms}</p>
    <p>${allocation} total allocation; ${limit} maximum per member. All ${achievementIds.length} selected stickers and ${roles.length} selected recognitions are required.</p>
    ${hint(`Examples: ${example} With zero remaining allocation, nobody can reserve. With allocation available, usable dates, configured fulfillment and any required staff approval still apply.`)}`;
};

export const workingCard = (kind: ContentKind, entry: ContentFields, pictures: readonly RemoteChoice[]): Markup => {
  // Choices without an image are dropped before the cut to four. With six choices of which the
  // first two have no image, four pictures appear; cutting first would leave two.
  const shown = pictures.filter(({ image }) => image).slice(0, 4);
  // An event's description goes through plainText, while the other kinds show theirs as typed. If
  // the result is empty, the body takes its place, and after that the placeholder sentence.
  const words = (kind === 'event' ? plainText(entry.description ?? '') : entry.description) || entry.body;
  return html`<h3>${entry.name || entry.title || 'Untitled draft'}</h3>
    ${(entry.date || entry.time) && hint(dotted(dayLabel(entry.date), clockText(entry.time)))}
    <p class="cc-words" tabindex="0">${words || 'Your text preview appears here.'}</p>
    ${shown.length > 0 && html`<div class="cc-pictures">${shown.map(({ image, label }) => html`<figure><img class="wide" src="${image}" alt=""><figcaption class="hint">${label}</figcaption></figure>`)}</div>`}
    ${kind === 'achievement' && stickerExample(entry)}${kind === 'reward' && benefitExample(entry)}
    <p class="eyebrow">Working preview · not published</p>`;
};

/**
 * Draws one record for both panels below. Without a diff, `changes` is undefined and the body is
 * shown instead. An empty diff is still a list, so it does not bring the body back.
 */
const effectBlock = ({ id, entry, effect, impact, reviewedBenefits, diff }: ContentEffect): Markup => {
  const changes = diff?.map(({ field, before, after }): [string, Value] => [
    codeTitle(field),
    html`<del>${storedValue(before)}</del><ins>${storedValue(after)}</ins>`,
  ]);
  // The impact figures use ?? so that a count of 0 is printed as 0 and just a missing one reads
  // "not applicable".
  return stack(
    html`<h3>${entry.title || entry.name || id}</h3><p>${effect}</p>
    ${impact && html`<h4>Entitlement / inventory impact</h4><p>Already earned: ${impact.earned ?? 'not applicable'}; used/unreturned allocation: ${impact.committedAllocation ?? 'not applicable'}; active benefits reviewed: ${reviewedBenefits.length}</p>`}
    ${changes ? facts(changes) : entry.body && html`<p class="cc-words">${entry.body}</p>`}`,
    { gap: 'tight', className: 'cc-effect' },
  );
};

const title = 'Confirm the exact content change';

/**
 * The three notes test different intents, so at most one appears. The last two also need a
 * filled-in date: they warn that publishing or saving does not wait for it.
 */
export const changeReview = (preview: ContentPreview, { intent, publishAt }: ContentChange): ReviewPanel => ({
  title,
  body: [
    intent === 'schedule' && html`<p><strong>Scheduled: ${readersTime(publishAt)}</strong></p>`,
    intent === 'publish' &&
      publishAt &&
      html`<p><strong>This publishes at once, not on ${readersTime(publishAt)}.</strong> To wait until then, use “Preview scheduled publication”.</p>`,
    ['save', 'review'].includes(intent) &&
      publishAt &&
      html`<p><strong>This does not schedule the publication.</strong> To publish on ${readersTime(publishAt)}, use “Preview scheduled publication”.</p>`,
    effectBlock(preview),
  ],
  confirm: `Confirm ${codeWords(preview.action)}`,
});

export const bulkReview = ({ count, scope, items }: ContentBulkPreview): ReviewPanel => ({
  title,
  body: html`<p>${counted(count, 'selected record')}. ${scope}</p>${items.map(effectBlock)}`,
  confirm: 'Confirm these selected changes',
});
