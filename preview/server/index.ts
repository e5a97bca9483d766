/** Sessions, files and mail. */

import * as files from './files.ts';
import * as mail from './mail.ts';
import * as sessions from './sessions.ts';

export const serverRoom = [sessions, files, mail] as const;
