/** What each intent does to a record, and scheduled publication. Everything is checked before anything is written. */

import { path } from '../../../site/kit/answers.ts';
import { changedFields, sameValue } from '../../../site/kit/sync/merge.ts';
import type {
  ContentChange,
  ContentEffect,
  ContentFields,
  ContentHistoryRow,
  ContentIntent,
} from '../../../site/records/content-records.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { slug } from '../../sample/roster.ts';
import { digest, oneOf, refuse, text } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../audit.ts';
import { fileKey, protectedAfter } from './desk-files.ts';
import { differences } from './differences.ts';
import { type DeskFile, type Item, itemOf, nameOf } from './drafts.ts';
import { shaped } from './shelf.ts';

/**
 * Turns a change asked of a desk record into a plan, and writes only when that plan is applied.
 * planChange lays the sent fields over the opened record, settles its id and passes an Asked to
 * the handler for the intent, which refuses or returns a Step. Applying runs the public write
 * first, then replaces the desk's file, then adds the audit entry. Scheduled publications take the
 * same path when due finds their time has come, so they are checked again at that moment. Drafts,
 * schedules and history are shared through town.deskFiles.
 */
interface Asked {
  town: Town;
  item: Item;
  entry: ContentFields;
  actor: Account;
  reason: string;
  sent: Partial<ContentChange>;
}

/**
 * A step without run leaves the public record alone. Leaving state or schedule out of file clears
 * them, because keepFile resets both before it lays file over the old values.
 */
interface Step {
  effect: string;
  /** What follows the actor's name in the audit history. */
  did: string;
  /** What changes in the desk's file. */
  file?: Partial<DeskFile>;
  rule?: ContentHistoryRow['rule'];
  /** What happens to the public record. */
  run?(): unknown;
  /** The draft becomes the record. */
  publishes?: boolean;
}

const only = (entry: ContentFields, fields: (keyof ContentFields)[] = []): ContentFields =>
  Object.fromEntries(fields.map((field) => [field, entry[field]]));

/**
 * A record that is not live has no rule to change, so its first publication goes through publish.
 * A shelf without rule fields compares two empty objects.
 */
const changesRule = ({ item: { shelf, before, live }, entry }: Asked): boolean =>
  Boolean(live) && !sameValue(only(before, shelf.rule), only(entry, shelf.rule));

const staysPrivate = ({ published, file }: Item): string =>
  (published ? 'The public version stays as it is.' : 'Nothing becomes public.') +
  (file.schedule ? ' The scheduled publication is cancelled.' : '');

const publication = ({ town, item, entry, actor, sent }: Asked): Step => {
  const { shelf, id, before, file } = item;
  if (!nameOf(entry)) refuse(400, 'Enter a name before publishing.');
  const [effect, run] = shelf.publish(town, { id, entry, before, actor, creditConsent: sent.creditConsent === true });
  // Fields that only the desk keeps are left out of the changes given to protectedAfter; they are
  // saved in the file as own instead.
  const changed = Object.keys(changedFields(before, entry)).filter((key) => !shelf.own?.some((own) => own === key));
  const manualFields = protectedAfter(file, changed, entry.keepEdits || entry.manualOverride);
  return { effect, run, did: 'published', publishes: true, file: { manualFields, own: only(entry, shelf.own) } };
};

/**
 * Each reservation needs its own keep_original decision, made on its present version. One reviewed
 * at version 3 that now stands at 4 is refused with 409, so the member has to look again.
 */
const checkReviewed = ({ town, item: { shelf, id }, sent }: Asked): void => {
  const reviewed = [sent.reviewedBenefits ?? []].flat().filter((one) => one?.decision === 'keep_original');
  for (const { id: reservation, version, holder, name } of shelf.impact?.(town, id).reviewRequired ?? []) {
    const seen = reviewed.find((one) => one.id === reservation);
    if (!seen) refuse(400, `Review every existing benefit first: ${name} of ${holder} is not ticked.`);
    if (seen?.version !== version) refuse(409, `The reservation of ${holder} changed since you reviewed it.`);
  }
};

