/** Productions and the show guide. */
import * as productions from './productions.ts';

export const productionRoom = [productions] as const;
