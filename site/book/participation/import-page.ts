/** Bringing in a ticket report. The file stays in the browser: only the mapped columns of reviewed seats are sent. */
import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { errorLine, goOn, sending } from '../../kit/forms/form-sender.ts';
import { controlsOf, textsOf } from '../../kit/forms/form-values.ts';
import { isChanged } from '../../kit/forms/typing.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { button, fieldset, fileLine, fold, foldList, formGrid, note, statusLine, wide } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type {
  MappedSeat,
  ParticipationOptions,
  ParticipationPerson,
  ProviderImportRow,
} from '../../records/participation-records.ts';
import type { Made } from '../../records/plain-answers.ts';
import { frame, type Place, participationForm, personPicker, placeOf, showPicker } from './page-parts.ts';
import {
  evidenceColumns,
  mappedSeats,
  notTabular,
  parseParticipationCSV,
  seatLabel,
  type TicketReport,
} from './ticket-report.ts';

/**
 * Takes a CSV from the file chooser to a preview request in stages. importPage draws the form with
 * two empty holders, loadReport parses the chosen file and draws the column choices, reviewSeats
 * turns those choices into a fold per seat, and previewOf reads it all back when the form is sent.
 * Seats are never stored: they are worked out from the kept report and the map_ selects whenever
 * they are needed. Their extra fields are tied to them by index. Applying a stored preview is a
 * separate form, handled at the end.
 */
const helpAddress = 'https://help.tickettailor.com/';

/** A report lives as long as the form that it was chosen in. */
const reports = new WeakMap<HTMLFormElement, TicketReport>();
/** The members that the current page can match seats with. */
let members: ParticipationPerson[] = [];

/**
 * The mapping and import-rows holders are drawn empty here and found later by part(), so their
 * attribute names must stay in step with the names passed there.
 */
export const importPage = (place: Place, { canImport, events, people }: ParticipationOptions): Markup => {
  // Ends before members is replaced, so a reader without the right gets a frame with no form in
  // it.
  if (!canImport)
    return frame(place, { title: 'Ticket Tailor Evidence' }, html`<p>Attendance review access is required.</p>`);
  // Kept for seatFold, which runs later from a click, when these options are no longer at hand.
  members = people;
  const fields = [
    formGrid([
      showPicker('K.X show', events),
      input('externalEventId', 'Ticket Tailor event ID · ev_…', '', 'text', html`required`),
      checked('eventMappingConfirmed', 'I confirmed the report’s event ID matches this K.X show'),
      input('report', 'Report reference / how this export was obtained', '', 'text', html`required maxlength="300"`),
      input('exportedAt', 'Actual export time · your device time', '', 'datetime-local', html`required`),
      fileLine('file', 'CSV report', { accept: '.csv,text/csv', attributes: html`required` }),
    ]),
    html`<div class="stack" data-participation-mapping></div><div data-participation-import-rows></div>`,
    note(
      'info',
      'One row per individual ticket/admission, including each seat in a group. Never copy the buyer to all attendees. Blank member stays anonymous/unmatched. A checked-out ticket is not proof that it never attended.',
    ),
    formGrid([
      checked('individualRows', 'Each row represents one individual admission with a stable ticket/seat identity'),
      checked(
        'scanEvidence',
        'The selected admission column represents actual check-in or documented ever-admitted evidence, not purchase status',
      ),
    ]),
  ];
  const line =
    'Export a Ticket Tailor line-item report with check-in data. Map the actual columns below. Original buyer/contact columns stay in your browser and are not uploaded.';
  return frame(place, { title: 'Review a Ticket Tailor Export', line }, [
    html`<p>${outsideLink(helpAddress, 'Ticket Tailor export instructions')}</p>`,
    participationForm('import', fields, 'Preview import decisions', true),
  ]);
};

/**
 * The cast hides a miss: a name without a matching holder gives null at run time in spite of the
 * type.
 */
const part = (form: HTMLFormElement, name: string): HTMLElement =>
  form.querySelector(`[data-participation-${name}]`) as HTMLElement;

