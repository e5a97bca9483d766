/** Planned pieces of promotion. The operations desk knows them as campaign tasks, in fewer states. */
import { placeholdersIn } from '../../site/booking/shared/promo-workflow.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import { promoChannels } from '../../site/operations/shared/channels.ts';
import type { AgencyRecord, CampaignData } from '../../site/records/operations-records.ts';
import type {
  PromoAsset,
  PromoHistoryEntry,
  PromoShowFacts,
  PromoState,
} from '../../site/records/promotion-records.ts';
import { type Acting, assignmentHref, tellPeople, tellProducers } from '../operations/desk-news.ts';
import { assignableFrom } from '../operations/partners.ts';
import { checkStillOn, factsBasis, packFactsOf, showFactsOf } from '../operations/show-facts.ts';
import { noteActivity, type ShowAtWork } from '../production/productions.ts';
import { changeRow, fieldsFrom, read, rowsOn, type Sent, type ShowRow, saveRow } from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { isOff } from '../staffing/shifts/shifts.ts';

/**
 * The status and approval of the desk's record are left out because they differ here: the status
 * is worked out from `state` by `campaignStatus`, and the approval also remembers who gave it and
 * for which facts.
 */
export interface PromoItem extends ShowRow, Omit<CampaignData, 'status' | 'approval'> {
  state: PromoState;
  purpose: string;
  /** An account, or empty. */
  owner: string;
  /**
   * The account that last changed the copy or the channel on the desk's form. A save that leaves
   * both alone keeps the earlier author.
   */
  author: string;
  /** Who approved this copy, and against which facts of the show. */
  approval?: { by: string; basis: string } | undefined;
  /** The oldest first. */
  history: PromoHistoryEntry[];
  /** The show as it was when the caption was last written or approved. */
  written?: { basis: string; facts: PromoShowFacts; off: boolean };
  /** For a correction: fingerprint of the show's facts that it announces. */
  corrects?: string;
  asset?: Pick<PromoAsset, 'id' | 'format' | 'version' | 'versionLabel'> | undefined;
  dueTime?: string;
  destination?: string;
  audience?: string;
  /**
   * Survives only moves to a scheduled or published state; `movePromoItem` clears it on the
   * others, a failure included.
   */
  scheduledAt?: string | undefined;
  lastError?: string | undefined;
}

export const stores = () => ({ promoItems: new Map<string, PromoItem>() });

/** How the operations desk names these states. A failed post is approved there, as it can be tried again. */
const onTheDesk = { scheduled_external: 'approved', confirmed_published: 'published', failed: 'approved' } as const;

/**
 * A state that is not in `onTheDesk` passes through under its own name, so `draft` stays `draft`
 * while `failed` becomes `approved`. The cast hides a state that the desk does not know: a new one
 * of that sort needs an entry in the map.
 */
export const campaignStatus = ({ state }: Pick<PromoItem, 'state'>): CampaignData['status'] =>
  state in onTheDesk ? onTheDesk[state as keyof typeof onTheDesk] : (state as CampaignData['status']);

/** Whether the copy was approved for the show's present facts. */
export const isApprovalCurrent = (town: Town, item: PromoItem): boolean =>
  item.approval?.basis === factsBasis(town, item.show);

export const promoItemsOn = (town: Town, show: string): PromoItem[] =>
  rowsOn(town.promoItems, show).sort((one, other) => one.due.localeCompare(other.due));

/**
 * Notes the item as it stands before the move, so it has to run while `item.state` still holds the
 * old state.
 */
export const addToHistory = (town: Town, item: PromoItem, to: PromoState, reason: string): void => {
  const { state, copy, proof, evidence } = item;
  // A new item is saved with its first state already set. The empty history shows that it has not
  // come from anywhere, so its first entry reads '' to `draft`, not `draft` to `draft`.
  const from = item.history.length ? state : '';
  item.history.push({ from, to, at: town.clock.stamp(), reason, copy, proof, evidence });
};

