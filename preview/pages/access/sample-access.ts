/** Sample pages of every kind, and a request and an invitation in every state. */
import type { PageAction, PageKind } from '../../../site/records/page-team-records.ts';
import type { Account } from '../../account/people.ts';
import { hangPhoto } from '../../art/darkroom.ts';
import type { Shot } from '../../art/photos.ts';
import { addPost } from '../../posts/posts.ts';
import { homeScene } from '../../sample/places.ts';
import { slug } from '../../sample/roster.ts';
import { addPeople, open, sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { join } from '../teams.ts';
import { type Claim, type ClaimDecision, decideClaim, moveClaim, openClaim } from './claims.ts';
import { invite, moveInvitation } from './invitations.ts';
import { recordChange, setArchived } from './membership.ts';

/**
 * The order is fixed, so a brand with categories but no photo holds the shot's place with
 * undefined, as Broken String Jewelry does.
 */
type Brand = [kind: PageKind, name: string, bio: string, shot?: Shot | undefined, categories?: string[]];

/**
 * The key of each page comes from its kind and the slug of its name. The teams, requests and
 * invitations below name these pages by literal keys such as `service:boiler-room-b`, so a renamed
 * brand needs the same change there.
 */
const brands: Brand[] = [
  [
    'vendor',
    'Spin Cycle Press',
    'Risograph prints and photo zines.\nMade in the back of a laundromat, so everything smells clean.',
    'hands',
    ['Prints', 'Zines'],
  ],
  ['vendor', 'Encore Dumplings', 'Steamed during the opener, sold out by the headliner.', 'crowd', ['Food']],
  ['vendor', 'Broken String Jewelry', 'Rings and chains from strings that died on stage.', undefined, ['Jewelry']],
  ['media_team', 'Third Row Films', 'Three cameras, one of them always pointed at the drummer.', 'drummer'],
  ['media_team', 'The Morvane Feedback', 'A monthly paper about last month’s noise.'],
  ['service', 'Boiler Room B', 'Two live rooms and a tape machine that likes to be asked nicely.', 'room'],
  ['service', 'Van With No Name', 'Backline and a driver who has heard it all.'],
  ['service', 'Wet Ink Shirts', 'Screen printing, fifty shirts by Friday.', 'stage'],
  ['service', 'Carpet Wall Rehearsals', 'Closed when the carpet was found to be load-bearing.'],
];

const editing: PageAction[] = ['organization.edit', 'organization.publish'];
/**
 * Ownership is an action of its own beside managing. Hugo Lund's row below has all of these but
 * the last, which makes him a manager whom the owner can still offer the page to.
 */
const owning: PageAction[] = [...editing, 'organization.manage', 'organization.owner'];

/**
 * The role is only a label; what a person may do follows from the actions. Two people at Boiler
 * Room B are called Manager, but only the one with `owning` is an owner.
 */
const teams: [username: string, page: string, role: string, actions: PageAction[]][] = [
  ['mara.voss', 'vendor:spin-cycle-press', 'Representative', owning],
  ['ada.birch', 'vendor:spin-cycle-press', 'Member', []],
  ['remy.s', 'service:boiler-room-b', 'Manager', owning],
  ['hugo.lund', 'service:boiler-room-b', 'Manager', [...editing, 'organization.manage']],
  ['isla.moss', 'service:boiler-room-b', 'Member', ['organization.edit']],
  ['remy.s', 'service:carpet-wall-rehearsals', 'Manager', owning],
  // Nobody owns this one.
  ['remy.s', 'media_team:third-row-films', 'Member', editing],
];

/**
 * Stores the pages first, then their teams, then a post in the name of one of them, so that
 * whatever refers to a page finds it there.
 */
const seedPages = (town: Town): void => {
  for (const [seed, [kind, name, bio, shot, categories]] of brands.entries()) {
    const id = slug(name);
    // The seed is the row's position plus 800, counting rows without a photo too: Encore Dumplings
    // gets 801 and Third Row Films 803. A row inserted higher up therefore changes the seeds of
    // all later photos.
    const picture =
      shot && hangPhoto({ shot, seed: seed + 800, width: 640, height: 427 }, `/community/media/brand-${id}`);
    const links = [`https://${id}.example/`];
    // Absent values leave the field out instead of storing undefined. Without a `photoUrl`,
    // `identityOf` gives the page no image.
    const more = { ...(picture && { photoUrl: picture.src }), ...(categories && { categories }) };
    // The same form of key and the same first revision as in `createPage`, so these pages are
    // found like newly published ones.
    town.brandPages.set(`${kind}:${id}`, { name, bio, links, sceneId: homeScene, revision: 1, ...more });
  }
  for (const [username, page, role, actions] of teams)
    join(town, { account: sampleId(username), page, role, positions: [], actions });
  addPost(town, {
    id: 'post-boiler-room',
    account: sampleId('remy.s'),
    publisher: 'service:boiler-room-b',
    sceneId: homeScene,
    body: 'The tape machine is back from the doctor. Two free Sundays left this month.',
    at: town.clock.now() - 400 * hour,
  });
};

/**
 * Remy is the only person added here. The others, such as Harriet and Sol, must be in the town
 * before this runs. Within it, people come before pages, and pages before the requests and
 * invitations that name them.
 */
export const seed = (town: Town): void => {
  addPeople(town, {
    'remy.s': {
      name: 'Remy Sandoval',
      about: 'Runs a studio: page teams, requests and work inquiries in every state',
      page: { ...open, bio: 'I turn things down so that u can hear them.' },
    },
  });
  seedPages(town);
  // The cast hides a missing account: a wrong username gives undefined here and fails only where
  // the account is used, as at `remy.id`.
  const person = (username: string) => town.accounts.get(sampleId(username)) as Account;
  const remy = person('remy.s');
  const harriet = person('harriet');

  // Opens a claim with a fixed id. A page given as a kind alone, such as `artist`, has no part
  // after the colon, so the claim names no page and stands for a new one. The fields in `more`
  // come last and replace the defaults.
  const request = (id: string, username: string, page: string, statement: string, more: Partial<Claim> = {}) => {
    const [kind, pageId] = page.split(':') as [PageKind, string?];
    // Spaces the requests seven hours apart by the number of claims already in the town: 100 hours
    // ago with none, 93 with one, 16 with twelve. From fifteen claims on, the result would lie in
    // the future (100 − 105 = −5), so a longer list needs other numbers.
    const created = town.clock.stamp(-(100 - town.claims.size * 7) * hour);
    return openClaim(town, {
      id: `claim-${id}`,
      account: sampleId(username),
      kind,
      ...(pageId && { page }),
      statement,
      created,
      ...more,
    });
  };
  // Harriet takes each decision. The approved actions matter for the approval below, which asks
  // for editing and publishing but is granted editing only, as its reason says.
  const decide = (claim: Claim, decision: ClaimDecision['decision'], reason: string) =>
    decideClaim(town, harriet, claim, { decision, reason, approvedActions: ['organization.edit'] });
  const asks = { requestedActions: editing };

  decide(
    request('denied', 'remy.s', 'promoter:good-neighbor-noise', 'I lent them a cable once.', asks),
    'deny',
    'A cable is not a connection. Ask them to invite u.',
  );
  // The requester ends this one himself, so it is moved with his id instead of going through
  // `decide`.
  moveClaim(
    town,
    request('withdrawn', 'remy.s', 'artist:owl-tax', 'I stood in on one tour.'),
    'withdrawn',
    remy.id,
    'Withdrawn by the requester.',
  );
  decide(
    request('approved', 'remy.s', 'artist:sleeper-train', 'I play the sequencer and keep the timetable.', {
      ...asks,
      positions: ['Keys / synth'],
    }),
    'approve',
    'The band confirmed it. Publishing stays with them for now.',
  );
  decide(
    request('changes', 'remy.s', 'service:van-with-no-name', 'It is my van.', { ...asks, requestType: 'represent' }),
    'changes',
    'Add a link that shows your name beside the van’s.',
  );
  // The status in `more` replaces the one that a new claim would get. The page suits a recovery,
  // because nobody on its team holds the owner action.
  request('draft', 'remy.s', 'media_team:third-row-films', 'The founder moved away and left me the batteries.', {
    requestType: 'recovery',
    status: 'requested',
  });
  request(
    'member',
    'cleo.dunn',
    'artist:paper-lanterns',
    'I am the second of the three guitars.\nMy name is in the liner notes.',
    {
      ...asks,
      positions: ['Guitar', 'Backup vocals'],
      evidenceLinks: ['https://paper-lanterns.example/about'],
    },
  );
  request('venue', 'dario.engel', 'venue:greenhouse-3', 'I water the ferns and book the bands.', {
    requestedActions: owning,
    requestType: 'represent',
    relationship: 'manager',
  });
  // Given to `createPage`, this proposal makes a local band: the hometown is `MV`, and without a
  // `sceneId` the home scene applies.
  request('new-page', 'elif.gale', 'artist', 'We played our first show last week.', {
    requestedActions: owning,
    proposed: {
      name: 'Municipal Swans',
      bio: 'Graceful above, frantic below.',
      hometown: 'MV',
      genres: ['Dream pop'],
      links: ['https://municipal-swans.example/'],
    },
  });
  request('correction', 'finn.haas', 'artist:marrow', 'They play three songs per set now.', {
    requestType: 'correction',
  });
  request('archival', 'greta.ito', 'vendor:broken-string-jewelry', 'Guitarists have become careful. We are closing.', {
    requestType: 'deletion',
  });

  // These ask for membership only, so they can be approved in a batch.
  request(
    'named',
    'orla.ito',
    'artist:paper-lanterns',
    'I am the third of the three guitars. The page can stay as it is.',
  );
  request('helper', 'mina.lund', 'venue:greenhouse-3', 'I sweep up the petals on Sundays.');

  const studio = 'service:boiler-room-b';
  const reason = 'Takes the weekend sessions.';
  // Repeats the steps of the `invite` operation in team-routes.ts: the invitation comes first
  // because the claim has to carry its id, and the entry in the team's history follows. All three
  // use the same reason.
  const { id: invitationId } = invite(town, remy, {
    id: 'invitation-review',
    account: sampleId('kaya.joss'),
    page: studio,
    reason,
    actions: ['organization.edit'],
    state: 'review_pending',
  });
  request('invited', 'kaya.joss', studio, reason, {
    requestedActions: ['organization.edit'],
    invitedBy: remy.id,
    invitationId,
  });
  recordChange(town, studio, remy, 'invite', `@kaya.joss: ${reason}`);
  // Both offers come from Remy, the studio's owner, and go to people who are on its team without
  // owning it, as the `transfer` operation requires.
  const handOver = { page: studio, purpose: 'ownership', fromOwner: remy.id } as const;
  moveInvitation(
    invite(town, remy, { ...handOver, account: sampleId('isla.moss'), reason: 'U know where the fuses are.' }),
    'declined',
  );
  invite(town, remy, {
    ...handOver,
    id: 'invitation-ownership',
    account: sampleId('hugo.lund'),
    reason: 'I want one summer off.',
  });
  recordChange(town, studio, remy, 'transfer', '@hugo.lund: I want one summer off.');
  // Remy stays the owner of this archived page, which shows the case where a last owner may leave
  // without a transfer.
  setArchived(town, 'service:carpet-wall-rehearsals', true, person('sol'), 'The building is closed.');
};
