/** Scene opportunities: members' listings, the terms that the public reads, and every change of either. */
import { path } from '../../../site/kit/answers.ts';
import { sameValue } from '../../../site/kit/sync/merge.ts';
import type {
  OpportunityContact,
  OpportunityEntry,
  OpportunitySave,
  SceneChange,
} from '../../../site/records/scene-listing-records.ts';
import type { Account } from '../../account/people.ts';
import { canInquire, contactsOf, isAdult, isStopped, listingOf, whoIs } from '../../pages/directory/listings.ts';
import { tell } from '../../posts/notices.ts';
import { homeScene } from '../../sample/places.ts';
import { genres } from '../../sample/roster.ts';
import { hour } from '../../server/clock.ts';
import { fieldsFrom, read } from '../../server/desk-records.ts';
import { checkRevision, oneOf, ownedBy, refuse, text, texts } from '../../server/http.ts';
import { holds, mayPost } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { Plan } from '../../server/two-steps.ts';
import { upTo } from '../../specialist/media-fields.ts';
import { knowsScene } from './readers.ts';

/**
 * Holds the rules for members' listings: who may read, edit or close one, and what each step
 * changes. The owner works on `entry` while the public reads `published`, so a saved draft leaves
 * the public terms alone. `planOpportunity` finds the listing through `editable`, checks the
 * request and returns a preview with an `apply` function; the listing is written only when that
 * runs. Whether a listing is public is not stored but worked out at each read from its owner, its
 * contact and `closedBy`.
 */
export interface Opportunity {
  id: string;
  account: string;
  /**
   * Grows with every applied change, private drafts included, and shows whether an editor's copy
   * is out of date.
   */
  revision: number;
  /** The owner's latest version. */
  entry: OpportunityEntry;
  /** The latest published version; `version` counts the publications. */
  published?: OpportunityEntry;
  version: number;
  /**
   * The owner can undo their own closure by publishing again, but not one by the staff.
   */
  closedBy?: 'owner' | 'staff';
  /**
   * Opens the listing to staff review; without it `reviews` is false for everybody.
   */
  reported?: boolean;
  /** Oldest first. If the staff close a listing, its owner gets the `notice`, never the `reason`. */
  history: (SceneChange & { notice?: string })[];
}

export const stores = () => ({ sceneOpportunities: new Map<string, Opportunity>() });

export const purposes = ['paid_work', 'collaboration', 'band_member', 'show_support', 'gear_or_space'];

/**
 * Built anew for each call and not stored until a plan is applied. Revision 0 is what the first
 * save has to send.
 */
export const blankOpportunity = (account: string): Opportunity => ({
  id: 'new',
  account,
  revision: 0,
  version: 0,
  history: [],
  entry: {
    title: '',
    purpose: 'collaboration',
    sceneId: homeScene,
    role: '',
    genres: [],
    terms: '',
    expiresAt: '',
    dateState: 'undecided',
    date: '',
    budgetState: 'undecided',
    budgetAmount: '',
    contactKind: '',
    contactId: '',
    contactRole: '',
  },
});

/**
 * A closure outranks the other states, and a listing whose closing time is exactly now has already
 * expired. Times are compared as ISO strings, which sort in order of time.
 */
export const statusOf = (town: Town, { published, closedBy }: Opportunity): string => {
  if (closedBy) return 'archived';
  if (!published) return 'draft';
  return published.expiresAt > town.clock.stamp() ? 'open' : 'expired';
};

/* ---- Who may do what ---- */

export const contactKey = ({ contactKind, contactId }: OpportunityEntry): string => `${contactKind}:${contactId}`;

/**
 * Asked when publishing and again at each read, so a contact that stops taking inquiries hides the
 * listing without a write to it.
 */
const answersFor = (town: Town, account: Account, key: string): boolean =>
  isAdult(town, account.id) && canInquire(town, account, key) && contactsOf(town, key).includes(account.id);

