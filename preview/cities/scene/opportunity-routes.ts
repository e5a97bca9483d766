/** Reading, answering, reporting and editing scene opportunities. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { sameValue } from '../../../site/kit/sync/merge.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type {
  OpportunityBrief,
  OpportunityEntry,
  OpportunitySave,
  SceneListPage,
  SceneOpportunity,
  SceneOpportunityEdit,
  SceneOpportunityRow,
} from '../../../site/records/scene-listing-records.ts';
import type { Account } from '../../account/people.ts';
import { openInquiry } from '../../pages/directory/inquiries.ts';
import { isAdult, whoIs } from '../../pages/directory/listings.ts';
import { genres } from '../../sample/roster.ts';
import { type Call, type Env, member, refuse } from '../../server/http.ts';
import { mayPost } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { openCase } from '../../staff/cases.ts';
import { chosen, matches } from '../../staff/paging.ts';
import { cityOf, sceneChoices } from '../scenes.ts';
import {
  canPause,
  contactKey,
  contactsFor,
  editable,
  isAvailable,
  isPublicTo,
  type Opportunity,
  peopleOf,
  planOpportunity,
  purposes,
  reviews,
  statusOf,
  unavailable,
} from './opportunities.ts';
import { filtersOf, listPage, readerOf, replyTo, scenesFor } from './readers.ts';

/** The published version. Before that exists, only the owner can open the listing. */
const shownOf = ({ published, entry }: Opportunity): OpportunityEntry => published ?? entry;

/**
 * Gathers the words shared by list rows, the full view and the response form. A caller can pass
 * another entry, as the managing list does with an owner's private edits, but the status still
 * comes from the listing. An amount left over from an earlier budget choice is blanked.
 */
const wordsOf = (town: Town, listing: Opportunity, entry = shownOf(listing)) => {
  const { title, purpose, role, terms, budgetState, expiresAt, sceneId } = entry;
  // A draft may have no contact yet, so there is nobody to look up.
  const { name, href } = entry.contactId ? whoIs(town, contactKey(entry)) : { name: 'Not chosen', href: '' };
  return {
    title,
    purpose,
    role,
    terms,
    budgetState,
    expiresAt,
    status: statusOf(town, listing),
    budgetAmount: budgetState === 'amount' ? entry.budgetAmount : '',
    scene: { name: cityOf(town, sceneId), timeZone: town.scenes.get(sceneId)?.timeZone ?? sceneZone },
    contact: { name, href },
  };
};

/**
 * Carries the entry and the link with each listing, because owners, staff and the public need
 * different ones of the same listing.
 */
type Listed = [listing: Opportunity, entry: OpportunityEntry, href: string];

/**
 * Serves both the public board and the managing list. The caller decides which listings may appear
 * at all; this only narrows them by the reader's filters.
 */
const listOf = (call: Call, all: Listed[], statuses: string[], notice: string): SceneListPage<SceneOpportunityRow> => {
  const { town } = call.var;
  const reader = readerOf(call);
  const filters = filtersOf(call, chosen(call, 'status', statuses));
  const rows = all.flatMap(([listing, entry, href]) => {
    const row = { ...wordsOf(town, listing, entry), href };
    // Each filter value is sought in a pair of the value that lets everything pass and the row's
    // own. With the status filter `open`, an expired row offers `all` and `expired`, so it is
    // dropped.
    const isFound =
      matches(filters.q, row.title, row.role, row.terms, row.contact.name, ...entry.genres) &&
      ['all', row.status].includes(filters.status) &&
      ['', entry.purpose].includes(filters.purpose) &&
      ['', entry.sceneId].includes(filters.scene);
    return isFound ? row : [];
  });
  return {
    ...listPage(call, rows),
    notice,
    filters,
    purposes,
    scenes: scenesFor(town, reader),
    canManage: Boolean(reader),
    canCreate: Boolean(reader && mayPost(reader)),
  };
};

/**
 * Owners reach their drafts and reviewers the reported listings; others need the listing to be
 * public to them. For a visitor the comparison with the owner fails, since `reader` is undefined.
 */
const openListing = (town: Town, reader: Account | undefined, id: string): Opportunity => {
  const listing = town.sceneOpportunities.get(id);
  const isRead =
    listing && (isPublicTo(town, reader, listing) || listing.account === reader?.id || reviews(town, reader, listing));
  return isRead ? listing : unavailable();
};

/**
 * `viewOf` compares against this constant to decide whether to ask for the age confirmation, so
 * the wording must stay in one place.
 */
const adultsOnly = 'Confirm u are 18+ in Work & directory before responding.';

