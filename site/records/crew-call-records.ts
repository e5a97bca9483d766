/** An accepted crew call: when and where somebody reports for a shift. */
import type { Day } from './show-records.ts';

export interface CalledShow {
  date?: Day;
  doorsTime?: string;
  time?: string;
  venue?: string;
}

export interface CrewCall {
  /** The id of the shift. */
  id: string;
  title: string;
  eventId: string;
  role: string;
  date: Day;
  timeZone?: string;
  call: string;
  location: string;
  contact?: { username: string; name: string } | undefined;
  /** A new call that waits for the worker's reply. */
  proposed?: { date: Day; call: string } | undefined;
  /** A change of the show that touches the call. */
  change?: { before?: CalledShow; after?: CalledShow; seen: boolean; latestHref?: string } | undefined;
  briefing: string;
}
