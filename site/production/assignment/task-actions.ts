/** The actions that a member can take on an assignment in its present state, the first of them, and their texts. */
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import type { TaskStatus, TaskVerb, WorkTask } from '../../records/task-records.ts';
import { awaitsReview, briefChanged } from '../shared/work-task.ts';

/**
 * The verb is what the forms send as `action`; the label is the text of the button or menu entry.
 */
export type TaskAction = readonly [action: TaskVerb, label: string];

/** A reviewer's decisions come first. */
export const availableActions = (task: WorkTask): TaskAction[] => {
  const { kind, status, data, event } = task;
  const { own, assign, review } = task.rights;
  const is = (...states: TaskStatus[]) => states.includes(status);
  // Whoever may assign can also do the owner's working steps, but accepting or declining an offer
  // stays with the owner.
  const works = own || assign;
  const open = !isFinishedTask(task);
  const covers = kind === 'coverage';
  // Each row ends with the condition under which it is offered. The filter keeps this order, so it
  // is also the order of the menu; which action leads is settled separately by `leading`.
  // Confirmed coverage, for a member who reviews and assigns, yields "attended", "block",
  // "deliver" and "cancel", of which "deliver" then leads. "submit" excludes coverage, which uses
  // "deliver" instead, and work that already waits for review.
  const all: [...TaskAction, boolean][] = [
    ['approve', 'Approve latest artwork', review && is('draft_submitted')],
    ['confirm', 'Confirm photographer coverage', review && covers && is('accepted')],
    ['attended', 'Confirm coverage took place', review && covers && is('confirmed')],
    ['complete', 'Approve delivery / complete', review && is('review', 'delivered')],
    ['accept', 'Accept assignment', own && is('offered')],
    ['decline', 'Decline assignment', own && is('offered')],
    ['start', 'Start / resume work', works && is('requested', 'accepted', 'blocked', 'revisions_requested')],
    ['block', 'Flag a blocker', works && open],
    [
      'submit',
      kind === 'flyer' ? 'Submit artwork for approval' : 'Submit completion for review',
      works && open && !covers && !is('offered', 'draft_submitted', 'review'),
    ],
    ['revise', 'Request revisions', review && (awaitsReview(task) || is('approved'))],
    [
      'deliver',
      'Submit photos / gallery delivered',
      works && covers && is('confirmed', 'attended', 'revisions_requested', 'in_progress'),
    ],
    ['refresh_brief', 'Refresh brief to current show details', assign && briefChanged(data.briefSnapshot, event)],
    ['reopen', 'Reopen assignment', assign && !open],
    ['cancel', 'Cancel assignment', assign && open],
  ];
  return all.filter(([, , isOffered]) => isOffered).map(([action, label]) => [action, label]);
};

/**
 * Unfinished prerequisites hold back only the steps that hand in or approve work. Starting,
 * flagging a blocker and asking for revisions remain possible.
 */
const heldByBlockers: TaskVerb[] = ['submit', 'deliver', 'approve', 'complete'];
/**
 * The first verb here that is available becomes the main button. "start" stands before "submit",
 * so accepted work must be started before submitting becomes the main step. Verbs missing from
 * this list, such as "decline" or "cancel", only ever appear among the others.
 */
const leading: TaskVerb[] = ['accept', 'approve', 'confirm', 'complete', 'start', 'submit', 'deliver', 'attended'];

export interface TaskStep {
  /**
   * Undefined when no leading verb is available, even though `others` may still have entries.
   */
  primary: TaskAction | undefined;
  others: TaskAction[];
  /**
   * Follows from the same verb as `uploads`, so the two are never both true.
   */
  reviews: boolean;
  uploads: boolean;
}

/**
 * Removes what blockers hold back, then walks through `leading` rather than the open actions, so
 * that preference decides and not menu order. If no verb is found, `primary` is undefined and all
 * open actions land in `others`, because none equals undefined.
 */
export const stepOf = (task: WorkTask): TaskStep => {
  const open = availableActions(task).filter(([action]) => !(task.blockers.length && heldByBlockers.includes(action)));
  const verb = leading.find((one) => open.some(([action]) => action === one));
  return {
    primary: open.find(([action]) => action === verb),
    others: open.filter(([action]) => action !== verb),
    reviews: verb === 'approve' || verb === 'complete',
    uploads: (verb === 'submit' || verb === 'deliver') && (task.kind === 'flyer' || task.kind === 'coverage'),
  };
};

