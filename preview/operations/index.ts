/** The operations desk and the show day. */
import * as changes from './changes/changes.ts';
import * as partners from './partners.ts';

export const operationsRoom = [partners, changes] as const;
