/** Moves each workflow from the old calendar to this system: a trial, its review, the switch, and the way back. */
import { createHmac, timingSafeEqual } from 'node:crypto';
import type { RolloutData, RolloutView, StagingRestore } from '../../../site/records/workflow-records.ts';
import type { Account } from '../../account/people.ts';
import { promoItemsOn } from '../../booking/promo-items.ts';
import { personOf } from '../../crew/crew-members.ts';
import { isClosedOut } from '../../money/closeouts.ts';
import { isDone, tasksOn } from '../../production/tasks/tasks.ts';
import { checkRow, read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, secret, text, texts } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { crewFrom, pickablePeople } from '../../specialist/flow/flow-fields.ts';
import { audit } from '../../staff/audit.ts';
import { isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { toolRoutes } from '../tool-routes.ts';

/**
 * Keeps one rollout record per workflow and one registered staging restore, and changes them only
 * through writeRollout. That function passes a restore to registerRestore and everything else to
 * moveWorkflow, then writes the audit entry. A workflow goes from trial to review to primary, and
 * the last step also needs a registered restore. A rollback is possible from the trial or from
 * primary, and returns the workflow to the status from which a trial can start.
 */
export const stores = () => ({
  rollout: new Map<string, { revision: number; data: RolloutData }>(),
  /** Only the staging server knows this key too. */
  staging: { key: secret() } as { key: string; restored?: StagingRestore },
});

/** Each workflow with a test for shows on which it was completed. */
const workflows: Record<string, [label: string, isComplete: (town: Town, show: string) => boolean]> = {
  booking: ['Booking', (town, show) => rowsOn(town.offers, show).some(({ status }) => status === 'confirmed')],
  tasks: ['Flyers and tasks', (town, show) => tasksOn(town, show).some(isDone)],
  promotion: ['Promotion', (town, show) => promoItemsOn(town, show).some(({ state }) => state === 'published')],
  crew: ['Crew', (town, show) => shiftsOn(town, show).some(({ status }) => status === 'completed')],
  closeout: ['Closeout', isClosedOut],
};

/**
 * Stands in for a workflow that has no record yet. All such workflows share this object and its
 * history list, so neither may be changed in place.
 */
const unbegun: RolloutData = { status: 'notion primary', owner: '', start: '', history: [] };
const onTrial = 'K.X trial';

/** Shows since the start of the trial on which the workflow was completed. */
const evidenceFor = (town: Town, kind: string, { status, start }: RolloutData) =>
  [...town.shows.values()]
    .filter(({ id, date, mergedInto }) => status === onTrial && date >= start && !mergedInto && !isOff(town, id))
    .filter(({ id }) => workflows[kind]?.[1](town, id))
    .map(({ id, title }) => ({ id, title }));

/**
 * A workflow without a record shows the unbegun data, and its `record` stays undefined. Any status
 * other than the two named ones gives 'K.X' as the source.
 */
const rolloutOf = (town: Town): RolloutView => ({
  today: town.clock.day(),
  configured: true,
  restored: town.staging.restored,
  people: pickablePeople(town),
  workflows: Object.entries(workflows).map(([kind, [label]]) => {
    const record = town.rollout.get(kind);
    const data = record?.data ?? unbegun;
    return {
      kind,
      label,
      record,
      owner: personOf(town, data.owner)?.name ?? '',
      evidence: evidenceFor(town, kind, data),
      source: { [unbegun.status]: 'Notion', [onTrial]: 'Notion, with a trial in K.X' }[data.status] ?? 'K.X',
    };
  }),
});

/* ---- The staging restore ---- */

const signatureOf = (town: Town, { restoredAt, shows }: Partial<StagingRestore>): string =>
  createHmac('sha256', town.staging.key)
    .update(JSON.stringify([restoredAt, shows]))
    .digest('hex');

/** The signed receipt that a staging server gives after it has restored a backup. */
export const restoreReceipt = (town: Town): string => {
  // The signature covers these two values in a fixed order. registerRestore computes it again from
  // the pasted values, so a change to either one, or to the key, makes the receipt fail.
  const restore = { restoredAt: town.clock.stamp(), shows: town.productions.size };
  return JSON.stringify({ ...restore, signature: signatureOf(town, restore) });
};

const parsed = (receipt: string): StagingRestore & { signature?: unknown } => {
  try {
    // JSON such as null or 5 is valid but has no fields. Object() turns it into an object, so
    // reading the fields does not throw, and the signature test then refuses it.
    return Object(JSON.parse(receipt));
  } catch {
    return refuse(400, 'Paste the whole receipt, as the staging restore wrote it.');
  }
};

const registerRestore = (town: Town, sent: Sent): string => {
  const { restoredAt, shows, signature } = parsed(text(sent.receipt, 12_000));
  const given = Buffer.from(String(signature));
  const right = Buffer.from(signatureOf(town, { restoredAt, shows }));
  // timingSafeEqual throws on buffers of different lengths, so the length is compared first. A
  // missing signature becomes the 9 bytes of 'undefined' against 64 hex digits, and is refused
  // here.
  if (given.length !== right.length || !timingSafeEqual(given, right))
    refuse(400, 'This receipt was not signed by the staging restore.');
  // Without an earlier restore the comparison is with '', which lets the first one through. The
  // same receipt may be registered twice.
  if (restoredAt < (town.staging.restored?.restoredAt ?? '')) refuse(400, 'A later restore is registered already.');
  town.staging.restored = { restoredAt, shows };
  return 'registered a staging restore';
};

/* ---- Its steps ---- */

const dayUpToToday = (town: Town, sent: unknown): string => {
  // Today is accepted. The start of a trial and the end of a review both go through this check.
  const day = read.needed(read.day, 'Enter the date.')(sent);
  return day > town.clock.day() ? refuse(400, 'Choose today or an earlier date.') : day;
};

/**
 * A step refuses or returns the fields that change, and stores nothing itself. moveWorkflow lays
 * the result over the old data, so an explicit `review: undefined` erases an earlier review, while
 * a field left out keeps its value.
 */
type Step = (town: Town, kind: string, data: RolloutData, sent: Sent, note: string) => Partial<RolloutData>;

const steps = {
  trial(town, _, { status }, sent) {
    if (status !== unbegun.status) refuse(409, 'This workflow’s trial has begun already.');
    const owner = crewFrom(town, sent.owner) || refuse(400, 'Choose the trial owner.');
    return { status: onTrial, owner, start: dayUpToToday(town, sent.start), review: undefined };
  },
  review(town, kind, data, sent, note) {
    if (data.status !== onTrial) refuse(409, 'This workflow is not on trial.');
    const through = dayUpToToday(town, sent.through);
    const shows = [...new Set(texts(sent.evidence))];
    // The evidence is worked out again at the time of saving. A show that was offered in the form
    // but has since been called off or merged can no longer be ticked.
    const offered = evidenceFor(town, kind, data).map(({ id }) => id);
    if (through < data.start) refuse(400, 'A review cannot end before its trial began.');
    if (!shows.length || !shows.every((id) => offered.includes(id)))
      refuse(400, 'Tick at least one of the shows on which this workflow was completed.');
    return { review: { through, shows, note } };
  },
  // The review must belong to the current trial, which holds because both a new trial and a
  // rollback erase it. One registered restore serves all workflows.
  primary(town, _, { status, review }) {
    if (status !== onTrial || !review) refuse(409, 'Save a trial review first.');
    if (!town.staging.restored) refuse(400, 'Verify a staging restore before K.X becomes primary.');
    return { status: 'K.X primary' };
  },
  // Owner and start date stay in the record until the next trial replaces them.
  rollback(_, __, { status }, ___, note) {
    if (status === unbegun.status) refuse(409, 'Notion is primary already.');
    if (!note) refuse(400, 'Give the reason for going back.');
    return { status: unbegun.status, review: undefined };
  },
} satisfies Record<string, Step>;

const moveWorkflow = (town: Town, sent: Sent): string => {
  const action = oneOf(['trial', 'review', 'primary', 'rollback'], sent.action, 'Choose an action.');
  const kind = oneOf(Object.keys(workflows), sent.kind, 'Choose a workflow.');
  const before = town.rollout.get(kind);
  const note = read.upTo(1800)(sent.note);
  const step = steps[action] as Step;
  checkRow(before, sent);
  const data = before?.data ?? unbegun;
  // Builds a new list instead of adding to the old one, which may be the shared list of `unbegun`.
  const history = [...data.history, { at: town.clock.stamp(), action, note }];
  // The step runs before anything is stored, so a refusal leaves the record and its history
  // unchanged. The first stored revision is 1.
  const next = { ...data, ...step(town, kind, data, sent, note), history };
  town.rollout.set(kind, { revision: (before?.revision ?? 0) + 1, data: next });
  return `recorded “${action}” in the rollout of ${workflows[kind]?.[0]}`;
};

export const writeRollout = (town: Town, actor: Account, sent: Sent): void => {
  // The restore is told apart here because it concerns no single workflow. A refused write never
  // reaches the audit below.
  const did = (sent.action === 'restore' ? registerRestore : moveWorkflow)(town, sent);
  const object = { id: 'rollout', name: 'Workflow rollout', href: '#/work/staff/rollout' };
  audit(town, { actor, action: 'operations.rollout', did, object, reason: did });
};

export const routes = toolRoutes('/rollout', {
  // Runs for reading as well as writing, so both need an administrator.
  open: (call) => ({ town: call.var.town, account: administrator(call) }),
  read: ({ town }) => rolloutOf(town),
  write: ({ town, account }, sent) => writeRollout(town, account, sent),
});
