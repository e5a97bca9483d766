/** The routes of the Content Desk. */

import { Hono } from 'hono';
import { factKeys, isTextFact, venueFactLabels } from '../../../site/pages/shared/venue-facts.ts';
import type { RemoteChoices } from '../../../site/records/choice-records.ts';
import type {
  ContentBulkChange,
  ContentChange,
  ContentEntry,
  ContentFilters,
  ContentList,
  ContentListRow,
} from '../../../site/records/content-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import type { Account } from '../../account/people.ts';
import { sceneChoices } from '../../cities/scenes.ts';
import { type Call, checkRevision, type Env, oneOf, refuse, text } from '../../server/http.ts';
import { staff } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { type ChoiceType, choicesOf, offers } from './choices.ts';
import { type Item, itemOf, itemsOf, nameOf, openHere, shelfOf } from './drafts.ts';
import { planChange } from './workflow.ts';

/**
 * Answers the requests of the Content Desk: picker choices, the list of a section, one record, and
 * changes to one record or to several. Each handler checks the staff right before it reads
 * anything. Reading turns an item from the drafts module into a list row or a full entry, both of
 * which carry a version. A change sends that version back, is refused if the record has moved on,
 * and becomes a plan: a preview to show and an `apply` function that does the work once `twoSteps`
 * calls it.
 */
const rowsOnPage = 20;
const choicesOnPage = 6;

/**
 * Page numbers start at 1, and a number out of range is moved into it, not refused. With 45 rows
 * at 20 to a page, page 9 becomes page 3, which holds the last 5 rows and has no more after it.
 */
const pageOf = <Row>(call: Call, rows: Row[], length: number) => {
  // Text that is not a number gives NaN, which falls back to page 1, as 0 does.
  const asked = Math.trunc(Number(call.req.query('page'))) || 1;
  // The outer `max` matters for an empty list: it has 0 pages, yet its number must still be 1.
  const number = Math.max(1, Math.min(asked, Math.ceil(rows.length / length)));
  const items = rows.slice((number - 1) * length, number * length);
  return { items, number, total: rows.length, more: rows.length > number * length };
};

/**
 * Each word of the search must occur somewhere in the joined words, in any order and even inside a
 * longer word: `red bar` finds `bar infrared`. A blank search leaves only empty pieces, which
 * every text contains, so it passes.
 */
const mentions = (search: string, ...words: (string | undefined)[]): boolean => {
  const held = fold(words.join(' '));
  return fold(search)
    .split(/\s+/)
    .every((word) => held.includes(word));
};

/**
 * A summary of up to 140 characters is kept whole; a longer one is cut to 139 and an ellipsis, so
 * it too ends at 140. A shelf whose rows have no date, such as venues, gets an empty one.
 */
const rowOf = (town: Town, item: Item): ContentListRow => {
  const { id, entry, shelf, file, state, published, hasDraft, version } = item;
  const { date = '', summary } = shelf.row(town, entry, id);
  const resourceHref = shelf.editorOf?.(id, entry);
  return {
    id,
    date,
    state,
    published,
    hasDraft,
    version,
    ...(resourceHref && { resourceHref }),
    title: nameOf(entry) || 'Untitled draft',
    source: item.provider,
    summary: summary.length > 140 ? `${summary.slice(0, 139)}…` : summary,
    scheduleFailure: file.scheduleFailure ?? '',
    scheduledAt: file.schedule?.at ?? '',
  };
};

/**
 * The item stays beside its row because filtering by scene and sorting by last change need details
 * that the row leaves out.
 */
type Listed = { row: ContentListRow; item: Item };

/** The date that a row is sorted by: that of its show, otherwise that of its last change at this desk. */
const ageOf = ({ row, item }: Listed): string => row.date || (item.file.history.at(-1)?.at ?? '');

const orders: Record<string, (one: Listed, other: Listed) => number> = {
  newest: (one, other) => ageOf(other).localeCompare(ageOf(one)),
  oldest: (one, other) => ageOf(one).localeCompare(ageOf(other)),
  title: (one, other) => one.row.title.localeCompare(other.row.title),
};

const listOf = (call: Call, section: string): ContentList => {
  const { town } = call.var;
  const { q = '', status = '', scene = '', source = '', order: asked = '', from = '', until = '' } = call.req.query();
  // `hasOwn` keeps inherited names such as `constructor` from passing as an order. An unknown
  // order becomes `newest`, and the filters in the answer say so.
  const order = Object.hasOwn(orders, asked) ? asked : 'newest';
  const filters: ContentFilters = { q, status, scene, source, order, from, until };
  const all = itemsOf(town, section).map((item) => ({ item, row: rowOf(town, item) }));
  // An empty filter lets everything through, and both ends of the date range are included. A row
  // without a date fails either end: the empty string sorts before `from` by itself, but it would
  // also sort before `until`, hence the extra test there.
  const passes = ({ row, item }: Listed): boolean =>
    mentions(q, row.id, row.title, row.summary) &&
    [
      [status, row.state],
      [scene, item.shelf.sceneOf?.(town, item.entry) ?? item.entry.sceneId],
      [source, row.source],
    ].every(([wanted, held]) => !wanted || wanted === held) &&
    (!from || row.date >= from) &&
    (!until || (row.date !== '' && row.date <= until));
  const rows = all
    .filter(passes)
    .sort(orders[order])
    .map(({ row }) => row);
  // Taken from the unfiltered rows, so that choosing one source does not remove the others from
  // the picker.
  const sources = [...new Set(all.map(({ row }) => row.source))].sort();
  return {
    ...pageOf(call, rows, rowsOnPage),
    filters,
    scenes: sceneChoices(town),
    sources,
    unfilteredTotal: all.length,
  };
};

