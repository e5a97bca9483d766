/** Handovers of the door's cash drawer: two people count, the second without knowing the first amount. */

import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { typedCents } from '../../../site/money/shared/payout-terms.ts';
import type { DrawerReceipt } from '../../../site/records/door-records.ts';
import type { DoorDrawer, DrawerAction, DrawerHandoff } from '../../../site/records/show-tool-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import { producersOf, type ShowAtWork, showAtWork, workOn } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, checkRevision, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { confirmedCrew, isCovered, isHeld, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';

export const capacitySource = { name: 'This show’s production record' };

/**
 * The stored form always has the first amount, in cents. Whether a reader may see it, and the
 * difference, depend on the reader and the state, so drawerView() works them out for each answer.
 */
interface Handoff extends Omit<DrawerHandoff, 'canAcknowledge' | 'difference' | 'sent'> {
  show: string;
  sent: number;
}

/**
 * A Map keeps the order of insertion, so the latest handover is the last. currentReceipt() and the
 * reversed list in drawerView() rely on that.
 */
export const stores = () => ({ drawerHandoffs: new Map<string, Handoff>() });

const handoffsOf = ({ town, show }: ShowAtWork): Handoff[] =>
  [...town.drawerHandoffs.values()].filter((handoff) => handoff.show === show.id);

const isPartyTo = ({ from, to }: Handoff, { id }: Account): boolean => id === from || id === to;

/**
 * Door shifts in any status. drawerAt() picks out those that open the page.
 */
const doorShifts = ({ town, show }: ShowAtWork) => shiftsOn(town, show.id).filter(({ terms }) => terms.role === 'door');

/** People with a confirmed door shift, or with the right to the door of this show. */
const doorWorkers = (work: ShowAtWork): string[] => {
  const confirmed = confirmedCrew(work.town, work.show.id).filter(({ terms }) => terms.role === 'door');
  const hasDoor = ({ id, permissions }: Account) =>
    confirmed.some(({ account }) => account === id) ||
    permissions.some(({ capability, event_id }) => capability === 'checkin' && event_id === work.show.id);
  // Starting from the accounts lists a person once, even with both a confirmed shift and the right
  // to check in.
  return [...work.town.accounts.values()].filter((account) => isHere(account) && hasDoor(account)).map(({ id }) => id);
};

/** The possible receivers. Producers are among them, as they take the drawer at the end of the night. */
const receiversOf = (work: ShowAtWork): string[] => {
  const leads = producersOf(work.town, work.show.id);
  // The Set drops a producer who also works the door. The sender is left out, as nobody can be the
  // second person to their own count.
  return [...new Set([...doorWorkers(work), ...leads])].filter((id) => id !== work.account.id);
};

/**
 * When the show is off nobody can start a handover, whatever their rights. Receipts that already
 * exist can still be counted and resolved.
 */
const canSend = (work: ShowAtWork): boolean =>
  !isOff(work.town, work.show.id) && (work.rights.doorReport || doorWorkers(work).includes(work.account.id));

/**
 * This looks at one pair of people. A sender may have counts waiting with two receivers at once,
 * but not two with the same one.
 */
const isWaiting = (work: ShowAtWork, receiver: string): boolean =>
  handoffsOf(work).some(({ from, to, state }) => state === 'awaiting' && from === work.account.id && to === receiver);

/**
 * The `??` lets a count of 0 through, as an empty drawer is a valid count. By the tests, '412.5'
 * becomes 41250 and an empty amount is refused.
 */
const counted = (sent: Sent<DrawerAction>): number =>
  typedCents(sent.amount) ?? refuse(400, 'Enter the counted cash in dollars, with up to two decimals.');

/** No amount is ever in a notice. */
const tellOf = ({ town, account: actor, show }: ShowAtWork, { id }: Handoff, people: string[], news: string): void => {
  const href = path`#/work/show-tools/door-drawer/${show.id}?receipt=${id}`;
  // The sender may also be a producer and so stand in the list twice. The Set leaves them one
  // notice.
  for (const account of new Set(people))
    tell(town, { account, actor: actor.id, kind: 'work', text: `${news}: ${show.title}`, href, show: show.id });
};

/**
 * Finds the receipt and applies the checks in a fixed order: it belongs to this show, the person
 * may act on it, it is in the expected state, and the revision is current. `may` refuses by
 * throwing, so somebody without the right gets 403 before the state is looked at.
 */
