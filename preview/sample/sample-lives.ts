/** What the sample people have done: the nights they were at, what they wrote, and what waits for them. */

import type { PageAction } from '../../site/records/page-team-records.ts';
import { startFollowing } from '../account/follow-graph.ts';
import type { StoredMemory } from '../account/journal.ts';
import { publish } from '../account/portfolio.ts';
import { type Chance, chance, times } from '../art/drawing.ts';
import type { Shot } from '../art/photos.ts';
import { enterEvidence } from '../book/participation/ledger.ts';
import { react, reactionKinds } from '../community/reactions.ts';
import { isCompleted } from '../money/completion.ts';
import { join } from '../pages/teams.ts';
import type { StoredMedia } from '../posts/media.ts';
import { tell } from '../posts/notices.ts';
import { creditedTo, samplePicture } from '../posts/sample-media.ts';
import { writePosts } from '../posts/sample-posts.ts';
import { hour } from '../server/clock.ts';
import { keyOf } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { pastShows } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { sampleId, samplePeople } from './sample-people.ts';

/**
 * Draws once from random at each call, so an extra pick in a sequence shifts what the later ones
 * receive. The draw has to be below 1 to stay inside the list. An empty list gives undefined in
 * spite of the return type, because the cast hides it, so callers must pass at least one item.
 */
export const pick = <Item>(items: readonly Item[], random: Chance): Item =>
  items[Math.floor(random() * items.length)] as Item;

/* ---- Pictures ---- */

/** Adds a picture to somebody's library, with an id made of the person and its use. */
const picture = (
  town: Town,
  username: string,
  use: string,
  shot: Shot,
  [width, height]: [number, number],
  more: Partial<StoredMedia> = {},
): string => {
  // For juno.park and "face" this is person-juno-park-face. A use therefore has to be unique for
  // each person, as a second picture with the same use would claim the same id.
  const id = `${sampleId(username)}-${use}`;
  // Pictures are nine days old unless the caller says otherwise: more is spread last, so it can
  // replace the time or any other default.
  const at = town.clock.now() - 9 * 24 * hour;
  return samplePicture(town, { id, account: sampleId(username), shot, width, height, at, ...more }).id;
};

/**
 * hangPictures gives a portrait to everyone in samplePeople but these three. The crowd is not in
 * samplePeople and gets none there either.
 */
const faces = Object.keys(samplePeople).filter((username) => !['theo.l', 'quill', 'testfan01'].includes(username));
const banners: [string, Shot][] = [
  ['juno.park', 'crowd'],
  ['marisol', 'stage'],
  ['mara.voss', 'singer'],
  ['lostproperty', 'hands'],
  ['ines.k', 'room'],
];
/**
 * Shot, band, venue and caption. The shot is also part of the picture's id, so it can appear only
 * once in this list. Band and venue are looked up by their exact names.
 */
const portfolio: [Shot, string, string, string][] = [
  ['singer', 'Velvet Hinge', 'The Anvil Room', 'Between two breaths.'],
  ['crowd', 'Kite Hospital', 'Union Hall 9', 'Nobody looked at me once.'],
  ['drummer', 'Ghost Pension', 'Corner Cellar', 'Song eleven of nineteen.'],
  ['hands', 'Aunt Static', 'Corner Cellar', 'Pedal seven of eleven.'],
  ['stage', 'Las Cucharas', 'Union Hall 9', 'The van is behind the curtain.'],
  ['portrait', 'Ines Karr', 'The Anvil Room', 'She had a bus to catch.'],
];

/**
 * Changes pages that are already stored and looks up bands and venues by name, so people, bands
 * and venues must be in the town before it runs.
 */
const hangPictures = (town: Town): void => {
  // The fallback is a throwaway object. For a person without a page the assignment goes nowhere
  // instead of throwing, though the picture is still made.
  const pageOf = (username: string) => town.profiles.get(sampleId(username)) ?? { photo: '', banner: '' };
  for (const username of faces) pageOf(username).photo = picture(town, username, 'face', 'portrait', [600, 600]);
  for (const [username, shot] of banners)
    pageOf(username).banner = picture(town, username, 'banner', shot, [1200, 400]);
  Object.assign(pageOf('marisol'), {
    backgroundPhoto: picture(town, 'marisol', 'artwork', 'singer', [1200, 1800]),
    backgroundCredit: 'Mara Voss',
  });
  const photos = portfolio.map(([shot, band, venue, caption]) => {
    // A name that matches no band gives an empty id, while the name itself still goes into the
    // credits. The venue below works the same way.
    const bandId = [...town.bands.values()].find(({ name }) => name === band)?.id ?? '';
    const venueId = [...town.venues.values()].find(({ name }) => name === venue)?.id ?? '';
    const credits = creditedTo(town, 'mara.voss', { bandId, band, venueId, venue });
    const id = picture(town, 'mara.voss', `work-${shot}`, shot, [900, 1200], { ...credits, caption });
    // Only the id is passed on, so the picture has to be made first.
    publish(town, id);
    return id;
  });
  // Staff can show a photographer's published photos in a gallery. They leave it when she withdraws them.
  const id = 'gallery-before-the-chorus';
  // The gallery holds picture ids, in the order of the portfolio list, and not the pictures
  // themselves.
  town.galleries.set(id, { id, title: 'The second before the chorus', photos });
};

