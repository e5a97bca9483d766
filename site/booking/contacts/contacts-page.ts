/** Booking contacts: the band roster, the private relationships and the venues. */

import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, cluster, emptyLine, filterBar, foldList, panel, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import { area, fld, form, opt, requiredField } from '../../operations/shared/desk-form.ts';
import { agencySpace, details, joined, lines, pill, records, title } from '../../operations/shared/desk-parts.ts';
import type { BookingContact, BookingDirectoryView, DirectoryVenue } from '../../records/contact-records.ts';
import type { RosterArtist } from '../../records/roster-records.ts';
import { directoryArtistSort, gapBadge } from '../shared/booking-picker.ts';
import { contactTypes, restrictedMessage } from '../shared/contact-words.ts';
import { noMatchLine } from '../shared/picker-parts.ts';

/**
 * The values are texts because the whole filter is passed to `URLSearchParams`. A key that isn't
 * set must be left out, since an undefined value would be sent as the word "undefined".
 */
export interface DirectoryFilter {
  q: string;
  date?: string;
  page?: string;
}

/** Returns the place for a band's panel. */
type Slot = (band: string) => Markup;

/**
 * Draws one band as a fold. The whole artist is stored as JSON in `data-roster-option`, and
 * `updateRow` in contacts.ts reads it back, merges new facts into it and calls this function again
 * without a body. A new property of `RosterArtist` therefore has to survive JSON.
 */
export const rosterRow = (artist: RosterArtist, body?: Value, focused = false): Markup => {
  const { id, name, hometown, genres, inactive, nearest } = artist;
  const summary = {
    title: name,
    line: [hometown, ...genres],
    stamp: [inactive && html`${stamp('inactive', 'Inactive')} `, gapBadge(nearest)],
  };
  // The text that a search is matched against, in lower case: "Night Owls" from "Leeds" with genre
  // "Indie" gives "night owls leeds indie". It has to be rebuilt whenever one of its parts
  // changes, which `updateRow` does by copying the new row's data attributes.
  const search = [name, hometown, ...genres].join(' ').toLowerCase();
  const marks = html`${focused && html`data-focused-roster-band`} ${inactive && html`data-roster-inactive`}`;
  return details(summary, body, {
    id,
    open: focused,
    className: 'booking-roster-band',
    attributes: html`data-roster-option="${JSON.stringify(artist)}" data-booking-search="${search}" ${marks}`,
  });
};

/**
 * Draws the rows with the focused band first and open. Someone who sees only their own band gets
 * no sort controls.
 */
const rosterPanel = ({ roster, focused, bandOnly }: BookingDirectoryView, slot: Slot): Markup => {
  const sort = directoryArtistSort(roster);
  // Without a focused band the comparison is with undefined, so no row counts as focused and the
  // plain sort applies.
  const isFocused = ({ id }: RosterArtist) => id === focused?.id;
  // The subtraction is −1 when only `one` is focused, 1 when only `other` is, and 0 for two
  // ordinary rows. Only the zero falls through to `sort.compare`. `toSorted` returns a copy, so
  // the roster in the view keeps its order.
  const rows = roster
    .toSorted((one, other) => Number(isFocused(other)) - Number(isFocused(one)) || sort.compare(one, other))
    .map((artist) => rosterRow(artist, slot(artist.id), isFocused(artist)));
  // The scope attribute is also how contacts.ts finds this panel, and through it the surrounding
  // section. If the value changes here, `rosterHook` must change too, or the screen is never
  // mounted.
  return panel(
    'Band roster',
    [
      !bandOnly && sort.markup,
      html`<div class="fold-list in-columns many-rows" data-sort-results>${rows}</div>`,
      noMatchLine('No matching bands.', html`data-booking-roster-empty`),
    ],
    { attributes: html`data-artist-sort-scope="directory"` },
  );
};

/**
 * Shared by the form that edits a contact and the one that adds a contact, so a change here
 * affects both.
 */
const contactFields = [
  opt('type', 'Type', contactTypes),
  requiredField('name', 'Name'),
  fld('genres', 'Genres or services'),
  fld('email', 'Contact email', 'email'),
  fld('contact', 'Other contact details'),
  fld('lastContact', 'Last contact', 'date'),
  fld('nextContact', 'Follow up on', 'date'),
  fld('agreement', 'Agreement link', 'url'),
  area('technical', 'Technical requirements'),
  area('notes', 'Private notes'),
];

