/** The shows: what is stored of each, and how those of the sample scene are made. */
import { clockText } from '../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import type { ShowPolicies } from '../../site/records/page-records.ts';
import type { CommunityEvent, Publication, ShowUpdate } from '../../site/records/show-records.ts';
import { admissionPrice } from '../../site/shows/shared/show-price.ts';
import { hangFlyer } from '../art/darkroom.ts';
import { hangFilm } from '../art/films.ts';
import { type FlyerKind, type FlyerOrder, flyerKinds } from '../art/flyers.ts';
import { establishedScenes, homeScene, rooms } from '../sample/places.ts';
import { dayOf, extras, films, priceOf, programme } from '../sample/programme.ts';
import { type BandRecord, flyerArtists, slug } from '../sample/roster.ts';
import type { Clock } from '../server/clock.ts';
import { billLine, isListed } from './listings.ts';

/** A show as it is stored. Every answer about it is worked out from this. */
export interface ShowRecord extends Omit<CommunityEvent, 'lineup' | 'location' | 'unreadUpdate' | 'updateDetails'> {
  sceneId: string;
  artistIds: string[];
  /** The promoters whose people produce it. Those who are named in public are in `organizerCredits`. */
  organizerIds: string[];
  genres: string[];
  published: boolean;
  publication: Publication;
  /** Counts the accepted edits; members have seen the listing up to one of them. */
  viewRevision: number;
  edits: ListingEdit[];
  /** The days it was moved away from, in the order of the moves. */
  movedFrom?: string[];
  /** The show that this double was merged into. */
  mergedInto?: string;
  /** Other names people search for. */
  aliases?: string[];
  /** Facts for this date that replace the venue's own. */
  policies?: ShowPolicies;
}

export interface ListingEdit {
  at: string;
  viewRevision: number;
  changes: ShowUpdate[];
  /** Whether the edit was made before these facts were public. */
  early?: boolean;
  /** The editor's change note, for the staff alone, and the imported fields that it explains. */
  note?: { reason: string; fields: string[]; kept: boolean };
}

/** How many shows the scene lists; a larger number repeats the sample under new names. */
const wanted = Number(process.env.SHOWS ?? 0);

export const createShows = (clock: Clock, bands: Map<string, BandRecord>): Map<string, ShowRecord> => {
  const shows = programme.map((sample, index) => recordOf(sample, index, clock, bands));
  const listed = shows.filter((show) => isListed(show) && !show.teaser);
  const repeats = Array.from({ length: Math.max(0, wanted - listed.length) }, (_, index) =>
    repeated(listed[index % listed.length] as ShowRecord, index, clock),
  );
  return new Map([...shows, ...repeats].map((show) => [show.id, show]));
};

const repeated = (show: ShowRecord, index: number, clock: Clock): ShowRecord => {
  const { homepageFeature, video, featured, occurrence, previousDate, ...plain } = show;
  return {
    ...plain,
    id: `${show.id}-${index}`,
    title: `${show.title} ${index + 2}`,
    status: 'available',
    date: clock.day(((index * 7) % 540) - 180),
  };
};

const recordOf = (
  { title, day, room: at, bill, by, doors, show, end, age, price, tickets, flyer, text }: (typeof programme)[number],
  index: number,
  clock: Clock,
  bands: Map<string, BandRecord>,
): ShowRecord => {
  const id = slug(title);
  const date = dayOf(day, clock);
  const admission = priceOf(price);
  const room = rooms[at];
  const sceneId = room?.scene ?? homeScene;
  const timeZone = establishedScenes.find((scene) => scene.id === sceneId)?.timeZone;
  const artistIds = bill.split(' ').filter(Boolean);
  const acts = artistIds.flatMap((band) => bands.get(band) ?? []);
  const names = acts.map(({ name }) => name);
  const record: ShowRecord = {
    id,
    title,
    subtitle: billLine(title, names),
    date,
    sceneId,
    ...(sceneId !== homeScene && timeZone && { timeZone }),
    venueId: at,
    venue: room?.name ?? '',
    artistIds,
    organizerIds: by.split(' ').filter(Boolean),
    genres: [...new Set(acts.flatMap((act) => act.genres))].slice(0, 4),
    ...(doors && { doorsTime: doors }),
    ...(show && { showTime: show }),
    ...(end && { endTime: end }),
    ...(age && { age }),
    ...(admission && { admission }),
    status: 'available',
    ...(tickets === 'door'
      ? { url: '', ticketing: { state: 'no_ticket' } }
      : {
          url: `https://buytickets.at/morvane/${id}`,
          ticketing: { state: 'available', sellerName: 'K.X box office' },
        }),
    ...(room?.isPrivate && { addressPrivate: true }),
    description: text.replaceAll('\\n', '\n'),
    published: true,
    publication: 'published',
    viewRevision: 1,
    edits: [],
    ...(date < clock.day() && { occurrence: { state: 'completed', date } }),
    ...(films[id] && hangFilm(id, films[id])),
    ...extras[id]?.(clock, date),
  };
  if (flyer !== '-') {
    const kind = flyerKinds.find((known) => known === flyer) ?? (flyerKinds[index % flyerKinds.length] as FlyerKind);
    record.flyer = hangFlyer(wordsOf(record, names, kind, index));
  }
  return record;
};

const wordsOf = (show: ShowRecord, acts: string[], kind: FlyerKind, seed: number): FlyerOrder => ({
  kind,
  title: show.title,
  acts,
  day: dayLabel(show.date, { as: 'Fri, Mar 5' }).replace(',', ''),
  time: clockText(show.doorsTime ?? show.showTime ?? ''),
  venue: show.addressPrivate ? 'Ask a friend' : (show.venue ?? ''),
  price: admissionPrice(show).label.replace(/\.00|[ ·+]*(?:fees|price).*$/g, ''),
  age: show.age ?? '',
  artist: flyerArtists[seed % flyerArtists.length] as string,
  seed,
});
