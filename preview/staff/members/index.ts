/** The Member Desk. */
import * as associations from './associations.ts';
import * as changes from './changes.ts';
import * as customization from './customization.ts';
import * as fullAdmin from './full-admin.ts';
import * as reading from './reading.ts';
import * as recognitions from './recognitions.ts';
import * as sampleMembers from './sample-members.ts';
import * as testAccounts from './test-accounts.ts';

/**
 * The entries are whole modules, so what each one exports, such as `stores` or `routes`, can be
 * reached from this list. `as const` keeps their separate types.
 */
export const memberDesk = [
  reading,
  changes,
  associations,
  recognitions,
  fullAdmin,
  customization,
  testAccounts,
  sampleMembers,
] as const;
