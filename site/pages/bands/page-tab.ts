/** The Page tab of a band's workspace: what the member may do, and the shows that they are to play. */

import { planFacts } from '../../booking/shared/section-answers.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import {
  actions,
  button,
  cards,
  cluster,
  dotted,
  emptyLine,
  fold,
  linkButton,
  panel,
  section,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { BandWorkspace, ConfirmedShow } from '../../records/band-records.ts';
import { dateLabel, lines, safeLink } from './band-words.ts';

/** A picture of this site, or one at a plain https address. */
const flyerAddress = (src = ''): string => (/^\/(?![/\\])\S*$/.test(src) ? src : httpsAddress(src));

const showCard = (show: ConfirmedShow, band: string): Markup => {
  const { assignment, publicId, announcement } = show;
  const flyer = flyerAddress(announcement?.flyer?.src);
  const calledOff = ['cancelled', 'postponed'].find((state) => state === show.status);
  return panel(
    show.title,
    [
      planFacts(show),
      assignment &&
        fold(`Your representative assignment / ${assignment.status}`, [
          lines(assignment.brief),
          linkButton(path`#/work/partners/${assignment.id}`, 'Open your assignment'),
        ]),
      cluster([
        band && linkButton(path`#/work/booking/artist/${band}/show/${show.id}`, 'Details & questions', { small: true }),
        publicId && linkButton(path`#/event/${publicId}`, 'Public show page', { kind: 'text', small: true }),
        safeLink(announcement?.url, 'Ticket link', 'text-button small'),
      ]),
      flyer &&
        html`<a class="band-show-flyer" href="${flyer}" target="_blank" rel="noopener noreferrer"><img src="${flyer}" alt="Announcement flyer" loading="lazy"></a>`,
    ],
    {
      className: flyer && 'band-show',
      level: 3,
      line: dotted(dateLabel(show.date), show.venue, show.timeZone && eventLocalTimeLabel(show.timeZone)),
      actions: calledOff && showStamp(calledOff),
    },
  );
};

export const pageTab = ({ id, name, role, positions, canEdit, canPublish, shows }: BandWorkspace): Value => [
  cards(
    [
      panel(
        'Your page actions',
        actions([
          canEdit
            ? linkButton(path`#/band-edit/${id}`, 'Edit page / press kit', { kind: 'primary' })
            : linkButton(path`#/claims/page?kind=artist&id=${id}&type=represent`, 'Request page edit'),
          canPublish &&
            button(`Post as ${name}`, { action: 'new-post', attributes: html`data-artist-publisher="artist:${id}"` }),
          canEdit && linkButton(path`#/band-photos/${id}`, 'Featured photos & reposts'),
        ]),
      ),
      panel('My band roles', html`<p>${positions.join(' / ') || role}</p>`),
    ],
    { className: 'band-pairs' },
  ),
  section(
    'My shows',
    shows.length
      ? cards(
          // Administrators look after the page, and play in no band.
          shows.map((show) => showCard(show, role === 'administrator' ? '' : id)),
          { className: 'band-pairs' },
        )
      : emptyLine('No confirmed shows linked to this band yet.'),
  ),
];
