/** Compares rows of the old calendar with the shows that they may be, and plans what each would change. */
import { rosterNameKey } from '../../../site/booking/shared/roster-names.ts';
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import type { CutoverField, CutoverItem, CutoverPlan, SourceRow } from '../../../site/records/show-queue-records.ts';
import { showStateOf } from '../../production/guide/guides.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { digest, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export type Values = Record<'title' | 'date' | 'ticket' | 'notes', string>;

export const valuesOf = (town: Town, { id, title, date, url = '' }: ShowRecord): Values => ({
  title,
  date,
  ticket: url,
  notes: town.productions.get(id)?.notes ?? '',
});

export const rangeFrom = (sent: Sent): Pick<CutoverPlan, 'week' | 'end'> => {
  const day = read.needed(read.day, 'Enter the first and the last day.');
  const week = day(sent.week);
  const end = day(sent.end);
  return week <= end ? { week, end } : refuse(400, 'The range ends before it begins.');
};

const rowsFrom = (sent: unknown): SourceRow[] => {
  if (!Array.isArray(sent) || sent.length > 500) return refuse(400, 'Give a list of up to 500 rows.');
  const rows = sent.map((one, place): SourceRow => {
    const { id, title, date, status, ticket } = Object(one);
    const lacks = (what: string) => refuse(400, `Row ${place + 1} has no ${what}.`);
    return {
      id: text(typeof id === 'number' ? String(id) : id, 200) || lacks('id'),
      title: text(title, 140) || lacks('title'),
      // An export may carry the time of day behind the date.
      date: read.day(text(date).slice(0, 10)) || lacks('date'),
      status: text(status, 100),
      ticket: text(ticket, 2048),
    };
  });
  return new Set(rows.map(({ id }) => id)).size === rows.length ? rows : refuse(400, 'Two rows have the same id.');
};

/** The old status has no field here, and is kept as a line of the notes. */
const withStatus = (notes: string, status: string): string => {
  const line = `Notion status: ${status}`;
  return !status || notes.split('\n').includes(line) ? notes : [notes, line].filter(Boolean).join('\n');
};

const labels: Values = { title: 'Title', date: 'Date', ticket: 'Ticket link', notes: 'Production notes' };

/**
 * The fields that a row would change. Never dates, and never to an empty value. Staff cannot choose the `fixed` ones.
 */
const fieldsOf = (source: SourceRow, before: Values, fixed: string[]): CutoverField[] => {
  const ticket = httpsAddress(source.ticket) ? source.ticket : before.ticket;
  const after: Values = { ...source, ticket, notes: withStatus(before.notes, source.status) };
  return (Object.keys(labels) as (keyof Values)[]).map((key) => ({
    key,
    label: labels[key],
    before: before[key],
    after: after[key],
    editable: before[key] !== after[key] && !fixed.includes(key),
  }));
};

export const newDraftStates = ['new private draft', 'check same-day shows'];

const itemOf = (town: Town, shows: ShowRecord[], source: SourceRow): CutoverItem => {
  const imported = [...town.cutovers.values()]
    .flatMap((batch) => (batch.undo ? [] : batch.shows))
    .flatMap(({ id, sourceId }) => (sourceId === source.id ? id : []));
  const name = rosterNameKey(source.title);
  const isSame = ({ id, title }: ShowRecord) => imported.includes(id) || rosterNameKey(title) === name;
  const isThatDay = ({ date }: ShowRecord) => date === source.date;
  // A past show of the same name was an earlier night of the series, so it is not a match.
  const near = shows.filter((show) => isThatDay(show) || (isSame(show) && showStateOf(town, show) !== 'past'));
  const states: [state: string, holds: boolean][] = [
    ['matches an existing show', near.some((show) => isSame(show) && isThatDay(show))],
    ['date conflict', near.some(isSame)],
    ['date has passed', source.date < town.clock.day()],
    ['check same-day shows', near.length > 0],
  ];
  const [state = 'new private draft'] = states.find(([, holds]) => holds) ?? [];
  const blank = { title: '', date: '', ticket: '', notes: '' };
  return {
    source,
    state,
    draftFields: newDraftStates.includes(state) ? fieldsOf(source, blank, ['title', 'date']) : [],
    candidates: near.map((show) => ({
      id: show.id,
      title: show.title,
      date: show.date,
      kind: show.published ? 'public show' : 'private draft',
      fields: isThatDay(show) ? fieldsOf(source, valuesOf(town, show), ['date']) : [],
    })),
  };
};

/** The signature covers everything in the plan, so it changes as soon as one of the shows does. */
export const planFrom = (town: Town, sent: Sent): CutoverPlan => {
  const { week, end } = rangeFrom(sent);
  const shows = [...town.shows.values()].filter((show) => !show.mergedInto && showStateOf(town, show) !== 'removed');
  const items = rowsFrom(sent.rows)
    .filter(({ date }) => date >= week && date <= end)
    .sort((one, other) => one.date.localeCompare(other.date))
    .map((source) => itemOf(town, shows, source));
  if (!items.length) refuse(400, 'No row has a date in this range.');
  return { week, end, items, signature: digest([week, end, items]) };
};