/** Every change of state ends here. */
export const movePromoItem = (town: Town, item: PromoItem, to: PromoState, reason = ''): PromoItem => {
  // Comes before the assignment at the end, which overwrites the state that the entry gives as
  // `from`.
  addToHistory(town, item, to, reason);
  const show = town.shows.get(item.show);
  // Other moves keep the earlier snapshot, so a published item still holds the facts its copy was
  // last drafted or approved with.
  if (show && (to === 'draft' || to === 'approved'))
    item.written = { basis: factsBasis(town, show.id), facts: packFactsOf(town, show), off: isOff(town, show.id) };
  if (!/scheduled|published/.test(to)) item.scheduledAt = undefined;
  if (to !== 'failed') item.lastError = undefined;
  return Object.assign(item, { state: to });
};

/**
 * A missing item is refused like an unapproved one; `saveCampaignTask` relies on this when the
 * copy has changed. Scheduled and failed posts pass the first check, as the desk counts both as
 * approved, but a published one does not.
 */
const checkPublication = (town: Town, item: PromoItem | undefined, sent: Pick<PromoItem, 'proof' | 'evidence'>) => {
  if (!item || campaignStatus(item) !== 'approved')
    refuse(400, 'Have the copy approved before recording it as published.');
  else if (!isApprovalCurrent(town, item)) refuse(409, 'Show details changed. Review and approve again.');
  if (!sent.proof && !sent.evidence) refuse(400, 'Add the published link or the distribution evidence.');
};

/** The owner reports the post as published. */
export const recordPublication = (acting: Acting, item: PromoItem, sent: Sent): PromoItem => {
  const fields = fieldsFrom(sent, { proof: read.link, evidence: read.text });
  checkPublication(acting.town, item, fields);
  tellProducers(acting, `“${item.title}” was published`, 'promotion');
  // The proof and evidence go in before the move, so that the history entry for the publication
  // carries them.
  return movePromoItem(acting.town, changeRow(item, fields), 'published');
};

const campaignFields = {
  title: read.needed(read.line, 'Give the task a title.'),
  channel: read.needed(read.line, 'Choose a channel.'),
  due: read.needed(read.day, 'Enter the deadline.'),
  status: read.choice(['draft', 'needs_review', 'approved', 'published', 'cancelled'], 'Choose a status.'),
  owner: read.line,
  metricTag: read.line,
  copy: read.text,
  proof: read.link,
  evidence: read.text,
};

/** Saves the desk's form. An approval is only valid for the copy and the channel that it was given to. */
export const saveCampaignTask = (work: ShowAtWork, before: PromoItem | undefined, sent: Sent): PromoItem => {
  const { town, account, show, rights } = work;
  // A copy from before the save, with the desk's status added for `fieldsFrom` and the comparisons
  // below. Those after `saveRow` still need the old status and owner.
  const held = before && { ...before, status: campaignStatus(before) };
  const { status, owner, ...fields } = fieldsFrom(sent, campaignFields, held);
  // A channel that has left the list is accepted as long as the task already had it, so old tasks
  // can still be saved.
  if (!promoChannels.includes(fields.channel) && fields.channel !== held?.channel) refuse(400, 'Choose a channel.');
  if (held?.status === 'published') refuse(409, 'This task is published, so its record stays as it is.');
  if (owner && owner !== held?.owner) assignableFrom(town, owner);
  const isSameCopy = fields.copy === held?.copy && fields.channel === held.channel;
  // Whether the earlier approval still holds. Moving only the deadline of an approved task keeps
  // it; changing the channel from Discord to Street team, or a change in the show's facts, means a
  // reviewer has to approve again.
  const stands = before && isSameCopy && held?.status === 'approved' && isApprovalCurrent(town, before);
  if (status === 'approved' && !stands) {
    if (!rights.review) refuse(403, 'Only a reviewer of this show approves its copy.');
    if (!fields.copy) refuse(400, 'Write the copy before approving it.');
    if (placeholdersIn(fields.copy)) refuse(400, 'Resolve the bracketed items of the copy before approving it.');
  }
  // Changed copy is passed on as no item at all, so new words cannot be published under the
  // approval of the old ones.
  if (status === 'published') checkPublication(town, isSameCopy ? before : undefined, fields);
  // A standing approval keeps its approver and basis, even when someone else saves the form. A
  // publication that got this far always has one.
  const given = stands ? held?.approval : { by: account.id, basis: factsBasis(town, show.id) };
  const kept = isSameCopy && status === held?.status ? held.approval : undefined;
  // Saved with the old state, so that `movePromoItem` can record where the task came from. It also
  // lets a failed post whose approval stands stay `failed` when the desk saves it as `approved`.
  const item = saveRow(town.promoItems, show.id, before, {
    ...fields,
    owner,
    state: held?.state ?? status,
    purpose: held?.purpose ?? 'other',
    history: held?.history ?? [],
    author: isSameCopy ? held.author : account.id,
    approval: status === 'approved' || status === 'published' ? given : kept,
  });
  // Approving again counts as a move even from `approved` to `approved`: the history and the
  // `written` snapshot must show the new approval.
  const isNewState = status !== held?.status || (status === 'approved' && !stands);
  if (isNewState) movePromoItem(town, item, status);
  const tellOwner = (news: string) => tellPeople(work, [owner], `${news} “${item.title}”`, assignmentHref(item.id));
  // The owner gets at most one message per save, and a new assignment goes before news of the
  // state.
  if (owner !== held?.owner) tellOwner('u were given the promotion task');
  else if (isNewState && status === 'approved') tellOwner('the copy is approved for');
  else if (isNewState && status === 'cancelled') tellOwner('cancelled');
  if (isNewState && status === 'needs_review') tellProducers(work, `“${item.title}” needs review`, 'promotion');
  return item;
};

