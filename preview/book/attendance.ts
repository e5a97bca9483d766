/** Shows that people were confirmed at. Only the ledger of evidence writes here. */
import type { AttendedShow } from '../../site/records/profile-records.ts';
import { ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface Attendance {
  account: string;
  show: string;
  /** When the door confirmed it. */
  at: string;
}

export const stores = () => ({
  /** By member and show. */
  attendance: new Map<string, Attendance>(),
});

export const attendanceOf = (town: Town, account: string): Attendance[] =>
  ownedBy(town.attendance, account).sort((a, b) => b.at.localeCompare(a.at));

export const historyOf = (town: Town, account: string): AttendedShow[] =>
  attendanceOf(town, account).flatMap(({ show, at }) => {
    const held = town.shows.get(show);
    return held ? [{ event: { id: held.id, title: held.title, date: held.date }, verified: at }] : [];
  });
