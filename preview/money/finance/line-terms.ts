/** Saving the terms of a line. Saving commits nothing and pays nothing. */
import { moneyLabel } from '../../../site/kit/forms/money.ts';
import { countsFor, lineBases } from '../../../site/money/shared/line-terms.ts';
import { costCategories } from '../../../site/operations/shared/channels.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { checkRow, fieldsFrom, read, type Sent, saveRow } from '../../server/desk-records.ts';
import { refuse, text } from '../../server/http.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { reasonFrom } from '../closeouts.ts';
import { calculate, type KeptPay, type KeptTerms } from '../line-amounts.ts';
import { checkCommitment, checkOwnPay, isOwed, type PayLine, paidSoFar, unlinked } from '../pay-lines.ts';
import { poolsOf } from '../sales.ts';
import { followOnFlyer, paidOnFlyerDesk } from './flyer-payments.ts';
import { financeRights } from './rights.ts';
import { type Source, sourcesOf } from './sources.ts';

/** A number with up to two decimals, in hundredths. */
const hundredths = (most: number, refusal: string) => (sent: unknown) => {
  // Numbers are accepted besides text, and become text so that both pass the same pattern.
  const typed = typeof sent === 'number' ? String(sent) : text(sent);
  if (!typed) return null;
  // The lookahead asks for at least one digit, so “.” is refused while “5.” and “.5” pass. A minus
  // sign does not match. Rounding is needed because 0.29 * 100 gives 28.999999999999996.
  return /^(?=.*\d)\d*\.?\d{0,2}$/.test(typed) && Number(typed) <= most
    ? Math.round(Number(typed) * 100)
    : refuse(400, refusal);
};

export const minutesFrom = (sent: unknown): number | null => {
  const hours = hundredths(999, 'Enter hours from 0 to 999, with up to two decimals.')(sent);
  // One hundredth of an hour is 0.6 minutes: 1.25 hours become 125 and then 75 minutes, and 0.33
  // hours become 19.8, rounded to 20. Null means an empty field, which differs from 0.
  return hours === null ? null : Math.round(hours * 0.6);
};

/**
 * The keys are the names of the form fields. `typedTerms` renames `plannedHours` and `percent`,
 * whose values are by then in minutes and hundredths of a percent: 12.5 is kept as 1250.
 */
const basisReaders = {
  amount: read.cents,
  rate: read.cents,
  customPool: read.cents,
  plannedHours: minutesFrom,
  percent: hundredths(100, 'A split is a percentage from 0 to 100, with up to two decimals.'),
  // A field that was not sent counts as no pool chosen.
  splitPool: (sent: unknown) => read.choice(['', 'net', 'gross', 'custom'], 'Choose a split base.')(sent ?? ''),
  splitNote: read.passage,
  benefits: read.passage,
};

/**
 * Checks only the form of the code: “usd” becomes “USD”, “US” is refused, and an empty field stays
 * empty.
 */
const currencyFrom = (sent: unknown): string => {
  const code = text(sent).toUpperCase();
  return /^(?:[A-Z]{3})?$/.test(code) ? code : refuse(400, 'A currency is three letters, like USD.');
};

const usualReaders = {
  payee: read.needed(read.line, 'Name the payee.'),
  category: read.choice<string>(costCategories, 'Choose a category.'),
  basis: read.choice(lineBases, 'Choose a rate basis.'),
  paymentPurpose: read.choice(['direct', 'reimbursement'], 'Choose a payment purpose.'),
  payeeId: read.line,
  currency: currencyFrom,
  due: read.day,
  evidence: read.text,
  adjustmentOf: read.line,
};

/** Forms also send hidden fields, so only the fields that belong to the chosen basis are read. */
const typedTerms = (sent: Sent) => {
  // The basis has to be known first, because it decides which of the other fields count.
  const usual = fieldsFrom(sent, usualReaders);
  // An amount left over from another basis is dropped here, before it can reach its reader.
  const counting = Object.entries(sent).filter(([name]) => countsFor(name, usual.basis, text(sent.splitPool)));
  const { plannedHours, percent, ...others } = fieldsFrom(Object.fromEntries(counting), basisReaders);
  return { ...usual, ...others, plannedMinutes: plannedHours, percentBps: percent };
};

