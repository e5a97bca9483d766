/** What people have done with the sample shows: saved them, changed them, loved them, reported mistakes. */
import type { GoingPlan } from '../../site/records/show-answers.ts';
import { startFollowing } from '../account/follow-graph.ts';
import { bytesOf, type Clip } from '../art/films.ts';
import { fillAlbum } from '../posts/sample-media.ts';
import { hour } from '../server/clock.ts';
import { keyOf } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { StoredFeatureRequest } from '../shows/feature-requests.ts';
import { setSave } from '../shows/saves.ts';
import { recordEdit } from '../shows/show-edits.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { sampleId } from './sample-people.ts';

/**
 * By username, turned into account ids when the saves are made. The tests count the list of
 * juno.park, so adding or removing a show there changes the expected numbers.
 */
const saved: Record<string, string[]> = {
  'juno.park': [
    'rust-carnival',
    'doom-dumplings',
    'second-hand-moon',
    'rooftop-demonstration',
    'kite-hospital-in-daylight',
    'the-apology-recital',
    'last-warm-night',
    'four-songs-two-hours',
    // A show whose listing was removed.
    'porch-show-no-3',
  ],
  'mara.voss': ['rust-carnival', 'doom-dumplings', 'exit-sign'],
  'nadia.p': ['trio-in-the-vault'],
  'theo.l': ['cumbia-on-the-pier'],
};

/**
 * Everybody here plans to go to rust-carnival and is also followed by juno.park. The audiences
 * differ, so that her view meets plans open to everyone, to followers and to nobody else.
 */
const going: [username: string, audience: GoingPlan['audience']][] = [
  ['marisol', 'everyone'],
  ['mara.voss', 'everyone'],
  ['lostproperty', 'everyone'],
  ['ines.k', 'followers'],
  ['dev.p', 'everyone'],
  ['sol', 'only_you'],
];

/**
 * Hands recordEdit the old show and a changed copy, so that it can compare the two. An id that the
 * town does not have is passed over in silence.
 */
const change = (town: Town, id: string, next: Partial<ShowRecord>): void => {
  const show = town.shows.get(id);
  if (show) recordEdit(town, show, { ...show, ...next });
};

/** The carnival has every fact that a show can have. */
const prepareCarnival = (town: Town): void => {
  const show = town.shows.get('rust-carnival');
  if (!show) return;
  // The offset stays 0 for owl-tax too, although it plays from 23:10 to 00:15: an end earlier than
  // the start already means the next day.
  const at = (artistId: string, time: string, end: string, dayOffset = 0) => ({ artistId, time, end, dayOffset });
  const exception = (state: 'yes' | 'provided', detail: string) => ({
    state,
    detail,
    source: 'K.X Presents',
    sourceUrl: '',
    confirmed: town.clock.day(-2),
  });
  // Puts a new object into the map, without recordEdit, so these facts are not entered as an edit.
  // Whoever took the show out of the map before this still holds the one without them.
  town.shows.set(show.id, {
    ...show,
    annualSeries: 'rust-carnival',
    aliases: ['Carnival of Rust', 'the Tin night'],
    flyerCredit: {
      name: 'Scissor Ruth',
      url: 'https://scissor-ruth.example/',
      caption: 'Cut from one sheet, photocopied until it shook.',
    },
    publicSchedule: {
      approvedAt: town.clock.stamp(-30 * hour),
      items: [
        at('gravel-psalm', '20:00', '20:40'),
        at('the-long-receipts', '21:00', '21:45'),
        at('brass-knuckle-lunch', '22:05', '22:50'),
        at('owl-tax', '23:10', '00:15'),
      ],
    },
    policies: {
      entranceAccess: exception('yes', 'Through the yard, follow the fire barrels'),
      parkingTransit: exception('provided', 'The last bus leaves Signal Street at 12:40 AM'),
    },
  });
};

/**
 * The order counts: the carnival is completed before anybody saves it, and the two shows are
 * changed only after the saves.
 */
export const seedScene = (town: Town): void => {
  fillAlbum(town);
  prepareCarnival(town);
  for (const [username, shows] of Object.entries(saved))
    for (const show of shows) setSave(town, sampleId(username), show, true);
  for (const [username, audience] of going) {
    const account = sampleId(username);
    startFollowing(town, sampleId('juno.park'), `profile:${account}`);
    // The key joins person and show, so each has one plan for the carnival. Naming somebody twice
    // in `going` would keep only the later audience.
    town.plans.set(keyOf(account, 'rust-carnival'), {
      account,
      show: 'rust-carnival',
      going: true,
      audience,
      revision: 1,
    });
  }
  // Changed after they were saved, so that those members are notified.
  change(town, 'doom-dumplings', { doorsTime: '19:30', showTime: '20:30' });
  // Only the doors move here, while the change above moves both doors and start.
  change(town, 'rooftop-demonstration', { doorsTime: '20:30' });

  // The common ground of the four requests below, each of which spreads it and then overrides
  // fields. The spread is shallow: requests that give no `media` or `previousRequests` of their
  // own share these very objects, so a change has to replace them, not write into them.
  const request: StoredFeatureRequest = {
    state: 'draft',
    revision: 3,
    previousRequests: [],
    media: {},
    mode: 'feature',
    note: '',
  };
  // The clip's name serves as both the key to its bytes and the name of the file.
  const film = (clip: Clip) => ({ filename: `${clip}.mp4`, mime: 'video/mp4', bytes: bytesOf(clip) });
  // The one request with a history: revision 1 was answered with a remark, and the present
  // revision 3 is approved with both films.
  town.featureRequests.set('rust-carnival', {
    ...request,
    media: { main: film('carnival'), additional: film('wheel') },
    previousRequests: [{ revision: 1, decision: 'Lovely, but the clip was upside down.' }],
    state: 'approved',
    decision: 'Up it goes. Thank you for turning it around.',
  });
  town.featureRequests.set('family-reunion', {
    ...request,
    state: 'submitted',
    media: { main: film('skates') },
    note: 'The choir of cousins, please.',
  });
  // Approved without any film, so whatever shows an approved request has to cope with empty media.
  town.featureRequests.set('cumbia-on-the-pier', {
    ...request,
    state: 'approved',
    decision: 'Yes. We are working out where the van goes.',
  });
  town.featureRequests.set('carpet-sample-sale', {
    ...request,
    state: 'declined',
    decision: 'Send a clip with less strobe.',
  });
};
