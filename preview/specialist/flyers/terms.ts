/** Writing the terms: their first version, an amendment, and what they still lack. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { typedCents } from '../../../site/money/shared/payout-terms.ts';
import type { ClaimWindow, FlyerTerms } from '../../../site/records/flyer-records.ts';
import { factLabels } from '../../../site/specialist/flyers/flyer-rules.ts';
import type { Account } from '../../account/people.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { showAtWork } from '../../production/productions.ts';
import { briefOf, createTask } from '../../production/tasks/edits.ts';
import type { Task } from '../../production/tasks/tasks.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { showNamed } from '../desk-facts.ts';
import { type Commission, changeCommission, type FlyerAtWork, factsOf, taskFieldsOf } from './commissions.ts';

/**
 * Turns the fields of a sent form into checked terms and writes them to a flyer commission, as
 * version 1 of a new task or as the next version on an existing one. On both ways termsFrom reads
 * the fields and checkDeadlines compares the dates; terms for the board must also be complete. In
 * an amendment the checks come before the first change to the task, so a refused form leaves it as
 * it was. Dates are kept as UTC strings of one format, which is why plain string comparison orders
 * them.
 */
export const requiredText = (value: unknown, longest: number, refusal: string): string =>
  text(value, longest) || refuse(400, refusal);

/**
 * A blank value stays '' and means "not given"; it is not refused here. Anything else becomes a
 * UTC instant, so '2030-05-01T18:00+02:00' is stored as '2030-05-01T16:00:00.000Z'. A time sent
 * without an offset is read in the zone of the running process.
 */
export const instantFrom = (value: unknown): string => {
  const sent = text(value, 40);
  // The pattern asks for a year from 2000 to 2999 and a time part, because Date.parse alone also
  // accepts looser forms. Date.parse then catches what the pattern lets through, such as month 13.
  if (sent && (!/^2\d{3}-\d\d-\d\dT/.test(sent) || Number.isNaN(Date.parse(sent))))
    refuse(400, 'Enter a real date and time.');
  return sent && new Date(sent).toISOString();
};

/**
 * Accepts one to three digits only. Blank, '1.5' and '-2' all become -1, which is below `least` in
 * each call here and is therefore refused. A caller for whom blank is allowed must test for it
 * first, as termsFrom does for the revisions.
 */
const wholeNumber = (value: unknown, least: number, most: number, what: string): number => {
  const number = /^\d{1,3}$/.test(String(value).trim()) ? Number(value) : -1;
  return number >= least && number <= most ? number : refuse(400, `Enter from ${least} to ${most} ${what}.`);
};

/**
 * The empty entry lets terms be saved without a currency; missingTerms then reports it.
 */
const currencies = ['', ...Intl.supportedValuesOf('currency')];

/**
 * Facts come from the show, not from the form, and a confirmation is stored as true only if it was
 * sent as exactly true and its fact is not empty. Blank fields are kept as '' or null instead of
 * being refused, so a direct offer can start incomplete. A blank fee is null, while a fee that
 * cannot be read is refused.
 */
const termsFrom = (town: Town, show: string, sent: Sent, version: number): FlyerTerms => {
  const facts = factsOf(town, show);
  const ticks = (sent.confirmations ?? {}) as Sent;
  const reviewer = town.accounts.get(text(sent.reviewerId, 200));
  if (!reviewer || !showRights(town, reviewer, show, []).review)
    return refuse(400, 'Choose a decision owner who may review work on this show.');
  return {
    version,
    facts,
    reviewerId: reviewer.id,
    timeZone: showNamed(town, show).timeZone ?? sceneZone,
    fee: text(sent.fee) ? (typedCents(sent.fee) ?? refuse(400, 'Enter the fee like 150 or 150.00.')) : null,
    currency: oneOf(currencies, text(sent.currency).toUpperCase(), 'Enter a currency code like USD.'),
    revisions: String(sent.revisions ?? '') ? wholeNumber(sent.revisions, 0, 100, 'revisions') : null,
    draftDue: instantFrom(sent.draftDue),
    finalDue: instantFrom(sent.finalDue),
    paymentDue: instantFrom(sent.paymentDue),
    paymentTerms: text(sent.paymentTerms, 2000),
    logos: text(sent.logos, 2000),
    sizes: text(sent.sizes, 1500),
    formats: text(sent.formats, 1000),
    usage: text(sent.usage, 3000),
    credit: { name: text(sent.creditName, 150), url: read.link(sent.creditUrl) },
    publicUse: sent.publicUse === true,
    confirmations: Object.fromEntries(Object.keys(facts).map((key) => [key, ticks[key] === true && facts[key] !== ''])),
  };
};