const entryOf = (town: Town, item: Item, actor: Account): ContentEntry => {
  const { shelf, id, live, file, before, entry, exists, state, published, version, provider } = item;
  // Venue facts travel inside `entry` only while there is a draft. The published ones go out
  // separately, from `before`, so that a draft can be compared with them.
  const { guide, ...withoutGuide } = entry;
  const fields = file.draft ? entry : withoutGuide;
  const impact = live && shelf.impact?.(town, id);
  return {
    state,
    published,
    version,
    scenes: sceneChoices(town),
    kind: shelf.kind,
    entry: exists ? fields : {},
    source: {
      provider,
      notice: live?.provider
        ? `Imported from ${provider}. A later import may replace the fields that are not protected.`
        : 'Kept by K.X staff and the people who look after it.',
      ...(file.manualFields.length > 0 && { manualFields: file.manualFields }),
      ...(guide && { venueOverride: file.own.manualOverride === true }),
    },
    scheduleFailure: file.scheduleFailure ?? '',
    ...(file.schedule && { scheduledAt: file.schedule.at }),
    links: live ? shelf.links(town, id, published, actor) : [],
    ...(shelf.rule && { current: { ruleVersion: file.ruleVersion } }),
    ...(impact && { impact }),
    history: file.history.toReversed(),
    ...(before.guide && {
      guide: before.guide,
      facts: factKeys.map((key) => [key, venueFactLabels[key], isTextFact(key) ? 'text' : 'boolean']),
    }),
  };
};

/** One change for each selected row: done for all of them, or for none. */
const bulkPlans = (town: Town, section: string, actor: Account, sent: Partial<ContentBulkChange>) => {
  if (shelfOf(section).kind === 'editorial') refuse(400, 'Editorial publications are reviewed individually.');
  const change = oneOf(['scene', 'review', 'archive'], sent.change, 'Choose a bulk action.');
  // Keyed by id, so a row sent twice counts once, with the version that came last.
  const versions = new Map([sent.items ?? []].flat().map((row) => [text(row?.id), row?.version]));
  if (!versions.size || versions.size > rowsOnPage) refuse(400, 'Select at least one record on this page.');
  const entry = change === 'scene' ? { sceneId: text(sent.sceneId) || refuse(400, 'Choose the scene.') } : {};
  // All plans are made before any is applied, so a refusal for the last row still leaves the first
  // one unchanged.
  return [...versions].map(([id, version]) => {
    const item = itemOf(town, section, id);
    // A record that no longer exists is compared with an empty version, so the version that the
    // list gave out does not match.
    checkRevision(
      version,
      item.exists ? item.version : '',
      `${nameOf(item.entry) || id} changed since this list was read.`,
    );
    return planChange(town, item, actor, {
      entry,
      intent: change === 'scene' ? 'save' : change,
      reason: sent.reason ?? '',
    });
  });
};

/**
 * Hono tries routes in the order they are added, so `/options/:type` must stay ahead of
 * `/:section/:id`, which would otherwise take `options` for a section.
 */
export const routes = new Hono<Env>()
  .basePath('/admin/content-desk')
  .get('/options/:type', (call) => {
    const actor = staff(call, 'content');
    const type = oneOf(Object.keys(offers) as ChoiceType[], call.req.param('type'), 'There are no such choices.');
    const { q = '', selected = '' } = call.req.query();
    const all = choicesOf(call.var.town, actor, type);
    // Choices whose label matches come first, then those that match only with the help of their
    // detail. The second filter leaves out the first group, so nothing is offered twice.
    const found = [
      ...all.filter(({ label }) => mentions(q, label)),
      ...all.filter(({ label, detail }) => !mentions(q, label) && mentions(q, label, detail)),
    ];
    const { number, ...page } = pageOf(call, found, choicesOnPage);
    const picked = selected.split(',');
    // The picked choices are looked up among all of them, not among those found, so they keep
    // their names whatever the search or page.
    return call.json({ ...page, selected: all.filter(({ id }) => picked.includes(id)) } satisfies RemoteChoices);
  })
  .get('/:section', (call) => {
    staff(call, 'content');
    return call.json(listOf(call, call.req.param('section')));
  })
  .get('/:section/:id', (call) => {
    const actor = staff(call, 'content');
    const { town } = call.var;
    return call.json(entryOf(town, openHere(town, call.req.param('section'), call.req.param('id')), actor));
  })
  .post('/:section', async (call) => {
    const actor = staff(call, 'content');
    return call.json(
      await twoSteps(call, (sent: Partial<ContentBulkChange>) => {
        const plans = bulkPlans(call.var.town, call.req.param('section'), actor, sent);
        const scope = `Only these records of result page ${Number(sent.filters?.page) || 1} change.`;
        return {
          preview: { count: plans.length, scope, items: plans.map(({ preview }) => preview) },
          apply: () => ({ updated: plans.map(({ apply }) => apply()).length }),
        };
      }),
    );
  })
  .post('/:section/:id', async (call) => {
    const actor = staff(call, 'content');
    const { town } = call.var;
    return call.json(
      await twoSteps(call, (sent: Partial<ContentChange>) => {
        const item = openHere(town, call.req.param('section'), call.req.param('id'));
        // The version is a digest of the published fields, the draft laid over them, the published
        // flag and the length of the history, so a change to any of these since the page was read
        // counts.
        checkRevision(sent.version, item.version, 'Somebody else changed this record.');
        const { preview, apply } = planChange(town, item, actor, sent);
        return { preview, revision: preview.impact, apply: () => ({ id: apply() }) };
      }),
    );
  });
