/** The people of the sample scene: one for every role and for every state an account can be in. */
import { startFollowing } from '../account/follow-graph.ts';
import { type Account, sealed } from '../account/people.ts';
import { everySection, type MemberPage, newPage } from '../account/profile-view.ts';
import { tell } from '../posts/notices.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { boroughs, homeScene } from './places.ts';

/** The password of all sample people. */
export const samplePassword = 'made in morvane';

/**
 * What a sample says about one person. Apart from name, page and follows, each field is copied
 * into the account by seedPerson and wins over the default there. The id, username and password
 * are left out of the type because seedPerson sets them itself.
 */
export interface Sample extends Partial<Omit<Account, 'id' | 'username' | 'password'>> {
  /**
   * Goes to the person's page and not to the account. Its length also decides how old an accepted
   * account is.
   */
  name: string;
  /** Empty for the crowd that only fills the lists. */
  about: string;
  /** Usernames. */
  follows?: string[];
  /**
   * Only what differs from a new page.
   */
  page?: Partial<MemberPage>;
}

/**
 * Grants each capability for all shows, with "*" in place of a show's id. Two names give two
 * separate grants. Any grant at all also makes seedPerson fill in a borough and a measurement
 * choice.
 */
export const everywhere = (...capabilities: string[]) =>
  capabilities.map((capability) => ({ capability, event_id: '*' }));
/**
 * Samples spread this first and their own fields after it, so those win. A sample that leaves it
 * out, such as nadia.p or quill, keeps the defaults of a new page wherever it says nothing itself.
 */
export const open: Partial<MemberPage> = {
  privacy: 'public',
  historyPublic: true,
  futurePublic: true,
  sharing: everySection('everyone'),
  profileSceneId: homeScene,
};

/** A page with one scene pack for all of its looks, and the keys that unlock it. */
const wearing = (pack: string): Partial<MemberPage> => ({
  accent: pack,
  font: pack,
  background: pack,
  frame: pack,
  photoStyle: pack,
  bannerStyle: pack,
  cosmeticAccess: ['font', 'accent', 'surface', 'background', 'frame', 'photoStyle', 'bannerStyle'].map(
    (group) => `profile:${group}:${pack}`,
  ),
});

