/** The names of the kinds and states of assignments on the work pages. */

import type { Markup } from '../../kit/markup.ts';
import { spaced } from '../../kit/markup.ts';
import { stamp } from '../../kit/parts/tones.ts';
import { dayLabel } from '../../kit/time/labels.ts';

/** In the order of the board's lanes. */
export const kindNames: Readonly<Record<string, string>> = {
  flyer: 'Flyers',
  promo: 'Promotion',
  coverage: 'Photo coverage',
  decision: 'General tasks',
};

export const taskStatusNames: Readonly<Record<string, string>> = {
  requested: 'Unassigned',
  offered: 'Awaiting acceptance',
  draft_submitted: 'Artwork for review',
  review: 'Needs review',
  final_ready: 'Final approved',
  revisions_requested: 'Changes requested',
};

export const taskStatusName = (status: string): string => taskStatusNames[status] ?? spaced(status);

/** States that have another name in the table of tones. */
const meanings: Readonly<Record<string, string>> = { requested: 'unassigned', delivered: 'review' };

export const taskChip = (status: string): Markup =>
  stamp(meanings[status] ?? status, taskStatusName(status), { className: `work-status work-status-${status}` });

export const workDate = (when?: string | null): string => dayLabel(when, { empty: 'No date' });
