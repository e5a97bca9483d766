/** Deal memos: written agreements of a show, in versions. A committed one is a line of its budget. */
import { path } from '../../../site/kit/answers.ts';
import type { AgreementsView, MemoVersion } from '../../../site/records/deal-records.ts';
import { saveCost } from '../../money/pay-lines.ts';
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
  /** The oldest first; the last is the current one. Each keeps whom it was addressed to. */
  versions: (MemoVersion & { owner: string })[];
  /** The estimate that stands for it in the budget until it is committed. */
  estimateId?: string | undefined;
  /** The offer whose whole pay it puts in writing. */
  offerId?: string | undefined;
}

export const stores = () => ({ dealMemos: new Map<string, Memo>() });

export const memoHref = (show: string): string => path`#/staff-show/${show}/agreements`;

export const currentOf = ({ versions }: Memo) => versions.at(-1) as Memo['versions'][number];

/** What a recipient may read: the versions that were approved for them. */
const sentTo = ({ versions }: Memo, account: string) =>
  versions.filter(({ owner, status }) => owner === account && status !== 'draft');

/** The memos whose current version was put to somebody. */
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

/** A new memo, or a new version of one; either waits for approval. */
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
  if (town.payLines.get(memo.estimateId ?? '')?.status === 'estimate') saveMemoCost(work, memo, 'estimate');
  tellOf(work, holdersOf(town, 'admin'), memo, 'waits for approval');
  return memo;
};

/** The memo's line of the budget: its estimate while there is one, else a new line. */
export const saveMemoCost = (work: ShowAtWork, memo: Memo, status: 'estimate' | 'committed'): string => {
  const { title, payee, kind, amount, due, version } = currentOf(memo);
  const kept = work.town.payLines.get(memo.estimateId ?? '');
  const estimate = kept?.status === 'void' ? undefined : kept;
  if (status === 'committed' && estimate?.terms.sourceKey && estimate.terms.amount !== amount)
    refuse(400, 'Finance has tied this memo’s line to accepted terms of another amount. Settle that there first.');
  const line = saveCost(work, estimate, {
    ...{ payee, category: kind === 'vendor' ? 'other' : kind, paymentPurpose: 'direct', basis: 'fixed', due, status },
    ...{ amount: ((amount ?? 0) / 100).toFixed(2), note: `Deal memo “${title}”, version ${version}` },
  });
  // The offer's pay is not asked for a second time in finance.
  if (!line.terms.sourceKey) Object.assign(line.terms, { payeeId: memo.owner, sourceId: memo.offerId ?? '' });
  return line.id;
};

const forAdministrators = ({ rights }: ShowAtWork): void => {
  if (!rights.admin) refuse(403, 'An administrator approves and commits deal memos.');
};

/** The state that each step needs, and what it does. */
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
    if (current.costId) refuse(409, 'This memo is in the show ledger already.');
    current.costId = saveMemoCost(work, memo, 'committed');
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

/** Amounts are the lead's and the administrators' to see; anybody else is sent what was put to them. */
export const agreementsOf = ({ town, account, show, rights }: ShowAtWork): AgreementsView => {
  const manage = rights.financial;
  const memos = manage ? rowsOn(town.dealMemos, show.id) : memosFor(town, account.id);
  return {
    ...{ event: { title: show.title }, manage, admin: rights.admin },
    members: manage ? workersFor(town, show.id) : [],
    records: memos
      .filter((memo) => memo.show === show.id)
      .map((memo) => {
        const history = (manage ? memo.versions : sentTo(memo, account.id)).map(({ owner, ...version }) => version);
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