/** By username. */
export const samplePeople: Record<string, Sample> = {
  'wren.c': {
    name: 'Wren Castellano',
    about: 'Signed up; the confirmation email came back',
    entry: 'email_needed',
    mailed: { at: 0, failed: true },
  },
  otisf: { name: 'Otis Fairweather', about: 'Signed up; has yet to open the confirmation link', entry: 'email_sent' },
  'priya.n': {
    name: 'Priya Nandakumar',
    about: 'Waits for review',
    entry: 'waiting_review',
    preparation: {
      bio: 'Moved here in spring. I run the merch table for two bands and would like to help more.',
      shows: [],
    },
  },
  'callum.y': {
    name: 'Callum Yates',
    about: 'Was asked for changes',
    entry: 'changes_requested',
    memberMessage: 'Tell us a little more: which shows have you been to, or who do you know in the scene?',
    preparation: { bio: 'hi', shows: [] },
  },
  rexh: { name: 'Rex Holloway', about: 'Was declined', entry: 'denied' },
  danab: {
    name: 'Dana Brisk',
    about: 'Restricted, with a notice',
    entry: 'restricted',
    restriction: {
      previous: 'accepted',
      reason: 'Three reports of the same kind within a week.',
      by: 'person-gus-m',
      decision: 'decision-1',
    },
  },

  'juno.park': {
    name: 'Juno Park',
    about: 'Fan with saves, follows and a long journal',
    follows: ['marisol', 'mara.voss', 'lostproperty'],
    page: {
      ...open,
      pronouns: 'she/her',
      bio: 'Front row, left side, **ear plugs in**. I keep every wristband and I will lend you a pen.',
      firstShowMemory: 'Kite Hospital at Union Hall 9. I lost a shoe and gained a personality.',
      favorite_genres: ['Shoegaze', 'Dream pop', 'Punk'],
      favorite_artist_ids: ['kite-hospital', 'velvet-hinge', 'paper-lanterns', 'wet-signature'],
      featured_artist_id: 'kite-hospital',
      featured_artist_note: 'The second song. You will know.',
      accent: 'gold',
      background: 'spotlight',
    },
  },
  'theo.l': {
    name: 'Theo Lindqvist',
    about: 'New fan, just let in',
    onboarded: false,
    page: { approvalNoticeSeen: false },
  },
  marisol: {
    name: 'Marisol Vega',
    about: 'Plays in a band and publishes as it',
    follows: ['mara.voss', 'lostproperty'],
    page: {
      ...open,
      pronouns: 'she/they',
      legacyTypes: ['artist'],
      bio: 'Bass in **Velvet Hinge**. Bass first, feelings later. I answer email on Sundays.',
      contactPreference: 'bookings',
      genres: ['Post-punk'],
      hometown: 'MV',
      favorite_genres: ['Post-punk', 'Darkwave'],
      favorite_artist_ids: ['moth-department', 'harbor-nerves'],
      songUrl: 'https://open.spotify.com/track/DoorLeftOpenVelvetHing',
      accent: 'violet',
      background: 'grain',
    },
  },
  'mara.voss': {
    name: 'Mara Voss',
    about: 'Photographer and vendor with a full page',
    follows: ['marisol', 'juno.park'],
    page: {
      ...open,
      ...wearing('scene-flash-test'),
      pronouns: 'she/her',
      types: ['fan', 'vendor', 'photographer'],
      reviews: [
        { type: 'fan', status: 'approved' },
        { type: 'vendor', status: 'approved' },
        { type: 'photographer', status: 'approved' },
      ],
      bio: 'I photograph the second before the chorus. Prints at the merch table, or write to me.',
      business: 'Risograph prints and photo zines, made in the back of a laundromat.',
      categories: ['Prints', 'Zines'],
      links: [{ label: 'Print list', url: 'https://prints.example.org/' }],
      shop_links: ['https://shop.example.org/'],
      firstShowMemory: 'Somebody handed me a disposable camera and never asked for it back.',
      favorite_genres: ['Noise', 'Folk'],
      favorite_artist_ids: ['aunt-static', 'gutter-almanac'],
    },
  },
  'tomas.r': { name: 'Tomas Reyes', about: 'Door staff for one show', page: { ...open, roles: ['crew'] } },
  'nadia.p': {
    name: 'Nadia Petrov',
    about: 'Private page with two follow requests',
    page: { bio: 'Quiet corner, good speakers.', frame: 'plain', accent: 'ice' },
  },
  quill: { name: 'Quill', about: 'Ghost: not in any search', page: { privacy: 'ghost', bio: 'You did not see me.' } },
  testfan01: { name: 'Test Fan 01', about: 'Test account kept by administrators', testAccount: true },
  booker: {
    name: 'Booker Lane',
    about: 'New crew: no borough, rule not acknowledged',
    page: {
      ...open,
      roles: ['crew'],
      bio: 'Carries things. Happy to.',
      types: ['fan', 'photographer'],
      reviews: [
        { type: 'fan', status: 'approved' },
        { type: 'photographer', status: 'rejected', note: 'Show us three photos from one night.' },
      ],
    },
  },
  'pilar.s': {
    name: 'Pilar Soto',
    about: 'New volunteer, who may keep her borough to herself',
    page: { ...open, roles: ['volunteer'], bio: 'Wristbands, water, directions to the restroom.' },
  },
  'rafa.d': {
    name: 'Rafael Duarte',
    about: 'Promoter who leads the shows of The Saturday Committee',
    follows: ['marisol'],
    page: {
      ...open,
      ...wearing('scene-late-slot'),
      roles: ['promoter'],
      bio: 'I bring the bands, you bring the ears.',
    },
  },
  lostproperty: {
    name: 'Imogen Cole',
    about: 'DJ with more than 200 followers',
    follows: ['marisol'],
    page: {
      ...open,
      ...wearing('scene-tape-hiss'),
      legacyTypes: ['artist'],
      bio: 'DJ Lost Property. Every record was left on a bus.',
      favorite_genres: ['Electronic', 'Soul'],
    },
  },

  'dev.p': {
    name: 'Dev Prasad',
    about: 'Crew lead, with a key to become administrator',
    permissions: everywhere('staffing_manager'),
    page: { ...open, roles: ['crew', 'crew_lead'], bio: 'Cables, calm, coffee.', accent: 'ice', background: 'grid' },
  },
  'ines.k': {
    name: 'Ines Kaplan',
    about: 'Show lead',
    permissions: everywhere('operations_lead'),
    follows: ['marisol', 'mara.voss'],
    page: { ...open, roles: ['crew', 'promoter'], bio: 'I book rooms that are slightly too small.' },
  },
  'faye.o': {
    name: 'Faye Okonkwo',
    about: 'Coordinator: invites and staffs',
    permissions: everywhere('staffing_manager'),
    page: { ...open, roles: ['crew'], bio: 'If you can count to four, I have a shift for you.' },
  },
  harriet: {
    name: 'Harriet Bloom',
    about: 'Reviews accounts and pages',
    permissions: everywhere('profile_approval', 'page_approval', 'submissions'),
    page: { ...open, roles: ['crew'] },
  },
  'ida.g': {
    name: 'Ida Grant',
    about: 'Edits shows, runs none',
    permissions: everywhere('content'),
    page: { ...open, roles: ['crew'] },
  },
  sol: {
    name: 'Sol Adeyemi',
    about: 'Full administrator',
    permissions: everywhere('admin'),
    page: { ...open, roles: ['crew'], bio: 'Keeps the lights on and the guest list short.' },
  },
  'noor.h': {
    name: 'Noor Haddad',
    about: 'Second full administrator',
    permissions: everywhere('admin'),
    page: { ...open, roles: ['crew'], bio: 'Reads the small print so that nobody else has to.' },
  },
  'gus.m': {
    name: 'Gus Moreau',
    about: 'Moderates and reviews attendance',
    permissions: everywhere('moderation', 'attendance_review'),
    page: { ...open, roles: ['crew'] },
  },
  'cass.t': {
    name: 'Cass Tanaka',
    about: 'Edits a band’s page, may not answer its offers',
    follows: ['marisol'],
    page: { ...open, legacyTypes: ['artist'], bio: 'Drums in **Velvet Hinge**. I also fix the website.' },
  },
  'ruth.n': {
    name: 'Ruth Nakamura',
    about: 'Promoter of Loud Library',
    page: { ...open, roles: ['promoter'], bio: 'Quiet rooms, loud bands, back by ten.' },
  },
  'lena.w': {
    name: 'Lena Whitlock',
    about: 'Door staff for tonight’s show',
    page: { ...open, roles: ['crew'], bio: 'Left wrist, please.' },
  },
  'kit.a': {
    name: 'Kit Amadi',
    about: 'Sound engineer who also films',
    page: { ...open, roles: ['crew', 'sound_engineer', 'kx_tv_crew'], bio: 'Less of everything in the monitors.' },
  },
  'bea.o': {
    name: 'Bea Ortiz',
    about: 'Flyer artist',
    page: { ...open, roles: ['flyer_artist'], bio: 'Two inks, one photocopier, no regrets.' },
  },
  'omar.b': {
    name: 'Omar Bakri',
    about: 'Vendor coordinator and street team lead',
    permissions: everywhere('vendor_coordinator', 'street_team_lead'),
    page: { ...open, roles: ['crew', 'vendor_coordinator'], bio: 'I know where the folding tables are.' },
  },
};

