/**
 * The details that a confirmed band sends through its offer: production needs, a stage plot and the names of its
 * guests.
 */
import { path } from '../../kit/answers.ts';
import { sentByButton } from '../../kit/forms/form-controls.ts';
import { type Markup, nothing } from '../../kit/markup.ts';
import { emptyLine, formGrid, section } from '../../kit/parts.ts';
import type { BandIntake, PartnerData } from '../../records/operations-records.ts';
import { area, field, fld, form, upload } from './desk-form.ts';
import { bullets, details, lines, receiptButton } from './desk-parts.ts';

/**
 * The part of an offer's record that is used here. The whole item is passed to the forms as
 * `record`, which sends its `id` and `revision` along and fills the fields from `data`.
 */
interface IntakeItem {
  id: string;
  revision: number;
  data: Partial<Pick<PartnerData, 'stagePlot' | 'arrival' | 'technical' | 'stagePlotFile'>>;
  intake?: BandIntake | undefined;
}

/**
 * The names must match keys of `data`, because the form looks up each initial value by field name.
 */
const productionFields = [
  fld('stagePlot', 'Stage plot / input-list link', 'url'),
  fld('arrival', 'Arrival time (Morvane)', 'time'),
  area('technical', 'Stage or backline notes'),
];

/**
 * Draws a row for each permitted guest, but never fewer than are saved: with a limit of 2 and
 * three saved names there are three rows, so none drops out when the form is sent. Rows beyond the
 * saved names are empty.
 */
const guestRows = ({ limit, guests }: BandIntake): Markup[] =>
  Array.from({ length: Math.max(limit, guests.length) }, (_, at) =>
    formGrid(
      (['first', 'last'] as const).map((name) => field(fld(name, `Guest ${at + 1} ${name} name`), guests[at]?.[name])),
      { columns: 2, short: true },
    ),
  );

const savedGuests = ({ guests }: BandIntake): Markup =>
  guests.length ? bullets(guests.map(({ first, last }) => `${first} ${last}`)) : emptyLine('No guest names saved.');

/**
 * Gives no markup for an item without `intake`.
 */
export const intake = (item: IntakeItem): Markup => {
  const { id, data, intake: asked } = item;
  if (!asked) return nothing;
  // The production and guest forms share this path and are told apart by their hidden `action`.
  const response = path`/response/${id}`;
  const plot = path`/stage-plot/${id}`;
  // Any status other than `open` replaces the guest form with a plain list of the saved names.
  const isOpen = asked.deadline.status === 'open';
  // The plot form sets its own `key` because its button text changes after the first upload, and
  // the text would otherwise be part of the form's identity.
  return section(
    `${asked.band} production`,
    [
      form(response, productionFields, {
        record: item,
        values: { action: 'production' },
        button: 'Send production details',
      }),
      details(
        'Upload a stage plot',
        form(plot, [upload('stagePlotUpload', 'PDF or image up to 4 MB')], {
          record: item,
          key: 'plot',
          button: data.stagePlotFile ? 'Replace stage plot' : 'Upload stage plot',
        }),
        { boxed: true },
      ),
      data.stagePlotFile && receiptButton(plot, 'Download current stage plot'),
      lines([
        isOpen ? 'Guestlist closes' : 'Guestlist deadline',
        asked.deadline.label || 'Ask the show lead to confirm the start time.',
      ]),
      isOpen
        ? form(response, [], {
            record: item,
            values: { action: 'guests' },
            after: guestRows(asked),
            button: 'Save guest names',
            attributes: sentByButton,
          })
        : savedGuests(asked),
    ],
    { level: 3 },
  );
};
