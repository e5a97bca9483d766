/** Work that was offered or given to somebody. It opens Crew HQ and the show to them. */
import type { Town } from '../server/town.ts';

export interface OwnWork {
  show: string;
  /** A confirmed shift, which opens the show day. */
  onTheDay?: boolean;
  /** The status of the shift, task or offer. */
  status?: string;
}

/** A store of work that is addressed to a person adds its line here. */
const sources: ((town: Town, account: string) => OwnWork[])[] = [
  (town, account) =>
    [...town.productions.values()]
      .filter(({ positions }) => Object.values(positions).some((holders) => holders.includes(account)))
      .map(({ id }) => ({ show: id })),
  (town, account) =>
    [...town.shifts.values()]
      .filter((shift) => shift.account === account)
      .map(({ show, status }) => ({ show, status, onTheDay: status === 'confirmed' || status === 'attended' })),
  (town, account) =>
    [...town.practiceRooms]
      .filter(([, { seats }]) => Object.values(seats).some(({ owner }) => owner === account))
      .map(([show]) => ({ show })),
  (town, account) => [...town.tasks.values()].filter(({ assignee }) => assignee === account),
  (town, account) =>
    [town.partners, town.promoItems, town.followups, town.backupLeads].flatMap((store) =>
      [...store.values()].filter(({ owner }) => owner === account),
    ),
  (town, account) =>
    [...town.showHandoffs.values(), ...town.gearReservations.values()].filter(
      (row) => row.status !== 'cancelled' && (row.owner === account || ('from' in row && row.from === account)),
    ),
  (town, account) =>
    [...town.crewPilots.values()].filter(({ seats }) =>
      Object.values(seats).some(({ memberId }) => memberId === account),
    ),
  // A deal memo reaches its recipient once it is approved.
  (town, account) =>
    [...town.dealMemos.values()].filter(({ versions }) =>
      versions.some(({ owner, status }) => owner === account && status !== 'draft'),
    ),
];

export const ownWork = (town: Town, account: string): OwnWork[] => sources.flatMap((source) => source(town, account));
