/** One offer or assignment, with all answers that are possible now. */
import { agencyStates, deadlineMarkup, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { consent, sentByButton } from '../../kit/forms/form-controls.ts';
import { html, isEmpty, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { cluster, foldList, note, stack, statusLine } from '../../kit/parts.ts';
import { clockRange } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { payChangeLink, payoutLabel } from '../../money/shared/payout-terms.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import type { ScheduleCheck } from '../../records/shift-records.ts';
import { crewRoleMark, crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { intake } from '../shared/band-intake.ts';
import { area, type Fields, type FormOptions, fld, form, requiredField, upload } from '../shared/desk-form.ts';
import {
  assetButtons,
  comments,
  details,
  joined,
  lines,
  pill,
  receiptButton,
  stateHeading,
} from '../shared/desk-parts.ts';
import { handoff, postCopy } from '../shared/handoff.ts';

/** Whether the item is finished, so that it is never overdue. */
export const isClosed = ({ data }: InboxItem): boolean =>
  ['cancelled', 'declined', 'expired', 'completed', 'done', 'published'].includes(data.status);

/**
 * Every answer made here posts to the item's response path and is told apart by `action`. The
 * options are spread last, so a caller can replace a default: a delivery passes its own `data` in
 * place of the empty object. An option replaces the whole default and is not merged into it.
 */
const reply = (
  item: InboxItem,
  action: string,
  button: string,
  fields: Fields = [],
  options: FormOptions = {},
): Markup =>
  form(path`/response/${item.id}`, fields, { record: item, data: {}, values: { action }, button, ...options });

/** The warnings of a schedule check, with the checkbox that acknowledges exactly these. */
export const travelWarnings = (check?: ScheduleCheck): Markup | undefined =>
  check?.warnings.length
    ? html`${check.warnings.map((warning) => note('warning', warning))}
      ${consent('scheduleAck', 'I reviewed the travel warning', { value: check.ack })}`
    : undefined;

const answers = (item: InboxItem): Value => {
  const { kind, data } = item;
  // A shift with `preparation` gets no answers on the card even while it is offered, so its reader
  // is left with the link to the complete terms. Other kinds are not held back by `preparation`.
  if (data.status !== 'offered' || (kind === 'shift' && data.preparation)) return nothing;
  // The warnings and their checkbox belong to the accept form alone, so an offer can be declined
  // without acknowledging them.
  return [
    reply(item, 'accept', 'Accept offer', [], { before: travelWarnings(item.schedule), attributes: sentByButton }),
    reply(item, 'decline', 'Decline', [fld('note', 'Optional reason')], { quiet: true, attributes: sentByButton }),
  ];
};

/**
 * The select starts without people. `loadReplacements` in the inbox finds the status line by
 * `data-swap-status` and takes the shift's id from `data-swap-shift`, so both attributes must stay
 * on this fold.
 */
const swapRequest = (item: InboxItem): Markup =>
  details(
    'Request a shift swap',
    [
      statusLine('Open to load qualified crew.', { attributes: html`data-swap-status` }),
      form(
        path`/shift-swap/${item.id}`,
        [{ ...requiredField('replacement', 'Replacement', 'member'), empty: 'Choose…' }],
        {
          record: item,
          values: { action: 'request' },
          button: 'Ask replacement',
        },
      ),
    ],
    { attributes: html`data-swap-shift="${item.id}"` },
  );

/**
 * The forms follow the status. An offered item allows only a question, an accepted one also a
 * file, and a confirmed one also a delivery link. With any other status nothing is drawn.
 */
const partnerWork = (item: InboxItem): Value => {
  const { id, attachment, data } = item;
  const isEngaged = data.status === 'accepted' || data.status === 'confirmed';
  // The same path serves the download button and the upload form.
  const file = path`/partner-file/${id}`;
  return [
    (isEngaged || data.status === 'offered') &&
      reply(item, 'question', 'Send question', [area('note', 'Question')], { quiet: true }),
    data.status === 'confirmed' &&
      reply(item, 'deliver', 'Send delivery', [requiredField('link', 'Delivery URL', 'url')], {
        // The next link replaces it.
        data: { link: data.delivery },
        quiet: Boolean(item.intake),
      }),
    isEngaged && [
      attachment && receiptButton(file, `Download ${attachment}`),
      form(file, [upload('partnerUpload', 'Private attachment · PDF or image up to 4 MB')], {
        record: item,
        key: 'file',
        quiet: true,
        button: attachment ? 'Replace attachment' : 'Attach a file',
      }),
    ],
  ];
};

/**
 * The card calls this only while `approvalCurrent` holds, so the copy is not put forward for
 * posting without a current approval.
 */
const publication = (item: InboxItem): Value => [
  handoff(`${item.data.channel} handoff`, postCopy(item.data.copy, item.data.ticketUrl)),
  reply(item, 'publish', 'Record publication', [
    fld('proof', 'Published URL', 'url'),
    area('evidence', 'Proof of distribution'),
  ]),
];

/**
 * A list of pills that are all false is not empty in itself, so the test is made on the markup
 * they produce. If that is empty, the result is false and no empty cluster is left in the card.
 */
const row = (...pills: Value[]): Value => !isEmpty(html`${pills}`) && cluster(pills);

/**
 * Each link has its own condition, and several can hold at once. The photography link does not
 * depend on the status. The last link is left out when the item stands alone, as it would lead to
 * the page that is already open.
 */
const onward = ({ id, kind, eventId, data: { status, type, role } }: InboxItem, isAlone: boolean): Value =>
  row(
    kind === 'shift' &&
      ['confirmed', 'attended'].includes(status) &&
      pill(path`#/show-day/${eventId}`, 'Open show-day control room'),
    type === 'vendor' &&
      ['accepted', 'confirmed'].includes(status) &&
      pill(path`#/staff-show/${eventId}/vendor-logistics`, 'Vendor logistics'),
    (type === 'photographer' || role === 'photo') &&
      pill(path`#/work/photography/${id}`, 'Photo brief / access / delivery'),
    !isAlone && pill(path`#/work/partners/${id}`, 'Open only this assignment'),
  );

/**
 * This takes the place of the whole card: the answers, files and other links of an assignment are
 * not drawn, only the way to the vendor agreement.
 */
const vendorBooking = ({ data }: InboxItem, application: string): Markup =>
  stack(
    html`<h3>${data.title}</h3>
      <p>Versioned vendor booking · ${spaced(data.status)}</p>
      ${pill(path`#/work/vending/application/${application}`, 'Open vendor agreement & setup packet')}`,
    { className: 'panel' },
  );

/**
 * `open` falls back to `isAlone`, which must therefore come before it in the pattern. Without
 * options a card starts folded, and with `isAlone` it stands open and loses the link to itself.
 * With `open` alone it would stand open and keep that link.
 */
export const itemCard = (
  item: InboxItem,
  { isAlone = false, open = isAlone }: { isAlone?: boolean; open?: boolean } = {},
): Markup => {
  const { id, kind, data, event, reconfirmation } = item;
  if (data.vendorApplicationId) return vendorBooking(item, data.vendorApplicationId);
  // Only shifts and partner work have these facts. For other kinds the list is empty, so the
  // heading gets no label from it and the status groups are left out.
  const facts = kind === 'shift' || kind === 'partner' ? agencyStates(item, event) : [];
  const heading = stateHeading(
    html`${data.role && crewRoleMark(data.role)}${data.title || crewRoleName(data.role)}`,
    data.status,
    facts[0]?.label,
    joined(event.title, dayLabel(event.date)),
  );
  // The order here is the order on the page, with terms and payout above the answers. For a closed
  // item the deadline gets null in place of undefined, which keeps it from being called overdue:
  // on 4 March, work due on 1 March reads “Overdue” while approved, but “Due” once published.
  const body = [
    facts.length > 0 && statusGroups(facts),
    kind === 'shift' && row(pill(path`#/work/shifts/${id}`, 'Review complete shift terms / history')),
    lines(
      ['Venue', event.venue],
      kind === 'closeout_followup' && ['Follow-up', data.note],
      data.status === 'offered' && ['Reply by', data.expires && dayLabel(data.expires)],
      ['Deadline', data.due && deadlineMarkup(data.due, event.timeZone, isClosed(item) ? null : undefined)],
    ),
    kind === 'closeout_followup' && data.status === 'open' && reply(item, 'done', 'Mark follow-up done'),
    lines(
      ['Shift', data.call && joined(dayLabel(data.date), clockRange(data.call, data.out))],
      ['Instructions', data.brief || data.briefing || data.copy],
      ['Terms', data.terms],
      ['Expected payout', payoutLabel(data)],
      ['Delivery', data.delivery],
    ),
    comments(data.questions),
    reconfirmation?.canConfirm &&
      form(path`/shift-reconfirm/${id}`, [], {
        record: item,
        button: 'Confirm call time',
        values: { action: 'confirm', reconfirmRevision: reconfirmation.reconfirmRevision },
      }),
    answers(item),
    payChangeLink(kind, id, item.directPay && data.status === 'offered'),
    kind === 'shift' && data.status === 'confirmed' && swapRequest(item),
    kind === 'partner' && partnerWork(item),
    row(assetButtons(data.assets ?? [])),
    kind === 'campaign' && data.approvalCurrent && publication(item),
    intake(item),
    item.canFeedback &&
      reply(
        item,
        'feedback',
        'Send private post-show feedback',
        [area('note', 'What worked and what needs changing')],
        { quiet: true },
      ),
    onward(item, isAlone),
  ];
  return details(heading, stack(body, { className: 'form-width' }), {
    id,
    open,
    attributes: html`data-inbox-item`,
  });
};

/**
 * No options are passed, so the cards start folded and keep their link to the single assignment.
 */
export const itemCards = (items: readonly InboxItem[], empty: string): Markup =>
  foldList(
    items.map((item) => itemCard(item)),
    { empty, columns: true },
  );
