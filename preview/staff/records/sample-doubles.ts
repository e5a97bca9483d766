/** Doubles that imports and hurried people have left behind. */

import { startFollowing } from '../../account/follow-graph.ts';
import { cityOf } from '../../cities/scenes.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { pastShows } from '../../shows/listings.ts';
import { saveGenreRule } from './genre-aliases.ts';

/**
 * Stores a copy of a record under a second id. `differs` is spread last, so its fields replace the
 * copied ones; its `id` is required because it is also the key in the store.
 */
const double = <Kept extends { id: string }>(
  town: Town,
  kind: string,
  store: Map<string, Kept>,
  of: string,
  differs: Partial<Kept> & { id: string },
): void => {
  const original = store.get(of);
  // The deep clone keeps nested lists apart, so that editing the genres of one record does not
  // change the other. Without an original, no copy is made.
  if (original) store.set(differs.id, { ...structuredClone(original), ...differs });
  // Duplicates are old records, so they are not announced as new.
  town.arrivals.set(`${kind}:${differs.id}`, undefined);
};

/**
 * Takes the last 21 past shows, or fewer if there are not as many. That list is fixed before the
 * loop begins, so the imports added meanwhile are not doubled in turn.
 */
export const seed = (town: Town): void => {
  double(town, 'artist', town.bands, 'gutter-almanac', {
    id: 'the-gutter-almanac',
    name: 'The Gutter Almanac',
    genres: ['Folk', 'Slowcore'],
    bio: 'Weather songs. This page was made by our drummer, who did not know about the other one.',
    links: ['https://gutter-almanac.example/tapes'],
  });
  // Gives no name, so the copy keeps that of the original: two different bands that share a name,
  // not one band entered twice.
  double(town, 'artist', town.bands, 'hot-laminate', {
    id: 'hot-laminate-saltgate',
    hometown: cityOf(town, 'scene-saltgate'),
    local: false,
    genres: ['Noise'],
    bio: 'Not the power pop band. We had the name first, and a real laminator.',
    links: [],
  });
  double(town, 'venue', town.venues, 'greenhouse-3', {
    id: 'the-greenhouse-3',
    name: 'The Greenhouse #3',
    address: '2 Fern Walk, Botanic Garden',
    bio: 'The third greenhouse from the gate. Mind the orchids.',
    website: 'https://botanic-garden.example/greenhouse-3',
  });
  for (const target of ['artist:the-gutter-almanac', 'venue:the-greenhouse-3', 'venue:greenhouse-3'])
    startFollowing(town, sampleId('ida.g'), target);

  // An import of old ticket sales that nobody has gone through yet.
  for (const { id, title } of pastShows(town).slice(-21))
    double(town, 'event', town.shows, id, {
      id: `${id}-import`,
      title: title.toUpperCase(),
      description: '',
      provider: 'Ticket archive',
      published: false,
      publication: 'draft',
    });

  saveGenreRule(town, { label: 'Synth pop', aliases: ['Synthpop', 'Electropop'], revision: 0 });
};
