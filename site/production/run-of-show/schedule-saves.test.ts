/*
 * Tests the autosave with real row elements and fake timers, against a small server kept in
 * memory. Each request and each answer is a separate leg that can be slow or lost, so a save may
 * fail before or after the server has carried it out. Several editors can join the same show. The
 * tests type into their rows, advance the clock, and compare the status text and the rows with
 * what the server has.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiError, unanswered } from '../../kit/answers.ts';
import type { LiveRow, LiveRowPatch } from '../../records/live-records.ts';
import type { RunOfShowRow } from '../../records/run-of-show-records.ts';
import { mountLiveRows } from '../shared/live-rows.ts';
import { mergeRowPatch } from '../shared/row-patch.ts';
import { newActivity } from '../shared/run-of-show-rows.ts';
import { activityElement, activityRows, cellOf } from './activity-rows.ts';
import { createScheduleSaves } from './schedule-saves.ts';

beforeEach(() => {
  // Has to come before an editor joins, so that the autosave pause and the network delays run on
  // the fake clock.
  vi.useFakeTimers();
  document.body.replaceChildren();
});
afterEach(() => void vi.useRealTimers());

/**
 * The async form also lets promises settle between timers, which a chain of legs needs.
 */
const wait = (time: number) => vi.advanceTimersByTimeAsync(time);
const doors = { ...newActivity, time: '19:00', activity: 'Doors' };

/** A server whose answers are delayed, reordered and lost, as `line` decides. */
const createShow = (line: { delay(): number; loses(): boolean }) => {
  const saved = { schedule: [{ id: 'doors', value: doors }] as LiveRow<RunOfShowRow>[], revision: 1 };
  const leg = async () => {
    await new Promise((arrive) => setTimeout(arrive, line.delay()));
    if (line.loses()) throw unanswered('unknown');
  };
  // A loss on the first leg means that the server did nothing. A loss on the second means that it
  // did the work, but the caller cannot know.
  const call = async <Answer>(answer: () => Answer) => {
    await leg();
    // The clone fixes the answer at this moment. Later saves do not change it, so it can arrive
    // out of date.
    const given = structuredClone(answer());
    await leg();
    return given;
  };
  const readSaved = () => call(() => ({ ...saved, token: '', presence: [], canEdit: true }));
  const send = (patch: LiveRowPatch<RunOfShowRow>) =>
    call(() => {
      const liveRows = mergeRowPatch(saved.schedule, patch);
      // No merged rows means that the patch does not fit the saved schedule, which the autosave
      // treats as a conflict.
      if (!liveRows) throw apiError('Changed.', 409);
      saved.schedule = liveRows;
      return { revision: ++saved.revision, conflicts: [], liveRows };
    });

  const join = () => {
    const list = document.body.appendChild(document.createElement('div'));
    const options = activityRows(() => '');
    const rows = mountLiveRows(list, [], options);
    rows.receive(saved.schedule);
    const page = { note: '', isInConflict: false };
    const saves = createScheduleSaves({
      rows,
      send,
      readSaved,
      signal: new AbortController().signal,
      // With no unread times and no started rows, dirty() depends only on the patch and a running
      // save.
      hasUnreadTime: () => false,
      startedRows: () => [],
      warnings() {},
      locked() {},
      note: (_, note) => Object.assign(page, { note }),
      conflict: (isInConflict) => Object.assign(page, { isInConflict }),
    });
    const type = (at: number, key: keyof RunOfShowRow, text: string) => {
      const cell = cellOf(list.children[at] as Element, key);
      cell.focus();
      // Appends, so that words typed in earlier turns stay in the cell.
      cell.value += text;
      saves.edited();
    };
    // A lost poll is swallowed, and the next one simply tries again.
    return { list, rows, saves, page, type, poll: () => readSaved().then(saves.receive, () => {}) };
  };
  return { saved, join };
};

