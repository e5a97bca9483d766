/** Work inquiries: private threads between a member and those who answer for a listing. They confirm nothing. */
import { path } from '../../../site/kit/answers.ts';
import type { InquiryStatus, InquirySummary, WorkInquiry } from '../../../site/records/directory-records.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { block } from '../../account/preferences.ts';
import { tell } from '../../posts/notices.ts';
import { keyOf, refuse } from '../../server/http.ts';
import { isAdministrator, mayMeet } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isArchived } from '../teams.ts';
import { contactsOf, isAdult, isStopped, personOf, whoIs } from './listings.ts';

/**
 * Picked from the site's record type, so the stored terms keep the shapes that `inquirySummary`
 * and `inquiryView` send out.
 */
type Terms = Pick<
  WorkInquiry,
  'eventTitle' | 'role' | 'date' | 'city' | 'budgetState' | 'budgetAmount' | 'opportunity'
>;

export interface Inquiry extends Terms {
  id: string;
  /**
   * Starts at 1 and rises by one with each move. Viewing and reporting leave it alone.
   */
  revision: number;
  /** Who asked. */
  account: string;
  /** The key of the listing that was asked. */
  listing: string;
  purpose: string;
  status: InquiryStatus;
  messages: { author: string; at: number; text: string; action: string }[];
  /** How many messages each reader has seen, by account. */
  seen: Record<string, number>;
  /** Administrators read a thread only once it was reported. */
  reported?: boolean;
}

export const stores = () => ({ workInquiries: new Map<string, Inquiry>() });

export const inquiryHref = ({ id }: Inquiry): string => path`#/inquiries/${id}`;

/** Adds a message, and tells the other side without repeating its words. */
const write = (town: Town, inquiry: Inquiry, author: string, action: string, text: string, at = town.clock.now()) => {
  const { account, listing, eventTitle, messages } = inquiry;
  // `push` returns the new length, so authors count as having read everything up to their own
  // message: writing the third one sets their entry to 3. The other readers keep a lower number,
  // which `inquirySummary` shows as unread.
  inquiry.seen[author] = messages.push({ author, at, text, action });
  // A block is kept in the thread like any other action, but no notice goes out for it.
  if (action === 'block') return;
  const news = action === 'request' ? `New work inquiry: ${eventTitle}` : `Work inquiry updated: ${eventTitle}`;
  // The requester's words go to all contacts of the listing, a contact's words only to the
  // requester. Colleagues of that contact get no notice.
  for (const reader of author === account ? contactsOf(town, listing) : [account])
    tell(town, {
      account: reader,
      actor: author,
      kind: 'notification',
      category: 'offers',
      text: news,
      href: inquiryHref(inquiry),
      at,
    });
};

type Opening = Terms & Pick<Inquiry, 'account' | 'listing' | 'purpose'> & { id?: string; message: string; at?: number };

export const openInquiry = (town: Town, { message, at, ...opening }: Opening): Inquiry => {
  // `opening` is spread last, so an `id` from the caller replaces the random one. The sample
  // threads get their fixed ids this way.
  const inquiry: Inquiry = { id: crypto.randomUUID(), revision: 1, status: 'new', messages: [], seen: {}, ...opening };
  town.workInquiries.set(inquiry.id, inquiry);
  write(town, inquiry, inquiry.account, 'request', message, at);
  return inquiry;
};

/** The viewer's rights in a thread. */
export const rightsIn = (town: Town, viewer: Account, { account, listing, status, reported }: Inquiry) => {
  const contacts = contactsOf(town, listing);
  const mine = viewer.id === account;
  // Someone who asked and also became a contact stays the requester, so nobody can accept or
  // decline their own inquiry.
  const canReply = !mine && contacts.includes(viewer.id);
  // Adulthood is read from the person's own listing, so an account without one counts as absent
  // here.
  const isThere = (id: string) => {
    const person = town.accounts.get(id);
    return Boolean(person && isHere(person) && isAdult(town, id));
  };
  const takesPart = mine || canReply;
  // `declined`, `withdrawn` and `blocked` are final: no move leads out of them.
  const isOpen =
    ['new', 'details_requested', 'discussion_accepted'].includes(status) && !isStopped(town, account, listing);
  // One present contact is enough for a team. The check also matters for a person's listing, since
  // `contactsOf` returns that id without looking whether the account still exists.
  const canContinue = takesPart && isOpen && isThere(account) && contacts.some(isThere) && !isArchived(town, listing);
  return {
    mine,
    canReply,
    canContinue,
    canBlock: canContinue,
    takesPart,
    reads: takesPart || Boolean(reported && isAdministrator(viewer)),
  };
};

