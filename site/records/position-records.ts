/** Who holds which job on a show. */
import type { WorkPerson } from './production-store-records.ts';
import type { Day } from './show-records.ts';

export interface PositionShow {
  id: string;
  title: string;
  date: Day;
  time: string;
  venue: string;
}

/** `GET /workspace/positions`. */
export interface PositionList {
  /** `held` of their `positions` have somebody. */
  shows: (PositionShow & { held?: number; positions?: number })[];
  own: (PositionShow & { label: string })[];
}

export interface ShowPosition {
  key: string;
  label: string;
  holders: WorkPerson[];
  canEdit: boolean;
  /** It has one holder at most. */
  single: boolean;
  /** Accepted a shift for this work, and could hold an empty position. For those who may change it. */
  onShift?: WorkPerson[];
}

/** `GET /workspace/positions/<show>`. */
export interface ShowPositions {
  show: PositionShow & { publicId?: string };
  own: { label: string; tool: string }[];
  /** For those who may assign. */
  positions?: ShowPosition[];
  canAssign: boolean;
  revision: number;
}

/** `PUT /workspace/positions/<show>`. */
export interface PositionChange {
  position: string;
  memberIds: string[];
  reason: string;
  revision: number;
}

/** The same address with `picker=people`. */
export interface PositionPeople {
  items: WorkPerson[];
  more: boolean;
}
