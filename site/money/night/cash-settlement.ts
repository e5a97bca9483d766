/** The cash worksheet: compares the counted drawer with the expected receipts. A second person signs it off. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import {
  asTyped,
  changeList,
  emptyLine,
  facts,
  foldList,
  linkButton,
  note,
  panel,
  stamp,
  toned,
} from '../../kit/parts.ts';
import type { CashSettlement, WorksheetValue } from '../../records/night-records.ts';
import './night.css';

/**
 * Draws one show's settlement page from a single view object: spending figures, what changed, the
 * saved worksheet, a form to prepare it and a form to sign it off. Both forms post to the same
 * show path and are told apart by their action, prepare or sign, and each carries the worksheet's
 * revision. Worksheet amounts are held in cents, and the cash difference is read from the record,
 * not worked out here.
 */
type Worksheet = NonNullable<CashSettlement['record']>;

/**
 * Zero is a real amount and must not become a dash, so only null, undefined and empty text are
 * caught first. The object test has to come before the last line, which can only format a single
 * number or text.
 */
const valueLabel = (value: WorksheetValue | undefined, money: boolean): string => {
  if (value == null || value === '') return '—';
  // A missing receipt yields a falsy entry that the filter drops, so no separator is left dangling
  // at the end.
  if (typeof value === 'object')
    return [value.status, kit.usd(value.amount), value.receipt && 'Receipt attached'].filter(Boolean).join(' · ');
  return money ? kit.usd(Number(value)) : String(value);
};

/**
 * Gives false instead of an empty heading when nothing changed. The money flag of a change applies
 * to both its old and its new value.
 */
const changesOf = ({ changes }: CashSettlement): Value =>
  changes.length > 0 &&
  kit.sub(
    'Changed since last sign-off',
    changeList(
      changes.map(({ label, before, after, money }) => [label, valueLabel(before, money), valueLabel(after, money)]),
    ),
  );

const worksheetFacts = ({ stale, preparedBy, signedBy }: CashSettlement, { data }: Worksheet) => {
  // Every status other than signed gets the awaiting stamp, though the stamp's text is still the
  // status itself. A stale worksheet shows neither, because changed inputs outrank even a
  // signature.
  const state = data.status === 'signed' ? 'signed' : 'awaiting';
  return facts([
    ['Review', stale ? stamp('stale', 'Inputs changed · review again') : stamp(state, data.status)],
    ['Prepared by', preparedBy],
    ['Signed by', signedBy],
    [
      'Cash difference',
      data.difference ? toned('attention', kit.usd(data.difference)) : kit.usd(data.difference),
      `${kit.usd(data.counted)} counted, less ${kit.usd(data.opening)} float and ${kit.usd(data.expected)} expected`,
    ],
    ['Count notes', data.note && asTyped(data.note)],
    ['Sign-off note', data.signoff && asTyped(data.signoff)],
  ]);
};

/**
 * Turns cents into the dollar text that a number field accepts: 12345 becomes 123.45 and 0 becomes
 * 0.00, while a missing amount leaves the field blank.
 */
const amountField = (name: string, label: string, cents: number | null | undefined): Value =>
  input(name, label, cents == null ? '' : (cents / 100).toFixed(2), 'number', html`min="0" step="0.01" required`);

/**
 * A saved amount wins over the door report, and a saved zero counts as saved because ?? skips only
 * null and undefined. Expected receipts have no such fallback and start blank on a first
 * worksheet, which is sent with revision 0.
 */
const worksheetForm = (view: CashSettlement, { show, tab }: StaffPlace): Value => {
  const { record, source } = view;
  const { doorReport } = source;
  return kit.sub(
    record ? 'Update worksheet' : 'Prepare worksheet',
    kit.form(
      kit.showPath(show, tab),
      [
        amountField('opening', 'Opening float', record?.data.opening ?? doorReport?.opening),
        amountField('counted', 'Counted drawer', record?.data.counted ?? doorReport?.counted),
        amountField('expected', 'Expected cash receipts', record?.data.expected),
        kit.area('note', 'Reconciliation notes', record?.data.note, 2000),
      ],
      'Submit for second sign-off',
      { action: 'prepare', revision: record?.revision ?? 0 },
    ),
  );
};

const signOffForm = ({ revision, data }: Worksheet, { show, tab }: StaffPlace): Value =>
  kit.form(
    kit.showPath(show, tab),
    kit.area('note', data.difference ? 'Why the cash difference is accepted' : 'Sign-off note', '', 2000),
    'Sign off on settlement',
    { action: 'sign', revision },
  );

export const cashSettlement: StaffTool<CashSettlement> = {
  draw(view, place) {
    const { record, source, day, today } = view;
    const { show } = place;
    const { doorReport, sales } = source;
    // A show without a day stays closed, and so does one whose day is after today. Past shows
    // remain open for entry.
    const isOpen = day !== '' && day <= today;
    return [
      kit.showTop('Show settlement', view.title, [
        linkButton(path`#/operations/${show}/closeout`, 'Closeout'),
        linkButton(kit.showLink(show, 'door-report'), 'Door report'),
      ]),
      panel('Reconciliation', [
        figures([
          { label: 'Committed expenses', value: kit.usd(source.planned) },
          { label: 'Paid expenses', value: kit.usd(source.paid) },
          { label: 'Cash admissions', value: source.door.cash },
          { label: 'Net after commitments', value: kit.usd(source.net) },
        ]),
        !sales && note('warning', 'Enter reconciled sales totals in Closeout first.'),
        foldList([changesOf(view)]),
        record && worksheetFacts(view, record),
        doorReport &&
          kit.line(
            'Zelle admissions / Door Report',
            `${doorReport.zelleAdmissions} · ${kit.usd(doorReport.zelleRevenue)}`,
          ),
        isOpen ? foldList([sales && worksheetForm(view, place)]) : emptyLine('Settlement entry opens on show day.'),
        view.canReview && record?.data.status === 'awaiting review' && !view.stale && signOffForm(record, place),
      ]),
    ];
  },
};
