/** The four steps of a shared statement. Each notifies the people who act next, without any amounts. */
import { spaced } from '../../../site/kit/markup.ts';
import type {
  StatementSource,
  StatementStep,
  StatementSubmission,
} from '../../../site/records/partner-settlement-records.ts';
import { type Acting, holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { read, type Sent, saveRow } from '../../server/desk-records.ts';
import { checkRevision, digest, oneOf, refuse } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import { audit } from '../../staff/audit.ts';
import type { ShowFinance } from '../finance/figures.ts';
import { statementFrom } from './statement-figures.ts';
import {
  approversOf,
  coPromotersOf,
  type KeptVersion,
  type StatementState,
  sharableOf,
  sourceBasis,
  statementHref,
  statementsOf,
} from './statements.ts';

/**
 * These labels name the payee and are meant for finance. The partner reads the label typed for
 * each line instead.
 */
export const costsOf = (finance: ShowFinance): StatementSource['costs'] =>
  sharableOf(finance).map(({ line: { id, terms }, amount }) => ({
    id,
    amount,
    label: `${terms.payee} · ${spaced(terms.category)}`,
  }));

/**
 * A step returns its result and leaves saving and telling to takeStep, so a refusal inside a step
 * leaves the kept versions untouched.
 */
interface Outcome {
  /** The version after the step. */
  version: KeptVersion;
  told: string[];
  /**
   * Completes the sentence that starts with the version number in takeStep.
   */
  news: string;
}

const bothOrganizers = ({ town, show }: Acting, version: Pick<KeptVersion, 'organizationId' | 'preparedBy'>) =>
  Object.values(approversOf(town, show, version)).flat();

/**
 * Staleness is checked first, so that the reader learns the real reason. The number must be that
 * of the pending version, which stops a decision on a version that was replaced meanwhile; a
 * missing number becomes NaN and is refused too.
 */
const openVersion = ({ pending, stale, isOpen }: StatementState, sent: Sent<StatementStep>): KeptVersion => {
  if (stale) refuse(409, 'The finance source or who can approve changed. Finance needs to submit a current version.');
  return pending && isOpen && Number(sent.version) === pending.number
    ? pending
    : refuse(409, 'This version is no longer waiting for a decision.');
};

const steps = {
  submit(acting: Acting, { finance, versions }: StatementState, sent: Sent<StatementSubmission>): Outcome {
    const { town, account, show } = acting;
    const partner =
      coPromotersOf(town, show).find(({ id }) => id === sent.organizationId) ??
      refuse(400, 'Choose an accepted co-promoter.');
    const net = finance.revenue.net ?? refuse(400, 'Reconcile the revenue and its policy first.');
    const parties = { organizationId: partner.id, preparedBy: account.id };
    // A side without an approver could never approve, so the submission is refused before a
    // version exists.
    const approvers = approversOf(town, show, parties);
    if (!approvers.kx.length) refuse(400, 'The show needs a lead, other than you, to approve this for K.X.');
    if (!approvers.partner.length)
      refuse(400, `${partner.name} needs an owner, other than you and the show’s lead, to approve this.`);
    const { statement, costIds } = statementFrom(sent, partner.name, net, costsOf(finance));
    // Revisions are looked up through the cost id at the same index as the line. They go out as
    // part of sourceVersion, with the partner-facing label and without the ledger id.
    const expenseTerms = statement.lines.map(({ label }, at) => ({
      label,
      revision: town.payLines.get(costIds[at] ?? '')?.revision ?? 0,
    }));
    // Starts without approvals, so those given to an earlier version never carry over. The source
    // basis and the digest of the approvers record what the version was built on; a later change
    // in either makes it stale.
    const version: KeptVersion = {
      number: versions.length + 1,
      state: 'awaiting_organizers',
      approvals: {},
      response: '',
      ...parties,
      statement,
      costIds,
      source: sourceBasis(finance),
      approvers: digest(approvers),
      sourceVersion: { revenue: finance.sales?.revision ?? 0, expenseTerms },
    };
    return { version, told: bothOrganizers(acting, version), news: 'waits for your approval' };
  },
  approve({ town, account }: Acting, state: StatementState, sent: Sent<StatementStep>): Outcome {
    const before = openVersion(state, sent);
    // takeStep has already refused an account without a side, and openVersion the case without a
    // pending version, so the side is known by now.
    const side = state.sideOf(account) ?? 'kx';
    if (before.approvals[side]) refuse(409, 'This version is approved for your side already.');
    const approvals = { ...before.approvals, [side]: { by: account.id, at: town.clock.stamp() } };
    // Finance hears of it at the second approval. The first one tells nobody.
    const told = approvals.kx && approvals.partner ? holdersOf(town, 'admin') : [];
    return { version: { ...before, approvals }, told, news: 'has both approvals and waits for its release' };
  },
  // One organizer is enough to send a version back, even if the other side approved it. The note
  // is required and is kept with the name of the side, not of the person. A corrected statement
  // needs a new submission with its own number.
  request_changes(acting: Acting, state: StatementState, sent: Sent<StatementStep>): Outcome {
    const before = openVersion(state, sent);
    const note = read.needed(read.passage, 'Say what should change.')(sent.note);
    const name = state.sideOf(acting.account) === 'kx' ? 'K.X.' : before.statement.partner.name;
    return {
      version: { ...before, state: 'changes_requested', response: `${name} organizer: ${note}` },
      told: [...holdersOf(acting.town, 'admin'), ...bothOrganizers(acting, before)],
      news: 'was sent back for a change',
    };
  },
  release(acting: Acting, state: StatementState, sent: Sent<StatementStep>): Outcome {
    const { town, account, show } = acting;
    const before = openVersion(state, sent);
    // Comes before the audit entry, so a refused release leaves no record of a release.
    if (!state.isApproved) refuse(409, 'Both organizers approve a version before it is released.');
    audit(town, {
      actor: account,
      action: 'finance.release_statement',
      scene: show.sceneId,
      did: `released version ${before.number} of the shared statement of ${show.title}`,
      object: { id: show.id, name: show.title, href: statementHref(show.id) },
      reason: 'Both organizers approved it.',
    });
    const version: KeptVersion = { ...before, state: 'released', releasedAt: town.clock.stamp() };
    return { version, told: bothOrganizers(acting, before), news: 'is released' };
  },
};

/**
 * Reads the state, checks, runs one step and saves, all without awaiting, so no other request can
 * change the row in between. Rights are checked before the revision and the confirmation, and the
 * figures of a submission are read last.
 */
export const takeStep = (acting: Acting, sent: Sent<StatementSubmission>): void => {
  const { town, account, show } = acting;
  const action = oneOf(['submit', 'approve', 'request_changes', 'release'], sent.action, 'Choose what to do.');
  const state = statementsOf(town, show);
  const isForFinance = action === 'submit' || action === 'release';
  if (isForFinance && !isAdministrator(account)) refuse(403, 'K.X. Finance prepares and releases the statement.');
  checkRevision(sent.revision, state.revision, 'This statement changed since you opened it.');
  // Without a pending version this is passed over, and openVersion answers that nothing is
  // waiting.
  if (!isForFinance && state.pending && !state.sideOf(account))
    refuse(403, 'The show’s lead and the co-promoter’s organizer decide on a version.');
  if (sent.confirm !== true) refuse(400, 'Tick the box to confirm this.');
  const { version, told, news } = steps[action](acting, state, sent);
  // A decision replaces the version with the same number, while a submission adds one. Either way
  // the changed version ends up last, where sourceFor looks for the latest. Since none is removed,
  // the count plus one stays a free number.
  const versions = [...state.versions.filter(({ number }) => number !== version.number), version];
  saveRow(town.partnerStatements, show.id, state.row, { versions });
  tellPeople(acting, told, `version ${version.number} of the shared statement ${news}`, statementHref(show.id));
};
