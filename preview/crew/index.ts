/** The ground of Crew HQ. */
import * as workspace from './workspace.ts';

export const crewRoom = [workspace] as const;
