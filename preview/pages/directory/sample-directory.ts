/** Sample listings for every tab of the directory, and an inquiry in every state. */
import { capabilitiesOf, serviceRoles } from '../../../site/pages/shared/directory-options.ts';
import { homeScene } from '../../sample/places.ts';
import { genres, slug } from '../../sample/roster.ts';
import { sampleId, samplePerson } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { createPage } from '../access/pages.ts';
import { moveInquiry, type moves, openInquiry } from './inquiries.ts';
import { type Listing, noListing, publicSamples } from './listings.ts';

const list = (town: Town, key: string, chosen: Partial<Listing>): void => {
  // For an organization this is `false`, which spreads to nothing. Only people carry the
  // confirmation of age.
  const own = key.startsWith('person:') && { account: key.slice('person:'.length), listed: true, adultConfirmed: true };
  // Later spreads win, so `chosen` can replace any default. The copy is shallow: a listing that
  // keeps the default arrays shares them with `noListing`, so replace such an array instead of
  // changing it in place. Listing a key twice keeps only the second listing.
  town.workListings.set(key, { ...noListing, revision: 1, sceneId: homeScene, ...own, ...chosen });
};

const offering = (summary: string, ...roles: string[]): Partial<Listing> => ({
  workEnabled: true,
  summary,
  roles,
  capabilities: capabilitiesOf(roles).filter((_, at) => at % 4 !== 2),
  availability: 'both',
  contactPreference: 'in_app',
});

const link = (label: string, name: string) => [{ label, url: `https://${slug(name)}.example/work` }];

/**
 * The empty last entry gives every fifth listing of the crowd no location.
 */
const areas = ['Lantern Row', 'Gasworks Hill', 'Anywhere the bus goes', 'Old Switchyard', ''];

const seedListings = (town: Town): void => {
  const of = (username: string) => `person:${sampleId(username)}`;
  // Many listings first: every fourth is only a name, the others offer the services in turn.
  const crowd = [...town.accounts.values()].filter(({ about }) => about === '').filter((_, at) => at % 6 === 1);
  const roles = Object.keys(serviceRoles);
  // The remainders use different divisors so that the choices mix. Position 2 gets the third area,
  // availability `both` and links only. Position 3 is only a name. Position 4 is `unavailable`,
  // which `canInquire` refuses. The fields after `offering` replace its defaults.
  for (const [at, { id, username }] of crowd.entries())
    list(town, `person:${id}`, {
      location: areas[at % areas.length] as string,
      ...(at % 4 !== 3 && {
        ...offering('Ask me. The worst I can say is “not on a Tuesday”.', roles[at % roles.length] as string),
        availability: ['paid', 'collaboration', 'both', 'unknown', 'unavailable'][at % 5] as string,
        genres: genres.filter((_, index) => index % 11 === at % 11),
        ...(at % 7 === 2 && { contactPreference: 'links_only', workLinks: link('My work', username) }),
      }),
    });
  // They offer no work, but the listing confirms their age. Most of them start a sample thread
  // below, and without that confirmation `rightsIn` would refuse every move in it.
  for (const username of ['marisol', 'rafa.d', 'ines.k', 'ruth.n', 'hugo.lund', 'isla.moss', 'leo.kerr'])
    list(town, of(username), {});
  // Listed, but hidden since their profiles became private.
  for (const username of ['quill', 'nadia.p']) list(town, of(username), {});
  for (const [username, summary] of [
    ['mara.voss', 'Live photography in small, dark rooms.\nThirty edited pictures within a week, prints on request.'],
    ['yuki.b', 'Bands, rooms and the people at the front.'],
  ] as const) {
    if (!samplePerson(town, username)) continue;
    // Reads posts, media and portfolios that are already in the town, so those must be seeded
    // first or the samples stay empty. At most four are taken, and a fourth is credited to
    // `vendor` instead of `photographer`.
    const photos = publicSamples(town, samplePerson(town, username), of(username)).slice(0, 4);
    list(town, of(username), {
      ...offering(summary, 'photographer', 'vendor'),
      location: 'Morvane and one hour around it',
      genres: ['Noise', 'Folk', 'Punk'],
      workLinks: link('Portfolio', username),
      samples: photos.map(({ id }, at) => ({ id, roles: at === 3 ? ['vendor'] : ['photographer'] })),
    });
  }
  // This listing must exist before the threads are played: the same person answers for the
  // recording studio below, and `contactsOf` accepts only adults of a team.
  list(town, of('remy.s'), {
    ...offering('Front of house for loud bands in polite rooms.', 'sound_engineer'),
    availability: 'paid',
  });
  // Open to collaboration, so `termsFrom` accepts an unpaid proposal here, unlike for the paid
  // listing above.
  list(town, of('cass.t'), {
    ...offering('Drums for one night or one tour.', 'musician'),
    genres: ['Post-punk'],
    availability: 'collaboration',
  });
  list(town, 'service:boiler-room-b', {
    ...offering('Recording, mixing and a quiet place to argue about it.', 'recording_studio'),
    location: 'Old Switchyard',
    workLinks: link('Rates and gear', 'Boiler Room B'),
  });
  list(
    town,
    'vendor:spin-cycle-press',
    offering('Flyers and zines in two colors, sometimes the right two.', 'printing', 'vendor'),
  );
};

