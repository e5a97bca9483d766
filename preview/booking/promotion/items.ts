/** A promo item as its page shows it, its working draft, and the steps of its workflow. */
import {
  itemChannels,
  itemPurposes,
  offeredIntents,
  type PromoIntent,
  placeholdersIn,
  promoActions,
  promoIntents,
} from '../../../site/booking/shared/promo-workflow.ts';
import { path } from '../../../site/kit/answers.ts';
import { instantLabel } from '../../../site/kit/time/labels.ts';
import { dayInZone } from '../../../site/kit/time/scene-clock.ts';
import { startInstant } from '../../../site/kit/time/show-clock.ts';
import type { PromoAsset, PromoState, PromoItem as Shown } from '../../../site/records/promotion-records.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { factsBasis } from '../../operations/show-facts.ts';
import { producersOf, type ShowAtWork } from '../../production/productions.ts';
import { changeRow, checkRow, fieldsFrom, read, type Sent, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { namedPerson } from '../../staff/paging.ts';
import { instantOf } from '../../staffing/local-time.ts';
import { addToHistory, isApprovalCurrent, movePromoItem, type PromoItem } from '../promo-items.ts';
import { possibleOwners, promoShow, promotionRights } from './access.ts';
import { promoAssets } from './assets.ts';
import { promoStateLabel, promoStates } from './states.ts';

export const itemHref = ({ show, id }: Pick<PromoItem, 'show' | 'id'>): string =>
  path`#/work/marketing/show/${show}/item/${id}`;

/** Items that were published or cancelled cannot be edited any more. */
const isFinishedItem = (state: PromoState): boolean =>
  ['published', 'confirmed_published', 'cancelled'].includes(state);

/**
 * The owner can write to an item without the right to assign. Finishing an item ends editing but
 * not recording. Reviewing and confirming depend on the same review right, whoever owns the item.
 */
const rightsOn = (work: ShowAtWork, { owner, state }: PromoItem): Shown['rights'] => {
  const writes = promotionRights(work).assign || owner === work.account.id;
  return {
    edit: writes && !isFinishedItem(state),
    record: writes,
    review: work.rights.review,
    confirm: work.rights.review,
  };
};

/**
 * An approved item is judged by its approval. Without an approval, the basis it was written
 * against must equal the present one, and an item with no such record counts as current because
 * there is nothing to compare.
 */
const isCurrent = (town: Town, item: PromoItem): boolean =>
  item.approval ? isApprovalCurrent(town, item) : !item.written || item.written.basis === factsBasis(town, item.show);

/**
 * An item without an export is never stale. Otherwise it is stale when the export is gone, is
 * marked stale itself, or has moved on: an item that chose version "a" is stale once the export
 * offers "b". A choice recorded without a version skips that last comparison.
 */
const hasStaleAsset = ({ asset }: PromoItem, assets: PromoAsset[]): boolean => {
  const now = assets.find(({ id }) => id === asset?.id);
  return Boolean(asset && (!now || now.stale || (asset.version && asset.version !== now.version)));
};

/**
 * Starts with a space because it is appended to another sentence.
 */
const removeOutside = ' K.X cannot remove the post that was scheduled elsewhere. Remove it there yourself.';

/**
 * The order sets the priority. A finished item keeps its usual text whatever changed since,
 * changed facts come before changed artwork, and the instructions of a correction appear when
 * neither is in the way.
 */
const nextFor = ({ state, corrects, history }: PromoItem, current: boolean, staleAsset: boolean): string => {
  const [, usual] = promoStates[state];
  if (isFinishedItem(state)) return usual;
  const outside = state === 'scheduled_external' ? removeOutside : '';
  if (!current) return `The show facts changed. Correct the caption and have it approved.${outside}`;
  if (staleAsset) return `The artwork changed. Choose a current flyer export and have it approved.${outside}`;
  return corrects && state === 'draft' ? `Instructions: ${history[0]?.reason}` : usual;
};

/**
 * The part of an export that an item keeps. The version is what hasStaleAsset and saveDraft
 * compare later.
 */
const chosenExport = ({ id, format, version, versionLabel }: PromoAsset) => ({ id, format, version, versionLabel });

/**
 * Turns a stored item into what its page shows. Whether it is current or stale is worked out on
 * each call, so a change to the show appears without the item being saved. The history is left
 * empty here.
 */
export const shownItem = (work: ShowAtWork, item: PromoItem, assets: PromoAsset[]): Shown => {
  const { town, show } = work;
  const { id, title, state, channel, purpose, due, copy, metricTag, proof, evidence, revision, scheduledAt } = item;
  const { timeZone } = promoShow(show);
  // The due date and time are read in the show's time zone. Without a due time there is no
  // instant, and the calendar falls back to the plain date.
  const dueInstant = item.dueTime ? startInstant(due, item.dueTime, timeZone) : undefined;
  const dueAt = dueInstant === undefined ? undefined : new Date(dueInstant).toISOString();
  const current = isCurrent(town, item);
  const staleAsset = hasStaleAsset(item, assets);
  return {
    id,
    title,
    state,
    label: promoStateLabel(item),
    channel,
    purpose,
    due,
    dueAt,
    copy,
    metricTag,
    proof,
    evidence,
    revision,
    current,
    scheduledAt,
    eventId: show.id,
    event: { title: show.title, timeZone },
    history: [],
    destination: item.destination ?? '',
    audience: item.audience ?? '',
    lastError: item.lastError,
    owner: namedPerson(town, item.owner),
    author: namedPerson(town, item.author),
    approver: namedPerson(town, item.approval?.by),
    asset: item.asset,
    staleAsset,
    calendarDate: scheduledAt ? dayInZone(Date.parse(scheduledAt), timeZone) : due,
    calendarTime: instantLabel(scheduledAt ?? dueAt ?? due, { zone: timeZone }),
    next: nextFor(item, current, staleAsset),
    rights: rightsOn(work, item),
  };
};

/**
 * These readers cover the form of each field. Whether the owner may have the item is checked in
 * saveDraft, because that depends on the show.
 */
const draftFields = {
  title: read.needed(read.line, 'Give this item a title.'),
  purpose: read.choice(itemPurposes, 'Choose the content purpose.'),
  channel: read.choice(itemChannels, 'Choose a channel.'),
  due: read.needed(read.day, 'Enter the due date.'),
  dueTime: read.time,
  owner: read.line,
  copy: read.text,
  metricTag: read.line,
  destination: read.line,
  audience: read.line,
};

/** An approval is for one caption, channel and export. If one of them changes, the item is a draft again. */
export const saveDraft = (work: ShowAtWork, before: PromoItem | undefined, sent: Sent): PromoItem => {
  const { town, account, show } = work;
  const { assign } = promotionRights(work);
  // Asks for the record right and not the edit right, so the owner of a finished item reaches the
  // clearer 409 below. A new item needs the right to assign.
  if (!(before ? rightsOn(work, before).record : assign)) refuse(403, 'This item is not yours to change.');
  checkRow(before, sent);
  if (before && isFinishedItem(before.state)) refuse(409, 'This item is finished, so its record stays as it is.');
  const fields = fieldsFrom(sent, draftFields, before);
  // The result is not kept; shownItem works out the due instant again from the stored date and
  // time.
  if (fields.dueTime) instantOf('The due time', fields.due, fields.dueTime, promoShow(show).timeZone, 'earlier');
  // Somebody without the right to assign can save an item as long as its owner stays the same. An
  // unchanged owner is not checked against the possible owners again.
  const isHandedOn = fields.owner !== before?.owner;
  if (isHandedOn && !(assign && possibleOwners(work).some(({ id }) => id === fields.owner)))
    refuse(400, 'Choose an owner who works on this show’s promotion.');
  // Leaving assetId out keeps the earlier export, while an empty one removes it.
  const assetId = sent.assetId ?? before?.asset?.id;
  const offered = promoAssets(town, show.id).find(({ id }) => id === assetId);
  // An export that is no longer offered may stay if the item had it already, so the caption can
  // still be saved. Choosing such an export anew is refused.
  if (assetId && !offered && assetId !== before?.asset?.id) refuse(400, 'Choose one of this show’s flyer exports.');
  // Takes the present version of the export. If the item held version "a" and the flyer is now at
  // "b", saving stores "b", and the comparison below then ends the approval.
  const asset = offered ? chosenExport(offered) : assetId ? before?.asset : undefined;
  const isSameCopy = fields.copy === before?.copy;
  // Title, purpose, due date and owner are not compared, so changing them leaves the approval in
  // place. A new item has no earlier caption to match and never stands.
  const stands =
    isSameCopy &&
    fields.channel === before.channel &&
    asset?.id === before.asset?.id &&
    asset?.version === before.asset?.version;
  // Later spreads win: defaults for a new item, then the earlier state and evidence, then the
  // fields that were sent. The author changes with the caption alone, so moving a due date does
  // not make somebody its writer. The state is still the old one here, and the move below changes
  // it.
  const item = saveRow(town.promoItems, show.id, before, {
    state: 'draft' as const,
    proof: '',
    evidence: '',
    history: [],
    ...(before && { state: before.state }),
    ...(before && { proof: before.proof, evidence: before.evidence, history: before.history }),
    ...fields,
    asset,
    author: isSameCopy ? before.author : account.id,
    approval: stands ? before.approval : undefined,
  });
  const reason = read.line(sent.reason);
  // Saving a draft confirms that it was read against the present facts.
  if (!stands || (item.state === 'draft' && !isCurrent(town, item))) movePromoItem(town, item, 'draft', reason);
  // The reason for another change, such as a later date, belongs to the history too.
  else if (reason) addToHistory(town, item, item.state, reason);
  // Comes after the save because the link needs the id of the item.
  if (isHandedOn) tellPeople(work, [item.owner], `u were given the promo item “${item.title}”`, itemHref(item));
  return item;
};

/**
 * The outcome of a step as a plan: the next state, the sentence for the preview and the fields to
 * change. Nothing is stored until apply in plannedDecision.
 */
interface Step {
  to: PromoState;
  effect: string;
  changes?: Partial<PromoItem>;
}

interface Deciding {
  work: ShowAtWork;
  item: PromoItem;
  assets: PromoAsset[];
  sent: Sent;
  reason: string;
}

const checkWritten = ({ copy }: PromoItem): void => {
  if (!copy) refuse(400, 'Write the caption first.');
};

/** Refuses to hand off an item unless its approval matches the present facts and artwork. */
const handoff = ({ work, item, assets, sent }: Deciding) => {
  // Checked again at the handoff, because an approval can lapse after it was given when the facts
  // or the flyer change.
  if (!isApprovalCurrent(work.town, item) || hasStaleAsset(item, assets))
    refuse(400, 'The show facts or the artwork changed. Have the caption approved again first.');
  // Only a literal true counts as consent, so the text "true" is refused. Other channels skip this
  // question.
  if (['Email', 'SMS'].includes(item.channel) && sent.audienceConsent !== true)
    refuse(400, 'Confirm that the intended audience consented to this handoff.');
  return fieldsFrom(sent, {
    destination: read.needed(read.line, 'Name the exact destination under “External handoff details”.'),
    audience: read.line,
  });
};

/**
 * Each function checks its own conditions and returns a Step, or refuses. They run for the preview
 * as well, so they must not write anything.
 */
const steps: Record<PromoIntent, (deciding: Deciding) => Step> = {
  request_review({ item }) {
    checkWritten(item);
    const effect = 'Asks this show’s reviewers to check the caption. An earlier approval ends.';
    // Approval is named with the value undefined so that spreading the changes overwrites the old
    // one; leaving the key out would keep it.
    return { to: 'needs_review', effect, changes: { approval: undefined } };
  },
  approve({ work: { town, account, show }, item, assets }) {
    checkWritten(item);
    // captionFrom leaves brackets for unknown facts, so an untouched first caption with gaps stops
    // here.
    if (placeholdersIn(item.copy)) refuse(400, 'Resolve the bracketed items of the caption before approval.');
    const asset = assets.find(({ id }) => id === item.asset?.id);
    if (item.asset && !asset?.ready) refuse(400, 'The chosen flyer export is not ready. Choose another, or no image.');
    const approval = { by: account.id, basis: factsBasis(town, show.id) };
    const effect = 'Approves this exact caption and image for the show facts as they are now. Nothing is posted.';
    // Stores the export's present version with the approval, so an item whose flyer moved from "a"
    // to "b" is no longer stale once "b" is approved. The basis ties the approval to the facts of
    // this moment.
    return { to: 'approved', effect, changes: { approval, asset: asset && chosenExport(asset) } };
  },
  scheduled_external(deciding) {
    const { town, show } = deciding.work;
    const where = handoff(deciding);
    const needed = 'Enter the scheduled date and time.';
    const { scheduleDate, scheduleTime } = fieldsFrom(deciding.sent, {
      scheduleDate: read.needed(read.day, needed),
      scheduleTime: read.needed(read.time, needed),
    });
    const { timeZone } = promoShow(show);
    // The date and time are taken in the show's zone, not that of the person who enters them. For
    // a zone five hours behind UTC, 20:00 becomes 01:00 UTC on the next day.
    const scheduledAt = instantOf('The scheduled time', scheduleDate, scheduleTime, timeZone, 'earlier');
    if (Date.parse(scheduledAt) < town.clock.now())
      refuse(400, 'That time has passed. Record the actual publication instead.');
    const effect = 'Records that u scheduled this outside. K.X does not post it.';
    return { to: 'scheduled_external', effect, changes: { ...where, scheduledAt } };
  },
  published(deciding) {
    const where = handoff(deciding);
    const shown = fieldsFrom(deciding.sent, { proof: read.link, evidence: read.text });
    // One of the two is enough: a channel without a public address can be recorded with written
    // evidence.
    if (!shown.proof && !shown.evidence) refuse(400, 'Add the link to the post, or the publication evidence.');
    const effect = 'Records that this is out. Its caption and evidence can no longer be changed.';
    return { to: 'published', effect, changes: { ...where, ...shown } };
  },
  // The approval is left in place, which lets a retry return to approved if nothing else changed.
  failed: ({ reason }) => ({
    to: 'failed',
    effect: 'Records that the handoff failed, with your reason.',
    changes: { lastError: reason },
  }),
  confirmed_published: () => ({ to: 'confirmed_published', effect: 'Records that u verified this publication.' }),
  // Leads to one of two states. While the approval and artwork still hold, the item can be handed
  // off again at once; otherwise the approval is cleared and the caption needs another review.
  retry: ({ work, item, assets }) =>
    isApprovalCurrent(work.town, item) && !hasStaleAsset(item, assets)
      ? { to: 'approved', effect: 'The approved caption is ready for another handoff.' }
      : { to: 'draft', effect: 'The show has changed, so this becomes a draft.', changes: { approval: undefined } },
  // The warning about the outside post is added when a scheduled time was recorded, whatever the
  // state is now.
  cancelled: ({ item }) => ({
    to: 'cancelled',
    effect: `Cancels this item; its history stays.${item.scheduledAt ? removeOutside : ''}`,
  }),
};

/**
 * Plans one workflow step. The account's right is checked first, then the revision of the row,
 * then whether the present state offers the step, and only then the reason and the step's own
 * conditions.
 */
export const plannedDecision = (work: ShowAtWork, item: PromoItem, sent: Sent) => {
  const { town, show } = work;
  const intent = oneOf(promoIntents, sent.intent, 'Choose an action.');
  const rights = rightsOn(work, item);
  if (!rights[promoActions[intent].right]) refuse(403, 'This action is not granted to your account.');
  checkRow(item, sent);
  if (!offeredIntents(item.state, rights).includes(intent)) refuse(409, 'This item is past that step.');
  const reason = read.needed(read.text, 'Say what u checked.')(sent.reason);
  const assets = promoAssets(town, show.id);
  const { to, effect, changes } = steps[intent]({ work, item, assets, sent, reason });
  // The item as it would be after the step, so the preview shows a newly entered destination or
  // time and not the stored one.
  const { copy, destination, audience, scheduledAt, asset } = { ...item, ...changes };
  // The revision covers the facts and exports, which can change without the item's own revision
  // changing.
  return {
    revision: [factsBasis(town, show.id), assets],
    preview: {
      effect,
      copy,
      assets: assets.filter(({ id }) => id === asset?.id),
      ...(destination && { destination, audience: audience || 'Audience not recorded' }),
      ...(to === 'scheduled_external' && { scheduledAt }),
    },
    apply() {
      // The fields are changed before the move, so the item that moves already carries its new
      // approval, destination or error.
      movePromoItem(town, changeRow(item, changes), to, reason);
      const needsReviewer = ['needs_review', 'published', 'failed'].includes(to);
      // The owner hears of every step. Producers are added for a review request, a publication and
      // a failure, so an approval or a cancellation goes to the owner alone.
      const told = [item.owner, ...(needsReviewer ? producersOf(town, show.id) : [])];
      tellPeople(work, told, `“${item.title}”: ${promoStateLabel({ state: to }).toLowerCase()}`, itemHref(item));
      return { id: item.id };
    },
  };
};