/** A past deadline is accepted if the amendment does not change it. */
const checkDeadlines = (town: Town, terms: FlyerTerms, before?: FlyerTerms): void => {
  // Without `before`, each given deadline must lie ahead, and one equal to the present moment
  // counts as passed.
  for (const key of ['draftDue', 'finalDue'] as const)
    if (terms[key] && terms[key] !== before?.[key] && terms[key] <= town.clock.stamp())
      refuse(400, 'This deadline has passed. Choose an upcoming one.');
  // An empty draftDue sorts before every date, so a missing first-draft deadline passes. Equal
  // deadlines pass too.
  if (terms.finalDue && terms.draftDue > terms.finalDue)
    refuse(400, 'The first draft cannot be due after the final assets.');
};

/** Labels of the missing terms. On the board, the claim sets the first-draft deadline and the credit. */
export const missingTerms = (terms: FlyerTerms, isOnBoard: boolean): string[] =>
  Object.entries({
    Fee: terms.fee !== null,
    Currency: terms.currency,
    'Included revisions': terms.revisions !== null,
    'First-draft deadline': isOnBoard || terms.draftDue,
    'Final deadline': terms.finalDue,
    'Payment due date': terms.paymentDue,
    'Payment conditions': terms.paymentTerms,
    'Required logos': terms.logos,
    'Deliverable sizes': terms.sizes,
    'File formats': terms.formats,
    'Permitted usage': terms.usage,
    'Artist credit': isOnBoard || terms.credit.name,
  }).flatMap(([label, given]) => (given ? [] : label));

/**
 * Lists the facts without a confirmation. As termsFrom never confirms an empty fact, such a fact
 * stays listed even if its box was ticked.
 */
export const missingFacts = ({ confirmations }: FlyerTerms): string[] =>
  Object.entries(factLabels).flatMap(([key, label]) => (confirmations[key] ? [] : label));

/**
 * Names all the missing terms in one refusal. Unconfirmed facts do not count here.
 */
const checkWhole = (terms: FlyerTerms, isOnBoard: boolean): void => {
  const lacking = missingTerms(terms, isOnBoard);
  if (lacking.length) refuse(400, `An open commission needs complete terms. Add: ${lacking.join(', ')}.`);
};

/** A claim accepts the posted terms as they are, so incomplete ones are refused. */
const boardTerms = (terms: FlyerTerms): FlyerTerms => {
  // The check must see the terms before the two fields are blanked. Whatever the form gave for
  // them is dropped.
  checkWhole(terms, true);
  return { ...terms, draftDue: '', credit: { name: '', url: '' } };
};

/** The first-draft deadline of a claim made now. */
export const deadlineBy = (town: Town, { rule, days, fixedDue }: ClaimWindow): string =>
  rule === 'fixed' ? fixedDue : new Date((Math.ceil(town.clock.now() / 60_000) + days * 1440) * 60_000).toISOString();

/**
 * `finalDue` must be set, since any deadline is greater than ''. createCommission makes sure of it
 * by calling boardTerms first. The field that the chosen rule does not use gets a filler: 1 day,
 * or an empty date.
 */
export const windowFrom = (town: Town, sent: Sent, { finalDue }: FlyerTerms): ClaimWindow => {
  const rule = oneOf(['from_claim', 'fixed'], sent.rule, 'Choose a deadline rule.');
  const window: ClaimWindow =
    rule === 'fixed'
      ? { rule, days: 1, fixedDue: instantFrom(sent.fixedDue) }
      : { rule, days: wholeNumber(sent.days, 1, 90, 'days'), fixedDue: '' };
  // Tests a claim made at this moment. With 2 days, a claim at 10:00:20 ends two days later at
  // 10:01:00, as the present is rounded up to a whole minute. Only a fixed date can therefore fail
  // the next check, and a blank one does.
  const deadline = deadlineBy(town, window);
  if (deadline <= town.clock.stamp()) refuse(400, 'Enter a fixed deadline that is still to come.');
  return deadline > finalDue ? refuse(400, 'The first draft cannot be due after the final assets.') : window;
};

