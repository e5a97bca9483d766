/** The Page tab of a band's workspace: what the member may do, and the shows that they are to play. */

import { planFacts } from '../../booking/shared/section-answers.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import { isOver } from '../../kit/parts/dated-shows.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import {
  actions,
  badge,
  button,
  cluster,
  dotted,
  emptyLine,
  facts,
  fold,
  foldList,
  linkButton,
  panel,
  section,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { BandWorkspace, ConfirmedShow } from '../../records/band-records.ts';
import { dateLabel, lines, safeLink } from './band-words.ts';

/** A picture of this site, or one at a plain https address. */
const flyerAddress = (src = ''): string => (/^\/(?![/\\])\S*$/.test(src) ? src : httpsAddress(src));

const showActions = ({ id, publicId, announcement }: ConfirmedShow, band: string, more?: Value): Markup =>
  cluster([
    band && linkButton(path`#/work/booking/artist/${band}/show/${id}`, 'Details & questions', { small: true }),
    publicId && linkButton(path`#/event/${publicId}`, 'Public show page', { kind: 'text', small: true }),
    safeLink(announcement?.url, 'Ticket link', 'text-button small'),
    more,
  ]);

const assignmentFold = ({ assignment }: ConfirmedShow): Value =>
  assignment &&
  fold(`Your representative assignment / ${assignment.status}`, [
    lines(assignment.brief),
    linkButton(path`#/work/partners/${assignment.id}`, 'Open your assignment'),
  ]);

const flyerLink = ({ announcement }: ConfirmedShow): Value => {
  const flyer = flyerAddress(announcement?.flyer?.src);
  return (
    flyer &&
    html`<a class="text-button small" href="${flyer}" target="_blank" rel="noopener noreferrer">Announcement flyer</a>`
  );
};

const whenAndWhere = ({ date, venue, timeZone }: ConfirmedShow): Markup =>
  dotted(dateLabel(date), venue, timeZone && eventLocalTimeLabel(timeZone));

const isCalledOff = ({ status = '' }: ConfirmedShow): boolean => ['cancelled', 'postponed'].includes(status);

const lacksGuests = ({ guestList }: ConfirmedShow): boolean =>
  guestList !== undefined && 'assignment' in guestList && !guestList.named;

const hasTimes = ({ arrival, sets }: ConfirmedShow): boolean => Boolean(arrival) || sets.length > 0;

/** Something on it is the reader's to do. */
const waits = (show: ConfirmedShow): boolean => lacksGuests(show) || show.assignment?.status === 'offered';

const stampOf = (show: ConfirmedShow): Markup => {
  if (isCalledOff(show)) return showStamp(show.status ?? '');
  if (lacksGuests(show)) return badge('missing', 'Guests missing');
  return hasTimes(show) ? badge('confirmed', 'Times set') : badge('open', 'Times not set');
};

const showFold = (show: ConfirmedShow, band: string, open: boolean): Markup =>
  fold(
    html`<h3>${show.title}</h3>`,
    [
      planFacts(show, { guestsLead: lacksGuests(show) }),
      assignmentFold(show),
      showActions(show, band, flyerLink(show)),
    ],
    { line: whenAndWhere(show), stamp: stampOf(show), open },
  );

/** In the order of their dates. Open stand what waits for the band and its next show, once that has times. */
const showsMarkup = (shows: readonly ConfirmedShow[], band: string): Markup => {
  const next = shows.find((show) => !isOver(show.date) && !isCalledOff(show));
  const isOpen = (show: ConfirmedShow) => waits(show) || (show === next && hasTimes(show));
  return foldList(shows.map((show) => showFold(show, band, isOpen(show))));
};

export const pageTab = ({ id, name, role, positions, canEdit, canPublish, shows }: BandWorkspace): Value => [
  panel(
    'Your page actions',
    [
      actions([
        canEdit
          ? linkButton(path`#/band-edit/${id}`, 'Edit page / press kit', {
              kind: shows.some(waits) ? undefined : 'primary',
            })
          : linkButton(path`#/claims/page?kind=artist&id=${id}&type=represent`, 'Request page edit'),
        canPublish &&
          button(`Post as ${name}`, { action: 'new-post', attributes: html`data-artist-publisher="artist:${id}"` }),
        canEdit && linkButton(path`#/band-photos/${id}`, 'Featured photos & reposts', { kind: 'text' }),
      ]),
      facts([['My band roles', positions.join(' / ') || role]]),
    ],
    { className: 'band-actions' },
  ),
  section(
    'My shows',
    shows.length
      ? // Administrators look after the page, and play in no band.
        showsMarkup(shows, role === 'administrator' ? '' : id)
      : emptyLine('No confirmed shows linked to this band yet.'),
  ),
];
