/**
 * The ledger of evidence: memories, purchases, entries and contributions. Attendance, and the contributions that
 * stickers count, follow from its accepted records.
 */
import type {
  ContributionType,
  DatePrecision,
  EvidenceType,
  ParticipationRecord,
  ParticipationStatus,
} from '../../../site/records/participation-records.ts';
import { keyOf, ownedBy } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOfEarlierNight } from '../../shows/show-night.ts';
import { grantEarned } from '../stickers.ts';

export interface Evidence {
  id: string;
  /** An admission without it is anonymous. */
  account?: string | undefined;
  type: EvidenceType;
  status: ParticipationStatus;
  revision: number;
  /** Changed since its owner looked. */
  unread: boolean;
  show?: string | undefined;
  /** The title of what it is about, if that is not a listed show. */
  title?: string;
  source: string;
  recordedAt: string;
  observedAt: string;
  datePrecision: DatePrecision;
  evidence: string;
  /** The account that wrote it down. */
  by?: string | undefined;
  /** The kind of admission on which they came in. */
  admission?: string;
  /** How many guests came in with them on their voucher. */
  guests?: number;
  /** The provider's event, ticket and seat, for what was imported. */
  seat?: string;
  /** When the latest report that contains this seat was made. */
  exportedAt?: string;
  orderState?: string;
  /** Staff have decided about this record, so no import changes it again. */
  decided?: boolean;
  latestChange?: ParticipationRecord['latestChange'];
  history: ParticipationRecord['history'];
  /**
   * How many steps of `history` are from before the record left another member. Only reviewers see those, and its
   * evidence.
   */
  inherited?: number;
}

export const stores = () => ({ participation: new Map<string, Evidence>() });

export const contributionTypes: ContributionType[] = [
  'performed',
  'worked',
  'volunteered',
  'vended',
  'credited_media',
  'credited_design',
  'legacy_contribution',
];

export const isEntry = ({ type, status }: Evidence): boolean => type === 'verified_entry' && status === 'accepted';

/** Whether the entry was for a night that was broken off before the show moved, so that it no longer counts. */
export const isBrokenOff = (town: Town, { show, observedAt }: Evidence): boolean => {
  const moved = town.shows.get(show ?? '');
  return moved !== undefined && isOfEarlierNight(moved, observedAt);
};

export const isInTonight = (town: Town, record: Evidence): boolean => isEntry(record) && !isBrokenOff(town, record);

export const entriesOf = (town: Town, account: string, show: string): Evidence[] =>
  ownedBy(town.participation, account).filter((record) => record.show === show && record.type === 'verified_entry');

export const entryTonight = (town: Town, account: string, show: string): Evidence | undefined =>
  entriesOf(town, account, show).find((record) => isInTonight(town, record));

export const unreadEvidence = (town: Town, account: string): number =>
  ownedBy(town.participation, account).filter(({ unread }) => unread).length;

/** Attendance follows from an accepted entry, and ends with it. A journal note then stays as a private note. */
const followEntries = (town: Town, account: string, show: string): void => {
  const key = keyOf(account, show);
  const entry = entriesOf(town, account, show).find(isEntry);
  if (Boolean(entry) === town.attendance.has(key)) return;
  const at = entry?.observedAt.includes('T') ? entry.observedAt : `${town.shows.get(show)?.date}T20:00:00-08:00`;
  if (entry) town.attendance.set(key, { account, show, at });
  else town.attendance.delete(key);
  for (const memory of ownedBy(town.memories, account))
    if (memory.show === show)
      Object.assign(memory, { corrected: !entry, featured: false, revision: memory.revision + 1 });
};

const follow = (town: Town, { id, account, show, type, status, recordedAt }: Evidence): void => {
  town.contributions.delete(id);
  if (!account) return;
  if (status === 'accepted' && contributionTypes.some((kind) => kind === type))
    town.contributions.set(id, { account, contribution: type, at: recordedAt });
  if (show) followEntries(town, account, show);
};

export type NewEvidence = Pick<Evidence, 'type' | 'status' | 'source'> & Partial<Evidence>;

/** Adds a record without granting stickers: for samples, whose books are filled afterwards. */
export const enterEvidence = (town: Town, given: NewEvidence): Evidence => {
  const { recordedAt = town.clock.stamp(), account, by } = given;
  const record: Evidence = {
    id: crypto.randomUUID(),
    revision: 1,
    unread: Boolean(account) && account !== by,
    recordedAt,
    observedAt: recordedAt,
    datePrecision: 'day',
    evidence: '',
    history: [{ action: 'recorded', at: recordedAt, reason: given.source }],
    ...given,
  };
  town.participation.set(record.id, record);
  follow(town, record);
  return record;
};

/** Adds a record, with the credit and the sealed stickers that it brings. */
export const addEvidence = (town: Town, given: NewEvidence): { record: Evidence; stickers: string[] } => {
  const record = enterEvidence(town, given);
  return { record, stickers: record.account ? grantEarned(town, record.account) : [] };
};

/**
 * Changes a record, and recounts the credit of its former and its present owner. `account: undefined` makes it
 * anonymous.
 */
export const changeEvidence = (
  town: Town,
  record: Evidence,
  change: Partial<Evidence>,
  { action, reason }: { action: string; reason: string },
): void => {
  const { type, status, account: former, show } = record;
  Object.assign(record, change, { revision: record.revision + 1 });
  if (former && former !== record.account) record.inherited = record.history.length;
  record.unread = Boolean(record.account);
  record.latestChange = { reason, before: { type, status }, after: { type: record.type, status: record.status } };
  record.history.push({ action, at: town.clock.stamp(), reason });
  follow(town, record);
  if (former && show) followEntries(town, former, show);
  for (const account of new Set([former, record.account])) if (account) grantEarned(town, account);
};

/**
 * Staff credit a member's attendance at a show, or reverse it. Stickers stay either way. Returns `false` if nothing had
 * to change. The caller writes the audit line.
 */
export const setAttendance = (
  town: Town,
  { account, show, active, by, reason }: { account: string; show: string; active: boolean; by: string; reason: string },
): boolean => {
  if (town.attendance.has(keyOf(account, show)) === active) return false;
  const entries = entriesOf(town, account, show);
  const changed = active ? entries.slice(-1) : entries.filter(isEntry);
  const [status, action] = active
    ? (['accepted', 'credit_restored'] as const)
    : (['reversed', 'credit_reversed'] as const);
  for (const record of changed) changeEvidence(town, record, { status, decided: true }, { action, reason });
  if (!changed.length) {
    const observedAt = town.shows.get(show)?.date ?? '';
    const source = 'Staff attendance correction';
    addEvidence(town, {
      type: 'verified_entry',
      status,
      account,
      show,
      by,
      source,
      observedAt,
      evidence: reason,
      decided: true,
    });
  }
  return true;
};

/** A number that changes with the member's attendance at a show. */
export const attendanceVersion = (town: Town, account: string, show: string): number =>
  entriesOf(town, account, show).reduce((sum, { revision }) => sum + revision, 0);
