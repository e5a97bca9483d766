/*
 * Checks that a status badge updated in place ends up like one drawn afresh. One badge is drawn as
 * a draft and passed through `updatePhaseMarkers`, the other is drawn as passed, and class, tone
 * and text are compared.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { PhaseStatus } from '../../records/production-records.ts';
import { updatePhaseMarkers } from '../shared/live-marks.ts';
import { statusBadge } from './guide-parts.ts';

/**
 * The badge gets a parent because `updatePhaseMarkers` is given a root to search.
 */
const badgeOf = (status: PhaseStatus) => {
  const root = document.createElement('div');
  root.append(built(statusBadge({ id: 'proposal', status })));
  return { root, badge: root.firstElementChild as HTMLElement };
};

test('a phase that passes while its guide is open gets the same stamp as one that is drawn later', () => {
  const { root, badge } = badgeOf('draft');
  updatePhaseMarkers(root, { steps: [{ id: 'proposal', status: 'passed' }] });
  const later = badgeOf('passed').badge;
  // The literal class names keep the comparison below from succeeding with two badges that are
  // wrong in the same way.
  expect(badge.className).toBe('stamp guide-status guide-status-passed');
  expect([badge.className, badge.dataset.tone, badge.textContent]).toEqual([
    later.className,
    later.dataset.tone,
    later.textContent,
  ]);
});
