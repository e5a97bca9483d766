/*
 * Checks which action an assignment leads with, which others are offered and in what order, and
 * which sentence explains the next step. Both tables build a bare task with `taskOf` and pass it
 * straight to the functions, so no page or server is involved.
 */
import { expect, test } from 'vitest';
import type { WorkTask } from '../../records/task-records.ts';
import { nextAssignmentStep, stepOf } from './task-actions.ts';

/**
 * Rights are given as words, and those not named are simply missing, which counts as not having
 * them. `more` is spread last and replaces whole fields, such as the assignee.
 */
const taskOf = (kind: string, status: string, rights: string, more: object = {}) =>
  ({
    kind,
    status,
    assignee: 'bea',
    blockers: [],
    event: {},
    data: { briefSnapshot: {} },
    rights: Object.fromEntries(rights.split(' ').map((right) => [right, true])),
    ...more,
  }) as unknown as WorkTask;

const held = { blockers: [{ label: 'The flyer' }] };

// With a blocker, the reviewer of a submitted flyer loses "approve"; "revise" remains but can
// never lead, hence the undefined primary action.
test.each([
  ['decision', 'offered', 'own', {}, 'accept', 'decline block'],
  ['decision', 'accepted', 'own', held, 'start', 'block'],
  ['flyer', 'draft_submitted', 'review assign', {}, 'approve', 'block revise cancel'],
  ['flyer', 'draft_submitted', 'review', held, undefined, 'revise'],
  ['flyer', 'approved', 'own', {}, 'submit', 'block'],
  ['coverage', 'confirmed', 'review assign', {}, 'deliver', 'attended block cancel'],
  ['coverage', 'accepted', 'review assign', {}, 'confirm', 'start block cancel'],
  ['promo', 'complete', 'assign', { event: { venue: 'Moved' } }, undefined, 'refresh_brief reopen'],
])('%s, %s, for %s', (kind, status, rights, more, primary, others) => {
  const step = stepOf(taskOf(kind, status, rights, more));
  expect([step.primary?.[0], step.others.map(([action]) => action).join(' ')]).toEqual([primary, others]);
});

// "expired" matches no row of its own and so tests the fallback sentences.
test.each([
  ['declined', 'assign', { assignee: '' }, 'Choose a replacement'],
  ['requested', 'review', { assignee: '' }, 'The show lead needs to assign an owner.'],
  ['offered', 'assign', {}, 'Waiting for the assigned person to accept'],
  ['expired', 'own', {}, 'Create the artwork from the brief.'],
])('the next step of a flyer that is %s, for %s', (status, rights, more, words) => {
  expect(nextAssignmentStep(taskOf('flyer', status, rights, more))).toContain(words);
});