type Turn = [username: string, action: keyof typeof moves, text: string];

/**
 * The turns are played in order through `moveInquiry`, so each must be allowed in the state the
 * previous one left. A closing action such as `decline` can only come last. Zero cents means that
 * neither budget nor date is decided.
 */
const threads: [
  id: string,
  from: string,
  to: string,
  title: string,
  cents: number,
  message: string,
  ...turns: Turn[],
][] = [
  [
    'new',
    'rafa.d',
    'person:remy.s',
    'Saturday in the yard',
    18000,
    'Four bands, one borrowed desk.\nLoad-in at five, quiet by eleven.',
  ],
  [
    'details',
    'marisol',
    'service:boiler-room-b',
    'Velvet Hinge EP',
    0,
    'Four songs, live to tape if we behave.',
    ['remy.s', 'request_details', 'How long are the songs, and do u bring your own kit?'],
  ],
  [
    'accepted',
    'remy.s',
    'person:mara.voss',
    'Studio portraits',
    12500,
    'An hour of the room looking tidy.',
    ['mara.voss', 'accept_discussion', 'Gladly. Mornings have the best dust.'],
    ['remy.s', 'reply', 'Nine, then. I will not sweep.'],
    ['mara.voss', 'reply', 'Perfect.'],
  ],
  [
    'declined',
    'ruth.n',
    'person:remy.s',
    'Loud Library matinee',
    6000,
    'Could u mix at a whisper?',
    ['remy.s', 'decline', 'I am away that weekend. Try me in spring.'],
  ],
  [
    'withdrawn',
    'ines.k',
    'service:boiler-room-b',
    'Cellar compilation',
    0,
    'Mastering for twelve very different recordings.',
    ['ines.k', 'withdraw', ''],
  ],
  [
    'stopped',
    'leo.kerr',
    'service:boiler-room-b',
    'Exposure album',
    0,
    'Forty tracks by Monday. Think of the exposure.',
    ['remy.s', 'block', ''],
  ],
];

/** The number of additional bands, for the benchmark. */
const wanted = Number(process.env.LISTINGS ?? 0);

export const seed = (town: Town): void => {
  // Listings come first, because the threads read their role from them and the moves need
  // confirmed adults.
  seedListings(town);
  for (const [index, [id, from, to, eventTitle, budgetAmount, message, ...turns]] of threads.entries()) {
    // Only the part after `person:` is turned into an account id. A key such as
    // `service:boiler-room-b` does not match and stays as it is.
    const listing = to.replace(/(?<=^person:).*/, sampleId);
    // Each thread starts 30 hours before the previous one. The third begins 90 hours ago and its
    // three turns follow at 87, 84 and 81 hours ago, so no message lies in the future.
    const at = town.clock.now() - (index + 1) * 30 * hour;
    // Opens the thread without the checks of the post route, so the values here must already fit.
    // A budget also brings a date: the first thread asks for `day(20)`, the third for `day(26)`.
    const inquiry = openInquiry(town, {
      id: `inquiry-${id}`,
      account: sampleId(from),
      listing,
      purpose: 'paid_work',
      role: town.workListings.get(listing)?.roles[0] as string,
      eventTitle,
      city: 'Morvane',
      date: budgetAmount ? town.clock.day(20 + index * 3) : '',
      budgetState: budgetAmount ? 'amount' : 'undecided',
      budgetAmount,
      message,
      at,
    });
    // Goes through the same rules as a real visitor's action. The block in the last thread
    // therefore also stops that member and the studio from writing to each other again.
    for (const [turn, [username, action, text]] of turns.entries())
      moveInquiry(town, samplePerson(town, username), inquiry, action, text, at + (turn + 1) * 3 * hour);
  }
  // Creates nothing when the variable is unset or not a number, since a comparison with `NaN` is
  // false.
  for (let index = 1; index <= wanted; index++)
    createPage(town, 'artist', {
      name: `Spare Band ${index}`,
      bio: '',
      hometown: '',
      genres: genres.slice(index % 9, (index % 9) + 2),
      links: [],
    });
};
