/** Record Review. */
import * as genreAliases from './genre-aliases.ts';
import * as identities from './identities.ts';
import * as merges from './merges.ts';
import * as recordReview from './record-review.ts';
import * as sampleDoubles from './sample-doubles.ts';

/**
 * `as const` keeps this a tuple, so the types still know what each module exports, such as its
 * `stores`.
 */
export const recordModules = [identities, merges, genreAliases, recordReview, sampleDoubles] as const;
