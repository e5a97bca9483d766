/** Saves a phase. A patch is applied as a whole or not at all, and every change goes into the field history. */
import { guestlistLabel } from '../../../site/crew/shared/workspace-guest.ts';
import { validDay } from '../../../site/kit/time/show-days.ts';
import { carriedFields, isTable, rowKeys } from '../../../site/production/shared/phase-rules.ts';
import { equal, mergeRowPatch } from '../../../site/production/shared/row-patch.ts';
import type { LiveRow, LiveRowPatch } from '../../../site/records/live-records.ts';
import type {
  FieldChange,
  FieldHistory,
  FieldValue,
  GuidePatch,
  PhaseField,
  PhaseReport,
  RowCells,
  RowValue,
  TableType,
} from '../../../site/records/production-records.ts';
import { personName } from '../../crew/crew-members.ts';
import { refuse, texts } from '../../server/http.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import { changeProduction, type ShowAtWork } from '../productions.ts';
import { tasksOn } from '../tasks/tasks.ts';
import { checkGuests, type Guest } from './guest-list.ts';
import { tellStaff } from './guide-news.ts';
import { type GuidedShow, guidedShow, type KeptPhase, keptPhase, openPhase } from './guides.ts';
import { type PhasePlan, reportLabels } from './phase-plans.ts';
import { fieldsOf, listingEligible, reportOf, settledWords } from './phase-values.ts';

type Rows = LiveRow<RowValue>[];

/**
 * Labels for the two keys that the proposal accepts although they are not fields of its plan.
 */
const requestLabels = { preferredDates: 'Preferred show dates', requestedVenueIds: 'Requested venues' };

/**
 * Looks among the fields of the plan first, then among the fixed labels, and falls back to the key
 * itself. The cast only satisfies the type checker; any key may be passed.
 */
const labelOf = (plan: PhasePlan, key: string): string =>
  plan.fields.find(({ id }) => id === key)?.label ?? { ...reportLabels, ...requestLabels }[key as 'summary'] ?? key;

/** The saved value of every key that a patch can contain. For a table, these are its rows. */
const savedValues = (guided: GuidedShow, plan: PhasePlan): Record<string, unknown> => {
  // Reading does not create the phase: one that was never saved comes back blank and is not
  // stored.
  const kept = keptPhase(guided.guide, plan.id);
  const { dates, venueIds } = guided.production.dateRequest;
  const tables = plan.fields.filter(isTable).map(({ id }) => [id, kept.rows[id] ?? []]);
  // The tables come after `fieldsOf`, so a table's entry is its list of rows. The keys of this
  // object also serve as the list of what `savePatch` accepts.
  return {
    ...fieldsOf(guided, plan),
    ...Object.fromEntries(tables),
    ...(plan.id === 'proposal' && { preferredDates: dates, requestedVenueIds: venueIds }),
    ...reportOf(kept),
  };
};

/* ---- What may be saved ---- */

/** The text as it was typed: trimming would take away a space while somebody is still typing. */
const typed = (value: unknown, label: string, longest: number): string => {
  // `refuse` does not return, here or below. The code after a refusal relies on that and goes on
  // without another check.
  if (typeof value !== 'string') return refuse(400, `${label} takes a text.`);
  return value.length > longest ? refuse(400, `${label}: keep it to ${longest} characters.`) : value;
};

/**
 * The result is text for every type except the checkbox, where anything but `true` counts as
 * unticked. Numbers stay text as well.
 */
const fieldFrom = ({ id, type, label, options }: PhaseField, value: unknown): FieldValue => {
  if (type === 'checkbox') return value === true;
  const words = typed(value, label, id === 'name' ? 140 : type === 'textarea' ? 8000 : 2000);
  // An empty text passes for every type, so that a field can be cleared. Whether a required field
  // is filled is not decided here.
  if (!words) return words;
  if (type === 'date' && !validDay(words)) refuse(400, `${label}: enter a real date.`);
  if (type === 'select' && !options?.some(([option]) => option === words))
    refuse(400, `${label}: choose from the list.`);
  // '0' and '100000' pass; '1.5', '-1' and '100001' do not.
  if (type === 'number' && !(/^\d+$/.test(words) && Number(words) <= 100_000))
    refuse(400, `${label}: enter a whole number from 0 to 100000.`);
  return words;
};

