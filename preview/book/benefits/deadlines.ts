import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { morvaneStartInstant } from '../../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';

/** The last moment of a day of the scene, or an instant as it stands; never, without either. */
export const endOf = (value: string): number => {
  if (value.length !== 10) return value ? Date.parse(value) : Number.POSITIVE_INFINITY;
  return (morvaneStartInstant(dayAfter(value), '00:00', sceneZone) ?? Number.NaN) - 1;
};