const receiptFor = (
  work: ShowAtWork,
  sent: Sent<DrawerAction>,
  state: Handoff['state'],
  may: (handoff: Handoff) => void,
): Handoff => {
  const handoff = handoffsOf(work).find(({ id }) => id === sent.id) ?? refuse(404, 'This receipt was not found.');
  may(handoff);
  // The state is checked before the revision, so a receiver who has learned the first amount
  // cannot count again, not even with the new revision.
  if (handoff.state !== state)
    refuse(409, 'This was already recorded, and what u sent now is not. Review the receipt.');
  checkRevision(sent.revision, handoff.revision, 'This receipt changed. Review it and try again.');
  return handoff;
};

/**
 * The steps of a receipt: `send` makes it awaiting, `acknowledge` turns it into acknowledged or
 * discrepancy, and `resolve` accepts only a discrepancy. Each returns the stored object itself,
 * which later steps go on changing.
 */
const actions = {
  send(work: ShowAtWork, sent: Sent<DrawerAction>): Handoff {
    const { town, account, show } = work;
    if (!canSend(work)) refuse(403, 'Only the door crew and the leads of a show that is on hand over its drawer.');
    const to = oneOf(receiversOf(work), sent.receiver, 'Choose the incoming Door worker.');
    // once() covers a repeat of the same request. This stops a new request that would put a second
    // count before the same receiver.
    if (isWaiting(work, to))
      refuse(409, `Your earlier count is recorded and waits for ${personName(town, to)}. This one was not recorded.`);
    // The amount and the note are read while the object is built, so a refused amount leaves
    // nothing in the store and sends no notice.
    const handoff: Handoff = {
      id: crypto.randomUUID(),
      show: show.id,
      revision: 1,
      state: 'awaiting',
      from: account.id,
      to,
      sent: counted(sent),
      note: text(sent.note, 1000),
      receiverNote: '',
      resolution: '',
    };
    town.drawerHandoffs.set(handoff.id, handoff);
    tellOf(work, handoff, [to], 'Count the door drawer');
    return handoff;
  },
  acknowledge(work: ShowAtWork, sent: Sent<DrawerAction>): Handoff {
    const handoff = receiptFor(work, sent, 'awaiting', ({ to }) => {
      if (to !== work.account.id) refuse(403, 'Only the incoming worker records this count.');
    });
    // Both inputs are read before the receipt is touched. An unreadable amount therefore leaves it
    // awaiting, and the receiver can try again.
    const received = counted(sent);
    const receiverNote = text(sent.note, 1000);
    // Whole cents are compared without any tolerance: 40000 received against 41250 sent is a
    // discrepancy.
    const agrees = received === handoff.sent;
    Object.assign(handoff, { received, receiverNote, state: agrees ? 'acknowledged' : 'discrepancy' });
    handoff.revision++;
    // Counts that agree concern only the sender. A difference also goes to the producers, since
    // they are the ones who can resolve it.
    if (agrees) tellOf(work, handoff, [handoff.from], 'Both drawer counts agree');
    else tellOf(work, handoff, [handoff.from, ...producersOf(work.town, handoff.show)], 'The drawer counts differ');
    return handoff;
  },
  resolve(work: ShowAtWork, sent: Sent<DrawerAction>): Handoff {
    // The right to manage is all that counts here, so a producer who sent or received the drawer
    // may resolve its difference too.
    const handoff = receiptFor(work, sent, 'discrepancy', () => {
      if (!work.rights.manage) refuse(403, 'Only the people who produce this show resolve a discrepancy.');
    });
    // An empty note is refused here, while both counts may go without one.
    const resolution = text(sent.note, 1000) || refuse(400, 'Enter the resolution.');
    // Neither amount is corrected, so the difference stays readable beside its explanation.
    Object.assign(handoff, { resolution, state: 'resolved', revision: handoff.revision + 1 });
    tellOf(work, handoff, [handoff.from, handoff.to], 'The drawer discrepancy was resolved');
    return handoff;
  },
};

/**
 * The filter makes a new array, so drawerView() can reverse the result without turning round the
 * stored order.
 */
const seenBy = (work: ShowAtWork): Handoff[] =>
  handoffsOf(work).filter((handoff) => work.rights.manage || isPartyTo(handoff, work.account));