/* ---- Nights out ---- */

const goOut = (town: Town, past: ShowRecord[]): void => {
  // Enters one checked admission for an account at a show. The time is always 21:10 on the show's
  // own date at a fixed offset of -08:00, in summer too, whatever the hour of the show.
  const attend = (account: string, { id, date }: ShowRecord) =>
    enterEvidence(town, {
      type: 'verified_entry',
      status: 'accepted',
      account,
      show: id,
      source: 'Check-in code at the door',
      evidence: 'Admission checked and code scanned.',
      by: sampleId('tomas.r'),
      recordedAt: `${date}T21:10:00-08:00`,
      unread: false,
    });
  // The username and the number of nights to spread over the past shows.
  const regulars: [string, number][] = [
    ['juno.park', 14],
    ['mara.voss', 11],
    ['dev.p', 8],
    ['marisol', 6],
    ['ines.k', 9],
    ['nadia.p', 3],
    ['sol', 4],
  ];
  // Spreads the nights evenly over the whole list instead of taking the first ones. With 20 past
  // shows and 8 nights, night 3 gives floor(60 / 8) = 7. With fewer shows than nights some come up
  // twice: of 14 nights over 10 shows, nights 3 and 4 both give index 2. An empty list gives
  // undefined, which the check below skips.
  for (const [username, nights] of regulars)
    for (const show of times(nights, (night) => past[Math.floor((night * past.length) / nights)]))
      if (show) attend(sampleId(username), show);
  const random = chance(4);
  // An empty about marks the crowd, and each of them is given one of the first eight past shows.
  // This needs at least one past show, because attend takes apart whatever pick returns.
  for (const [id, { about }] of town.accounts) if (!about) attend(id, pick(past.slice(0, 8), random));
};

const notes = [
  'The bass player tuned for four minutes and we all pretended it was a song. It was a good song.',
  'Lost my voice, found a glove. Not my glove.',
  'They played the new one twice because somebody asked nicely.',
  'Stood next to the speaker on purpose. Worth it.',
  'Rain through the roof in the second set. The drummer moved one meter and kept going.',
  'We missed the last bus and walked home along the river, loudly.',
];

/**
 * Reads the attendance that goOut leaves behind, so it has to run after it. Without attendance the
 * journals keep only the entries that do not depend on it.
 */
const remember = (town: Town, past: ShowRecord[]): void => {
  const write = (username: string, index: number, more: Partial<StoredMemory>) => {
    const account = sampleId(username);
    // An entry about a show starts with "night" and any other with "memory", as in
    // night-juno-park-0 and memory-juno-park-6. The index keeps one person's entries apart, so it
    // must not be used twice for the same kind.
    const id = `${more.show ? 'night' : 'memory'}-${username}-${index}`.replaceAll('.', '-');
    // Starts over when the notes run out. There are six, so index 6 gets the first one again,
    // unless more brings its own note.
    const note = notes[index % notes.length] ?? '';
    // Built anew for each entry, so no two entries share the empty photos array. As more is spread
    // after it, each of these defaults can be replaced.
    const plain = { revision: 1, note, lineup: '', photos: [], featured: false, sharePhotos: false };
    town.memories.set(id, { id, account, ...plain, ...more });
  };
  // Filters the past shows instead of reading the attendance directly, so the ids keep the order
  // of past.
  const attended = (username: string) =>
    past.filter(({ id }) => town.attendance.has(keyOf(sampleId(username), id))).map(({ id }) => id);
  // Calling this also adds the two pictures to the library, under ids that are the same each time.
  // Call it once for each person, as the loop below does by asking only at index 0.
  const photos = (username: string) => [
    picture(town, username, 'night-1', 'crowd', [900, 700]),
    picture(town, username, 'night-2', 'stage', [900, 700]),
  ];
  for (const [index, show] of attended('juno.park').slice(0, 6).entries())
    write('juno.park', index, {
      show,
      ...(index === 0 && { photos: photos('juno.park'), featured: true, sharePhotos: true }),
    });
  // Index 6 comes after the loop's 0 to 5. This entry has no show, so it brings its own title,
  // date and lineup.
  write('juno.park', 6, {
    title: 'A birthday in a garage',
    date: '2019-08-17',
    lineup: 'Three cousins and a drum machine',
  });
  // Takes the last past show. With none, slice gives an empty list and the entry is skipped.
  const [mistaken] = past.slice(-1);
  if (mistaken)
    write('juno.park', 7, {
      show: mistaken.id,
      corrected: true,
      note: 'I was sure I was there. I was at home with soup.',
    });
  const [first] = attended('mara.voss');
  if (first) write('mara.voss', 1, { show: first, photos: photos('mara.voss'), featured: true, sharePhotos: true });
};

/* ---- What people say ---- */

const regulars = 'ada.ito bo.kerr cleo.moss elif.costa finn.lund greta.gale hugo.haas isla.dunn kaya.nash'.split(' ');

