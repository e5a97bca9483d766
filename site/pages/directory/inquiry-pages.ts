/** The inbox of work inquiries, and one thread. */
import { path } from '../../kit/answers.ts';
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { conversation, conversationHead, type Message } from '../../kit/parts/conversation.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  type ButtonOptions,
  button,
  deskHead,
  dotted,
  filterBar,
  fold,
  foldList,
  formFrame,
  hint,
  linkButton,
  note,
  recordList,
  recordRow,
  section,
  stamp,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { dateTime, empty } from '../../kit/small-markup.ts';
import type { InquiryInbox, InquiryMessage, InquirySummary, WorkInquiry } from '../../records/directory-records.ts';
import { inquiryStatuses } from '../shared/directory-options.ts';
import { labelIn } from '../shared/page-vocabulary.ts';
import { directoryTools, listingAddress, proposedDay, roleLabel } from './directory-parts.ts';
import './inquiry-pages.css';

/**
 * Draws the inbox of work inquiries and the page of a single thread. Both take a summary of the
 * inquiry and share its wording for budget, status and date. The inbox reads its filters back from
 * the address, while the thread decides from flags on the inquiry which moves the reader is
 * offered. Forms carry the inquiry's id and revision as attributes, and the code that handles a
 * submission can pick them up there.
 */
const budgetText = ({ budgetState, budgetAmount }: InquirySummary): string =>
  labelIn(
    { unpaid: 'Unpaid proposal', undecided: 'Budget not decided', amount: `${moneyLabel(budgetAmount)} proposed` },
    budgetState,
  );

/**
 * The raw status goes to the stamp beside its label, so a new status needs an entry in the shared
 * vocabulary to read well.
 */
const statusStamp = ({ status }: InquirySummary): Markup => stamp(status, labelIn(inquiryStatuses, status));

/**
 * Unread shows twice, as a "New" stamp in the title and as the state of the row. When it is false,
 * both places receive false instead of markup.
 */
const inquiryRow = (inquiry: InquirySummary): Markup =>
  recordRow({
    title: html`${inquiry.eventTitle} ${inquiry.unread && stamp('new', 'New')}`,
    state: inquiry.unread && 'unread',
    line: inquiry.target.name,
    due: dotted(proposedDay(inquiry.date), budgetText(inquiry)),
    stamp: statusStamp(inquiry),
    onward: linkButton(path`#/inquiries/${inquiry.id}`, 'Open private inquiry'),
    attributes: html`data-id="${inquiry.id}"`,
  });

/**
 * The hash supplies the filters and the base for the pager's links, so moving between pages keeps
 * the search. The inbox data supplies rows, total and page.
 */
export const inboxPage = ({ items, total, page, hasMore }: InquiryInbox, hash: string, member: string): Markup => {
  // The defaults apply to keys absent from the address. "all" must remain a key of the box choices
  // below, or an address without a box would select nothing.
  const { q = '', box = 'all', status = '' } = Object.fromEntries(queryOf(hash));
  return workSpace([
    directoryTools(member),
    deskHead({
      title: 'Your work inquiries',
      line: 'Private requests and replies. Nothing here confirms a booking or payment.',
    }),
    filterBar({
      search: input('q', 'Search your inquiries', q, 'search', html`maxlength="120"`),
      filters: [
        selectField('box', 'Inbox', Object.entries({ all: 'All', received: 'Received', sent: 'Sent' }), box),
        selectField('status', 'Status', [['', 'Any status'], ...Object.entries(inquiryStatuses)], status),
        button('Filter inquiries', { submit: true }),
      ],
      count: `${total} inquiries`,
      attributes: html`data-dir-form="inbox-filter" data-key="${hash}"`,
    }),
    items.length
      ? recordList(items.map(inquiryRow))
      : html`<h2 class="sr-only">Inquiries</h2>${empty(
          q || status ? 'No matching inquiries' : 'No inquiries yet',
          'Requests addressed to u or your authorized organization team will appear here.',
        )}`,
    pager({ hash, page, more: hasMore, previous: 'Previous inquiries', next: 'More inquiries' }),
  ]);
};

/* ---- A thread ---- */

const messageOf = ({ from, at, text, action }: InquiryMessage, { mine, requester }: WorkInquiry): Message => ({
  from,
  time: dateTime(at),
  text,
  isOwn: (from === requester.name) === mine,
  more: html`<p class="eyebrow">${spaced(action)}</p>`,
});