/** Everybody follows Ines, who posts about coming shows. */
const host = 'ines.k';

/**
 * Every first name is paired with every last name, which makes 16 × 14 = 224 people. With
 * juno.park and marisol, lostproperty has 226 followers, so the "more than 200" in that person's
 * about depends on the length of these lists. The usernames that sample-lives.ts keeps online are
 * pairs from here too, so a removed name can leave one of them without an account.
 */
const crowd = {
  first: 'Ada Bo Cleo Dario Elif Finn Greta Hugo Isla Jonah Kaya Leo Mina Nico Orla Pax'.split(' '),
  last: 'Abara Birch Costa Dunn Engel Flores Gale Haas Ito Joss Kerr Lund Moss Nash'.split(' '),
};

/**
 * Makes person-juno-park from juno.park. Two usernames that differ only in a dot and a hyphen
 * would get the same id. The restriction of danab writes out such an id by hand, so it has to
 * follow any change here.
 */
export const sampleId = (username: string): string => `person-${username.replaceAll('.', '-')}`;

/**
 * Works only after the person has been added. For an unknown username it gives undefined, which
 * the cast hides from the type.
 */
export const samplePerson = (town: Town, username: string): Account => town.accounts.get(sampleId(username)) as Account;

/**
 * Stores one person as an account and a page, then adds the settings and follows that go with
 * them. The name, page and follows are taken out first, so that given holds only fields for the
 * account. It reads password, which is declared further down, so it can't be called while this
 * module is still loading.
 */
