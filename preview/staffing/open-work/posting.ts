/** Saves open work from its editor, and checks every rule that the editor mentions. */
import { isDeepStrictEqual } from 'node:util';
import { HTTPException } from 'hono/http-exception';
import { path } from '../../../site/kit/answers.ts';
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { wallClock } from '../../../site/kit/time/show-clock.ts';
import { counted } from '../../../site/kit/words.ts';
import type { OpportunityEdit, OpportunityQuestion } from '../../../site/records/open-work-records.ts';
import type { VolunteerPreparation } from '../../../site/records/shift-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text, texts } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { instantOfLocal } from '../local-time.ts';
import { withDirections } from '../shifts/private-terms.ts';
import { changeShift, isLive, staffsShow, tellOfShift, titleOfShow } from '../shifts/shifts.ts';
import type { StoredTerms } from '../shifts/stored-terms.ts';
import { completeTerms, differencesOf, wantedFrom } from '../shifts/terms.ts';
import { settlePlaces } from './applications.ts';
import { waitsForAdministrator } from './costly-drafts.ts';
import { applicationsTo, type Opening, placesTaken, shiftsFrom, tellOfOpening, waitingFor } from './openings.ts';

/** The benefits that work can be done for. */
export const fundedRewards = (town: Town) =>
  [...town.benefits.values()].filter(({ definition }) => definition.published);

/**
 * Turns the value into text before testing it, so the number 12 and a form's "12" both pass.
 * Signs, fractions, exponents and blanks fail the pattern: "-1", "2.5" and "1e2" are refused, and
 * so is a missing value, which becomes "undefined". Zero passes the pattern but fails the lower
 * bound.
 */
const whole = (value: unknown, most: number, what: string): number =>
  /^\d+$/.test(String(value)) && Number(value) >= 1 && Number(value) <= most
    ? Number(value)
    : refuse(400, `${what} must be a whole number from 1 to ${most}.`);

/**
 * A name added here is both read from the request, through `briefTexts`, and required for
 * publishing, through `missingFromBrief`. There the name itself is shown to the editor as the
 * missing detail, except for `physical`.
 */
const demands = ['physical', 'accessibility', 'training', 'breaks', 'supplies'] as const;
/**
 * `briefFrom` copies the brief's fields by name. A new text field that is not listed here is
 * dropped when the work is saved.
 */
const briefTexts = [...demands, 'ageDetails', 'target', 'route', 'routeSource', 'flyerUrl', 'flyerVersion'] as const;

/**
 * Gives undefined when no brief was sent, which later counts as nothing to complete. `before` is
 * the brief as last saved, and is needed to keep the wording of a benefit that was already chosen.
 */
const briefFrom = (town: Town, given: unknown, before?: VolunteerPreparation): VolunteerPreparation | undefined => {
  if (!given || typeof given !== 'object') return undefined;
  const sent = given as Sent<VolunteerPreparation>;
  // The two approvals count only as the boolean `true`, so the string "true" leaves them
  // unapproved. The cast is needed because `Object.fromEntries` loses the field names, so the
  // compiler will not notice a field that is missing here.
  const brief = {
    schema: 1,
    agePolicy: oneOf(['unknown', 'all_ages', '18+', '21+', 'custom'], sent.agePolicy, 'Choose the age requirement.'),
    ...Object.fromEntries(briefTexts.map((name) => [name, text(sent[name], 2000)])),
    benefitRewardId: text(sent.benefitRewardId, 200),
    routeApproved: sent.routeApproved === true,
    flyerApproved: sent.flyerApproved === true,
  } as VolunteerPreparation;
  const { flyerUrl, benefitRewardId } = brief;
  // A site asset starts with exactly one slash and has no spaces: "/flyers/june.pdf" passes.
  // "//host/june.pdf" and "/\host" do not, because browsers read both as the address of another
  // host.
  if (flyerUrl && !httpsAddress(flyerUrl) && !/^\/(?![/\\])\S*$/.test(flyerUrl))
    refuse(400, 'The approved flyer must be a site asset or an HTTPS link.');
  if (!benefitRewardId) return brief;
  // Keep the description as it was promised, even if the benefit has changed since.
  if (before?.benefitSnapshot && before.benefitRewardId === benefitRewardId)
    return { ...brief, benefitSnapshot: before.benefitSnapshot };
  // A newly chosen benefit must be published at this moment, and its present wording is copied.
  // After a saved switch from one benefit to another, going back takes the first one's current
  // wording, because `before` then holds the second.
  const { name, benefit } =
    fundedRewards(town).find(({ id }) => id === benefitRewardId)?.definition ??
    refuse(400, 'Choose a funded benefit from the list.');
  const { value, provider, fulfillment, support, exclusions } = benefit;
  return { ...brief, benefitSnapshot: { name, value, provider, fulfillment, support, exclusions } };
};

