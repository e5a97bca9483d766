/** The ground of Crew HQ. */
import { calendar } from './calendar/index.ts';
import * as deskHome from './desk-home.ts';
import * as deskPreferences from './desk-preferences.ts';
import * as phaseReports from './phase-reports.ts';
import * as promoterTeam from './promoter-team.ts';
import * as sampleDesks from './sample-desks.ts';
import * as showDesk from './show-desk.ts';
import * as workspace from './workspace.ts';

export const crewRoom = [
  workspace,
  deskPreferences,
  deskHome,
  showDesk,
  phaseReports,
  promoterTeam,
  sampleDesks,
  ...calendar,
] as const;
