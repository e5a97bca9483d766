/** What the staff can do with a case. Each action checks its form and says what it would record; `apply` records it. */
import { validDay } from '../../../site/kit/time/show-days.ts';
import type { CaseIntent, CasePreview, CaseState } from '../../../site/records/case-records.ts';
import type { PhotoCredit } from '../../../site/records/media-records.ts';
import {
  caseCategories,
  casePriorities,
  caseWords,
  isDecidedElsewhere,
  isOpenCase,
  workingStates,
} from '../../../site/staff/shared/case-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { changeMedia, creditsFrom } from '../../posts/media.ts';
import { comingDay } from '../../server/clock.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { send } from '../../server/mail.ts';
import type { Town } from '../../server/town.ts';
import { type CaseChange, laneOf, readsCase, type StoredCase } from '../cases.ts';
import { creditedPhoto, reviewersOf } from './case-views.ts';

/**
 * What every action works from. `sent` is the form as it arrived, so each action must check every
 * value it takes from it.
 */
interface Acting {
  town: Town;
  held: StoredCase;
  actor: Account;
  sent: Record<string, unknown>;
}

/**
 * What an action would do. Working it out must leave the case and all other data as they are,
 * since a preview is only shown; changes belong in `apply`.
 */
interface Planned extends Pick<CaseChange, 'staffOnly' | 'news'> {
  /** The case takes over the `state` of this preview. */
  preview: Omit<CasePreview, 'signature' | 'id'>;
  /** For the audit history: "… a private case". */
  did: string;
  /** Other data that must not change between preview and confirmation. */
  revision?: unknown;
  apply?(): void;
}

const mustBeOpen = (held: StoredCase): void => {
  if (!isOpenCase(held)) refuse(400, 'Reopen this case first.');
};

/**
 * Stops `assign`, `manage` and, through `mayConclude`, every ending but a credit decision, and
 * `reopen`. Replies, emails and notes do not ask for it, so the conversation can go on during a
 * moderation review.
 */
const mustBeOurs = (held: StoredCase): void => {
  if (held.moderationHref) refuse(400, 'This is decided in the case’s moderation review.');
};

/**
 * A case on the publication route can still be assigned and managed. Only ending and reopening it
 * are refused.
 */
const mayConclude = (held: StoredCase): void => {
  mustBeOurs(held);
  if (held.lane === 'publication') refuse(400, 'This is decided in the public venue review.');
};

/**
 * Text that comes out empty counts as missing. `what` completes the sentence, so "the note" gives
 * "Write the note."
 */
const required = (value: unknown, longest: number, what: string): string =>
  text(value, longest) || refuse(400, `Write ${what}.`);

/**
 * The last step of `resolve`, `close`, `merge` and `credit`. An old follow-up date left in place
 * would make the case overdue as soon as somebody reopened it.
 */
const concluded = (town: Town, held: StoredCase, decision: string, words: string): void => {
  held.outcome = { decision, at: town.clock.stamp(), text: words };
  delete held.nextReview;
};

/**
 * Makes `resolve` and `close`, which differ in their state and in the outcomes they accept: only
 * `resolve` offers "corrected".
 */
const conclusion =
  (action: string, state: CaseState, outcomes: readonly string[]) =>
  ({ town, held, sent }: Acting): Planned => {
    // This check comes first so that a case decided elsewhere is refused for that reason. The
    // other check would advise reopening it, which `reopen` refuses as well.
    mayConclude(held);
    mustBeOpen(held);
    const decision = oneOf(outcomes, sent.decision, 'Choose the actual outcome.');
    const outcome = required(sent.outcome, 2000, 'what the member will read');
    const remaining = text(sent.remainingTask, 1000);
    const effect = `The case is ${state} as “${decision}”. This changes no show, photo, attendance or account.`;
    return {
      preview: {
        action,
        decision,
        outcome,
        state,
        effect: remaining ? `${effect} The remaining work becomes a private note.` : effect,
      },
      did: state,
      news: `Your private case was ${state}.`,
      apply() {
        concluded(town, held, decision, outcome);
        // Notes are in the staff view only, so the sender does not see what is left to do.
        if (remaining) held.notes.push({ at: town.clock.stamp(), body: `Remaining work: ${remaining}` });
      },
    };
  };

/** Cases of these categories belong to another record, so their category cannot be changed. */
const fixedCategories = ['account_deletion', 'venue_review', 'venue_reply'];

/**
 * Changes state, priority, category and follow-up date with one form. A new category can also move
 * the case to another lane, and with that change who may read it, which is what most of the effect
 * text tells.
 */