/** Fields that are fixed by the accepted version. Finance fills in those that it leaves open. */
const acceptedKeys = ['basis', 'currency', 'amount', 'rate', 'percentBps'] as const satisfies (keyof KeptPay)[];

/** Fields that an approval or a payment relies on. */
const approvedKeys = [...acceptedKeys, 'splitPool', 'customPool', 'payeeId', 'sourceKey', 'paymentPurpose'] as const;

/**
 * The three fields belong together. `adopt` compares the key to see a new version, and the id to
 * see whether it is still the same commitment.
 */
export const linkTo = ({ key, id, version }: Source) => ({ sourceKey: key, sourceId: id, sourceVersion: version });

/** The current version of a commitment. Refuses one that already has another line. */
export const freeSource = ({ town, show }: Acting, key: string, line?: PayLine): Source => {
  // A key stands for one version, so a form opened before an amendment finds nothing here and is
  // refused.
  const source =
    sourcesOf(town, show).find((one) => one.key === key) ??
    refuse(409, 'This accepted version has changed or was withdrawn. Choose the current one.');
  // A source that is linked to the given line itself passes. For a new line there is no id to
  // match, so a source that has a line is refused.
  return source.lineId && source.lineId !== line?.id
    ? refuse(400, `${source.label} already has a line for this commitment. Open that one.`)
    : source;
};

export const checkCap = ({ cap }: Source, amount: number | null): void => {
  // A cap of 0 or none sets no limit, and an amount not yet known counts as 0. With a cap of
  // 5_000, 5_000 passes and 5_001 does not.
  if (cap && (amount ?? 0) > cap)
    refuse(400, `These expenses were agreed up to ${moneyLabel(cap)}. Add a line for a difference.`);
};

/**
 * Removes the link to a commitment. Lines with payments and those of deal memos still belong to it, so that nobody is
 * asked to pay it twice.
 */
const withoutSource = (before?: PayLine) =>
  before && (paidSoFar(before) || !before.terms.sourceKey)
    ? { sourceKey: '', sourceId: before.terms.sourceId, sourceVersion: before.terms.sourceVersion }
    : unlinked;

/**
 * Decides the link in three ways: no key removes it, the same key with unchanged terms keeps it,
 * and otherwise the source has to be free and agree with what was typed.
 */
const linkFrom = (acting: Acting, key: string, typed: ReturnType<typeof typedTerms>, before?: PayLine) => {
  if (!key) return withoutSource(before);
  const kept = key === before?.terms.sourceKey ? before.terms : undefined;
  const isSame = kept && [...acceptedKeys, 'payeeId' as const].every((name) => kept[name] === typed[name]);
  // Returns without looking the source up, so a line can still be saved with the same terms after
  // its accepted version has changed or gone.
  if (kept && isSame) return { sourceKey: key, sourceId: kept.sourceId, sourceVersion: kept.sourceVersion };
  const source = freeSource(acting, key, before);
  const { terms, label, kind, payeeId } = source;
  // An accepted 0 is not open. It is a fixed value, and the typed one has to equal it.
  const isOpen = (name: (typeof acceptedKeys)[number]) => [null, '', 'unknown'].includes(terms[name] as string);
  if (acceptedKeys.some((name) => !isOpen(name) && terms[name] !== typed[name]))
    refuse(
      400,
      `This is not the pay that ${label} accepted. Keep the accepted terms, and add a line for a difference.`,
    );
  // The payee of an artist's commitment may differ from the account in the source.
  if (kind !== 'artist' && payeeId !== typed.payeeId)
    refuse(400, `This commitment is owed to the account of ${label}.`);
  checkCap(source, typed.amount);
  return linkTo(source);
};

/**
 * The status of a line with payments after its terms have changed. Only administrators may change them, and only if no
 * accepted version applies any more: a band that got its deposit but does not play is owed no more than that.
 */