/** Runs one step towards the preview. A failure is shown in the form's error line. */
const step = async (form: HTMLFormElement, work: () => unknown): Promise<void> => {
  // The line is looked up before the work starts, so that both outcomes write to the same place.
  const line = errorLine(form);
  try {
    // Awaiting inside the try catches a plain throw as well as a rejected promise, so reviewSeats
    // can pass ordinary code and loadReport async code.
    await work();
    // An older message stays until the work has succeeded, and is then cleared.
    line.textContent = '';
  } catch (failure) {
    line.textContent = messageOf(failure);
    line.scrollIntoView({ block: 'nearest' });
  }
};

/**
 * Offers the headings by position, not by text, so two columns with the same heading stay
 * distinct. Headings Order and Seat give the values '', '0' and '1', where the empty one means not
 * mapped.
 */
const mapping = ({ headers, rows }: TicketReport): Markup => {
  const columns = [['', 'Choose a column'] as const, ...headers.map((heading, at) => [String(at), heading] as const)];
  // The select names are map_ plus a key of evidenceColumns. seatsOf builds the same names to read
  // the choices back.
  return html`${statusLine(`${rows.length} rows loaded locally.`)}${fieldset('Map only the required evidence columns', [
    formGrid(Object.entries(evidenceColumns).map(([key, label]) => selectField(`map_${key}`, label, columns))),
    html`<p>${button('Review individual seats & member matches', { attributes: html`data-participation-build-rows` })}</p>`,
  ])}`;
};

export const loadReport = (chooser: HTMLInputElement): Promise<void> => {
  const form = chooser.form as HTMLFormElement;
  const file = chooser.files?.[0];
  // The former report and all that was drawn from it go first. A cancelled, oversized or
  // unreadable choice then leaves no seats of the earlier file behind to be sent.
  reports.delete(form);
  for (const name of ['mapping', 'import-rows']) fill(part(form, name), nothing);
  return step(form, async () => {
    if (!file) return;
    // Checked before the text is read, so a large file is refused without loading its content.
    if (file.size > 1_000_000) throw new Error('Choose a CSV below 1 MB.');
    const text = await file.text();
    // Reading takes time, and another file may be chosen meanwhile. Without this test a slow
    // earlier read could replace the report of the later choice.
    if (chooser.files?.[0] !== file) return;
    const report = parseParticipationCSV(text);
    // Any text without commas reads as one column.
    if (report.headers.length < 2) throw new Error(notTabular);
    // Stored after parsing and the column test have passed, so a refused file never becomes the
    // form's report.
    reports.set(form, report);
    fill(part(form, 'mapping'), mapping(report));
  });
};

/**
 * Shared by the review and the preview, so both apply the same mapping rules. A select that is not
 * in the form reads as '', the same as an unmapped column, and a form without a report passes
 * undefined on to mappedSeats.
 */
const seatsOf = (form: HTMLFormElement, data: FormData): MappedSeat[] =>
  mappedSeats(reports.get(form), (column) => String(data.get(`map_${column}`) ?? ''));

/**
 * Field names end in the seat's place in the list, such as person_0 and purchase_0 for the first
 * seat. previewOf finds them again through seat.index, so the two numbers must agree.
 */
const seatFold = (seat: MappedSeat, index: number): Markup =>
  fold(
    seatLabel(seat, index),
    formGrid([
      personPicker(`person_${index}`, 'Attendee / optional explicit member match', members),
      personPicker(`buyer_${index}`, 'Purchaser / optional separate explicit match', members),
      checked(`purchase_${index}`, 'This export separately confirms a purchase; an issued/free ticket alone does not'),
      wide(
        input(
          `identity_${index}`,
          'How these member matches were established / required if any',
          '',
          'text',
          html`maxlength="1000"`,
        ),
      ),
    ]),
    { line: seat.admitted ? 'Report indicates actual admission' : 'Purchase only; no admission established' },
  );

