/** The stored part of each show's guide. Statuses, requirements and deadlines are worked out from it. */
import type { LiveRow } from '../../../site/records/live-records.ts';
import type {
  FieldChange,
  FieldName,
  FieldValue,
  PhaseDecision,
  PhaseId,
  PhaseReport,
  PromoterRules,
  RowValue,
  ShowState,
} from '../../../site/records/production-records.ts';
import type { Production } from '../../../site/records/production-store-records.ts';
import type { Day, Timestamp } from '../../../site/records/show-records.ts';
import { eventAdmission } from '../../../site/shows/shared/event-admission.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { productionOf } from '../productions.ts';

/** People are account ids. */
export interface KeptGuide {
  /** The day on which work begins. Without one, the deadlines count back from the show. */
  startDate?: Day;
  /** Deadlines of its preset, in days from the show. */
  offsets: Partial<Record<PhaseId, number>>;
  /** The lineup as it was last saved. `unlisted` are the bands without a page. */
  bill?: { names: string[]; artistIds: string[]; unlisted: string[] };
  phases: Partial<Record<PhaseId, KeptPhase>>;
}

export interface KeptPhase extends PhaseReport {
  /** Only the fields that no other record stores. */
  fields: Record<string, FieldValue>;
  rows: Record<string, LiveRow<RowValue>[]>;
  edited: Record<string, string>;
  deadline?: { due: Day; reason: string; at: Timestamp };
  /** These three lists have the oldest first. */
  submissions: Submission[];
  exceptions: KeptException[];
  history: { id: string; actor: string; created: Timestamp; changes: FieldChange[] }[];
  /** The assignments that hold its screenshots. */
  proofTasks: string[];
}

export interface Submission {
  id: string;
  by: string;
  at: Timestamp;
  /** The phase as it was handed in. */
  snapshot: PhaseReport & { fields: Record<string, FieldValue> };
  /** The labels of the rules that have changed since. */
  changedRules?: string[];
  review?: { status: PhaseDecision; by: string; at: Timestamp; note: string; corrections: FieldName[] };
}

export interface KeptException {
  key: string;
  label: string;
  reason: string;
  replacement: string;
  actor: string;
  at: Timestamp;
  /** Digest of the facts that it was granted on. */
  facts: string;
  revoked?: boolean;
  invalidatedAt?: Timestamp;
}

export const stores = () => ({
  guides: new Map<string, KeptGuide>(),
  guideRules: {
    normalMin: 2,
    normalMax: 5,
    nightMin: 5,
    nightMax: 8,
    dayMax: 14,
    lineupPercent: 60,
    guestSlots: 2,
    guestCutoffHours: 24,
  } as PromoterRules,
});

const blankPhase = (): KeptPhase => ({
  fields: {},
  rows: {},
  summary: '',
  links: [],
  blocker: '',
  evidenceTaskIds: [],
  edited: {},
  submissions: [],
  exceptions: [],
  history: [],
  proofTasks: [],
});

/** For reading. A show without a stored guide gets a blank one, which is not stored. */
export const guideOf = (town: Town, id: string): KeptGuide => town.guides.get(id) ?? { offsets: {}, phases: {} };

export const keptPhase = (guide: KeptGuide, phase: PhaseId): KeptPhase => guide.phases[phase] ?? blankPhase();

/** For writing: like `guideOf`, but stores the guide. */
export const openGuide = (town: Town, id: string): KeptGuide => {
  const guide = guideOf(town, id);
  town.guides.set(id, guide);
  return guide;
};

export const openPhase = (town: Town, id: string, phase: PhaseId): KeptPhase => {
  const guide = openGuide(town, id);
  guide.phases[phase] ??= blankPhase();
  return guide.phases[phase];
};

/** Sets up the guide of a new draft. Work starts today unless another day is named. */
export const startGuide = (
  town: Town,
  id: string,
  { preset, startDate, offsets = {} }: { preset?: string; startDate?: Day; offsets?: KeptGuide['offsets'] } = {},
): void => {
  Object.assign(openGuide(town, id), { startDate: startDate || town.clock.day(), offsets });
  if (preset) openPhase(town, id, 'proposal').fields.showType = preset;
};

/** The current records that a guide is worked out from. */
export interface GuidedShow {
  town: Town;
  show: ShowRecord;
  production: Production;
  guide: KeptGuide;
}

export const guidedShow = (town: Town, id: string): GuidedShow => {
  const production = productionOf(town, id);
  return { town, show: town.shows.get(id) as ShowRecord, production, guide: guideOf(town, id) };
};

export const showStateOf = (town: Town, show: ShowRecord): ShowState => {
  if (town.productions.get(show.id)?.state === 'removed') return 'removed';
  const { cancelled, postponed, past } = eventAdmission(show, town.clock.now());
  // A draft's date is only a wish until it is approved, so until then the show cannot be past.
  const isDated = show.published || town.productions.get(show.id)?.dateRequest.status === 'approved';
  return (cancelled && 'cancelled') || (postponed && 'postponed') || (past && isDated && 'past') || 'active';
};
