/** The sample stickers, and the books that people keep them in. */
import { cosmeticPreset } from '../../site/account/shared/community-cosmetic-presets.ts';
import { FEATURED_LIMIT } from '../../site/account/shared/community-customization.ts';
import { categoryKeys } from '../../site/book/shared/sticker-rules.ts';
import type { BookDesignAction, SpreadEntry, SpreadNote } from '../../site/records/book-design-records.ts';
import type { StickerDefinition } from '../../site/records/sticker-records.ts';
import type { Account } from '../account/people.ts';
import { everySection } from '../account/profile-view.ts';
import { times } from '../art/drawing.ts';
import { type Badge, hangBadge } from '../art/sticker-badges.ts';
import { addPeople, open, sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import { keyOf, ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { changeDesign } from './book-design.ts';
import { grantPack } from './packs.ts';
import { stickerDefinitions } from './sticker-catalogue.ts';
import { awardSticker, grantEarned, shownBook } from './stickers.ts';

/**
 * The order of the columns matters, as `definitionOf` takes a row apart by position. `paper`
 * serves twice: it goes to the badge and is the colour of the sticker.
 */
type Row = [
  name: string,
  counts: string,
  threshold: number,
  Badge['picture'],
  Badge['face'],
  paper: string,
  shape: string,
  description: string,
];

/** The second column is a kind of criterion or of contribution. With a star, staff give the sticker by hand. */
// biome-ignore format: a table
const samples: Row[] = [
  ['Room Hopper', 'venues', 3, 'pin', 'bungee', '#ff9f85', 'circle', 'Three rooms, three different lines for the restroom.'],
  ['Every Door', 'venues', 12, 'pin', 'anton', '#9fd8a4', 'oval-portrait', 'You know which ones have to be pulled.'],
  ['Open Ears', 'genres', 5, 'record', 'righteous', '#ffd75e', 'circle', 'You came for one band and stayed for whatever that was.'],
  ['Busy Month', 'month_total', 2, 'calendar', 'alfa-slab-one', '#a9c7f2', 'square', 'Twice in one month. The laundry can wait.'],
  ['Full Season', 'season_total', 6, 'sun', 'bangers', '#f3c28d', 'oval-landscape', 'Six shows before the weather changed.'],
  ['Many Moons', 'distinct_months', 6, 'moon', 'pirata-one', '#c9b2ff', 'oval-portrait', 'Six different months with a stamp on your hand.'],
  ['All Weathers', 'distinct_seasons', 4, 'sun', 'permanent-marker', '#8fe0d2', 'circle', 'Coat, no coat, coat again.'],
  ['Old Hand', 'attendance_years', 2, 'hourglass', 'special-elite', '#f0e6d2', 'portrait', 'You remember when this place had a carpet.'],
  ['Round Again', 'annual_series', 3, 'wheel', 'bungee', '#ff8fb8', 'square', 'Three years on the same ride.'],
  ['First In', '*contribution:kx_community_beta', 1, 'star', 'anton', '#ffd75e', 'circle', 'Here before the paint was dry.'],
  ['On Air', '*contribution:kx_tv', 1, 'bolt', 'bungee', '#ff7a6b', 'landscape', 'Seen on K.X TV, on purpose.'],
  ['Said Hi', '*contribution:discord_joined', 1, 'bubble', 'bangers', '#9db4ff', 'oval-landscape', 'Joined the chat and typed something.'],
  ['Peacekeeper', '*contribution:discord_mod', 1, 'bubble', 'righteous', '#b8d584', 'square', 'Reads everything so that the rest of us can sleep.'],
  ['Good Neighbor', '*contribution:community', 1, 'heart', 'permanent-marker', '#ffb3c4', 'circle', 'Carried an amp that was not theirs.'],
  ['Helping Hand', 'contribution:volunteered', 1, 'heart', 'bangers', '#9fd8a4', 'square', 'One shift for the scene.'],
  ['Verified Volunteer', '*contribution:volunteered', 1, 'star', 'righteous', '#a8dcb0', 'circle', 'Said yes, showed up, saw it through.'],
  ['Backbone', 'contribution:volunteered', 5, 'bolt', 'saira-stencil-one', '#f3c28d', 'portrait', 'Five shifts. People ask you where things are.'],
  ['Crew', '*contribution:crew', 1, 'bolt', 'saira-stencil-one', '#d5d8de', 'landscape', 'First to come, last to leave.'],
  ['The Lost Tape', '*event', 1, 'tape', 'special-elite', '#e8a2d8', 'landscape', 'Nobody wrote down when this show was.'],
  ['Attic Night', '*event', 1, 'moon', 'instrument-serif', '#a9c7f2', 'portrait', 'From before there was a door list.'],
  ['Test Pressing', '*contribution:community', 1, 'record', 'share-tech-mono', '#f0e6d2', 'circle', 'Withdrawn: the label was upside down.'],
];

/**
 * Ids come from the names: 'Room Hopper' becomes `room-hopper`. `seed` and `keepJunosBook` refer
 * to stickers by these ids, so renaming a row can mean a change there too.
 */
const definitionOf = ([name, counts, threshold, picture, face, paper, shape, description]: Row): StickerDefinition => {
  // '*contribution:kx_tv' gives the kind `contribution` and the contribution `kx_tv`. 'venues' has
  // no colon, so its criteria get no `contribution` at all. The star is dropped here and only
  // turns `automatic` off.
  const [kind = '', contribution] = counts.replace('*', '').split(':');
  return {
    id: name.toLowerCase().replaceAll(' ', '-'),
    name,
    description,
    criteria: { kind, threshold, ...(contribution && { contribution }) },
    automatic: !counts.startsWith('*'),
    published: true,
    artwork: hangBadge({ picture, words: name, face, paper, ink: '#1a1410', shape }),
    shape,
    color: paper,
    artistCredit: { name: 'Scissor Ruth', url: 'https://scissor-ruth.example/' },
    artworkVersion: 'First printing',
  };
};

const juno = sampleId('juno.park');
const day = 24 * hour;

/**
 * Passing `at` keeps `awardSticker` from sending the member a notice. The sticker must already be
 * stored and published, or the call is refused.
 */
const give = (town: Town, username: string, sticker: string, daysAgo: number) =>
  awardSticker(town, {
    account: sampleId(username),
    sticker,
    by: sampleId('sol'),
    at: town.clock.stamp(-daysAgo * day),
  });

/**
 * The cast takes the account for granted, so the person must be in `town.accounts` before this is
 * called.
 */
const change = (town: Town, username: string, action: Partial<BookDesignAction>) =>
  changeDesign(town, town.accounts.get(sampleId(username)) as Account, action);

/**
 * Dresses a book in the preset of a pack. The preset is flat while a design has a cover and an
 * inside, so the fields are dealt out between them. A pack without a book preset is still granted,
 * and the design stays as it was.
 */
const wear = (town: Town, username: string, pack: string, sticker: string): void => {
  grantPack(town, sampleId(username), pack);
  const { book } = cosmeticPreset(pack) ?? {};
  if (!book) return;
  const { material, materialColor, spine = 'charcoal', placement, emblem, paper, view, ...inside } = book;
  // Each category gets the same paper, view and emblem. The emblem goes on the cover as well.
  const categories = Object.fromEntries(categoryKeys.map((key) => [key, { paper, view, categoryEmblem: emblem }]));
  change(town, username, {
    action: 'customize',
    cover: { material, materialColor, spine, placement, emblem, sticker },
    inside: { ...inside, categories },
  });
};

/** For measuring: `STICKERS=500` fills one book up to that many. */
const overfill = (town: Town): void => {
  // Counts what the book already holds: `STICKERS=500` with 60 awards asks for 440 more. Without
  // the variable the result is zero or less, and no flyers are looked up.
  const wanted = Number(process.env.STICKERS ?? 0) - ownedBy(town.awards, juno).length;
  const flyers = wanted > 0 ? stickerDefinitions(town).filter(({ event }) => event) : [];
  times(wanted, (index) => {
    // The flyers are taken in turn, over and over. With 20 of them, index 20 is the first flyer
    // again, and the index in the id keeps the two copies apart.
    const flyer = flyers[index % flyers.length] as StickerDefinition;
    const id = `${flyer.id}-again-${index}`;
    const event = { date: town.clock.day(-40 - index * 3) };
    // A copy keeps the criteria of its flyer, so with `automatic` on, `grantEarned` would hand it
    // to everybody confirmed at that show. It has to be stored before `give` looks it up. Show and
    // award share a day: at index 2 both are 46 days back.
    town.stickers.set(id, { ...flyer, id, name: `${flyer.name} ${index + 2}`, automatic: false, event });
    give(town, 'juno.park', id, 40 + index * 3);
  });
};

const note = (text: string, shared: boolean): SpreadNote => ({ text, shared, style: 'hand', font: 'editorial' });

/**
 * The position may be an empty list, as in the timeline spread. The placement then holds four
 * undefined values, which the cast lets through.
 */
const lay = (sticker: string, [x, y, rotation, size]: number[], words = note('', false)): SpreadEntry => ({
  sticker,
  placement: { x, y, rotation, size } as SpreadEntry['placement'],
  note: words,
});

/** The fullest book: seals to break, a pedal for a cover, and two spreads. */
const keepJunosBook = (town: Town): void => {
  const awards = ownedBy(town.awards, juno).sort((one, other) => other.earned.localeCompare(one.earned));
  const rank = awards.find(({ sticker }) => sticker.startsWith('attendance-'));
  const others = awards.filter((award) => award !== rank);
  // Seals ten at most: the nine newest other stickers, and the newest rank if there is one. The
  // rank is picked separately, so it is sealed however old it is.
  for (const award of [...others.slice(0, 9), ...(rank ? [rank] : [])]) award.sealed = true;
  // Staff gave this sticker, so `grantEarned` passes it over and the mark stays. The book then
  // shows the credit as withdrawn.
  Object.assign(town.awards.get(keyOf(juno, 'good-neighbor')) ?? {}, { reversed: true });

  // `shownBook` leaves sealed stickers out, so this has to come after the sealing. What remains
  // are show stickers with a picture, newest first.
  const flyers = shownBook(town, juno, true).flatMap(({ id, definition }) =>
    definition.event && definition.artwork ? id : [],
  );
  const [first = '', second = '', third = '', fourth = ''] = flyers;
  grantPack(town, juno, 'pedal');
  grantPack(town, juno, 'indie');
  change(town, 'juno.park', {
    action: 'customize',
    cover: {
      material: 'stompbox',
      materialColor: 'violet',
      spine: 'charcoal',
      placement: 'faceplate',
      emblem: 'eq',
      sticker: first,
    },
  });
  change(town, 'juno.park', { action: 'browse', category: 'shows', view: 'album', sort: 'newest', filter: 'earned' });
  change(town, 'juno.park', {
    action: 'spread',
    name: 'The loud year',
    layout: 'flyer',
    arranged: true,
    shared: true,
    entries: [
      lay(first, [24, 27, -6, 1.1], note('My ears rang until Tuesday.', true)),
      lay(second, [75, 21, 6, 1.1]),
      lay('room-hopper', [58, 52, -10, 0.8]),
      lay(third, [25, 73, 4, 0.9], note('Met Sam here.', false)),
      lay('the-lost-tape', [71, 81, -5, 1.3]),
    ],
    captions: [note('Front row, left side, every single time.', true)],
  });
  // This spread gives no positions, and only the entry at index 0 gets words.
  change(town, 'juno.park', {
    action: 'spread',
    name: 'How it started',
    layout: 'timeline',
    entries: ['attendance-iron', fourth, 'test-pressing', 'first-in'].map((sticker, index) =>
      lay(sticker, [], note(index ? '' : 'Came alone. Left with six friends and one shoe.', false)),
    ),
  });
};

/**
 * The order counts. Definitions come first because `give` looks them up, and earned stickers come
 * before `overfill` because it counts them. Covers, spreads and featured stickers follow once the
 * books are filled.
 */
export const seed = (town: Town): void => {
  for (const definition of samples.map(definitionOf)) town.stickers.set(definition.id, definition);
  addPeople(town, {
    shows: { name: 'Sho Winters', about: 'Has the name of a page of the sticker book', page: open },
    'vesna.q': {
      name: 'Vesna Quist',
      about: 'Open page, private sticker book',
      page: { ...open, bookPublic: false, sharing: { ...everySection('everyone'), book: 'only_you' } },
    },
  });
  // Each list runs from newest to oldest. The first sticker is 500 days old and each one after it
  // 45 days older, so Juno's `first-in` is 725 days old.
  const given: [username: string, stickers: string[]][] = [
    ['juno.park', ['said-hi', 'on-air', 'good-neighbor', 'the-lost-tape', 'test-pressing', 'first-in']],
    ['mara.voss', ['on-air', 'first-in']],
    ['dev.p', ['crew']],
    ['shows', ['said-hi']],
    ['vesna.q', ['first-in']],
  ];
  for (const [username, stickers] of given)
    for (const [index, sticker] of stickers.entries()) give(town, username, sticker, 500 + index * 45);
  for (const account of town.accounts.keys()) grantEarned(town, account);
  overfill(town);
  // `give` and `grantEarned` both leave new awards sealed. All are opened here, before
  // `keepJunosBook` seals some again; the other way round, Juno would have no seals left.
  for (const award of town.awards.values()) award.sealed = false;

  keepJunosBook(town);
  wear(town, 'mara.voss', 'scene-flash-test', 'on-air');
  wear(town, 'marisol', 'riot-grrrl', 'attendance-steel');
  wear(town, 'ines.k', 'scene-side-door', 'attendance-steel');
  // This has to wait until the sticker is given, since `awardSticker` refuses an unpublished one.
  // Juno keeps hers, because `stickerFinder` also finds unpublished stickers.
  Object.assign(town.stickers.get('test-pressing') ?? {}, { published: false });
  // Only people with an `about` get featured stickers: the newest in their book, up to the limit.
  // Running after the sealing keeps sealed stickers out.
  for (const [account, page] of town.profiles)
    if (town.accounts.get(account)?.about)
      page.featured = shownBook(town, account, true)
        .slice(0, FEATURED_LIMIT)
        .map(({ id }) => id);
};
