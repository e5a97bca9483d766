/** A shift as the operations desk and the offers inbox read it. */
import type { AgencyRecord, ShiftData } from '../../../site/records/operations-records.ts';
import type { Shift } from '../../staffing/shifts/shifts.ts';
import { payoutOfShift } from '../../staffing/shifts/terms.ts';

/**
 * With `staffs`, includes the backups and the lead's record of the confirmation. Any of the three flags includes the
 * pay.
 */
export const shiftRecord = (
  shift: Shift,
  { staffs = false, mine = false, runs = false } = {},
): AgencyRecord<ShiftData> => {
  const { id, revision, account: owner = '', status, terms, arrivedAt, confirmation } = shift;
  const { role, date, call, out, briefing } = terms;
  const { backups = [], proof, reason } = staffs ? shift : {};
  const [backup] = backups;
  const data: ShiftData = {
    role,
    status,
    date,
    call,
    out,
    briefing,
    ...(backup && { backup, backups }),
    ...(proof && { proof }),
    ...(reason && { reason }),
    ...((staffs || mine || runs) && { ...payoutOfShift(terms), terms: terms.terms }),
    ...(arrivedAt && { arrivedAt }),
    openToCrew: Boolean(shift.openToCrew),
    stateHistory: shift.history.map(({ to, at }) => ({ to, at })),
  };
  return {
    id,
    revision,
    kind: 'shift',
    owner,
    data,
    confirmation: staffs && confirmation ? { name: confirmation.name } : undefined,
  };
};
