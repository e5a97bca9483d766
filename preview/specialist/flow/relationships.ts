/** What the crew knows of a band or a venue. A note belongs to a show, and is read by those who run that show. */
import { path } from '../../../site/kit/answers.ts';
import type { RosterRelationship } from '../../../site/records/flow-records.ts';
import type { Account } from '../../account/people.ts';
import { holdState } from '../../booking/holds.ts';
import { offerState } from '../../booking/offers.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { deskHref } from '../../operations/desk-news.ts';
import { isArchived } from '../../pages/teams.ts';
import { showAtWork, showsWith } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { comingDay } from '../../server/clock.ts';
import { read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { crewFrom, pickablePeople, showsAtWork, written } from './flow-fields.ts';

/**
 * Gathers what is known about one band or venue and records new knowledge of it. relationshipOf
 * reads: it picks the record from the roster, then joins its contact preferences with the offers,
 * holds and notes of shows that the account may see. writeRelationship either replaces the
 * preferences, which stand apart from shows, or adds a note to one show, with a follow-up task if
 * asked. Both sides use the same key of kind and id to find the stored rows.
 */
type Kind = RosterRelationship['kind'];

interface RosterNote extends ShowRow {
  page: string;
  note: string;
  by: string;
  at: string;
  /**
   * Id of the follow-up task made with this note, or blank for a plain note.
   */
  next: string;
}

/** Both stores name the band or venue by its page: `artist:<id>`, `venue:<id>`. */
export const stores = () => ({
  rosterContacts: new Map<string, { channel: string; ownerId: string; revision: number }>(),
  rosterNotes: new Map<string, RosterNote>(),
});

/**
 * Archived pages are left out. Since writeRelationship looks records up here as well, an archived
 * band or venue takes no new notes.
 */
const rosterOf = (town: Town, kind: Kind) =>
  [...(kind === 'artist' ? town.bands : town.venues).values()]
    .filter(({ id }) => !isArchived(town, `${kind}:${id}`))
    .map(({ id, name }) => ({ id, name }))
    .sort((one, other) => one.name.localeCompare(other.name));

/** The offers to a band, or the holds on a venue. Only one that waits for an answer has a day to reply by. */
const offersOf = (town: Town, show: string, kind: Kind, id: string) =>
  (kind === 'artist'
    ? rowsOn(town.offers, show).flatMap((offer) =>
        offer.artistId === id ? { ...offer, status: offerState(town, offer) } : [],
      )
    : rowsOn(town.holds, show).flatMap((hold) =>
        hold.venueId === id ? { ...hold, status: holdState(town, hold) } : [],
      )
  ).map(({ status, expires }) => ({
    status,
    href: deskHref(show, 'booking'),
    expires: ['offered', 'requested', 'held'].includes(status) ? expires : '',
  }));

/**
 * Walks the shows that the account reaches through the 'roster' right, in the reverse of the order
 * showsWith gives.
 */
const historyOf = (town: Town, account: Account, kind: Kind, id: string): RosterRelationship['shows'] =>
  showsWith(town, account, 'roster')
    .reverse()
    .flatMap((show) => {
      const offers = offersOf(town, show.id, kind, id);
      const notes = rowsOn(town.rosterNotes, show.id)
        .filter(({ page }) => page === `${kind}:${id}`)
        .map(({ note, by, at, next }) => ({ note, by: personName(town, by), at, next }));
      const isBilled = kind === 'artist' ? show.artistIds.includes(id) : show.venueId === id;
      // A show belongs to the history for one reason out of three. A band that got an offer but is
      // not on the bill is still listed, and so is one with just a note.
      return isBilled || offers.length || notes.length
        ? { href: path`#/work/show/${show.id}`, title: show.title, date: show.date, offers, notes }
        : [];
    });

export const relationshipOf = (town: Town, account: Account, query: Record<string, string>): RosterRelationship => {
  // Reading is lenient: a type other than 'venue' counts as a band. Writing refuses an unknown
  // type.
  const kind = query.type === 'venue' ? 'venue' : 'artist';
  const entities = rosterOf(town, kind);
  // An id that is not on the roster leaves id and name blank, and the blank id then empties the
  // people and the shows below.
  const { id = '', name = '' } = entities.find((one) => one.id === query.id) ?? {};
  const contact = town.rosterContacts.get(`${kind}:${id}`);
  // Steers who gets the list of people to choose an owner from. The same right is checked again
  // when preferences are saved.
  const global = holds(account, 'operations_lead');
  return {
    kind,
    id,
    name,
    entities,
    global,
    profile: contact ? { ...contact, owner: personOf(town, contact.ownerId)?.name ?? '' } : null,
    people: id && global ? pickablePeople(town) : [],
    shows: id ? historyOf(town, account, kind, id) : [],
    assignable: showsAtWork(town, account, 'assign').map(({ id, title }) => ({ id, title })),
  };
};

export const writeRelationship = (town: Town, account: Account, sent: Sent): { id: string } => {
  const kind = oneOf(['artist', 'venue'], sent.type, 'Choose a roster.');
  const { id, name } =
    rosterOf(town, kind).find((one) => one.id === sent.entity) ??
    refuse(404, 'This record is no longer on the roster.');
  const page = `${kind}:${id}`;
  const action = oneOf(['profile', 'note', 'follow-up'], sent.action, 'Choose an action.');
  // Preferences belong to the band or venue as a whole, so this branch asks for no show and
  // returns before the show is looked up.
  if (action === 'profile') {
    if (!holds(account, 'operations_lead')) refuse(403, 'Only an operations lead edits contact preferences.');
    // A record without preferences counts as revision 0, so the first save is checked like later
    // ones and stores revision 1.
    const { revision = 0 } = town.rosterContacts.get(page) ?? {};
    checkRevision(sent.revision, revision, 'These contact preferences changed since you opened them.');
    town.rosterContacts.set(page, {
      channel: text(sent.channel, 240),
      ownerId: crewFrom(town, sent.owner),
      revision: revision + 1,
    });
    return { id };
  }
  // From here on the entry is tied to a show, and the account needs the 'assign' right on it.
  const { show } = showAtWork(town, account, text(sent.eventId), 'assign');
  const note = written(sent.note, 'Write the detail down first.');
  // Wrapped in a function so that a plain note makes no task and needs no day. The task goes to
  // its writer and starts as accepted.
  const followUp = () =>
    createTask(town, account.id, {
      show: show.id,
      title: `Follow up with ${name}`,
      brief: note,
      assignee: account.id,
      status: 'accepted',
      acceptedAt: town.clock.stamp(),
      due: comingDay(town.clock, read.needed(read.day, 'Enter the day to follow up by.')(sent.due)),
    });
  // The task comes first because the note stores its id. If the day is refused, no note is saved
  // either.
  const next = action === 'follow-up' ? followUp().id : '';
  // The undefined in place of a row id marks this as a new note, not a change to an earlier one.
  saveRow(town.rosterNotes, show.id, undefined, { page, note, next, by: account.id, at: town.clock.day() });
  return { id };
};
