/** Requests to correct a record of the ledger. The record changes only when a reviewer approves one. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { ParticipationCorrection } from '../../../site/records/participation-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { body, type Call, checkRevision, type Env, member, once, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { changeEvidence, contributionTypes, type Evidence, entriesOf, isEntry } from './ledger.ts';
import { memberFrom, recordAt, reviewsAttendance, titleOf } from './views.ts';

/**
 * The three fields that a correction can change. A whole ledger record also fits this type, so
 * `isAlike` can compare a record with a stored side directly.
 */
type Side = Pick<Evidence, 'type' | 'status' | 'account'>;

export interface Correction
  extends Pick<ParticipationCorrection, 'id' | 'revision' | 'status' | 'reason' | 'evidence' | 'result'> {
  /**
   * The id of the record, not the record itself, so each use looks up its present state in
   * `town.participation`.
   */
  record: string;
  /** Whose record it was when this was asked. */
  account: string | undefined;
  /**
   * A copy of what the record said when this was asked. `decide` compares the record with it
   * before it approves.
   */
  before: Side;
  after: Side;
}

export const stores = () => ({ participationCorrections: new Map<string, Correction>() });

type Sent = Record<string, unknown>;

const types = ['self_reported', 'verified_entry', 'ticket_purchased', 'ticket_order', ...contributionTypes] as const;
const statuses = ['accepted', 'pending', 'reversed', 'rejected'] as const;

/**
 * Leaves out the revision, evidence and history. A record whose revision rose while these three
 * fields stayed the same still counts as alike.
 */
const isAlike = (one: Side, other: Side): boolean =>
  one.type === other.type && one.status === other.status && one.account === other.account;

/**
 * Only a pending request blocks a new one. Once it is approved or rejected, the same record can be
 * proposed for correction again.
 */
export const isUnderReview = (town: Town, { id }: Evidence): boolean =>
  [...town.participationCorrections.values()].some(({ record, status }) => record === id && status === 'pending');

/**
 * Runs when a correction is proposed and again when it is approved, because another record may
 * have become an accepted entry for the same member and show in between.
 */
const checkEntry = (town: Town, record: Evidence, after: Side): void => {
  if (after.type !== 'verified_entry') return;
  const show = record.show ?? refuse(400, 'Verified entry needs a show from the catalog. This record names none.');
  // The record itself is left out, or an entry that is already accepted would count as its own
  // rival. An entry without an account is anonymous and has no rivals.
  const others = after.account ? entriesOf(town, after.account, show).filter((other) => other !== record) : [];
  if (after.status === 'accepted' && others.some(isEntry))
    refuse(409, 'Attendance at this show is already verified by another record.');
};

/**
 * Stores a pending request and tells the reviewers. The type, status and owner of the record stay
 * as they are until `decide` approves.
 */
export const propose = (town: Town, actor: Account, record: Evidence, sent: Sent): Correction => {
  checkRevision(sent.revision, record.revision, 'This record changed since you opened it.');
  if (isUnderReview(town, record)) refuse(400, 'A correction of this record is already awaiting review.');
  const { type, status, account } = record;
  // A sent `personId` counts only if the record is a verified entry now, not merely by the
  // proposed type, and if the sender reviews attendance. Otherwise the owner stays, without an
  // error.
  const assigns = sent.personId !== undefined && type === 'verified_entry' && reviewsAttendance(actor);
  const after: Side = {
    type: oneOf(types, sent.type, 'Choose the proposed type.'),
    status: oneOf(statuses, sent.status, 'Choose the proposed status.'),
    account: assigns && sent.personId !== account ? memberFrom(town, text(sent.personId)) : account,
  };
  // Another owner is also a difference, so a reviewer can move an entry to another member with the
  // same type and status.
  if (isAlike(record, after)) refuse(400, 'The record already says this. Propose another type or status.');
  checkEntry(town, record, after);
  // `before` holds copied values because `changeEvidence` later alters the record in place. A
  // reference to the record would follow that change, and the comparison in `decide` would always
  // match.
  const correction: Correction = {
    id: crypto.randomUUID(),
    revision: 1,
    status: 'pending',
    record: record.id,
    account,
    before: { type, status, account },
    after,
    reason: text(sent.reason, 1000) || refuse(400, 'Say why this should change.'),
    evidence: text(sent.evidence, 2000) || refuse(400, 'Describe the supporting evidence.'),
  };
  town.participationCorrections.set(correction.id, correction);
  // Adds a step to the history but does not raise the revision of the record, so a revision that
  // someone read before the request still fits.
  record.history.push({ action: 'correction_requested', at: town.clock.stamp(), reason: correction.reason });
  const news = {
    text: `Participation at ${titleOf(town, record)} waits for review.`,
    href: path`#/work/participation/review/${correction.id}`,
  };
  // `mayDecide` leaves out a reviewer who is the present or the proposed owner, so nobody is asked
  // to decide about their own credit.
  for (const reviewer of town.accounts.values())
    if (mayDecide(reviewer, correction)) tell(town, { account: reviewer.id, actor: actor.id, kind: 'work', ...news });
  return correction;
};

