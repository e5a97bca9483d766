import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { startInstant } from '../../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';

/** When a deadline ends: after the last moment of a day, or at the exact instant. An empty one never ends. */
export const endOf = (value: string): number => {
  if (value.length !== 10) return value ? Date.parse(value) : Number.POSITIVE_INFINITY;
  return (startInstant(dayAfter(value), '00:00', sceneZone) ?? Number.NaN) - 1;
};