/**
 * The restriction is tested first, so even someone who may edit gets only the message and no form
 * filled with the record. Readers without edit rights see three lines instead of the form.
 */
const contactDetails = (record: BookingContact, canEdit: boolean): Markup => {
  const { contact, email, nextContact } = record.data;
  if (record.contactRestricted) return emptyLine(restrictedMessage);
  if (canEdit) return form(path`/directory/${record.id}`, contactFields, { record });
  return lines(['Contact', contact], ['Email', email], ['Follow up', dayLabel(nextContact)]);
};

/**
 * A contact linked to an artist gets a slot for that band's panel above its own details. The same
 * band may also have a slot in the roster, which is why `loadBand` in contacts.ts updates every
 * loaded slot of a band and not just the one that was opened.
 */
const contactsPanel = ({ contacts, canEdit, focused }: BookingDirectoryView, slot: Slot): Markup =>
  panel('Private relationships', [
    records(
      contacts,
      (contact) => {
        // The follow-up part is added only when there is a date, so a contact without one shows
        // just its type.
        const { name, type, nextContact } = contact.data;
        return details(
          { title: name, line: joined(capitalised(type), nextContact && `follow up ${dayLabel(nextContact)}`) },
          [contact.artistId && slot(contact.artistId), contactDetails(contact, canEdit)],
          { id: contact.id },
        );
      },
      'No private contacts match.',
    ),
    canEdit &&
      details(
        'Add a contact',
        form('/directory', contactFields, {
          button: 'Add contact',
          ...(focused && { key: focused.id }),
        }),
        { boxed: true },
      ),
  ]);

/**
 * Shared bills are written as name and count, for example "Night Owls × 3". The prefix in the id
 * sets venue rows apart from contact rows, which use their bare id on the same page.
 */
const venueRow = ({ id, name, genres, pastCount, lastContact, nextContact, coBills, history }: DirectoryVenue) =>
  details(
    { title: name, line: genres.join(', ') },
    [
      lines(
        ['Past shows', pastCount],
        ['Last contact', dayLabel(lastContact)],
        ['Follow up', dayLabel(nextContact)],
        ['Played with', joined(...coBills.map((band) => `${band.name} × ${band.count}`))],
      ),
      cluster([
        pill(path`#/venue/${id}`, 'Open community page'),
        history.map((show) => pill(path`#/event/${show.id}`, `${show.title} · ${dayLabel(show.date)}`)),
      ]),
    ],
    { id: `venue-${id}` },
  );

/**
 * The name of a focused band takes the place of the typed search, so that the field agrees with
 * the row shown first. The typed text is used only when no band is focused.
 */
const searchForm = ({ focused }: BookingDirectoryView, { q, date }: DirectoryFilter): Markup =>
  filterBar({
    search: input('q', 'Search name, genre or hometown', focused?.name ?? q, 'search', html`autocomplete="off"`),
    filters: [input('date', 'Compare to show date', date, 'date'), button('Search', { submit: true })],
    attributes: html`data-agency-search="directory"`,
  });

/** `panels` are those that were on the page before. They are drawn again at once, so that typing in them is kept. */
export const contactsPage = (
  view: BookingDirectoryView,
  filter: DirectoryFilter,
  panels: ReadonlyMap<string, Markup>,
): Markup => {
  // An unknown band gets an empty place, which contacts.ts fills when the fold around it opens. A
  // panel from `panels` is placed without the `data-loaded` mark, so it shows at once and is still
  // fetched again on opening.
  const slot: Slot = (band) => html`<div data-booking-band="${band}">${panels.get(band)}</div>`;
  // A band's own member gets the roster panel alone. Search, private relationships and venues are
  // left out here and not hidden by style, so code that looks for the search field has to cope
  // with its absence.
  if (view.bandOnly)
    return agencySpace([title('Booking contacts', 'Your band’s booking record.'), rosterPanel(view, slot)]);
  return agencySpace([
    title('Booking contacts', 'Band roster, booking history and venue contacts.'),
    searchForm(view, filter),
    rosterPanel(view, slot),
    contactsPanel(view, slot),
    panel('Venue roster', foldList(view.venues.map(venueRow), { columns: true, empty: 'No matches.' })),
  ]);
};
