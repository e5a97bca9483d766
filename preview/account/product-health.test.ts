import { expect, test } from 'vitest';
import { startInstant } from '../../site/kit/time/show-clock.ts';
import { sampleId } from '../sample/sample-people.ts';
import { openTown } from '../server/town.ts';
import { productHealth } from './product-health.ts';

test('only a visit on another day of the scene counts as coming back', () => {
  const town = openTown();
  town.measured.clear();
  const cameBackAfter = (day: string, time: string) => {
    const at = startInstant(day, time) ?? 0;
    town.measured.set(`${at}`, { account: sampleId('juno.park'), at, type: 'visit', surface: 'shows' });
    const { cards } = productHealth(town, { from: '2026-12-01', to: '2026-12-31', days: 28 }, 'non_test');
    return cards?.find(({ id }) => id === 'return_visits')?.value;
  };
  expect(cameBackAfter('2026-12-10', '00:30')).toBe(0);
  expect(cameBackAfter('2026-12-10', '23:30')).toBe(0);
  expect(cameBackAfter('2026-12-11', '00:30')).toBe(1);
});
