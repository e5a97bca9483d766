/** Rules about a guide's phases for page and server: which can be edited, and the columns of their tables. */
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

/** Whether a phase can only be read. After the show, only the recap is still edited. */
export const phaseArchiveView = (guide: Stated, phase: string): boolean =>
  phaseHistoryLocked(guide) || (guide.showState === 'past' && phase !== 'postshow');

export const needsDateRequest = ({
  dateRequestMode,
  dateApproval,
}: Pick<ShowGuide, 'dateRequestMode' | 'dateApproval'>): boolean =>
  dateRequestMode === 'phase-one' && !['requested', 'approved'].includes(dateApproval?.status);

export const lineupFields = ['primaryBands', 'backupBands', 'confirmedBands'];

/** These are shown in a phase but edited elsewhere, so they are never in its patches. */
export const carriedFields = ['runOfShow', ...lineupFields];

/** The columns of each kind of table, in the order of a row's cells. */
export const rowKeys: Record<TableType, readonly string[]> = {
  bands: ['name'],
  schedule: ['time', 'activity', 'owner'],
  posts: ['date', 'content', 'owner'],
  guests: ['band', 'first', 'last'],
};

export const isTable = ({ type }: { type: string }): boolean => Object.hasOwn(rowKeys, type);

/** The fields that a reviewer can return for correction, with their labels. */
export const correctionLabels = (definition: readonly { id: string; label: string }[]): Map<string, string> =>
  new Map([
    ...definition.map(({ id, label }) => [id, label] as const),
    ['summary', 'Phase report'],
    ['evidence', 'Supporting evidence'],
    ['requirements', 'SOP requirements'],
    ['blocker', 'Recorded blocker'],
  ]);
