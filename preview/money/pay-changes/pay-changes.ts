/** Requests for other pay on an offer. They are binding: approving one also accepts and confirms the offer. */

import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { paymentMethods } from '../../../site/money/shared/payment-methods.ts';
import { hourlyPay, typedCents } from '../../../site/money/shared/payout-terms.ts';
import type {
  PayChangeAction,
  PayChangeList,
  PayChangeRequest,
  PayChangeState,
  PayTerms,
} from '../../../site/records/pay-change-records.ts';
import type { Account } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import type { Sent } from '../../server/desk-records.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  keyOf,
  member,
  once,
  oneOf,
  refuse,
  text,
} from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { titleOfShow } from '../../staffing/shifts/shifts.ts';
import { type PayOffer, payOffer } from './pay-offers.ts';

/**
 * One request with its outcome. A decided or closed request stays in the list, and a later one is
 * added behind it.
 */
interface Asked {
  /** The member who asked. */
  account: string;
  state: PayChangeState;
  /** The version and the deadline of the offer that the request is about. */
  version: number | string;
  deadline: string;
  /**
   * The pay of the offer at the time of asking. It is kept here because the offer's own terms can
   * change afterwards.
   */
  original: PayTerms;
  proposed: PayTerms;
  submittedAt: string;
  decidedAt?: string;
  decision?: string;
  /**
   * Set on approval alone, to the version that the offer's `confirm` returns.
   */
  acceptedVersion?: number | string;
}

interface PayChange {
  type: string;
  id: string;
  /**
   * Goes up with each request, decision and closing by `due`, so that an answer based on an older
   * state is refused.
   */
  revision: number;
  /** Oldest first. */
  requests: Asked[];
}

export const stores = () => ({
  /** By `keyOf(type, id)` of the offer. */
  payChanges: new Map<string, PayChange>(),
});

const pageSize = 30;
export const payChangeHref = ({ type, id }: PayChange): string => path`#/work/pay-changes/${type}/${id}`;

/** An offer with its pay requests. Undefined for everybody but the member it was made to and its reviewers. */
export const payMatter = (town: Town, account: Account, type: string, id: string) => {
  const offer = payOffer(town, type, id);
  const own = offer?.account === account.id;
  // A missing offer and one that the account may not see give the same result, so the routes
  // answer both with the same 404.
  if (!offer || !(own || offer.reviews(account))) return undefined;
  // An offer nobody has asked about gets an empty record that is not stored yet. `requestPay`
  // stores it with the first request, so reading leaves no trace.
  const change = town.payChanges.get(keyOf(type, id)) ?? { type, id, revision: 0, requests: [] };
  // If the offer passed to another member, they must not read the requests of the previous one.
  const requests = change.requests.filter((request) => !own || request.account === account.id);
  const latest = requests.at(-1);
  const isPending = latest?.state === 'pending';
  // Unpaid work has no `pay`, so there is nothing to ask about.
  const canRequest = own && offer.standing === 'open' && Boolean(offer.pay) && !isPending;
  // A member who also reviews the show still cannot review a request on their own offer.
  return { town, account, offer, change, requests, latest, own, canRequest, canReview: isPending && !own };
};

type Matter = NonNullable<ReturnType<typeof payMatter>>;

const receiptOf = ({ town, offer, change, requests, latest, own, canRequest, canReview }: Matter): PayChangeRequest => {
  // A request about earlier terms does not count for an offer that is open with new ones.
  const current = offer.standing === 'open' && latest?.version !== offer.version ? undefined : latest;
  // Without a current request all of these stay undefined, and the receipt falls back to the
  // offer's own pay.
  const { state, proposed, decision, submittedAt, decidedAt, acceptedVersion } = current ?? {};
  return {
    name: own ? offer.name : `${offer.name} · ${personName(town, offer.account)}`,
    event: titleOfShow(town, offer.show),
    state,
    proposed,
    decision,
    submittedAt,
    decidedAt,
    acceptedVersion,
    own,
    canRequest,
    canReview,
    revision: change.revision,
    offerRevision: offer.revision,
    originalHref: offer.href,
    original: current?.original ?? offer.pay ?? { basis: 'flat', rate: 0, total: 0 },
    offerActive: offer.standing === 'open',
    fixedHours: offer.fixedMinutes !== undefined,
    schedule: canRequest ? offer.schedule?.() : undefined,
    requiresPreparation: Boolean(offer.requiresPreparation),
    history: requests
      .filter((request) => request !== current)
      .map(({ state, decidedAt, submittedAt, original, proposed }) => ({
        state,
        at: decidedAt ?? submittedAt,
        original,
        proposed,
      }))
      .reverse(),
  };
};

