/** The staff's queue of written experiences and venue replies that wait to be published. */
import { path } from '../../kit/answers.ts';
import { input, reasonField } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pageOf, pager } from '../../kit/parts/pager.ts';
import {
  cards,
  cluster,
  deskHead,
  emptyLine,
  filterBar,
  fold,
  formFrame,
  linkButton,
  stack,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { VenueReviewQueue } from '../../records/venue-records.ts';
import './fact-rows.css';

/**
 * Loads one page of waiting texts and draws each as a card with its own decision form, which the
 * feedback forms send. `filterQueue` works later on the drawn page: it compares the search with
 * the words stored on each card and makes no request, so it can't find items on other pages. The
 * line for an empty queue is in the markup even when there are cards, because the filter needs it
 * once nothing matches. This text is shared, so clearing the search brings back the original
 * wording.
 */
const nothingWaits = 'No venue feedback awaiting review.';

/**
 * The venue and the text are joined in lower case for the filter: "Blue Hall" with "Great sound"
 * becomes "blue hall great sound". The form carries the id of the item, while the link uses the id
 * of the venue. Both buttons are named `action`, and the one pressed decides between "approve" and
 * "reject".
 */
const request = ({ id, kind, venue, body, data }: VenueReviewQueue['items'][number]): Markup =>
  html`<article class="panel stack" data-key="${id}" data-venue-words="${`${venue} ${body}`.toLowerCase()}">
    <div>
      <p class="eyebrow">${kind === 'venue_reply' ? 'Proposed venue reply' : 'Proposed personal experience'}</p>
      ${cluster([html`<h2>${venue}</h2>`, linkButton(path`#/venue/${data.venueId}`, 'View venue facts', { small: true })], { apart: true })}
    </div>
    <p class="venue-words">${body}</p>
    ${data.publicText && fold('Previously published version', html`<p class="venue-words">${data.publicText}</p>`)}
    ${formFrame({
      attributes: html`data-venue-form="moderate" data-key="moderate ${id}" data-id="${id}" data-revision="${data.revision}"`,
      body: reasonField('Private decision / next step', 1000),
      actions: [
        submitButton('Approve publication', { name: 'action', value: 'approve' }),
        submitButton('Reject publication', { name: 'action', value: 'reject', kind: 'danger' }),
      ],
    })}
  </article>`;

export const moderation = async (
  { api }: Pick<ScreenHelpers, 'api'>,
  { hash }: Pick<Visit, 'hash'>,
): Promise<Markup> => {
  // The page asked for comes from the hash, but the pager below uses the number in the answer.
  const { items, page, hasMore } = await api<VenueReviewQueue>(path`/venue-guides/review-queue?page=${pageOf(hash)}`);
  const queue = [
    stack(
      [
        html`<div data-way-out>${pageBackLink('#/admin/inbox', 'Back to Staff Inbox')}</div>`,
        deskHead({
          title: 'Review venue feedback',
          line: 'Approve the proposed public text, or reject it with a private explanation. Numeric scores stay independent. Safety reports remain in the private admin Inbox.',
        }),
      ],
      { gap: 'tight' },
    ),
    filterBar({
      attributes: html`method="dialog" data-key="venue feedback filter"`,
      search: input('q', 'Filter this page', '', 'search', html`placeholder="Venue or words in the text"`),
    }),
    cards(items.map(request), { className: 'venue-requests' }),
    emptyLine(nothingWaits, {
      attributes: html`data-venue-queue-empty role="status" ${items.length > 0 && html`hidden`}`,
    }),
    pager({ hash, page, more: hasMore, previous: 'Previous pending feedback', next: 'More pending feedback' }),
  ];
  return workSpace(queue, { attributes: html`data-venue-queue` });
};

/**
 * Expects markup drawn by `moderation`, since the line for the empty queue is used without
 * checking that it exists.
 */
export const filterQueue = (page: Element): void => {
  // Spaces alone count as no search, because they are trimmed away.
  const search = page.querySelector<HTMLInputElement>('[type=search]')?.value.trim();
  const panels = page.querySelectorAll<HTMLElement>('[data-venue-words]');
  const line = page.querySelector('[data-venue-queue-empty]') as HTMLElement;
  // The line is hidden when `narrow` returns true. Its text is set either way, so it is already
  // right when it appears.
  line.hidden = narrow(panels, search, ({ dataset }) => dataset.venueWords);
  line.textContent = search ? 'No feedback matches this filter on this page.' : nothingWaits;
};