const manage = ({ town, held, actor, sent }: Acting): Planned => {
  mustBeOurs(held);
  mustBeOpen(held);
  const state = oneOf(workingStates, sent.state, 'Choose a working state.');
  const priority = oneOf(casePriorities, sent.priority, 'Choose a priority.');
  const category = oneOf(caseCategories, sent.category, 'Choose a category.');
  const nextReview = text(sent.nextReview, 10);
  if (nextReview && !validDay(nextReview)) refuse(400, 'Choose a real follow-up date.');
  comingDay(town.clock, nextReview, held.nextReview);
  const isRefiled = category !== held.category;
  // Looks at both the old and the new category, so a case can neither leave a fixed one nor enter
  // it. Saving a case with its category unchanged still works.
  if (isRefiled && [category, held.category].some((one) => fixedCategories.includes(one)))
    refuse(400, 'Deletion requests and public venue reviews keep their own category.');
  // A reporter was promised that only administrators read the report.
  const lane = isRefiled && !held.report ? laneOf(category) : held.lane;
  // On the restricted route the form decides, so a missing tick takes the triage back. On other
  // routes the stored value stays, whatever was sent. What counts is the lane before this change.
  const triaged = held.lane === 'restricted' ? sent.triaged === true : Boolean(held.triaged);
  // Asks about a copy of the case on its new lane, so the preview can tell who will lose access
  // while the case itself is still unchanged.
  const readsOn = (id = '') => readsCase(town.accounts.get(id), { ...held, lane });
  const effect = [
    `Priority ${priority}, category ${caseWords(category)}, ${nextReview ? `follow-up on ${nextReview}` : 'no follow-up date'}.`,
    lane !== held.lane && `It moves from the ${held.lane} route to the ${lane} route.`,
    held.lane === 'restricted' && lane !== 'restricted' && 'All inbox staff can then read the whole thread.',
    !readsOn(actor.id) && 'Only admins can read it from then on.',
    triaged !== Boolean(held.triaged) && (triaged ? 'Triage is recorded.' : 'It needs triage again.'),
  ];
  return {
    preview: { action: 'manage', state, effect: effect.filter(Boolean).join(' ') },
    did: 'updated',
    staffOnly: state === held.state && !isRefiled,
    apply() {
      // An owner who cannot read the case on its new lane is removed, or it would belong to
      // somebody unable to open it.
      if (!readsOn(held.owner)) delete held.owner;
      // A cleared follow-up is stored as empty text, which the staff view and the list of overdue
      // work both treat as no date.
      Object.assign(held, { priority, category, lane, triaged, nextReview });
    },
  };
};

/**
 * Puts credits into words for the preview. The current and the proposed ones both pass through
 * here, so they can be compared field by field.
 */
const creditFacts = ({ band, venue, credit, genres, noBand }: PhotoCredit) => ({
  band: noBand ? 'No band pictured' : band,
  venue,
  photographer: credit,
  genres: genres.join(', '),
});

/**
 * Decides the credits and ends the case in one step. `creditedPhoto` finds nothing for a closed
 * case or another category, so no separate check that the case is open is needed.
 */
const credit = ({ town, held, sent }: Acting): Planned => {
  const photo = creditedPhoto(town, held) ?? refuse(400, 'This case has no photo credits to decide.');
  const decision = oneOf(['approve', 'change', 'reject'], sent.decision, 'Choose a credit decision.');
  const message = required(sent.memberMessage, 1000, 'what the member will read');
  // The choices are functions so that only the chosen one runs. A rejection must not fail because
  // no selection was submitted, and only `change` reads credits from the form.
  const credits = {
    approve: () => held.proposedCredits ?? refuse(400, 'No selection was submitted.'),
    change: () => creditsFrom(town, sent),
    reject: () => photo.credits,
  }[decision]();
  // `noBand` may stand in for a band, but nothing replaces the venue or the photographer.
  if (decision === 'change' && !((credits.band || credits.noBand) && credits.venue && credits.credit))
    refuse(400, 'Choose the band, the venue and the photographer.');
  const isRejected = decision === 'reject';
  return {
    preview: {
      decision,
      outcome: message,
      state: 'resolved',
      effect: isRejected ? 'The photo keeps its credits.' : 'The credits change wherever this photo is shown.',
      current: creditFacts(photo.credits),
      proposed: creditFacts(credits),
    },
    did: 'decided the photo credits of',
    news: 'Your photo credit request was decided.',
    revision: photo.revision,
    apply() {
      // The creator follows the credit only if the two were the same before. If both were A and
      // the credit becomes B, the creator becomes B; a creator C stays C. This must be worked out
      // before the photo is changed.
      const creatorName = photo.creatorName === photo.credits.credit ? credits.credit : photo.creatorName;
      if (!isRejected) changeMedia(town, photo, { credits, creatorName });
      held.creditDecision = { decision, message };
      // Approved and changed credits both end as "corrected"; only a rejection is "declined".
      concluded(town, held, isRejected ? 'declined' : 'corrected', message);
    },
  };
};

/**
 * The type demands an action for every intent. `note`, `email` and `assign` do not ask whether the
 * case is open, so they also work on a closed one.
 */
