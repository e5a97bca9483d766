/** Sessions, files and mail. */

import * as files from './files.ts';
import * as mail from './mail.ts';
import * as privateFiles from './private-files.ts';
import * as sessions from './sessions.ts';

export const serverRoom = [sessions, files, privateFiles, mail] as const;
