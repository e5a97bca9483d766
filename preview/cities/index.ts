/** The staff desks of a show, and other cities. */

import { showCues } from './cues/index.ts';
import { cutover } from './cutover/index.ts';
import { deals } from './deals/index.ts';
import { deskHome } from './home/index.ts';
import { integrations } from './integrations/index.ts';
import { interop } from './interop/index.ts';
import { lineups } from './lineups/index.ts';
import { cityPilots } from './pilots/index.ts';
import * as library from './reference/library.ts';
import * as sampleReference from './reference/sample-reference.ts';
import { showReviews } from './reviews/index.ts';
import * as scenes from './scenes.ts';
import { sheetArchive } from './sheets/index.ts';
import { workflows } from './workflows/index.ts';

/**
 * Joins the modules of the city desks into one flat list. Modules imported whole, such as the
 * scenes, stand as single entries, while areas that export a list are spread into it. The const
 * assertion keeps each entry's exact type and position instead of widening them to a union.
 */
export const citiesRoom = [
  scenes,
  ...sheetArchive,
  library,
  sampleReference,
  ...deals,
  ...deskHome,
  ...workflows,
  ...showReviews,
  ...cityPilots,
  ...showCues,
  ...lineups,
  ...cutover,
  ...integrations,
  ...interop,
] as const;
