/**
 * Private coaching notes after a show. The member concerned may appeal; an administrator who wrote none of it decides.
 */
import { path } from '../../../site/kit/answers.ts';
import type { CoachingAppeal, CoachingNote } from '../../../site/records/closeout-records.ts';
import type { Account } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { holdersOf, tellPeople } from '../../operations/desk-news.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { changeRow, checkRow, read, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { reasonFrom } from '../closeouts.ts';
import type { Decision } from './decisions.ts';
import { candidatesOf, peopleOf } from './people.ts';

/**
 * Revision depends on `appeal`: null or a settled appeal leaves the note editable, a pending one
 * locks it until an administrator decides, and a withdrawal locks it for good.
 */
export interface KeptCoaching extends ShowRow {
  /** The member that the note is about. */
  account: string;
  body: string;
  /** The author of the current text. */
  author: string;
  /** Everybody who ever wrote in it. */
  writers: string[];
  /**
   * Null until the person first appeals. A later appeal overwrites the settled one, whose result
   * then survives as the reason of a `history` entry.
   */
  appeal: CoachingAppeal | null;
  /**
   * Holds the first text too, so its last entry has the same text as `body`.
   */
  history: CoachingNote['history'];
}

export const stores = () => ({ coachingNotes: new Map<string, KeptCoaching>() });

const coachingHref = (id: string): string => path`#/work/closeout/coaching/${id}`;

/**
 * Nobody coaches a note about themselves, even as an administrator or as lead of that show. The
 * lead is looked up at each call, so a new lead gains this right and the former one loses it.
 */
const coaches = (town: Town, account: Account, note: KeptCoaching): boolean =>
  note.account !== account.id && (isAdministrator(account) || town.productions.get(note.show)?.lead === account.id);

/**
 * Bars the person concerned and everyone in `writers`, not just the current author. With writers a
 * and b, administrator c may decide, while a may not, even after b rewrote the text.
 */
export const decidesAppeal = (account: Account, { appeal, writers, ...note }: KeptCoaching): boolean =>
  appeal?.state === 'pending' && isAdministrator(account) && ![note.account, ...writers].includes(account.id);

/** Locked during an appeal and after withdrawal. */
const isEditable = ({ appeal }: KeptCoaching): boolean => appeal?.state !== 'pending' && appeal?.state !== 'withdrawn';

/**
 * An unknown id and a note that the account may not read get the same 404, so the answer does not
 * reveal whether a note exists.
 */
export const coachingFor = (town: Town, account: Account, id: string): KeptCoaching => {
  const note = town.coachingNotes.get(id);
  return note && (note.account === account.id || coaches(town, account, note))
    ? note
    : refuse(404, 'This note is not available to your account.');
};

export const coachingView = (town: Town, account: Account, note: KeptCoaching): CoachingNote => {
  const { body, revision, appeal, history } = note;
  const about = `About ${personName(town, note.account)}, after ${town.shows.get(note.show)?.title ?? 'a show'}.`;
  return {
    body,
    revision,
    appeal,
    history,
    notice: `${about} Visible to the person, the assigned Show Lead and admins. It is never public and changes no score.`,
    authorName: personName(town, note.author),
    canEdit: coaches(town, account, note) && isEditable(note),
    own: note.account === account.id,
    canReview: decidesAppeal(account, note),
  };
};

/** A notice never says what a note holds. */
const tellOf = (town: Town, account: Account, note: KeptCoaching, people: string[], news: string): void => {
  const show = town.shows.get(note.show);
  if (show) tellPeople({ town, account, show }, people, news, coachingHref(note.id));
};

/**
 * Shaped like a `history` entry, so callers append it as it is. They call it before touching the
 * row, so an empty body is refused with nothing changed.
 */
const revisionFrom = (town: Town, sent: Sent) => ({
  body: read.passage(sent.body) || refuse(400, 'Write the note.'),
  reason: reasonFrom(sent),
  at: town.clock.stamp(),
});

