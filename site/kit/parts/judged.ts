/**
 * States of what somebody judges. Evidence, a credit or an answer that was accepted is done with, while an accepted
 * offer still waits.
 */
import { type Markup, spaced } from '../markup.ts';
import { stamp } from './tones.ts';

/** The state by which the table of tones knows it. */
export const judged = (state: string): string => (state === 'accepted' ? 'approved' : state);

export const judgedStamp = (state: string): Markup => stamp(judged(state), spaced(state));
