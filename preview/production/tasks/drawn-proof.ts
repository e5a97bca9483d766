/** Artwork for a sample task, lettered with the facts of its brief. */
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { hangFlyer } from '../../art/darkroom.ts';
import type { FlyerOrder } from '../../art/flyers.ts';
import type { Task } from './tasks.ts';

/**
 * Letters a picture with the facts in the task's `briefSnapshot`, not those of the show today; a
 * lineup of "A / B" becomes two acts. `look` is spread last and adds kind, seed and title.
 */
export const drawProof = ({ briefSnapshot }: Task, look: Pick<FlyerOrder, 'kind' | 'seed' | 'title'>): string => {
  const { lineup, venue, age, date, time } = briefSnapshot;
  const words = {
    venue,
    age,
    acts: lineup.split(' / '),
    day: dayLabel(date),
    time: clockText(time),
    price: '$12',
    artist: 'Bea Ortiz',
  };
  return hangFlyer({ ...words, ...look }).src;
};