/**
 * Turns the form into stored pay, in cents and whole minutes. It refuses a proposal that equals
 * the offer, as approving that would be a plain acceptance.
 */
const proposalFrom = (sent: Sent<PayChangeAction>, original: PayTerms, { fixedMinutes }: PayOffer): PayTerms => {
  const basis = oneOf(['flat', 'hourly'], sent.basis, 'Choose a pay type.');
  const rate = typedCents(sent.rate) ?? refuse(400, 'Enter an amount from 0 to 9999999.99, with up to two decimals.');
  const method =
    oneOf(['', ...Object.keys(paymentMethods)], sent.method ?? '', 'Choose a payment method.') || original.method;
  const hours = Number(sent.hours);
  // The range is negated so that missing or malformed hours, which become NaN, are refused too.
  if (basis === 'hourly' && fixedMinutes === undefined && !(hours >= 0.02 && hours <= 999))
    refuse(400, 'Enter the estimated hours, from 0.02 to 999.');
  // Hours of 1.5 become 90 minutes. The lower limit of 0.02 hours rounds to 1 minute, so an hourly
  // request never ends up with none. A length fixed by the offer wins over anything sent.
  const minutes = fixedMinutes ?? (basis === 'hourly' ? Math.round(hours * 60) : undefined);
  const total = basis === 'hourly' ? hourlyPay(rate, minutes ?? 0) : rate;
  // Hours are compared through the total: the same hourly rate for more hours counts as a change
  // once the total differs.
  if (basis === original.basis && rate === original.rate && total === original.total && method === original.method)
    refuse(400, 'This is the pay of the original offer. Change it, or accept the offer as it is.');
  // The spread keeps what the form does not ask for, such as the currency of a shift.
  return { ...original, basis, rate, total, method, minutes };
};

const tellOf = ({ town, account, offer, change }: Matter, people: string[], news: string): void => {
  const text = `${news}: ${offer.name} · ${titleOfShow(town, offer.show)}`;
  for (const told of people)
    tell(town, { account: told, kind: 'work', text, href: payChangeHref(change), show: offer.show, actor: account.id });
};

/**
 * Everything that can refuse runs before the request is added, so a refused one leaves the record
 * and its revision as they were.
 */
export const requestPay = (matter: Matter, sent: Sent<PayChangeAction>): void => {
  const { town, account, offer, change, own, canRequest } = matter;
  if (!own) refuse(403, 'Only the member it was offered to can ask for other pay.');
  const original = (canRequest && offer.pay) || refuse(409, 'U can’t ask for a pay change on this offer right now.');
  const proposed = proposalFrom(sent, original, offer);
  // Approval accepts the offer on the member's behalf without asking again, so they must already
  // be able to accept it now.
  offer.checkAsking?.(sent);
  // Copied because the offer can move on: `due` compares the version later, and the pending list
  // is sorted by this deadline.
  const { version, deadline } = offer;
  const submittedAt = town.clock.stamp();
  change.requests.push({ account: account.id, state: 'pending', version, deadline, original, proposed, submittedAt });
  change.revision++;
  // Needed for the first request, whose record exists only in the matter until now. Later ones put
  // the same object back.
  town.payChanges.set(keyOf(change.type, change.id), change);
  tellOf(matter, offer.reviewers(), `${personName(town, account.id)} asks for a pay change`);
};

export const decidePay = (matter: Matter, approves: boolean, note: string): void => {
  const { town, account, offer, change, latest, own, canReview } = matter;
  // Comes before the check of `canReview`, which is false for one's own request as well and would
  // give the wrong reason.
  if (own) refuse(403, 'Somebody else must decide your own pay change.');
  const asked = (canReview && latest) || refuse(409, 'No pay change is waiting for a decision.');
  // Must come before the state changes. If the offer can no longer be confirmed, `confirm` refuses
  // and the request stays pending.
  if (approves) asked.acceptedVersion = offer.confirm(account.id, asked.proposed);
  asked.state = approves ? 'approved' : 'declined';
  asked.decidedAt = town.clock.stamp();
  // A note of "Too much." gives "Declined by", the name, a colon and the note. Without one the
  // sentence ends in a full stop.
  asked.decision = `${approves ? 'Approved' : 'Declined'} by ${personName(town, account.id)}${note ? `: ${note}` : '.'}`;
  change.revision++;
  tellOf(matter, [offer.account], approves ? 'Pay change approved' : 'Pay change declined, the original offer stands');
};

