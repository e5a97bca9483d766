/** One scene opportunity, as every reader sees it. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { asTyped, deskHead, dotted, hint, linkButton, note, stamp } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { SceneOpportunity } from '../../records/scene-listing-records.ts';
import { budgetText, type ScenePlace } from './words.ts';

/**
 * Draws the reading page of one opportunity: a heading, a paper sheet with the terms, and a column
 * of links beside it. The page is a single template, which asks the first function for the one
 * main step that this reader can take next. That function tests its cases in order and stops at
 * the first that fits, so the order decides what a reader sees. Flags on the listing, such as
 * canRespond and canEdit, choose the links; they are read here, not worked out.
 */
const wayToRespond = (listing: SceneOpportunity, userId: string): Value => {
  const primary = { kind: 'primary' } as const;
  if (listing.canRespond)
    return linkButton(path`#/opportunities/${listing.id}/respond`, 'Write private response', primary);
  // Comes before the age step, so a reader isn't sent to confirm their age for a listing that has
  // already expired.
  if (listing.status === 'expired') return note('info', 'This listing is closed. No new response can be sent.');
  if (listing.requiresAdultConfirmation)
    return linkButton(path`#/directory/edit/person/${userId}`, 'Confirm 18+ in Work & directory', primary);
  // Whoever can edit the listing gets false here instead of the account link. Another reader gets
  // the link when no earlier case fits, for example on a paused listing with no age confirmation
  // outstanding.
  return !listing.canEdit && linkButton('#/me', 'Sign in / check account status', primary);
};

/**
 * Both the event date and the closing time are worded in the scene's time zone, not the reader's.
 */
export const opportunityPage = (listing: SceneOpportunity, { back, userId }: ScenePlace): Markup => {
  const { id, title, scene, purpose, status, role, genres, contact } = listing;
  return html`${deskHead({
    back: { href: back, label: 'Back to scene opportunities' },
    eyebrow: `${scene.name} · ${spaced(purpose)}`,
    title,
    line: html`${stamp(status === 'open' ? 'active' : status, spaced(status))} ${dotted(role, genres.join(' / '))}`,
  })}
    <div class="scene-spread">
      <section class="scene-sheet on-paper">
        <h2>Terms before u respond</h2>
        <div>
          <p class="opportunity-budget"><strong>${budgetText(listing)}</strong></p>
          <p>${listing.dateState === 'known' ? `Date: ${recordedLabel(listing.date, scene.timeZone)}` : 'Date not decided'}</p>
          <p>Closes ${recordedLabel(listing.expiresAt, scene.timeZone)}</p>
        </div>
        ${asTyped(listing.terms)}
        <p class="scene-tear">Contact: ${contact.href ? html`<a href="${contact.href}">${contact.name}</a>` : contact.name} · ${listing.contactPreference}</p>
      </section>
      <div class="stack">
        ${hint(listing.notice)}
        ${wayToRespond(listing, userId)}
        ${listing.canEdit && linkButton(path`#/opportunities/edit/${id}`, 'Edit your listing')}
        ${listing.canPause && linkButton(path`#/admin/opportunities/${id}`, 'Staff review / close')}
        ${linkButton(path`#/opportunities/${id}/report`, 'Report this listing', { kind: 'text' })}
      </div>
    </div>`;
};
