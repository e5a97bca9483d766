/**
 * Photo assignments. Each belongs to a crew offer, a photographer's partner offer or a photo shift, which stores who
 * was asked, their answer and the pay. Stored here are the brief and the media access.
 */
import { path } from '../../../site/kit/answers.ts';
import type { PayoutTerms } from '../../../site/records/payout-records.ts';
import type { PhotoAssignment, PhotoBrief } from '../../../site/records/photography-records.ts';
import type { Account } from '../../account/people.ts';
import { isEngaged, type Partner, partnerState } from '../../operations/partners.ts';
import { producersOf } from '../../production/productions.ts';
import { digest, refuse } from '../../server/http.ts';
import { canEditShow, runsShow, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { fellThrough, isOff, openProposal, type Shift } from '../../staffing/shifts/shifts.ts';
import { payoutOfShift } from '../../staffing/shifts/terms.ts';

export interface PhotoFile {
  id: string;
  show: string;
  revision: number;
  briefRevision: number;
  terms: PhotoBrief | null;
  /** For a photo shift: the answer to revision `to` of the brief. The shift's own page does not show the brief. */
  answer?: { to: number; status: 'accepted' | 'declined' };
  /** The access is out of date once `accessBasis` differs from its `basis`. */
  access?: { state: 'confirmed' | 'revoked'; basis: string };
  /** `owner` is the photographer at that time. */
  history: { action: string; at: string; by: string; owner: string; note: string }[];
}

export const stores = () => ({ photoBriefs: new Map<string, PhotoFile>() });

export interface Assignment {
  id: string;
  show: string;
  offerType: PhotoAssignment['offerType'];
  title: string;
  owner: string;
  by: string;
  status: string;
  accepted: boolean;
  pay: PayoutTerms;
  due: string;
  revision: number;
  /** Changes whenever the offer's own terms do. */
  agreed: unknown;
  file: PhotoFile;
}

const fileOf = (town: Town, { id, show }: { id: string; show: string }): PhotoFile =>
  town.photoBriefs.get(id) ?? { id, show, revision: 0, briefRevision: 0, terms: null, history: [] };

const onPartner = (town: Town, partner: Partner): Assignment => {
  const { id, show, title, owner, by, pay, due, brief, version, revision } = partner;
  const file = fileOf(town, partner);
  return {
    id,
    show,
    title,
    owner,
    by,
    pay,
    due,
    file,
    offerType: 'partner',
    revision: revision + file.revision,
    status: partnerState(town, partner),
    accepted: isEngaged(partner),
    agreed: [version, due, brief],
  };
};

const onShift = (town: Town, shift: Shift): Assignment => {
  const { id, show, account: owner = '', by, title = 'Photo coverage', version, revision } = shift;
  const file = fileOf(town, shift);
  const proposal = openProposal(town, shift);
  const answer = file.answer?.to === file.briefRevision ? file.answer.status : undefined;
  const isAsked = shift.status === 'offered' || Boolean(proposal) || Boolean(file.terms && !answer);
  const offerStatus = isAsked ? 'offered' : answer === 'declined' ? answer : shift.status;
  const status = fellThrough(shift) ? shift.status : offerStatus;
  return {
    id,
    show,
    title,
    owner,
    by,
    file,
    status,
    offerType: 'shift',
    revision: revision + file.revision,
    pay: payoutOfShift((proposal ?? shift).terms),
    due: file.terms?.due ?? '',
    agreed: version,
    accepted: status !== 'offered' && status !== 'declined' && !fellThrough(shift),
  };
};

export const photoAssignments = (town: Town): Assignment[] =>
  [
    ...[...town.partners.values()].filter(({ type }) => type === 'photographer').map((one) => onPartner(town, one)),
    ...[...town.shifts.values()].filter(({ terms }) => terms.role === 'photo').map((one) => onShift(town, one)),
  ].filter(({ owner, show }) => owner && town.shows.has(show));

export const assignmentFor = (town: Town, account: Account, id: string): Assignment => {
  const found = photoAssignments(town).find((one) => one.id === id);
  return found && (found.owner === account.id || runsShow(town, account, found.show))
    ? found
    : refuse(404, 'This photo assignment is not available to your account.');
};

/** What show staff may do with a show's photos. */
export const photoRights = (town: Town, account: Account, show: string) => {
  const { assign, review, manage } = showRights(town, account, show, []);
  return { assign, review, publish: manage && canEditShow(town, account, show) };
};

export const photoReviewers = (town: Town, show: string, by = ''): string[] =>
  [...new Set([by, ...producersOf(town, show)])].filter((id) => {
    const account = town.accounts.get(id);
    return account && photoRights(town, account, show).review;
  });

/** Media access is for one person, date and venue, under the terms that they accepted. */
export const accessBasis = (town: Town, { show, owner, agreed, file }: Assignment): string => {
  const { date, venue } = town.shows.get(show) ?? {};
  return digest([owner, agreed, file.briefRevision, date, venue]);
};

export const accessOf = (town: Town, assignment: Assignment): PhotoAssignment['access'] => {
  const { file, accepted, show } = assignment;
  if (!file.access) return 'pending';
  const isCurrent = file.access.basis === accessBasis(town, assignment);
  if (file.access.state === 'revoked') return isCurrent ? 'revoked' : 'pending';
  return isCurrent && accepted && !isOff(town, show) ? 'confirmed' : 'out_of_date';
};

export const photoHref = (id: string): string => path`#/work/photography/${id}`;

export const noteStep = (town: Town, { file, owner }: Assignment, by: string, action: string, note = ''): void => {
  file.history.push({ action, at: town.clock.stamp(), by, owner, note });
  town.photoBriefs.set(file.id, file);
};