const standingAfter = ({ town, account, show }: Acting, before: PayLine, terms: KeptTerms): PayLine['status'] => {
  const { sourceKey, payeeId, currency, paymentPurpose } = before.terms;
  const stands = !isOff(town, show.id) && sourcesOf(town, show).some(({ lineId }) => lineId === before.id);
  // Payments hold the terms if the new ones link to a source, or if the old source still belongs
  // to this line and the show is not off.
  const isHeld = terms.sourceKey || (sourceKey && stands);
  // An empty payee may be filled in, but not exchanged for another once money has been paid.
  const isSamePayee = (!payeeId || payeeId === terms.payeeId) && currency === terms.currency;
  const paid = paidSoFar(before);
  const { amount } = calculate({ ...before, terms }, poolsOf(town, show.id));
  // With 5_000 paid, new terms of 4_000 are refused, 5_000 give `paid` and 8_000 give `committed`.
  // An amount that cannot be calculated passes this test and gives `committed`.
  if (isHeld || !isSamePayee || paymentPurpose !== terms.paymentPurpose || (amount ?? paid) < paid)
    refuse(400, 'Payments are recorded on these terms. Correct them first, adopt an amendment, or add an adjustment.');
  checkOwnPay(account, before);
  checkCommitment(town, show.id, terms, before);
  return amount === paid ? 'paid' : 'committed';
};

/**
 * Creates a line if `before` is undefined, and otherwise changes that one. The refusals shown here
 * come before `saveRow`, so none of them leaves a line half changed.
 */
export const saveLine = (acting: Acting, before: PayLine | undefined, sent: Sent): PayLine => {
  const { town, account, show } = acting;
  const rights = financeRights(town, account, show.id);
  if (!rights.edit) refuse(403, 'Only the show’s lead and administrators change its finance lines.');
  checkRow(before, sent);
  if (before?.status === 'void') refuse(400, 'This line is void, so its record stays as it is.');
  const typed = typedTerms(sent);
  const { payeeId, adjustmentOf } = typed;
  // Checked only when the account changes, so a line whose account has since gone can still be
  // saved.
  if (payeeId && payeeId !== before?.terms.payeeId && !town.accounts.has(payeeId))
    refuse(400, 'Choose the payee’s account from the list.');
  if (adjustmentOf && (adjustmentOf === before?.id || town.payLines.get(adjustmentOf)?.show !== show.id))
    refuse(400, 'No other line of this show has that cost ID.');
  const link = linkFrom(acting, text(sent.sourceKey), typed, before);
  // The link comes after the typed terms, and the owner stays the account that first saved the
  // line.
  const terms: KeptTerms = { ...typed, ...link, owner: before?.terms.owner ?? account.id };
  const reason = reasonFrom(sent);

  // Filling in an empty account or source does not change what is owed.
  const isOther =
    before && approvedKeys.some((name) => before.terms[name] !== '' && before.terms[name] !== terms[name]);
  // Only an empty text counts as unfilled. An amount that goes from null to a number is a change,
  // so it ends an approval.
  const lapses = isOther && isOwed(before);
  if (lapses && !rights.admin) refuse(403, 'This spending is approved. Only an administrator changes its terms.');
  const isPaidOn = before && (before.status === 'paid' || paidSoFar(before) > 0);
  // Falsy when no approval lapses, and the line then keeps its status. A lapsed approval without
  // payments has to be asked for again.
  const changedTo = lapses && (isPaidOn ? standingAfter(acting, before, terms) : 'approval_requested');
  // Compares the commitment and not its version, so an amendment is no new link.
  const isNewLink = link.sourceId !== (before?.terms.sourceId ?? '');
  const earlier = isNewLink && !(before && paidSoFar(before)) ? paidOnFlyerDesk(town, link.sourceId) : undefined;
  const step = { action: before ? 'save_terms' : 'create', at: town.clock.stamp(), by: account.id, reason };
  // The empty defaults stand before `before`, so they reach new lines only. Hours are dropped when
  // the basis is no longer hourly or the pay goes to another account, but filling in an empty
  // account keeps them.
  const line = saveRow(town.payLines, show.id, before, {
    paidOn: '',
    reference: '',
    payments: [],
    receiptHistory: [],
    ...before,
    terms,
    status: changedTo || (before?.status ?? 'estimate'),
    legacy: isNewLink ? earlier : before?.legacy,
    hours: terms.basis === 'hourly' && !(isOther && payeeId !== before.terms.payeeId) ? before?.hours : undefined,
    history: [...(before?.history ?? []), step],
  });
  // Runs on the saved row, and only for spending that is owed already. Later approvals reach the
  // flyers through `apply` in the line actions.
  if (isNewLink && isOwed(line)) followOnFlyer(acting, line);
  return line;
};
