/** The posts that a band was tagged in. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BandTags } from '../../records/show-repost-records.ts';
import './band-tags.css';

/**
 * Draws a folding panel with the posts in which a band was tagged, a row for each with its link,
 * unread mark and day. Tags that were not loaded give no markup at all, while an empty list still
 * gives the panel, with a line that says so.
 */
const tagRow = (
  { id, href, targetId, type, title, unread, created }: BandTags['items'][number],
  band: string,
): Markup => {
  // The dot has no text, so the role and the label are what a screen reader can announce.
  const dot = unread && html`<i class="band-tag-dot" role="img" aria-label="Unread tag"></i>`;
  const opening = html`data-action="open-band-tag" data-page-id="${band}" data-id="${id}" data-target-id="${targetId}" data-type="${type}"`;
  return html`<li data-band-tag-row="${id}">
    <a href="${href}" ${opening}>${title}${dot}</a>
    <small>${dayLabel(created, { zone: 'device' })}</small>
  </li>`;
};

/**
 * The badge stops at 99: a count of 120 shows 99, and a count of 0 shows no badge.
 */
export const bandNotificationsMarkup = (tags: BandTags | null | undefined, bandId: string): Markup =>
  tags
    ? html`<details class="panel band-tags">
        <summary><span>tagged posts</span> ${tags.count > 0 && html`<b class="count-badge">${Math.min(tags.count, 99)}</b>`}</summary>
        <p class="hint">Visible to this band’s approved members and managers.</p>
        ${tags.items.length ? html`<ul>${tags.items.map((item) => tagRow(item, bandId))}</ul>` : html`<p class="muted">No available tagged posts yet.</p>`}
      </details>`
    : nothing;
