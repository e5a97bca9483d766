/** Handoffs: what one person delivers to another by a date. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type {
  HandoffBatchAnswer,
  HandoffData,
  HandoffFields,
  HandoffsView,
} from '../../../site/records/staff-home-records.ts';
import { personName } from '../../crew/crew-members.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { comingDay } from '../../server/clock.ts';
import {
  changeRow,
  fieldsFrom,
  namedRow,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../../server/desk-records.ts';
import { body, digest, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { workerFrom, workersFor } from '../workers.ts';

/**
 * `from` delivers and `owner` receives. A handoff starts as waiting, becomes ready once the
 * deliverer says so, and ends as acknowledged or cancelled.
 */
export interface ShowHandoff extends ShowRow, HandoffData {
  owner: string;
  /** Who wrote the note about what was delivered. */
  notedBy?: string;
}

export const stores = () => ({ showHandoffs: new Map<string, ShowHandoff>() });

export const handoffsHref = (show: string): string => path`#/staff-show/${show}/handoffs`;

/** Who acts next; nobody once it is acknowledged or cancelled. */
export const nextOn = ({ status, from, owner }: ShowHandoff): string =>
  ({ waiting: from, ready: owner, acknowledged: '', cancelled: '' })[status];

/**
 * Still true for a handoff that is acknowledged or cancelled, when `nextOn` names nobody. That
 * keeps finished handoffs in a member's own list.
 */
export const takesPart = ({ from, owner }: ShowHandoff, account: string): boolean =>
  from === account || owner === account;

/**
 * Checks the fields for a new row as well as for an assignment. `which` goes into the messages, so
 * a refusal in a batch can name the row, as in "handoff 2".
 */
const handoffFrom = ({ town, show }: ShowAtWork, sent: Sent, which = 'the handoff'): HandoffFields => {
  const fields = fieldsFrom(sent, {
    title: read.needed(read.line, `Give ${which} a name.`),
    from: (id) => workerFrom(town, show.id, id, `Choose who delivers ${which}.`),
    owner: (id) => workerFrom(town, show.id, id, `Choose who receives ${which}.`),
    due: read.needed(read.day, `Give ${which} a due date.`),
    note: read.upTo(1600),
  });
  // The due date already stored under the sent id goes along for comparison; a row without a known
  // id passes undefined. The returned value is not used.
  comingDay(town.clock, fields.due, town.showHandoffs.get(text(sent.id))?.due);
  return fields.from === fields.owner ? refuse(400, `Choose two different people for ${which}.`) : fields;
};

const tellOf = (work: ShowAtWork, people: string[], { title }: HandoffFields, news: string): void =>
  tellPeople(work, people, `the handoff “${title}” ${news}`, handoffsHref(work.show.id));

/**
 * Guards planning, assigning and cancelling. Marking ready and acknowledging check the person
 * instead, so a manager cannot do those on somebody's behalf.
 */
const checkManager = ({ rights }: ShowAtWork): void => {
  if (!rights.manage) refuse(403, 'Only the people who produce this show plan its handoffs.');
};

/** Saves several handoffs at once, or none. The preview returns a proof that is only valid for the same rows. */
export const handoffBatch = (work: ShowAtWork, sent: Sent): HandoffBatchAnswer => {
  const { town, account, show } = work;
  checkManager(work);
  checkStillOn(town, show.id);
  const asked: unknown[] = Array.isArray(sent.rows) ? sent.rows : [];
  if (!asked.length || asked.length > 12) refuse(400, 'Prepare from 1 to 12 handoffs.');
  // Every row is checked before the first one is saved, so a bad second row leaves nothing behind
  // from the first. `Object(row)` turns null or a plain value into an object, so its missing
  // fields are refused like those of an empty row.
  const rows = asked.map((row, at) => handoffFrom(work, Object(row), `handoff ${at + 1}`));
  // The proof is recalculated on each request and not stored. It covers the checked rows together
  // with the account and the show, so a preview by one member does not let another member send the
  // same rows.
  const proof = digest([account.id, show.id, rows]);
  if (sent.action === 'preview') return { proof, rows };
  if (sent.proof !== proof) refuse(409, 'These handoffs changed since their preview. Preview them again.');
  return {
    sent: rows.map((row) => {
      tellOf(work, [row.from, row.owner], row, 'is planned with you');
      // Passing undefined as the earlier row makes `saveRow` create one.
      const { id } = saveRow(town.showHandoffs, show.id, undefined, { ...row, deliveredNote: '', status: 'waiting' });
      return { id };
    }),
  };
};

/**
 * A step checks who acts and in which status, then returns only the fields to change. It refuses
 * by throwing, so `moveHandoff` does not reach the change.
 */
