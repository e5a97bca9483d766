/** Deal memos: written agreements of a show, in versions. A committed one is a line of its budget. */

import { path } from '../../../site/kit/answers.ts';
import type { AgreementsView, MemoVersion } from '../../../site/records/deal-records.ts';
import { isClosedOut } from '../../money/closeouts.ts';
import { isDeskTerms, isOwed, type PayLine, paidSoFar, saveCost } from '../../money/pay-lines.ts';
import { checkNotClosed } from '../../operations/desk/closeout.ts';
import { holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import type { ShowAtWork } from '../../production/productions.ts';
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
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { workerFrom, workersFor } from '../workers.ts';

export interface Memo extends ShowRow {
  owner: string;
  /** Oldest first; the last one is current. `owner` is the recipient of that version. */
  versions: (MemoVersion & { owner: string })[];
  /** The estimate in the budget that represents the memo until it is committed. */
  estimateId?: string | undefined;
  /** The offer whose guarantee the memo confirms, and whether that is all of the offer's pay. */
  offer?: { id: string; isWholePay: boolean };
}

export const stores = () => ({ dealMemos: new Map<string, Memo>() });

const memoHref = (show: string): string => path`#/staff-show/${show}/agreements`;

const currentOf = ({ versions }: Memo) => versions.at(-1) as Memo['versions'][number];

/** What a recipient may read: the versions that were approved for them. */
const sentTo = ({ versions }: Memo, account: string) =>
  versions.filter(({ owner, status }) => owner === account && status !== 'draft');

/** The memos whose current version was sent to a member. */
export const memosFor = (town: Town, account: string): Memo[] =>
  [...town.dealMemos.values()].filter((memo) => sentTo(memo, account).includes(currentOf(memo)));

const memoFields = {
  kind: read.choice(['artist', 'venue', 'vendor', 'crew'], 'Choose an agreement type.'),
  title: read.needed(read.line, 'Give the agreement a title.'),
  payee: read.needed(read.line, 'Name the payee.'),
  amount: read.needed(read.cents, 'Enter the agreed amount.'),
  due: read.needed(read.day, 'Enter the payment deadline.'),
  terms: read.upTo(5000),
};

const tellOf = (work: ShowAtWork, people: string[], memo: Memo, news: string): void =>
  tellPeople(work, people, `the deal memo “${currentOf(memo).title}” ${news}`, memoHref(work.show.id));

/** Saves a new memo, or a new version of one, as a draft that needs approval. */
export const draftMemo = (work: ShowAtWork, before: Memo | undefined, sent: Sent): Memo => {
  const { town, show, rights } = work;
  if (!rights.financial) refuse(403, 'Only the show’s lead and administrators draft deal memos.');
  checkStillOn(town, show.id);
  if (before && currentOf(before).status === 'acknowledged')
    refuse(409, 'These terms were acknowledged, so they stay as they are.');
  const fields = fieldsFrom(sent, memoFields);
  const owner = workerFrom(town, show.id, sent.owner, 'Choose the recipient.');
  const earlier = before?.versions ?? [];
  const versions = [...earlier, { ...fields, owner, version: earlier.length + 1, status: 'draft' as const }];
  const memo = saveRow(town.dealMemos, show.id, before, { owner, versions });
  if (standingLine(town, memo.estimateId) && !isClosedOut(town, show.id)) estimateMemo(work, memo);
  tellOf(work, holdersOf(town, 'admin'), memo, 'waits for approval');
  return memo;
};

/** The memo's budget line, unless finance has voided it: the memo can then be committed again. */
const standingLine = (town: Town, id = ''): PayLine | undefined => {
  const line = town.payLines.get(id);
  return line?.status === 'void' ? undefined : line;
};

/**
 * The budget line that pays a memo. A line that finance made for the same offer comes first, so nothing is owed twice.
 */
const lineOf = (town: Town, { show, offer, estimateId }: Memo): PayLine | undefined =>
  rowsOn(town.payLines, show).find(({ status, terms }) => terms.sourceId === offer?.id && status !== 'void') ??
  standingLine(town, estimateId);

/** Finance has tied the line to accepted terms, or has paid on it, so a memo cannot change it. */
const isFixed = (line: PayLine): boolean => !isDeskTerms(line.terms) || line.status === 'paid' || paidSoFar(line) > 0;

const writeLine = (work: ShowAtWork, memo: Memo, before: PayLine | undefined, status: string): PayLine => {
  const { title, payee, kind, amount, due, version } = currentOf(memo);
  const line = saveCost(work, before, {
    payee,
    category: kind === 'vendor' ? 'other' : kind,
    paymentPurpose: 'direct',
    basis: 'fixed',
    due,
    status,
    amount: ((amount ?? 0) / 100).toFixed(2),
    note: `Deal memo “${title}”, version ${version}`,
  });
  // Names the offer as the line's source, so that finance does not ask for the same pay again.
  Object.assign(line.terms, { payeeId: memo.owner }, memo.offer?.isWholePay && { sourceId: memo.offer.id });
  return line;
};

/** Keeps the estimate in the budget equal to the memo's current version, until the memo is committed. */
export const estimateMemo = (work: ShowAtWork, memo: Memo): void => {
  const line = lineOf(work.town, memo);
  if (!line || (line.status === 'estimate' && !isFixed(line)))
    memo.estimateId = writeLine(work, memo, line, 'estimate').id;
};

const commitMemo = (work: ShowAtWork, memo: Memo): PayLine => {
  const line = lineOf(work.town, memo);
  const estimate = standingLine(work.town, memo.estimateId);
  if (!line || !isFixed(line)) return writeLine(work, memo, line, 'committed');
  if (line.terms.amount !== currentOf(memo).amount || line.terms.currency !== 'USD')
    refuse(400, 'This memo’s line in Pay & finance has a different amount. Settle that there first.');
  if (!isOwed(line)) saveCost(work, line, { status: 'committed' });
  if (estimate !== line && estimate?.status === 'estimate') saveCost(work, estimate, { status: 'void' });
  return line;
};

const forAdministrators = ({ rights }: ShowAtWork): void => {
  if (!rights.admin) refuse(403, 'An administrator approves and commits deal memos.');
};

/** Each step refuses memos that are not in the right state for it. */
const steps = {
  approve(work: ShowAtWork, memo: Memo, current: MemoVersion) {
    const { town, account, show, production } = work;
    forAdministrators(work);
    if (current.status !== 'draft') refuse(409, 'This version is approved already.');
    checkStillOn(town, show.id);
    current.status = 'approved';
    const did = `approved version ${current.version} of a deal memo on ${show.title}`;
    const object = { id: show.id, name: show.title, href: memoHref(show.id) };
    audit(town, { actor: account, action: 'booking.memo', did, object, reason: did, scene: show.sceneId });
    tellOf(work, [memo.owner, production.lead], memo, 'is approved and waits to be acknowledged');
  },
  ack(work: ShowAtWork, memo: Memo, current: MemoVersion) {
    if (memo.owner !== work.account.id) refuse(403, 'Only its recipient acknowledges a deal memo.');
    if (current.status !== 'approved') refuse(409, 'These terms do not wait to be acknowledged.');
    checkStillOn(work.town, work.show.id);
    current.status = 'acknowledged';
    tellOf(work, [...holdersOf(work.town, 'admin'), work.production.lead], memo, 'was acknowledged');
  },
  ledger(work: ShowAtWork, memo: Memo, current: MemoVersion) {
    forAdministrators(work);
    if (current.status !== 'acknowledged') refuse(409, 'The recipient acknowledges the terms first.');
    if (standingLine(work.town, current.costId)) refuse(409, 'This memo is in the show ledger already.');
    checkNotClosed(work);
    current.costId = commitMemo(work, memo).id;
  },
};

export const writeMemo = (work: ShowAtWork, sent: Sent): Memo => {
  const action = oneOf(['draft', 'approve', 'ack', 'ledger'], sent.action, 'Choose an action.');
  const named = namedRow(work.town.dealMemos, work.show.id, sent);
  if (action === 'draft') return draftMemo(work, named, sent);
  const memo = named ?? refuse(400, 'Choose a deal memo.');
  steps[action](work, memo, currentOf(memo));
  return changeRow(memo);
};

/**
 * The lead and administrators see all memos with their amounts. Others only get the versions that were sent to them.
 */
export const agreementsOf = ({ town, account, show, rights }: ShowAtWork): AgreementsView => {
  const manage = rights.financial;
  const memos = manage ? rowsOn(town.dealMemos, show.id) : memosFor(town, account.id);
  return {
    event: { title: show.title },
    manage,
    admin: rights.admin,
    members: manage ? workersFor(town, show.id) : [],
    records: memos
      .filter((memo) => memo.show === show.id)
      .map((memo) => {
        const history = (manage ? memo.versions : sentTo(memo, account.id)).map(({ owner, costId, ...version }) => ({
          ...version,
          costId: standingLine(town, costId)?.id,
        }));
        const { id, revision, owner } = memo;
        return {
          id,
          revision,
          owner,
          mine: owner === account.id,
          data: { current: history.pop() as MemoVersion, history },
        };
      }),
  };
};
