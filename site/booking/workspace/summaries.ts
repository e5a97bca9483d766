/** Terms, packets and the run of show as read-only text, for their pages and for previews. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import { actions, asTyped, emptyLine, facts, hint, stamp } from '../../kit/parts.ts';
import type { OfferTerms, PacketContent, ScheduleRow } from '../../records/booking-records.ts';
import { notAgreed, notRecorded, slashed, termLines } from '../shared/offer-terms.ts';
import { notProvided, packetLines, rowDay, rowHours } from '../shared/packet-words.ts';

/** Missing values are muted, so that the known ones are easy to find. */
const lines = (list: [string, string][], missing: string[]): Markup =>
  facts(
    list.map(([label, text]) => [
      label,
      html`<span class="${missing.includes(text) ? 'muted' : 'as-typed'}">${text}</span>`,
    ]),
  );

/**
 * Both placeholder texts are passed on, since `lines` mutes a value only if it equals one of them
 * exactly.
 */
export const termsSummary = (terms: OfferTerms): Markup => lines(termLines(terms), [notAgreed, notRecorded]);

/**
 * A duration of 0 counts as not recorded, just like a missing one. Rows on the first day, with
 * offset 0, get the quiet stamp, so that later days stand out.
 */
export const scheduleRows = (rows: ScheduleRow[]): Markup =>
  timeline(
    rows.map((row) => ({
      time: rowHours(row),
      title: row.activity,
      stamp: stamp(row.dayOffset ? 'scheduled' : 'quiet', rowDay(row)),
      line: slashed(row.durationMinutes ? `${row.durationMinutes} minutes` : 'Duration not recorded', row.owner),
      body: asTyped(row.notes),
    })),
    { history: true, label: 'Run of show', empty: 'No schedule saved. Times remain unconfirmed.' },
  );

export const packetSummary = ({ packet, schedule }: PacketContent): Value => {
  // Without a packet the schedule is held back too, even if it has rows.
  if (!packet) return emptyLine('No approved packet is shared yet.');
  // An address that `httpsAddress` rejects is still shown, but as plain text with its label
  // instead of a link.
  const links = packet.resources.map(({ label, url }) =>
    httpsAddress(url) ? outsideLink(url, label, 'pill small') : hint(`${label}: ${url}`),
  );
  // Empty texts are replaced by `notProvided` before `lines` sees them, which is what makes them
  // muted. The comparison `links.length > 0` gives false for an empty list, where the bare length
  // would put a 0 into the result.
  return [
    lines(
      packetLines(packet).map(([title, text]) => [title, text || notProvided]),
      [notProvided],
    ),
    scheduleRows(schedule),
    links.length > 0 && actions(links),
  ];
};
