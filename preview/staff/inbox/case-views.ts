/** A case as its sender reads it, and as the staff do. */

import { path } from '../../../site/kit/answers.ts';
import type {
  CaseCard,
  CaseLink,
  CaseState,
  OwnCase,
  PrivateCase,
  StaffCase,
} from '../../../site/records/case-records.ts';
import { isDecidedElsewhere, isOpenCase } from '../../../site/staff/shared/case-vocabulary.ts';
import { type Account, isHere } from '../../account/people.ts';
import type { StoredMedia } from '../../posts/media.ts';
import { excerptOf, readsPost } from '../../posts/posts.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { type CaseEvidence, isUnread, readsCase, type StoredCase, versionFor } from '../cases.ts';
import { ageOf, namedPerson, oldestFirst } from '../paging.ts';

/** Every case that one of the staff may read, oldest first. */
export const casesFor = (town: Town, account: Account): StoredCase[] =>
  [...town.cases.values()].filter((held) => readsCase(account, held)).sort(oldestFirst);

/**
 * The sender sees only files meant for members, and any other reader sees all of them. This does
 * not ask whether the reader may open the case at all, so that must be settled before. A staff
 * member who sent the case counts as its sender here.
 */
export const filesFor = (held: StoredCase, reader: Account): CaseEvidence[] =>
  held.files.filter(({ audience }) => audience === 'member' || reader.id !== held.account);

/**
 * Becomes false once the case is triaged, closed, taken into a moderation review or moved to
 * another lane.
 */
export const needsTriage = (held: StoredCase): boolean =>
  held.lane === 'restricted' && !held.triaged && !held.moderationHref && isOpenCase(held);

/**
 * Whether members can reply. A reply reopens a closed case, but one decided at another desk could not be closed again.
 */
export const takesReplies = (held: StoredCase): boolean =>
  !held.mergedInto && (isOpenCase(held) || !isDecidedElsewhere(held));

/** The picture whose credits wait for a decision. */
export const creditedPhoto = (town: Town, held: StoredCase): StoredMedia | undefined =>
  held.category === 'attribution' && isOpenCase(held) ? town.media.get(held.photo ?? '') : undefined;

/**
 * Those who may own the case as well as read it: `assign` offers exactly these people.
 */
export const reviewersOf = (town: Town, held: StoredCase): Account[] =>
  [...town.accounts.values()].filter((account) => isHere(account) && readsCase(account, held));

export const caseCard = (town: Town, held: StoredCase, reader: Account): CaseCard => {
  const { id, state, subject, category, priority } = held;
  const name = (account?: string) => {
    const person = namedPerson(town, account);
    return person ? { name: person.name } : null;
  };
  // Priority, sender and owner are added only for a reader other than the sender, so members do
  // not see how their case is ranked or who has it.
  return {
    id,
    state,
    subject,
    category,
    unread: isUnread(held, reader.id),
    ageSeconds: ageOf(town, held.received),
    ...(reader.id !== held.account && { priority, sender: name(held.account), owner: name(held.owner) }),
  };
};

/**
 * Finds links in both directions: the case that this one was merged into, and those merged into
 * this one. The result is not limited to what a reader may open, so callers must do that.
 * `ownCase` keeps the cases of the same sender, and `staffCase` asks `readsCase`.
 */
const linkedWith = (town: Town, held: StoredCase): StoredCase[] =>
  [...town.cases.values()].filter(({ id, mergedInto }) => id === held.mergedInto || mergedInto === held.id);

/**
 * The part that both views share. `ownCase` passes it on as it is, so nothing meant for staff
 * alone may be added here; notes, emails and priority belong in `staffCase`.
 */
const common = (held: StoredCase, reader: Account): Omit<PrivateCase, 'related' | 'privacy'> => {
  const { id, subject, state, category, received, messages, contact, routing } = held;
  // For each file, `bytes` is its size here and not its content, which `evidenceFile` gives for
  // one file at a time.
  return {
    id,
    subject,
    state,
    category,
    received,
    messages,
    contact,
    routing,
    unread: isUnread(held, reader.id),
    files: filesFor(held, reader).map(({ id, name, bytes, audience }) => ({ id, name, bytes: bytes.length, audience })),
    merged: Boolean(held.mergedInto),
    outcome: held.outcome ?? null,
    correction: held.correction ?? null,
    version: versionFor(held, reader.id),
  };
};

const readers = ({ lane, report }: StoredCase): string =>
  lane === 'restricted' ? `K.X admins${report ? ' and moderators' : ''}` : 'authorized K.X staff';

/**
 * Shown only while the case takes replies, which is why the last two texts can promise that a
 * reply opens it again.
 */
const nextSteps: Record<CaseState, string> = {
  new: 'K.X has your message. The answer will appear here.',
  assigned: 'Somebody at K.X is looking into it.',
  waiting_member: 'K.X has answered and waits to hear from u.',
  waiting_staff: 'It is K.X’s turn. The answer will appear here.',
  resolved: 'This case is resolved. A reply opens it again.',
  closed: 'This case is closed. A reply opens it again.',
};

const nextStep = (held: StoredCase): string => {
  // Merged cases must be handled first. `takesReplies` is false for them too, so they would
  // otherwise be told to send a new request.
  if (held.mergedInto) return 'K.X handles this together with another case about the same thing.';
  return takesReplies(held) ? nextSteps[held.state] : 'This is decided. If there is more, send a new request.';
};