/**
 * Takes over only the columns in `rowKeys` for this type. Other cells are dropped, and a missing
 * one becomes an empty text. The id must be a text, because rows are matched by it when patches
 * are merged.
 */
const rowsFrom = ({ type, label }: PhaseField, sent: unknown): Rows => {
  const rows = Array.isArray(sent) ? (sent as Partial<LiveRow<RowCells>>[]) : refuse(400, `${label} takes rows.`);
  if (rows.length > 300) refuse(400, `${label}: keep it to 300 rows.`);
  return rows.map((row) => {
    const cell = (key: string) =>
      typed(row?.value?.[key] ?? '', label, ['content', 'activity'].includes(key) ? 600 : 150);
    const value = Object.fromEntries(rowKeys[type as TableType].map((key) => [key, cell(key)]));
    return { id: typed(row?.id, label, 80), value };
  });
};

/**
 * The keys that are not fields of a plan: the parts of the report, and the wishes for a date and a
 * venue.
 */
const others: Record<string, (value: unknown, guided: GuidedShow) => unknown> = {
  summary: (value) => typed(value, reportLabels.summary, 6000),
  blocker: (value) => typed(value, reportLabels.blocker, 3000),
  // The links are joined only to measure them, so the limit is on all of them together. An empty
  // list joins to an empty text and is stored as an empty list.
  links: (value) => (typed(texts(value).join('\n'), reportLabels.links, 40_000) ? texts(value) : []),
  evidenceTaskIds: (value, { town, show }) => {
    const own = tasksOn(town, show.id).map(({ id }) => id);
    // Duplicates and ids of assignments on other shows are dropped without an error.
    return [...new Set(texts(value))].filter((id) => own.includes(id));
  },
  preferredDates: (value) =>
    texts(value).length <= 20 && texts(value).every(validDay)
      ? texts(value)
      : refuse(400, 'Choose up to 20 real dates.'),
  // A venue that is already in the request may stay even if the town no longer has a record of it.
  // An unknown id that is new is dropped.
  requestedVenueIds: (value, { town, production }) =>
    texts(value).filter((id) => town.venues.has(id) || production.dateRequest.venueIds.includes(id)),
};

/** The value as it will be stored; undefined if this phase cannot change it. */
const checked = (guided: GuidedShow, plan: PhasePlan, key: string, value: unknown): unknown => {
  const field = plan.fields.find(({ id }) => id === key);
  // The result is also undefined for a key that has no entry in `others`.
  if (!field) return others[key]?.(value, guided);
  // A draft's date is the first of its preferred dates, and changes with those.
  if ((key === 'date' && guided.production.privateDraft) || carriedFields.includes(key) || isTable(field))
    return undefined;
  if (key === 'ticketUrl' && listingEligible(guided)) refuse(400, 'Save the ticket link under Public listing.');
  return fieldFrom(field, value);
};

/* ---- Keeping it ---- */

/** Writes a fact to the other record that stores it. */
const keepElsewhere = ({ town, account, show: { id } }: ShowAtWork, key: string, value: unknown): void => {
  // Read again for each key, because an earlier key of the same patch may have changed the show.
  // If a patch has both a name and genres, the edit of the genres would otherwise put the old
  // title back.
  const { show, production } = guidedShow(town, id);
  const request = production.dateRequest;
  const edit = (changes: Partial<typeof show>) => recordEdit(town, show, { ...show, ...changes }, account.id);
  // The title is trimmed, while the phase keeps the name as it was typed. A blank name leaves the
  // title alone, so a show does not lose its title while somebody retypes it.
  if (key === 'name' && String(value).trim()) edit({ title: String(value).trim() });
  // 'punk , folk' becomes two genres. Once the show is published, the field no longer changes
  // them.
  if (key === 'genres' && !show.published) edit({ genres: texts(String(value).split(/\s*,\s*/)) });
  if (key === 'requestedVenueIds') request.venueIds = value as string[];
  if (key !== 'preferredDates') return;
  request.dates = value as string[];
  // An empty list gives an empty text, which sorts before any day, so the show keeps the date it
  // had.
  const [first = ''] = request.dates;
  // Not `recordEdit`: a draft's new wish does not reschedule a show. A past date may be a year that is still being
  // typed.
  if (request.status !== 'approved' && first >= town.clock.day()) town.shows.set(id, { ...show, date: first });
};