/** Nobody decides about their own credit. */
const mayDecide = (account: Account, { before, after }: Correction): boolean =>
  reviewsAttendance(account) && ![before.account, after.account].includes(account.id);

/**
 * Every refusal comes before the first write, so a refused decision leaves both the request and
 * the record untouched.
 */
export const decide = (town: Town, actor: Account, correction: Correction, sent: Sent): Evidence => {
  // The cast relies on `correctionAt`, which answers 404 when the record of a request is gone.
  const record = town.participation.get(correction.record) as Evidence;
  const { before, after } = correction;
  if (!mayDecide(actor, correction)) refuse(403, 'This request requires an authorized staff reviewer.');
  // Stands before the revision check, so a late second decision hears that the request was
  // decided, not that its revision is old.
  if (correction.status !== 'pending') refuse(409, 'This request was already decided.');
  // This is the revision of the request. Whether the record moved on is checked by content further
  // down, and only for an approval.
  checkRevision(sent.revision, correction.revision);
  const approves = oneOf(['approve', 'reject'], sent.decision, 'Choose a decision.') === 'approve';
  const reason = text(sent.result, 2000) || refuse(400, 'Explain the decision to the member.');
  // A rejection skips these checks, so a request that no longer fits its record can still be
  // closed.
  if (approves) {
    if (!isAlike(record, before))
      refuse(409, 'The record changed after this request. Keep the current record, then propose your change again.');
    if (after.account !== before.account) memberFrom(town, after.account ?? '');
    checkEntry(town, record, after);
  }
  const status = approves ? 'approved' : 'rejected';
  Object.assign(correction, { status, result: reason, revision: correction.revision + 1 });
  // `decided` keeps later imports from changing the record. The source is replaced only with the
  // type: from `self_reported` to `verified_entry` it changes, from accepted to reversed it stays.
  const change = approves && {
    ...after,
    decided: true,
    ...(after.type !== before.type && { source: 'Evidence reviewed by staff' }),
  };
  // A rejection passes an empty change. The record keeps its content, but its revision rises, the
  // history gains a step and it becomes unread for its owner.
  changeEvidence(town, record, change || {}, { action: `correction_${status}`, reason });

  const name = titleOf(town, record);
  const object = { id: record.id, name, href: path`#/work/participation/review/${correction.id}` };
  audit(town, {
    actor,
    action: 'attendance.correction',
    did: `${status} a participation correction for ${name}`,
    object,
    reason,
  });
  // After a transfer, the former and the new owner both hear of it. If the owner stayed the same,
  // the set holds one account and one notice goes out.
  for (const account of new Set([before.account, record.account])) {
    // A former owner gets the address of the request, which `correctionAt` still opens for the
    // member whose record it was when this was asked.
    const href =
      account === record.account ? path`#/participation/${record.id}` : path`#/participation/review/${correction.id}`;
    if (account)
      tell(town, {
        account,
        kind: 'notification',
        text: `A correction of your participation at ${name} was ${status}.`,
        href,
      });
  }
  return record;
};

/**
 * An unknown id, a request whose record is gone and a request of somebody else give the same 404,
 * so the answer does not tell which it was.
 */
const correctionAt = (call: Call): Correction => {
  const { town } = call.var;
  const account = member(call);
  const correction = town.participationCorrections.get(call.req.param('id') ?? '');
  const isSeen =
    correction &&
    town.participation.has(correction.record) &&
    (correction.account === account.id || reviewsAttendance(account));
  return isSeen ? correction : refuse(404, 'This correction request is not available.');
};

const correctionView = (town: Town, correction: Correction, viewer: Account): ParticipationCorrection => {
  const { id, revision, status, reason, evidence, result, before, after } = correction;
  const record = town.participation.get(correction.record) as Evidence;
  // Drops the account, so a proposed transfer does not show the reader whose record it was or
  // would become.
  const side = ({ type, status }: Side) => ({ type, status });
  const title = titleOf(town, record);
  return {
    id,
    revision,
    status,
    before: side(before),
    after: side(after),
    record: { id: record.id, ...(record.show ? { event: { title } } : { projectTitle: title }) },
    reason,
    evidence,
    ...(result && { result }),
    canReview: mayDecide(viewer, correction),
  };
};

export const routes = new Hono<Env>()
  .get('/participation/review/:id', (call) =>
    call.json(correctionView(call.var.town, correctionAt(call), member(call))),
  )
  .post('/participation/review/:id', async (call) => {
    const { town } = call.var;
    const actor = member(call);
    // Who may see the request is settled here. Who may decide it is settled in `decide`.
    const correction = correctionAt(call);
    const sent = await body(call);
    const { id } = await once(town, actor, sent.requestId, () => decide(town, actor, correction, sent));
    return call.json({ id } satisfies Made);
  })
  .post('/participation/:id/propose', async (call) => {
    const { town } = call.var;
    const actor = member(call);
    const record = recordAt(call);
    const sent = await body(call);
    const { id } = await once(town, actor, sent.requestId, () => propose(town, actor, record, sent));
    return call.json({ id } satisfies Made);
  });
