/** The answers that a member can give to an item of their inbox, by its kind and the action. */
import type { InboxItem } from '../../../site/records/offers-inbox-records.ts';
import { recordPublication } from '../../booking/promo-items.ts';
import { personName } from '../../crew/crew-members.ts';
import { guestsOf, saveGuests } from '../../production/guide/guest-list.ts';
import { noteActivity } from '../../production/productions.ts';
import { changeRow, checkRow, fieldsFrom, read, rowsOn, type Sent, saveRow } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import { tellKeepers } from '../../specialist/vendors/bookings.ts';
import { moveShift } from '../../staffing/shifts/moves.ts';
import { checkShift } from '../../staffing/shifts/shifts.ts';
import { type Acting, tellProducers } from '../desk-news.ts';
import { answerPartnerOffer, type Partner } from '../partners.ts';
import { checkStillOn } from '../show-facts.ts';

interface Reply extends Acting {
  item: InboxItem;
  sent: Sent;
}

/**
 * Tests the status that the inbox shows, not the one in the store. The two can differ: a confirmed
 * shift on a cancelled show reads as cancelled in the inbox.
 */
const needs = ({ item: { data } }: Reply, ...states: string[]): void => {
  if (!states.includes(data.status))
    refuse(409, `This is ${data.status.replaceAll('_', ' ')}, so that cannot be done.`);
};

/**
 * An item has the id of the row it stands for. The cast hides a miss, so the store must be the one
 * that belongs to the item's kind.
 */
const rowOf = <Row>(store: Map<string, Row>, { item }: Reply): Row => store.get(item.id) as Row;

const answerShift = (action: 'accept' | 'decline') => (reply: Reply) => {
  const { town, account, sent } = reply;
  moveShift(town, account, rowOf(town.shifts, reply), action, { note: sent.note, scheduleAck: sent.scheduleAck });
};

/**
 * The news stands between the person's name and the quoted title, so it has to read on from one to
 * the other, as in “has a question about”. The changes may be empty, as for guests, whose names
 * are kept in a list of their own.
 */
const changePartner = (reply: Reply, changes: Partial<Partner>, news: string): void => {
  const { town, account, show, item } = reply;
  const line = `${personName(town, account.id)} ${news} “${item.data.title}”`;
  const { type } = changeRow(rowOf(town.partners, reply), changes);
  noteActivity(town, show.id, account.id, line);
  // Vendors are confirmed at the Vendor Desk, so their answers are sent there; all other news to the operations desk.
  if (type === 'vendor' && changes.status) tellKeepers(reply, line);
  else tellProducers(reply, line, 'partners');
};

const answerOffer = (status: 'accepted' | 'declined') => (reply: Reply) => {
  needs(reply, 'offered');
  // An acceptance depends on the show still being on; a decline skips this check.
  if (status === 'accepted') checkStillOn(reply.town, reply.show.id);
  const answered = answerPartnerOffer(reply.town, rowOf(reply.town.partners, reply), status);
  changePartner(reply, { ...answered, answer: read.text(reply.sent.note) }, status);
};

const bandOf = ({ item }: Reply): string =>
  item.intake?.band ?? refuse(409, 'Band details cannot be added to this offer.');

/** An unchanged name keeps its row, and so its admission. */
const nameGuests = (reply: Reply): void => {
  const { town, account, show, sent } = reply;
  const band = bandOf(reply);
  const list = guestsOf(town, show.id);
  const before = list.filter(({ value }) => value.band === band);
  // What is sent replaces the band's whole list, so names left out lose their row, and anything
  // other than an array counts as an empty list. One incomplete name refuses the whole form before
  // anything is saved.
  const named = (Array.isArray(sent.guests) ? sent.guests : []).map((guest) => {
    const first = read.line(guest?.first);
    const last = read.line(guest?.last);
    if (!first || !last) refuse(400, 'Give each guest a first and a last name.');
    // A match at 2 runs splice(2, 1), which takes the row out of the copy and keeps its id. No
    // match gives -1, so splice(-1, 0) takes nothing and a new row is made. Since a match is used
    // up, the same name sent twice cannot claim one row twice.
    const at = before.findIndex(({ value }) => value.first === first && value.last === last);
    return before.splice(at, Number(at >= 0))[0] ?? { id: crypto.randomUUID(), value: { band, first, last } };
  });
  saveGuests(town, show.id, account.id, [...list.filter(({ value }) => value.band !== band), ...named]);
  changePartner(reply, {}, 'named the guests for');
};

/** The lead sees the role that it came from, not the name. A second feedback is added to the first. */
const feedback = ({ town, account, show, item, sent }: Reply): void => {
  if (!item.canFeedback) refuse(409, 'Feedback opens after the show.');
  const note = read.needed(read.text, 'Write what worked and what needs changing.')(sent.note);
  const before = rowsOn(town.showFeedback, show.id).find((row) => row.item === item.id);
  // The set drops a note equal to the stored body: “A” and then “A” stays “A”, while “A” and then
  // “B” becomes both with a blank line between.
  const body = [...new Set([before?.body, note].filter(Boolean))].join('\n\n');
  const role = item.data.role ?? item.data.type ?? '';
  saveRow(town.showFeedback, show.id, before, { account: account.id, item: item.id, role, body });
};

/**
 * Keys are the item's kind, a space and the action sent. A pair without an entry is refused in
 * respond, so the handlers need no check for actions that their kind does not have.
 */
const responses: Record<string, (reply: Reply) => unknown> = {
  'shift accept': answerShift('accept'),
  'shift decline': answerShift('decline'),
  'shift feedback': feedback,
  'partner accept': answerOffer('accepted'),
  'partner decline': answerOffer('declined'),
  'partner question'(reply) {
    needs(reply, 'offered', 'accepted', 'confirmed');
    const message = read.needed(read.text, 'Write your question.')(reply.sent.note);
    const { questions } = rowOf(reply.town.partners, reply);
    changePartner(reply, { questions: [...questions, { by: 'partner', message }] }, 'has a question about');
  },
  'partner deliver'(reply) {
    needs(reply, 'confirmed');
    changePartner(reply, { delivery: read.needed(read.link, 'Add the delivery link.')(reply.sent.link) }, 'delivered');
  },
  'partner production'(reply) {
    // Called for its refusal alone: an offer without a band intake takes no production details.
    bandOf(reply);
    const fields = { stagePlot: read.link, arrival: read.time, technical: read.text };
    const details = fieldsFrom(reply.sent, fields, rowOf(reply.town.partners, reply));
    changePartner(reply, { ...details, advancedAt: reply.town.clock.stamp() }, 'sent the production details for');
  },
  'partner guests': nameGuests,
  'partner feedback': feedback,
  'campaign publish': (reply) => recordPublication(reply, rowOf(reply.town.promoItems, reply), reply.sent),
  'closeout_followup done'(reply) {
    needs(reply, 'open');
    changeRow(rowOf(reply.town.followups, reply), { status: 'done' });
    tellProducers(reply, `the follow-up “${reply.item.data.title}” is done`, 'closeout');
  },
};

/**
 * The revision is checked before the handler runs, so a handler can rely on the item being the
 * version that the member saw. Shifts are recognised by their id in the shift store and have a
 * check of their own; other kinds are checked through the item.
 */
export const respond = (acting: Acting, item: InboxItem, sent: Sent): void => {
  const response = responses[`${item.kind} ${sent.action}`] ?? refuse(400, 'Choose an answer.');
  const shift = acting.town.shifts.get(item.id);
  if (shift) checkShift(shift, sent.revision);
  else checkRow(item, sent);
  response({ ...acting, item, sent });
};
