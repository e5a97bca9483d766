/** The next step on a photo assignment, for its viewer. */
import type { PhotoAssignment } from '../../records/photography-records.ts';

type AssignmentState = Pick<
  PhotoAssignment,
  'own' | 'review' | 'status' | 'accepted' | 'access' | 'batches' | 'reviewLead'
>;

/** With a `form`, the step is a button on the form's own tab that moves to the form, labelled `there`. */
interface NextStep {
  label: string;
  tab: 'brief' | 'deliverables';
  form?: string;
  there?: string;
}

/**
 * Looks at each batch of the assignment, not just the latest.
 */
const has = ({ batches }: AssignmentState, status: string): boolean =>
  batches.some(({ data }) => data.status === status);

/**
 * The first match wins, so the order is the priority. An owner with confirmed access and a
 * submitted batch gets the submitted photos; if another batch has changes requested, that step is
 * passed over and the owner is led to deliver again.
 */
export const nextStep = (assignment: AssignmentState): NextStep => {
  const { own, review, status, accepted, access } = assignment;
  if (own && status === 'offered') return { label: 'Respond to offer', tab: 'brief', form: 'reply' };
  if (review && accepted && access !== 'confirmed')
    return { label: 'Confirm show access', tab: 'brief', form: 'confirm' };
  if (has(assignment, 'submitted') && !has(assignment, 'changes_requested'))
    return { label: review ? 'Review submitted photos' : 'View submitted photos', tab: 'deliverables' };
  if (own && access === 'confirmed')
    return { label: 'Deliver photos', tab: 'deliverables', form: 'deliver', there: 'Choose delivery photos' };
  return { label: 'View deliveries', tab: 'deliverables' };
};

/**
 * Batches count only after access is confirmed; before that, the words speak of access alone.
 * Requested changes come before a submitted batch, in keeping with `nextStep`. A missing review
 * lead becomes "show staff".
 */
export const nextWords = (assignment: AssignmentState): string => {
  const { review, status, accepted, access, reviewLead } = assignment;
  if (status === 'offered') return 'Review the brief and respond';
  if (access !== 'confirmed')
    return accepted ? 'Waiting for show staff to confirm access' : 'Ask for the current brief';
  if (has(assignment, 'changes_requested')) return 'Review requested changes and deliver a new version';
  if (!has(assignment, 'submitted')) return 'Open Deliverables to submit photos';
  return review
    ? 'Review the submitted batch'
    : `Waiting for ${reviewLead?.name ?? 'show staff'} to review the submitted batch`;
};
