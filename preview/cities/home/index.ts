/** The home of the staff desk, the crew pilot, handoffs and gear. */
import * as gear from './gear.ts';
import * as handoffs from './handoffs.ts';
import * as home from './home.ts';
import * as pilot from './pilot.ts';
import * as pilotFriction from './pilot-friction.ts';
import * as sampleHome from './sample-home.ts';

export const deskHome = [handoffs, gear, pilot, pilotFriction, home, sampleHome] as const;
