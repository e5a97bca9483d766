/*
 * Runs the staffing desk in a browser against a shell that answers with the view below. `open`
 * draws and mounts the desk and returns helpers that set fields, press buttons and read values by
 * selector. One test takes rows that were set by hand or left as suggested through a change of
 * show and a redraw; the other adds roles up to the limit of rows. The clock controls and the
 * watch on typing are bound once, before both, because the desk asks whether a form has typing.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { bindClockControls } from '../../kit/forms/clock-fields.ts';
import { mountCrewPickers } from '../../kit/forms/searchable-pickers.ts';
import { hasTyping, watchTyping } from '../../kit/forms/typing.ts';
import type { StaffingView } from '../../records/shift-records.ts';
import { createStaffingDesk } from './crew-staffing-desk.ts';

const show = (id: string, date: string, door: string) => ({
  id,
  date,
  title: id,
  venue: '',
  timeZone: '',
  leadId: 'lea',
  callTimes: { door },
  ends: '',
});
/**
 * Bo qualifies for no role and can take the door just at show one, through `doorScopes`, so a
 * change of show makes a candidate drop out.
 */
const view: StaffingView = {
  shows: [show('one', '2030-01-10', '18:30'), show('two', '2030-02-20', '20:00')],
  people: [
    { id: 'ada', name: 'Ada', username: 'ada', qualifies: ['door', 'stage', 'sound'], doorScopes: [] },
    { id: 'bo', name: 'Bo', username: 'bo', qualifies: [], doorScopes: ['one'] },
  ],
  roles: ['door', 'stage', 'sound', 'other'],
  scoped: 'one',
  day: '2030-01-01',
  canSeeReliability: false,
};

bindClockControls();
watchTyping();

const open = async (query: string) => {
  const { shell, page, main } = madeUpShell({ '/workspace/staff/staffing': view });
  const desk = createStaffingDesk(shell);
  // `page` has to come before `mount`, since the desk keeps the view from it. A second call builds
  // a new form and so shows whether the unsent batch is carried over.
  const draw = async () => {
    await page(() =>
      desk.page({ query: new URLSearchParams(query), actor: 'lea', hash: '#/', fresh: async (work) => work }),
    );
    desk.mount(main);
    mountCrewPickers(main);
  };
  await draw();
  const all = (hook: string) => [...main.querySelectorAll<HTMLInputElement>(hook)];
  const set = (name: string, value: string, row = 0) => {
    const field = all(`[name=${name}]`)[row] as HTMLInputElement;
    field.value = value;
    // Setting a value from script fires no event, so the bubbling change that the form listens for
    // is sent by hand.
    field.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const values = (name: string) => all(`[name=${name}]`).map(({ value }) => value);
  const press = (hook: string) => all(hook)[0]?.click();
  return { main, draw, all, set, values, press, said: () => all('[data-staffing-message]')[0]?.textContent };
};

test('another show moves dates, suggested calls and candidates, but nothing that was set by hand', async () => {
  const { all, set, values, press, draw } = await open('inviteRole=door&inviteMember=bo');
  expect([values('owner'), values('call')]).toEqual([['bo'], ['18:30']]);
  expect(hasTyping(all('form')[0] as Element)).toBe(false);
  for (const row of [1, 2]) {
    press('[data-staffing-add]');
    set('role', 'door', row);
  }
  await userEvent.fill(all('[data-clock-input=call]')[1] as HTMLElement, '5pm');
  set('date', '2030-01-09', 2);
  set('eventId', 'two');
  // Redraws the page with the batch in it, as after a change of the session.
  await draw();
  // The first two rows still had 2030-01-10, the date of show one, and move along; the third had
  // its own date.
  expect(values('date')).toEqual(['2030-02-20', '2030-02-20', '2030-01-09']);
  // 20:00 is the new suggestion and 17:00 the typed 5pm. The third row gets no suggestion, as its
  // date isn't the show's.
  expect(values('call')).toEqual(['20:00', '17:00', '']);
  expect(values('owner')[0]).toBe('');
});

test('several roles replace blank rows, are not given twice, and end at 250 offers', async () => {
  const { main, all, set, values, press, said } = await open('inviteMember=ada');
  const addRoles = (...roles: string[]) => {
    for (const box of all('[name=multiRole]')) box.checked = roles.includes(box.value);
    press('[data-staffing-add-roles]');
  };
  addRoles('door', 'other');
  expect([values('role'), values('owner')]).toEqual([
    ['door', 'other'],
    ['ada', 'ada'],
  ]);
  // Ada already has the door, so the whole press is refused, stage included.
  addRoles('stage', 'door');
  expect(said()).toContain('already has one of these roles');

  // New rows copy the briefing of the last one, so the rows added below don't count as blank and
  // `addRoles` keeps them.
  set('briefing', 'Front table', 1);
  // Hidden, because the browser would otherwise lay out all rows again at every press.
  main.hidden = true;
  // 247 presses bring 2 rows to 249, so two more roles would make 251 and one makes exactly 250.
  for (let rows = 2; rows < 249; rows++) press('[data-staffing-add]');
  main.hidden = false;
  addRoles('stage', 'sound');
  expect(said()).toBe('Send this batch before adding more roles.');
  addRoles('stage');
  press('[data-staffing-add]');
  expect([values('role').length, said()]).toEqual([250, 'Send this batch before adding more offers.']);
});
