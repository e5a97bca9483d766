/*
 * Runs the run-of-show panel on a real form in the document, with a fake API in place of the
 * server. The fake answers the first poll and refuses the second, so each test moves through
 * binding, a first live row and, if it waits long enough, the loss of access. The tests read the
 * results from the page and from the returned controller.
 */
import { afterEach, expect, test } from 'vitest';
import { type Api, apiError } from '../../kit/answers.ts';
import { fill } from '../../kit/markup.ts';
import { newActivity } from '../shared/run-of-show-rows.ts';
import { bindRunOfShow, runOfShowPanel } from './schedule-editor.ts';

let life: AbortController;
// Ends the polling and the listeners of the panel, including the submit listener on the window,
// which would otherwise outlive the test.
afterEach(() => life.abort());

const loadOut = { id: 'out', value: { ...newActivity, dayOffset: 1, time: '00:30', activity: 'Load-out' } };

/** An empty panel. Its first poll returns a row, and its second finds that access has ended. */
const open = (edit: boolean) => {
  const schedule = { entries: [], liveRows: [], conflicts: [], gaps: [], shifts: [] };
  const logistics = { curfew: '', curfewNextDay: false };
  const view = { event: { id: 'show' }, rights: { edit }, revision: 1, schedule: { ...schedule, logistics } };
  fill(document.body, runOfShowPanel(view));
  let polls = 0;
  const api = async (_: string, method?: string) => {
    // Only calls without a method count as polls. The first sees 0 and passes, the second sees 1
    // and throws; a POST passes.
    if (!method && polls++) throw apiError('No.', 403);
    return { token: 't', revision: 2, canEdit: edit, presence: [], schedule: [loadOut], conflicts: [] };
  };
  life = new AbortController();
  const host = document.body.firstElementChild as HTMLElement;
  return { host, controller: bindRunOfShow(host, { api: api as Api, user: 'me', signal: life.signal }) };
};

test('a reader’s list stays current, and goes with their access', async () => {
  const { host } = open(false);
  const lines = () => host.querySelector('[data-ros-readonly]')?.textContent;
  expect([lines(), host.querySelector('form')]).toEqual(['No set times yet.', null]);
  await expect.poll(lines).toBe('Next day · 12:30 AM · Load-out · Show Lead');
  await expect.poll(lines, { timeout: 5000 }).toBe('Show access changed.');
});

test('an editor who loses access keeps their words on the page, and no link waits for a save', async () => {
  const { host, controller } = open(true);
  const notes = () => host.querySelector('[data-schedule-list] textarea') as HTMLTextAreaElement;
  await expect.poll(notes).toBeTruthy();
  // Setting the value fires no input event, so no autosave starts. dirty() still finds the edit,
  // because it reads the rows.
  notes().value = 'Gate 2';
  await expect.poll(() => notes().disabled, { timeout: 5000 }).toBe(true);
  expect([notes().value, controller?.dirty(), controller?.canSave()]).toEqual(['Gate 2', true, false]);
});

test('a new row that says too little is not called saved, and its notes are not left behind unasked', async () => {
  const { host, controller } = open(true);
  const note = () => host.querySelector('[data-save-state]')?.textContent;
  await expect.poll(() => host.querySelector('[data-schedule-list] textarea')).toBeTruthy();
  host.querySelector<HTMLElement>('[data-schedule-add]')?.click();
  // The click updates the status text synchronously. A started row without notes has nothing to
  // lose, so it is not dirty.
  expect([note(), controller?.dirty()]).toEqual(['Finish the start time and activity to save the schedule.', false]);
  const notes = host.querySelector('[data-schedule-row]:last-child textarea') as HTMLTextAreaElement;
  notes.value = 'Bring the ramp';
  notes.dispatchEvent(new Event('input', { bubbles: true }));
  expect(controller?.dirty()).toBe(true);
});

test('a save goes to the field that an activity lacks', async () => {
  const { host } = open(true);
  const name = () => host.querySelector('[data-schedule-list] [name="activity"]') as HTMLInputElement;
  await expect.poll(name).toBeTruthy();
  // Emptied without an event, so the message below can only come from the submit.
  name().value = '';
  host.querySelector('form')?.requestSubmit();
  expect(document.activeElement).toBe(name());
  expect(name().closest('label')?.textContent).toContain('Name the activity or artist.');
});