export const reviewSeats = (form: HTMLFormElement): Promise<void> =>
  step(form, () => {
    const seats = part(form, 'import-rows');
    const question = 'Review the seats again? The member matches that u made will be removed.';
    // Redrawing discards the matches, so the question comes up if a drawn field was changed. On
    // the first review the holder has no controls and nothing is asked. Declining leaves the folds
    // as they are.
    if (controlsOf(seats).some(isChanged) && !confirm(question)) return;
    fill(seats, foldList(seatsOf(form, new FormData(form)).map(seatFold)));
    // Tells listeners further up that new fields exist. Without bubbles the event would stay at
    // this holder.
    seats.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
  });

/**
 * Throws when a confirmation or the review is missing. It runs as an argument of the api call, so
 * a throw means that no request is made.
 */
const previewOf = (form: HTMLFormElement, data: FormData, requestId: string) => {
  // An unticked checkbox is absent from FormData, so has() is the test for a tick.
  if (!data.has('individualRows') || !data.has('scanEvidence'))
    throw new Error('Confirm individual rows and actual admission evidence.');
  const seats = seatsOf(form, data);
  // Tests that the field exists, not that it has a value: a blank member still counts as reviewed,
  // while a missing person_0 means that no seat has been drawn.
  if (!data.has('person_0'))
    throw new Error('Review the individual seats and optional member matches before previewing.');
  // exportedAt is taken out because it must be converted. The other three go into the body as they
  // are.
  const { exportedAt, ...about } = textsOf(data, 'eventId', 'externalEventId', 'report', 'exportedAt');
  const rows = seats.map((seat): ProviderImportRow => {
    // A missing field becomes ''. An unticked purchase_2 therefore gives false for the third seat,
    // and a ticked one gives true.
    const field = (name: string) => String(data.get(`${name}_${seat.index}`) ?? '');
    return {
      ...seat,
      externalEventId: about.externalEventId,
      purchaseConfirmed: Boolean(field('purchase')),
      personId: field('person'),
      buyerId: field('buyer'),
      identityEvidence: field('identity'),
    };
  });
  const eventMappingConfirmed = data.has('eventMappingConfirmed');
  // The time field has no zone, so Date reads it as the device's local time and toISOString turns
  // it into UTC. 20:00 on a device two hours ahead of UTC is sent as 18:00Z. An empty or invalid
  // time throws here.
  return {
    requestId,
    ...about,
    eventMappingConfirmed,
    exportedAt: new Date(exportedAt).toISOString(),
    rows,
  };
};

/**
 * The keys are the form kinds under which room.ts looks these handlers up.
 */
export const importForms = (shell: ScreenHelpers) => ({
  import: sending({
    inert: true,
    // No redraw after a conflict: the page would lose the loaded report.
    onConflict: () => Promise.reject(new Error('A report has no newer version.')),
    // Pending imports are in no list; a notification leads back to them.
    listedIn: ['Notifications', '#/notifications'],
    send: (form, data, requestId) =>
      shell.api<Made>('/participation/provider/preview', 'POST', previewOf(form, data, requestId)),
    saved({ id }, form) {
      shell.toast('Participation updated.');
      // The current address decides between the staff's and the member's pages, so the preview
      // opens on the side where the import was made.
      goOn(form, placeOf(location.hash).home + path`/provider/${id}`, shell.go);
    },
  }),
  apply: sending({
    send(_, data) {
      // Both come from the hidden fields of the provider page as text, hence the Number conversion
      // of the revision below.
      const { id, revision } = textsOf(data, 'id', 'revision');
      return shell.api(path`/participation/provider/${id}/apply`, 'POST', {
        revision: Number(revision),
        confirmed: data.has('confirmed'),
      });
    },
    saved: () => drawAfterWrite(shell, { message: 'Reviewed evidence imported.' }),
    // Unlike an import, this form depends on no file held in the browser, so the page can be drawn
    // again.
    onConflict: () => shell.render({ again: 'saved' }),
  }),
});
