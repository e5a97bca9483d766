/**
 * The booking team's private contacts. A contact belongs to the band or venue of the same name, or to the band on whose
 * page it was added.
 */
import { contactTypes, restrictedMessage } from '../../../site/booking/shared/contact-words.ts';
import { rosterNameKey } from '../../../site/booking/shared/roster-names.ts';
import type { BookingContact, ContactFields } from '../../../site/records/contact-records.ts';
import type { Venue } from '../../../site/records/page-records.ts';
import { checkRow, fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { emailFrom, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { bandNamed, rosterArtistOf } from '../roster.ts';
import type { ContactRights } from './contact-rights.ts';

/**
 * `artistId` and `venueId` are empty when the contact belongs to no page. `revision` starts at 1
 * and goes up with every save.
 */
export interface Contact {
  id: string;
  revision: number;
  artistId: string;
  venueId: string;
  data: ContactFields;
}

export const stores = () => ({ bookingContacts: new Map<string, Contact>() });

type Reach = Pick<ContactRights, 'nonlocal'>;

/**
 * Only a known band that is not local can be restricted. A contact without a band is open, and so
 * is every contact to somebody with `nonlocal`.
 */
const isRestricted = (town: Town, { nonlocal }: Reach, artistId = ''): boolean => {
  const band = town.bands.get(artistId);
  return Boolean(!nonlocal && band && !rosterArtistOf(town, band).local);
};

/**
 * There are three levels. A restricted contact shows only what the list needs, a plain reader also
 * gets the contact text and email, and an editor gets every field. The restriction comes first, so
 * the right to edit does not lift it.
 */
export const contactView = (
  town: Town,
  rights: ContactRights,
  { id, revision, artistId, data }: Contact,
): BookingContact => {
  const contactRestricted = isRestricted(town, rights, artistId);
  const { type, name, genres, nextContact, contact, email } = data;
  const listed = { type, name, genres, nextContact };
  return {
    id,
    revision,
    artistId,
    contactRestricted,
    data: contactRestricted ? listed : rights.edit ? data : { ...listed, contact, email },
  };
};

/**
 * Aliases count as names, and both sides go through the same key, so differences that the key
 * folds away do not matter.
 */
export const venueNamed = (town: Town, name: string): Pick<Venue, 'id'> | undefined =>
  [...town.venues.values()].find((venue) =>
    [venue.name, ...venue.aliases].some((own) => rosterNameKey(own) === rosterNameKey(name)),
  );

const readers = {
  type: read.choice(contactTypes, 'Choose the type of this contact.'),
  name: read.needed(read.line, 'Give the contact a name.'),
  genres: read.line,
  // A blank email stops at `text` and is stored as blank. Without that, an optional address would
  // go to `emailFrom` even when empty.
  email: (sent: unknown) => text(sent) && emailFrom(sent),
  contact: (sent: unknown) => text(sent, 500),
  lastContact: read.day,
  nextContact: read.day,
  agreement: read.link,
  technical: read.text,
  notes: read.text,
};

/** The band or the venue that has the same name as a contact. */
const pagesNamed = (town: Town, { type, name }: ContactFields) => ({
  artistId: (type === 'band' && bandNamed(town, name)?.id) || '',
  venueId: (type === 'venue' && venueNamed(town, name)?.id) || '',
});

/** A contact stays with its page, even after that was renamed, until the contact itself gets another name. */
const pagesOf = (town: Town, data: ContactFields, before: Contact | undefined) => {
  const named = pagesNamed(town, data);
  if (!before) return named;
  const isSame = before.data.name === data.name && before.data.type === data.type;
  // Returning `before` keeps both of its links as they are, so a page that was renamed keeps its
  // contact.
  if (isSame && (before.artistId || before.venueId)) return before;
  // True if the old name still leads to the linked band. The link then goes with the old name.
  // Otherwise the band stays linked unless the new name matches another one.
  const wasNamed = pagesNamed(town, before.data).artistId === before.artistId;
  return { ...named, artistId: named.artistId || (wasNamed ? '' : before.artistId) };
};

export const saveContact = (town: Town, rights: Reach, sent: Sent, before?: Contact): Contact => {
  const data = fieldsFrom(sent, readers, before?.data);
  const { artistId, venueId } = pagesOf(town, data, before);
  // Both the old and the new band are checked. Otherwise a rename could move a contact away from a
  // restricted band, or onto one.
  if ([before?.artistId, artistId].some((band) => isRestricted(town, rights, band))) refuse(403, restrictedMessage);
  // The revision is checked last, just before the write, so an outdated form changes nothing.
  checkRow(before, sent);
  const contact = {
    id: before?.id ?? crypto.randomUUID(),
    revision: (before?.revision ?? 0) + 1,
    artistId,
    venueId,
    data,
  };
  town.bookingContacts.set(contact.id, contact);
  return contact;
};
