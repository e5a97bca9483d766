/** What page and server both know of a guide's phases: which can be written in, and what their tables hold. */
import type { ShowGuide, ShowState, TableType } from '../../records/production-records.ts';

export const phaseShowLabels: Partial<Record<ShowState, string>> = {
  past: 'Past show',
  cancelled: 'Cancelled show',
  postponed: 'Postponed show',
  removed: 'Show removed',
};

type Stated = Pick<ShowGuide, 'showState'>;

export const phaseHistoryLocked = ({ showState }: Stated): boolean =>
  showState === 'cancelled' || showState === 'removed';

/** Whether a phase is only a record by now. After the show the recap alone is still work. */
export const phaseArchiveView = (guide: Stated, phase: string): boolean =>
  phaseHistoryLocked(guide) || (guide.showState === 'past' && phase !== 'postshow');

export const needsDateRequest = ({
  dateRequestMode,
  dateApproval,
}: Pick<ShowGuide, 'dateRequestMode' | 'dateApproval'>): boolean =>
  dateRequestMode === 'phase-one' && !['requested', 'approved'].includes(dateApproval?.status);

export const lineupFields = ['primaryBands', 'backupBands', 'confirmedBands'];

/** A phase shows these, but they are edited elsewhere and never enter its patches. */
export const carriedFields = ['runOfShow', ...lineupFields];

/** The columns of each kind of table, in the order in which a row holds them. */
export const rowKeys: Record<TableType, readonly string[]> = {
  bands: ['name'],
  schedule: ['time', 'activity', 'owner'],
  posts: ['date', 'content', 'owner'],
  guests: ['band', 'first', 'last'],
};

export const isTable = ({ type }: { type: string }): boolean => Object.hasOwn(rowKeys, type);

/** What a reviewer may send back for correction, with its label. */
export const correctionLabels = (definition: readonly { id: string; label: string }[]): Map<string, string> =>
  new Map([
    ...definition.map(({ id, label }) => [id, label] as const),
    ['summary', 'Phase report'],
    ['evidence', 'Supporting evidence'],
    ['requirements', 'SOP requirements'],
    ['blocker', 'Recorded blocker'],
  ]);
