/** The sample promoters and partners in their own words, with a credit in every state. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { OrganizationRecord } from '../../../site/records/organization-records.ts';
import type { Shot } from '../../art/photos.ts';
import { samplePicture } from '../../posts/sample-media.ts';
import { homeScene } from '../../sample/places.ts';
import { slug } from '../../sample/roster.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { identityOf } from './organizations.ts';
import { putCredit, type StoredCredit } from './organizer-credits.ts';

/**
 * Fields to lay over a record. `shots` is kept apart because its two entries, banner first, must
 * become stored pictures before a record can name them.
 */
type Sample = Partial<OrganizationRecord> & { shots?: [banner: Shot, logo: Shot] };

/**
 * The keys have to equal the organizers' record ids, since `seed` looks the samples up by them.
 */
const promoters: Record<string, Sample> = {
  'the-saturday-committee': {
    bio: 'Six friends who could never agree on where to go on a Saturday, and so began to put the shows on themselves.\nEvery band is paid, every door says its price, and the last song ends before the last bus.',
    genres: ['Cumbia', 'Soul', 'Dance punk', 'Brass'],
    serviceArea: 'Both banks of the river',
    links: ['https://the-saturday-committee.example/minutes'],
    contacts: { booking: sampleId('rafa.d'), press: '', support: '', management: '' },
    shots: ['crowd', 'singer'],
  },
  'k-x-presents': {
    bio: 'The house’s own nights: new bands early in the week, old friends late in it.',
    genres: ['Indie rock', 'Post-punk'],
    shots: ['stage', 'hands'],
  },
  'loud-library': {
    bio: 'All-ages shows run by librarians. Please do not keep your voice down.',
    genres: ['Emo', 'Math rock', 'Hip hop'],
    shots: ['room', 'drummer'],
  },
  'good-neighbor-noise': {
    bio: 'Very heavy music, and a note through every door on the street beforehand.',
    genres: ['Doom', 'Noise'],
  },
  'kitchen-table-booking': {
    bio: 'Small rooms, quiet songs, one shared calendar on a fridge.',
    genres: ['Folk', 'Jazz'],
  },
};

/**
 * Keyed by display name, unlike the promoters. The slug of the name becomes the record's id, and
 * the `partner:` pages in the credits below must match it.
 */
const partners: Record<string, Sample> = {
  'Valley Free Radio': {
    bio: 'Ninety watts of whatever somebody brought in.',
    partnerType: 'publisher',
    shots: ['hands', 'room'],
  },
  'Earplug Aid': { bio: 'Free ear plugs at every door that asks.' },
  'Late Bus Alliance': { bio: 'Campaigns for one more bus after the encore.', partnerType: 'other' },
  'Stub & Stamp': {
    bio: 'Tickets with the fee printed on the front.',
    partnerType: 'ticket_provider',
    supportUrl: 'https://stub-stamp.example/help',
  },
};

/** `moved`: the credit is for an earlier date of the show. */
const credits: [
  show: string,
  page: string,
  role: string,
  state: StoredCredit['state'],
  reason: string,
  moved?: true,
][] = [
  [
    'exit-sign',
    'promoter:the-saturday-committee',
    'co_promoter',
    'pending',
    'You are lending us the lights and half of the street team.',
  ],
  ['rooftop-demonstration', 'promoter:the-saturday-committee', 'co_promoter', 'accepted', 'You found the roof.', true],
  [
    'same-amp-new-year',
    'promoter:the-saturday-committee',
    'presenter',
    'declined',
    'Would you like your name on top of this one?',
  ],
  ['exit-sign', 'promoter:loud-library', 'co_promoter', 'removed', 'For the matinee that we have since dropped.'],
  ['night-bus', 'partner:late-bus-alliance', 'community_partner', 'accepted', 'They run the bus.'],
  ['rust-carnival', 'partner:valley-free-radio', 'media_partner', 'accepted', 'Live on air from ten.'],
];

/**
 * Writes into the given record and returns the same object, so organizers are changed where they
 * stand and new partner records can be stored directly.
 */
const dress = (town: Town, record: OrganizationRecord, { shots, ...words }: Sample): OrganizationRecord => {
  // Makes one picture and returns its id, such as `loud-library-banner` for the 1500 by 600 banner
  // of `loud-library`.
  const picture = (name: string, shot: Shot, width: number, height: number) =>
    samplePicture(town, { id: `${record.id}-${name}`, account: sampleId('noor.h'), shot, width, height }).id;
  // The website is built from the id and comes after the sample's words, so it would win over one
  // given there. Without `shots` the picture and credit fields stay as they were.
  return Object.assign(record, words, {
    website: `https://${record.id}.example/`,
    ...(shots && {
      banner: picture('banner', shots[0], 1500, 600),
      photo: picture('logo', shots[1], 480, 480),
      bannerCredit: 'Dev Okafor',
      photoCredit: 'Dev Okafor',
    }),
  });
};

/**
 * Needs the organizers and shows to be in the town already; the partner pages are made here.
 */
export const seed = (town: Town): void => {
  // An organizer without a sample still gets its website.
  for (const record of town.organizers.values()) dress(town, record, promoters[record.id] ?? {});
  for (const [name, sample] of Object.entries(partners))
    town.partnerPages.set(slug(name), dress(town, { id: slug(name), name, sceneId: homeScene }, sample));
  // Comes after the loop above, so that the identity is taken from the record as already dressed.
  // The stamp lies forty days before the town's clock.
  town.representations.set('promoter:the-saturday-committee', {
    at: town.clock.stamp(-40 * 24 * hour),
    reason: 'Rafa answered from the address on their own site.',
    representativeId: sampleId('rafa.d'),
    evidence: ['https://the-saturday-committee.example/minutes'],
    confirmed: true,
    identity: identityOf(town.organizers.get('the-saturday-committee') as OrganizationRecord),
    revision: 1,
  });

  const proposer = sampleId('ines.k');
  // Every organizer named on a show gets an accepted credit for its present date, so these are
  // public from the start unless the show is a teaser.
  for (const { id: show, date, organizerIds } of town.shows.values())
    for (const [turn, id] of organizerIds.entries()) {
      // The first organizer has turn 0 and becomes the presenter; the second and later ones are
      // co-promoters.
      const role = turn ? 'co_promoter' : 'presenter';
      putCredit(town, {
        show,
        date,
        role,
        proposer,
        page: `promoter:${id}`,
        state: 'accepted',
        reason: 'Booked and promoted by your team.',
      });
    }
  // Runs after the booked credits on purpose of order: where a row names the same show and page,
  // `putCredit` replaces the accepted credit and the row's state stands, with revision 2.
  for (const [show, page, role, state, reason, moved] of credits) {
    const { date = '' } = town.shows.get(show) ?? {};
    // A moved credit is dated seven days before its show. The accepted one on
    // `rooftop-demonstration` therefore shows as stale to the managers and stays off the public
    // credits.
    putCredit(town, { show, page, role, state, reason, proposer, date: moved ? dayAfter(date, -7) : date });
  }
};
