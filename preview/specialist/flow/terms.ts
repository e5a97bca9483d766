/**
 * Booking terms that were talked over outside the app. Each set is a version of the artist's one offer. Once it is
 * approved, the band answers it like any other, or somebody applies the answer that it gave elsewhere. Until then the
 * band keeps the terms that it has.
 */
import { longestSet, setRange } from '../../../site/booking/shared/offer-terms.ts';
import { path } from '../../../site/kit/answers.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { minuteOf, newActivity, timeAt } from '../../../site/production/shared/run-of-show-rows.ts';
import type { BookingTerms, BookingTermsView, LineupOffer } from '../../../site/records/deal-records.ts';
import { startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { isEligibleBackup, needsReplacing } from '../../../site/specialist/shared/flow-words.ts';
import { announceConfirmed, tellConfirmed } from '../../booking/desk-offers.ts';
import { answersHere, tellAsked } from '../../booking/offer-answers.ts';
import { deskTerms, guaranteeOf, isFinancial } from '../../booking/offer-terms.ts';
import {
  addVersion,
  checkedOffer,
  moveOffer,
  type Offer,
  offerName,
  offerState,
  type StoredVersion,
  sameName,
} from '../../booking/offers.ts';
import { draftMemo, estimateMemo } from '../../cities/deals/deal-memos.ts';
import { workerFrom, workersFor } from '../../cities/workers.ts';
import { postingsOf } from '../../operations/desk/release-packs.ts';
import { holdersOf, staffDecided, tellPeople } from '../../operations/desk-news.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { keptRunOfShow, runOfShowOf, setRunOfShow } from '../../production/run-of-show/run-of-show.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import { changeRow, namedRow, read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import { wholeNumber, written } from './flow-fields.ts';

/** All versions but the amendments that the artist declined: those change nothing. */
const validVersions = ({ versions = [] }: Offer): StoredVersion[] => versions.filter(({ declined }) => !declined);

/** An offer that was confirmed at the desk has no accepted version: production's last terms apply. */
const isApplied = ({ status, acceptedVersionId, versions = [] }: Offer, version: StoredVersion): boolean => {
  // The newest offer that production really put to the band. Amendments and counteroffers do not
  // match, nor does a version still marked unsent.
  const put = versions.findLast(
    ({ direction, unsent }) => !unsent && (direction === 'desk_offer' || direction === 'production_offer'),
  );
  // An accepted version takes precedence over the search above. Without one, a confirmed offer
  // with a sent desk_offer followed by a production_amendment has the desk_offer applied, and the
  // amendment is still open.
  return status === 'confirmed' && version.id === (acceptedVersionId ?? put?.id);
};

/**
 * The order matters: applied terms usually carry the approved flag too, and an approved
 * counteroffer must read as approved. The direction decides only when neither holds.
 */
const statusOf = (offer: Offer, version: StoredVersion): BookingTerms['status'] => {
  if (isApplied(offer, version)) return 'applied';
  if (version.approved) return 'approved';
  return version.direction === 'artist_counter' ? 'counter' : 'proposed';
};

const lineupOffer = (work: ShowAtWork, offer: Offer): LineupOffer => {
  const { town, show, rights } = work;
  const { id, status, slot, revision, versions = [] } = offer;
  const shown = (version: StoredVersion): BookingTerms => {
    const { terms, date = show.date } = version;
    // Without the financial right, the amount and the note are blanked together, since the note
    // may spell out the money. The date, set length and reply date stay visible.
    const isWithheld = !rights.financial && isFinancial(terms);
    return {
      status: statusOf(offer, version),
      date,
      minutes: terms.setMinutes,
      expires: terms.responseDate,
      ...(isWithheld ? { amount: null, note: '' } : { amount: guaranteeOf(terms), note: terms.notes }),
    };
  };
  // pop takes the newest version as the current one and leaves the others as history, oldest
  // first. The revision counts declined versions too, because writeTerms compares it with the full
  // list: three versions with one declined give one in history, one current and revision 3.
  const history = validVersions(offer).map(shown);
  const current = history.pop();
  const terms = current ? { revision: versions.length, data: { current, history } } : null;
  return {
    id,
    name: offerName(town, offer),
    status,
    slot,
    revision,
    terms,
  };
};

/**
 * The counts are for the whole show, not for one artist, so each offer on the page shares them.
 */
const impactsOf = ({ town, show }: ShowAtWork): BookingTermsView['impacts'] => ({
  flyers: tasksOn(town, show.id).filter(({ kind, status }) => kind === 'flyer' && status !== 'cancelled').length,
  promo: postingsOf(town, show.id).length,
  schedules: runOfShowOf(town, show.id).filter(({ kind }) => kind === 'set').length,
  packs: rowsOn(town.releasePacks, show.id).filter(({ status }) => status === 'approved').length,
});

/**
 * The flags mirror the checks of the writes: edit matches checkBooker, admin matches approve, and
 * assign matches replacement. Change them together, or the page offers steps that get refused. The
 * list of workers goes only to those who can edit.
 */
export const termsOf = (work: ShowAtWork): BookingTermsView => {
  const { town, show, rights } = work;
  const edit = rights.edit && rights.financial;
  return {
    title: show.title,
    event: { id: show.id, date: show.date },
    edit,
    admin: rights.admin,
    assign: rights.edit && rights.assign,
    impacts: impactsOf(work),
    people: edit ? workersFor(town, show.id) : [],
    offers: rowsOn(town.offers, show.id).map((offer) => lineupOffer(work, offer)),
  };
};

type Write = (work: ShowAtWork, offer: Offer, sent: Sent) => void;

/**
 * Guards record and apply. The other two steps ask for different rights and check them themselves.
 */
const checkBooker = ({ rights }: ShowAtWork): void => {
  if (!rights.edit || !rights.financial) refuse(403, 'Only the show’s lead and administrators settle terms.');
};

const setMinutesFrom = (sent: unknown): number => wholeNumber(sent, 1, longestSet, setRange);

/** The newest terms. Refuses unless they are in one of the `states` that the step needs. */
const currentIn = (offer: Offer, ...states: BookingTerms['status'][]): StoredVersion => {
  // Declined amendments are skipped, so the step works on the version before them. A declined or
  // withdrawn offer is refused whatever its terms say.
  const version = validVersions(offer).at(-1) ?? refuse(409, 'No terms are recorded yet.');
  if (offer.status === 'declined' || offer.status === 'withdrawn')
    refuse(409, `This offer is ${offer.status}. Record new terms first.`);
  const status = statusOf(offer, version);
  return states.includes(status)
    ? version
    : refuse(409, `These terms are marked “${status}”, so this step is not open.`);
};

/** Records new terms. What this form has no field for, such as a split or expenses, is taken from the last ones. */
const record: Write = (work, offer, sent) => {
  const { town, show } = work;
  checkBooker(work);
  const last = validVersions(offer).at(-1);
  const isConfirmed = offer.status === 'confirmed';
  const isCounter = sent.action === 'counter';
  // Stops new terms while the newest version is the one in force. A confirmed offer gets past this
  // if a later version is still open, or if it has no versions yet.
  if (last && isApplied(offer, last)) refuse(409, 'These terms are applied to the show already.');
  if (isCounter && !last) refuse(400, 'Record an offer before a counteroffer.');
  const date = read.needed(read.day, 'Enter the proposed date.')(sent.date);
  const setMinutes = setMinutesFrom(sent.minutes);
  const guarantee = read.cents(sent.amount);
  const expires = read.day(sent.expires);
  const notes = written(sent.note, 'Write down the terms or the artist’s reply.');
  if (date < town.clock.day()) refuse(400, 'This date has passed. Choose an upcoming one.');
  // The reply date is optional and both ends count: with today the 1st and the proposed date the
  // 10th, the 1st and the 10th pass and the 11th is refused.
  if (expires && (expires < town.clock.day() || expires > date))
    refuse(400, 'Choose a reply date between today and the proposed date.');
  const plain = deskTerms(show, { guarantee, expires });
  // A split survives the new terms, and the amount decides its form: after a split, 20000 cents
  // give flat_plus_split, while no amount or zero gives split. Without an earlier split the basis
  // is the one that deskTerms picks.
  const basis = last?.terms.basis.includes('split') ? (guarantee ? 'flat_plus_split' : 'split') : plain.basis;
  // The last terms go in as the base, with the basis and guarantee replaced. Without that override
  // the old amount would be passed along with the split and expenses.
  const terms = deskTerms(
    show,
    { guarantee, expires },
    { ...(last?.terms ?? plain), basis, guarantee: plain.guarantee },
  );
  // The counter is tested first, so an artist's reply on a confirmed offer is still an
  // artist_counter and not an amendment.
  const direction = isCounter ? 'artist_counter' : isConfirmed ? 'production_amendment' : 'desk_offer';
  // True when the band already holds terms, either confirmed or on offer. The new version must
  // then not disturb them.
  const isTalkedOver = isConfirmed || offerState(town, offer) === 'offered';
  // Kept from before addVersion, so that the move below can put back the version that the band was
  // asked about, whatever addVersion sets.
  const { pendingVersionId } = offer;
  const recorded = addVersion(town, offer, direction, { ...terms, setMinutes, notes }, date);
  // Keeps the version out of the search in isApplied until sendToBand or apply clears the mark.
  if (isTalkedOver) recorded.unsent = true;
  // Used when the band holds no live terms. A counteroffer leaves the guarantee out, so the offer
  // keeps the amount that production last named.
  const fresh = { status: 'contacted', expires, respondBy: undefined, ...(!isCounter && { guarantee }) } as const;
  const label = isCounter ? 'counteroffer recorded' : 'terms recorded';
  // Talked-over terms leave the offer's status, guarantee and expiry as they are. Otherwise the
  // offer goes back to contacted and no version is pending.
  moveOffer(work, offer, isTalkedOver ? { pendingVersionId } : { ...fresh, pendingVersionId: undefined }, label);
  const href = path`#/work/flow/terms/${show.id}`;
  tellPeople(work, holdersOf(town, 'admin'), `terms for ${offerName(town, offer)} wait for approval`, href);
};

/** Whether approved terms can be sent to the band: they are still valid, and somebody in the band answers here. */
const isForBand = ({ town, show }: ShowAtWork, offer: Offer, { id, date, terms }: StoredVersion): boolean =>
  id !== offer.pendingVersionId &&
  // Terms without a date of their own use the show's. A draft for a backup cannot be answered yet.
  (date ? date === show.date : ['offered', 'confirmed'].includes(offer.status)) &&
  (!terms.responseDate || terms.responseDate >= town.clock.day()) &&
  answersHere(town, offer);

const sendToBand = (work: ShowAtWork, offer: Offer, version: StoredVersion): void => {
  const { id, terms } = version;
  // A confirmed offer keeps its status and guarantee while the band considers the change, because
  // spreading false adds nothing. Any other offer becomes offered, at the amount of these terms.
  const offered = offer.status !== 'confirmed' && ({ status: 'offered', guarantee: guaranteeOf(terms) } as const);
  version.unsent = false;
  // Making this version the pending one also makes isForBand false for it from now on.
  const asked = { pendingVersionId: id, respondBy: undefined, expires: terms.responseDate };
  moveOffer(work, offer, { ...offered, ...asked }, 'approved terms sent');
  tellAsked(work, offer);
};

const approve: Write = (work, offer) => {
  if (!work.rights.admin) refuse(403, 'Only an administrator approves terms.');
  // A second approval is refused here, since the status is approved by then.
  const version = currentIn(offer, 'proposed', 'counter');
  version.approved = true;
  const sends = isForBand(work, offer, version);
  // The approved flag was set on the version itself. sendToBand reports the change through
  // moveOffer, so the branch without it has to call changeRow.
  if (sends) sendToBand(work, offer, version);
  else changeRow(offer);
  const name = offerName(work.town, offer);
  staffDecided(work, 'terms', `the terms for ${name} are approved${sends ? `, and ${name} has them` : ''}`, 'booking');
};

/** Moves the artist's set if there is one already. After an evening start, small hours belong to the next day. */
const scheduleSet = (
  { town, account, show }: ShowAtWork,
  name: string,
  time: string,
  minutes: number | null,
  owner: string,
) => {
  const { rows } = keptRunOfShow(town, show.id);
  const before = rows.find(({ value }) => value.kind === 'set' && sameName(value.activity, name));
  // An existing row keeps the fields that are not set here. With a show that starts at 20:00, a
  // set at 01:30 gets dayOffset 1 and one at 21:00 gets 0. A show without a start time counts as
  // 20:00, and one that starts at 04:00 gives 0 for both. A 45-minute set at 21:00 ends at 21:45,
  // and without a length the end stays blank.
  const value = {
    ...(before?.value ?? newActivity),
    dayOffset: Number(time < '06:00' && (startTimeOf(show) || '20:00') >= '06:00'),
    time,
    end: minutes ? timeAt(minuteOf(time) + minutes) : '',
    activity: name,
    owner: owner || newActivity.owner,
  };
  const others = rows.filter((row) => row !== before);
  // setRunOfShow gets the whole list, so the other rows must be passed along. An existing set
  // keeps its id, and a new one gets a fresh UUID.
  setRunOfShow(town, show.id, account.id, [...others, { id: before?.id ?? crypto.randomUUID(), value }]);
};

/** Everything is checked before anything is changed. */
const apply: Write = (work, offer, sent) => {
  const { town, show } = work;
  checkBooker(work);
  // Terms must be approved first. A second run is refused too, because the version then counts as
  // applied.
  const version = currentIn(offer, 'approved');
  const { id, terms, date = show.date } = version;
  const name = offerName(town, offer);
  const guarantee = guaranteeOf(terms);
  const conflictChecked = sent.conflictChecked === true;
  const confirmation = written(sent.confirmation);
  const start = read.time(sent.start);
  const owner = read.line(sent.scheduleOwner);
  if (date !== show.date)
    refuse(400, `These terms are for ${dayLabel(date)}, which is not the show’s date. Change one of the two first.`);
  // Some evidence must exist: words sent now, or the proof or confirmation that the offer already
  // holds.
  if (!confirmation && !offer.proof && !offer.confirmation) refuse(400, 'Say where the artist confirmed.');
  // Built here because workerFrom and read.needed can refuse, and that must happen before the
  // offer moves. With no guarantee there is no memo, so recipient and due date are not asked for.
  // Cents become a decimal string: 25050 gives 250.50.
  const memo = guarantee && {
    owner: workerFrom(town, show.id, sent.memoOwner, 'Choose the deal memo recipient.'),
    due: read.needed(read.day, 'Enter when the payment is due.')(sent.paymentDue),
    kind: 'artist',
    title: `${name} performance`,
    payee: name,
    amount: (guarantee / 100).toFixed(2),
    terms: terms.notes,
  };
  // The last check. From here on the step changes records, so a new refusal belongs above this
  // line.
  checkedOffer(work, offer, { status: 'confirmed', conflictChecked });
  const note = [offer.note, confirmation && `Confirmed: ${confirmation}`].filter(Boolean).join('\n');
  // Must be read before the move sets the status to confirmed, or tellConfirmed would have nothing
  // to go by.
  const isNews = offer.status !== 'confirmed';
  version.unsent = false;
  // The accepted id is what makes isApplied pick this version. Clearing pendingVersionId ends the
  // open question to the band.
  const agreed = { acceptedVersionId: id, pendingVersionId: undefined, respondBy: undefined, guarantee };
  moveOffer(work, offer, { ...agreed, status: 'confirmed', conflictChecked, note }, 'terms applied');
  announceConfirmed(work, [offer]);
  if (isNews) tellConfirmed(work, offer);
  if (start) scheduleSet(work, name, start, terms.setMinutes, owner);
  if (!memo) return;
  const drafted = draftMemo(work, undefined, memo);
  // Links the memo to its offer before the estimate is made. With a split in the basis, the
  // guarantee is not the whole pay, so isWholePay is false.
  drafted.offer = { id: offer.id, isWholePay: terms.basis === 'flat' };
  estimateMemo(work, drafted);
};

/** The backup gets the main slot and a draft of terms. A task lists what else must change with the artist. */
const replacement: Write = (work, offer, sent) => {
  const { town, account, show, rights } = work;
  if (!rights.edit || !rights.assign) refuse(403, 'You cannot assign work on this show.');
  if (!needsReplacing(offer)) refuse(409, 'This artist has not left the lineup.');
  // The backup must be on this show, and it is judged by the same lineupOffer view that the page
  // gets.
  const backup =
    rowsOn(town.offers, show.id).find((one) => one.id === sent.backupId && isEligibleBackup(lineupOffer(work, one))) ??
    refuse(400, 'Choose one of the backup artists.');
  const setMinutes = setMinutesFrom(sent.minutes);
  const brief = written(sent.note, 'Write the replacement brief.');
  const title = `Replace ${offerName(town, offer)} with ${offerName(town, backup)}`;
  // The inputs have been checked by now, so a missing brief or a wrong set length leaves no stray
  // task behind. The title is cut to 180 characters, since two long names could exceed that.
  createTask(town, account.id, {
    show: show.id,
    title: title.slice(0, 180),
    brief: `${brief}\n\nOnce the terms are applied, check the flyers, promo items, set times and release packs.`,
  });
  // The draft has no date of its own and therefore stands for the show's date.
  addVersion(town, backup, 'desk_offer', { ...deskTerms(show, backup), setMinutes, notes: 'Replacement draft.' });
  // Stepping back from offered to contacted matters for approval: isForBand sends undated terms
  // only on an offered or confirmed offer, so this draft is not sent to the backup when it is
  // approved.
  const status = backup.status === 'offered' ? 'contacted' : backup.status;
  moveOffer(work, backup, { slot: 'primary', status, pendingVersionId: undefined }, 'replacement drafted');
  changeRow(offer);
};

/**
 * propose and counter share one function, which tells them apart by sent.action.
 */
const writes = { propose: record, counter: record, approve, apply, replacement };

export const writeTerms = (work: ShowAtWork, sent: Sent) => {
  const action = oneOf(['propose', 'counter', 'approve', 'apply', 'replacement'], sent.action, 'Choose an action.');
  const named = { id: sent.offerId, revision: sent.offerRevision };
  const offer = namedRow(work.town.offers, work.show.id, named) ?? refuse(400, 'Choose an artist from the lineup.');
  // The page sends the number of versions that it showed. If it showed 2 and somebody has since
  // recorded a third, the step is refused. An offer without versions expects 0, and a missing
  // number becomes NaN, which equals nothing and is refused too. offerRevision above covers the
  // offer row itself.
  if (Number(sent.revision) !== (offer.versions?.length ?? 0))
    refuse(409, 'These terms changed since you opened them.');
  // Runs ahead of all five actions, so none of them needs to ask whether the show is still on.
  checkStillOn(work.town, work.show.id);
  writes[action](work, offer, sent);
  return { id: offer.id };
};