/** The receipt that the member has to count, else the latest that they may read. Without amounts. */
export const currentReceipt = (work: ShowAtWork): DrawerReceipt | undefined => {
  const seen = seenBy(work);
  // A count that waits for this member wins over newer receipts. Without one the latest visible
  // receipt is taken, and undefined if there is none.
  const current = seen.findLast(({ state, to }) => state === 'awaiting' && to === work.account.id) ?? seen.at(-1);
  return current && { id: current.id, state: current.state };
};

const drawerView = (work: ShowAtWork): DoorDrawer => {
  const { town, account, show, production, rights } = work;
  const seen = seenBy(work);
  const receivers = receiversOf(work);
  // People from old receipts are included even if they no longer work the door, so every `from`
  // and `to` in the items has a name. Only current receivers without a waiting count are marked
  // available.
  const named = new Set([...doorWorkers(work), ...receivers, ...seen.flatMap(({ from, to }) => [from, to])]);
  return {
    event: {
      title: show.title,
      date: show.date,
      room: show.venue ?? '',
      capacity: production.capacity,
      capacitySource,
    },
    members: [...named].map((id) => ({
      id,
      name: personName(town, id),
      available: receivers.includes(id) && !isWaiting(work, id),
    })),
    canSend: canSend(work),
    manage: rights.manage,
    items: seen.reverse().map(({ show: _, ...handoff }) => {
      // This keeps the second count blind: the first amount is left out for exactly the person who
      // still has to count. The sender sees it all along, and the receiver once their own count is
      // in.
      const canAcknowledge = handoff.state === 'awaiting' && handoff.to === account.id;
      const { sent, received } = handoff;
      // Negative when money is missing: 9500 received against 10000 sent gives -500. The test is
      // for undefined, so a received 0 still gives a difference.
      const difference = received === undefined ? undefined : received - sent;
      return { ...handoff, canAcknowledge, difference, sent: canAcknowledge ? undefined : sent };
    }),
  };
};

/**
 * The gate for both reading and posting. It is wider than canSend(): a party to an earlier receipt
 * keeps access without a door shift, and each action then checks its own right.
 */
const drawerAt = (call: Call): ShowAtWork => {
  const work = workOn(call);
  const { account, rights } = work;
  const isAtDoor =
    rights.doorReport ||
    doorShifts(work).some((shift) => shift.account === account.id && (isHeld(shift) || isCovered(shift))) ||
    handoffsOf(work).some((handoff) => isPartyTo(handoff, account));
  return isAtDoor ? work : refuse(403, 'The drawer is for the door crew and the leads of this show.');
};

export const routes = new Hono<Env>()
  .get('/workspace/show-tools/door-drawer/:id', (call) => call.json(drawerView(drawerAt(call))))
  .post('/workspace/show-tools/door-drawer/:id', async (call) => {
    const work = drawerAt(call);
    const sent = await body<DrawerAction>(call);
    const action = oneOf(['send', 'acknowledge', 'resolve'], sent.action, 'Choose what to do.');
    // A repeated requestId gives back the id of the first receipt and does not run the action
    // again.
    const { id } = await once(work.town, work.account, sent.requestId, () => actions[action](work, sent));
    return call.json({ id });
  });

/** A receipt in every state. */
export const seed = (town: Town): void => {
  // The samples go through the real actions, so they obey the same rules as a member's request. An
  // empty `count` leaves the receipt awaiting, and an empty `resolution` leaves it as it was
  // counted.
  const handOver = (show: string, to: string, amount: string, count = '', resolution = '') => {
    const by = (username: string) => showAtWork(town, town.accounts.get(sampleId(username)) as Account, show);
    const handoff = actions.send(by('ines.k'), { receiver: sampleId(to), amount, note: 'The float, in small bills.' });
    if (count) actions.acknowledge(by(to), { ...handoff, amount: count, note: 'Counted twice.' });
    // `handoff` is the stored object, so after the count its revision is already 2. Spreading it
    // only now is what gets past checkRevision().
    if (resolution) actions.resolve(by('rafa.d'), { ...handoff, note: resolution });
  };
  earlier(town, town.clock.now() - hour, () => {
    // 190 against 200 is a difference of -1000 cents, which is then resolved. The next lines give
    // an open discrepancy, an agreement and a count that still waits.
    handOver('last-warm-night', 'tomas.r', '200', '190', 'A ten lay under the tray.');
    handOver('coat-check-blues', 'lena.w', '200', '195');
    handOver('low-tide-signal', 'tomas.r', '200', '200');
    handOver('low-tide-signal', 'lena.w', '100');
  });
};