/** The reason why a member cannot respond, or empty. */
const obstacleTo = (town: Town, reader: Account, listing: Opportunity): string => {
  // Both tests are needed, because an expired listing is still public. The order of the checks
  // decides which single reason a member sees.
  if (statusOf(town, listing) !== 'open' || !isPublicTo(town, reader, listing))
    return 'This listing is closed. No new response can be sent.';
  // Covers the owner and everybody behind the contact, who would otherwise write to themselves.
  if (peopleOf(town, listing).includes(reader.id)) return 'U answer the responses to this listing yourself.';
  if (!isAdult(town, reader.id)) return adultsOnly;
  const isGhost = town.profiles.get(reader.id)?.privacy === 'ghost';
  return isGhost ? 'Change to Public or Private before sending a response that shares your name.' : '';
};

/**
 * Guards both the response form and the sending, so a listing that closes while a member is
 * writing is still refused.
 */
const answerable = (town: Town, reader: Account, id: string): Opportunity => {
  const listing = openListing(town, reader, id);
  const obstacle = obstacleTo(town, reader, listing);
  return obstacle ? refuse(403, obstacle) : listing;
};

const viewOf = (town: Town, reader: Account | undefined, listing: Opportunity): SceneOpportunity => {
  const { genres, dateState, date } = shownOf(listing);
  // Three outcomes: undefined for a visitor, empty for a member who may respond, and otherwise the
  // reason. Only the empty one sets `canRespond`, so visitors get false without a reason.
  const obstacle = reader && obstacleTo(town, reader, listing);
  return {
    ...wordsOf(town, listing),
    id: listing.id,
    version: listing.version,
    genres,
    dateState,
    date: dateState === 'known' ? date : '',
    contactPreference: 'Private in-app inquiries',
    notice: isAvailable(town, listing)
      ? 'A proposal by a member, not by K.X. A response starts a private discussion and books nothing.'
      : 'This listing is not public.',
    canRespond: obstacle === '',
    requiresAdultConfirmation: obstacle === adultsOnly,
    canEdit: listing.account === reader?.id,
    canPause: canPause(town, reader, listing),
  };
};

/**
 * The first case that applies wins. Closures come before the draft case, because a closed listing
 * may never have been published.
 */
const ownNotice = (town: Town, listing: Opportunity): string => {
  const { closedBy, published, entry, history } = listing;
  // The history runs oldest first, so the search from its end finds the latest notice.
  if (closedBy === 'staff') return `Staff closed this listing: ${history.findLast(({ notice }) => notice)?.notice}`;
  if (closedBy) return 'U closed this listing. Publishing opens it again.';
  if (!published) return 'Only u can see this until u publish it.';
  // Tested before expiry: a listing with an unavailable contact is hidden, whatever its closing
  // time.
  if (!isAvailable(town, listing)) return 'Hidden for now: its contact no longer accepts private inquiries.';
  if (statusOf(town, listing) === 'expired') return 'Its closing time has passed. Publish a new one to open it again.';
  return sameValue(entry, published)
    ? 'Open on the public list, as it stands here.'
    : 'Open on the public list. The changes saved here are private until u publish them.';
};

const editOf = (town: Town, account: Account, listing: Opportunity): SceneOpportunityEdit => {
  const { id, revision, closedBy, history } = listing;
  const canEdit = listing.account === account.id;
  // Reviewers get the published terms, not the owner's unpublished edits. The genres are renamed
  // here because `genres` below is the full list to choose from.
  const { genres: chosen, ...entry } = canEdit ? listing.entry : shownOf(listing);
  const staffNotice = closedBy === 'staff' ? 'Staff closed this listing.' : 'A member reported this listing.';
  // Staff do not see the entries for private saves. An owner sees the notice in place of the
  // private reason wherever there is one. The history is turned round to put the newest entry
  // first.
  return {
    id,
    revision,
    canEdit,
    canPause: canPause(town, account, listing),
    purposes,
    genres,
    notice: canEdit ? ownNotice(town, listing) : staffNotice,
    entry: { ...entry, ...(chosen.length > 0 && { genres: chosen }) },
    history: history
      .filter(({ action }) => canEdit || action !== 'save')
      .map(({ action, at, reason, notice }) => ({ action, at, reason: (canEdit && notice) || reason }))
      .reverse(),
    scenes: sceneChoices(town),
    ...(canEdit && { contacts: contactsFor(town, account) }),
  };
};

export const reportListing = (town: Town, account: string, listing: Opportunity, body: string) => {
  // Set on the stored listing itself, without raising its revision, so a report does not make the
  // owner's open editing page out of date. It also lets staff see the listing in their managing
  // list.
  listing.reported = true;
  return openCase(town, {
    account,
    body,
    category: 'report',
    about: peopleOf(town, listing).filter((one) => one !== account),
    subject: `Reported listing: ${shownOf(listing).title}`,
    submittedReference: `scene-opportunity:${listing.id}`,
    routing: [{ href: path`#/opportunities/${listing.id}`, label: 'Open the reported listing' }],
  });
};

/**
 * `/manage` has to be registered before `/:id`, since Hono tries routes in order and would
 * otherwise take "manage" for an id.
 */
