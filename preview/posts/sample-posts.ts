/** What the sample people have posted: one post for every kind and every state. */
import type { Shot } from '../art/photos.ts';
import { homeScene } from '../sample/places.ts';
import { addPeople, open, sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { draftFields } from './drafts.ts';
import { creditsFrom } from './media.ts';
import { addPost, type StoredPost } from './posts.ts';
import { samplePicture } from './sample-media.ts';

/**
 * `shot` is no field of a post. It asks for a picture to be drawn, and writePosts takes it off
 * before the post is stored.
 */
type More = Partial<StoredPost> & { shot?: Shot };

/**
 * Publishers are written as a page's type and id with a colon between, the same form that page
 * photos use as their key.
 */
const hinge = 'artist:velvet-hinge';

/**
 * Position matters: the first entry becomes `post-1`, which is edited further down by that id. Put
 * new samples at the end, or the numbers shift. An entry with an id of its own still uses up its
 * number. Hours count back from the town's clock, so the order here is not the order in time.
 */
const samples: [username: string, hoursAgo: number, body: string, more?: More][] = [
  [
    'ines.k',
    5,
    'Doors tonight are ten minutes late because the piano is heavier than we remembered. **Thank you** for your patience and your backs.',
    { contentType: 'shows' },
  ],
  [
    'ines.k',
    50,
    'We are looking for two people who like lists and one person who likes ladders.',
    { contentType: 'opportunities' },
  ],
  ['marisol', 9, 'New song tonight. It has three chords and one of them is **a surprise**.', { contentType: 'music' }],
  ['marisol', 75, 'We found the missing pedal. It was on the pedalboard.', { audience: 'followers' }],
  [
    'mara.voss',
    20,
    'Prints from last weekend are up. If you are in one, it is yours.',
    {
      contentType: 'commerce',
      shot: 'crowd',
      bandId: 'kite-hospital',
      venueId: 'union-hall-9',
      photographerId: sampleId('mara.voss'),
      genres: ['Shoegaze'],
    },
  ],
  [
    'lostproperty',
    30,
    'Somebody left a crate of cumbia on the 14 bus. You know what happens next.',
    { contentType: 'music' },
  ],
  ['juno.park', 44, 'To the person who gave me their spare ear plugs: I owe you a chorus.'],
  [
    'sol',
    120,
    'The community rules now fit on one page. Read them out loud once, they rhyme.',
    { contentType: 'editorial' },
  ],
  [
    'marisol',
    3,
    'The record is mixed. Nine songs, one sneeze we could not get rid of. It comes out when the sleeves are dry, and you will hear it here first.',
    { publisher: hinge, contentType: 'music', shot: 'singer', bandId: 'velvet-hinge', credit: 'Cass’s cousin' },
  ],
  [
    'cass.t',
    58,
    'Port Ellery, we are coming. We need one floor and four towels.',
    { publisher: hinge, contentType: 'shows', sceneId: 'scene-port-ellery' },
  ],
  [
    'ines.k',
    26,
    'The third step has been fixed. You will have to trip over something else now.',
    { publisher: 'venue:corner-cellar' },
  ],
  [
    'rafa.d',
    66,
    'Saturdays in spring are open. Send one song, not your best one: the one you like playing.',
    { publisher: 'promoter:the-saturday-committee', contentType: 'opportunities' },
  ],
  [
    'dev.p',
    37,
    'Found after Saturday: one scarf, two left gloves, a cable that is better than ours.',
    { contentType: 'media', shot: 'hands' },
  ],
  ['nadia.p', 14, 'Listening evening at mine. Bring one record and your own mug.'],
  ['juno.park', 200, 'Note to self: the left speaker is the good one.', { audience: 'only_you' }],
  ['booker', 90, 'Does anybody know whose amp I have been carrying around since Tuesday?', { sceneId: '' }],
  ['booker', 140, 'Here is the door code for the practice rooms, everybody.', { id: 'post-hidden', hidden: true }],
  ['lou.b', 18, 'Tickets, tickets, tickets. Write to me.', { id: 'post-held' }],
  [
    'remy.c',
    100,
    'Two tickets for Sunday going cheap. Serious offers only.',
    { id: 'post-resale', contentType: 'commerce' },
  ],
];

/**
 * People come first, then their posts, then the edit of `post-1` and the draft. The edit needs the
 * post to be stored already.
 */
export const writePosts = (town: Town): void => {
  // One of these two may not post and the other cannot publish, yet both have a sample post. That
  // works because the posts below go in through addPost directly, not through a member's request.
  addPeople(town, {
    'lou.b': { name: 'Lou Baptiste', about: 'May not post; one post is held back', postingClosed: true, page: open },
    'remy.c': {
      name: 'Remy Chen',
      about: 'Changed address, not confirmed yet: cannot publish',
      verified: false,
      page: open,
    },
  });
  // A row without a fourth entry gets an empty object, so taking it apart works for the short rows
  // too.
  for (const [index, [username, hoursAgo, body, { shot, ...more } = {} as More]] of samples.entries()) {
    const id = `post-${index + 1}`;
    const account = sampleId(username);
    const at = town.clock.now() - hoursAgo * hour;
    // Worked out once from the entry's own fields and used twice, so that a post and its picture
    // carry the same credits.
    const credits = creditsFrom(town, more);
    // Drawn only for entries with a `shot`, and before the post, which needs the picture's id and
    // revision. The fifth entry gets `post-5-photo`.
    const photo = shot && samplePicture(town, { id: `${id}-photo`, account, at, shot, credits });
    // The revision is noted along with the id, so the post records which state of the picture it
    // was written with.
    const attached = photo && { mediaId: photo.id, mediaRevision: photo.revision };
    // The order of the spreads decides. `more` can replace the numbered id and the home scene,
    // even with an empty scene as in one of the booker's posts. The finished credits then replace
    // the raw ones, and the attachment comes last.
    addPost(town, { id, account, at, body, sceneId: homeScene, ...more, ...credits, ...attached });
  }
  // The post is five hours old and the change four, so the edit falls after the publishing.
  // Revision 2 goes with this single change.
  const changeLog = [{ at: town.clock.stamp(-4 * hour), fields: ['body', 'contentType'] }];
  // Changes the stored post in place. Were there no `post-1`, the empty object would take the
  // change and nothing would be stored.
  Object.assign(town.posts.get('post-1') ?? {}, { revision: 2, changeLog });

  // Only the body is given. The draft is kept in the shape that draftFields returns.
  const fields = draftFields(town, { body: 'Darkroom evening: bring a roll you have been afraid of.' });
  const updated = town.clock.stamp(-28 * hour);
  // The key and the `id` inside must be the same. Unlike the posts, a draft is stored by hand
  // here, with its revision and time written out.
  town.postDrafts.set('draft-darkroom', {
    id: 'draft-darkroom',
    account: sampleId('mara.voss'),
    revision: 2,
    updated,
    fields,
  });
};
