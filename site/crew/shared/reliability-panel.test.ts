/*
 * Checks the line that the reliability panel draws between a score of zero, which is shown, and a
 * missing score, which gives empty markup, and that an incident's stored words become one plain
 * line.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { reliabilityPanel } from './reliability-panel.ts';

test('a score of nothing is told, no score is not', () => {
  const counts = { completed: 1, tasks: 2, early: 0, onTime: 1, late: 0, worked: 3 };
  const incidentDetails = [{ date: '2026-05-08', impact: 'Late_load-in', title: '' }];
  const panel = built(reliabilityPanel({ score: 0, ...counts, incidentDetails }));
  expect(panel.querySelector('summary')?.textContent).toBe('staff reliability · 0/100');
  expect(panel.querySelector('li')?.textContent).toBe('2026 05 08 late load in');
  expect(reliabilityPanel({ ...counts, incidentDetails }).toString()).toBe('');
});
