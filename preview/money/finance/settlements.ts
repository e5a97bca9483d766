/** A show's internal settlement: one person freezes its figures, and another approves exactly those. */
import type { FinancePreview, Payee, SettlementVersion } from '../../../site/records/finance-records.ts';
import { type Acting, holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { checkRevision, digest, oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { Plan } from '../../server/two-steps.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { reasonFrom } from '../closeouts.ts';
import { auditLine } from './audit-line.ts';
import { financeHref, financeOf, type ShowFinance } from './figures.ts';
import { financeRights } from './rights.ts';

/**
 * Only approved versions enter `versions`; preparing just sets `status`, `preparedBy` and `basis`.
 * Preparing again after an approval therefore turns the status back to `prepared` but leaves the
 * earlier approved versions in place.
 */
export interface Settlement extends ShowRow {
  status: 'prepared' | 'approved';
  preparedBy: string;
  /** A digest of the figures that were prepared. */
  basis: string;
  versions: (SettlementVersion & Record<'preparedBy' | 'approvedBy', string>)[];
}

export const stores = () => ({ settlements: new Map<string, Settlement>() });

export const settlementHref = (show: string): string => `${financeHref(show)}/settlement`;

/**
 * A digest of everything that is signed: the sales, and who is owed how much. Not the approvals, receipts and payments.
 */
const signedOver = ({ sales, lines }: ShowFinance): string =>
  digest([
    sales?.id,
    sales?.revision,
    lines.map(({ line, amount, sourceChanged }) => [line.id, Object.entries(line.terms).sort(), amount, sourceChanged]),
  ]);

/** `isSigned`: a version is approved, and nothing has changed since. */
export const settlementOf = (town: Town, show: ShowRecord, finance: ShowFinance = financeOf(town, show)) => {
  // A show without a row reads as `not_prepared` at revision 0, and it cannot be stale, so the
  // first preparation has nothing to invalidate it.
  const [row] = rowsOn(town.settlements, show.id);
  const { status = 'not_prepared' as const, preparedBy = '', revision = 0, versions = [] } = row ?? {};
  const stale = row !== undefined && row.basis !== signedOver(finance);
  return { status, stale, preparedBy, revision, versions, isSigned: status === 'approved' && !stale };
};

export const payeesOf = ({ lines }: ShowFinance): Payee[] =>
  lines.map(({ line: { terms }, amount, calculation: { formula } }) => ({
    payee: terms.payee,
    amount,
    formula,
    currency: terms.currency,
    due: terms.due,
    basis: terms.basis,
  }));

export const unresolvedOf = ({ open }: ShowFinance): string[] =>
  open.flatMap(({ kind, label }) => (kind === 'review' ? label : []));

/**
 * Checks a request and returns the plan for it; nothing is stored until `apply` runs. The figures
 * are computed once and kept in the closure, so the stale check, the preview, the stored snapshot
 * and the stored digest all rest on the same `finance`.
 */
export const plannedSettlement = (acting: Acting, sent: Sent): Plan<Omit<FinancePreview, 'signature'>, object> => {
  const { town, account, show } = acting;
  const action = oneOf(['prepare_settlement', 'approve_settlement'], sent.intent, 'Choose an action.');
  const approves = action === 'approve_settlement';
  if (!financeRights(town, account, show.id)[approves ? 'sign' : 'edit'])
    refuse(403, 'Only the show’s lead and administrators prepare and sign its settlement.');
  const finance = financeOf(town, show);
  const { status, stale, preparedBy, revision, versions } = settlementOf(town, show, finance);
  // This comes before the status checks, so somebody with an outdated page hears that the
  // settlement changed, not that their action does not fit a status they have not seen.
  checkRevision(sent.revision, revision, 'This settlement changed since you opened it.');
  // Approval keeps `preparedBy`, so the preparer is refused here both while the version waits and
  // after it is approved.
  if (approves && preparedBy === account.id) refuse(403, 'Somebody else approves the settlement that you prepared.');
  if (approves && stale) refuse(409, 'The inputs changed since this was prepared. It must be prepared again.');
  if (approves && status !== 'prepared') refuse(400, 'No prepared version waits for approval.');
  // Preparing again is open only once the figures differ. If an approved settlement has a line
  // whose amount then changes, it becomes stale and this check lets it through; with unchanged
  // figures it refuses.
  if (!approves && status !== 'not_prepared' && !stale)
    refuse(400, `These exact figures are ${status} already, and nothing has changed since.`);
  if (finance.needsRevenue) refuse(400, 'An administrator must reconcile the revenue and its policy first.');
  // These names serve only the refusal below, which lists at most five. A payable of 0 passes,
  // because `??` catches only null and undefined.
  const open = finance.lines.filter(({ amount }) => amount === null).map(({ line }) => line.terms.payee);
  const payable = finance.payable ?? refuse(400, `Resolve or void these lines first: ${open.slice(0, 5).join(', ')}.`);
  const reason = reasonFrom(sent);
  const payees = payeesOf(finance);
  // Preparing does not use up a number. With two approved versions this is 3, and it stays 3
  // however often the figures are prepared before the next approval.
  const version = versions.length + 1;
  const notice = approves
    ? `This becomes approved version ${version}.`
    : 'A different administrator or the show’s lead must then approve these exact figures.';
  return {
    revision: [revision, finance.basis],
    preview: { action, payable, variance: finance.variance, reason, notice, payees, unresolved: unresolvedOf(finance) },
    audit: auditLine(
      show,
      action,
      `${approves ? 'approved' : 'prepared'} version ${version} of the settlement`,
      reason,
    ),
    apply() {
      const signed = { version, at: town.clock.stamp(), reason, snapshot: { payable, payees } };
      // Approving carries the preparer over and appends the snapshot with both signers; preparing
      // puts the current account in as preparer and passes the old versions on as they are.
      saveRow(town.settlements, show.id, rowsOn(town.settlements, show.id)[0], {
        basis: signedOver(finance),
        ...(approves
          ? {
              status: 'approved',
              preparedBy,
              versions: [...versions, { ...signed, preparedBy, approvedBy: account.id }],
            }
          : { status: 'prepared', preparedBy: account.id, versions }),
      });
      // An approval is reported to the preparer alone. A preparation goes to the lead and the
      // administrators, the people asked for the second signature.
      const told = approves ? [preparedBy] : [town.productions.get(show.id)?.lead, ...holdersOf(town, 'admin')];
      const news = approves
        ? `settlement version ${version} is approved`
        : 'a settlement waits for its second signature';
      tellPeople(acting, told, news, settlementHref(show.id));
      return {};
    },
  };
};