export const startCoaching = (work: ShowAtWork, sent: Sent): KeptCoaching => {
  const { town, account, show } = work;
  const person =
    peopleOf(work, candidatesOf(work)).find(({ id }) => id === sent.personId) ??
    refuse(400, 'Choose a person who is linked to this show.');
  if (person.id === account.id) refuse(400, 'A coaching note is about somebody else.');
  const first = revisionFrom(town, sent);
  // The author counts as a writer from the start and so cannot decide an appeal against this note.
  const fields = { account: person.id, body: first.body, author: account.id, writers: [account.id] };
  const note = saveRow(town.coachingNotes, show.id, undefined, { ...fields, appeal: null, history: [first] });
  tellOf(town, account, note, [person.id, work.production.lead], 'there is a private coaching note to read');
  return note;
};

export const reviseCoaching = (town: Town, account: Account, note: KeptCoaching, sent: Sent): void => {
  if (!coaches(town, account, note)) refuse(403, 'The show’s lead and administrators edit this note.');
  checkRow(note, sent);
  if (!isEditable(note)) refuse(409, 'This note is under appeal or withdrawn, so it stays as it is.');
  const next = revisionFrom(town, sent);
  // The set keeps each writer once: a and b stay a and b when a revises again, and become a, b and
  // c when c does. Former writers must stay in the list, since decidesAppeal relies on it.
  const writers = [...new Set([...note.writers, account.id])];
  changeRow(note, { body: next.body, author: account.id, writers, history: [...note.history, next] });
  tellOf(town, account, note, [note.account], 'your private coaching note was revised');
};

export const appealCoaching = (town: Town, account: Account, note: KeptCoaching, sent: Sent): void => {
  if (note.account !== account.id) refuse(403, 'Only the person whom a note is about can appeal it.');
  checkRow(note, sent);
  if (!isEditable(note)) refuse(409, 'This note is under appeal or withdrawn already.');
  changeRow(note, { appeal: { state: 'pending', reason: reasonFrom(sent), result: '' } });
  // Administrators who wrote in the note cannot decide the appeal, so it is not announced to them.
  const independent = holdersOf(town, 'admin').filter((id) => !note.writers.includes(id));
  tellOf(town, account, note, independent, 'a private appeal waits for an independent review');
};

const verdicts = {
  uphold: ['upheld', 'Keeps the note as it is'],
  amend: ['amended', 'Replaces the note'],
  withdraw: ['withdrawn', 'Withdraws the note'],
} as const;

/**
 * Reads and checks the whole verdict first and leaves the note alone; the change waits in `apply`.
 */
export const planVerdict = (town: Town, account: Account, note: KeptCoaching, sent: Sent): Decision => {
  checkRow(note, sent);
  const { appeal, body: current } = note;
  // decidesAppeal already demands a pending appeal. The extra test tells TypeScript that `appeal`
  // is not null where `apply` spreads it.
  if (!appeal || !decidesAppeal(account, note))
    return refuse(403, 'An administrator who did not write this note decides its pending appeal.');
  const decision = oneOf(['uphold', 'amend', 'withdraw'], sent.decision, 'Choose a decision.');
  const [state, effect] = verdicts[decision];
  const reason = reasonFrom(sent);
  // A function, so that a corrected text is demanded for an amendment alone; upholding or
  // withdrawing works without one.
  const amended = () => read.passage(sent.body) || refuse(400, 'Write the corrected note.');
  const body = decision === 'amend' ? amended() : decision === 'uphold' ? current : 'This note was withdrawn.';
  return {
    preview: {
      effect: `${effect}. The person reads this decision and its reason.`,
      current,
      replacement: body,
      reason,
    },
    apply() {
      // Upholding keeps the author, since the text is unchanged, yet still adds a history entry
      // with the same body and the reason for the verdict.
      changeRow(note, {
        body,
        author: decision === 'uphold' ? note.author : account.id,
        appeal: { ...appeal, state, result: reason },
        history: [...note.history, { body, reason, at: town.clock.stamp() }],
      });
      tellOf(town, account, note, [note.account, ...note.writers], 'a private appeal was decided');
      // Whoever amends the text becomes one of its writers and cannot decide a later appeal. This
      // comes after the news, so the list of recipients above does not yet include them.
      if (decision === 'amend') note.writers = [...note.writers, account.id];
      return {};
    },
    audit: {
      action: 'closeout.appeal',
      did: 'decided an appeal against a coaching note',
      reason: `The note was ${state}.`,
      object: { id: note.id, href: coachingHref(note.id) },
    },
  };
};
