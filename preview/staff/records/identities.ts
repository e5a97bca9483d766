/** Bands, venues and shows as identities: what they are called, where they are, and which of them look alike. */

import { path } from '../../../site/kit/answers.ts';
import { dayLabel, instantLabel } from '../../../site/kit/time/labels.ts';
import type {
  DuplicatePair,
  RecordIdentity,
  RecordKind,
  SelectableRecord,
} from '../../../site/records/merge-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import { isDeleted } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export const stores = () => ({
  /** Pairs that staff have decided to keep apart, by `pairKey`. */
  distinctRecords: new Set<string>(),
});

/**
 * The ids are sorted, so both orders give one key: “b” with “a” and “a” with “b” both become
 * “venue a b”. The kind stands in front because a band and a venue may share an id.
 */
export const pairKey = (kind: RecordKind, one: string, other: string): string =>
  [kind, ...[one, other].sort()].join(' ');

/**
 * One shape for all three kinds, built from their stored rows. Only shows have a `date` here, and
 * only venues can have a `room`.
 */
export interface Identity extends SelectableRecord, RecordIdentity {
  /** The site and the room. Two rooms at the same site are not duplicates. */
  room?: [site: string, room: string];
}

/**
 * What review and merging need to know about a kind of record, so that their code hardly has to
 * tell the kinds apart.
 */
interface Kind {
  store: 'bands' | 'venues' | 'shows';
  noun: string;
  all(town: Town): Identity[];
  href(id: string): string;
  /**
   * Whether a show involves the record. The merge preview lists its related shows by this.
   */
  plays(show: ShowRecord, id: string): boolean;
  /** Fields to choose between when records are merged, each with other fields that follow the same choice. */
  fields: Record<string, string[]>;
  /** Fields whose lists are combined when records are merged. */
  lists: string[];
}

/**
 * A merge compares the keys of `fields` and then `lists`, in this order, and the conflicts appear
 * in it too. A field in neither keeps the kept record's value without a word, so a new one has to
 * be entered here to be offered. Choosing the other venue's `address` also takes its `location`,
 * `sceneId` and `timeZone`, as these have to describe the same place.
 */
export const kinds: Record<RecordKind, Kind> = {
  artist: {
    store: 'bands',
    noun: 'band',
    all: (town) =>
      [...town.bands.values()].map(({ id, name, hometown, genres, links }) => ({
        id,
        name,
        genres,
        links,
        location: hometown,
        sources: [id],
        updated: '',
      })),
    href: (id) => path`#/band/${id}`,
    plays: ({ artistIds }, id) => artistIds.includes(id),
    fields: { name: [], hometown: ['local'], bio: [] },
    lists: ['genres', 'links'],
  },
  venue: {
    store: 'venues',
    noun: 'venue',
    // An empty website turns into an empty list, which `flat` drops, so no blank link is left.
    // Without a site there is no `room` at all, and the venue can be suggested as a duplicate of
    // any other.
    all: (town) =>
      [...town.venues.values()].map(({ id, name, address, location, website, links = [], siteId, room = '' }) => ({
        id,
        name,
        location: address || location.municipality,
        sources: [id],
        updated: '',
        genres: [],
        links: [website || [], links].flat(),
        ...(siteId && { room: [siteId, room] as [string, string] }),
      })),
    href: (id) => path`#/venue/${id}`,
    plays: ({ venueId }, id) => venueId === id,
    fields: {
      name: [],
      address: ['location', 'sceneId', 'timeZone'],
      generalArea: [],
      locationInstructions: [],
      siteId: [],
      room: [],
      website: [],
      bio: ['descriptionCredit', 'descriptionCreditUrl'],
      guide: [],
    },
    lists: ['aliases', 'links'],
  },
  event: {
    store: 'shows',
    noun: 'show',
    // Deleted shows and those already merged into another are left out. They are therefore not
    // suggested, and `bothOf` refuses them as no longer there.
    all: (town) =>
      [...town.shows.values()]
        .filter(({ id }) => !isDeleted(town, id))
        .filter(({ mergedInto }) => !mergedInto)
        .map(({ id, title, venue = '', date, genres, url, provider, edits }) => ({
          id,
          date,
          genres,
          name: title,
          location: venue,
          sources: provider ? [id, provider] : [id],
          updated: instantLabel(edits.at(-1)?.at),
          links: url ? [url] : [],
        })),
    href: (id) => path`#/event/${id}`,
    plays: (show, id) => show.id === id,
    fields: {
      title: [],
      venue: ['venueId', 'addressPrivate'],
      publication: ['published', 'private'],
      doorsTime: [],
      showTime: [],
      time: [],
      age: [],
      status: [],
      url: ['ticketing'],
      subtitle: [],
      description: [],
    },
    lists: ['artistIds', 'genres', 'aliases'],
  },
};

export const selectable = ({ id, name, location, date }: Identity): SelectableRecord => ({
  id,
  name,
  location: [location, dayLabel(date)].filter(Boolean).join(' · '),
});

/** A name without its article, punctuation and blanks. */
export const bare = (name: string): string =>
  fold(name)
    .replaceAll('&', 'and')
    .replace(/^the\s/, '')
    .replace(/[^\p{L}\p{N}]/gu, '') || name;

/**
 * Both need a site, and the same one. Rooms “a” and “b” of “garden” are apart; a venue without a
 * site is apart from none.
 */
const areRoomsApart = ({ room: one }: Identity, { room: other }: Identity): boolean =>
  Boolean(one && other && one[0] === other[0] && one[1] !== other[1]);

/** Pairs that may be duplicates: they share a name, and shows also their date. */
export const alikePairs = (town: Town, kind: RecordKind, wanted: (identity: Identity) => boolean): DuplicatePair[] => {
  // Records met so far, by name and date. Each record is paired only with earlier ones, so no pair
  // appears twice: three alike records give one pair at the second and two at the third.
  const earlier = new Map<string, Identity[]>();
  return kinds[kind].all(town).flatMap((b) => {
    // Bands and venues have no date, so their keys all end in “undefined” and only the name tells
    // them apart.
    const key = `${bare(b.name)} ${b.date}`;
    const alike = earlier.get(key) ?? [];
    // Filed even if it is not wanted, since a later record that is wanted may pair with it. The
    // list is a new one, so `alike` does not contain `b` and no record is paired with itself.
    earlier.set(key, [...alike, b]);
    return alike
      .filter((a) => (wanted(a) || wanted(b)) && !areRoomsApart(a, b))
      .filter((a) => !town.distinctRecords.has(pairKey(kind, a.id, b.id)))
      .map((a) => ({
        a: selectable(a),
        b: selectable(b),
        reason: `${a.name === b.name ? 'Same name' : 'Nearly the same name'}${b.date ? ' on the same day' : ''}`,
        differentLocation: Boolean(a.location && b.location && a.location !== b.location),
      }));
  });
};
