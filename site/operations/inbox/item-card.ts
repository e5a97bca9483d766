/** One offer or assignment, with every answer that it takes now. */
import { promoMeaning } from '../../booking/shared/promo-states.ts';
import { agencyStates, deadlineMarkup, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { consent } from '../../kit/forms/form-controls.ts';
import { html, isEmpty, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { cluster, deskHead, dotted, foldList, linkButton, note, stack, statusLine } from '../../kit/parts.ts';
import { clockRange } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { payChangeLink, payoutLabel } from '../../money/shared/payout-terms.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import type { ScheduleCheck } from '../../records/shift-records.ts';
import { crewRoleMark, crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { area, type Fields, type FormLooks, fld, form, requiredField, upload } from '../shared/agency-form.ts';
import {
  assetButtons,
  comments,
  details,
  joined,
  lines,
  panel,
  pill,
  receiptButton,
  stateHeading,
} from '../shared/agency-markup.ts';
import { intake } from '../shared/band-intake.ts';
import { handoff, postCopy } from '../shared/handoff.ts';

/** Nothing is left to do on it, so it is never overdue. */
export const isClosed = ({ data }: InboxItem): boolean =>
  ['cancelled', 'declined', 'expired', 'completed', 'done', 'published'].includes(data.status);

const reply = (item: InboxItem, action: string, button: string, fields: Fields = [], looks: FormLooks = {}): Markup =>
  form(path`/response/${item.id}`, fields, { record: item, data: {}, values: { action }, button, ...looks });

/** The warnings of a schedule check, with the box that acknowledges exactly these. */
export const travelWarnings = (check?: ScheduleCheck): Markup | undefined =>
  check?.warnings.length
    ? html`${check.warnings.map((warning) => note('warning', warning))}
      ${consent('scheduleAck', 'I reviewed the travel warning', { value: check.ack })}`
    : undefined;

const answers = (item: InboxItem): Value => {
  const { kind, data } = item;
  if (data.pendingVersion || data.status !== 'offered' || (kind === 'shift' && data.preparation)) return nothing;
  return [
    reply(item, 'accept', 'Accept offer', [], { before: travelWarnings(item.schedule) }),
    reply(item, 'decline', 'Decline', [fld('note', 'Optional reason')], { quiet: true }),
  ];
};

/** New terms are answered where they stand beside those in force. */
const shiftTerms = ({ id, data }: InboxItem): Markup => {
  const terms = path`#/work/shifts/${id}`;
  if (!data.pendingVersion) return pill(terms, 'Review complete shift terms / history');
  return note('warning', 'New terms wait for your reply.', {
    actions: linkButton(terms, 'Review new terms', { kind: 'primary' }),
  });
};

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

const partnerWork = (item: InboxItem): Value => {
  const { id, attachment, data } = item;
  const isEngaged = data.status === 'accepted' || data.status === 'confirmed';
  const file = path`/partner-file/${id}`;
  return [
    (isEngaged || data.status === 'offered') &&
      reply(item, 'question', 'Send question', [area('note', 'Question')], { quiet: true }),
    data.status === 'confirmed' &&
      reply(item, 'deliver', 'Send delivery', [requiredField('link', 'Delivery URL', 'url')], {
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

const isToPublish = ({ kind, data }: InboxItem): boolean => kind === 'campaign' && Boolean(data.approvalCurrent);

const publication = (item: InboxItem): Value => [
  handoff(`${item.data.channel} handoff`, postCopy(item.data.copy, item.data.ticketUrl)),
  reply(item, 'publish', 'Record publication', [
    fld('proof', 'Published URL', 'url'),
    area('evidence', 'Proof of distribution'),
  ]),
];

const row = (...pills: Value[]): Value => !isEmpty(html`${pills}`) && cluster(pills);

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

const vendorBooking = ({ data }: InboxItem, application: string): Markup =>
  stack(
    html`<h3>${data.title}</h3>
      <p>Versioned vendor booking · ${spaced(data.status)}</p>
      ${pill(path`#/work/vending/application/${application}`, 'Open vendor agreement & setup packet')}`,
    { className: 'panel' },
  );

type StatusFacts = ReturnType<typeof agencyStates>;

const nameOf = ({ data }: InboxItem): string => data.title || crewRoleName(data.role);

/** What an item is called, and how it stands. */
const headingOf = (item: InboxItem, facts: StatusFacts) => {
  const { data, event } = item;
  return stateHeading(
    html`${data.role && crewRoleMark(data.role)}${nameOf(item)}`,
    data.posting ? promoMeaning(data.posting.state) : data.pendingVersion ? 'changed' : data.status,
    data.posting?.label ?? (data.pendingVersion ? 'New terms' : facts[0]?.label),
    joined(event.title, dayLabel(event.date)),
  );
};

const statusFacts = (item: InboxItem): StatusFacts =>
  item.kind === 'shift' || item.kind === 'partner' ? agencyStates(item, item.event) : [];

const whatIsAgreed = (item: InboxItem, facts: StatusFacts): Value => {
  const { kind, data, event } = item;
  return [
    facts.length > 0 && statusGroups(facts),
    kind === 'shift' && shiftTerms(item),
    lines(
      ['Venue', event.venue],
      kind === 'closeout_followup' && ['Follow-up', data.note],
      ['Deadline', data.due && deadlineMarkup(data.due, event.timeZone, isClosed(item) ? null : undefined)],
      ['Shift', data.call && joined(dayLabel(data.date), clockRange(data.call, data.out))],
      // Text that is handed over stands below, ready to be copied.
      ['Instructions', data.brief || data.briefing || (!isToPublish(item) && data.copy)],
      ['Terms', data.terms],
      ['Expected payout', payoutLabel(data)],
      ['Delivery', data.delivery],
    ),
  ];
};

const whatIsToDo = (item: InboxItem, isAlone: boolean): Value => {
  const { id, kind, data, reconfirmation } = item;
  return [
    kind === 'closeout_followup' && data.status === 'open' && reply(item, 'done', 'Mark follow-up done'),
    comments(data.questions),
    reconfirmation?.canConfirm &&
      form(path`/shift-reconfirm/${id}`, [], {
        record: item,
        button: 'Confirm call time',
        values: { action: 'confirm', reconfirmRevision: reconfirmation.reconfirmRevision },
      }),
    answers(item),
    payChangeLink(kind, id, item.directPay && data.status === 'offered'),
    kind === 'shift' && data.status === 'confirmed' && !item.swapRequested && swapRequest(item),
    intake(item),
    kind === 'partner' && partnerWork(item),
    row(assetButtons(data.assets ?? [])),
    isToPublish(item) && publication(item),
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
};

interface CardLooks {
  /** It is not among others that it could be opened from. */
  isAlone?: boolean;
  open?: boolean;
}

export const itemCard = (item: InboxItem, { isAlone = false, open = isAlone }: CardLooks = {}): Markup => {
  const { id, data } = item;
  if (data.vendorApplicationId) return vendorBooking(item, data.vendorApplicationId);
  const facts = statusFacts(item);
  const body = [whatIsAgreed(item, facts), whatIsToDo(item, isAlone)];
  return details(headingOf(item, facts), stack(body, { className: 'form-width' }), {
    id,
    open,
    attributes: html`data-inbox-item`,
  });
};

/** A page that is about one item alone bears its name, and has nothing to fold. */
export const itemPage = (item: InboxItem): Value => {
  const facts = statusFacts(item);
  const heading = headingOf(item, facts);
  const toDo = whatIsToDo(item, true);
  return [
    deskHead({
      title: nameOf(item),
      line: dotted('Crew assignment', heading.line),
      className: 'agency-header',
    }),
    html`<div class="lone-assignment">${[
      panel('Your assignment', whatIsAgreed(item, facts), { actions: heading.stamp }),
      !isEmpty(html`${toDo}`) && stack(toDo, { className: 'panel' }),
    ]}</div>`,
  ];
};

export const itemCards = (items: readonly InboxItem[], empty: string): Markup =>
  foldList(
    items.map((item) => itemCard(item)),
    { empty, className: 'in-columns' },
  );
