/** Work that is proven by its pay, so that nobody has to confirm that it was done. */
import { rowsOn } from '../server/desk-records.ts';
import type { Town } from '../server/town.ts';
import type { Shift } from '../staffing/shifts/shifts.ts';

/** Whether the shift is over and its hours are approved or paid. */
export const isWorkAccepted = (town: Town, { id, show, account, terms }: Shift): boolean =>
  terms.endsAt <= town.clock.stamp() &&
  rowsOn(town.payLines, show).some(
    (line) =>
      line.terms.sourceId === id &&
      line.terms.payeeId === account &&
      (line.status === 'paid' || (line.status !== 'void' && line.hours?.status === 'approved')),
  );