/** Continued typing in one field is one entry, however often it was saved. */
const addToHistory = ({ town, account }: ShowAtWork, { history }: KeptPhase, changes: FieldChange[]): void => {
  const last = history.at(-1);
  const [change] = changes;
  const [earlier] = last?.changes ?? [];
  // All of this must hold: the same person, less than two minutes since the entry was created, one
  // change on each side in the same field, and a text that only grows. From '' to 'Ki' and then to
  // 'Kit' is one entry from '' to 'Kit'. If the last entry made the text shorter, the next change
  // gets its own entry, so the deleted words can still be restored.
  const goesOn =
    last?.actor === account.id &&
    town.clock.now() - Date.parse(last.created) < 120_000 &&
    last.changes.length + changes.length === 2 &&
    change?.field === earlier?.field &&
    typeof earlier?.after === 'string' &&
    earlier.after.length > String(earlier.before).length &&
    String(change?.after).startsWith(earlier.after);
  // Only `after` moves on. `before` and the time of creation stay, so restoring the entry undoes
  // all of the typing, and the two minutes run from its start.
  if (goesOn) earlier.after = change?.after;
  else history.push({ id: crypto.randomUUID(), actor: account.id, created: town.clock.stamp(), changes });
};

/** Every write to a phase's values ends here. Unchanged values change nothing, not even the revision. */
export const keepValues = (work: ShowAtWork, plan: PhasePlan, values: Record<string, unknown>): void => {
  const { town, account, show, rights } = work;
  const guided = guidedShow(town, show.id);
  const saved = savedValues(guided, plan);
  // `before` is taken from the saved values and not from what the sender believed, so the history
  // shows what was really replaced.
  const changes = Object.entries(values)
    .filter(([key, value]) => !equal(value, saved[key]))
    .map(([field, after]) => ({ field, label: labelOf(plan, field), before: saved[field], after }));
  if (!changes.length) return;
  // Checks every change before the next loop stores the first one. A refusal inside the writing
  // loop would leave half of a patch saved.
  for (const { field, after } of changes) {
    const elsewhere = settledWords(guided, field);
    if (elsewhere) refuse(400, elsewhere);
    if (field === 'packet' && !rights.admin) refuse(403, 'Only K.X writes the day-of packet.');
    if (field === 'guestlist') checkGuests(guided, after as LiveRow<Guest>[]);
  }
  // Creates the phase if need be. This waits until the checks have passed, so a refused save
  // leaves no empty phase behind.
  const kept = openPhase(town, show.id, plan.id);
  for (const { field: key, before, after } of changes) {
    const field = plan.fields.find(({ id }) => id === key);
    // Parts of the report go on the phase itself, tables into `rows` and other fields into
    // `fields`. `preferredDates` and `requestedVenueIds` match none of these and are stored by
    // `keepElsewhere` alone.
    if (key in reportLabels) Object.assign(kept, { [key]: after });
    else if (field && isTable(field)) kept.rows = { ...kept.rows, [key]: after as Rows };
    else if (field) kept.fields[key] = after as FieldValue;
    keepElsewhere(work, key, after);
    kept.edited[key] = account.id;
    // Staff hear of a blocker only when it goes from blank to filled. Rewording or clearing it
    // sends nothing.
    if (key === 'blocker' && !String(before).trim() && String(after).trim())
      tellStaff(work, `${show.title} is stuck in ${plan.title}`, `${plan.id}/focus-blocker`);
  }
  // One history entry and one change of the production for the whole patch, however many fields it
  // has.
  addToHistory(work, kept, changes);
  changeProduction(town, show.id, account.id);
};

