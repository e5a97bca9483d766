/** The private journal: every confirmed show, and what members wrote about the nights they remember. */

import { Hono } from 'hono';
import type {
  JournalView,
  MemoryEdit,
  MemoryShow,
  SavedMemory,
  ShowMemory,
} from '../../site/records/journal-records.ts';
import type { FeaturedMemory } from '../../site/records/profile-records.ts';
import { attendanceOf } from '../book/attendance.ts';
import { bookOf } from '../book/stickers.ts';
import { mediaUrl } from '../posts/media.ts';
import { body, checkRevision, type Env, keyOf, member, once, ownedBy, refuse, text } from '../server/http.ts';
import { opensPage, seesSection } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import { isOpen } from '../shows/listings.ts';

/**
 * A memory is about a listed show, through show, or about a historical night, through title and
 * date. The presence of show decides which of the two it is throughout the code below.
 */
export interface StoredMemory {
  id: string;
  account: string;
  /** The listed show; a historical memory has its own title and date instead. */
  show?: string;
  title?: string;
  date?: string;
  revision: number;
  note: string;
  lineup: string;
  /**
   * Ids of uploaded media, in the order in which the member sent them.
   */
  photos: string[];
  /**
   * The save route keeps this to one memory per account by clearing it on the others.
   */
  featured: boolean;
  /**
   * Has an effect in public only together with featured; showsMedia asks for both.
   */
  sharePhotos: boolean;
  /** A note that stayed when its attendance was corrected. */
  corrected?: boolean;
}

export const stores = () => ({ memories: new Map<string, StoredMemory>() });

/**
 * Gives undefined for an unknown show. The journal entry then keeps its eventId but has no event,
 * and the featured memory falls back to a fixed title.
 */
const showOf = (town: Town, id: string | undefined): MemoryShow | undefined => {
  const show = town.shows.get(id ?? '');
  if (!show) return undefined;
  const { title, date, venue = '', venueId = '', artistIds, genres, flyer } = show;
  return {
    id: show.id,
    title,
    date,
    venue,
    venueId,
    artistIds,
    genres,
    ...(flyer && { flyer: { src: flyer.src } }),
    ...(!isOpen(show) && { archivedOccurrence: true }),
  };
};

const pictures = (town: Town, { photos }: StoredMemory): ShowMemory['photos'] =>
  photos.flatMap((id) => {
    // Hiding a file ends its public uses, but the private journal still shows it.
    const url = town.media.get(id)?.url;
    // An id without a file is dropped, so the list can be shorter than the stored one.
    return url ? [{ id, url, alt: 'A photo from that night' }] : [];
  });

/**
 * A gallery belongs to the show as soon as one of its photos is tagged with it; the other photos
 * may be from elsewhere.
 */
const galleriesOf = (town: Town, show: string): ShowMemory['galleries'] =>
  [...town.galleries.values()]
    .filter(({ photos }) => photos.some((id) => town.media.get(id)?.eventIds.includes(show)))
    .map(({ id, title }) => ({ id, title }));

/**
 * Takes a partial memory because journalOf also passes attendances about which nothing was
 * written. Such an entry has no id, revision 0 and empty texts, and the first save starts from
 * that revision.
 */
const entryOf = (town: Town, memory: Partial<StoredMemory>, account: string): ShowMemory => {
  const { id, show, title = '', date = '' } = memory;
  // A historical memory supplies its own event, using its id in place of a show's.
  const event = show ? showOf(town, show) : { id: id ?? '', title, date };
  // A memory may still name a show that was merged. The attendance is with the show that replaced it.
  const verified = town.attendance.get(keyOf(account, town.shows.get(show ?? '')?.mergedInto ?? show ?? ''))?.at;
  // For a historical memory show is undefined, which would equal the missing eventId of a sticker
  // that has nothing to do with a show. The result below therefore uses the sticker only when show
  // is set.
  const sticker = bookOf(town, account).find(({ definition }) => definition.criteria.eventId === show)?.definition;
  return {
    ...(id && { id }),
    ...(show && { eventId: show }),
    revision: memory.revision ?? 0,
    ...(event && { event }),
    ...(show && sticker && { sticker }),
    ...(verified && { verified }),
    ...(!show && { historical: true }),
    note: memory.note ?? '',
    lineup: memory.lineup ?? '',
    photos: id ? pictures(town, memory as StoredMemory) : [],
    galleries: show ? galleriesOf(town, show) : [],
    featured: memory.featured ?? false,
    sharePhotos: memory.sharePhotos ?? false,
  };
};

/**
 * Joins what was written with confirmed nights that have no text yet. Corrected notes leave the
 * main list and come back under privateNotes.
 */