/** The title or name of the record that the sender refers to. */
const nameOf = (town: Town, reference: string, reader: Account): string => {
  // Reports refer to a record as `kind:id`.
  const id = reference.replace(/^[a-z]+:/, '');
  // With the kind removed, the id is tried in one store after another, and the first title, name
  // or caption that is not empty wins. A post is quoted only if this reader may read it. If
  // nothing fits, the sender gets back the reference as it was submitted.
  const photo = town.media.get(id);
  const post = town.posts.get(id);
  return (
    town.shows.get(id)?.title ||
    town.venues.get(id)?.name ||
    photo?.caption ||
    photo?.alt ||
    (post && readsPost(town, reader, post) && `“${excerptOf(post)}”`) ||
    reference
  );
};

/**
 * Adds to the shared part what the sender may know. Related cases are limited to their own, so a
 * duplicate sent by somebody else is not mentioned.
 */
export const ownCase = (town: Town, held: StoredCase, reader: Account): OwnCase => ({
  ...common(held, reader),
  privacy: `Only u and ${readers(held)} can read this.`,
  next: nextStep(held),
  ...(held.submittedReference && { submittedReference: nameOf(town, held.submittedReference, reader) }),
  canReply: takesReplies(held),
  related: linkedWith(town, held).flatMap(({ id, account }) =>
    account === reader.id ? { id, href: path`#/cases/${id}` } : [],
  ),
});

/**
 * Links to where the record behind a case can be changed, for staff who may. A link that the sender gave to the same
 * page gets their label.
 */
const sourceEditors = (held: StoredCase, reader: Account): CaseLink[] => {
  // The first condition that fits decides, so the order matters.
  const { id, account, category, report, moderationHref, routing, submittedReference } = held;
  // Returns the sender's own links under another label. As the addresses stay the same,
  // `staffCase` replaces the old labels instead of listing each link twice.
  if (submittedReference?.startsWith('directory-inquiry:'))
    return routing.map((link) => ({ ...link, label: 'Review reported work inquiry' }));
  // A report that is closed or already has its moderation review gets no link from here.
  if (report && !moderationHref && isOpenCase(held) && holds(reader, 'moderation'))
    return [{ href: path`#/admin/moderation/${id}`, label: 'Review in moderation' }];
  if (account && category === 'attendance' && holds(reader, 'attendance_review'))
    return [{ href: path`#/admin/members/${account}/participation`, label: 'Open the member’s participation' }];
  return account && category === 'account_deletion'
    ? [{ href: path`#/admin/members/${account}`, label: 'Open the member' }]
    : [];
};

/**
 * Adds what only staff may read to the shared part. Callers must have checked that the reader may
 * open the case, since only the related cases are checked here.
 */
export const staffCase = (town: Town, held: StoredCase, reader: Account): StaffCase => {
  const { lane, priority, nextReview, moderationHref, publicationHref, notes, emails = [], proposedCredits } = held;
  const photo = creditedPhoto(town, held);
  const sender = town.accounts.get(held.account ?? '');
  // An account that `namedPerson` finds nothing for is dropped, so each reviewer listed has a
  // name.
  const reviewers = reviewersOf(town, held).flatMap(({ id }) => namedPerson(town, id) ?? []);
  // In the history, somebody among the reviewers stays an id, which can be looked up in
  // `reviewers`. Anybody else, such as the sender or former staff, is given by name, or as empty
  // text if there is none.
  const actorOf = (id: string) => (reviewers.some((one) => one.id === id) ? id : (namedPerson(town, id)?.name ?? ''));
  // Links are gathered in a map by address, where a later one replaces an earlier one but keeps
  // its place. The sender's link and an editor's link to the same page thus become one, with the
  // editor's label. Optional fields are left out entirely when they are not set.
  return {
    ...common(held, reader),
    lane,
    priority,
    notes,
    emails,
    reviewers,
    routing: [...new Map([...held.routing, ...sourceEditors(held, reader)].map((link) => [link.href, link])).values()],
    privacy: sender
      ? `Only ${namedPerson(town, sender.id)?.name} (@${sender.username}) and ${readers(held)} can read this.`
      : `A visitor without an account sent this. Only ${readers(held)} can read it.`,
    ageSeconds: ageOf(town, held.received),
    owner: namedPerson(town, held.owner) ?? null,
    needsTriage: needsTriage(held),
    triaged: Boolean(held.triaged),
    ...(nextReview && { nextReview }),
    ...(moderationHref && { moderationHref }),
    ...(publicationHref && { publicationHref }),
    ...(lane === 'publication' && {
      publicNotice: 'What is published about a venue is decided in its public review. This thread stays private.',
    }),
    emailConfigured: true,
    canCredit: Boolean(photo),
    ...(photo && {
      context: {
        photo: { ...photo.credits, src: photo.url },
        ...(proposedCredits && { creditRequest: { proposed: proposedCredits } }),
      },
    }),
    history: held.history.map((entry) => ({ ...entry, actor: actorOf(entry.actor) })),
    related: linkedWith(town, held)
      .filter((other) => readsCase(reader, other))
      .map(({ id }) => ({
        id,
        href: path`#/admin/inbox/${id}`,
        relation: id === held.mergedInto ? 'duplicate_of' : 'duplicate',
      })),
  };
};
