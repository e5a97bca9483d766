/** The drawings of the emblems. */
import type { Markup } from '../../kit/markup.ts';

export const classicEmblems = new Map<string, Markup>();
export const sceneEmblems = new Map<string, Markup>();