/**
 * The rights are optional, and a task without them gets the sentences meant for onlookers.
 */
type Stated = Pick<WorkTask, 'kind' | 'status' | 'assignee' | 'assigneePerson'> & {
  rights?: Partial<WorkTask['rights']>;
};

/**
 * The order of the rows carries meaning: a declined offer without an owner asks for a replacement,
 * because that row stands before the one for a missing assignee. The more general rows must not
 * move above the special ones.
 */
export const nextAssignmentStep = (task: Stated): string => {
  const { kind, status, assignee, assigneePerson } = task;
  const { own, assign, review } = task.rights ?? {};
  const name = assigneePerson?.name || 'the assigned person';
  const is = (...states: TaskStatus[]) => states.includes(status);
  /** The first row whose condition holds decides: one sentence for those with the right, and one for all others. */
  const sentences: [holds: boolean, right: boolean | undefined, theirs: string, others?: string][] = [
    [
      is('complete', 'final_ready'),
      true,
      'Finished and reviewed. A show lead can reopen this assignment if something needs changing.',
    ],
    [is('cancelled'), true, 'Cancelled. Check the latest decision below; a show lead can reopen it if plans change.'],
    [
      is('declined'),
      assign,
      'Choose a replacement in Edit assignment / reassign. The new person receives their own offer.',
      'This offer was declined. The show lead will arrange a replacement.',
    ],
    [
      !assignee,
      assign,
      'Choose an owner in Edit assignment / reassign, and give them a clear brief and deadline.',
      'The show lead needs to assign an owner.',
    ],
    [
      is('offered'),
      own,
      'Read the brief and deadline, then accept or decline the assignment here.',
      `Waiting for ${name} to accept or decline the offer.`,
    ],
    [
      is('blocked'),
      own || assign,
      'Read the blocker in Feedback. Resume the assignment once the blocker is cleared.',
      'This work is blocked. Read Feedback and coordinate with the owner.',
    ],
    [
      awaitsReview(task),
      review,
      'Open the newest delivery and read the completion notes. Approve it, or request revisions with specific instructions.',
      'Submitted for review. Keep an eye on Feedback for approval or requested changes.',
    ],
    [
      kind === 'flyer' && is('approved'),
      own,
      'Draft approved. Add the final exports as a Final delivery, then submit them for their own approval.',
      'The draft is approved. Waiting for the artist’s final exports and another review.',
    ],
    [
      is('revisions_requested'),
      own,
      'Read the latest revision instructions in Feedback. Make the changes, add a new version, and submit it for review.',
      `Waiting for ${name} to complete the requested revisions.`,
    ],
    [
      kind === 'coverage' && is('accepted'),
      review,
      'Confirm the coverage arrangement, arrival time and delivery expectations, then choose Confirm photographer coverage.',
      'Your offer is accepted. The reviewer still needs to confirm coverage.',
    ],
    [
      kind === 'coverage' && is('confirmed', 'attended', 'in_progress'),
      own,
      'Follow the agreed coverage brief. After the show, add your gallery or files, then choose Submit photos / gallery delivered.',
      'Coordinate with the photographer. Record coverage when it happens and review the delivered gallery.',
    ],
  ];
  // The first two rows have `true` as their right and thus need no second sentence. When no row
  // holds, the empty array leaves `theirs` undefined and the general sentences below apply, for
  // example to work in progress on a flyer.
  const [, right, theirs, others = ''] = sentences.find(([holds]) => holds) ?? [];
  if (theirs) return right ? theirs : others;
  // Only the owner and those who may assign are told what to do; a reviewer without either right
  // reads that the work is still awaited.
  if (!own && !assign) return `Waiting for ${name} to finish the brief and submit their work.`;
  return kind === 'flyer'
    ? 'Create the artwork from the brief. Add an image or delivery link below, then choose Submit artwork for approval.'
    : 'Complete the brief, add proof or completion notes, then choose Submit completion for review.';
};
