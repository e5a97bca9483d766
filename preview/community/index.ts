/** The routes of the member page itself. */
import * as catalogue from './catalogue.ts';
import * as reactions from './reactions.ts';
import * as standing from './standing.ts';

export const communityRoom = [catalogue, reactions, standing] as const;
