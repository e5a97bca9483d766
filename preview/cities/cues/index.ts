/** The cue sheet of a show's day, and its copy on paper. */
import * as cueSheet from './cue-sheet.ts';
import * as outagePacket from './outage-packet.ts';
import * as roleChecks from './role-checks.ts';
import * as sampleCues from './sample-cues.ts';

export const showCues = [cueSheet, roleChecks, outagePacket, sampleCues] as const;
