/** What visitors say about a venue: their scores, and the texts that were approved. */

import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { VenueExperience, VenueExperiences, VenueGuideView } from '../../records/venue-records.ts';
import { scoreCategories } from '../shared/venue-facts.ts';

/**
 * Draws the section of personal experiences from one guide view: scores, the visitor's own
 * receipts, a page of published texts and the links to turn it. `experienceSection` splits the
 * view among its helpers, which return markup and change nothing. Scores and texts come from
 * separate parts of the view, so the scores stay even when no text is published. The buttons on a
 * text carry its id and revision as data attributes, which the feedback forms read back when one
 * is pressed.
 */
const statusTexts: Partial<Record<string, string>> = {
  new: 'Waiting for admin review',
  reviewing: 'Waiting for admin review',
  resolved: 'Published after review',
};

/**
 * A category without an average shows a dash, and its `--score` becomes 0, because
 * `Number(undefined)` is NaN and the style needs a number.
 */
const scores = (summary: VenueExperiences['summary']): Markup => {
  const { count, verifiedCount, aggregate, categoryCounts, lastRecordedDate, unrecordedDates: older } = summary;
  // Both entries may be falsy, and the paragraph is drawn if at least one holds text. With `older`
  // at 1 the words are "1 legacy rating date was not recorded."; with 3 they are "3 legacy rating
  // dates were not recorded." The space after the first sentence separates the two.
  const dates = [
    lastRecordedDate && `Most recent recorded rating: ${dayLabel(lastRecordedDate)}. `,
    older > 0 && `${older} legacy rating ${older === 1 ? 'date was' : 'dates were'} not recorded.`,
  ];
  return html`<p class="hint">${count} member rating${count !== 1 && 's'} · ${verifiedCount} linked to verified attendance. Scores describe personal experience; an accessibility score is not proof of physical access.</p>
    <ul class="venue-scores">${scoreCategories.map(
      (category) =>
        html`<li style="--score:${Number(aggregate[category]) || 0}"><strong>${aggregate[category] ?? '—'}</strong> <span>${category}</span> <small>${categoryCounts[category] ?? 0} answered</small></li>`,
    )}</ul>
    ${dates.some(Boolean) && html`<p class="hint">${dates}</p>`}`;
};

/**
 * A status without its own text, `new` and `reviewing` having the same one, falls back to "Latest
 * request closed", so a status that isn't listed still gives a readable line.
 */
const receipts = (mine: VenueExperiences['mine']) =>
  mine.length > 0 &&
  html`<div class="panel venue-receipt">
    <div>
      <h3>Your written experience</h3>
      ${mine.map(({ status, response }) => html`<p>${statusTexts[status] ?? 'Latest request closed'}${response && ` · ${response}`}</p>`)}
    </div>
    <a class="pill" href="#/feedback">Your private review receipts</a>
  </div>`;

const article = (experience: VenueExperience, venue: string): Markup => {
  const { id, revision, created, visitDate, event, values, reply } = experience;
  // Returning an empty array from `flatMap` drops the category, so unanswered ones leave no gap
  // between the dots. A category scored 4 adds its name and ": 4/5".
  const answered = scoreCategories.flatMap((category) =>
    values[category] ? `${category}: ${values[category]}/5` : [],
  );
  // The day of publication is worked out in the device's zone, while the visit date is formatted
  // without one. Whether the reply and withdraw buttons appear is decided by flags in the view,
  // not here.
  return html`<article class="panel venue-experience">
    <h3>Community member · personal experience</h3>
    <p class="hint">Published ${dayLabel(created, { zone: 'device' })} · ${visitDate ? `visited ${dayLabel(visitDate)}` : 'visit date not specified'}</p>
    ${event && html`<a class="pill small" href="${path`#/event/${event.id}`}">${event.title}</a>`}
    <p class="hint">${answered.join(' · ')}</p>
    <p class="venue-words">${experience.text}</p>
    ${reply && html`<blockquote><strong>Venue response</strong><p class="venue-words">${reply}</p></blockquote>`}
    ${experience.canReply && html`<button type="button" class="text-button" data-venue-reply="${id}" data-venue-id="${venue}" data-revision="${revision}">Submit a venue response</button>`}
    ${experience.canWithdraw && html`<button type="button" class="text-button" data-venue-withdraw="${id}" data-revision="${revision}">Withdraw my written experience</button>`}
  </article>`;
};

export const experienceSection = ({ venue: { id }, experiences, canModerate }: VenueGuideView): Markup => {
  const { summary, mine, items, page, hasMore } = experiences;
  // The link holds the page number in the hash, so a page of texts has its own address.
  const turn = (to: number, label: string) =>
    html`<a class="pill" href="${path`#/venue/${id}?page=${to}`}" data-venue-turn>${label}</a>`;
  // The array has three places even when all are false, so its length says nothing;
  // `some(Boolean)` below decides whether the row is drawn. On page 1 with nothing more to read, a
  // visitor who can't moderate gets no row.
  const links = [
    page > 1 && turn(page - 1, 'Previous written experiences'),
    hasMore && turn(page + 1, 'More written experiences'),
    canModerate && html`<a class="pill" href="#/admin/venue-feedback">Review venue feedback</a>`,
  ];
  return html`<section class="venue-guide">
    <h2>Personal experiences</h2>
    ${scores(summary)}
    <p class="hint">Written experiences and venue replies appear after admin review. Scores and published text are separate.</p>
    ${receipts(mine)}
    ${
      items.length
        ? html`<div class="venue-experiences" role="group" aria-label="Written experiences" tabindex="-1" data-venue-texts>${items.map((item) => article(item, id))}</div>`
        : html`<p class="muted">No published written experiences yet. Existing scores are retained above.</p>`
    }
    ${links.some(Boolean) && html`<div class="actions">${links}</div>`}
  </section>`;
};
