/**
 * Everything stored about a show afterwards: audit, follow-ups, private feedback, campaign results and pilot lesson.
 */
import type { CloseoutReview, GroupKey } from '../../site/records/closeout-records.ts';
import type {
  AgencyRecord,
  AuditData,
  FollowupData,
  OutcomeData,
  PilotData,
} from '../../site/records/operations-records.ts';
import { campaignStatus } from '../booking/promo-items.ts';
import { debriefLessons } from '../cities/reviews/debriefs.ts';
import { assignmentHref, tellPeople } from '../operations/desk-news.ts';
import { assignableFrom } from '../operations/partners.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { fieldsFrom, read, rowsOn, type Sent, type ShowRow, saveRow } from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import { isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

/** The desk's audit and the closeout workspace write the same row. */
export interface Closeout extends ShowRow, AuditData, Pick<CloseoutReview, 'recap'> {
  /** The last review of each group, with a digest of the data that was reviewed. */
  reviews: Partial<Record<GroupKey, { basis: string }>>;
  /** The oldest first. */
  history: { action: string; at: string; by: string; reason: string }[];
}

export interface Followup extends ShowRow, FollowupData {
  /** The key of the closeout's outstanding item. Follow-ups made at the operations desk have none. */
  need?: string;
  /** Whether the item is about money or a private report. */
  restricted?: boolean;
}

/** The lead and administrators read it. They see the role of the writer, not the name. */
export interface ShowFeedback extends ShowRow {
  account: string;
  /** The shift or partner offer that it was sent through. */
  item: string;
  role: string;
  body: string;
}

export interface Outcome extends ShowRow, OutcomeData {}

export interface Pilot extends ShowRow, PilotData {}

export const stores = () => ({
  closeouts: new Map<string, Closeout>(),
  followups: new Map<string, Followup>(),
  showFeedback: new Map<string, ShowFeedback>(),
  outcomes: new Map<string, Outcome>(),
  pilots: new Map<string, Pilot>(),
});

export const closeoutOn = (town: Town, show: string): Closeout | undefined => rowsOn(town.closeouts, show)[0];

/**
 * Whether the closeout is finished. This locks the door report and the desk's figures, but not Pay & finance, as bills
 * may still have to be paid.
 */
export const isClosedOut = (town: Town, show: string): boolean => closeoutOn(town, show)?.status === 'closed';

export const reasonFrom = (sent: Sent): string =>
  read.passage(sent.reason) || refuse(400, 'Say what u reviewed, or why.');

/** Every change of a closeout is made here; the first one creates it. An `action` is added to its history. */
export const changeCloseout = (
  { town, account, show }: ShowAtWork,
  action: string,
  reason: string,
  changes: Partial<Closeout> = {},
): Closeout => {
  const before = closeoutOn(town, show.id);
  const line = action ? [{ action, reason, at: town.clock.stamp(), by: account.id }] : [];
  return saveRow(town.closeouts, show.id, before, {
    ...({ status: 'open', media: 'waiting', credits: 'waiting' } as const),
    gallery: '',
    summary: '',
    feedback: '',
    followUp: '',
    recap: '',
    reviews: {},
    ...before,
    ...changes,
    history: [...(before?.history ?? []), ...line],
  });
};

/** Lessons from earlier pilots and comparisons for a preset. New shows start with them in their notes. */
export const lessonsFor = (town: Town, preset: string): string =>
  [
    ...[...town.pilots.values()].flatMap(({ applied, targetPreset, lesson }) =>
      applied && targetPreset === preset ? `Lesson from an earlier show: ${lesson}` : [],
    ),
    ...[...town.showLessons.values()]
      .filter((lesson) => lesson.status !== 'proposed' && lesson.preset === preset)
      .map(({ phase, experiment }) => `Change to try in ${phase}: ${experiment}`),
    ...debriefLessons(town, preset),
  ].join('\n');

const followupFields = {
  title: read.needed(read.line, 'Name the follow-up.'),
  owner: read.needed(read.line, 'Choose an owner.'),
  due: read.needed(read.day, 'Enter the due date.'),
  status: read.choice(['open', 'done'], 'Choose a status.'),
  note: read.text,
};

export const followupRecord = (row: Followup): AgencyRecord<FollowupData> => {
  const { id, revision, owner, title, due, status, note } = row;
  return { id, revision, kind: 'closeout_followup', owner, data: { title, owner, due, status, note } };
};

export const saveFollowup = (work: ShowAtWork, before: Followup | undefined, sent: Sent): Followup => {
  const fields = fieldsFrom(sent, followupFields, before);
  const { owner } = fields;
  const isNewOwner = owner !== before?.owner;
  if (isNewOwner) assignableFrom(work.town, owner);
  const isTrusted = owner === work.production.lead || isAdministrator(work.town.accounts.get(owner));
  if (isNewOwner && before?.restricted && !isTrusted)
    refuse(400, 'This follow-up is private. It stays with the show’s lead or an administrator.');
  const row = saveRow(work.town.followups, work.show.id, before, fields);
  if (isNewOwner) tellPeople(work, [owner], `u were given the follow-up “${row.title}”`, assignmentHref(row.id));
  return row;
};

const outcomeFields = {
  campaignId: read.needed(read.line, 'Choose a published item.'),
  clicks: read.needed(read.count, 'Enter the tracked clicks.'),
  purchases: read.needed(read.count, 'Enter the attributed purchases.'),
  source: read.needed(read.line, 'Name the attribution source.'),
  note: read.text,
};

export const saveOutcome = ({ town, show }: ShowAtWork, before: Outcome | undefined, sent: Sent): Outcome => {
  const fields = fieldsFrom(sent, outcomeFields, before);
  const item = town.promoItems.get(fields.campaignId);
  if (fields.campaignId !== before?.campaignId && !(item?.show === show.id && campaignStatus(item) === 'published'))
    refuse(400, 'Choose a published item.');
  return saveRow(town.outcomes, show.id, before, fields);
};
