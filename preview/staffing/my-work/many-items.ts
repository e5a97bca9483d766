/** For the bench: `MY_WORK` says how many further offers one member has. */
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { offerShift } from '../shifts/offers.ts';

export const seed = (town: Town): void => {
  for (let at = 1; at <= Number(process.env.MY_WORK ?? 0); at++)
    offerShift(town, sampleId('ines.k'), {
      show: 'exit-sign',
      account: sampleId('kit.a'),
      terms: { role: 'sound', date: town.clock.day(at), call: '12:00', out: '14:00', compensation: 'unpaid' },
    });
};
