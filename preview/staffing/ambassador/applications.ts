/** Every step of an application, from the request to the reviewed work. */
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import type { Account } from '../../account/people.ts';
import { remainingOf } from '../../book/benefits/offers.ts';
import { hold, moveReservation, openStates, placesOf, type Reservation } from '../../book/benefits/reservations.ts';
import { addEvidence } from '../../book/participation/ledger.ts';
import { tell } from '../../posts/notices.ts';
import { producersOf } from '../../production/productions.ts';
import { checkRevision, oneOf, ownedBy, refuse, text, texts } from '../../server/http.ts';
import { keepPrivateFile } from '../../server/private-files.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import {
  type Application,
  applicationsTo,
  canRequest,
  fundsAdmission,
  isActive,
  isExpired,
  isOn,
  type Offer,
  offerHref,
  requiredText,
  type Sent,
  type Submission,
} from './offers.ts';

/**
 * What every step receives. The steps change `application` in place, so they have to finish their
 * checks before the first assignment.
 */
interface Deed {
  town: Town;
  actor: Account;
  offer: Offer;
  application: Application;
  /** The fields of the form. For pictures, `bytes` has the file without its metadata. */
  sent: Sent;
}

/**
 * Undefined until approval, because an application gets its reservation there.
 */
export const accessOf = (town: Town, { reservation }: Application): Reservation | undefined =>
  town.reservations.get(reservation ?? '');

/**
 * Steps that go on to use a narrowed value write `return outOfTurn()`, since TypeScript does not
 * narrow after a bare call of a constant without a type annotation.
 */
const outOfTurn = (): never => refuse(409, 'That can no longer be done with this request.');
const reasonOf = ({ sent }: Deed): string => requiredText(sent.reason, 'the reason', 1800);
/**
 * Requires exactly `true`; a value such as 'true' or 1 counts as not confirmed.
 */
const confirmed = (value: unknown, refusal: string) => value === true || refuse(400, refusal);

/**
 * Used for approving, denying and accepting. Later steps, such as handing in work, are not bound
 * to the deadline, and neither is cancelling.
 */
const checkOpen = ({ town, offer }: Deed): void => {
  if (isExpired(town, offer)) refuse(409, 'The offer deadline passed. Ask the contact about a new offer.');
};

/**
 * The reviewers of an application: the one named in the offer, unless they applied or left; then the show's producers.
 */
const reviewersOf = ({ town, offer, application }: Deed): string[] =>
  offer.reviewer !== application.account && runsShow(town, town.accounts.get(offer.reviewer), offer.show)
    ? [offer.reviewer]
    : producersOf(town, offer.show);

/** Finishes a step: adds it to the history and notifies the other side. Notifications never contain private text. */
const record = (deed: Deed, action: string, news?: string): void => {
  const { town, actor, offer, application } = deed;
  // Rises even for a saved draft, so that a page opened before it fails the revision check instead
  // of overwriting it.
  application.revision++;
  // Without `news` a step leaves no entry in the history and notifies nobody. Drafts and changes
  // to pictures rely on this to stay private.
  if (!news) return;
  application.history.push({ action, at: town.clock.stamp() });
  const isOwn = actor.id === application.account;
  // Staff need the id to find the right application under the offer; the applicant has just one
  // there.
  const href = offerHref(offer) + (isOwn ? `?application=${application.id}` : '');
  for (const account of isOwn ? reviewersOf(deed) : [application.account])
    tell(town, { account, actor: actor.id, kind: 'work', text: `${news}: ${offer.title}`, href, show: offer.show });
};

/**
 * Checks that the member saw the current terms and may still request them, then stores the
 * application. No place is taken yet: that happens in `approve`.
 */
export const requestAccess = (town: Town, actor: Account, offer: Offer, sent: Sent): Application => {
  checkRevision(sent.revision, offer.revision, 'This offer changed. Review it before u request it.');
  if (!canRequest(town, offer, actor.id)) refuse(409, 'This offer can no longer be requested from your account.');
  confirmed(sent.confirm, 'Confirm that u read the offer.');
  const guests = Number(sent.guests ?? 0);
  // A missing value counts as 0 and '1' as 1. Text that is no number becomes NaN, which fails both
  // comparisons and is refused, as is 1 when the offer has no guest place.
  if (guests !== 0 && !(guests === 1 && offer.plusOne)) refuse(400, 'This offer does not include that guest.');
  const application: Application = {
    id: crypto.randomUUID(),
    offer: offer.id,
    account: actor.id,
    guests,
    revision: 0,
    history: [],
    state: 'requested',
    stateReason: '',
  };
  town.ambassadorApplications.set(application.id, application);
  // Raises the revision from 0 to 1, the first one that a later step has to match.
  record({ town, actor, offer, application, sent }, 'Requested', 'Ambassador request to review');
  return application;
};