/**
 * Contacts that a member can name in a listing: their own work listings and those of their pages, if open to inquiries.
 */
export const contactsFor = (town: Town, account: Account): OpportunityContact[] =>
  [`person:${account.id}`, ...ownedBy(town.memberships, account.id).map(({ page }) => page)]
    .filter((key) => answersFor(town, account, key))
    .map((key) => {
      const { kind, id, name } = whoIs(town, key);
      return { kind, id, name, roles: listingOf(town, key).roles };
    });

/** A listing is public for as long as its owner may post and its contact stays opted in. */
export const isAvailable = (town: Town, { account, published, closedBy }: Opportunity): boolean => {
  // The closing time plays no part here: an expired listing stays readable, and `statusOf` tells
  // it apart.
  const owner = town.accounts.get(account);
  return Boolean(published && !closedBy && owner && mayPost(owner) && answersFor(town, owner, contactKey(published)));
};

/**
 * The fallback to `entry` only supplies a contact and a scene for the checks. A draft still fails
 * in `isAvailable`.
 */
export const isPublicTo = (town: Town, reader: Account | undefined, listing: Opportunity): boolean => {
  const { published = listing.entry } = listing;
  const isBlocked = reader && isStopped(town, reader.id, contactKey(published));
  return isAvailable(town, listing) && knowsScene(reader, published.sceneId) && !isBlocked;
};

/** The owner, and everybody who answers for the listing's contact. */
export const peopleOf = (town: Town, { account, published, entry }: Opportunity): string[] => [
  ...new Set([account, ...contactsOf(town, contactKey(published ?? entry))]),
];

/** Whether a member of the staff may review a listing: only if it was reported and is not their own. */
export const reviews = (town: Town, reader: Account | undefined, listing: Opportunity): boolean =>
  Boolean(listing.reported && reader && !peopleOf(town, listing).includes(reader.id)) &&
  (holds(reader, 'content') || holds(reader, 'moderation'));

/**
 * Staff may also close a listing that its owner has closed already, which keeps the owner from
 * publishing it again.
 */
export const canPause = (town: Town, reader: Account | undefined, listing: Opportunity): boolean =>
  reviews(town, reader, listing) && listing.closedBy !== 'staff';

/**
 * Hidden and missing listings get the same answer, so a reader cannot tell them apart.
 */
export const unavailable = (): never => refuse(404, 'This listing is not available.');

/** The listing behind an editing page; `new` is a blank one. */
export const editable = (town: Town, account: Account, id: string): Opportunity => {
  // The right to post is needed to start a listing. An owner who has lost it can still open and
  // save an existing one, but `checkTerms` refuses to publish it.
  if (id === 'new')
    return mayPost(account) ? blankOpportunity(account.id) : refuse(403, 'This account cannot publish listings.');
  const listing = town.sceneOpportunities.get(id);
  return listing && (listing.account === account.id || reviews(town, account, listing)) ? listing : unavailable();
};

/* ---- Changes ---- */

const instant = (sent: unknown): string => {
  // Empty text is returned as it is, so a draft can wait for its closing time. The year limit
  // keeps the strings sortable: from the year 10000 on they would begin with a plus sign and sort
  // before the others.
  const at = new Date(text(sent));
  const isReal = !Number.isNaN(at.getTime()) && at.getUTCFullYear() < 3000;
  return text(sent) && (isReal ? at.toISOString() : refuse(400, 'Enter a real closing time.'));
};