/** The details that a brief lacks for publishing. */
const missingFromBrief = ({ preparation: brief, role, compensation }: StoredTerms): string[] => {
  // A brief is optional. Once there is one, all the checks below apply to it.
  if (!brief) return [];
  // Each entry is a phrase for the editor, or a falsy value when nothing is lacking. The street
  // team's target and route, the flyer's version and the benefit are asked for only where the
  // role, the flyer or the compensation calls for them.
  const lacking = [
    brief.agePolicy === 'unknown' && 'the age requirement',
    brief.agePolicy === 'custom' && !brief.ageDetails && 'the age or guardian details',
    ...demands.map((name) => !brief[name] && (name === 'physical' ? 'physical tasks' : name)),
    role === 'street_team' && !brief.target && 'the distribution target',
    role === 'street_team' &&
      !(brief.route && brief.routeSource && brief.routeApproved) &&
      'an approved route and who approved it',
    brief.flyerUrl && !(brief.flyerVersion && brief.flyerApproved) && 'the approved flyer version',
    compensation === 'benefit' && !brief.benefitRewardId && 'the funded benefit',
  ];
  // Drops the falsy entries and leaves plain strings. A custom age rule without details and an
  // empty `supplies` give "the age or guardian details" and "supplies".
  return lacking.flatMap((one) => one || []);
};

/**
 * Reached only through `checkPublishing`, so drafts and closed work can be saved with gaps in the
 * brief.
 */
const checkBrief = (terms: StoredTerms): void => {
  const lacking = missingFromBrief(terms);
  if (lacking.length) refuse(400, `Complete the task brief before publishing: ${lacking.join(', ')}.`);
};

/**
 * Anything but a list counts as no questions, and a null entry is read as one without an id or
 * words, which is then refused.
 */
const questionsFrom = (given: unknown): OpportunityQuestion[] => {
  const sent = Array.isArray(given) ? given : [];
  const questions = sent.map((one) => ({
    id: text(one?.id, 10),
    label: text(one?.label, 300),
    required: one?.required === true,
  }));
  if (questions.length > 12) refuse(400, 'Keep it to 12 questions.');
  if (questions.some(({ id, label }) => !/^q\d+$/.test(id) || !label)) refuse(400, 'Every question needs its words.');
  // Applicants' answers are keyed by question id, so two questions with one id would share an
  // answer. For q0, q1 and q0 the set holds 2 ids against 3 questions, and the save is refused.
  return new Set(questions.map(({ id }) => id)).size === questions.length
    ? questions
    : refuse(400, 'Two questions share one id.');
};

/**
 * When clocks go back, one local time names two instants. Reading an untouched field again could
 * then move or refuse a deadline that nobody edited, so the stored instant is returned as it is.
 * That also lets `checkPublishing` recognise an unchanged deadline by comparing strings.
 */
const deadlineFrom = (sent: Sent<OpportunityEdit>, zone: string, before?: Opening): string => {
  // The stored instant is shown in the zone of the new terms, because the local time that was sent
  // is read in that zone too.
  const held = before && wallClock(Date.parse(before.responseDeadline), zone);
  // The field for the occurrence is always empty at first, so an untouched deadline keeps its value.
  if (held && !sent.responseFold && sent.responseDeadlineLocal === `${held.date}T${held.time}`)
    return before.responseDeadline;
  return instantOfLocal('application deadline', sent.responseDeadlineLocal, zone, sent.responseFold);
};

/**
 * Builds the whole opening from the request without storing anything, and stops at the first field
 * that is refused. The id, the first poster, `full`, `announced` and `termsRevision` carry over
 * from `before`. `saveOpening` then decides whether the last two change.
 */
