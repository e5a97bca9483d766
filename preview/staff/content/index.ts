/** The Content Desk. */
import * as choices from './choices.ts';
import * as contentDesk from './content-desk.ts';
import * as drafts from './drafts.ts';
import * as listingShelves from './listing-shelves.ts';
import * as ruleShelves from './rule-shelves.ts';
import * as sampleContent from './sample-content.ts';
import * as workflow from './workflow.ts';

/**
 * Lists the desk's modules as whole namespaces, so that their exports, such as `stores` and
 * `routes`, can be reached through one array.
 */
export const contentModules = [
  drafts,
  choices,
  listingShelves,
  ruleShelves,
  workflow,
  contentDesk,
  sampleContent,
] as const;
