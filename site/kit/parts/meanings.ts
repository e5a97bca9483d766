/** Two words that mean more of one thing than of another, with the state by which the table of tones knows each. */
import type { Markup, Value } from '../markup.ts';
import { badge } from './tones.ts';

/** Evidence, a credit or an answer that was accepted is done with, while an accepted offer still waits. */
export const judged = (state: string): string => (state === 'accepted' ? 'approved' : state);

export const judgedStamp = (state: string): Markup => badge(state, undefined, judged(state));

/** A cancelled show stops everybody's work, while any other cancelled record is merely over. */
export const ofShow = (state: string): string => (state === 'cancelled' ? 'called_off' : state);

export const showStamp = (state: string, label?: Value): Markup => badge(state, label, ofShow(state));
