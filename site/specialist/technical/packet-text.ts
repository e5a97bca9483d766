/** The packet as plain text, to copy or print. */
import { spaced } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PacketDocument, ProductionFact, TechnicalPacket } from '../../records/technical-records.ts';
import { timeLabel } from '../shared/desk-words.ts';

/**
 * Gives empty text if no public times are set, which `packetText` then drops. The doors are added
 * only if they are known.
 */
export const publicTimingLine = ({ publicTiming: times }: TechnicalPacket): string =>
  times
    ? `Public show start: ${timeLabel(times.start)}${times.doors ? ` · Public doors: ${timeLabel(times.doors)}` : ''}`
    : '';

/**
 * Writes one time, or start and end with a dash between them if the row has an end. The page's set
 * order uses it too, so both show the same stretch.
 */
export const stretchLabel = ({ time, end }: TechnicalPacket['schedule'][number]): string =>
  timeLabel(time) + (end ? ` – ${timeLabel(end)}` : '');

/**
 * Takes only the name, so usernames stay out of the copy.
 */
const nameOf = (person: ProductionFact['owner']): string => person?.name ?? 'Not assigned';

/** The parts that are not empty, with dots between them. */
const dots = (...pieces: (string | undefined)[]): string => pieces.filter(Boolean).join(' · ');

/**
 * Version and source disappear with their labels if they are missing. The version is written in
 * full, unlike the 12 characters in the page's list.
 */
const documentLine = (title: string, at: string, { version, source }: PacketDocument): string =>
  dots(`Document: ${title}`, version && `version ${version}`, at, source && `source ${source}`);

/**
 * Turns the packet into blocks with a blank line between them; lines that belong together, such as
 * those of one fact, are joined by a single line break. Empty blocks are dropped at the end, so an
 * unset public timing leaves no gap. `packet.issues` is deliberately not read: the closing
 * sentence promises that incident history is excluded, so anything added here must keep that
 * sentence true.
 */
export const packetText = (packet: TechnicalPacket): string => {
  const {
    event,
    version,
    generatedAt,
    lead,
    contact,
    shifts,
    schedule,
    sections,
    documents,
    legacyAdvance = [],
    files,
  } = packet;
  return [
    'K.X private technical packet',
    event.title,
    `${event.date} · ${event.venue} · ${event.timeZone}`,
    `Version ${version} · generated ${generatedAt}`,
    `Show lead: ${nameOf(lead)}`,
    `Production contact: ${nameOf(contact)}`,
    publicTimingLine(packet),
    ...shifts.map(
      ({ role, date, call, out }) => `Your ${role} shift: ${date} call ${timeLabel(call)} – ${timeLabel(out)}`,
    ),
    ...schedule.map((row) => dots(stretchLabel(row), row.activity, row.owner)),
    ...sections.map(({ artist, label, status, value, owner, due, source }) =>
      [
        ...(artist ? [artist] : []),
        `${label} · ${spaced(status)}`,
        value || 'Not provided',
        `Responsible: ${nameOf(owner)} · due ${dayLabel(due, { empty: 'not assigned' })}`,
        `Source: ${source || 'not provided'}`,
      ].join('\n'),
    ),
    ...documents.map((one) => documentLine(`${one.artist} ${one.kind} · ${one.name}`, one.updated, one)),
    ...legacyAdvance.map(({ artist, notes, arrival, updated }) =>
      [
        `Existing band advance: ${artist}`,
        ...(notes ? [notes] : []),
        dots(`Arrival ${timeLabel(arrival)}`, 'source: confirmed band assignment', updated),
      ].join('\n'),
    ),
    ...files.map((one) => documentLine(one.name, one.at, one)),
    'This download is a point-in-time copy; open the app for current documents. Pay, personal worker notes and incident history are excluded.',
  ]
    .filter(Boolean)
    .join('\n\n');
};
