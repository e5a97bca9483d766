/** Moving shows in from the old calendar. */
import * as cutovers from './cutovers.ts';
import * as sampleCutover from './sample-cutover.ts';

export const cutover = [cutovers, sampleCutover] as const;