const seedPerson = (town: Town, username: string, { name, page, follows = [], ...given }: Sample): void => {
  const id = sampleId(username);
  // Most samples name no entry, so a person is let in unless the sample says otherwise.
  const entry = given.entry ?? 'accepted';
  // Only the two states before the email link was opened count as unconfirmed. Someone waiting for
  // review, declined or restricted has a verified address.
  const confirmed = entry !== 'email_needed' && entry !== 'email_sent';
  // The defaults come first and given last, so a sample can replace each of them, as theo.l does
  // with onboarded. An accepted account is 30 days old plus 7 for each character of the name,
  // which spreads the dates without a list: "Juno Park" has 9 characters and gives 30 + 63 = 93
  // days. Accounts in any other state are 2 days old.
  town.accounts.set(id, {
    id,
    username,
    email: `${username}@example.org`,
    password,
    created: town.clock.stamp(-(entry === 'accepted' ? 30 + 7 * name.length : 2) * 24 * hour),
    verified: confirmed,
    entry,
    permissions: [],
    preparation: { bio: '', shows: [] },
    onboarded: entry === 'accepted' || entry === 'restricted',
    ...given,
  });
  // The copy is shallow, so lists and objects inside page are stored as they were passed in. That
  // is why addPeople hands over a clone.
  town.profiles.set(id, { ...newPage(name), ...page });
  // Staff have already answered the questions that Crew HQ asks first.
  if (given.permissions?.length) {
    // Only people with permissions get this, so booker, who has none, stays without a borough. If
    // there are no boroughs at all, the name is empty.
    town.homes.set(id, { borough: boroughs[0]?.name ?? '', showOnProfile: false, revision: 1 });
    // Takes the version from the rule as it stands in this town, so the answer belongs to the
    // current rule and not to an older one.
    town.measurementChoices.set(id, { account: id, enabled: true, version: town.measurementRule.version });
  }
  // People who are not let in follow nobody. Everyone else follows the host first, and the
  // comparison keeps the host from following their own page. Somebody can be followed before they
  // are stored: juno.park comes before marisol in the table and follows her, so this relies on the
  // id alone. Leave the host out of a sample's follows, or the follow is made twice.
  if (entry === 'accepted')
    for (const other of [host, ...follows])
      if (other !== username) startFollowing(town, id, `profile:${sampleId(other)}`);
};

/** Hashing a password is slow on purpose, so all sample people share one hash. */
const password = sealed(samplePassword);

/** Adds a room's own sample people, by username. Those with an `about` are listed on the preview page. */
export const addPeople = (town: Town, people: Record<string, Sample>): void => {
  // People are added in the order of the table. The clone keeps later changes to a stored account
  // or page from reaching the shared samples, so that a second town starts from the same values.
  // It also means that a sample has to be plain data, because structuredClone throws on a
  // function.
  for (const [username, sample] of Object.entries(people)) seedPerson(town, username, structuredClone(sample));
};

/**
 * Adds the named people first and then the crowd, each of whom follows lostproperty as well as the
 * host.
 */
export const seedPeople = (town: Town): void => {
  addPeople(town, samplePeople);

  // The crowd's follow notices all go to this account.
  const star = sampleId('lostproperty');
  for (const first of crowd.first)
    for (const last of crowd.last) {
      // "Ada" and "Ito" give ada.ito, which is the form that sample-lives.ts uses for the people
      // it keeps online.
      const username = `${first}.${last}`.toLowerCase();
      // No entry is given, so they are all accepted. The empty about is what goOut later looks for
      // when it gives each of them one night out.
      seedPerson(town, username, {
        name: `${first} ${last}`,
        about: '',
        page: open,
        follows: ['lostproperty'],
      });
      // One notice for each person in the crowd, so 224 in all, which makes a long list to scroll
      // through. The named followers, juno.park and marisol, are not announced here.
      tell(town, {
        account: star,
        kind: 'notification',
        text: `@${username} follows you now.`,
        href: `#/profile/${username}`,
      });
    }
};
