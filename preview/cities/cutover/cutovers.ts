/** Shows move in from the old calendar in batches. A batch is saved whole or not at all, and undone field by field. */
import { Hono } from 'hono';
import type {
  CutoverBatch,
  CutoverField,
  CutoverItem,
  CutoverView,
  SourceRow,
} from '../../../site/records/show-queue-records.ts';
import type { Account } from '../../account/people.ts';
import { changeProduction, productionOf } from '../../production/productions.ts';
import { createDraft } from '../../production/work/drafts.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { body, type Call, checkRevision, type Env, once, refuse, text, texts } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { checkForFeed, checkYear, recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { audit } from '../../staff/audit.ts';
import { repoint } from '../../staff/records/relations.ts';
import { newDraftStates, planFrom, rangeFrom, type Values, valuesOf } from './cutover-plan.ts';

/**
 * `fields` holds the value before and after the import for each field that was saved, which is
 * what an undo compares and puts back. `sourceId` ties the show to its row, so a later plan
 * recognises the show even after it was renamed.
 */
interface ImportedShow {
  id: string;
  sourceId?: string;
  fields: CutoverField[];
  /** For a draft that the batch created: its revisions at that time, to see whether anybody has worked on it since. */
  madeAs?: string;
}

interface KeptBatch extends CutoverBatch {
  shows: ImportedShow[];
}

export const stores = () => ({
  cutovers: new Map<string, KeptBatch>(),
  /** Stands in for the calendar that the community server would read. */
  oldCalendar: new Map<string, SourceRow>(),
});

/**
 * Fields that were not chosen are absent from the result, not empty; `setValues` and `edited` rely
 * on that to leave them alone.
 */
const valuesIn = (fields: CutoverField[], side: 'before' | 'after'): Partial<Values> =>
  Object.fromEntries(fields.map((field) => [field.key, field[side]]));

/**
 * The defaults apply only to absent values. An empty ticket is kept as it is, so an undo can take
 * away a link that the import added.
 */
const edited = (show: ShowRecord, { title = show.title, ticket = show.url ?? '' }: Partial<Values>): ShowRecord => ({
  ...show,
  title,
  url: ticket,
});

/** Saves the chosen values. A ticket link does not publish its show here. */
const setValues = (town: Town, by: Account, id: string, values: Partial<Values>, label: string): void => {
  const show = town.shows.get(id) as ShowRecord;
  if ('title' in values || 'ticket' in values) recordEdit(town, show, edited(show, values), by.id);
  // Runs even when no notes were chosen, with an empty change, so the label is handed over for
  // every imported or restored show.
  changeProduction(town, id, by.id, label, values.notes === undefined ? {} : { notes: values.notes });
};

/**
 * Joins three counters into one string, such as `3,5,2`. If any of them moves, the string no
 * longer equals the one kept in `madeAs`.
 */
const standingOf = (town: Town, id: string): string => {
  const { revision, activity } = productionOf(town, id);
  return [revision, activity.length, town.shows.get(id)?.viewRevision].join();
};

const auditBatch = (town: Town, actor: Account, { id, week, end }: KeptBatch, did: string): void =>
  void audit(town, {
    actor,
    action: 'production.cutover',
    did,
    reason: `${week} through ${end}`,
    object: { id: `cutover:${id}`, name: 'Notion cutover', href: '#/work/staff/cutover' },
  });

/** Checks a decision and returns what to save. Without a `show`, a draft is created. */
const choiceFor = (town: Town, item: CutoverItem, decision: unknown, keys: string[]) => {
  const { source, state, candidates, draftFields } = item;
  // The plan also lists shows of the same name on other days. They are there to be seen, not
  // chosen: an import never moves a date.
  const candidate = candidates.find(({ id, date }) => id === decision && date === source.date);
  if (!candidate && !(decision === 'create' && newDraftStates.includes(state)))
    refuse(400, `Choose a decision for “${source.title}” from its list.`);
  // Ticked keys that the plan marks as not editable are dropped without an error, so a row can be
  // applied with no fields at all.
  const fields = (candidate?.fields ?? draftFields).filter(({ key, editable }) => editable && keys.includes(key));
  const show = town.shows.get(candidate?.id ?? '');
  // Checks the show as it would be after the import, while nothing is saved yet.
  if (show?.published) checkForFeed(edited(show, valuesIn(fields, 'after')));
  if (!show) checkYear(town, source.date);
  return { source, show: show?.id, fields };
};