/** The fields of a listing, or a refusal. Ignores everything else that was sent. */
const entryFrom = (town: Town, sent: unknown, held: OpportunityEntry): OpportunityEntry =>
  fieldsFrom(
    Object(sent),
    {
      title: upTo(140, 'Give the listing a title.'),
      purpose: (value: unknown): string => oneOf(purposes, value, 'Choose a purpose.'),
      sceneId: (value: unknown) => oneOf([...town.scenes.keys()], value, 'Choose one of the scenes.'),
      role: upTo(140),
      terms: upTo(3000),
      date: read.day,
      expiresAt: instant,
      // Walks the known genres rather than the sent ones, so unknown and repeated values drop out
      // without a refusal and the result has the roster's order.
      genres: (value: unknown) => genres.filter((genre) => texts(value).includes(genre)),
      dateState: (value: unknown): string => oneOf(['undecided', 'known'], value, 'Say whether the date is known.'),
      budgetState: (value: unknown): string =>
        oneOf(['undecided', 'unpaid', 'amount'], value, 'Choose a budget status.'),
      // Turns cents into dollars, 25050 into 250.5. A missing amount and zero both become empty,
      // which `checkTerms` refuses if an amount was promised.
      budgetAmount: (value: unknown): number | string => (read.cents(value) ?? 0) / 100 || '',
      contactKind: read.line,
      contactId: read.line,
      contactRole: read.line,
    },
    held,
  );

/** A listing closes within so many days. */
const longestDays = 90;

/**
 * Applied on publishing only; a draft may be incomplete.
 */
const checkTerms = (town: Town, owner: Account, entry: OpportunityEntry): void => {
  const { role, terms, purpose, dateState, date, budgetState, budgetAmount, expiresAt, sceneId } = entry;
  // The date of a listing is a day in its scene, so today is taken in that scene's time zone.
  const today = town.clock.day(0, town.scenes.get(sceneId)?.timeZone);
  // Every condition is evaluated first, then the first one that applies, in the order written, is
  // reported. The closing window includes its end: at noon on June 1, noon on August 30 is still
  // accepted.
  const faults = {
    'This account cannot publish listings.': !mayPost(owner),
    'Name the role or resource that is needed.': !role,
    'Describe the duties, expectations and terms.': !terms,
    'Enter an upcoming date, or leave the date undecided.': dateState === 'known' && date < today,
    'Enter the proposed amount in US dollars.': budgetState === 'amount' && !budgetAmount,
    'Paid work cannot be an unpaid proposal. Change the purpose or the budget.':
      budgetState === 'unpaid' && purpose === 'paid_work',
    [`Choose a closing time within the next ${longestDays} days.`]:
      expiresAt <= town.clock.stamp() || expiresAt > town.clock.stamp(longestDays * 24 * hour),
    'Choose one of your opted-in contact listings.': !answersFor(town, owner, contactKey(entry)),
    'Choose a skill that this contact lists.': !listingOf(town, contactKey(entry)).roles.includes(entry.contactRole),
  };
  for (const [fault, applies] of Object.entries(faults)) if (applies) refuse(400, fault);
};

/**
 * The change is laid over the stored listing, so fields left out of it keep their values.
 */
type Step = [effect: string, change: Partial<Opportunity>];

