/** A worker is asked whether they still come at their call time. It has a revision of its own beside the shift's. */
import { path } from '../../../site/kit/answers.ts';
import { personName } from '../../crew/crew-members.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { checkShift, isOff, leadsOf, type Shift, tellOfShift } from '../../staffing/shifts/shifts.ts';

export const reconfirmHref = (show: string): string => path`#/staff-show/${show}/reconfirm`;

/**
 * A shift without a request counts as 0, so its first request gets revision 1.
 */
const revisionOf = ({ reconfirmation }: Shift): number => reconfirmation?.revision ?? 0;

/**
 * A new request replaces the last one with its answer and note, but goes on counting: the first
 * request is 1, its answer 2, a second request 3.
 */
export const askReconfirmation = (town: Town, actor: string, shift: Shift, note = ''): void => {
  shift.reconfirmation = { status: 'asked', revision: revisionOf(shift) + 1, note };
  tellOfShift(town, shift, [shift.account], actor, 'Confirm your call time', { href: reconfirmHref(shift.show) });
};

export const awaitsReconfirmation = (town: Town, { reconfirmation, status, show }: Shift): boolean =>
  reconfirmation?.status === 'asked' && (status === 'accepted' || status === 'confirmed') && !isOff(town, show);

/**
 * Both revisions have to match. The second check catches an answer to an earlier request even
 * where the shift's own revision is still the same.
 */
export const checkReconfirmation = (shift: Shift, sent: Sent): void => {
  checkShift(shift, sent.revision);
  checkRevision(
    sent.reconfirmRevision,
    revisionOf(shift),
    'This request changed since u opened it. Review it and try again.',
  );
};

/** A worker who cannot come keeps the shift until a lead gives it to a backup. */
export const answerReconfirmation = (town: Town, shift: Shift, status: 'confirmed' | 'declined', note = ''): void => {
  // The shift's own status is not touched here. The higher revision makes a second answer from the
  // same form out of date.
  shift.reconfirmation = { status, revision: revisionOf(shift) + 1, note };
  const urgent = status === 'declined';
  const news = `${personName(town, shift.account)} ${urgent ? 'cannot attend' : 'confirmed the call time'}`;
  tellOfShift(town, shift, leadsOf(town, shift), shift.account, news, { href: reconfirmHref(shift.show), urgent });
};

export const reconfirm = (town: Town, shift: Shift, sent: Sent): void => {
  // Revisions come first, so an old form is told that the request changed and not that nothing is
  // waiting.
  checkReconfirmation(shift, sent);
  if (!awaitsReconfirmation(town, shift)) refuse(409, 'This call time waits for no confirmation.');
  answerReconfirmation(town, shift, 'confirmed');
};
