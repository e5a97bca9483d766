/** What all of Crew HQ shares: the desk, the calendar and the promoter team of a show. */
import { calendar } from './calendar/index.ts';
import * as deskHome from './desk-home.ts';
import * as deskPreferences from './desk-preferences.ts';
import * as phaseReports from './phase-reports.ts';
import * as promoterTeam from './promoter-team.ts';
import * as sampleDesks from './sample-desks.ts';
import * as showDesk from './show-desk.ts';

export const crewRoom = [
  deskPreferences,
  deskHome,
  showDesk,
  phaseReports,
  promoterTeam,
  sampleDesks,
  ...calendar,
] as const;
