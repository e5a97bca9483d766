/** The Page tab of a band's workspace: what the member may do, and the shows that they are to play. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { actions, button, cards, dotted, emptyLine, facts, fold, linkButton, panel, section } from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { BandWorkspace, ConfirmedShow } from '../../records/band-records.ts';
import { dateLabel, lines, safeLink } from './band-words.ts';

/**
 * A set without an end shows its start alone, and a `dayOffset` of 0 adds nothing. A set at 00:30
 * with a `dayOffset` of 1 gets ` / next day` after its times, because the card carries only the
 * date of the show.
 */
const setLabel = ({ time, end, dayOffset }: ConfirmedShow['sets'][number]): string =>
  clockText(time) + (end ? ` – ${clockText(end)}` : '') + (dayOffset ? ' / next day' : '');

/** A picture of this site, or one at a plain https address. */
const flyerAddress = (src = ''): string => (/^\/(?![/\\])\S*$/.test(src) ? src : httpsAddress(src));

/**
 * A show without a status counts as going ahead, and so does any status other than these two;
 * `showCard` then draws no stamp.
 */
const isCalledOff = ({ status = '' }: ConfirmedShow): boolean => ['cancelled', 'postponed'].includes(status);

const showCard = (show: ConfirmedShow): Markup => {
  const { arrival, arrivalSource, assignment, publicId, announcement } = show;
  // Without an announcement the default turns `undefined` into an empty text, and the link is
  // drawn only for a truthy address. `/media/a.jpg` passes the pattern as it stands;
  // `//host/a.jpg` does not, since a browser reads it as another host, and goes to `httpsAddress`.
  const flyer = flyerAddress(announcement?.flyer?.src);
  return panel(
    show.title,
    [
      facts([
        ['Arrival', arrival ? `${clockText(arrival)} / ${arrivalSource}` : arrivalSource],
        ['Your set', show.sets.map(setLabel).join(', ') || 'Not confirmed'],
        ['Designated show contact', show.contact],
      ]),
      assignment &&
        fold(`Your representative assignment / ${assignment.status}`, [
          lines(assignment.brief),
          linkButton(path`#/work/partners/${assignment.id}`, 'Open your assignment'),
        ]),
      actions([
        publicId && linkButton(path`#/event/${publicId}`, 'Public show page', { small: true }),
        flyer &&
          html`<a class="pill small" href="${flyer}" target="_blank" rel="noopener noreferrer">Announcement flyer</a>`,
        safeLink(announcement?.url, 'Ticket link', 'pill small'),
      ]),
    ],
    {
      level: 3,
      line: dotted(dateLabel(show.date), show.venue, show.timeZone && eventLocalTimeLabel(show.timeZone)),
      actions: isCalledOff(show) && showStamp(show.status ?? ''),
    },
  );
};

/**
 * Without `canEdit` the editor link gives way to a request to represent the band, and the photos
 * link is left out. `canPublish` is judged apart, so either can hold without the other. With no
 * `positions` the joined text is empty and the `role` is shown.
 */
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
      ? cards(shows.map(showCard), { className: 'band-pairs' })
      : emptyLine('No confirmed shows linked to this band yet.'),
  ),
];
