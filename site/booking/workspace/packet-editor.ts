/** Production's side of a packet: approving the artist's version, and creating links to share it. */
import { checked, consent, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, button, fold, formGrid, hint, panel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { AdvancePacket, AdvanceView, BookingConfirmed, PacketLink } from '../../records/booking-records.ts';
import { notRecorded } from '../shared/offer-terms.ts';
import { advanceSections, linkHours, sectionName } from '../shared/packet-words.ts';
import { bookingForm, textArea, textLine, when } from './booking-markup.ts';

/**
 * Suggestions are typed loosely, so a value that is not a string becomes ''. Callers build on
 * this: '' is falsy, which lets `||` move on to the next candidate.
 */
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/**
 * In a list, each item counts as itself if it is a string, otherwise by its `name`, then its
 * `label`. Items with none of these drop out: ['Van', { name: 'Truck' }, 7] reads "Van, Truck".
 * When nothing is left, the text is `notRecorded`, so the line never ends up blank.
 */
const suggestionText = (value: unknown): string =>
  (Array.isArray(value)
    ? value
        .map((item) => textOf(item) || textOf(item?.name) || textOf(item?.label))
        .filter(Boolean)
        .join(', ')
    : textOf(value)) || notRecorded;

/**
 * Starting values for the form while no packet is saved. A suggestion that is a list becomes ''
 * here, although `suggestionText` still shows it in the inner fold, from where it can be copied by
 * hand. Fields without a matching suggestion start empty.
 */
const suggested = ({ loadIn, parking, backline, curfew }: AdvanceView['suggestions']): AdvancePacket => ({
  reportTo: '',
  loadInNote: clockText(textOf(loadIn)),
  travelNotes: '',
  advance: { parking: textOf(parking), backline: textOf(backline), curfew: clockText(textOf(curfew)) },
  resources: [],
  expiresAt: '',
  withdrawn: false,
});

/** An instant as the value of a date-and-time field, in the device's time zone. */
const deviceTime = (instant: string): string => {
  // An empty instant gives an invalid date here without throwing; only `toISOString` would throw
  // on it, which is why the next line tests `instant` first.
  const date = new Date(instant);
  // `toISOString` writes UTC, so the time is first shifted by the offset that applies on that
  // date. At UTC+2 the offset is -120, and 18:00 UTC becomes the digits 20:00. The cut at 16
  // characters drops the seconds and the Z, because a datetime-local field takes no time zone.
  return instant && new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
};

/**
 * The outer fold stands open until a packet exists, because approving is then the next thing to
 * do.
 */
export const packetEditor = (view: AdvanceView, route: string): Markup => {
  // Both revisions travel back as hidden fields, so a save names the state of the packet and of
  // the project that the form was drawn from.
  const { suggestions, revision, projectRevision } = view;
  // A saved packet replaces the suggestions as a whole: a field that was saved empty stays empty
  // and is not filled from the Show Sheet again.
  const packet = view.packet ?? suggested(suggestions);
  // One resource per line as `label | url`, the same shape that the field's label asks for.
  const links = packet.resources.map(({ label, url }) => `${label} | ${url}`).join('\n');
  return fold(
    'Approve exactly what this artist may receive',
    [
      hint('Review these suggestions before sharing the packet with the artist team and technical crew.'),
      fold(
        'Show Sheet suggestions / check before copying',
        Object.entries(suggestions).map(
          ([key, value]) =>
            html`<p class="as-typed"><strong>${sectionName(key)}:</strong> ${suggestionText(value)}</p>`,
        ),
      ),
      bookingForm('save_packet', {
        route,
        hidden: { revision, projectRevision },
        button: 'Save approved packet',
        body: formGrid(
          [
            textArea('reportTo', 'Approved contact / reporting method', packet.reportTo),
            textArea('loadInNote', 'Load-in instructions', packet.loadInNote),
            textArea('travelNotes', 'Travel / routing instructions', packet.travelNotes),
            advanceSections.map((key) => textArea(`advance.${key}`, sectionName(key), packet.advance[key])),
            textArea('resources', 'Approved resource links / label | HTTPS URL per line', links),
            input(
              'expiresAt',
              'Optional expiry / your device’s local time',
              deviceTime(packet.expiresAt),
              'datetime-local',
            ),
            textLine('reason', 'Approval reason', '', true),
            checked('withdraw', 'Withdraw this packet'),
            consent('confirm', 'I approve sharing these exact fields with this artist and authorized technical crew.'),
          ],
          { columns: 3 },
        ),
      }),
    ],
    {
      boxed: true,
      open: !view.packet,
      className: 'booking-packet-editor',
      // After the first approval the id changes, so that the fold closes and the packet with its links is visible.
      attributes: html`id="${view.packet ? 'approved-packet' : 'first-packet'}"`,
    },
  );
};

/**
 * More than 72 hours is written in days: 168 gives "7 days", while 72 stays "72 hours". The
 * division is not rounded, so longer lifetimes have to be multiples of 24.
 */
const lifetimeLabel = (hours: number): string =>
  hours > 72 ? `${hours / 24} days` : hours === 1 ? '1 hour' : `${hours} hours`;

const lifetimes = linkHours.map((value) => ({ value, label: lifetimeLabel(value) }));

/**
 * Revoking outranks the Wi-Fi note in the status text and removes the form, but the line itself
 * stays in the list. Expiry is not tested here, so an expired link that was not revoked keeps its
 * button.
 */
const linkLine = ({ id, revision, created, expiresAt, revoked, includeWifi }: PacketLink, route: string): Markup =>
  html`<div class="booking-entry stack tight" data-id="${id}">
    <p>Created ${when(created)} / expires ${when(expiresAt)} / ${revoked ? 'Revoked' : includeWifi ? 'Includes Wi-Fi' : 'Wi-Fi excluded'}</p>
    ${
      !revoked &&
      bookingForm('revoke_share', {
        route,
        key: id,
        hidden: { id, revision },
        button: 'Revoke link',
        quiet: true,
        fields: [textLine('reason', 'Revocation reason', '', true), consent('confirm', 'Disable this exact link.')],
      })
    }
  </div>`;

/**
 * `tabindex="-1"` lets a script move the focus to the empty element without making it a tab stop.
 * The list below it includes revoked links.
 */
export const externalLinks = (view: AdvanceView, route: string): Markup =>
  panel('External links / exact packet only', [
    bookingForm('share', {
      route,
      button: 'Preview external sharing',
      quiet: true,
      fields: [
        select('hours', 'Expires after', lifetimes, 24),
        checked('includeWifi', 'Include the private Wi-Fi field in this link / normally excluded'),
        textArea('reason', 'Intended recipient / reason', '', true),
      ],
    }),
    html`<div class="booking-link stack tight" data-booking-link data-keep="link" tabindex="-1"></div>`,
    view.shares.map((link) => linkLine(link, route)),
  ]);

/**
 * The field has no name, so it is not part of form data, and `readonly` still lets its text be
 * selected. A click on the button reaches `copyLink` through the `data-booking-copy` listener in
 * room.ts.
 */
export const createdLink = ({ url, expiresAt }: BookingConfirmed): Markup => html`
  <p>Copy this private URL now. It is shown once, expires ${when(expiresAt)} and has not been sent to anyone.</p>
  ${input('', 'Created private advance link', url, 'text', html`readonly`)}
  ${actions(button('Copy private link', { kind: 'primary', attributes: html`data-booking-copy` }))}`;
