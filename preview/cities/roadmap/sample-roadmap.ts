/** Series, prompts and placements in every state, and one show's learnings. */
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { listedShows } from '../../shows/listings.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { actOnPlacement } from './co-publications.ts';
import { saveLearning } from './learnings.ts';
import { actOnPrompt, createPrompt } from './prompts.ts';
import { saveSeries } from './series.ts';

/**
 * Fills a town with show series, prompts and their answers, shared posts and one show's learnings.
 * The tables hold the texts, and `seed` feeds them to the write functions of the neighbouring
 * modules, each time as a named sample person. Order matters: the town needs its shows first,
 * because series find their members by title; a prompt precedes its answers, the answers precede
 * the recap that selects from them, and an invitation precedes its acceptance.
 */
const series: [id: string, title: string, state: string, shows: RegExp, description: string][] = [
  [
    'laundry-day',
    'Laundry Day',
    'published',
    /Laundry Day( No\. \d+)?$/,
    'Tuesdays between the dryers, since the first one went through a whole spin cycle without anybody leaving. Bring quarters.',
  ],
  [
    'rust-carnival',
    'Rust Carnival',
    'published',
    /^Rust Carnival(: Year \w+)?$/,
    'Once a winter, everything loud in one locomotive shed.',
  ],
  [
    'below-sea-level',
    'Below Sea Level',
    'published',
    /^(Kite Hospital in Daylight|Cumbia on the Pier|Brass Before Noon|Last Warm Night|Sleeper Train Non-Stop)$/,
    'Open-air dates at the bottom of Dry Dock 4. If it rains, we move under the hull.',
  ],
  ['vault-sessions', 'Vault Sessions', 'draft', /Vault/, 'Quiet shows where your phone gives up.'],
  ['hall-winters', 'Hall Winters', 'archived', /^(Hall Warming|Snow Day Set)$/, ''],
];

/**
 * An answer without a credit counts as given without consent, and `seed` leaves it out of the
 * recap.
 */
type Answer = [username: string, answer: string, credit?: string];

/**
 * `closesIn` counts days from today, so -12 closed twelve days ago and 9 closes in nine days. Any
 * number of answers may follow the question.
 */
const prompts: [id: string, closesIn: number, host: string, title: string, question: string, ...answers: Answer[]][] = [
  [
    'first-show',
    -12,
    'ida.g',
    'The show that got u in',
    'Which night made u part of this scene, and what do u remember that has nothing to do with the music?',
    ['marisol', 'A kitchen on Weir Road. The drummer’s mother handed out toast between songs.', 'Marisol'],
    ['juno.park', 'I came to do my laundry. I have not missed a Tuesday since.', 'Juno, machine 7'],
    [
      'mara.voss',
      'The power failed and forty people held up their bike lights. I have been trying to take that picture again for six years.',
      'M. V.',
    ],
    ['cass.t', 'Somebody asked me to hold a cymbal for a second.', 'Cass'],
    ['hugo.lund', 'I would rather keep this one between us.'],
  ],
  [
    'lost-rooms',
    -1,
    'ines.k',
    'A room u miss',
    'Which venue is gone, and what should the next one copy from it?',
    ['marisol', 'The Bakery. It was warm from below.', 'Marisol'],
    ['juno.park', 'The place with the sofa on the stage. Copy the sofa.', 'Juno'],
    ['cass.t', 'My old apartment.'],
  ],
  [
    'walk-home',
    9,
    'ines.k',
    'The song for the walk home',
    'The show is over, your ears are ringing, the last bus has left. What do u hum, and whose is it?',
    ['marisol', 'Whatever the opener played last. Always.', 'Marisol'],
  ],
];

export const seed = (town: Town): void => {
  // The cast hides a missing account from the type checker, so a username used below has to exist
  // among the sample people.
  const as = (username: string) => town.accounts.get(sampleId(username)) as Account;
  // Takes fractions too: 0.1 days is 2.4 hours ago.
  const daysAgo = (days: number, work: () => unknown) => earlier(town, town.clock.now() - days * 24 * hour, work);

  const shows = listedShows(town);
  for (const [id, title, state, named, description] of series) {
    // The patterns are tested against titles, so renaming a sample show can drop it from its
    // series without an error. The first one is open at the start: any title that ends in "Laundry
    // Day" or "Laundry Day No. 12" matches.
    const eventIds = shows.flatMap((show) => (named.test(show.title) ? show.id : []));
    // `saveSeries` answers 404 for an unknown id and gives `new` a random one. Storing an empty
    // draft first keeps the readable id; the save then replaces it as revision 1.
    town.showSeries.set(id, { id, title, description, state: 'draft', eventIds: [], revision: 0 });
    saveSeries(town, as('ida.g'), { title, state, description, eventIds }, id);
  }

  for (const [id, closesIn, host, title, question, ...answers] of prompts) {
    const closesAt = `${town.clock.day(closesIn)}T04:00:00.000Z`;
    // Twenty days ago is before the earliest closing time, twelve days ago, so the answers are
    // dated while their prompts were still open.
    daysAgo(20, () => {
      createPrompt(town, as('ida.g'), { title, question, hostId: sampleId(host), closesAt }, id);
      for (const [username, answer, credit] of answers)
        actOnPrompt(town, as(username), { action: 'respond', answer, credit, consent: Boolean(credit) }, id);
    });
  }
  // Of the five answers to this prompt, the four with a credit pass.
  const selections = [...town.promptResponses.values()].filter(
    ({ prompt, consent }) => prompt === 'first-show' && consent,
  );
  // Ten days ago falls after this prompt closed, two days earlier.
  daysAgo(10, () => actOnPrompt(town, as('ida.g'), { action: 'recap', revision: 1, selections }, 'first-show'));

  const place = (username: string, action: string, post: string, target: string) => {
    // Adds the revisions of the shared post and the post itself, a missing one counting as 0. It
    // is read at each call, since an invitation just made can change the sum that the acceptance
    // must send.
    const revision =
      (town.coPublications.get(keyOf(post, target))?.revision ?? 0) + (town.posts.get(post)?.revision ?? 0);
    daysAgo(0.1, () => actOnPlacement(town, as(username), { action, target, revision } satisfies Sent, post));
  };
  place('mara.voss', 'invite', 'post-5', 'artist:velvet-hinge');
  place('marisol', 'accept', 'post-5', 'artist:velvet-hinge');
  place('marisol', 'invite', 'post-9', 'venue:corner-cellar');
  place('ines.k', 'accept', 'post-9', 'venue:corner-cellar');
  // Nobody accepts this one, so the samples also contain an open invitation.
  place('ines.k', 'invite', 'post-11', 'artist:velvet-hinge');

  const learned = {
    repeat: 'Blankets at the gate. The taco boat, moored where the line can smell it.',
    change: 'The elevator takes eight minutes a trip: load in an hour earlier.',
  };
  saveLearning(town, as('rafa.d'), learned, 'last-warm-night');
};
