/** The roles workspace. */
import * as artistWork from './artist-work.ts';
import * as coordination from './coordination.ts';
import * as history from './history.ts';
import * as overview from './overview.ts';
import * as sampleRoles from './sample-roles.ts';

/**
 * Entries are whole module namespaces, so the routes or stores that a module exports come along
 * with it.
 */
export const rolesModules = [history, overview, artistWork, coordination, sampleRoles] as const;
