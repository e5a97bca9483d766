/*
 * Opens the frame, the fields, the entry gate and then the rooms of all three tables in one
 * registry, and checks the rules that concern the rooms together: what comes first or last, which
 * addresses, screens and forms they bring, and whether the table tells the truth about them. The
 * rooms are opened once, while the module loads, and the tests share that registry. For the last
 * test, `late` keeps each row beside the room that its module opened.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../testing/made-up-shell.ts';
import { openEntryRoom } from '../account/entry/entry-room.ts';
import { crewPage } from '../crew/shared/crew-pages.ts';
import { isCrewHQ } from '../crew/shared/crew-routes.ts';
import { openFields } from '../kit/forms/field-rows.ts';
import { beginsWith, findRoute, takeApart } from './addresses.ts';
import { crewRooms } from './crew-rooms.ts';
import { openFrameRoom } from './frame-room.ts';
import { rooms } from './rooms.ts';
import { staffDeskRooms } from './staff-desk-rooms.ts';

const { registry, open } = madeUpShell({});
for (const room of [openFrameRoom({} as never), openFields, openEntryRoom]) open(room);
/**
 * The modules load side by side, but `Promise.all` keeps their order, so the rooms below open in
 * the order of the tables, whichever file arrives first.
 */
const loaded = await Promise.all(
  [...rooms, ...crewRooms, ...staffDeskRooms].map(async (row) => ({ row, ...(await row.load()) })),
);
const late = loaded.map(({ row, openRoom }) => ({ row, room: open(openRoom) }));

test('what must come first or last does', () => {
  // The entry gate comes first. The question where somebody is based comes before the one about measurements.
  expect(registry.rows.gates.map(({ page }) => page)).toEqual(['entry', undefined, 'measurements']);
  const clicks = registry.rows.listeners.filter(({ on }) => on === 'click');
  expect(clicks.at(-1)).toMatchObject({ hook: 'a[data-measure-ticket]' });
  expect(registry.steps('drawn').at(-1)).toMatchObject({ name: 'usage' });
  expect(registry.steps('departing').at(-1)).toMatchObject({ name: 'edits given up' });
});

test('every screen opens, and those that routes name are among them', async () => {
  await Promise.all([...registry.screens()].map((screen) => screen.ready()));
  // The registry makes a deferred screen for any name it is asked for, so getting one proves
  // nothing. Only a screen that has loaded has a `current()`.
  for (const { screen } of registry.rows.routes) if (screen) expect(registry.screen(screen).current()).toBeDefined();
});

test('every form that stores something says how it goes on after a conflict', async () => {
  const rows = registry.rows.forms;
  await Promise.all(rows.map((row) => row.ready?.()));
  // Without this, an empty list of forms would pass the next check.
  expect(rows.length).toBeGreaterThan(100);
  expect(rows.filter(({ staysUnsaved, onConflict }) => !staysUnsaved && !onConflict).map(({ form }) => form)).toEqual(
    [],
  );
});

test('no two rooms draw the same address for the same people', () => {
  // Routes with a condition are left out unless they are for guests, as two of them may share an
  // address and take turns.
  const always = registry.rows.routes.filter((route) => !route.when || route.for === 'guests');
  // The name of a parameter does not matter for whether two routes are the same, nor does an optional one.
  const served = always.map(
    (route) => `${route.path.replace(/\/:\w+\?/g, '').replace(/:\w+/g, ':')} for ${route.for ?? 'members'}`,
  );
  // Keeps the second and later copies. Both `event/:show/:tab?` and `event/:id` would become
  // `event/: for members`, and the later one would be listed.
  expect(served.filter((address, index) => served.indexOf(address) !== index)).toEqual([]);
});

test('a tool’s address with a segment too many or too few still leads to that tool', () => {
  const pathOf = (hash: string) =>
    findRoute(registry.rows.routes, takeApart(hash).segments, () => true)?.path.replace(/\/:\w+\?/g, '');
  for (const tool of ['ambassador', 'volunteer', 'safety', 'technical', 'flyer-assignments', 'learnings', 'companion'])
    expect([`#/work/${tool}`, `#/work/${tool}/other`].map(pathOf)).toEqual([`work/${tool}`, `work/${tool}`]);
});

test('every page of Crew HQ is called, coloured and placed by its row, and a page of a show has its show', () => {
  const faults = registry.rows.routes.flatMap(({ path }) => {
    // Fills each parameter with its own name, so `work/show/:show` becomes `#/work/show/a-show`.
    // The `'/$'` is a string and not a pattern: it takes out these two characters, not a slash at
    // the end.
    const hash = `#/${path.replace('/$', '').replace(/:(\w*)\??/g, 'a-$1')}`;
    const address = takeApart(hash);
    if (!isCrewHQ(address.page)) return [];
    const { title, tone, area, id, show } = crewPage(address.segments);
    const hasShow = !path.includes(':show') || id === 'a-show' || show;
    return title && tone && area && hasShow ? [] : [path];
  });
  expect(faults).toEqual([]);
});

test('the table and the rooms agree', () => {
  const faults = late.flatMap(({ row, room }) => {
    // Routes are checked from the room to the table, verbs and screens from the table to the room.
    const { routes = [], steps = [], actions = {}, screens = {} } = room;
    const signsOut = steps.some(({ at }) => at === 'unsent' || at === 'signedOut');
    return [
      ...routes
        .filter(({ path }) => !beginsWith(`#/${path.replace('/$', '')}`, row.paths))
        .map(({ path }) => `does not open at ${path}`),
      ...(row.actions?.split(' ') ?? []).filter((verb) => !(verb in actions)).map((verb) => `has no verb ${verb}`),
      ...(row.screens ?? []).filter((name) => !(name in screens)).map((name) => `has no screen ${name}`),
      ...(signsOut && !row.moments?.includes('signedOut') ? ['does not open for signing out'] : []),
    ].map((fault) => `${room.name} ${fault}`);
  });
  expect(faults).toEqual([]);
});
