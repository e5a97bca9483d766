/*
 * Bundles routing and show management for the money room's list.
 */
import * as manageShow from './manage-show.ts';
import * as routing from './routing.ts';

export const manageModules = [routing, manageShow] as const;