export const caseActions: Record<CaseIntent, (acting: Acting) => Planned> = {
  reply({ town, held, sent }) {
    // A closed case that was decided elsewhere may be answered as it is and keeps its state,
    // whatever the form says. Any other closed case has to be reopened before a reply.
    const staysClosed = isDecidedElsewhere(held) && !isOpenCase(held);
    if (!staysClosed) mustBeOpen(held);
    if (!held.account) refuse(400, 'A visitor sent this and has no account to read a reply in.');
    const body = required(sent.body, 4000, 'the response');
    const state = staysClosed
      ? held.state
      : oneOf(['waiting_member', 'waiting_staff', 'assigned'], sent.state, 'Choose what follows the reply.');
    return {
      preview: {
        action: 'reply',
        body,
        state,
        effect: `The member reads this in their private thread. No email is sent.${staysClosed ? ` The case stays ${state}.` : ''}`,
      },
      did: 'replied in',
      news: 'K.X replied to your private case.',
      apply: () => void held.messages.push({ side: 'staff', at: town.clock.stamp(), body }),
    };
  },

  email({ town, held, sent }) {
    const to = held.contact || refuse(400, 'The member has given no email contact.');
    const words = required(sent.body, 4000, 'the email');
    // Only the value true passes; the text "true" or a 1 is refused.
    if (sent.email !== true) refuse(400, 'Tick the box to send email to this contact.');
    return {
      preview: {
        channel: 'email',
        to,
        text: words,
        effect: 'One email with exactly this text. Notes and files stay here.',
      },
      did: 'sent an email from',
      staffOnly: true,
      apply() {
        // Mail to the reserved domain `.invalid` is never delivered, so its receipt stays uncertain.
        const isTaken = !to.endsWith('.invalid');
        // Sending comes before the receipt, because the receipt takes its number from the size of
        // the outbox afterwards.
        if (isTaken) send(town, { to, subject: 'About your private case', text: words });
        const receipt = isTaken
          ? { state: 'accepted', providerId: `outbox-${town.mail.size}` }
          : { state: 'uncertain' };
        // Makes a new list instead of pushing, because a case has no `emails` until the first one.
        held.emails = [...(held.emails ?? []), { at: town.clock.stamp(), to, ...receipt }];
      },
    };
  },

  note({ town, held, sent }) {
    const body = required(sent.body, 6000, 'the note');
    return {
      preview: { action: 'note', body, effect: 'Only authorized staff read this note. The member is told nothing.' },
      did: 'added a note to',
      staffOnly: true,
      apply: () => void held.notes.push({ at: town.clock.stamp(), body }),
    };
  },

  assign({ town, held, sent }) {
    mustBeOurs(held);
    // The empty entry stands for nobody and allows the owner to be removed. The others are the
    // people who may read this case now.
    const owners = ['', ...reviewersOf(town, held).map(({ id }) => id)];
    const owner = oneOf(owners, sent.owner, 'Choose somebody who may read this case.');
    // The state follows the owner only between two values. With an owner, "new" becomes
    // "assigned"; without one, "assigned" becomes "new". A case that is "waiting_member" stays so
    // either way.
    const state = held.state === (owner ? 'new' : 'assigned') ? (owner ? 'assigned' : 'new') : held.state;
    return {
      preview: { action: 'assign', owner, state, effect: 'Only the owner changes. The member is not told who it is.' },
      did: owner ? 'assigned' : 'unassigned',
      staffOnly: state === held.state,
      apply: () => void Object.assign(held, { owner }),
    };
  },

  manage,
  resolve: conclusion('resolve', 'resolved', ['answered', 'corrected', 'declined', 'withdrawn']),
  close: conclusion('close', 'closed', ['answered', 'declined', 'withdrawn']),

  merge({ town, held, actor, sent }) {
    mayConclude(held);
    mustBeOpen(held);
    const target = town.cases.get(text(sent.targetId, 120));
    // An unknown id, the case itself and a case the actor may not read all get the same answer, so
    // it does not reveal that an unreadable case exists.
    if (!target || target === held || !readsCase(actor, target)) return refuse(400, 'Give the ID of another case.');
    if (target.lane !== held.lane) refuse(400, 'The two cases are on different privacy routes.');
    // This case is about to close, so the matter needs another one in which it can go on.
    if (!isOpenCase(target)) refuse(400, 'Choose a destination that is still open.');
    const outcome = required(sent.outcome, 2000, 'what the member will read');
    return {
      preview: {
        action: 'merge',
        outcome,
        state: 'closed',
        targetId: target.id,
        targetSubject: target.subject,
        effect: 'This case is closed as a duplicate. No message, contact or file moves.',
      },
      did: 'merged',
      news: 'Your private case was closed.',
      apply() {
        // The link is kept only here, and the target is not changed. `linkedWith` finds the other
        // direction by searching.
        held.mergedInto = target.id;
        concluded(town, held, 'duplicate', outcome);
      },
    };
  },

  reopen({ held }) {
    // An ending that could not be made here cannot be undone here either.
    mayConclude(held);
    if (isOpenCase(held)) refuse(400, 'This case is open.');
    const effect = `The case is open again${held.mergedInto ? ' and no longer a duplicate' : ''}. Its outcome stays in the history.`;
    return {
      preview: { action: 'reopen', state: 'waiting_staff', effect },
      did: 'reopened',
      news: 'K.X reopened your private case.',
      apply() {
        // Both must go. A `mergedInto` left behind would make `takesReplies` refuse the member
        // although the case is open again.
        delete held.outcome;
        delete held.mergedInto;
      },
    };
  },

  credit,
};
