/*
 * Runs four checks, from pure functions up to whole pages. The first two call the question and
 * rule functions directly and compare ids and notes. The other two open the room in a made-up
 * shell that answers from a table of paths, go to an address as a member would, and read the form
 * from the DOM. Those two poll wherever the page reacts later, as an immediate read could see the
 * old state.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import type { AvailabilityRule } from '../../records/open-work-records.ts';
import { questionsFrom } from './questions.ts';
import { openRoom } from './room.ts';
import { draftOf, rebasedDraft } from './rule-draft.ts';

test('a question keeps its id wherever it moves, and a new one takes no id that has answers', () => {
  const first = questionsFrom('Have u done this before? *\n\n  Anything else?  ');
  expect(first).toEqual([
    { id: 'q0', label: 'Have u done this before?', required: true },
    { id: 'q1', label: 'Anything else?', required: false },
  ]);
  // `q4` is the highest number in use, so new ids start at `q5`. The first "Anything else?" takes
  // over `q1` although its star changed; its duplicate finds nothing left to claim and becomes
  // `q6`.
  const moved = questionsFrom('Shirt size*\nAnything else? *\nAnything else?', first, ['q0', 'q4']);
  expect(moved.map(({ id }) => id)).toEqual(['q5', 'q1', 'q6']);
});

test('unsaved rules are laid over those that another window saved', () => {
  const rule = (id: string | undefined, note: string) => ({ id, note }) as AvailabilityRule;
  const base = [rule('a', 'kept'), rule('b', 'removed here'), rule('c', 'before'), rule('d', 'removed there')];
  const draft = draftOf(base);
  draft.delete('b');
  draft.set('c', rule('c', 'edited here')).set('x', rule(undefined, 'added here')).set('y', rule(undefined, 'arrived'));
  // Here `b` and `c` are as they were, `d` is gone, and `f` says the same as the unsaved `y`. That
  // makes `y` count as saved, so "arrived" is expected once.
  const newest = [rule('a', 'edited there'), ...base.slice(1, 3), rule('e', 'added there'), rule('f', 'arrived')];
  expect([...rebasedDraft(base, draft, newest).values()].map(({ note }) => note)).toEqual([
    'edited there',
    'edited here',
    'added there',
    'arrived',
    'added here',
  ]);
});

test('a picked show gives its date, zone, venue and contact, and nothing else', async () => {
  const show = { id: 's', title: 'Salt', date: '2099-01-05', timeZone: 'America/New_York', venue: 'Anvil', leadId: '' };
  const { open, pageAt, main } = madeUpShell({
    '/workspace/opportunities/options': {
      shows: [show],
      roles: { door: 'Door', other: 'Other' },
      people: [],
      skills: {},
      fundedRewards: [],
    },
  });
  open(openRoom);
  await pageAt('#/work/opportunities/new?role=door');
  const form = main.querySelector('[data-crew-editor]') as HTMLFormElement;
  const sent = () => Object.fromEntries(new FormData(form));
  // These fields are checked before and after the pick, which shows that the pick leaves them
  // alone.
  const empty = { title: '', call: '', out: '', responseDeadlineLocal: '', 'prep:agePolicy': 'unknown' };
  expect(sent()).toMatchObject({ ...empty, eventId: '', role: 'door', prepEnabled: 'true' });
  main.querySelector<HTMLElement>('[data-pick-show]')?.click();
  const known = { eventId: 's', date: show.date, timeZone: show.timeZone, location: 'Anvil' };
  await expect.poll(sent).toMatchObject({ ...empty, ...known });
});

test('a typed rule outlasts a redraw, and nothing is saved without it', async () => {
  const preferences = {
    timeZone: 'UTC',
    sharing: 'private',
    travelMinutes: null,
    interests: [],
    rules: [],
    revision: 1,
  };
  const shown = { from: '2099-01-05', until: '2099-02-01', days: [], legacy: [], history: [] };
  const { open, pageAt, main, shell, writes } = madeUpShell({
    '/workspace/availability?': { ...preferences, ...shown },
  });
  open(openRoom);
  await pageAt('#/work/availability');
  // Looks the field up each time, because a redraw may put another element in its place.
  const note = () => main.querySelector('[name=note]') as HTMLTextAreaElement;
  await userEvent.fill(note(), 'Away');
  await expect.poll(() => note().closest('[data-crew-guarded]')).toBeTruthy();
  await shell.render();
  expect(note().value).toBe('Away');
  main.querySelector<HTMLElement>('[data-availability-form] [type=submit]')?.click();
  await expect.poll(() => main.querySelector('.form-error')?.textContent).toContain('not in the list yet');
  expect(writes()).toEqual([]);
});
