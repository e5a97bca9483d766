/*
 * Runs a day watch against a scripted api, to check what becomes of the offline copy once a live
 * answer forbids storing the day.
 */
import { expect, test } from 'vitest';
import { apiError } from '../../kit/answers.ts';
import { type ShownDay, saveShowDay } from './day-copy.ts';
import { watchDay } from './day-watch.ts';

const day = (allowed: boolean): ShownDay => ({
  event: { title: 'Tonight', date: '2027-03-05', venue: '', time: '', lineup: '' },
  access: { allowed },
  schedule: [],
  scheduleProgress: [],
  notices: [],
  guests: [],
  bandPlots: [],
  crew: [],
});

test('a day that may not be kept is shown, and takes an earlier copy away', async () => {
  // Each read takes the next answer.
  const answers = [day(false), apiError('Gone.')];
  const api = async () => {
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  };
  // The copy must exist first: the failure "Down." returns it, which shows that "Gone." is thrown
  // later because the copy has been deleted.
  saveShowDay('ines', 'tonight', day(true));
  const watch = watchDay({ api: api as never, userId: () => 'ines' }, 'tonight');
  expect(watch.copyAfter(apiError('Down.'))).toMatchObject({ event: { title: 'Tonight' }, offline: true });
  watch.take(await watch.readDay());
  expect(watch.day().event.title).toBe('Tonight');
  await expect(watch.readDay().catch(watch.copyAfter)).rejects.toThrow('Gone.');
});
