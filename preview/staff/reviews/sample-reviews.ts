/** Requests of the sample scene: two pages of applicants, photographers who wait, and a decision of every kind. */
import { keysOf, pageActions } from '../../../site/pages/shared/page-vocabulary.ts';
import { type Account, withUsername } from '../../account/people.ts';
import { publish } from '../../account/portfolio.ts';
import { openClaim } from '../../pages/access/claims.ts';
import { creditedTo, samplePicture, shots } from '../../posts/sample-media.ts';
import { addPeople, everywhere, open, type Sample, sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { appealAgainst } from './own-reviews.ts';
import { everyRequest } from './queues.ts';
import { accountKey, profileKey, receiveRequest } from './review-files.ts';

/** A line of each is "Name|what they say about themselves". */
const namesAndBios = (lines: string) => lines.split('\n').map((line) => line.split('|') as [name: string, bio: string]);

/**
 * Each line needs its bar, even with nothing after it: `Farid Noor|` gives an empty bio, while a
 * line without a bar would give undefined, which the cast hides. There are 21 lines, one more than
 * the twenty requests on a page of the queue.
 */
const applicants =
  namesAndBios(`Amara Quist|My sister drums in Owl Tax and I am tired of hearing about shows afterwards.
Benji Roth|I do sound at a church and would like to hear something louder.
Carys Webb|Found a flyer in a library book. Went. Want more.
Desmond Achterberg-Villanueva|Back in Morvane after nine years. Is Union Hall 9 still sticky?
Edie Marsh|I screenprint shirts in my kitchen.
Farid Noor|
Gwen Tully|Night nurse. I can only come on Tuesdays, but I come every Tuesday.
Hal Brennan|My band has two songs and needs to see how it is done.
Ione Park|Juno is my cousin and said to write that.
Joaquin Sol|I have a van.
Kit Lowell|Zine maker, looking for things to write about.
Lupe Ortega|All-ages shows for me and my kid, who likes drums.
Milo Stroud|I was at the Kite Hospital daylight show that did not happen.
Nia Okoro|College radio, Thursday mornings.
Oona Fern|I would like to dance where nobody films it.
Pim de Waal|Exchange student until June.
Rosa Lindt|I run the laundromat next to Corner Cellar and hear it all anyway.
Sami Kader|Oud player. Curious about noise.
Tess Ainsley|Just moved here. Know nobody. Own earplugs.
Uri Vance|Tape collector.
Vera Holm|I want to help at the door.`);

/** The number of applicants. If it exceeds the sample, people in it are repeated. */
const wanted = Math.max(Number(process.env.APPLICANTS ?? 0), applicants.length);

/**
 * The fan type comes first and is approved, the photographer type second and pending; the tests
 * rely on these positions. Only the first space of a name becomes a hyphen in the link, so `Anouk
 * Ravel` gives `anouk-ravel`, and a name of three words would keep a space.
 */
const photographer = (name: string, about: string, bio: string): Sample => ({
  name,
  about,
  page: {
    bio,
    types: ['fan', 'photographer'],
    reviews: [
      { type: 'fan', status: 'approved' },
      { type: 'photographer', status: 'pending' },
    ],
    portfolio_links: [`https://photos.example.org/${name.toLowerCase().replace(' ', '-')}`],
  },
});

/** An evening class in photography that applied in one night, which fills a second page of profiles. */
const eveningClass = namesAndBios(`Alma Reyk|Stage left, every week. My knees know the Anvil Room floor.
Boris Tell|Black and white, no flash, and I stay for the load-out.
Cora Wynn|I shoot drummers. Somebody has to.
Dag Holt|Two seasons of band portraits in parking lots.
Esme Rudd|Hands, pedals, set lists on the floor.
Flint Yao|35 mm, one roll a night. I choose my moments.
Gita Varr|I photograph the crowd from behind, so nobody has to pose.
Hank Ober|Long exposures of loud rooms.
Ilse Quast|I worked ten years for a paper that closed. Still have the lenses.
Jory Zell|Mostly merch tables and the people behind them.
Kira Ude|Backstage, with permission, never during the argument.
Lars Eben|Every flyer wall in Morvane, once a month since 2021.
Mina Xu|Instant film. The band keeps the second picture.
Ned Ives|I know the lights at Union Hall 9 because I hung them.
Opal Jarr|Concert pictures for people who need large type: bold and simple.
Per Ulm|Beginner. I ask before I post.
Runa Ekk|Singers between two lines, when they breathe.
Saul Yost|I carry a ladder.`);

/** The bands of one tape label: with them the access queue, and their sender's own reviews, have a second page. */
const roster = namesAndBios(`Attic Ferns|Two sisters and a harmonium. One tape, recorded upstairs.
Bus Replacement|Songs about waiting, written while waiting.
Cold Laundry|Minimal synth from the basement of a laundromat.
Dial Tone Choir|Nine voices and an answering machine.
Eel Season|Surf rock for a river.
Foghorn Lessons|Brass trio. They have played outdoors only.
Gravel Waltz|Slow country, fast endings.
Hotel Pencil|Every song is shorter than its title.
Idle Crane|Drone duo from the harbor, with a real crane on one track.
Jam Jar Moths|Toy instruments, played seriously.
Kettle Logic|Math rock that stops when the water boils.
Lost Mitten|Children’s songs for grown people.
Minor Roadworks|Punk from the night shift of the road crew.
Night Ferry Club|Dance music at 98 beats a minute.
Overdue Books|Three librarians. Quiet until the chorus.
Pocket Quarry|Noise made of stones, and one very good ballad.`);

/**
 * Keeps the first word and the first letter of the second: `Amara Quist` becomes `amara.q` and
 * `Pim de Waal` becomes `pim.d`. Nothing checks for duplicates, so two names that shorten alike
 * would share a username.
 */
const usernameOf = (name: string): string => name.toLowerCase().replace(/ (.).*/, '.$1');

/**
 * The keys are usernames. Pia and Emil each hold only part of the staff's permissions, and the
 * tests count on Emil being refused the access queue. Lou is already denied here, and `seed`
 * writes the file that goes with it.
 */
const people: Record<string, Sample> = {
  'pia.v': {
    name: 'Pia Varga',
    about: 'Reviews profiles and page access, reads no cases',
    permissions: everywhere('profile_approval', 'page_approval'),
    page: { ...open, roles: ['crew'] },
  },
  'emil.s': {
    name: 'Emil Sandor',
    about: 'Answers private cases, and nothing else',
    permissions: everywhere('submissions'),
    page: { ...open, roles: ['crew'] },
  },
  'lou.t': { name: 'Lou Tremaine', about: 'Was declined and has appealed', entry: 'denied' },
  'wim.o': { name: 'Wim Oster', about: 'Runs a tape label; sixteen band pages wait for review' },
  'anouk.r': photographer('Anouk Ravel', 'Waits for her photographer profile', 'Film only. I develop in the bathtub.'),
  'ty.b': photographer('Ty Bellamy', '', 'Phone photos, but good ones.'),
  'zora.k': photographer('Zora Kline', '', 'Ten years of sports. Bands hold still by comparison.'),
};

/**
 * Priya, Wren, Callum, Theo, Rexh, Otis and Booker are not added here, so they have to be in the
 * town beforehand. Within the function people come before their files, and decisions before the
 * appeal against one.
 */
export const seed = (town: Town): void => {
  const ago = (hours: number) => town.clock.stamp(-hours * hour);
  // Opens the file of an account or, with `type`, of one of its profile types. Call it before
  // anything is put in the history: on a file that has some, `receiveRequest` adds a `resubmitted`
  // entry and drops the appeal.
  const received = (username: string, hours: number, type?: string) => {
    const id = sampleId(username);
    return receiveRequest(town, type ? profileKey(id, type) : accountKey(id), id, ago(hours));
  };
  // Receives the request twenty hours before deciding it: Theo's, decided 5 hours ago, came in 25
  // hours ago. Only the file is written, so the state of the account or profile must already agree
  // with the decision. Harriet signs for profile types and Sol for accounts.
  const decided = (
    username: string,
    hours: number,
    decision: string,
    memberMessage: string,
    reason: string,
    type?: string,
  ) =>
    received(username, hours + 20, type).history.push({
      action: 'decided',
      decision,
      memberMessage,
      reason,
      at: ago(hours),
      actor: sampleId(type ? 'harriet' : 'sol'),
    });
  // The cast hides a username that is not in the town, so ask only for people who are.
  const person = (username: string) => withUsername(town, username) as Account;
  addPeople(town, people);

  received('priya.n', 76);
  for (let at = 0; at < wanted; at++) {
    // Past the end of the list the names start again, and the index keeps the usernames apart:
    // with 21 names, number 21 is Amara once more, as `amara.q21`.
    const [name, bio] = applicants[at % applicants.length] as [string, string];
    const username = `${usernameOf(name)}${at < applicants.length ? '' : at}`;
    addPeople(town, { [username]: { name, about: '', entry: 'waiting_review', preparation: { bio, shows: [] } } });
    // Spreads the arrivals evenly from 70 hours ago to a little over 4, however many are wanted.
    // With 21 applicants they are about 3.1 hours apart and the last came some 7 hours ago.
    const file = received(username, 70 - (at * 66) / wanted);
    // Carys gets Noor as her reviewer and Joaquin gets Sol, so the filter by owner has something
    // to find among the applicants.
    if (at === 2 || at === 9) file.reviewer = sampleId(at === 2 ? 'noor.h' : 'sol');
  }
  received('wren.c', 69);
  // `at` is in milliseconds here, while the files hold stamps, so the stamp is parsed. The mail
  // failed at the hour the request came in.
  person('wren.c').mailed = { at: Date.parse(ago(69)), failed: true };
  received('otisf', 1);
  // Takes the message already on the account, so that the account and the file tell Callum the
  // same.
  decided('callum.y', 30, 'changes', person('callum.y').memberMessage ?? '', 'The introduction is two letters long.');
  decided('theo.l', 5, 'approve', 'Welcome. Come early, the openers are good.', 'Known from the record fair.');
  for (const username of ['rexh', 'lou.t']) {
    const message = 'This account looks like it was made to advertise. K.X is for people who come to shows.';
    // The message goes on the account as well as into the decision. The desk shows the one on the
    // request first and falls back to the last decision.
    person(username).memberMessage = message;
    decided(username, 96, 'deny', message, 'Signed up with the address of a ticket reseller.');
  }
  // Looked up only now, when the denial is in the file, since that is what the appeal is against.
  // Rexh, denied with the same words, does not appeal.
  const appealed = everyRequest(town).find(({ account }) => account.username === 'lou.t');
  if (appealed) appealAgainst(town, appealed, 'That was my old job. I only want to see Velvet Hinge.');

  decided('booker', 50, 'changes', 'Show us three photos from one night.', 'No photos yet.', 'photographer');
  // Received 40, 23 and 6 hours ago, in the order of the list.
  for (const [at, username] of ['anouk.r', 'ty.b', 'zora.k'].entries())
    received(username, 40 - at * 17, 'photographer');
  // Eighteen people, six minutes apart, from 5 hours ago to 3.3. With the three photographers
  // above that makes 21 waiting, one more than a page holds.
  for (const [at, [name, bio]] of eveningClass.entries()) {
    addPeople(town, { [usernameOf(name)]: photographer(name, '', bio) });
    received(usernameOf(name), 5 - at / 10, 'photographer');
  }
  // Sixteen claims from one sender, six minutes apart, from 4 hours ago to 2.5. Cold Laundry,
  // which asks for no actions, is needed by the test that expects a warning that nobody could edit
  // the new page.
  for (const [at, [name, bio]] of roster.entries())
    openClaim(town, {
      account: sampleId('wim.o'),
      kind: 'artist',
      statement: 'They are on my tape label and asked me to look after their page.',
      requestType: 'represent',
      relationship: 'manager',
      proposed: { name, bio, hometown: 'MV', genres: ['Dream pop'], links: [] },
      // The form offers every action, all ticked; for this band the sender unticked them.
      requestedActions: name === 'Cold Laundry' ? [] : keysOf(pageActions),
      created: ago(4 - at / 10),
    });
  // Each picture is made before `publish` is called with its id. The shot is part of that id, so
  // the three differ as long as their shots do.
  for (const [shot, alt] of shots.slice(0, 3)) {
    const credited = creditedTo(town, 'anouk.r', { bandId: 'velvet-hinge', venueId: 'corner-cellar' });
    publish(
      town,
      samplePicture(town, { id: `anouk-${shot}`, account: sampleId('anouk.r'), shot, alt, ...credited }).id,
    );
  }
};
