/** The technical packet of one show. */

import { consent } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { type Figure, figures } from '../../kit/parts/figures.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import { asTyped, button, deskHead, dotted, facts, fold, hint, note, panel, section } from '../../kit/parts.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import type { TechnicalPacket } from '../../records/technical-records.ts';
import { personLabel, timeLabel } from '../shared/desk-words.ts';
import { documentsSection, factSections } from './packet-facts.ts';
import { publicTimingLine, stretchLabel } from './packet-text.ts';
import { shiftUpdates } from './shift-updates.ts';
import { packetForm, personField, technicalSpace } from './technical-frame.ts';
import './technical.css';

/**
 * Puts the viewer's own shifts before the four key times of the show, with the public times in the
 * section's line.
 */
const timings = (packet: TechnicalPacket): Markup => {
  const { shifts, schedule, event } = packet;
  // The four marks are shown in this order whether or not the schedule has them. The first row of
  // a kind counts, and a missing one leaves its figure in place with the request to the show lead.
  // A curfew with a `dayOffset` of 1 is marked as next day; 0 or no offset shows the time alone.
  const marks = ['load-in', 'soundcheck', 'doors', 'curfew'].map((kind): Figure => {
    const row = schedule.find((one) => one.kind === kind);
    return {
      label: spaced(kind),
      value: row?.dayOffset ? html`${timeLabel(row.time)}<small> · next day</small>` : timeLabel(row?.time),
      line: row?.activity || 'Show lead must confirm',
    };
  });
  // An empty start falls back to the call: call 17:00, no start and out 23:00 read as work from
  // 17:00 to 23:00. The shift's date is compared with the show's as text, so both must be written
  // in the same form or the warning appears for equal days.
  const own = shifts.map(({ role, date, call, start, out, location, pendingTerms }) => [
    note(
      'info',
      dotted(
        dayLabel(date),
        `call ${timeLabel(call)}`,
        `work ${timeLabel(start || call)} – ${timeLabel(out)}`,
        location,
      ),
      {
        title: `Your ${spaced(role)} shift`,
      },
    ),
    pendingTerms && hint('New terms proposed · review your agreement separately.'),
    date !== event.date && note('warning', 'Accepted shift date differs from this show. Lead review required.'),
  ]);
  return section('Today’s timings', [own, figures(marks)], { line: publicTimingLine(packet) });
};

/**
 * Everybody who sees the packet reads both names, but only those with `manage` get the form to
 * change the contact. Saving it also sends the packet's `contactRevision`, which the technical
 * screen adds.
 */
const whoToCall = ({ lead, contact, contactId, people, manage }: TechnicalPacket): Markup =>
  panel('Who to call', [
    facts([
      ['Show lead', personLabel(lead)],
      ['Production contact', personLabel(contact)],
    ]),
    hint('Only contact methods explicitly entered for production appear below. Account emails are not disclosed.'),
    manage &&
      fold(
        'Choose production contact',
        packetForm(
          'contact',
          '',
          personField('contactId', 'Assigned production contact', people, { chosen: contactId, person: contact }),
          'Save production contact',
        ),
      ),
  ]);

/**
 * Keeps the order in which the schedule arrives; nothing is sorted here. A row with a `dayOffset`
 * of 1 gets "+1 day" after its time, which explains why 01:00 can follow 23:00.
 */
const setOrder = ({ schedule, lead }: TechnicalPacket): Markup =>
  section(
    'Set order & changeovers',
    timeline(
      schedule.map((row) => ({
        time: stretchLabel(row) + (row.dayOffset ? ` · +${row.dayOffset} day` : ''),
        title: row.activity,
        line: dotted(row.kind, row.owner),
      })),
      {
        empty: `Run of show not provided. Responsible: ${personLabel(lead)}. The show lead must set the schedule on the Show Sheet.`,
      },
    ),
    { line: 'Live from Show Sheet' },
  );

/**
 * Picks one of three messages, and the order matters: a current acknowledgement wins, then an
 * earlier one that changes have overtaken, and the plain hint is left for a packet that was not
 * acknowledged yet.
 */
const reviewStatus = ({ acknowledgement: { current, at, needsReview }, version, event }: TechnicalPacket): Markup => {
  if (current) return note('saved', `U reviewed version ${version} · ${recordedLabel(at, event.timeZone)}`);
  return needsReview
    ? note('warning', 'Material facts changed. Your earlier acknowledgement stays in history; review this version.')
    : hint('Read the current timings, documents and unresolved production items before acknowledging.');
};

/**
 * The status is shown to everyone, the form only while this version still awaits the viewer's
 * acknowledgement. The tick's name, `confirm`, is what the sender in the technical screen looks
 * for.
 */
const packetReview = (packet: TechnicalPacket): Markup => {
  const tick = consent('confirm', `I reviewed packet version ${packet.version} and its requested / missing items`);
  // Once the acknowledgement is current the form disappears. It returns when the packet comes with
  // `current` false again.
  const isAsked = packet.canAcknowledge && !packet.acknowledgement.current;
  return panel(
    'Packet review',
    [reviewStatus(packet), isAsked && packetForm('ack', '', tick, 'Acknowledge this version')],
    {
      className: 'screen-only',
    },
  );
};

/**
 * The list can be absent as well as empty. Both give `false` instead of a section, so no bare
 * heading is drawn.
 */
const bandAdvance = ({ legacyAdvance = [], event }: TechnicalPacket): Value =>
  legacyAdvance.length > 0 &&
  section(
    'Existing band advance',
    facts(
      legacyAdvance.map(({ artist, notes, arrival, owner, updated }) => [
        artist,
        [
          asTyped(notes || 'No additional technical notes'),
          arrival && html`<p>Band arrival · ${timeLabel(arrival)}</p>`,
        ],
        dotted('Confirmed band assignment', personLabel(owner), recordedLabel(updated, event.timeZone)),
      ]),
    ),
  );

/**
 * Composes the page from the packet alone, without state or requests, so it can be drawn again for
 * each new packet. Its attributes tie it to other code: `mount` in the technical screen looks for
 * `data-tech-stale` and does not poll without it, and the room's click listener finds the print
 * and download buttons by theirs. Shift updates appear only in the packet of the whole show, where
 * `artistId` is absent or empty.
 */
export const packetPage = (packet: TechnicalPacket): Markup => {
  const { event, version } = packet;
  // Used in the heading and in the closing hint, so a printed copy tells its age in both places.
  const generated = `generated ${recordedLabel(packet.generatedAt, event.timeZone)}`;
  return technicalSpace(
    [
      deskHead({
        eyebrow: `Private production · ${eventLocalTimeLabel(event.timeZone)}`,
        title: 'Technical packet',
        show: dotted(event.title, dayLabel(event.date), event.venue),
        line: dotted(`Version ${version}`, generated),
        actions: [
          button('Print packet', { attributes: html`data-tech-print` }),
          button('Download packet', { attributes: html`data-tech-download` }),
        ],
      }),
      liveLine(html`data-tech-stale class="screen-only"`),
      event.status === 'cancelled' && note('warning', 'Show cancelled · retained packet is read-only.'),
      timings(packet),
      whoToCall(packet),
      setOrder(packet),
      documentsSection(packet),
      factSections(packet),
      packetReview(packet),
      bandAdvance(packet),
      !packet.artistId && shiftUpdates(packet),
      hint(
        `Private technical preparation only · version ${version} · ${generated}. Keep printed/downloaded copies with authorized production staff and replace outdated versions.`,
      ),
    ],
    packet,
  );
};
