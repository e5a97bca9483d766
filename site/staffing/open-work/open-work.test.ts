import { expect, test } from 'vitest';
import type { AvailabilityRule } from '../../records/open-work-records.ts';
import { questionsFrom } from './questions.ts';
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
