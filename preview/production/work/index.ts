/** The work board, new shows and what they are planned from, and the details of a production. */
import * as board from './board.ts';
import * as defaults from './defaults.ts';
import * as drafts from './drafts.ts';
import * as productionDetails from './production-details.ts';

export const workModules = [defaults, board, drafts, productionDetails] as const;