/** Closes requests whose offer has expired, changed or been answered. */
export const due = (town: Town): void => {
  for (const change of town.payChanges.values()) {
    // Looking at the last request is enough, as the ones before it have had their outcome.
    const asked = change.requests.at(-1);
    if (asked?.state !== 'pending') continue;
    const offer = payOffer(town, change.type, change.id);
    if (offer?.standing === 'open' && offer.version === asked.version && offer.account === asked.account) continue;
    // An offer that is gone or answered counts as superseded, like one with new terms. No
    // `decidedAt` is set, so the history shows the time of asking.
    asked.state = offer?.standing === 'expired' ? 'expired' : 'superseded';
    change.revision++;
  }
};

const listOf = (town: Town, account: Account, { view, page: wanted }: Record<string, string>): PayChangeList => {
  const mode = view === 'history' ? 'history' : 'pending';
  const found = [...town.payChanges.values()]
    .flatMap(({ type, id }) => {
      // Does the filtering by account: reviewers get the offers they may decide, other members the
      // ones made to them.
      const matter = payMatter(town, account, type, id);
      // Each offer gives at most one row per view, its newest match. One that was declined and
      // asked about again is in both views, with a different request in each.
      const shown = matter?.requests.findLast(({ state }) => (state === 'pending') === (mode === 'pending'));
      return matter && shown ? { ...matter, shown } : [];
    })
    .sort((one, other) =>
      mode === 'pending'
        ? one.shown.deadline.localeCompare(other.shown.deadline)
        : other.shown.submittedAt.localeCompare(one.shown.submittedAt),
    );
  // A missing or malformed page becomes 1, and one past the end becomes the last: with 65 entries,
  // page 9 gives page 3. An empty list still has page 1.
  const page = Math.max(1, Math.min(Math.floor(Number(wanted)) || 1, Math.ceil(found.length / pageSize)));
  const items = found.slice((page - 1) * pageSize, page * pageSize).map(({ offer, change, own, shown }) => ({
    href: payChangeHref(change),
    state: shown.state,
    deadline: shown.deadline,
    title: own ? offer.name : `${offer.name} · ${personName(town, shown.account)}`,
    event: titleOfShow(town, offer.show),
  }));
  return { mode, page, total: found.length, items };
};

/**
 * Builds the matter anew on each call, with the rights of the signed-in member.
 */
const matterOf = (call: Call): Matter =>
  payMatter(call.var.town, member(call), call.req.param('type') ?? '', call.req.param('id') ?? '') ??
  refuse(404, 'This offer is not available to your account.');

export const routes = new Hono<Env>()
  .get('/workspace/pay-changes', (call) => call.json(listOf(call.var.town, member(call), call.req.query())))
  .get('/workspace/pay-changes/:type/:id', (call) => call.json(receiptOf(matterOf(call))))
  .post('/workspace/pay-changes/:type/:id', async (call) => {
    const sent = await body<PayChangeAction>(call);
    await once(call.var.town, member(call), sent.requestId, () => {
      // Read inside the callback, after the body has arrived. Nothing is awaited from here to the
      // change, so no other request can come between the checks and the write.
      const matter = matterOf(call);
      const action = oneOf(['request', 'approve', 'decline'], sent.action, 'Choose what to do with this request.');
      // The offer's revision catches new terms, the one below a request or decision made since the
      // page was read.
      checkRevision(sent.offerRevision, matter.offer.revision, 'This offer changed. Review its latest terms.');
      checkRevision(sent.revision, matter.change.revision, 'This pay request changed. Review its latest terms.');
      if (sent.confirm !== true) refuse(400, 'Tick the confirmation first.');
      if (action === 'request') requestPay(matter, sent);
      else decidePay(matter, action === 'approve', text(sent.note, 2000));
    });
    // The matter above was read before the change, so the answer needs a new one.
    return call.json(receiptOf(matterOf(call)));
  });
