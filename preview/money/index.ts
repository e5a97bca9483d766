/** Pay, sales and closeout. */
import * as completion from './completion.ts';

export const moneyRoom = [completion] as const;
