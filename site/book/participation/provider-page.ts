/** The server's plan for each seat of a ticket report, and the form that confirms it. */
import { checked, hiddenFields } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fold, foldList, hint, note, stamp } from '../../kit/parts.ts';
import type { ProviderImport } from '../../records/participation-records.ts';
import { frame, type Place, participationForm, personLabel, when } from './page-parts.ts';
import { seatLabel } from './ticket-report.ts';

/**
 * Shows a stored ticket import seat by seat and, while its status is 'preview', a form to apply
 * it. providerPage runs the rows through seatFold, where the decision for the seat stands as the
 * fold's line. The form carries id, revision and the confirmation but none of the rows, so nothing
 * about a seat can be edited here.
 */
const seatFold = (seat: ProviderImport['rows'][number], index: number): Markup =>
  fold(
    seatLabel(seat, index),
    [
      html`<p>${seat.member ? personLabel(seat.member) : 'No member attendance will be assigned'}</p>`,
      html`<p>Order: ${seat.orderState} · Admission: ${seat.admitted ? 'Reported by selected check-in evidence' : 'Not established'}</p>`,
      hint(seat.identityEvidence || 'No identity match'),
    ],
    { line: seat.decision },
  );

/**
 * The result note is plain information while the import is a preview, and is shown as saved in any
 * other status. The hidden id and revision are read by the apply handler in import-page.ts, so the
 * names must match there.
 */
export const providerPage = (
  place: Place,
  { id, revision, status, report, exportedAt, result, rows }: ProviderImport,
): Markup =>
  frame(
    place,
    { title: 'Review Ticket Tailor Evidence', line: html`${stamp(status)} ${report} · exported ${when(exportedAt)}` },
    [
      result &&
        note(
          status === 'preview' ? 'info' : 'saved',
          `${result.purchases} purchase records · ${result.admissions} admissions · ${result.needsReview} require review · ${result.protected} staff decisions retained`,
        ),
      foldList(rows.map(seatFold)),
      status === 'preview' &&
        participationForm(
          'apply',
          [
            hiddenFields({ id, revision }),
            checked(
              'confirmed',
              'I reviewed the show, each individual seat, the admission evidence and every explicit member match. The buyer is not assumed to be the attendee.',
            ),
          ],
          'Import these reviewed records',
          true,
        ),
    ],
  );