test.each([1, 2, 3])('two who type at random end with one schedule, and lose nothing unseen (%i)', async (seed) => {
  let state = seed * 7919;
  let isCalm = false;
  const pick = (among: number) => {
    // A repeatable generator, so a failing seed fails the same way again. Seed 1 starts at 7919,
    // and its first step gives 7919 × 48271 = 382258049. The products stay far below the limit for
    // exact integers.
    state = (state * 48271) % 2147483647;
    return state % among;
  };
  // Each leg takes 0 to 699 ms, and about one in seven is lost until the calm begins.
  const { saved, join } = createShow({ delay: () => pick(700), loses: () => !isCalm && pick(7) === 0 });
  const editors = [join(), join()];
  const owed = new Set<string>();

  const step = async () => {
    for (const { page, rows, saves, poll } of editors) {
      if (pick(2) || isCalm) void poll();
      saves.blur();
      if (!page.isInConflict) continue;
      // A member who sees a conflict gives up their unsaved edits.
      const mine = JSON.stringify(rows.read());
      const theirs = JSON.stringify(saved.schedule);
      // A word that is only on this page will disappear with useSaved(), in full view of the
      // member, so it is no longer owed. This must be read before the rows are discarded.
      for (const word of owed) if (mine.includes(word) && !theirs.includes(word)) owed.delete(word);
      saves.useSaved();
    }
    // Up to 1199 ms, so some turns interrupt the 650 ms autosave pause and others let it run out.
    await wait(pick(1200));
  };

  for (let turn = 0; turn < 80; turn++) {
    const { list, type } = editors[pick(2)] as (typeof editors)[number];
    const isNew = pick(8) === 0;
    if (isNew) list.append(activityElement(doors));
    const key = (['activity', 'owner', 'notes'] as const)[pick(3)] ?? 'notes';
    // The brackets keep turns apart: <1> is not found inside <11>.
    type(isNew ? list.children.length - 1 : pick(list.children.length), key, `<${turn}>`);
    owed.add(`<${turn}>`);
    await step();
  }
  isCalm = true;
  (document.activeElement as HTMLElement).blur();
  // Without losses, these rounds of polling give both pages time to send what is left and to
  // receive each other's rows.
  for (let turn = 0; turn < 25; turn++) await step();

  for (const { rows } of editors) expect(rows.read()).toEqual(saved.schedule);
  expect([...owed].filter((word) => !JSON.stringify(saved.schedule).includes(word))).toEqual([]);
  // Guards against an empty success, in which conflicts had excused most of the 80 words.
  expect(owed.size).toBeGreaterThan(30);
});

test('typing on after a lost answer is no conflict with oneself', async () => {
  let legs = 0;
  // The second leg is the answer to the first save, so the server has the row while the page does
  // not know it.
  const { saved, join } = createShow({ delay: () => 10, loses: () => ++legs === 2 });
  const { type, page } = join();
  type(0, 'activity', ' open');
  // The pause of 650 ms and two legs of 10 ms end at 670 ms.
  await wait(700);
  expect(page.note).toBe('Schedule draft kept in this tab');
  type(0, 'activity', ' late');
  // Long enough even for a refusal, a read and a second send: 650 + 3 × 20 = 710 ms.
  await wait(800);
  expect([page.note, saved.schedule[0]?.value.activity]).toEqual(['Schedule saved', 'Doors open late']);
});

test.each([
  [401, 'Schedule saved', 'Doors open'],
  [400, 'Refused.', 'Doors'],
  [500, 'Refused.', 'Doors'],
])('a save that is refused with %i after a lost answer: after the next poll, “%s”', async (status, note, activity) => {
  let legs = 0;
  const loses = () => {
    legs++;
    // Leg 1 loses the first save on its way out. Legs 2 and 3 are the poll, whose answer triggers
    // the save again, and leg 4 is that request.
    if (legs === 4) throw apiError('Refused.', status);
    return legs === 1;
  };
  const { saved, join } = createShow({ delay: () => 10, loses });
  const { type, page, poll } = join();
  type(0, 'activity', ' open');
  await wait(700);
  void poll();
  await wait(100);
  expect(page.note).toBe('Refused.');
  // After a 401 this answer sends the rows once more. After a 400 or 500 it does not, so the
  // server keeps "Doors".
  void poll();
  await wait(100);
  expect([page.note, saved.schedule[0]?.value.activity]).toEqual([note, activity]);
});

test('a newer answer that came during a save lands after it, an older one never, and a lost right ends all saving', async () => {
  const { saved, join } = createShow({ delay: () => 100, loses: () => false });
  const { type, saves, rows } = join();
  type(0, 'notes', 'Early');
  // The save starts at 650 ms and ends at 850 ms, so at 800 ms it is still running and the next
  // answer is held.
  await wait(800);
  const newer = { token: '', presence: [], canEdit: true, revision: 3 };
  saves.receive({ ...newer, schedule: [{ id: 'doors', value: { ...doors, notes: 'Early', owner: 'Tomas' } }] });
  await wait(100);
  // Revision 2 is older than the 3 already taken, so it must not bring back the previous owner.
  saves.receive({ ...newer, revision: 2, schedule: saved.schedule });
  expect(rows.read()[0]?.value.owner).toBe('Tomas');

  type(0, 'notes', ' birds');
  // Locking also cancels the pause that the typing has just started. The server stays at revision
  // 2, the result of the first save.
  saves.receive({ ...newer, canEdit: false });
  await expect(saves.flush()).rejects.toThrow('Finish saving the run of show before leaving.');
  expect([saves.canSave(), saved.revision]).toEqual([false, 2]);
});

test('a second press while the same rows are on their way does not send them again', async () => {
  let sends = 0;
  // Every request is lost on its first leg, so each send asks for exactly one delay and the
  // counter equals the number of sends.
  const { join } = createShow({ delay: () => 100 * ++sends, loses: () => true });
  const { saves, type } = join();
  type(0, 'notes', 'Gate 2');
  void saves.save();
  void saves.save();
  await wait(1000);
  expect([sends, saves.dirty()]).toEqual([1, true]);
});
