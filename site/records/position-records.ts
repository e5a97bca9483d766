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
  shows: PositionShow[];
  own: (PositionShow & { label: string })[];
}

export interface ShowPosition {
  key: string;
  label: string;
  holders: WorkPerson[];
  canEdit: boolean;
  /** It has one holder at most. */
  single: boolean;
}

/** `GET /workspace/positions/<show>`. */
export interface ShowPositions {
  show: PositionShow & { publicId?: string };
  own: { label: string; tool: string }[];
  /** For those who may assign. */
  positions?: ShowPosition[] | null;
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

/** `GET /workspace/positions/<show>` with `picker=people`. */
export interface PositionPeople {
  items: WorkPerson[];
  more: boolean;
}