type Step = (work: ShowAtWork, handoff: ShowHandoff, sent: Sent) => Partial<ShowHandoff>;

const steps = {
  ready(work, handoff, sent) {
    if (handoff.from !== work.account.id) refuse(403, 'Only the person delivering marks a handoff ready.');
    // `moveHandoff` has already turned away acknowledged and cancelled handoffs, so the only other
    // status here is ready.
    if (handoff.status !== 'waiting') refuse(409, 'This handoff is ready already.');
    // It may have been ready before it was given to somebody else and back.
    const ownNote = handoff.notedBy === work.account.id ? handoff.deliveredNote : '';
    // An empty note must fall through to the member's own earlier one, which is why this is `||`
    // and not `??`. Somebody else's note is not taken over: it becomes an empty string.
    const deliveredNote = read.upTo(1600)(sent.note) || ownNote;
    tellOf(work, [handoff.owner], handoff, 'is ready for you');
    return { status: 'ready', deliveredNote, notedBy: work.account.id };
  },
  ack(work, handoff) {
    if (handoff.owner !== work.account.id) refuse(403, 'Only the person receiving acknowledges a handoff.');
    if (handoff.status !== 'ready') refuse(409, 'This handoff is not ready yet.');
    tellOf(work, [handoff.from], handoff, 'was received');
    return { status: 'acknowledged' };
  },
  /** Changes a handoff. If somebody else is to deliver it now, it waits for them again. */
  assign(work, handoff, sent) {
    checkManager(work);
    const fields = handoffFrom(work, sent);
    tellOf(work, [fields.from, fields.owner], fields, 'was updated');
    // Spreading `false` adds nothing, so a new receiver or date leaves a ready handoff ready. The
    // delivered note and `notedBy` are not among the returned fields and stay on the row, where
    // `ready` compares them later.
    return { ...fields, ...(fields.from !== handoff.from && { status: 'waiting' }) };
  },
  cancel(work, handoff) {
    checkManager(work);
    tellOf(work, [handoff.from, handoff.owner], handoff, 'was cancelled');
    return { status: 'cancelled' };
  },
} satisfies Record<string, Step>;

export const moveHandoff = (work: ShowAtWork, sent: Sent): { id: string } => {
  const step: Step = steps[oneOf(['ready', 'ack', 'assign', 'cancel'], sent.action, 'Choose an action.')];
  const handoff = namedRow(work.town.showHandoffs, work.show.id, sent) ?? refuse(400, 'Choose a handoff.');
  // `nextOn` gives an empty string for both final statuses, so neither can be left again, not even
  // by cancelling.
  if (!nextOn(handoff)) refuse(409, `This handoff is ${handoff.status}.`);
  return { id: changeRow(handoff, step(work, handoff, sent)).id };
};

/**
 * The comparison is strict: a handoff due today is not late until tomorrow. A finished one is
 * never late, however old its date.
 */
export const isLate = (town: Town, handoff: ShowHandoff): boolean =>
  Boolean(nextOn(handoff)) && handoff.due < town.clock.day();

/** Open handoffs first, by date. Members who do not run the show only get their own. */
const handoffsOf = ({ town, account, show, rights }: ShowAtWork): HandoffsView => ({
  event: { title: show.title },
  manage: rights.manage,
  members: rights.manage ? workersFor(town, show.id) : [],
  records: rowsOn(town.showHandoffs, show.id)
    .filter((handoff) => rights.manage || takesPart(handoff, account.id))
    .sort((one, other) => Number(!nextOn(one)) - Number(!nextOn(other)) || one.due.localeCompare(other.due))
    .map((handoff) => {
      // Takes `show` and `notedBy` out of what is sent, and leaves the remaining fields in `data`.
      const { id, revision, owner, show: _, notedBy: __, ...data } = handoff;
      return {
        id,
        revision,
        owner,
        data,
        late: isLate(town, handoff),
        fromName: personName(town, data.from),
        toName: personName(town, owner),
        fromMe: data.from === account.id,
        toMe: owner === account.id,
      };
    }),
});

export const routes = new Hono<Env>()
  .basePath('/workspace/staff/show/:id/handoffs')
  .get('/', (call) => call.json(handoffsOf(workOn(call))))
  .post('/', async (call) => {
    const sent = await body(call);
    const work = workOn(call);
    // A preview writes nothing, so it goes around `once` and needs no operation id. Repeating it
    // with the same rows gives the same proof.
    if (sent.action === 'preview') return call.json(handoffBatch(work, sent));
    const write = () => (sent.action === 'batch' ? handoffBatch : moveHandoff)(work, sent);
    // A repeated request with the same operation id is answered without running `write` again, so
    // a resend does not plan the batch twice.
    return call.json(await once(work.town, work.account, sent.operationId ?? sent.requestId, write));
  });
