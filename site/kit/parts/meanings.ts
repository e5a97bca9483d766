/** Two words whose colour depends on what they describe, mapped to the state that the table of tones uses. */
import type { Markup, Value } from '../markup.ts';
import { badge } from './tones.ts';

/** Accepted evidence, credits and answers are finished, while an accepted offer still has to be carried out. */
export const judged = (state: string): string => (state === 'accepted' ? 'approved' : state);

export const judgedStamp = (state: string): Markup => badge(state, undefined, judged(state));

/** A cancelled show stops everybody's work, while other cancelled records are simply over. */
export const ofShow = (state: string): string => (state === 'cancelled' ? 'called_off' : state);

export const showStamp = (state: string, label?: Value): Markup => badge(state, label, ofShow(state));