const openingFrom = (town: Town, by: string, show: string, sent: Sent<OpportunityEdit>, before?: Opening): Opening => {
  const { role, date, call, out, location, contactId, benefits, compensation, payoutBasis, rate } = sent;
  // The qualifications that the editor sends become the `requirements` of the terms, and none sent
  // means an empty list. A show without a time zone of its own uses `sceneZone`.
  const commitment = completeTerms(town, show, {
    ...wantedFrom({ role, date, call, out, location, contactId, benefits, compensation, payoutBasis, rate }),
    ...wantedFrom({ startFold: sent.startFold, endFold: sent.endFold, requirements: sent.qualifications ?? [] }),
    timeZone: town.shows.get(show)?.timeZone ?? sceneZone,
    briefing: text(sent.duties, 2500) || refuse(400, 'Describe the duties and the commitment.'),
    cashDuties: sent.cashDuties === true,
    preparation: briefFrom(town, sent.preparation, before?.commitment.preparation),
  });
  if (!commitment.location) refuse(400, 'Enter the public location label.');
  // The editor only lists the present crew. Invited people who have left it stay invited.
  const offered = new Set([by, ...crewPeople(town).map(({ id }) => id)]);
  // Suppose A and B were invited and B has since left the crew. Sending just A keeps both, since
  // the editor could not show B. Leaving out somebody who is still in the crew does withdraw the
  // invitation.
  const invitees = [...texts(sent.invitees), ...(before?.invitees.filter((id) => !offered.has(id)) ?? [])];
  // `revision` starts at 1 and rises with each save, while `termsRevision` is passed on unchanged.
  // Repeated invitees are merged, and ids without an account are dropped without a message.
  return {
    id: before?.id ?? crypto.randomUUID(),
    by: before?.by ?? by,
    saved: town.clock.stamp(),
    show,
    commitment,
    revision: (before?.revision ?? 0) + 1,
    termsRevision: before?.termsRevision ?? 1,
    full: before?.full ?? false,
    announced: before?.announced ?? false,
    title: text(sent.title, 140) || refuse(400, 'Give the opportunity a title.'),
    state: oneOf(['draft', 'published', 'closed'], sent.state, 'Choose the publishing state.'),
    slots: whole(sent.slots, 100, 'The number of places'),
    waitlist: sent.waitlist === true,
    method: oneOf(['interest', 'claim'], sent.method, 'Choose how places are allocated.'),
    questions: questionsFrom(sent.questions),
    instructions: text(sent.instructions, 2000),
    privateDirections: text(sent.privateDirections, 1400),
    invitees: [...new Set(invitees)].filter((id) => town.accounts.has(id)),
    responseDeadline: deadlineFrom(sent, commitment.timeZone, before),
    responseHours: whole(sent.responseHours, 168, 'The response hours'),
    releaseRule: oneOf(['manual', 'reopen', 'next_waitlist'], sent.releaseRule, 'Choose the release rule.'),
    visibility: oneOf(['members', 'crew', 'invite_only'], sent.visibility, 'Choose the audience.'),
    simpleVolunteerConfirmed: sent.simpleVolunteerConfirmed === true,
    securityDuties: sent.securityDuties === true,
  };
};

/**
 * These rules join several fields, so they run on the finished opening. They hold for drafts and
 * closed work as well as for published work.
 */
const checkRules = ({ method, releaseRule, commitment, ...opening }: Opening): void => {
  // Instants are compared as text, which works as long as both are in the same ISO form. A
  // deadline at the very end of the work is allowed.
  if (opening.responseDeadline > commitment.endsAt) refuse(400, 'The application deadline cannot be after the work.');
  if (releaseRule === 'next_waitlist' && (method !== 'claim' || !opening.waitlist))
    refuse(400, 'Holding a place for the next waitlisted person needs instant claim and a waitlist.');
  // The remaining rules are for places that are given at once, without a decision by staff.
  if (method !== 'claim') return;
  if (!['other', 'street_team'].includes(commitment.role) || commitment.cashDuties || opening.securityDuties)
    refuse(400, 'Instant claim is for the roles Other and Street team, without cash handling or security work.');
  if (!opening.simpleVolunteerConfirmed)
    refuse(400, 'Confirm that these are simple volunteer duties to allow instant claim.');
};

/** Whether publishing promises more pay or benefits than before. */
const promisesPay = ({ commitment, slots }: Opening, before: Opening | undefined, changed: boolean): boolean =>
  commitment.compensation !== 'unpaid' && (before?.state !== 'published' || changed || slots > before.slots);

/**
 * Called only when `promisesPay` holds, so the work is never unpaid here, and whatever is not
 * `paid` can be named benefit-only.
 */
const auditPublishing = (town: Town, actor: Account, opening: Opening): void => {
  const { id, title, show, slots, commitment } = opening;
  const kind = commitment.compensation === 'paid' ? 'paid' : 'benefit-only';
  audit(town, {
    actor,
    action: 'work.publish',
    did: `published ${kind} work for ${titleOfShow(town, show)}: ${title}, ${counted(slots, 'place')}`,
    object: { id, name: title, href: path`#/work/opportunities/${id}` },
    reason: 'Published in open work',
    scene: town.shows.get(show)?.sceneId ?? '',
  });
};

