/** What a confirmed band sends through its offer: production details, a stage plot and the names of its guests. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { checklist } from '../../kit/parts/steps.ts';
import { emptyLine, foldList, formGrid, linkButton, note, section, stamp } from '../../kit/parts.ts';
import type { BandIntake, PartnerData } from '../../records/operations-records.ts';
import { area, field, fld, form, upload } from './agency-form.ts';
import { details, lines, receiptButton } from './agency-markup.ts';

interface IntakeItem {
  id: string;
  revision: number;
  data: Partial<Pick<PartnerData, 'stagePlot' | 'arrival' | 'technical' | 'stagePlotFile'>>;
  intake?: BandIntake | undefined;
}

const productionFields = [
  fld('stagePlot', 'Stage plot / input-list link', 'url'),
  fld('arrival', 'Arrival time (Morvane)', 'time'),
  area('technical', 'Stage or backline notes'),
];

const guestRows = ({ limit, guests }: BandIntake): Markup[] =>
  Array.from({ length: Math.max(limit, guests.length) }, (_, at) =>
    formGrid(
      (['first', 'last'] as const).map((name) => field(fld(name, `Guest ${at + 1} ${name} name`), guests[at]?.[name])),
      { columns: 2, short: true },
    ),
  );

const savedGuests = ({ guests }: BandIntake): Markup =>
  guests.length
    ? checklist(guests.map(({ first, last }) => ({ state: 'done', said: 'Saved', label: `${first} ${last}` })))
    : emptyLine('No guest names saved.');

interface Wanted {
  title: string;
  isThere: boolean;
  body: Markup;
}

/** What the band still has to send can be seen at once, and the first of it stands open. */
const wantedFolds = (wanted: readonly Wanted[]): Markup => {
  const next = wanted.find(({ isThere }) => !isThere);
  return foldList(
    wanted.map((one) =>
      details({ title: one.title, stamp: one.isThere ? stamp('sent') : stamp('missing') }, one.body, {
        open: one === next,
      }),
    ),
  );
};

const furtherRequests = ({ band, advance }: BandIntake): Value =>
  advance &&
  note(
    'warning',
    html`<ul>${advance.waiting.map(({ title, status }) => html`<li>${title} ${stamp(status === 'draft' ? 'missing' : status)}</li>`)}</ul>`,
    {
      title: `Production also waits for this from ${band}:`,
      actions: linkButton(advance.href, 'Answer in the band’s advance'),
    },
  );

export const intake = (item: IntakeItem): Markup => {
  const { id, data, intake: asked } = item;
  if (!asked) return nothing;
  const response = path`/response/${id}`;
  const plot = path`/stage-plot/${id}`;
  const isOpen = asked.deadline.status === 'open';
  const closing = lines([
    isOpen ? 'Guestlist closes' : 'Guestlist deadline',
    asked.deadline.label || 'Ask the show lead to confirm the start time.',
  ]);
  const guests = isOpen
    ? form(response, [], {
        record: item,
        values: { action: 'guests' },
        after: guestRows(asked),
        button: 'Save guest names',
      })
    : savedGuests(asked);
  return section(
    `${asked.band} production`,
    [
      wantedFolds([
        {
          title: 'Arrival and stage notes',
          isThere: Boolean(data.arrival || data.technical),
          body: form(response, productionFields, {
            record: item,
            values: { action: 'production' },
            button: 'Send production details',
          }),
        },
        {
          title: 'Upload a stage plot',
          isThere: Boolean(data.stagePlotFile || data.stagePlot),
          body: html`${data.stagePlotFile && receiptButton(plot, 'Download current stage plot')}
          ${form(plot, [upload('stagePlotUpload', 'PDF or image up to 4 MB')], {
            record: item,
            key: 'plot',
            button: data.stagePlotFile ? 'Replace stage plot' : 'Upload stage plot',
          })}`,
        },
        {
          title: 'Guest names',
          isThere: asked.guests.length > 0,
          body: html`${closing}${guests}`,
        },
      ]),
      furtherRequests(asked),
    ],
    { level: 3 },
  );
};
