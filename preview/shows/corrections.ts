/** Mistakes that people have reported in a listing, and what became of their reports. */

import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import type { Told } from '../../site/records/plain-answers.ts';
import type {
  CorrectionField,
  CorrectionForReview,
  CorrectionReceipt,
  CorrectionReviewed,
  CorrectionStatus,
  CorrectionsForReview,
} from '../../site/records/show-answers.ts';
import { publicLink } from '../../site/shows/shared/event-admission.ts';
import { caseWords, isOpenCase } from '../../site/staff/shared/case-vocabulary.ts';
import type { Account } from '../account/people.ts';
import { body, type Call, type Env, member, once, oneOf, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { audit } from '../staff/audit.ts';
import { changeCase, openCase, type StoredCase } from '../staff/cases.ts';
import { openShow } from './guests.ts';
import { editableShow, memberShow } from './show-page.ts';
import type { ShowRecord } from './shows.ts';

/** What a case is about when it corrects a listing. It has the case's id; the text and the state are with the case. */
export interface Correction {
  id: string;
  show: string;
  /** The member who sent it; a guest has no account. */
  account?: string;
  field: CorrectionField;
  /** The revision of the listing that it is about. */
  viewRevision: number;
}

/**
 * Uses the same ids as the town's cases, so one receipt finds both halves of a correction.
 */
export const stores = () => ({ corrections: new Map<string, Correction>() });

/**
 * The values that receive accepts. The type does not demand a complete list: a new CorrectionField
 * that is not added here compiles, but reports about it are refused.
 */
const fields: CorrectionField[] = [
  'date',
  'doors',
  'show_time',
  'lineup',
  'venue',
  'age',
  'price',
  'access',
  'flyer_credit',
  'description',
  'other',
];

/**
 * The seed sets the id to get fixed receipts. Reports from people leave it out and take the id of
 * the case that was opened.
 */
type Sent = Pick<Correction, 'field' | 'account'> & { id?: string; body: string; sourceUrl?: string };

/**
 * Opens the case first, because its id becomes the key of the correction. Both entries are needed:
 * caseOf finds nothing if either is missing. The field and the source are taken out of what is
 * sent, and the rest goes to the case unchanged.
 */
const openCorrection = (town: Town, show: ShowRecord, { field, sourceUrl, ...sent }: Sent): StoredCase => {
  const held = openCase(town, {
    ...sent,
    category: 'information',
    subject: `Correction for ${show.title}: ${caseWords(field)}`,
    links: sourceUrl ? [sourceUrl] : [],
    routing: [{ href: path`#/event/${show.id}`, label: show.title }],
    correction: { show: show.title, detail: caseWords(field), ...(sourceUrl && { source: sourceUrl }) },
  });
  const { id, account } = held;
  // Keeps the revision of this moment. If it is 4 and the show later reaches 5, forReview marks
  // the report as being about an older revision. For a guest the account key is left out entirely.
  town.corrections.set(id, { id, show: show.id, field, viewRevision: show.viewRevision, ...(account && { account }) });
  return held;
};

/**
 * Reduces the states of a case to the four that a reporter is told about. New, resolved and closed
 * stay as they are, and anything else, such as waiting_staff, reads as reviewing.
 */
const statusOf = ({ state }: StoredCase): CorrectionStatus =>
  state === 'new' || state === 'resolved' || state === 'closed' ? state : 'reviewing';

/** The case of a correction to a show. */
const caseOf = (town: Town, show: string, receipt: string): StoredCase | undefined =>
  town.corrections.get(receipt)?.show === show ? town.cases.get(receipt) : undefined;

/**
 * Serves both guests and members; the routes differ in how they find the show. The body is awaited
 * before once, so the checks and the opening of the case run in one go.
 */
const receive = async (call: Call, show: ShowRecord): Promise<CorrectionReceipt> => {
  const { town, account } = call.var;
  const sent = await body(call);
  return once(town, account, sent.requestId, () => {
    // All checks come before openCorrection, so a refused report leaves neither a case nor a
    // correction behind.
    const field = oneOf(fields, sent.field, 'Choose the detail to correct.');
    const words = text(sent.message, 3000) || refuse(400, 'Say what should change.');
    const sourceUrl = text(sent.sourceUrl, 2048);
    // The source is optional: an empty one passes, and one that is given must be a public link.
    // Nothing is returned here, so the line relies on refuse to throw.
    if (sourceUrl && !publicLink(sourceUrl)) refuse(400, 'Use a public link that begins with https.');
    const { id } = openCorrection(town, show, {
      field,
      body: words,
      sourceUrl,
      ...(account && { account: account.id }),
    });
    return { id, message: 'Thank you. K.X’s review team has your correction.' };
  });
};

/**
 * The same sentences answer a receipt and become the outcome text in review. An outcome keeps its
 * own copy, so a change here alters receipts at once but not outcomes already written.
 */
const told: Record<CorrectionStatus, string> = {
  new: 'Received. Nobody has looked at it yet.',
  reviewing: 'K.X’s review team is checking your correction.',
  resolved: 'Resolved. The listing was checked against your correction.',
  closed: 'Closed without a change to the listing.',
};

const forReview = (town: Town, show: ShowRecord): CorrectionForReview[] =>
  [...town.corrections.values()].flatMap(({ id, field, viewRevision }) => {
    // The loop runs over the corrections of all shows, and caseOf drops those of other shows.
    // Corrections whose case is no longer open are left out too.
    const held = caseOf(town, show.id, id);
    if (!held || !isOpenCase(held)) return [];
    // The report is read from the first message of the case, with its links added as paragraphs of
    // their own. The defaults cover a case without messages.
    const { body = '', links = [] } = held.messages[0] ?? {};
    return {
      id,
      field,
      body: [body, ...links].join('\n\n'),
      olderRevision: viewRevision < show.viewRevision,
      status: statusOf(held),
    };
  });

/** An editor of the show decides about a correction beside the listing, without the inbox. */
const review = (town: Town, editor: Account, held: StoredCase, status: CorrectionStatus): void => {
  const { id } = held;
  const outcome = told[status];
  const reason = 'Reviewed beside the listing.';
  // The reverse of statusOf: reviewing is stored as waiting_staff, which statusOf reads as
  // reviewing again. The other choices are stored under their own names.
  held.state = status === 'reviewing' ? 'waiting_staff' : status;
  // Going back to reviewing removes an earlier outcome, so that an open case does not carry a
  // decision. Otherwise resolved is recorded as answered, and closed as declined.
  if (status === 'reviewing') delete held.outcome;
  else
    held.outcome = { decision: status === 'resolved' ? 'answered' : 'declined', at: town.clock.stamp(), text: outcome };
  // Comes after the state and the outcome are set, so the case handed over already holds the
  // decision.
  changeCase(town, held, {
    action: status,
    actor: editor.id,
    reason,
    outcome,
    news: 'There is news of your correction.',
  });
  const href = path`#/admin/inbox/${id}`;
  audit(town, {
    actor: editor,
    action: `case.${status}`,
    did: 'reviewed a show correction',
    object: { id, href },
    reason,
  });
};

/**
 * Each group finds its show by its own rule: openShow for guests, memberShow for members,
 * editableShow for those who review.
 */
export const routes = new Hono<Env>()
  .post('/entry/shows/:id/corrections', async (call) =>
    call.json(await receive(call, openShow(call.var.town, call.req.param('id')))),
  )
  .get('/entry/shows/:id/corrections/:receipt', (call) => {
    const { id, receipt } = call.req.param();
    // A receipt counts only together with its own show. With the id of another show it is unknown,
    // even if the case exists.
    const held = caseOf(call.var.town, id, receipt) ?? refuse(404, 'This receipt is not known.');
    return call.json({ message: told[statusOf(held)] } satisfies Told);
  })
  .post('/events/:id/corrections', async (call) => {
    const show = memberShow(call.var.town, member(call), call.req.param('id'));
    return call.json(await receive(call, show));
  })
  .get('/events/:id/correction-review', (call) =>
    call.json({ items: forReview(call.var.town, editableShow(call)) } satisfies CorrectionsForReview),
  )
  .post('/events/:id/correction-review/:receipt', async (call) => {
    const show = editableShow(call);
    const { town } = call.var;
    const held = caseOf(town, show.id, call.req.param('receipt')) ?? refuse(404, 'This correction is not known.');
    const { status, action } = await body(call);
    // The sent status is the one the editor had on screen. If it says new but the case reads
    // reviewing by now, the decision is refused rather than laid over the other one.
    if (status !== statusOf(held)) return refuse(409, 'Somebody else reviewed this correction in the meantime.');
    // New is not among the choices, so a review cannot make a report unread again. The choice is
    // checked before review runs, so a wrong one changes nothing.
    review(town, member(call), held, oneOf(['reviewing', 'resolved', 'closed'], action, 'Choose a review status.'));
    // The status is read again from the changed case, not taken from what was sent.
    return call.json({ status: statusOf(held), message: 'Receipt updated.' } satisfies CorrectionReviewed);
  });

/**
 * Needs the show to be in the town already, since openCorrection reads its title and revision.
 */
export const seed = (town: Town): void => {
  const show = town.shows.get('rust-carnival') as ShowRecord;
  const order = 'Owl Tax told me they go on first, not last. They were very slow about telling me.';
  const lamps = 'The gravel path is lit now. I fell on it last year and this year I did not.';
  openCorrection(town, show, {
    id: 'correction-1',
    field: 'lineup',
    body: order,
    sourceUrl: 'https://owltax.example.org/dates',
  });
  // Gives the sample one report that already reads as reviewing beside the first one.
  openCorrection(town, show, { id: 'correction-2', field: 'access', body: lamps }).state = 'waiting_staff';
};
