/*
 * Drives the cutover through its staff routes: fetch the old rows, preview them, apply decisions,
 * undo the batch. `previewed` does the first two steps and returns an `apply` bound to that
 * preview's signature, so a change to a matched show in between makes the signature stale. The
 * tests share one `town` and run in order, so notes rewritten in the second test are still there
 * when the third takes its own preview.
 */
import { expect, test } from 'vitest';
import type { CutoverPlan, CutoverView, SourceRow } from '../../../site/records/show-queue-records.ts';
import { staffDesk } from '../../../testing/staff-desk.ts';
import { changeProduction } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';

const { town, tool } = staffDesk();

const previewed = async () => {
  const { post, view } = await tool<CutoverView>('sol', '/cutover');
  // Wide enough for the sample row 17 days ago and for free days up to 200 days ahead; rows
  // outside the range would be dropped from the plan.
  const range = { week: town.clock.day(-30), end: town.clock.day(300) };
  const { rows } = (await post<{ rows: SourceRow[] }>(range, '/fetch')).body;
  const preview = (sent: unknown = rows) => post<CutoverPlan>({ ...range, rows: sent }, '/preview');
  const { items, signature } = (await preview()).body;
  const idOf = (title: string) => rows.find((row) => row.title === title)?.id ?? '';
  const apply = (chosen: Record<string, [decision: string, ...fields: string[]]>) => {
    // Tests name rows by title, while the route expects objects keyed by row id, so both the
    // decisions and the ticked fields are translated here.
    const by = (read: (choice: string[]) => unknown) =>
      Object.fromEntries(Object.entries(chosen).map(([title, choice]) => [idOf(title), read(choice)]));
    const decisions = by(([decision]) => decision);
    const fields = by((choice) => choice.slice(1));
    return post({ ...range, rows, signature, decisions, fields, cutover: range.end }, '/apply');
  };
  return { post, view, preview, items, apply };
};

test('rows are matched by name and day, and broken rows are refused', async () => {
  const { items, preview } = await previewed();
  expect(Object.fromEntries(items.map(({ source, state }) => [source.title, state]))).toEqual({
    'Low Tide Signal': 'matches an existing show',
    'RUST CARNIVAL!': 'matches an existing show',
    'Record swap before doors': 'check same-day shows',
    'Laundromat Hymns': 'new private draft',
    'Exit Sign': 'date conflict',
    'Matinee by the Boiler': 'date has passed',
  });
  // The id checks that a name with a special meaning on objects passes as ordinary text. The
  // ticket is not an https address, so the plan falls back to the blank value and the field has
  // nothing to change.
  const row = { id: '__proto__', title: 'A', date: town.clock.day(250), ticket: 'javascript:alert(1)' };
  // In turn: not a list, no row in the range, a row without an id, a repeated id, and a date that
  // is not a day.
  for (const rows of [{}, [], [null], [row, row], [{ ...row, date: 'soon' }]])
    expect((await preview(rows)).status, JSON.stringify(rows)).toBe(400);
  expect((await preview([row])).body.items[0]?.draftFields).toContainEqual(
    expect.objectContaining({ key: 'ticket', after: '', editable: false }),
  );
});

test('a batch is saved whole or not at all, and only as it was previewed', async () => {
  const { apply } = await previewed();
  const shows = town.shows.size;
  expect((await apply({})).status).toBe(400);
  // The first decision is valid, but “Exit Sign” names a show on another day, so the whole batch
  // is refused and no draft is left behind.
  expect((await apply({ 'Laundromat Hymns': ['create'], 'Exit Sign': ['exit-sign', 'date'] })).status).toBe(400);
  changeProduction(town, 'rust-carnival', '', '', { notes: 'Rewritten' });
  expect((await apply({ 'Laundromat Hymns': ['create'] })).status).toBe(409);
  expect(town.shows.size).toBe(shows);
});

test('only ticked fields move in, and an undo keeps what staff did afterwards', async () => {
  const { apply, post, view } = await previewed();
  const { url } = town.shows.get('rust-carnival') ?? {};
  const { id } = (
    await apply({
      'RUST CARNIVAL!': ['rust-carnival', 'title', 'notes'],
      'Laundromat Hymns': ['create', 'ticket'],
      'Record swap before doors': ['create', 'notes'],
    })
  ).body;
  const named = (title: string) => [...town.shows.values()].find((show) => show.title === title);
  // The ticket of this row differs from the show's, but only title and notes were ticked, so the
  // url stays.
  expect(named('RUST CARNIVAL!')).toMatchObject({ id: 'rust-carnival', url });
  expect(named('Laundromat Hymns')).toMatchObject({ published: false, url: expect.stringContaining('laundromat') });
  const [hymns = '', swap = ''] = ['Laundromat Hymns', 'Record swap before doors'].map((title) => named(title)?.id);
  changeProduction(town, 'rust-carnival', '', '', { notes: 'Rewritten' });
  // A task on the second draft counts as later work, so the undo has to keep that draft and remove
  // only the other.
  createTask(town, '', { show: swap, title: 'Find tables' });

  const undo = async (id: unknown) => (await post({ id }, '/undo')).status;
  // The second undo meets a batch already undone; the seeded `first-week` has no source ids to
  // undo by.
  expect([await undo(id), await undo(id), await undo('first-week')]).toEqual([200, 409, 409]);
  expect((await view()).history[0]?.undo?.result).toContainEqual({
    id: 'rust-carnival',
    state: 'restored',
    preserved: 1,
  });
  expect([named('Rust Carnival')?.id, town.productions.get('rust-carnival')?.notes]).toEqual([
    'rust-carnival',
    'Rewritten',
  ]);
  expect([hymns, swap].map((show) => town.productions.get(show)?.state)).toEqual(['removed', 'active']);
});
