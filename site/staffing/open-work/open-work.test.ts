import { expect, test } from 'vitest';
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
  const moved = questionsFrom('Shirt size*\nAnything else? *\nAnything else?', first, ['q0', 'q4']);
  expect(moved.map(({ id }) => id)).toEqual(['q5', 'q1', 'q6']);
});

test('unsaved rules are laid over those that another window saved', () => {
  const rule = (id: string | undefined, note: string) => ({ id, note }) as AvailabilityRule;
  const base = [rule('a', 'kept'), rule('b', 'removed here'), rule('c', 'before'), rule('d', 'removed there')];
  const draft = draftOf(base);
  draft.delete('b');
  draft.set('c', rule('c', 'edited here')).set('x', rule(undefined, 'added here')).set('y', rule(undefined, 'arrived'));
  const newest = [rule('a', 'edited there'), ...base.slice(1, 3), rule('e', 'added there'), rule('f', 'arrived')];
  expect([...rebasedDraft(base, draft, newest).values()].map(({ note }) => note)).toEqual([
    'edited there',
    'edited here',
    'added there',
    'arrived',
    'added here',
  ]);
});

test('a new rule says that it is not saved yet; one that exists already is not added again, and the form says so', async () => {
  const days = { from: '2030-01-07', until: '2030-01-07' };
  const saved = {
    ...days,
    id: 'r1',
    kind: 'exception',
    state: 'unavailable',
    start: '',
    end: '',
    weekdays: [],
    note: '',
  };
  const record = { ...days, timeZone: '', sharing: 'private', travelMinutes: null, interests: [], rules: [saved] };
  const { open, pageAt, main } = madeUpShell({
    '/workspace/availability?': { ...record, days: [], legacy: [], history: [], revision: 1 },
  });
  open(openRoom);
  await pageAt('#/work/availability');
  const add = () => main.querySelector<HTMLElement>('[data-rule-form] [type=submit]')?.click();
  const rules = () =>
    [...main.querySelectorAll('.rule-list [data-key]')].map((rule) => rule.textContent.includes('Not saved yet'));
  add();
  await expect.poll(rules).toEqual([false, true]);
  add();
  await expect.poll(() => main.querySelector('[data-rule-form]')?.textContent).toContain('This rule exists already.');
  expect(rules()).toEqual([false, true]);
});

test('work for a role of a show starts with what is usual for it, and keeps what somebody changed', async () => {
  const { open, pageAt, main, shell } = madeUpShell({
    '/workspace/opportunities/options?show=s': {
      shows: [
        {
          id: 's',
          title: 'Salt',
          date: '2099-01-05',
          venue: 'Anvil',
          callTimes: { door: '18:30', sound: '16:00' },
          ends: '23:00',
          age: '18+',
          access: 'Ramp by the yard',
        },
      ],
      roles: { door: 'Door', sound: 'Sound', other: 'Other' },
      people: [],
      skills: {},
      fundedRewards: [],
    },
  });
  open(openRoom);
  await pageAt('#/work/opportunities/new?show=s&role=door&state=published');
  const form = main.querySelector('[data-crew-editor]') as HTMLFormElement;
  const sent = () => Object.fromEntries(new FormData(form));
  const door = { title: 'Door for Salt', call: '18:30', out: '23:00', responseDeadlineLocal: '2099-01-04T18:30' };
  expect(sent()).toMatchObject({ ...door, state: 'published' });

  const editor = shell.screen('opportunityEditor');
  await editor.call('follow', form);
  const missing = () => [...form.querySelectorAll('[data-still-missing] button')].map(({ textContent }) => textContent);
  expect(missing()).toEqual(['Duties and commitment']);
  (form.elements.namedItem('title') as HTMLInputElement).value = 'Stamp hands';
  const role = form.elements.namedItem('role') as HTMLSelectElement;
  role.value = 'sound';
  await editor.call('changeRole', role);
  expect(sent()).toMatchObject({ title: 'Stamp hands', call: '16:00', responseDeadlineLocal: '2099-01-04T16:00' });

  const brief = { 'prep:agePolicy': '18+', 'prep:accessibility': 'Ramp by the yard' };
  expect(sent()).toMatchObject(brief);
  const state = form.elements.namedItem('state') as HTMLSelectElement;
  (form.elements.namedItem('prepEnabled') as HTMLInputElement).checked = true;
  await editor.call('follow', form);
  const breaks = form.elements.namedItem('prep:breaks') as HTMLTextAreaElement;
  expect(breaks.validity.valid).toBe(false);
  state.value = 'draft';
  await editor.call('follow', form);
  expect(breaks.validity.valid).toBe(true);
});