const journalOf = (town: Town, account: string): JournalView => {
  const written = ownedBy(town.memories, account);
  const kept = written.filter(({ corrected }) => !corrected);
  // Compares with kept and not with written, so a corrected note does not hide an attendance that
  // is confirmed again.
  const silent = attendanceOf(town, account).filter(({ show }) => !kept.some((memory) => memory.show === show));
  const entries = [...kept, ...silent.map(({ show }) => ({ show }))].map((memory) => entryOf(town, memory, account));
  // An entry without a date is placed by the time of its attendance. If it has neither, the empty
  // text puts it at the end of the list, which runs from newest to oldest.
  const dayOf = ({ event, verified = '' }: ShowMemory): string => event?.date || verified;
  return {
    entries: entries.sort((a, b) => dayOf(b).localeCompare(dayOf(a))),
    firstShowMemory: town.profiles.get(account)?.firstShowMemory ?? '',
    privateNotes: written.filter(({ corrected }) => corrected).map((memory) => entryOf(town, memory, account)),
  };
};

/** The memory that a member shows on their page. */
export const featuredMemory = (town: Town, account: string): FeaturedMemory | undefined => {
  const memory = ownedBy(town.memories, account).findLast(({ featured }) => featured);
  if (!memory) return undefined;
  // entryOf is made for the private journal, where hidden files still appear. That is why the
  // photos are filtered through mediaUrl once more below, and left out altogether unless they are
  // shared.
  const { event, verified, note, lineup, photos, eventId } = entryOf(town, memory, account);
  return {
    ...(eventId && { eventId }),
    title: event?.title ?? 'A show that is no longer listed',
    verification: verified ? '✓ Verified show' : 'Self-reported memory · not verified attendance',
    ...withoutEmpty({
      note,
      lineup,
      photos: memory.sharePhotos
        ? photos.filter(({ id }) => mediaUrl(town, id)).map(({ url, alt }) => ({ url, alt }))
        : [],
    }),
  };
};

/** The photos of a memory stay private until it is featured and they are shared. */
export const showsMedia: ShowsMedia = (town, viewer, media) => {
  const owner = town.accounts.get(town.media.get(media)?.account ?? '');
  // The viewer must be signed in, and both the owner's page and its attendance section must be
  // open to them. An unknown file has no owner and is refused here too.
  if (!viewer || !owner || !opensPage(town, viewer, owner) || !seesSection(town, viewer, owner, 'attendance'))
    return false;
  // Picks the memory just as featuredMemory does, so a photo opens for the same memory that the
  // page shows.
  const memory = ownedBy(town.memories, owner.id).findLast(({ featured }) => featured);
  return Boolean(memory?.sharePhotos && memory.photos.includes(media));
};

const most = 8;

export const routes = new Hono<Env>()
  .get('/show-journal', (call) => call.json(journalOf(call.var.town, member(call).id)))
  .put('/show-journal', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<MemoryEdit>(call);
    const saved = await once(town, account, sent.requestId, () => {
      // Carries either the id of a memory or the id of a show. Empty means a new historical
      // memory.
      const about = String(sent.eventId ?? '');
      const mine = ownedBy(town.memories, account.id);
      // The id of a memory is tried first, then the show it is about. A second save for the same
      // show thus changes the existing memory instead of adding another.
      const held = mine.find(({ id }) => id === about) ?? mine.find(({ show }) => about && show === about);
      // Attendance is needed only to start a memory of a show. One that exists can still be edited
      // after its attendance is gone.
      if (about && !held && !town.attendance.has(keyOf(account.id, about)))
        refuse(403, 'Write about a show once the door has confirmed that you were there.');
      // Both sides count as 0 for a new memory, so a page that thinks it is creating one is
      // refused if a memory has been saved meanwhile.
      checkRevision(sent.revision ?? 0, held?.revision ?? 0, 'This memory was changed elsewhere.');
      const photos = Array.isArray(sent.photos) ? sent.photos : [];
      if (photos.length > most) refuse(400, `Keep up to ${most} photos per memory.`);
      // A file that doesn't exist has no account and fails this check as well.
      if (photos.some((id) => town.media.get(id)?.account !== account.id)) refuse(400, 'Upload these photos again.');
      // Starts from the held memory so that show, title, date and corrected survive. Photos and
      // the two switches are replaced as a whole: leaving them out of the request clears them.
      const memory: StoredMemory = {
        ...held,
        id: held?.id ?? `${about ? 'night' : 'memory'}-${crypto.randomUUID()}`,
        account: account.id,
        ...(about && !held && { show: about }),
        revision: (held?.revision ?? 0) + 1,
        note: text(sent.note, 1200),
        lineup: text(sent.lineup, 500),
        photos,
        featured: Boolean(sent.featured),
        sharePhotos: Boolean(sent.sharePhotos),
      };
      // Applies to historical memories. An empty title keeps the former one and is refused if
      // there is none, while the date is taken as sent.
      if (!memory.show) {
        memory.title = text(sent.title, 160) || held?.title || refuse(400, 'Name the show.');
        memory.date = text(sent.date, 10);
      }
      // A member's page features only one memory.
      for (const other of mine)
        if (memory.featured && other.featured)
          town.memories.set(other.id, { ...other, featured: false, revision: other.revision + 1 });
      // Has to come after the loop. If the memory was featured before, the loop also writes an
      // unfeatured copy of its old version, and this line replaces that copy. The other memories
      // got a higher revision there, so an editor open on one of them must reload.
      town.memories.set(memory.id, memory);
      return { id: memory.id, revision: memory.revision };
    });
    return call.json(saved satisfies SavedMemory);
  });
