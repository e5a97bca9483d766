/** The operations desk and the show day. */
import * as changes from './changes/changes.ts';
import { dayModules } from './day/index.ts';
import { deskModules } from './desk/index.ts';
import { leadModules } from './lead/index.ts';
import * as partners from './partners.ts';
import { rolesModules } from './roles/index.ts';

export const operationsRoom = [
  ...dayModules,
  partners,
  changes,
  ...deskModules,
  ...leadModules,
  ...rolesModules,
] as const;