/**
 * The title is also how `addStandardSchedule` recognizes a task, so rewording one here makes it
 * count as missing on shows that have the old title.
 */
const standardSchedule: [title: string, channel: string, purpose: string, daysBefore: number][] = [
  ['Announce the show', 'Instagram feed', 'announcement', 28],
  ['Announce on Discord', 'Discord', 'announcement', 28],
  ['Ask the bands to share', 'Band outreach', 'announcement', 21],
  ['Flyer the neighborhood', 'Street team', 'reminder', 14],
  ['One week to go', 'Instagram reel', 'reminder', 7],
  ['Day-of reminder', 'Instagram story', 'reminder', 0],
];

/** Adds the standard tasks that the show does not have yet. A deadline that has gone by becomes today. */
export const addStandardSchedule = (work: ShowAtWork, sent: Sent): PromoItem[] => {
  const { town, account, show } = work;
  const today = town.clock.day();
  const owner = read.line(sent.owner);
  checkStillOn(town, show.id);
  if (!show.date || show.date < today) refuse(400, 'A promo schedule needs an upcoming show date.');
  if (owner) assignableFrom(town, owner);
  // Cancelled tasks do not count, so running this again replaces them.
  const titles = promoItemsOn(town, show.id).flatMap(({ title, state }) => (state === 'cancelled' ? [] : title));
  const missing = standardSchedule.filter(([title]) => !titles.includes(title));
  if (!missing.length) refuse(409, 'This show already has the whole promo schedule.');
  const { date, venue, lineup } = showFactsOf(town, show);
  // Empty parts are dropped before joining: without a venue, the last line is the day alone, with
  // no stray dot.
  const copy = [show.title, lineup, [dayLabel(date), venue].filter(Boolean).join(' · ')].filter(Boolean).join('\n');
  const items = missing.map(([title, channel, purpose, days]) => {
    // The later of the two days, as they sort as text. For a show on 10 June with today 1 June, 28
    // days before is 13 May and becomes 1 June, while 7 days before stays 3 June.
    const due = [dayAfter(date, -days), today].sort()[1] as string;
    const fields = { title, channel, purpose, due, copy, metricTag: '', proof: '', evidence: '', history: [] };
    const item = saveRow(town.promoItems, show.id, undefined, {
      ...fields,
      state: 'draft',
      owner,
      author: account.id,
    });
    // The state is already `draft`; the move is made for the first history entry and the snapshot
    // of the facts.
    return movePromoItem(town, item, 'draft');
  });
  noteActivity(town, show.id, account.id, 'Promo schedule created');
  tellPeople(work, [owner], `u were given ${items.length} promotion tasks`, '#/work/partners');
  return items;
};

export const campaignRecord = (town: Town, item: PromoItem): AgencyRecord<CampaignData> => {
  const { id, revision, owner, title, channel, due, metricTag, copy, proof, evidence } = item;
  // The desk learns only whether the approval is current, not who gave it; without an approval
  // this stays undefined.
  const approval = item.approval && { current: isApprovalCurrent(town, item) };
  const written = { title, channel, due, metricTag, copy, proof, evidence };
  const data = { ...written, approval, status: campaignStatus(item) };
  return { id, revision, kind: 'campaign', owner, data };
};