const steps: Record<ContentIntent, (asked: Asked) => Step> = {
  // No file part is returned, so keepFile clears the review state; that is why the preview warns
  // of it.
  save({ item }) {
    const leaves = item.file.state === 'review' ? ' It leaves the content review until it is sent there again.' : '';
    return { effect: `Saves a private working draft. ${staysPrivate(item)}${leaves}`, did: 'saved a draft of' };
  },
  review: ({ item }) => ({
    effect: `Saves the draft and marks it for content review. ${staysPrivate(item)}`,
    did: 'asked for a review of',
    file: { state: 'review' },
  }),
  publish: (asked) =>
    changesRule(asked)
      ? refuse(400, 'This changes the live rule. Choose a change policy and use “Publish next rule version”.')
      : publication(asked),
  version(asked) {
    const { shelf, before, file } = asked.item;
    if (!changesRule(asked)) refuse(400, 'No live rule is changed here. Use “Preview publication”.');
    if (asked.sent.ruleMode !== 'review_existing') refuse(400, 'Choose the live rule change policy first.');
    const step = publication(asked);
    // The number comes from the desk's file, so a file at version 1 publishes version 2, and the
    // new number is saved with the step.
    const ruleVersion = file.ruleVersion + 1;
    checkReviewed(asked);
    return {
      ...step,
      effect: `Rule version ${ruleVersion} applies from now on. ${step.effect}`,
      did: `published rule version ${ruleVersion} of`,
      file: { ...step.file, ruleVersion },
      rule: { before: only(before, shelf.rule), after: only(asked.entry, shelf.rule) },
    };
  },
  schedule(asked) {
    const { town, item, actor, reason, sent } = asked;
    const at = Date.parse(text(sent.publishAt));
    if (item.shelf.kind !== 'editorial') refuse(400, 'Only editorials can be scheduled.');
    // An unreadable time parses to NaN, for which every comparison is false. Written this way
    // round, the test refuses it too, before toISOString could throw on it.
    if (!(at > town.clock.now())) refuse(400, 'Choose a publication time in the future.');
    // publication is called for its checks and its wording; its run is dropped, so nothing becomes
    // public yet. The digest of the public version lets due notice a change made in the meantime.
    return {
      effect: `From the scheduled time on: ${publication(asked).effect} It stops if the record or a permission changes before then.`,
      did: 'scheduled',
      file: { schedule: { at: new Date(at).toISOString(), by: actor.id, reason, over: digest(item.before) } },
    };
  },
  // Returning no schedule is what cancels it, since keepFile clears the old one.
  cancel_schedule: ({ item }) =>
    item.file.schedule
      ? { effect: `The draft is kept. ${staysPrivate(item)}`, did: 'cancelled the scheduled publication of' }
      : refuse(400, 'No publication is scheduled.'),
  archive({ town, item: { shelf, id, published, entry }, actor }) {
    if (!published) refuse(400, `${nameOf(entry) || 'This item'} is not public, so it cannot be archived.`);
    const [effect, run] = shelf.archive(town, id, actor);
    return { effect, run, did: 'archived', file: { state: 'archived' } };
  },
};

/** An id from a new record's name, which no record of its section has or had. */
const freeId = (town: Town, { section, shelf }: Item, name: string): string => {
  const merged = [...town.merges.values()].map(({ source_id }) => source_id);
  const former = [...town.deskFiles.values()].map(({ formerId = '' }) => formerId);
  // 'new' is reserved because it stands for a record that does not exist yet. Merged and former
  // ids stay taken, so an old id never comes to mean another record.
  const taken = new Set(['new', ...shelf.ids(town), ...merged, ...former]);
  const stem =
    slug(name)
      .replace(/^show-/, '')
      .slice(0, 60) || shelf.noun;
  let id = stem;
  // Numbering starts at 2: if 'thaw-party' is taken, 'thaw-party-2' is tried, then 'thaw-party-3'.
  // Desk files are checked as well, since a draft need not be in the store.
  for (let turn = 2; taken.has(id) || town.deskFiles.has(fileKey(section, id)); turn++) id = `${stem}-${turn}`;
  return id;
};

/** A record gets its id from its name. One that was saved as a draft without a name moves to its new id. */
const placed = (town: Town, opened: Item, name: string): Item => {
  if (!opened.exists) return itemOf(town, opened.section, freeId(town, opened, name));
  // A live record, or a draft that already has a name, keeps its id when it is renamed. Only a
  // draft getting its first name moves on.
  if (opened.live || nameOf(opened.entry) || !name) return opened;
  const id = freeId(town, opened, name);
  return { ...opened, id, file: { ...opened.file, id, formerId: opened.id } };
};

/**
 * The order of the spreads matters: old values, then the cleared fields, then the change. Any
 * change therefore cancels a schedule and removes its failure note unless the step sets them
 * again.
 */