const reasonFrom = (sent: Sent): string =>
  requiredText(sent.reason, 1800, 'Add the brief or the reason for this version.');
const creativeBriefFrom = (sent: Sent): string => requiredText(sent.brief, 12_000, 'Add the creative brief.');

const firstVersion = (town: Town, terms: FlyerTerms, reason: string): Commission => ({
  schema: 1,
  written: town.clock.stamp(),
  terms,
  reason,
  accepted: [],
  feedback: [],
  questions: [],
});

/** A direct offer to one artist, or an `open` one for the board. `given` is for samples. */
export const createCommission = (town: Town, account: Account, sent: Sent, open: boolean, given?: Partial<Task>) => {
  const show = showAtWork(town, account, text(sent.eventId, 200), 'assign').show.id;
  checkStillOn(town, show);
  const assignee = open ? '' : requiredText(sent.artistId, 200, 'Choose a flyer artist.');
  const title = requiredText(sent.title, 180, 'Add a commission title.');
  const commission = firstVersion(town, termsFrom(town, show, sent, 1), reasonFrom(sent));
  checkDeadlines(town, commission.terms);
  // For an open commission the assignee is '', so this concerns direct offers.
  if (assignee === commission.terms.reviewerId) refuse(400, 'The artist cannot be the decision owner too.');
  if (open) {
    if (sent.confirmOpen !== true) refuse(400, 'Confirm that this brief is posted to qualified flyer artists.');
    commission.terms = { ...boardTerms(commission.terms), creativeBrief: creativeBriefFrom(sent) };
    const eligibility = requiredText(sent.eligibility, 1000, 'Say who is eligible.');
    const window = windowFrom(town, sent, commission.terms);
    commission.open = { ...window, eligibility, paused: false, attempts: [], quotes: [] };
  } else commission.terms.creativeBrief = commission.reason ?? '';
  const brief = commission.terms.creativeBrief ?? '';
  const task = { show, kind: 'flyer' as const, title, assignee, brief, commission };
  return createTask(town, account.id, { ...task, ...taskFieldsOf({}, commission), ...given });
};

/** Writes the next version of the terms, or the first of an older assignment. Its artist must accept them again. */
export const amend = ({ town, account, task }: FlyerAtWork, sent: Sent): void => {
  // An older assignment has no commission, so `before` is undefined and its first terms get
  // version 1; terms at version 3 are followed by 4.
  const { open, terms: before } = task.commission ?? {};
  checkStillOn(town, task.show);
  if (!task.assignee && !open)
    refuse(400, 'This assignment has no artist to offer terms to. Assign it to its artist first.');
  const reason = reasonFrom(sent);
  // Without a field for the creative brief, the artist reads it in the reasons of all versions.
  const creativeBrief = open ? creativeBriefFrom(sent) : [task.brief, reason].filter(Boolean).join('\n\n');
  const terms = { ...termsFrom(town, task.show, sent, (before?.version ?? 0) + 1), creativeBrief };
  checkDeadlines(town, terms, before);
  if (terms.reviewerId === task.assignee) refuse(400, 'The artist cannot be the decision owner too.');
  // Terms on the board must be complete: the present or the next claim accepts them as they are.
  if (open) checkWhole(terms, !open.current);

  const at = town.clock.stamp();
  // The spread keeps the acceptances, feedback, questions and posting of the earlier versions.
  // `open` remains the same object, so the changes to it below reach the new commission.
  task.commission = { ...(task.commission ?? firstVersion(town, terms, reason)), terms, reason, written: at };
  const claim = open?.current;
  if (open) open.quotes = [];
  // The claim's deadline moves only before its first submission and only if the amendment changes
  // the draft deadline. Resending the same date thus leaves a deadline that was extended
  // separately as it is.
  if (claim && !claim.firstSubmittedAt && terms.draftDue && terms.draftDue !== before?.draftDue) {
    claim.deadline = terms.draftDue;
    claim.extensions.push({ action: 'amend', at, reason, to: terms.draftDue });
  }
  // With an artist, the task returns to 'offered', loses its acceptance date and counts one more
  // offer. A posting that nobody holds keeps its status.
  changeCommission(town, task, account.id, `Terms v${terms.version} offered`, {
    briefSnapshot: briefOf(town, task.show),
    brief: creativeBrief,
    ...(task.assignee && { status: 'offered', acceptedAt: undefined, offer: task.offer + 1 }),
  });
};