/** A saved value that differs from both the patch's starting value and its new one is a conflict. */
export const savePatch = (work: ShowAtWork, plan: PhasePlan, patch: Partial<GuidePatch> | undefined): void => {
  if (!patch?.changes || !patch.base) refuse(400, 'Send the changes with the values that they started from.');
  const guided = guidedShow(work.town, work.show.id);
  const saved = savedValues(guided, plan);
  // Puts the fields and the parts of the report into one map, so that both go through the same
  // loop.
  const flat = ({ fields, ...report }: { fields?: object } & Partial<Record<keyof PhaseReport, unknown>> = {}) =>
    new Map(Object.entries({ ...fields, ...report }));
  const base = flat(patch?.base);
  const values: Record<string, unknown> = {};
  const conflicts: string[] = [];

  for (const [key, sent] of flat(patch?.changes)) {
    // Asks for own keys only, so an inherited name such as 'toString' is refused too.
    if (!Object.hasOwn(saved, key)) refuse(400, 'This phase has no such field.');
    const value = checked(guided, plan, key, sent);
    // A value that this phase cannot change is skipped and not refused, so a form may send all of
    // its fields back.
    if (value === undefined) continue;
    values[key] = value;
    const isBlank = !saved[key] || equal(saved[key], []);
    // A key without a starting value is taken to start from blank. That fits if the saved value is
    // blank too. Otherwise `null` stands in, which differs from the saved value and makes a
    // conflict unless the new value is already there.
    const from = base.get(key) ?? (isBlank ? saved[key] : null);
    // With 'Kit ' saved, a patch from '' to 'Kit ' passes as a repeat, while one from '' to 'Lena'
    // is a conflict.
    if (!equal(saved[key], from) && !equal(saved[key], value)) conflicts.push(key);
  }
  // Tables are merged by rows instead of being compared as a whole. In contrast to the loop above,
  // a field that this phase only carries is refused here.
  for (const [key, sent] of Object.entries(patch?.rows ?? {}) as [string, Partial<LiveRowPatch>][]) {
    const field =
      plan.fields.find((one) => one.id === key && isTable(one) && !carriedFields.includes(key)) ??
      refuse(400, 'This phase has no such table.');
    const edits = { base: rowsFrom(field, sent?.base), next: rowsFrom(field, sent?.next), moved: texts(sent?.moved) };
    values[key] = mergeRowPatch(saved[key] as Rows, edits);
    // An empty list is truthy, so a table that lost its last row does not count as a conflict.
    if (!values[key]) conflicts.push(key);
  }
  // Nothing has been stored up to here. The conflicts are collected first, so that the message can
  // name all of them.
  if (conflicts.length)
    refuse(
      409,
      `Somebody else changed this while you were editing: ${conflicts.map((key) => labelOf(plan, key)).join(', ')}.`,
    );
  keepValues(work, plan, values);
};

/* ---- The history ---- */

export const historyOf = ({ town, show }: ShowAtWork, plan: PhasePlan): FieldHistory['entries'] => {
  const tasks = tasksOn(town, show.id);
  // A text in a list can be an id. It is looked up as a venue, then as an assignment of this show,
  // and is shown as it is if neither fits, as with a link or a date. A row of a table becomes its
  // cells in one line.
  const word = (item: string | LiveRow<RowCells>): string =>
    typeof item === 'string'
      ? (town.venues.get(item)?.name ?? tasks.find(({ id }) => id === item)?.title ?? item)
      : texts(Object.values(item.value)).map(guestlistLabel).join(' ');
  const told = (value: unknown) => (Array.isArray(value) ? value.map(word).join('; ') : value);
  // Gives the latest 50 entries with the newest first. Each keeps its `id` and the order of its
  // changes, because `restoreValue` finds a change by these two.
  return keptPhase(guidedShow(town, show.id).guide, plan.id)
    .history.slice(-50)
    .reverse()
    .map(({ actor, changes, ...entry }) => ({
      ...entry,
      actor: personName(town, actor),
      changes: changes.map((change) => ({ ...change, before: told(change.before), after: told(change.after) })),
    }));
};

/** Puts a field back. That is a change like any other, so what it replaces stays in the history. */
export const restoreValue = (work: ShowAtWork, plan: PhasePlan, entry: unknown, index: unknown): void => {
  const guided = guidedShow(work.town, work.show.id);
  // An index that is no number, or lies past the end, finds no change and gets the same 404 as an
  // unknown entry. The search covers the whole history and not only the 50 entries that are shown.
  const { field, before } =
    keptPhase(guided.guide, plan.id).history.find(({ id }) => id === entry)?.changes[Number(index)] ??
    refuse(404, 'This change is not in the history.');
  // `checked` gives undefined for a table, so its old rows are put back as they were stored. The
  // rules in `keepValues` still apply to them, such as the one for the guestlist.
  keepValues(work, plan, { [field]: checked(guided, plan, field, before) ?? before });
};
