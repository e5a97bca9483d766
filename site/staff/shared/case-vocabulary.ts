/** The states, categories and priorities of private cases, in the order in which they are listed. */
import type { CaseCategory, CasePriority, CaseState } from '../../records/case-records.ts';

export const workingStates: readonly CaseState[] = ['new', 'assigned', 'waiting_member', 'waiting_staff'];
export const caseStates: readonly CaseState[] = [...workingStates, 'resolved', 'closed'];
export const casePriorities: readonly CasePriority[] = ['routine', 'high', 'urgent'];

export const caseCategories: readonly CaseCategory[] = [
  ...(['suggestion', 'complaint', 'tip', 'safety', 'information', 'attendance', 'image_removal'] as const),
  ...(['attribution', 'report', 'ambassador', 'appeal', 'account_deletion', 'venue_review', 'venue_reply'] as const),
  'access',
];

export const isOpenCase = ({ state }: { state: CaseState }): boolean => workingStates.includes(state);

/** Cases of moderation and of the public venue review are decided there, so the inbox cannot reopen them. */
export const isDecidedElsewhere = ({ moderationHref, lane }: { moderationHref?: string; lane: string }): boolean =>
  Boolean(moderationHref) || lane === 'publication';

/** Any key of a case as readable text. */
export const caseWords = (key: string | null | undefined): string =>
  (key ?? '').replace(/^waiting_(member|staff)$/, 'waiting on $1').replaceAll('_', ' ');