/** The submission, while it can still be edited. A new one is only stored once its step has succeeded. */
const editable = ({ application }: Deed): Submission => {
  const { state, submission } = application;
  // Editing needs an accepted application whose work is new, a draft or sent back. Work that waits
  // for review or was accepted stays as it is.
  if (state !== 'accepted' || (submission && !['draft', 'changes_requested'].includes(submission.status))) outOfTurn();
  return submission ?? { status: 'draft', notes: '', links: [], files: [] };
};

/**
 * The keys are also the action names that a form may send, and `actOnApplication` uses them to
 * tell member steps from staff steps. A method added here is thereby open to applicants.
 */
const memberDeeds = {
  accept(deed: Deed) {
    const { town, actor, offer, application, sent } = deed;
    const access = accessOf(town, application);
    checkOpen(deed);
    // Both records must agree. The application can still say `approved` after the hold ran out,
    // and then there is no place to accept.
    if (application.state !== 'approved' || access?.state !== 'reserved') return outOfTurn();
    const choice = oneOf(
      ['private_work', 'public_identity'],
      sent.visibilityChoice,
      'Choose your advocacy visibility.',
    );
    if (offer.publicAdvocacy && choice !== 'public_identity')
      refuse(400, 'This task includes public advocacy. Choose a public identity, or cancel the offer.');
    // False for private work, so that no identity is stored further down.
    const identity =
      choice === 'public_identity' && requiredText(sent.publicIdentity, 'the public identity u will use', 180);
    // Stays 0 or false when there is no guest or no name is needed, and then the spread below adds
    // nothing.
    const guestName =
      application.guests && offer.guestNameRequired && requiredText(sent.guestName, 'your guest’s name', 150);
    confirmed(sent.confirm, 'Confirm that u accept the exact offer.');
    // The last check is behind, so from here on the reservation and the application change
    // together.
    access.access = { reservedOnSellout: true, ...(guestName && { guestName }) };
    // Accepting does not open the door yet: the reservation now waits for `confirm_access`.
    moveReservation(town, access, 'pending_approval', { by: actor.id, reason: 'The ambassador offer was accepted.' });
    Object.assign(application, { state: 'accepted', stateReason: '', visibilityChoice: choice });
    if (identity) application.identity = identity;
    record(deed, 'Accepted', 'Guest-list access to confirm');
  },
  submit(deed: Deed) {
    const { application, sent } = deed;
    const submission = editable(deed);
    const notes = text(sent.notes, 4000);
    const links = texts(sent.links).map((link) => text(link, 2000));
    // Applies to drafts too, unlike the HTTPS check below.
    if (links.length > 20) refuse(400, 'Give up to 20 links.');
    const isHandedIn = sent.submit === true;
    // A draft may hold a link that is half written.
    if (isHandedIn && !links.every(httpsAddress)) refuse(400, 'Use one complete HTTPS link on each line.');
    if (isHandedIn && !notes && !links.length && !submission.files.length)
      refuse(400, 'Add notes, a link or an image that shows the work.');
    // Handing in drops the `unsent` marks, which is what shows the pictures to staff. A saved
    // draft keeps them.
    const files = isHandedIn ? submission.files.map(({ id, name }) => ({ id, name })) : submission.files;
    // Spreading the earlier submission keeps the response of its last review. Saving a draft after
    // requested changes turns the status to `draft`, which can still be edited.
    application.submission = { ...submission, notes, links, files, status: isHandedIn ? 'submitted' : 'draft' };
    record(deed, 'Work submitted', isHandedIn ? 'Ambassador work to review' : undefined);
  },
  attachment(deed: Deed) {
    const { town, actor, application, sent } = deed;
    const submission = editable(deed);
    confirmed(sent.permitted, 'Confirm that u may submit this file.');
    if (submission.files.length >= 10) refuse(400, 'A submission holds up to 10 images.');
    const bytes = sent.bytes instanceof Uint8Array ? sent.bytes : refuse(400, 'Choose a JPEG, PNG or WebP image.');
    // Slashes would make the name look like a path: 'a/b.jpg' becomes 'a-b.jpg', and an empty name
    // becomes 'image'.
    const name = text(sent.name, 255).replace(/[/\\]/g, '-') || 'image';
    // Stored after the checks above, so a refused picture leaves no file behind.
    const id = keepPrivateFile(town, { account: actor.id, bytes, name });
    // The status is kept, so adding a picture to work that was sent back does not hand it in.
    application.submission = { ...submission, files: [...submission.files, { id, name, unsent: true }] };
    record(deed, 'Image added');
  },
  remove_file(deed: Deed) {
    const { town, sent } = deed;
    const submission = editable(deed);
    // Searches this submission alone, so the id of somebody else's file gives 404 and cannot be
    // deleted here.
    const file = submission.files.find(({ id }) => id === sent.fileId) ?? refuse(404, 'This file is no longer here.');
    confirmed(sent.confirm, 'Confirm that the file is to be removed.');
    // Changes the stored submission in place. The empty one that `editable` may create has no
    // files and was already refused above.
    submission.files = submission.files.filter((other) => other !== file);
    town.privateFiles.delete(file.id);
    record(deed, 'Image removed');
  },
};