export const routes = new Hono<Env>()
  .basePath('/scene-opportunities')
  .get('/', (call) => {
    const { town } = call.var;
    const reader = readerOf(call);
    // As a number it sorts open listings before expired ones, and the closing time settles ties.
    // Open until June 5, open until June 2 and expired on May 1 come out as June 2, June 5, May 1.
    const isOver = (listing: Opportunity) => Number(statusOf(town, listing) === 'expired');
    const all = [...town.sceneOpportunities.values()]
      .filter((listing) => isPublicTo(town, reader, listing))
      .sort(
        (one, other) => isOver(one) - isOver(other) || shownOf(one).expiresAt.localeCompare(shownOf(other).expiresAt),
      )
      .map((listing): Listed => [listing, shownOf(listing), path`#/opportunities/${listing.id}`]);
    const notice = 'The board by the door: who needs whom, on what terms, and until when.';
    return call.json(listOf(call, all, ['open', 'expired', 'all'], notice));
  })
  .get('/manage', (call) => {
    const { town } = call.var;
    const account = member(call);
    // A map keeps the order of first insertion, so reversing it puts the latest created first;
    // later edits do not move a listing.
    const all = [...town.sceneOpportunities.values()].reverse().flatMap((listing): Listed[] => {
      // Owners get their working copy with a link to the editor; reviewers get the shown terms
      // with a link to the staff page.
      if (listing.account === account.id) return [[listing, listing.entry, path`#/opportunities/edit/${listing.id}`]];
      return reviews(town, account, listing)
        ? [[listing, shownOf(listing), path`#/admin/opportunities/${listing.id}`]]
        : [];
    });
    const notice = all.some(([listing]) => listing.account !== account.id)
      ? 'Your own listings, and those that members have reported to the staff.'
      : 'Your drafts and listings. Responses arrive in your work inquiries.';
    return call.json(listOf(call, all, ['all', 'open', 'expired', 'draft', 'archived'], notice));
  })
  .get('/:id', (call) => {
    const { town } = call.var;
    const reader = readerOf(call);
    return call.json(viewOf(town, reader, openListing(town, reader, call.req.param('id'))));
  })
  .get('/:id/respond', (call) => {
    // Passes the same checks as sending, so a member who cannot respond learns the reason before
    // writing.
    const listing = answerable(call.var.town, member(call), call.req.param('id'));
    return call.json({ ...wordsOf(call.var.town, listing), version: listing.version } satisfies OpportunityBrief);
  })
  .get('/:id/edit', (call) => {
    const { town } = call.var;
    const account = member(call);
    return call.json(editOf(town, account, editable(town, account, call.req.param('id'))));
  })
  .post('/:id/edit', async (call) => {
    const actor = member(call);
    // Refuses a listing the member cannot edit before the two steps begin. The plan looks it up
    // again each time it is made, so it works on the state at that moment.
    editable(call.var.town, actor, call.req.param('id'));
    const plan = (sent: Partial<OpportunitySave>) => planOpportunity(call.var.town, actor, call.req.param('id'), sent);
    return call.json(await twoSteps(call, plan));
  })
  .post(
    '/:id/respond',
    replyTo((town, writer, id) => {
      const listing = answerable(town, writer, id);
      const entry = shownOf(listing);
      const { title, terms, expiresAt, budgetState } = entry;
      return {
        version: listing.version,
        // Nothing but a literal true counts as consent to share the response.
        open(message, { confirm }) {
          if (confirm !== true) refuse(400, 'Confirm that this response may be shared with the named contact.');
          // The inquiry gets the terms, title and closing time as they stand now. A proposed
          // amount makes it paid work whatever the listing's purpose. Dollars become whole cents,
          // and the rounding matters: 19.99 times 100 gives slightly less than 1999 in floating
          // point.
          return openInquiry(town, {
            account: writer.id,
            listing: contactKey(entry),
            message,
            opportunity: { title, terms, expiresAt },
            eventTitle: title,
            role: entry.contactRole,
            city: cityOf(town, entry.sceneId),
            purpose: budgetState === 'amount' || entry.purpose === 'paid_work' ? 'paid_work' : 'collaboration',
            date: entry.dateState === 'known' ? entry.date : '',
            budgetState: budgetState as 'amount' | 'unpaid' | 'undecided',
            budgetAmount: budgetState === 'amount' ? Math.round(Number(entry.budgetAmount) * 100) : 0,
          });
        },
      };
    }),
  )
  .post(
    '/:id/reports',
    replyTo((town, writer, id) => {
      const listing = openListing(town, writer, id);
      // `openListing` also admits owners to their drafts, and those have no public terms to
      // report.
      if (!listing.published) refuse(400, 'This listing was never public.');
      return { version: listing.version, open: (body) => reportListing(town, writer.id, listing, body) };
    }),
  );
