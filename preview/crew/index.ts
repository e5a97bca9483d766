/** The ground of Crew HQ. */
import { calendar } from './calendar/index.ts';
import * as deskPreferences from './desk-preferences.ts';
import * as promoterTeam from './promoter-team.ts';
import * as showDesk from './show-desk.ts';
import * as workspace from './workspace.ts';

export const crewRoom = [workspace, deskPreferences, showDesk, promoterTeam, ...calendar] as const;