/**
 * Steps for managers of the show. `actOnApplication` refuses them on the actor's own application.
 */
const staffDeeds = {
  approve(deed: Deed) {
    const { town, offer, application } = deed;
    const { account, guests } = application;
    checkOpen(deed);
    if (application.state !== 'requested') outOfTurn();
    if (!isOn(town, town.shows.get(offer.show))) refuse(409, 'This show is no longer on.');
    // Read before the place is held, so that a missing reason does not leave a reservation without
    // an approved application.
    const stateReason = reasonOf(deed);
    const reward = town.benefits.get(offer.reward);
    // Checked again although `publishOffer` did so, because the benefit can expire or change
    // between publishing and approval.
    const isFunded = reward && fundsAdmission(town, reward) && reward.definition.eventIds.includes(offer.show);
    if (!isFunded || (guests && !reward.definition.benefit.plusOne))
      return refuse(400, 'The linked benefit no longer funds this access.');
    // Adds up the places that are still allocated, which includes cancelled ones that staff have
    // not released.
    const taken = applicationsTo(town, offer)
      .flatMap((one) => accessOf(town, one) ?? [])
      .reduce((sum, held) => sum + (held.allocated ? placesOf(held) : 0), 0);
    // With 3 of 5 places taken, a member with a guest fits, as 3 + 1 + 1 is 5. With 4 taken, the
    // sum is 6 and the party is refused.
    if (taken + 1 + guests > offer.capacity) refuse(400, 'This offer has too few places left for this party.');
    // The offer's capacity does not guarantee places in the benefit, so what the benefit has left
    // is checked separately.
    if (remainingOf(town, reward) < 1 + guests)
      refuse(400, 'The linked benefit has too few places left for this party.');
    // Used and open reservations of this benefit count towards the member's limit, for whichever
    // show they were made.
    const held = ownedBy(town.reservations, account).filter(
      (one) => one.reward === reward.id && (one.state === 'redeemed' || openStates.includes(one.state)),
    );
    if (held.length >= reward.definition.limit) refuse(400, 'This member has reached the limit of the linked benefit.');
    const access = hold(town, {
      account,
      reward: reward.id,
      show: offer.show,
      guests,
      access: { reservedOnSellout: true },
    });
    // The place is theirs for as long as the offer can be accepted.
    access.holdUntil = Date.parse(offer.deadline);
    // Ties the application to its reservation; from now on `accessOf` finds it.
    Object.assign(application, { state: 'approved', stateReason, reservation: access.id });
    record(deed, 'Approved', 'Your ambassador request was approved and waits for your acceptance');
  },
  deny(deed: Deed) {
    checkOpen(deed);
    if (deed.application.state !== 'requested') outOfTurn();
    // The reason is evaluated before anything is assigned, so a missing one leaves the request
    // open. A denied application stays stored and prevents another request for the same offer.
    Object.assign(deed.application, { state: 'denied', stateReason: reasonOf(deed) });
    record(deed, 'Denied', 'Your ambassador request was denied');
  },
  confirm_access(deed: Deed) {
    const { town, actor, application } = deed;
    const access = accessOf(town, application);
    // The member must have accepted first, which is what moved the reservation to
    // `pending_approval`.
    if (application.state !== 'accepted' || access?.state !== 'pending_approval') return outOfTurn();
    // This also notifies the member.
    moveReservation(town, access, 'confirmed', { by: actor.id, reason: reasonOf(deed) });
    // Written by hand because `record` is called without news below, as the member would otherwise
    // be notified twice. That call still raises the revision.
    application.history.push({ action: 'Access confirmed', at: town.clock.stamp() });
    record(deed, 'Access confirmed');
  },
  review(deed: Deed) {
    const { town, actor, offer, application, sent } = deed;
    const { account, state, submission } = application;
    if (state !== 'accepted' || submission?.status !== 'submitted') return outOfTurn();
    const status = oneOf(['changes_requested', 'accepted'], sent.decision, 'Choose the decision.');
    const response = reasonOf(deed);
    if (status === 'accepted') confirmed(sent.confirm, 'Confirm that u reviewed the actual work.');
    // Keeps the notes, links and files, and adds the decision to them.
    Object.assign(submission, { status, response, reviewer: actor.id, reviewedAt: town.clock.stamp() });
    // Ends here without a credit; the new status lets the member edit and hand in again.
    if (status !== 'accepted') return record(deed, 'Changes requested', 'Your ambassador work needs changes');
    // Flat pay makes it work; an offer with a benefit or without pay counts as volunteering.
    const type = offer.compensation === 'paid' ? 'worked' : 'volunteered';
    const source = 'Reviewed ambassador work';
    const credit = addEvidence(town, {
      type,
      status,
      account,
      show: offer.show,
      source,
      evidence: offer.title,
      by: actor.id,
    });
    application.credit = credit.record.id;
    record(deed, 'Work accepted', 'Your ambassador work was accepted');
  },
};

