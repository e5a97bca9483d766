import { expect, test } from 'vitest';
import { madeUpShell } from '../../testing/made-up-shell.ts';
import { communityStyleGroups } from './community-route-assets.ts';
import { crewRooms } from './crew-rooms.ts';
import { openFrameRoom } from './frame-room.ts';
import { layHouse } from './house.ts';
import { rooms } from './rooms.ts';

const { shell } = madeUpShell({});
const house = layHouse([...rooms, openFrameRoom({} as never)].map((open) => open(shell)));
house.join(crewRooms.map((open) => open(shell)));
const first = <Row>(rows: readonly Row[]) => rows[0];
const last = <Row>(rows: readonly Row[]) => rows.at(-1);

test('what must come first or last does', () => {
  // Who is not let in is asked nothing else; where somebody is based comes before how their work is measured.
  expect(house.rows.gates.map(({ page }) => page)).toEqual(['entry', undefined, 'measurements']);
  const clicks = house.rows.listeners.filter(({ on }) => on === 'click');
  expect(first(clicks)).toMatchObject({ hook: '*' });
  expect(last(clicks)).toMatchObject({ hook: 'a[data-measure-ticket]' });
  expect(last(house.steps('drawn'))).toMatchObject({ name: 'usage' });
  expect(last(house.steps('departing'))).toMatchObject({ name: 'edits given up' });
});

test('every screen opens, and those that routes name are among them', async () => {
  await Promise.all([...house.screens()].map((screen) => screen.ready()));
  for (const { screen } of house.rows.routes) if (screen) expect(house.screen(screen).current()).toBeDefined();
});

test('no two rooms draw the same address for the same people', () => {
  const served = house.rows.routes.map((route) => `${route.path} for ${route.for ?? 'members'}`);
  expect(served.filter((address, index) => served.indexOf(address) !== index)).toEqual([]);
});

test('every switchable style sheet is switched on by some page', () => {
  const groups = new Set(house.rows.routes.flatMap(({ path }) => [...communityStyleGroups(`#/${path}`)]));
  expect(house.rows.sheets.filter((sheet) => !sheet.groups.some((group) => groups.has(group)))).toEqual([]);
});
