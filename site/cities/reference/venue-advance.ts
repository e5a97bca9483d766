/** Facts about a venue that a promoter needs before the band arrives. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { emptyLine, facts, filterBar, hint, linkButton, section, stack } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AdvancedVenue, VenueAdvance, VenueBrief } from '../../records/reference-records.ts';
import { filterList } from '../shared/list-filter.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import { referenceHead } from './reference-frame.ts';
import { mountVenueDiagrams, venueResourceMarkup } from './venue-resources.ts';

/**
 * `data-match` carries the name for the directory's search. The small label tells whether the
 * venue is listed or known from the reference alone.
 */
const directoryRow = ({ id, name, listed }: AdvancedVenue): Markup =>
  html`<li data-match="${name}"><a href="${path`#/work/staff/venue-advance/${id}`}">${name}</a>
    <small>${listed ? 'Venue page' : 'Notion reference'}</small></li>`;

/**
 * The search field, the rows and the hidden empty line are tied together only by
 * `data-list-filter`, `data-match` and `data-no-match`, so these names must stay in step with
 * `filterList`.
 */
const directory = (venues: AdvancedVenue[]): Markup =>
  section('Venue directory', [
    filterBar({
      search: input('find', 'Find a venue', '', 'search', html`autocomplete="off" data-list-filter`),
    }),
    html`<ul class="venue-directory">${venues.map(directoryRow)}</ul>`,
    emptyLine('No venue of that name.', { attributes: html`data-no-match hidden` }),
  ]);

/**
 * The order of the keys is the order of the rows. An empty or missing value becomes "[Not
 * recorded]", but capacity is turned into text first, so 0 shows as "0" and 1200 as "1,200". A
 * written sound note wins over the plain house sound flag.
 */
export const advanceDetails = ({ loadIn, parking, capacity, gear, notes, booking }: VenueBrief): Markup =>
  facts(
    Object.entries({
      'Load-in': loadIn,
      Parking: parking,
      Capacity: capacity?.toLocaleString('en-US'),
      Backline: gear,
      'Production hours': booking?.hours,
      Sound: booking?.sound || (booking?.houseSound && 'House sound available'),
      'Venue services': booking?.services,
      'Green room': booking?.greenRoom && 'Available',
      'Booking email': booking?.contact,
      'Booking phone': booking?.phone,
      'Advance notes': notes,
    }).map(([label, value]) => [label, value || html`<span class="muted">[Not recorded]</span>`]),
    { className: 'reference-facts' },
  );

/**
 * A verification date wins over the snapshot's date. The default `{}` lets a venue without any
 * brief reach the last, general wording.
 */
const sourceLine = ({ verified, sourceDate }: VenueBrief = {}): string => {
  if (verified) return `Verified ${dayLabel(verified)}`;
  return sourceDate ? `Notion snapshot ${dayLabel(sourceDate)}` : 'Production reference';
};

export const venueAdvancePage = (view: VenueAdvance): Markup => {
  // The view is either the directory or one venue, and this check tells them apart. The lines
  // below can read the venue's fields only because the directory case has returned.
  if ('directory' in view)
    return html`${referenceHead('Venue advances', 'Private load-in, room and booking details.')}${directory(view.directory)}`;
  const { id, name, listed, data, resource } = view;
  return html`${[
    stack(
      [
        html`<div data-way-out>${pageBackLink('#/work/staff/venue-advance', 'All venue advances')}</div>`,
        // If the title wraps, the dash stays at the end of its line.
        referenceHead(
          `${name}\u00a0/ Venue advance`,
          sourceLine(data),
          listed && linkButton(path`#/venue/${id}`, 'Public venue page'),
        ),
      ],
      { gap: 'tight' },
    ),
    data
      ? section('Advance details', advanceDetails(data))
      : [emptyLine('No advance details on file.'), hint('They come with the private reference snapshot from Notion.')],
    venueResourceMarkup(resource),
  ]}`;
};

/**
 * The same tool serves the directory and the single venue, because `venueAdvancePage` picks the
 * page from the shape of the view.
 */
export const venueAdvance: StaffTool<VenueAdvance> = {
  draw: venueAdvancePage,
  // Both calls are made whichever page was drawn. The signal goes to the list filter only; the
  // diagram listener belongs to `root` and is kept single by `mountVenueDiagrams`.
  mount(root, _, { shell }, signal) {
    mountVenueDiagrams(root, shell.api);
    filterList(root, signal, (name, typed) => name.includes(typed));
  },
};