/**
 * Open to the applicant and to staff alike, so it stands outside both groups of steps.
 */
const cancel = (deed: Deed): void => {
  const { town, actor, application } = deed;
  const access = accessOf(town, application);
  // Comes before the general check so that used access gets its own explanation.
  if (access?.state === 'redeemed') refuse(409, 'This access was used. It needs a separate correction.');
  if (!isActive(application)) outOfTurn();
  const reason = reasonOf(deed);
  // A request that was not approved yet has no reservation, and one that already ended needs no
  // second cancellation.
  if (access && openStates.includes(access.state)) {
    moveReservation(town, access, 'cancelled', { by: actor.id, reason, told: reason });
    // The form promises that the places stay taken until staff release them, even if they were only held.
    access.allocated = access.accepted.benefit.cancellationRule !== 'auto_return';
  }
  Object.assign(application, { state: 'cancelled', stateReason: reason });
  record(deed, 'Cancelled', 'Ambassador access was cancelled');
};

/**
 * Keys must differ between the groups, because a later one would silently replace an earlier one.
 */
const deeds = { ...memberDeeds, ...staffDeeds, cancel };

/** Carries out one step, for the applicant or for somebody who manages the show. */
export const actOnApplication = (town: Town, actor: Account, application: Application, sent: Sent): void => {
  // Limited to the object's own keys, so an inherited name such as 'constructor' is no action.
  const action = oneOf(Object.keys(deeds) as (keyof typeof deeds)[], sent.action, 'Choose what to do.');
  const offer = town.ambassadorOffers.get(application.offer) as Offer;
  const isOwn = actor.id === application.account;
  // Who may act is settled before the revision, so a person without the right gets 403 even with a
  // stale page.
  if (action in memberDeeds && !isOwn) refuse(403, 'Only the member can do this.');
  if (action in staffDeeds && isOwn) refuse(403, 'Another manager of this show must review your own request.');
  checkRevision(
    sent.revision,
    application.revision,
    'This request changed since u opened it. Review the latest version.',
  );
  deeds[action]({ town, actor, offer, application, sent });
};

/** Reservations can also be cancelled or returned on their own page. That cancels the application too. */
export const due = (town: Town): void => {
  for (const application of town.ambassadorApplications.values()) {
    const access = accessOf(town, application);
    // Skipping applications that already ended makes repeated runs harmless: the second finds
    // `cancelled` and adds nothing.
    if (!access || !isActive(application) || !['cancelled', 'returned'].includes(access.state)) continue;
    // Access that was used before it was returned leaves the application active, so its work can
    // still be handed in and reviewed.
    if (access.history.some(({ to }) => to === 'redeemed')) continue;
    // The higher revision makes steps from a page opened earlier fail, as in `record`, but no
    // notice is sent here.
    Object.assign(application, { state: 'cancelled', stateReason: access.reason, revision: application.revision + 1 });
    application.history.push({ action: 'Cancelled', at: town.clock.stamp() });
  }
};