const bringNews = (town: Town): void => {
  for (const username of Object.keys(samplePeople)) {
    const account = sampleId(username);
    // Looks at the stored account and not at the sample, because most samples name no entry and
    // get "accepted" only from seedPerson.
    if (town.accounts.get(account)?.entry !== 'accepted') continue;
    // 900 hours are 37.5 days. The youngest accepted account here, with a name of five letters, is
    // 65 days old, so each welcome comes after the account was made.
    tell(town, {
      account,
      kind: 'notification',
      text: 'Welcome in. Your page is yours to make.',
      href: '#/me',
      category: 'support',
      at: town.clock.now() - 900 * hour,
    });
  }
  const more = (username: string, kind: 'work' | 'page', text: string, href: string) =>
    tell(town, { account: sampleId(username), kind, text, href });
  for (const username of ['dev.p', 'ines.k', 'faye.o', 'sol', 'booker', 'tomas.r']) {
    more(username, 'work', 'The advance packet for this weekend came in.', '#/work/notifications');
  }
  more('marisol', 'page', 'Velvet Hinge was tagged in a photo.', '#/band-workspace/velvet-hinge');
};

const feel = (town: Town): void => {
  const random = chance(17);
  // Each id gets its kind as a prefix, so a band and a show with the same id stay apart. Posts
  // that only their author can see are left out, so they gather no reactions.
  const items = [
    ...[...town.shows.keys()].map((id) => `event:${id}`),
    ...[...town.posts.values()].filter(({ audience }) => audience !== 'only_you').map(({ id }) => `post:${id}`),
    ...[...town.portfolio.keys(), ...town.photos.keys()].map((id) => `photo:${id}`),
    ...[...town.bands.keys()].map((id) => `artist:${id}`),
    ...Object.keys(samplePeople).map((username) => `profile:${sampleId(username)}`),
  ];
  const members = [...town.accounts.keys()];
  // The arguments are evaluated from left to right, so each round draws a member, an item and a
  // kind, in that order. The two extra places make "love" come up at least twice as often as
  // another kind. The same member and item can be drawn again, so react meets repeats.
  times(1500, () =>
    react(town, pick(members, random), pick(items, random), pick(['love', 'love', ...reactionKinds], random)),
  );
};

const editing: PageAction[] = ['organization.edit', 'organization.publish'];
/**
 * Builds on editing, so an action added there reaches the owners too.
 */
const owning: PageAction[] = [...editing, 'organization.manage', 'organization.owner'];

/**
 * A page is written as its kind and its id. The ids of bands and promoters come from the names in
 * roster.ts through slug. Answering bookings is in neither list of actions, so it is added person
 * by person: marisol may do it for the band, cass.t may not.
 */
const teams: [username: string, page: string, role: string, positions: string[], actions: PageAction[]][] = [
  ['marisol', 'artist:velvet-hinge', 'Band member', ['Bass'], [...owning, 'organization.booking.respond']],
  ['cass.t', 'artist:velvet-hinge', 'Band member', ['Drums'], editing],
  ['lostproperty', 'artist:dj-lost-property', 'Band member', ['DJ'], [...owning, 'organization.booking.respond']],
  ['ines.k', 'venue:corner-cellar', 'Venue team', ['Booking'], owning],
  ['rafa.d', 'promoter:the-saturday-committee', 'Promoter', [], owning],
  ['ruth.n', 'promoter:loud-library', 'Promoter', [], owning],
];

/**
 * Fills a town that already has its people, bands, venues and shows. The steps build on each
 * other, so their order is part of the result.
 */
export const seed = (town: Town): void => {
  // After midnight, tonight's show is dated yesterday but still on, so only completed ones count.
  const past = pastShows(town).filter(isCompleted);
  // Comes before feel, which collects its photos from the portfolio and from town.photos.
  hangPictures(town);
  // Comes before remember, which writes about the shows somebody has attended.
  goOut(town, past);
  remember(town, past);
  bringNews(town);
  for (const [username, page, role, positions, actions] of teams)
    join(town, { account: sampleId(username), page, role, positions, actions });
  // Comes before feel as well, so that the posts can receive reactions.
  writePosts(town);
  // These two follows pass a fourth argument that the one from mara.voss below does not. They
  // match the two follow requests named in the about of nadia.p, so a third one here would make
  // that text wrong.
  for (const username of ['juno.park', 'theo.l'])
    startFollowing(town, sampleId(username), `profile:${sampleId('nadia.p')}`, true);
  startFollowing(town, sampleId('mara.voss'), `profile:${sampleId('nadia.p')}`);
  // The target is a page key, so a band is followed under "artist:" and its id, where people are
  // followed under "profile:".
  startFollowing(town, sampleId('juno.park'), 'artist:velvet-hinge');
  // Some people are always online.
  for (const username of regulars) town.present.set(sampleId(username), Number.POSITIVE_INFINITY);
  // Stays last, because it takes its lists of shows, posts, photos, bands and accounts as they are
  // at this moment. What is added later gets no reactions from it.
  feel(town);
};
