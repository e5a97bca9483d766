/** Private inquiries: the page on which a member writes to a band, and the list that both sides read. */
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  deskHead,
  dotted,
  emptyLine,
  formGrid,
  linkButton,
  note,
  panel,
  section,
  stack,
  stamp,
  workSpace,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { BandInquiry, BandInquiryList, BandKit } from '../../records/band-records.ts';
import { dateLabel, lines } from './band-words.ts';
import { artistForm, backToBand } from './workspace-frame.ts';

/**
 * Draws the form in which a member writes to a band, and the list of inquiries with a reply form
 * where one is allowed. The same list serves the band's workspace and the sender's page, so the
 * caller passes in the address of its further pages. Both forms carry their ids as attributes,
 * from which the workspace screen builds the request.
 */
const nextStatuses = Object.entries({
  reviewing: 'Reviewing',
  replied: 'Reply sent',
  declined: 'Declined',
  closed: 'Closed',
});

/**
 * An inquiry that is still `new` starts at Reviewing, because `new` is not among the statuses to
 * choose from. One that is already `replied` keeps that status unless the band picks another. The
 * revision travels with the form, so the reply refers to the inquiry as it was read.
 */
const replyForm = (band: string, { id, revision, status, reply }: BandInquiry): Markup =>
  artistForm(
    'inquiry-reply',
    { id: band, inquiry: id, revision },
    [
      select('status', 'Next status', nextStatuses, status === 'new' ? 'reviewing' : status, preselected),
      area('reply', 'Private reply / next step', reply, html`maxlength="1500" rows="2"`),
    ],
    'Save inquiry response',
  );

/**
 * An inquiry without a requester is labelled as the reader's own. The line with date, city and
 * venue appears when at least one of them is given, and the blockquote when there is a reply.
 * `canReply` is decided for each inquiry, so one list can mix cards with and without a form.
 */
const inquiryCard = (band: string, inquiry: BandInquiry): Markup => {
  const { id, purpose, status, requester, date, city, venue, message, reply } = inquiry;
  return html`<article class="panel band-exchange" data-id="${id}">${stack(
    [
      html`<h3>${capitalised(purpose)} · ${stamp(status)}</h3>`,
      html`<p>From ${requester?.display_name ?? 'Your account'}${requester?.username && ` / @${requester.username}`}</p>`,
      (date || city || venue) && html`<p>${dotted(date && dateLabel(date), city, venue)}</p>`,
      lines(message),
      reply && html`<blockquote class="band-reply">${lines(reply)}</blockquote>`,
    ],
    { gap: 'tight' },
  )}${inquiry.canReply && replyForm(band, inquiry)}</article>`;
};

/** `more` is the address of the list's other pages. */
export const inquiriesPanel = (band: string, { items, hasMore, page }: BandInquiryList, more: string): Markup =>
  section(
    'Band inquiries',
    [
      items.length
        ? stack(items.map((one) => inquiryCard(band, one)))
        : emptyLine('No inquiries visible to this account.'),
      hasMore &&
        html`<nav class="pager" aria-label="Pages">${linkButton(`${more}?page=${page + 1}`, 'More inquiries')}</nav>`,
    ],
    { line: 'Private messages for this band, kept separate from K.X show-booking requests.' },
  );

export const inquiryPage = (
  { band, contacts, canWorkspace }: BandKit,
  list: BandInquiryList,
  purpose: string,
): Markup => {
  // Contacts that are not available are dropped here. With booking open and press closed, booking
  // is the one choice. If none is left, a note replaces the form, and the list below stays
  // readable.
  const purposes = contacts.flatMap((contact) =>
    contact.available ? [[contact.purpose, contact.purpose] as const] : [],
  );
  const short = html`maxlength="150"`;
  // City and venue matter for booking alone, so their labels say so and the fields are not marked
  // as required. The message is the one field that the browser insists on.
  const fields = formGrid([
    select('purpose', 'Contact purpose', purposes, purpose),
    input('date', 'Show / proposed date', '', 'date'),
    input('city', 'City / required for booking', '', 'text', short),
    input('venue', 'Venue or venue plan / required for booking', '', 'text', short),
    area('message', 'What are u proposing?', '', html`required maxlength="1500" rows="5"`),
  ]);
  // Members outside the band cannot open its workspace. They read their older inquiries here.
  const more = canWorkspace ? path`#/band-workspace/${band.id}/booking` : path`#/band-inquiry/${band.id}/${purpose}`;
  // The list is part of the page in either case, so a sender can still read earlier replies after
  // the band has closed its contacts.
  return workSpace(
    [
      deskHead({
        back: backToBand(band.id),
        title: `Contact ${band.name}`,
        line: 'A private inquiry to this band’s authorized contacts. It does not confirm a booking.',
      }),
      purposes.length
        ? panel('', artistForm('inquiry', { id: band.id }, fields, 'Send private inquiry'))
        : note('info', 'This band has not enabled a contact inbox yet. Existing inquiry history is still below.'),
      inquiriesPanel(band.id, list, more),
    ],
    { width: 'form', className: 'artist-experience' },
  );
};