const keepFile = (town: Town, file: DeskFile, change: Partial<DeskFile>, row: Omit<ContentHistoryRow, 'at'>): void =>
  void town.deskFiles.set(fileKey(file.section, file.id), {
    ...file,
    state: undefined,
    schedule: undefined,
    scheduleFailure: undefined,
    ...change,
    history: [...file.history, { ...row, at: town.clock.stamp() }],
  });

/** Checks a change and returns its preview, or refuses. `apply` makes the change and returns the record's id. */
export const planChange = (town: Town, opened: Item, actor: Account, sent: Partial<ContentChange>) => {
  const { shelf, section } = opened;
  const intent = oneOf(Object.keys(steps) as ContentIntent[], sent.intent, 'Choose what to do with this draft.');
  // Each editor sends only some of the editorial fields; the others keep their values.
  const editorial = { ...opened.entry.editorial, ...sent.entry?.editorial };
  const entry = shaped(shelf.blank, { ...opened.entry, ...sent.entry, editorial });
  const item = placed(town, opened, nameOf(entry));
  if (entry.sceneId && !town.scenes.has(String(entry.sceneId))) refuse(400, 'Choose one of the scenes.');
  const reason = text(sent.reason, 1500) || refuse(400, 'Enter a change reason.');
  const step = steps[intent]({ town, item, entry, actor, reason, sent });
  const { id } = item;
  const { earned, committedAllocation } = shelf.impact?.(town, id) ?? {};
  // What goes public is compared with the public version, and a private change with the draft as
  // it was opened.
  const diff = differences(town, actor, step.publishes || intent === 'schedule' ? item.before : item.entry, entry);
  const preview: ContentEffect = {
    id,
    diff,
    action: intent,
    effect: step.effect,
    entry: only(entry, ['title', 'name', 'body']),
    reviewedBenefits: intent === 'version' ? (sent.reviewedBenefits ?? []) : [],
    ...(shelf.impact && {
      impact: {
        ...(earned !== undefined && { earned }),
        ...(committedAllocation !== undefined && { committedAllocation }),
      },
    }),
  };
  const apply = (): string => {
    // The public write comes first, so if it throws, neither the file nor the history claims that
    // it happened.
    step.run?.();
    // The base is read after run, so an archived record's draft starts from what is left once it
    // has gone from the store. Publishing sets the draft to undefined, which removes the old one.
    const draft = step.publishes ? undefined : { base: itemOf(town, section, id).before, edited: entry };
    const row = {
      action: intent,
      actor: cardOf(town, actor).display_name,
      reason,
      ...(step.rule && { rule: step.rule }),
    };
    keepFile(town, item.file, { draft, ...step.file }, row);
    // A draft that moved to a new id is already stored under it, so the old entry can go.
    if (opened.exists && opened.id !== id) town.deskFiles.delete(fileKey(section, opened.id));
    const name = nameOf(entry) || id;
    audit(town, {
      actor,
      reason,
      action: `content.${intent}`,
      scene: entry.sceneId ?? '',
      did: `${step.did} the ${shelf.noun} ${name}`,
      object: { id, name, href: shelf.editorOf?.(id, entry) ?? path`#/admin/content/${section}/${id}` },
    });
    return id;
  };
  return { preview, apply };
};

/** Publishes what is due, with the rights of the member who scheduled it. A refusal cancels the schedule. */
export const due = (town: Town): void => {
  for (const file of town.deskFiles.values()) {
    const { schedule } = file;
    if (!schedule || Date.parse(schedule.at) > town.clock.now()) continue;
    const item = itemOf(town, file.section, file.id);
    const actor = town.accounts.get(schedule.by);
    try {
      // Errors thrown here are caught below with the refusals of planChange, so every failure ends
      // as a note on the file and does not hold up the other schedules.
      if (!actor || !isHere(actor) || !holds(actor, 'content'))
        throw new Error('Whoever scheduled it no longer has content access.');
      if (digest(item.before) !== schedule.over) throw new Error('The public version changed after it was scheduled.');
      // No fields are sent, so the stored draft is published as it stands. The new file has no
      // schedule, and a later pass skips it.
      planChange(town, item, actor, { intent: 'publish', reason: schedule.reason, creditConsent: true }).apply();
    } catch (failure) {
      const reason = (failure as Error).message;
      // The change names no draft, so the draft survives; the schedule is cleared, and the
      // publication is not tried again until someone schedules it anew.
      keepFile(town, file, { scheduleFailure: reason }, { action: 'schedule_stopped', actor: 'Schedule', reason });
    }
  }
};