const applyCutover = (town: Town, account: Account, sent: Sent): KeptBatch => {
  const { week, end, items, signature } = planFrom(town, sent);
  // The plan has just been computed again from the current shows, so a different signature means
  // that staff decided on values that no longer hold.
  checkRevision(sent.signature, signature, 'These rows or their shows changed since the preview. Preview them again.');
  const cutover = read.day(sent.cutover) || refuse(400, 'Enter the day on which staff start using the app.');
  // Row ids come from outside. A Map finds only the ids that were sent, where a plain object would
  // also answer to inherited names such as `constructor`. `Object()` turns a missing value into an
  // empty one.
  const [decisions, keys] = [sent.decisions, sent.fields].map((byId) => new Map(Object.entries(Object(byId))));
  // Every choice is checked before the first show is written below. Moving `choiceFor` into the
  // saving loop could leave half a batch behind when a later row is refused.
  const choices = items.flatMap((item) => {
    const decision = decisions?.get(item.source.id) ?? 'skip';
    return decision === 'skip' ? [] : choiceFor(town, item, decision, texts(keys?.get(item.source.id)));
  });
  if (!choices.length) refuse(400, 'Every row is skipped. Choose a decision for at least one.');
  // Rows that create a draft have no show yet and drop out, so several of them do not count as
  // duplicates.
  const used = choices.flatMap(({ show }) => show ?? []);
  if (new Set(used).size < used.length) refuse(400, 'Two rows are set to the same show. Skip one of them.');

  const shows = choices.map(({ source: { id: sourceId, title, date }, show, fields }): ImportedShow => {
    const id = show ?? createDraft(town, account, { title, preferredDates: [date] }).eventId;
    // A new draft starts with the lessons of its preset in its notes.
    const held = productionOf(town, id).notes;
    // The plan was made against blank notes. With held notes “A” and a new line “B”, the field
    // becomes before “A”, after “A”, line break, “B”, so the preset text survives and the undo
    // compares with what was really saved.
    const taken = fields.map((field) =>
      !show && held && field.key === 'notes' ? { ...field, before: held, after: `${held}\n${field.after}` } : field,
    );
    setValues(town, account, id, valuesIn(taken, 'after'), 'Imported from Notion');
    // Taken after `setValues`, so that the import's own changes do not look like later work.
    return { id, sourceId, fields: taken, ...(!show && { madeAs: standingOf(town, id) }) };
  });
  const batch = { id: crypto.randomUUID(), week, end, cutover, shows };
  town.cutovers.set(batch.id, batch);
  auditBatch(town, account, batch, 'moved shows in from Notion');
  return batch;
};

/** Whether anything has been saved about a draft, apart from its own records and the lists of recently opened shows. */
const hasWork = (town: Town, id: string): boolean =>
  repoint(town, 'event', id, '').changes.some(({ store }) => !['productions', 'guides', 'desks'].includes(store));

const undoShow = (town: Town, account: Account, { id, fields, madeAs }: ImportedShow) => {
  const show = town.shows.get(id);
  if (!show || show.mergedInto || productionOf(town, id).state === 'removed')
    return { id, state: 'no longer here', preserved: 0 };
  // Both checks are needed: the standing shows edits to the draft itself, and `hasWork` finds
  // records about it in other stores.
  if (madeAs === standingOf(town, id) && !hasWork(town, id)) {
    changeProduction(town, id, account.id, 'Notion import undone', { state: 'removed' });
    return { id, state: 'draft removed', preserved: 0 };
  }
  const now = valuesOf(town, show);
  // A field goes back only if it still has the value that the import wrote. If the title was left
  // alone and the notes were rewritten, the title is restored and `preserved` is 1.
  const untouched = fields.filter(({ key, after }) => now[key as keyof Values] === after);
  const preserved = fields.length - untouched.length;
  // A draft with later work also keeps its imported values, since their earlier state was mostly
  // blank.
  if (madeAs) return { id, state: 'draft kept with its later work', preserved };
  if (untouched.length) setValues(town, account, id, valuesIn(untouched, 'before'), 'Notion import undone');
  return { id, state: untouched.length ? 'restored' : 'unchanged', preserved };
};

const undoCutover = (town: Town, account: Account, sent: Sent): KeptBatch => {
  const batch = town.cutovers.get(text(sent.id)) ?? refuse(404, 'This import is not among the saved cutovers.');
  if (batch.undo) refuse(409, 'This import was undone already.');
  // One show without a source id is enough to refuse the whole batch, before any show is touched.
  if (!batch.shows.every(({ sourceId }) => sourceId)) refuse(409, 'This import predates field-level undo.');
  // From here on the planner ignores the batch, so its rows are no longer tied to these shows by
  // source id.
  batch.undo = { result: batch.shows.map((show) => undoShow(town, account, show)) };
  auditBatch(town, account, batch, 'undid an import from Notion');
  return batch;
};

/**
 * Rights are checked before the body is read, and the work itself happens inside the callback that
 * `once` gets together with the request id.
 */
const posted = (answer: (town: Town, account: Account, sent: Sent) => object) => async (call: Call) => {
  const { town } = call.var;
  const account = administrator(call);
  const sent = await body(call);
  return call.json(await once(town, account, sent.requestId, () => answer(town, account, sent)));
};

const rowsInRange = (town: Town, _: Account, sent: Sent): { rows: SourceRow[] } => {
  // Days are compared as text, and both ends of the range are included.
  const { week, end } = rangeFrom(sent);
  return { rows: [...town.oldCalendar.values()].filter(({ date }) => date >= week && date <= end) };
};

export const routes = new Hono<Env>()
  .basePath('/workspace/staff/cutover')
  .get('/', (call) => {
    // Called for its refusal only; the account is not needed here.
    administrator(call);
    const { cutovers, clock } = call.var.town;
    // Newest batch first. Each show is cut down to its ids, so the saved field values and `madeAs`
    // stay on the server.
    const history = [...cutovers.values()].reverse().map((batch) => ({
      ...batch,
      shows: batch.shows.map(({ id, sourceId }) => ({ id, sourceId })),
    }));
    return call.json({ today: clock.day(), history } satisfies CutoverView);
  })
  .post('/fetch', posted(rowsInRange))
  .post(
    '/preview',
    posted((town, _, sent) => planFrom(town, sent)),
  )
  .post(
    '/apply',
    posted((...given) => ({ id: applyCutover(...given).id })),
  )
  .post(
    '/undo',
    posted((...given) => ({ id: undoCutover(...given).id })),
  );