const ownerStep = (town: Town, owner: Account, listing: Opportunity, sent: Partial<OpportunitySave>): Step => {
  const intent = oneOf(['save', 'publish', 'archive'], sent.intent, 'Choose what to do with this listing.');
  const entry = entryFrom(town, sent.entry, listing.entry);
  const isOut = listing.published && !listing.closedBy;
  if (!entry.title) refuse(400, 'Give the listing a title.');
  // Only a changed contact is checked. A draft can therefore be saved without a contact, or with
  // one that has since closed its inquiries.
  if (contactKey(entry) !== contactKey(listing.entry) && !answersFor(town, owner, contactKey(entry)))
    refuse(400, 'Choose one of your opted-in contact listings.');
  if (intent === 'save')
    return [
      `Saves a private draft. ${isOut ? 'The public terms stay as they are.' : 'Nothing becomes public.'}`,
      { entry },
    ];
  // Closing also keeps the edits sent along with it, as private ones. It works for a stored draft
  // too, not just for a published listing.
  if (intent === 'archive') {
    if (listing.closedBy || listing.id === 'new') refuse(400, 'There is no open listing to close.');
    return [
      'Closes the listing and takes it off the public list. Your inquiries stay open.',
      { entry, closedBy: 'owner' },
    ];
  }
  // Stands after the save step on purpose of order: an owner can still save drafts of a listing
  // that the staff closed.
  if (listing.closedBy === 'staff') refuse(400, 'Staff closed this listing. It cannot be published again.');
  checkTerms(town, owner, entry);
  if (sent.publicConsent !== true) refuse(400, 'Confirm that these exact terms and the contact credit may be public.');
  // Asks on behalf of a visitor without an account, so the preview names the real audience.
  const readers = knowsScene(undefined, entry.sceneId) ? 'Everybody, visitors included, can' : 'Members can';
  // Counts up only if the terms differ from the published ones. Reopening version 2 unchanged
  // leaves it at 2, an edit makes it 3, and a first publication is 1.
  const version = listing.version + Number(!sameValue(entry, listing.published));
  return [
    `${readers} read these terms and the contact credit. Members respond privately until it closes.`,
    { entry, published: entry, version },
  ];
};

export const planOpportunity = (
  town: Town,
  actor: Account,
  id: string,
  sent: Partial<OpportunitySave>,
): Plan<{ effect: string; entry: OpportunityEntry; publicContact?: { name: string } }, { id: string }> => {
  const listing = editable(town, actor, id);
  const isOwn = listing.account === actor.id;
  checkRevision(sent.revision, listing.revision, 'This listing changed since u opened it.');
  // Staff are held to `pause`, which in turn is not among the intents that `ownerStep` accepts.
  if (!isOwn && (sent.intent !== 'pause' || !canPause(town, actor, listing)))
    refuse(403, 'Staff can only close a reported listing, once.');
  // Whatever terms a staff member sends are ignored, so a closure cannot alter the owner's words.
  const [effect, change]: Step = isOwn
    ? ownerStep(town, actor, listing, sent)
    : [
        'Closes the listing for good. Its owner is sent your closure notice, not your private reason.',
        { closedBy: 'staff' },
      ];
  const reason = upTo(1500, 'Enter a change reason.')(sent.reason);
  const notice = isOwn ? '' : upTo(1500, 'Write the closure notice for the owner.')(sent.memberNotice);
  // An owner previews the terms just sent, the staff those that the public reads.
  const entry = change.entry ?? listing.published ?? listing.entry;
  // Chosen once per plan, so that the stored record, the links and the returned id agree.
  const key = id === 'new' ? crypto.randomUUID() : id;
  const href = path`#/admin/opportunities/${key}`;
  return {
    revision: listing.revision,
    preview: {
      effect,
      entry,
      ...(entry.contactId && { publicContact: { name: whoIs(town, contactKey(entry)).name } }),
    },
    apply() {
      const line = { action: String(sent.intent), at: town.clock.stamp(), reason, ...(notice && { notice }) };
      // A new object with a new history list; the listing read above stays unchanged.
      const next = {
        ...listing,
        ...change,
        id: key,
        revision: listing.revision + 1,
        history: [...listing.history, line],
      };
      // The old `closedBy` would otherwise be carried over from `listing`, and a republished
      // listing would stay closed.
      if (change.published) delete next.closedBy;
      town.sceneOpportunities.set(key, next);
      // Only a closure by staff has a notice, so owners are not notified of their own changes.
      if (notice)
        tell(town, {
          account: listing.account,
          kind: 'notification',
          category: 'support',
          note: notice,
          text: `Staff closed your listing: ${entry.title}`,
          href: path`#/opportunities/edit/${key}`,
        });
      return { id: key };
    },
    ...(notice && {
      audit: {
        action: 'content.pause',
        did: 'closed a reported listing',
        reason,
        object: { id, name: entry.title, href },
      },
    }),
  };
};