/**
 * `by` names the right from `rightsIn` that an action needs, and `to` the status it leads to.
 * Without `to`, as for `reply`, `moveInquiry` decides the status.
 */
export const moves = {
  reply: { by: 'canContinue' },
  request_details: { by: 'canReply', to: 'details_requested' },
  accept_discussion: { by: 'canReply', to: 'discussion_accepted' },
  decline: { by: 'canReply', to: 'declined' },
  withdraw: { by: 'mine', to: 'withdrawn', wordless: true },
  block: { by: 'canBlock', to: 'blocked', wordless: true },
} as const;

interface Move {
  by: keyof ReturnType<typeof rightsIn>;
  to?: InquiryStatus;
  wordless?: boolean;
}

export const moveInquiry = (
  town: Town,
  actor: Account,
  inquiry: Inquiry,
  action: keyof typeof moves,
  text: string,
  at?: number,
): void => {
  const { by, to, wordless }: Move = moves[action];
  const rights = rightsIn(town, actor, inquiry);
  // Checked before the action's own right, so a closed thread refuses even a withdrawal.
  if (!rights.canContinue) refuse(403, 'This thread is closed to new messages.');
  if (!rights[by]) refuse(403, 'This is for the other side of the inquiry to do.');
  if (!text && !wordless) refuse(400, 'Write a message with a clear next step.');
  // When the requester replies to a request for details, the thread returns to `new`, because the
  // listing's side has to act again. A contact who replies in that state leaves it at
  // `details_requested`.
  const answersQuestion = rights.mine && inquiry.status === 'details_requested';
  inquiry.status = to ?? (answersQuestion ? 'new' : inquiry.status);
  inquiry.revision++;
  write(town, inquiry, actor.id, action, text, at);
  if (action !== 'block') return;
  const { account, listing } = inquiry;
  const person = personOf(town, listing);
  // An organization has no account to block, so the pair is stored under the key that `isStopped`
  // looks up. This closes all threads between the two and prevents new ones, whichever side
  // blocked.
  if (person) block(town, actor.id, rights.mine ? person.id : account);
  else town.stoppedContacts.set(keyOf(account, listing), { account, page: listing });
};

export const inquirySummary = (town: Town, viewer: Account, inquiry: Inquiry): InquirySummary => {
  const { id, eventTitle, status, date, budgetState, budgetAmount, seen, messages } = inquiry;
  const { kind, name } = whoIs(town, inquiry.listing);
  const unread = (seen[viewer.id] ?? 0) < messages.length;
  return { id, eventTitle, status, date, budgetState, budgetAmount, unread, target: { kind, name } };
};

export const inquiryView = (town: Town, viewer: Account, inquiry: Inquiry): WorkInquiry => {
  const { revision, role, city, opportunity, account } = inquiry;
  // `takesPart` and `reads` are taken out so that the spread below sends only the rights that
  // remain.
  const { takesPart, reads, ...rights } = rightsIn(town, viewer, inquiry);
  const nameOf = (id: string) => whoIs(town, `person:${id}`).name;
  const requester = town.accounts.get(account);
  return {
    ...inquirySummary(town, viewer, inquiry),
    ...rights,
    revision,
    role,
    city,
    ...(opportunity && { opportunity }),
    requester: {
      name: nameOf(account),
      ...(requester && mayMeet(town, viewer, requester) && { href: cardOf(town, requester).href }),
    },
    messages: inquiry.messages.map(({ author, at, text, action }) => ({
      from: nameOf(author),
      at: new Date(at).toISOString(),
      text,
      action,
    })),
  };
};
