/** Sessions, files and mail. */

import * as files from './files.ts';
import * as mail from './mail.ts';
import * as privateFiles from './private-files.ts';
import * as sessions from './sessions.ts';
import * as twoSteps from './two-steps.ts';

/**
 * With `as const` this stays a tuple, so each module keeps its own type instead of merging into a
 * union.
 */
export const serverRoom = [sessions, files, privateFiles, mail, twoSteps] as const;
