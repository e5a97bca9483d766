/** Productions, their tasks and the show guide. */
import * as productionView from './production-view.ts';
import * as productions from './productions.ts';
import * as sampleProductions from './sample-productions.ts';

export const productionRoom = [productions, sampleProductions, productionView] as const;
