/** A worker is asked whether they still come at their call time. It has a revision of its own beside the shift's. */
import { personName } from '../../crew/crew-members.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { checkShift, isOff, leadsOf, type Shift, tellOfShift } from '../../staffing/shifts/shifts.ts';
import { assignmentHref } from '../desk-news.ts';

export const askReconfirmation = (town: Town, actor: string, shift: Shift): void => {
  shift.reconfirmation = { status: 'asked', revision: (shift.reconfirmation?.revision ?? 0) + 1 };
  tellOfShift(town, shift, [shift.account], actor, 'Confirm ur call time', { href: assignmentHref(shift.id) });
};

export const awaitsReconfirmation = (town: Town, { reconfirmation, status, show }: Shift): boolean =>
  reconfirmation?.status === 'asked' && (status === 'accepted' || status === 'confirmed') && !isOff(town, show);

export const reconfirm = (town: Town, shift: Shift, sent: Sent): void => {
  const { revision = 0 } = shift.reconfirmation ?? {};
  checkShift(shift, sent.revision);
  checkRevision(sent.reconfirmRevision, revision, 'This request changed since u opened it. Review it and try again.');
  if (!awaitsReconfirmation(town, shift)) refuse(409, 'This call time waits for no confirmation.');
  shift.reconfirmation = { status: 'confirmed', revision: revision + 1 };
  const news = `${personName(town, shift.account)} confirmed the call time`;
  tellOfShift(town, shift, leadsOf(town, shift), shift.account, news);
};
