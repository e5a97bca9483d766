/** What is kept of a show afterwards: its audit, follow-ups, private feedback, campaign results and the pilot's lesson. */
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
  /** The last review of each group, with what its reviewer saw. */
  reviews: Partial<Record<GroupKey, { basis: string }>>;
  /** The oldest first. */
  history: { action: string; at: string; by: string; reason: string }[];
}

export interface Followup extends ShowRow, FollowupData {
  /** The key of the closeout's need that it stands for. One that was made on the desk has none. */
  need?: string;
  /** Its need is about money or a private report. */
  restricted?: boolean;
}

/** For the lead and administrators, who read it by role and not by name. */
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
 * Its administration is archived, which locks the door report and the desk's figures. Pay & finance stays open: late
 * bills come.
 */
export const isClosedOut = (town: Town, show: string): boolean => closeoutOn(town, show)?.status === 'closed';

export const reasonFrom = (sent: Sent): string =>
  read.passage(sent.reason) || refuse(400, 'Say what u reviewed, or why.');

/** Every write to a closeout ends here. It is made by the first one; an `action` goes into its history. */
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

/** What earlier pilots and comparisons taught about a kind of show; a new one starts with it in its notes. */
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