/**
 * Runs before anything is stored, so a refusal leaves the earlier opening as it was.
 */
const checkPublishing = (
  town: Town,
  account: Account,
  opening: Opening,
  before: Opening | undefined,
  changed: boolean,
) => {
  // A draft and a closed opening both count as newly published, so reopening passes the same
  // checks as publishing for the first time.
  const isNewlyPublished = before?.state !== 'published';
  // Take published paid work with 2 places. Raising it to 3 or changing the rate needs an
  // administrator, but lowering it to 1 or giving it a new title does not.
  if (promisesPay(opening, before, changed) && !isAdministrator(account))
    refuse(403, 'An admin must publish paid or benefit-only terms. Save a draft for their review.');
  if (isNewlyPublished) checkStillOn(town, opening.show);
  // A deadline that has passed blocks publishing and blocks a newly set deadline. It does not
  // block other edits to work that is already published, such as a correction to the title.
  const isNewDeadline = isNewlyPublished || opening.responseDeadline !== before.responseDeadline;
  if (isNewDeadline && opening.responseDeadline <= town.clock.stamp())
    refuse(400, 'The application deadline has passed. Choose a later one.');
  // Counts the invitees that are left after `openingFrom` dropped ids without an account.
  if (opening.visibility === 'invite_only' && !opening.invitees.length)
    refuse(400, 'Choose at least one member to invite.');
  checkBrief(opening.commitment);
};

/** The directions and the contact may change under those who have a place: their shifts follow, and they are told. */
const passOnDirections = (town: Town, by: string, opening: Opening, before: Opening): void => {
  const { contactId } = opening.commitment;
  const isRedirected = opening.privateDirections !== before.privateDirections;
  // The new contact reaches only shifts that still had the opening's former contact. A shift that
  // was given another contact keeps it.
  const followed = (terms: StoredTerms): StoredTerms => ({
    ...(isRedirected ? withDirections(terms, opening.privateDirections) : terms),
    ...(terms.contactId === before.commitment.contactId && { contactId }),
  });
  for (const shift of shiftsFrom(town, opening)) {
    const { terms, pending } = shift;
    // Skips shifts that are no longer live, and those that already match, so nobody is told of a
    // change that does not affect them.
    if (!isLive(shift) || !differencesOf(terms, followed(terms)).length) continue;
    // Pending terms are updated together with the current ones, or they would still carry the old
    // directions or contact.
    changeShift(town, shift, {
      terms: followed(terms),
      pending: pending && { ...pending, terms: followed(pending.terms) },
    });
    tellOfShift(town, shift, [shift.account], by, isRedirected ? 'New directions' : 'New contact');
  }
};

/** The terms for the new night. Undefined if a clock change skips one of their hours: staff must choose another. */
const movedTo = (town: Town, show: string, terms: StoredTerms, to: Partial<StoredTerms>): StoredTerms | undefined => {
  try {
    // If an hour occurs twice on the new night, the work starts at its first occurrence and ends
    // at its second. The two folds come after `to`, so they override any that it holds.
    return completeTerms(town, show, { ...to, startFold: 'earlier', endFold: 'later' }, terms);
  } catch (refusal) {
    // A refusal means that these hours do not work on that night. Any other error is a fault in
    // the program and must not be hidden.
    if (refusal instanceof HTTPException) return undefined;
    throw refusal;
  }
};

/**
 * Moves a show's open work to its new date, with the hours and the place that `moved` returns. Finished work from
 * before the old `night` stays as it is.
 */
export const moveOpenings = (
  town: Town,
  by: string,
  show: string,
  night: string,
  moved: (terms: StoredTerms) => Partial<StoredTerms>,
): void => {
  const now = town.clock.stamp();
  for (const opening of town.openings.values()) {
    const { commitment, responseDeadline } = opening;
    // With an old night of 10 June, signs painted on 8 June stay where they are once that work is
    // over. A flyer run on 8 June that has not ended yet moves along.
    if (opening.show !== show || (commitment.endsAt <= now && commitment.date < night)) continue;
    const next = movedTo(town, show, commitment, moved(commitment));
    // Without usable terms, or with terms that would already be over, the opening keeps its old
    // date and nobody is told.
    if (!next || next.endsAt <= now) continue;
    // Measured from start to start in milliseconds and then added to the deadline, so applicants
    // keep the same lead time. A move of exactly one week shifts both by 604,800,000.
    const distance = Date.parse(next.startsAt) - Date.parse(commitment.startsAt);
    // When neither the start nor the place changes, the revisions stay put and no notice goes out.
    if (!distance && next.location === commitment.location) continue;
    const deadline = new Date(Date.parse(responseDeadline) + distance).toISOString();
    // Changes the stored opening in place. Both revisions rise, so an editor that was opened
    // before the move is refused by `checkRevision` in `saveOpening`.
    Object.assign(opening, {
      commitment: next,
      // If the new date is so early that the deadline has passed, people can apply until the work starts.
      responseDeadline: responseDeadline > now && deadline <= now ? next.startsAt : deadline,
      revision: opening.revision + 1,
      termsRevision: opening.termsRevision + 1,
    });
    tellOfOpening(town, opening, waitingFor(town, opening), 'New date, time or place', by);
  }
};