/**
 * Shared by the reply and the report. The key joins the form's name and the id, so the two forms
 * of one thread stay distinct, and only the reply is boxed. The message is required, which the
 * buttons that need no words have to get round.
 */
const threadForm = ({ id, revision }: WorkInquiry, name: string, label: string, actions: Value): Markup =>
  formFrame({
    body: area('message', label, '', html`required maxlength="2000" rows="3"`),
    actions,
    boxed: name === 'response',
    attributes: html`data-dir-form="${name}" data-key="${name} ${id}" data-id="${id}" data-revision="${revision}"`,
  });

/**
 * One form with several submit buttons. The pressed button contributes its value as "action", so
 * the same message field serves a plain reply, an acceptance or a refusal.
 */
const responseForm = (inquiry: WorkInquiry): Markup => {
  // Options are spread last, so a caller can add a kind or attributes, or replace the defaults.
  const move = (value: string, label: string, options: ButtonOptions = {}) =>
    button(label, { submit: true, name: 'action', value, ...options });
  // Blocking a person also removes follows in both directions, while for an organization it stops
  // further work requests. The question spells out which of the two applies and travels on the
  // button as an attribute.
  const question =
    inquiry.target.kind === 'person'
      ? 'Block this account? Follows and follow requests between u will also be removed. Private inquiry history stays.'
      : 'Stop further work requests for this organization? Other pages are unaffected; private inquiry history stays.';
  // A reply is offered whenever this form is shown. The three decisions need canReply, withdrawing
  // is for the one whose request it is, and blocking needs canBlock. Withdrawing and blocking
  // carry formnovalidate because the message is required: with an empty field the browser would
  // otherwise refuse to submit them.
  return threadForm(inquiry, 'response', 'Reply / clear next step', [
    inquiry.canReply && [
      move('request_details', 'Request details'),
      move('accept_discussion', 'Accept discussion'),
      move('decline', 'Decline'),
    ],
    move('reply', 'Send reply', { kind: 'primary' }),
    inquiry.mine && move('withdraw', 'Withdraw request', { attributes: html`formnovalidate` }),
    inquiry.canBlock &&
      move('block', 'Block further contact', {
        kind: 'danger',
        attributes: html`formnovalidate data-dir-question="${question}"`,
      }),
  ]);
};

/**
 * From top to bottom: heading, terms, the original opportunity if there is one, messages, then the
 * reply form or a note that the thread is closed. The report form stands outside that choice, so a
 * closed thread can still be reported. A message counts as the reader's own when "sent by the
 * requester" and "mine" agree: if the inquiry is not mine, messages from other names than the
 * requester's are shown as own. The section carries id, revision and, when unread, a marker for
 * scripts.
 */
export const threadPage = (inquiry: WorkInquiry): Markup => {
  const { id, revision, unread, eventTitle, target, role, requester, date, city, opportunity, messages } = inquiry;
  return section(
    '',
    [
      conversationHead({
        back: { href: '#/inquiries', label: 'Back to work inquiries' },
        title: eventTitle,
        state: statusStamp(inquiry),
        line: dotted(target.name, roleLabel(role)),
        more: html`<p>${dotted(requester.name, requester.href && html`<a href="${listingAddress(requester.href)}">Requester profile</a>`)}</p>`,
      }),
      html`<div class="inquiry-terms">
        <strong>${dotted(proposedDay(date), city)}</strong>
        <strong>${budgetText(inquiry)}</strong>
        <p>Replies: this private thread. Discussion acceptance is not booking confirmation.</p>
      </div>`,
      opportunity &&
        fold(
          'Original opportunity terms',
          [
            html`<h2>${opportunity.title}</h2><p class="inquiry-text">${opportunity.terms}</p>`,
            hint(`Listing closes ${dateTime(opportunity.expiresAt)}`),
          ],
          { boxed: true },
        ),
      conversation(messages.map((message) => messageOf(message, inquiry))),
      inquiry.canContinue
        ? responseForm(inquiry)
        : note('info', 'This thread is closed to new messages. Existing private history remains.'),
      foldList([
        fold('Report this inquiry privately', [
          hint('Only K.X admins receive the report and access to this thread. Describe the issue clearly.'),
          threadForm(inquiry, 'report', 'What should admins review?', submitButton('Send private report')),
        ]),
      ]),
    ],
    {
      className: 'loose form-width',
      attributes: html`data-dir-inquiry="${id}" data-revision="${revision}"${unread && html` data-unread`}`,
    },
  );
};
