/** Pay, sales and closeout. */
import * as completion from './completion.ts';
import * as positions from './positions.ts';

export const moneyRoom = [completion, positions] as const;