/**
 * The refusals come first, then the opening is stored, and the shifts, notices and places follow.
 * Keep that order: a refusal after `openings.set` would leave a half-finished save behind. `id`
 * replaces the random id, which gives the sample work fixed ids.
 */
export const saveOpening = (
  town: Town,
  account: Account,
  sent: Sent<OpportunityEdit>,
  before?: Opening,
  id?: string,
): Opening => {
  // Existing work stays with its show, whatever `eventId` was sent.
  const show = before?.show ?? text(sent.eventId, 200);
  if (!town.shows.has(show)) refuse(400, 'Choose a show from the list.');
  if (!staffsShow(town, account, show)) refuse(403, 'Show assignment access is required to edit this opportunity.');
  if (before) checkRevision(sent.revision, before.revision, 'This opportunity changed since u opened it.');
  const opening = { ...openingFrom(town, account.id, show, sent, before), ...(id && { id }) };
  checkRules(opening);

  // The contact is no part of the commitment, and may change at any time.
  const differences = before
    ? differencesOf(before.commitment, opening.commitment).filter((name) => name !== 'contactId')
    : [];
  // `securityDuties` lies outside the commitment and has to be compared separately. New work never
  // counts as changed.
  const changed = Boolean(before && (differences.length || before.securityDuties !== opening.securityDuties));
  const taken = placesTaken(town, opening);
  // People took their places on the terms as they stood. A new rate is therefore refused once a
  // place is taken, while a new title or contact is still accepted.
  if (taken && (changed || before?.method !== opening.method))
    refuse(400, 'Places are allocated on these terms. Close this opportunity and create a revised one.');
  // With 2 places taken, the number can go down to 2 but not to 1.
  if (opening.slots < taken) refuse(400, `This opportunity already has ${counted(taken, 'allocated place')}.`);
  // Publishing sets `announced`, and closing without further changes keeps it. Changed terms or
  // more places in a draft or closed opening clear it.
  if (opening.state === 'published') {
    checkPublishing(town, account, opening, before, changed);
    opening.announced = true;
    if (promisesPay(opening, before, changed)) auditPublishing(town, account, opening);
  } else if (changed || opening.slots > (before?.slots ?? 0)) opening.announced = false;
  // New questions raise `termsRevision` even when the terms are the same. It rises at most once
  // per save.
  if (changed || (before && !isDeepStrictEqual(before.questions, opening.questions))) opening.termsRevision++;
  town.openings.set(opening.id, opening);
  // Administrators are told when the work begins to wait for them, and not again at each later
  // save of the same waiting draft.
  if (waitsForAdministrator(town, opening) && !(before && waitsForAdministrator(town, before))) {
    const administrators = [...town.accounts.values()].filter(isAdministrator).map((one) => one.id);
    tellOfOpening(town, opening, administrators, 'Paid work to publish', account.id);
  }
  if (before) passOnDirections(town, account.id, opening, before);

  const waiting = applicationsTo(town, opening).filter(({ state }) => state === 'applied' || state === 'waitlisted');
  if (changed)
    tellOfOpening(
      town,
      opening,
      waiting.map((one) => one.account),
      'The terms changed',
      account.id,
    );
  if (opening.state === 'published' && opening.visibility === 'invite_only') {
    // Work that was already published to invited people tells just the new ones: going from A and
    // B to A, B and C tells C. If it was a draft or had another audience before, all three are
    // told.
    const told = before?.state === 'published' && before.visibility === 'invite_only' ? before.invitees : [];
    tellOfOpening(
      town,
      opening,
      opening.invitees.filter((one) => !told.includes(one)),
      'U are invited to open work',
      account.id,
    );
  }
  // Comes last, so that it works with the stored opening and its final number of places.
  settlePlaces(town, opening);
  return opening;
};
