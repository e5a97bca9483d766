/**
 * The cash worksheet: one person compares the drawer with the expected receipts, and another signs these very figures.
 */
import { path } from '../../../site/kit/answers.ts';
import { spaced } from '../../../site/kit/markup.ts';
import type { CashSettlement, WorksheetData, WorksheetValue } from '../../../site/records/night-records.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { personName } from '../../crew/crew-members.ts';
import { holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { changeRow, checkRow, read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { doorReportOf } from '../../specialist/door-report/reports.ts';
import { audit } from '../../staff/audit.ts';
import { financeOf } from '../finance/figures.ts';
import { committedOf, isOwed, remainingOf } from '../pay-lines.ts';
import { netRevenue } from '../sales.ts';
import { tallyOf } from './tally.ts';

/** The figures that a worksheet is based on. Their keys stay the same when a label or value changes. */
type Inputs = Record<string, { label: string; value: WorksheetValue; money: boolean }>;

/**
 * A show has one worksheet in use, and preparing it again goes through the same row.
 */
interface Worksheet extends ShowRow {
  /**
   * Amounts are in cents, and the difference is negative when the drawer is short.
   */
  data: WorksheetData;
  preparedBy: string;
  signedBy: string;
  /** The figures when it was prepared, and when it was last signed. */
  inputs: Inputs;
  /**
   * Absent until somebody signs. It holds the count as well, which `inputs` does not.
   */
  signedInputs?: Inputs | undefined;
}

export const stores = () => ({ worksheets: new Map<string, Worksheet>() });

/** The figures that the worksheet is based on now. A door report only counts once it is final. */
const sourceOf = (town: Town, show: ShowRecord) => {
  const { lines, paid, sales } = financeOf(town, show);
  // Lines that are no longer owed drop out of the inputs, so settling one makes a prepared
  // worksheet stale.
  const owed = lines.filter(({ line }) => isOwed(line));
  const revenue = netRevenue(town, show.id);
  const report = doorReportOf(town, show.id);
  // `source` is what the page shows, and `inputs` below is what gets compared later. The planned
  // and remaining totals are in `source` alone.
  const source: CashSettlement['source'] = {
    planned: committedOf(town, show.id),
    paid,
    door: { cash: tallyOf(town, show.id).counts.cash },
    net: remainingOf(town, show.id),
    sales: sales
      ? {
          presale: sales.presale,
          door: sales.door,
          other: sales.other,
          refunds: sales.refunds,
          fees: sales.fees,
          paidAttendance: sales.paidAttendance,
          source: sales.source,
        }
      : null,
    doorReport:
      report?.data.status === 'submitted'
        ? {
            zelleAdmissions: report.data.zelle,
            zelleRevenue: report.totals.payment.zelle,
            opening: report.data.till,
            counted: report.data.drawer,
          }
        : null,
  };
  // A figure that is missing becomes null below, so that two missing values compare as equal.
  const figures = [
    ['Presale receipts', sales?.presale],
    ['Door receipts', sales?.door],
    ['Other receipts', sales?.other],
    ['Refunds', sales?.refunds],
    ['Fees', sales?.fees],
    ['Net revenue', revenue],
    ['Paid expenses', paid],
    ['Door report: opening till', source.doorReport?.opening],
    ['Door report: cash counted', source.doorReport?.counted],
    ['Door report: Zelle revenue', source.doorReport?.zelleRevenue],
  ] as const;
  // Pay lines go by their id, so two lines for the same payee stay apart. Their value holds
  // whether there is a receipt, not which one: adding the first receipt is a change, replacing it
  // is not.
  const inputs: Inputs = Object.fromEntries([
    ...figures.map(([label, value = null]) => [label, { label, value, money: true }]),
    ['cash', { label: 'Cash admissions', value: source.door.cash, money: false }],
    ...owed.map(({ line: { id, terms, status, receipt }, amount }) => [
      id,
      { label: terms.payee, value: { status: spaced(status), amount, receipt: Boolean(receipt) }, money: false },
    ]),
  ]);
  return { source, inputs };
};

/**
 * Goes through the keys of both sides, so a line that was added or removed shows up too. Where
 * both have a key, the label of `now` is used.
 */
const changesOf = (was: Inputs, now: Inputs): CashSettlement['changes'] =>
  Object.entries({ ...was, ...now }).flatMap(([key, { label, money }]) => {
    const before = was[key]?.value ?? null;
    const after = now[key]?.value ?? null;
    // Pay line values are new objects each time, so they are compared by content. This relies on
    // `sourceOf` building them with the same key order.
    if (JSON.stringify(before) === JSON.stringify(after)) return [];
    // A side without a value is left out: a new pay line has an `after` but no `before`.
    return { label, money, ...(before !== null && { before }), ...(after !== null && { after }) };
  });

/** The worksheet, if one was started. `stale` means that its figures have changed since it was prepared. */
export const worksheetOf = (town: Town, show: ShowRecord): (Worksheet & { stale: boolean }) | undefined => {
  const [row] = rowsOn(town.worksheets, show.id);
  // `stale` is worked out at each reading and not stored, so changes in sales or pay lines need
  // not touch the worksheet.
  return row && { ...row, stale: changesOf(row.inputs, sourceOf(town, show).inputs).length > 0 };
};

/** Everything that the second person signs: the figures and the count. */
const withCount = (inputs: Inputs, { opening, counted, expected }: WorksheetData): Inputs => ({
  ...inputs,
  opening: { label: 'Opening float', value: opening, money: true },
  counted: { label: 'Counted drawer', value: counted, money: true },
  expected: { label: 'Expected cash receipts', value: expected, money: true },
});

export const worksheetHref = (show: string): string => path`#/staff-show/${show}/settlement`;

const amount = read.needed(read.cents, 'Enter all three amounts. Use 0 where there was nothing.');

/**
 * Keeps a copy of the current inputs with the count, against which later changes are noticed.
 * Preparing again also works on a signed sheet: it goes back to awaiting review, without a
 * signature, and needs a new one.
 */
export const prepareWorksheet = (work: ShowAtWork, sent: Sent): Worksheet => {
  const { town, account, show } = work;
  const [before] = rowsOn(town.worksheets, show.id);
  const { source, inputs } = sourceOf(town, show);
  const opening = amount(sent.opening);
  const counted = amount(sent.counted);
  const expected = amount(sent.expected);
  const note = read.upTo(2000)(sent.note);
  // A show without a date is refused as well.
  if (!show.date || show.date > town.clock.day()) refuse(409, 'Settlement entry opens on show day.');
  if (!source.sales) refuse(409, 'Enter reconciled sales totals in Closeout first.');
  // Comes before the message and the write, so a refused worksheet neither alerts the
  // administrators nor changes the row.
  checkRow(before, sent);
  // In cents: 60005 counted less a float of 10000 and 50010 expected gives -5.
  const difference = counted - opening - expected;
  tellPeople(work, holdersOf(town, 'admin'), 'a cash worksheet waits for its second sign-off', worksheetHref(show.id));
  return saveRow(town.worksheets, show.id, before, {
    data: { status: 'awaiting review', opening, counted, expected, difference, note, signoff: '' },
    preparedBy: account.id,
    signedBy: '',
    inputs,
  });
};

/**
 * Without a worksheet this holds for any administrator. `signWorksheet` refuses that case on its
 * own.
 */
const mayReview = ({ account, rights }: ShowAtWork, row?: Worksheet): boolean =>
  rights.admin && row?.preparedBy !== account.id;

/**
 * All refusals come first; the audit entry, the message to the preparer and the signature follow
 * once nothing can be refused any more.
 */
export const signWorksheet = (work: ShowAtWork, sent: Sent): Worksheet => {
  const { town, account, show } = work;
  const row = rowsOn(town.worksheets, show.id)[0] ?? refuse(409, 'No worksheet waits for a sign-off.');
  if (!mayReview(work, row)) refuse(403, 'An administrator who did not prepare this worksheet signs it off.');
  // Ties the signature to the revision that the signer sent, in case the worksheet was prepared
  // again in between.
  checkRow(row, sent);
  if (row.data.status === 'signed') refuse(409, 'This worksheet is signed off already.');
  // After this check the stored inputs equal the current ones, which is why `row.inputs` can be
  // kept as the signed figures below.
  if (worksheetOf(town, show)?.stale)
    refuse(409, 'The inputs changed since this was prepared. It must be submitted again.');
  const signoff = read.upTo(2000)(sent.note);
  // A difference of zero needs no note. The audit entry then gets a standard reason.
  if (row.data.difference && !signoff) refuse(400, 'Say why the cash difference is accepted.');
  const href = worksheetHref(show.id);
  audit(town, {
    actor: account,
    action: 'worksheet.sign',
    did: `signed off the cash worksheet of ${show.title}`,
    object: { id: show.id, name: show.title, href },
    reason: signoff || 'The drawer agrees.',
    scene: show.sceneId,
  });
  tellPeople(work, [row.preparedBy], 'the cash worksheet is signed off', href);
  const data = { ...row.data, status: 'signed' as const, signoff };
  return changeRow(row, { data, signedBy: account.id, signedInputs: withCount(row.inputs, data) });
};

const settlementView = (work: ShowAtWork): CashSettlement => {
  const { town, show } = work;
  const row = worksheetOf(town, show);
  // `stale` compares these inputs with the prepared ones, and `changes` compares them with the
  // signed ones. A stale sheet that nobody has signed therefore lists no changes.
  const { source, inputs } = sourceOf(town, show);
  // An empty or missing id gives an empty name without a lookup, as for a sheet that is not signed
  // yet.
  const nameOf = (id = '') => id && personName(town, id);
  return {
    title: show.title,
    day: show.date,
    today: town.clock.day(),
    source,
    record: row ? { revision: row.revision, data: row.data } : null,
    changes: row?.signedInputs ? changesOf(row.signedInputs, withCount(inputs, row.data)) : [],
    stale: row?.stale ?? false,
    preparedBy: nameOf(row?.preparedBy),
    signedBy: nameOf(row?.signedBy),
    canReview: mayReview(work, row),
  };
};

/**
 * The keys have to match the actions that `write` accepts below.
 */
const actions = { prepare: prepareWorksheet, sign: signWorksheet };

export const routes = toolRoutes('/show/:id/settlement', {
  // The same access covers reading, preparing and signing. The stricter rule for signing is
  // checked in `signWorksheet`.
  open: (call) => workOn(call, 'financial'),
  read: settlementView,
  write: (work, sent) => actions[oneOf(['prepare', 'sign'], sent.action, 'Choose what to do.')](work, sent),
});
