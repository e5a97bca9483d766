/** Reads a snapshot of the old show calendar, decides what happens to each entry, and applies the decisions. */
import { validDay } from '../../../site/kit/time/show-days.ts';
import type {
  CalendarCounts,
  SheetAction,
  SheetAudit,
  SheetImportPlan,
  SheetsApplied,
} from '../../../site/records/sheet-records.ts';
import type { Account } from '../../account/people.ts';
import { changeProduction, productionOf } from '../../production/productions.ts';
import { createDraft } from '../../production/work/drafts.ts';
import { slug } from '../../sample/roster.ts';
import { grouped } from '../../server/grouped.ts';
import { digest, refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import {
  isCalledOff,
  keysOf,
  type SourceSheet,
  type StoredAsset,
  showsFromSheets,
  valuesOf,
} from './imported-sheets.ts';

/**
 * Turns an unknown snapshot into uniform sheets, picks one action for each sheet, and then either
 * reports those decisions or carries them out. The sheets from sheetsIn feed both planOf and
 * applySheets, and both run decide afresh against the current state of the town. A signature over
 * the decisions ties the two together: applySheets goes on only if it reaches the same decisions
 * as the plan whose signature it is given. Sheets dated before today follow a separate path: they
 * are archived and counted, and they neither create nor change a show.
 */
const listOf = (sent: unknown): Record<string, unknown>[] => (Array.isArray(sent) ? sent.map(Object) : []);

/** Without a length limit: nobody can shorten an old sheet, and a single refusal would stop the whole import. */
const wordsOf = (sent: unknown): string =>
  typeof sent === 'number' ? String(sent) : text(sent, Number.POSITIVE_INFINITY);

/**
 * Object() turns null or a missing value into an empty object, so a record without properties gets
 * an empty set of fields. Lists stay lists, and a number such as 250 becomes '250'.
 */
const fieldsOf = (sent: unknown): SourceSheet['properties'] =>
  Object.fromEntries(
    Object.entries(Object(sent)).map(([label, value]) => [label, Array.isArray(value) ? texts(value) : wordsOf(value)]),
  );

/**
 * The index counts from 1, so an asset with index 2 sits at position 1 of the list. applySheets
 * relies on this when it compares old and new attachments.
 */
const assetOf = (sent: Record<string, unknown>, at: number): StoredAsset => {
  const bytes = Number(sent.bytes ?? 0);
  const sha256 = text(sent.sha256).toLowerCase();
  const name = wordsOf(sent.name) || `Attachment ${at + 1}`;
  // A missing size counts as 0, and text that is no number becomes NaN, which fails the integer
  // test. Exactly 209,715,200 bytes still passes.
  if (!Number.isInteger(bytes) || bytes < 0 || bytes > 200 * 1_048_576)
    refuse(400, `${name} has no size up to 200 MB.`);
  // An entry of 0 bytes may come without a digest. The digest is in lower case by now, so capitals
  // in the snapshot are accepted.
  if (bytes && !/^[\da-f]{64}$/.test(sha256)) refuse(400, `${name} has no SHA-256 digest.`);
  return { index: at + 1, name, bytes, sha256, mime: text(sent.mime, 200) || 'application/octet-stream' };
};

/**
 * The scores are taken out first because wordsOf handles single values; fieldsOf keeps them as a
 * set of labelled values.
 */
const auditOf = ({ scores, ...sent }: Record<string, unknown>): SheetAudit => ({
  ...Object.fromEntries(Object.entries(sent).map(([name, value]) => [name, wordsOf(value)])),
  scores: fieldsOf(scores),
});

/**
 * Refuses the snapshot as a whole: one record with a bad id or attachment stops the import before
 * anything is decided.
 */
export const sheetsIn = (snapshot: unknown): SourceSheet[] => {
  const sheets = listOf(Object(snapshot).records).map((sent): SourceSheet => {
    // Keeps the day of a longer timestamp. A day that is not valid becomes '' instead of a
    // refusal, and decide then archives the sheet unless it is linked to a show.
    const date = wordsOf(sent.date).slice(0, 10);
    return {
      id: /^[\w.-]{1,120}$/.exec(text(sent.id))?.[0] ?? refuse(400, 'Every show record needs its id.'),
      title: wordsOf(sent.title) || 'Untitled show',
      date: validDay(date) ? date : '',
      status: wordsOf(sent.status),
      url: text(sent.url) || undefined,
      body: wordsOf(sent.body) || undefined,
      properties: fieldsOf(sent.properties),
      assets: listOf(sent.assets).map(assetOf),
      audits: listOf(sent.audits).map(auditOf),
    };
  });
  // Imported sheets are stored by id, so the second of two equal ids would overwrite the first.
  if (new Set(sheets.map(({ id }) => id)).size < sheets.length) refuse(400, 'The snapshot holds a show record twice.');
  return sheets.length ? sheets : refuse(400, 'The snapshot has no show records.');
};

/**
 * `target` is the id of the show that the sheet belongs to. `candidates` are shows on the same
 * date, and are filled only when there is no target. `history` stays undefined for sheets without
 * a date and for those of today or later.
 */
interface Decision {
  sheet: SourceSheet;
  action: SheetAction;
  target?: string | undefined;
  candidates: ShowRecord[];
  /** For entries of past shows only: how the calendar counts them. */
  history?: Exclude<keyof CalendarCounts, 'source'> | 'removed' | undefined;
}

/** Decides each entry on its own, so that importing in chunks gives the same result as importing all at once. */
const decide = (town: Town, sheets: SourceSheet[]): Decision[] => {
  const made = new Set(showsFromSheets(town));
  // A show without a production record still counts as present.
  const isRemoved = (id: string) => !town.shows.has(id) || town.productions.get(id)?.state === 'removed';
  // Organizers of pilot cities have no access to K.X's calendar, so their shows are never matched.
  const shows = [...town.shows.values()].filter(
    ({ id, mergedInto, sceneId }) => !mergedInto && !made.has(id) && !isRemoved(id) && !town.cityPilots.has(sceneId),
  );
  return sheets.map((sheet): Decision => {
    const linked = town.importedSheets.get(sheet.id)?.workspaceId;
    const isPast = Boolean(sheet.date) && sheet.date < town.clock.day();
    const past = (history: Decision['history']) => (isPast ? history : undefined);
    // This test comes first so that importing again does not bring back a show that was removed
    // after an earlier import.
    if (linked && isRemoved(linked)) return { sheet, action: 'archive', candidates: [], history: past('removed') };
    // Applies to unlinked sheets only. A sheet that already has its show keeps it, even if the
    // sheet is now called off or has lost its date.
    if (!linked && (!sheet.date || isCalledOff(sheet)))
      return { sheet, action: 'archive', candidates: [], history: past('excluded') };
    const sameDay = shows.filter(({ date }) => date === sheet.date);
    // An earlier link wins over the title. Titles are compared as slugs, and an empty slug matches
    // nothing; otherwise two titles that both reduce to '' would count as the same show.
    const target = linked ?? sameDay.find(({ title }) => slug(title) && slug(title) === slug(sheet.title))?.id;
    const candidates = target ? [] : sameDay;
    // A past sheet is archived even when it has a target, which is still returned so that the link
    // can be stored.
    if (isPast)
      return {
        sheet,
        action: 'archive',
        target,
        candidates,
        history: target ? 'matched' : candidates.length ? 'review' : 'new',
      };
    // For a date to come, a show with the same title gives 'merge', other shows on that day give
    // 'review', and an empty day gives 'create'.
    return { sheet, action: target ? 'merge' : candidates.length ? 'review' : 'create', target, candidates };
  });
};

/**
 * Covers the account, the full content of each sheet, its action and its target. The candidates
 * are not part of it, so applySheets checks a chosen match separately.
 */
const signatureOf = (account: Account, decisions: Decision[]): string =>
  digest([account.id, decisions.map(({ sheet, action, target }) => [sheet, action, target])]);

const entryOf = ({ id, date, title }: Pick<SourceSheet, 'id' | 'date' | 'title'>) => ({ id, date, title });

/**
 * Counts past sheets only. `source` includes the removed ones, so for the whole calendar it equals
 * new, matched, excluded, review and removed added together.
 */
const calendarOf = (decisions: Decision[]): NonNullable<SheetImportPlan['calendar']> => {
  const dated = decisions.filter(({ history }) => history);
  const count = (rows: Decision[], kind: Decision['history']) => rows.filter(({ history }) => history === kind).length;
  const counts = (rows: Decision[]): CalendarCounts => ({
    source: rows.length,
    new: count(rows, 'new'),
    matched: count(rows, 'matched'),
    excluded: count(rows, 'excluded'),
    review: count(rows, 'review'),
  });
  // Sheets that share a target count once in `distinct`: two sheets matched to one show and one
  // new sheet give 2.
  const eligible = dated.filter(({ history }) => history === 'new' || history === 'matched');
  return {
    ...counts(dated),
    removed: count(dated, 'removed'),
    distinct: new Set(eligible.map(({ sheet, target }) => target ?? sheet.id)).size,
    months: grouped(dated, ({ sheet }) => sheet.date.slice(0, 7))
      .map(([month, rows]) => ({ month, ...counts(rows) }))
      .sort((a, b) => a.month.localeCompare(b.month)),
    unresolved: dated
      .filter(({ history }) => history === 'review')
      .map(({ sheet: { date, title } }) => ({ date, title, reason: 'There is another show on this date.' })),
  };
};

/**
 * All parts come from a single run of decide, so the signature stands for exactly the decisions
 * that are listed.
 */
export const planOf = (town: Town, account: Account, sheets: SourceSheet[]): SheetImportPlan => {
  const decisions = decide(town, sheets);
  return {
    count: sheets.length,
    summary: Object.fromEntries(
      grouped(decisions, ({ action }) => action).map(([action, rows]) => [action, rows.length]),
    ),
    calendar: calendarOf(decisions),
    archiveReview: decisions
      .filter(({ history }) => history === 'review')
      .map(({ sheet, candidates }) => ({ ...entryOf(sheet), candidates: candidates.map(({ id }) => id) })),
    items: decisions.map(({ sheet, action, target, candidates }) => ({
      ...entryOf(sheet),
      action,
      target,
      candidates: candidates.map((show) => ({
        ...entryOf(show),
        kind: show.published ? 'public show' : 'private draft',
      })),
    })),
    signature: signatureOf(account, decisions),
  };
};

/** Fills empty fields of a working show from its sheet. Existing values stay. */
const fillIn = (town: Town, account: Account, show: string, sheet: SourceSheet): void => {
  // The venue is left '' when the show has one or one was already requested. Empty values add no
  // key to `missing`, and without any key no change is recorded, so a repeated import adds nothing
  // here.
  const { notes, dateRequest } = productionOf(town, show);
  const requestedVenue =
    town.shows.get(show)?.venue || dateRequest.requestedVenue ? '' : valuesOf(sheet, 'Venue').join(', ');
  const missing = {
    ...(!notes && sheet.body && { notes: sheet.body.slice(0, 4000) }),
    ...(requestedVenue && { dateRequest: { ...dateRequest, requestedVenue } }),
  };
  if (Object.keys(missing).length)
    changeProduction(town, show, account.id, 'Filled in from the imported show sheet', missing);
};

/**
 * Runs only for the action 'create', which decide never gives to a sheet without a date, so the
 * preferred date is always filled.
 */
const newShow = (town: Town, account: Account, { title, date }: SourceSheet): string => {
  const { eventId } = createDraft(town, account, { title: title.slice(0, 140), preferredDates: [date] });
  // The administrator who imports a calendar does not lead its shows.
  return changeProduction(town, eventId, account.id, '', { lead: '' }).id;
};

/**
 * Checks the signature and resolves every match before the loop writes anything, so a refusal at
 * either step leaves the town as it was.
 */
export const applySheets = (
  town: Town,
  account: Account,
  sheets: SourceSheet[],
  signature: unknown,
  matches: unknown,
): SheetsApplied => {
  const decisions = decide(town, sheets);
  if (signature !== signatureOf(account, decisions))
    refuse(409, 'The shows changed since this preview. Preview the import again.');
  const chosen = new Map(Object.entries(Object(matches)));
  // A target from decide wins over a sent match. A sent match must be among the current candidates
  // of its sheet, so a show that has since moved to another date is refused.
  const targets = decisions.map(({ sheet, target, candidates }) =>
    target || !chosen.has(sheet.id)
      ? target
      : (candidates.find(({ id }) => id === chosen.get(sheet.id))?.id ??
        refuse(409, `The match for ${sheet.title} is no longer on its date. Preview the import again.`)),
  );
  const needsReview: string[] = [];
  for (const [at, { sheet, action, candidates, history }] of decisions.entries()) {
    // Has to be read before the entry is replaced below, because the old link, the old attachments
    // and `madeShow` come from it.
    const held = town.importedSheets.get(sheet.id);
    const workspaceId = action === 'create' ? newShow(town, account, sheet) : targets[at];
    const isOpen = !workspaceId && candidates.length > 0;
    // Past sheets are linked to their show but never fill in its fields, nor are they listed for
    // review.
    if (workspaceId && !history) fillIn(town, account, workspaceId, sheet);
    if (isOpen && !history) needsReview.push(sheet.id);
    // Drops the stored parts of an attachment whose digest changed or whose position is gone.
    // Where the digest is the same, the parts stay and need no new upload.
    for (const asset of held?.assets ?? [])
      if (sheet.assets[asset.index - 1]?.sha256 !== asset.sha256)
        for (const key of keysOf(sheet.id, asset)) town.sheetParts.delete(key);
    // Without a new target the old link is kept, so a sheet of a removed show is recognized again
    // next time. A 'review' that got its match is stored as 'merge', while a past sheet with open
    // candidates is stored as 'review' although its decision was 'archive'.
    town.importedSheets.set(sheet.id, {
      ...sheet,
      workspaceId: workspaceId ?? held?.workspaceId,
      action: isOpen ? 'review' : action === 'review' ? 'merge' : action,
      madeShow: action === 'create' ? workspaceId : held?.madeShow,
    });
  }
  return { count: sheets.length, needsReview };
};
