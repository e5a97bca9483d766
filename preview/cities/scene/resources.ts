/** Scene resources for readers and for maintainers. Their drafts and history are stored by the Content Desk. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type {
  ResourceEntry,
  ResourceSave,
  ResourceVenue,
  SceneListPage,
  SceneResource,
  SceneResourceEdit,
  SceneResourceRow,
} from '../../../site/records/scene-listing-records.ts';
import type { Account } from '../../account/people.ts';
import { homeScene } from '../../sample/places.ts';
import { type Call, checkRevision, digest, type Env, oneOf, refuse } from '../../server/http.ts';
import { holds, staff } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { listedShows } from '../../shows/listings.ts';
import { openCase } from '../../staff/cases.ts';
import { type Item, itemsOf, openItem } from '../../staff/content/drafts.ts';
import { blankResource, shaped } from '../../staff/content/shelf.ts';
import { planChange } from '../../staff/content/workflow.ts';
import { chosen, matches, namedPerson } from '../../staff/paging.ts';
import { cityOf, sceneChoices } from '../scenes.ts';
import { filtersOf, knowsScene, listedAmong, listPage, readerOf, replyTo, scenesFor } from './readers.ts';
import {
  freshnessOf,
  isArchiveRecord,
  isResource,
  linkable,
  mayMaintain,
  type Resource,
  resourceKinds,
  topics,
} from './resource-rules.ts';

/**
 * One answer for an unknown id, a story that is no resource and a scene closed to this reader, so
 * a visitor cannot tell from it that a members' page exists.
 */
const gone = 'This resource is not available.';

/** How long a venue's fact counts after it was confirmed. */
const factDays = 180;

/* ---- Lists ---- */

type Listed = [entry: ResourceEntry, state: SceneResourceRow['state'], href: string];

/**
 * `freshnessOf` calls an archive record current. The lists need to tell the two apart, so the
 * record is caught before that.
 */
const stateOf = (town: Town, resource: Resource) =>
  isArchiveRecord(resource) ? 'archive_record' : freshnessOf(town, resource);

/**
 * `isResource` has to come before the sort, which reads the resource block. The latest review
 * comes first.
 */
const published = (town: Town, reader: Account | undefined): Listed[] =>
  [...town.stories.values()]
    .filter(isResource)
    .filter(({ sceneId }) => knowsScene(reader, sceneId))
    .sort((one, other) => other.editorial.resource.reviewedAt.localeCompare(one.editorial.resource.reviewedAt))
    .map((resource) => [resource, stateOf(town, resource), path`#/resources/${resource.id}`]);

/** Last changed first. */
const maintained = (town: Town): Listed[] =>
  itemsOf(town, 'editorial')
    .filter(({ entry }) => entry.editorial?.resource)
    .sort((one, other) => (other.file.history.at(-1)?.at ?? '').localeCompare(one.file.history.at(-1)?.at ?? ''))
    .map(({ id, entry, state }) => {
      // Freshness is judged on the published copy, not on the draft: only the stored story carries
      // the fingerprint to compare with.
      const live = town.stories.get(id) as Resource | undefined;
      // A requested review or a withdrawal outranks freshness. A published resource that is
      // overdue and also under review is listed as `review`; one that was never published and has
      // neither state is a `draft`.
      const held = state === 'review' || state === 'archived' ? state : undefined;
      return [entry as ResourceEntry, held ?? (live ? stateOf(town, live) : 'draft'), path`#/admin/resources/${id}`];
    });

/**
 * Serves both the public and the maintainers' list. The caller picks the entries and adds the
 * states that only its own list can have; an empty status means no filter.
 */
const listOf = (call: Call, all: Listed[], states: string[], notice: string): SceneListPage<SceneResourceRow> => {
  const reader = readerOf(call);
  const filters = filtersOf(call, chosen(call, 'status', ['', 'current', 'needs_review', 'owner_needed', ...states]));
  const rows = all.flatMap(([{ title, body, sceneId, editorial }, state, href]) => {
    const { topic, ownerCredit, reviewedAt, reviewBy } = editorial.resource;
    // An archive record has no maintainer to name, so the editorial credit stands in.
    const owner = state === 'archive_record' ? editorial.curatorCredit : ownerCredit;
    const asked = [
      [filters.topic, topic],
      [filters.scene, sceneId],
      [filters.status, state],
    ];
    // An empty filter lets everything pass. With status `current` and no topic or scene chosen,
    // only the state is compared.
    const isFound =
      matches(filters.q, title, body, owner) && asked.every(([wanted, held]) => !wanted || wanted === held);
    const row = { state, topic, title: title || 'Untitled draft', reviewedAt, reviewBy, href };
    // A row without an owner leaves the field out altogether, as does one in state `owner_needed`:
    // the credited person no longer looks after it. Spreading false or an empty text adds nothing.
    return isFound ? { ...row, ...(owner && state !== 'owner_needed' && { owner }) } : [];
  });
  const canManage = holds(reader, 'content');
  const options = { topics, scenes: scenesFor(call.var.town, reader) };
  // `rows` is already filtered here, so the total counts the matches and not the whole collection.
  return { ...listPage(call, rows), notice, filters, options, canManage, canCreate: canManage };
};

/* ---- One resource ---- */

const openResource = (town: Town, reader: Account | undefined, id: string): Resource => {
  // Both the page and the corrections go through this lookup, so nobody can send a correction to a
  // resource they may not read.
  const story = town.stories.get(id);
  return story && isResource(story) && knowsScene(reader, story.sceneId) ? story : refuse(404, gone);
};

/**
 * Derived from the content, so there is no counter to keep. Title, text, credit and the editorial
 * block count; a new scene or responsible editor does not, and a correction begun before such a
 * change is still accepted.
 */
const versionOf = ({ title, body, credit, editorial }: Resource): string =>
  digest([title, body, credit, editorial]).slice(0, 20);

const venuesOf = (town: Town, reader: Account | undefined, ids: string[]): ResourceVenue[] =>
  ids.flatMap((id) => {
    const venue = town.venues.get(id);
    // Publication may have let an older link stand, so each venue is tested again at every reading
    // and dropped silently if it fails. A venue without a scene counts as part of the home scene.
    if (!venue || !linkable.venue(town, id) || !knowsScene(reader, venue.sceneId ?? homeScene)) return [];
    const facts = Object.entries(venue.guide).map(([key, { state, detail, confirmed }]) => {
      // A fact confirmed exactly 180 days ago still counts; at 181 days it is stale. Its state is
      // still sent, but the detail is blanked.
      const stale = confirmed < town.clock.day(-factDays);
      return [key, { state, detail: stale ? '' : detail, stale }];
    });
    // Only the neighborhood and the municipality are copied out. Passing `venue.location` on whole
    // would publish whatever else it holds.
    const { neighborhood: generalArea, municipality } = venue.location;
    // With no facts this is false, and the spread below then adds no `guide` field.
    const guide = facts.length > 0 && { guide: Object.fromEntries(facts) };
    return { id, name: venue.name, generalArea, location: { municipality }, ...guide };
  });

const viewOf = (town: Town, reader: Account | undefined, resource: Resource): SceneResource => {
  const { id, title, body, credit, editorial } = resource;
  const { topic, ownerCredit, reviewedAt, reviewBy, sources, artistIds, venueIds } = editorial.resource;
  // Uses `freshnessOf` and not `stateOf`, so an archive record reads as `current` on its own page.
  const state = freshnessOf(town, resource);
  return {
    id,
    title,
    body,
    topic,
    reviewedAt,
    reviewBy,
    sources,
    kind: editorial.kind,
    version: versionOf(resource),
    ...(state !== 'owner_needed' && { owner: ownerCredit }),
    contributor: credit,
    editorialCredit: editorial.curatorCredit,
    reviewContext: editorial.criteria,
    scene: { name: cityOf(town, resource.sceneId) },
    freshness: { state },
    venues: venuesOf(town, reader, venueIds),
    artists: artistIds
      .filter((id) => linkable.artist(town, id))
      .map((id) => ({ id, name: town.bands.get(id)?.name ?? '' })),
    events: listedAmong(town, reader, editorial.eventIds).map(({ id, title, date }) => ({ id, title, date })),
    notice: 'Written by people of the scene. For tonight’s details, the venue’s and the show’s own pages come first.',
    canCorrect: Boolean(reader),
    canManage: holds(reader, 'content'),
  };
};

/* ---- Maintaining one ---- */

const openDraft = (town: Town, id: string): Item => {
  const item = openItem(town, 'editorial', id);
  // An item that does not exist yet passes, because new resources are started through the same
  // addresses. An existing editorial item without a resource block is refused.
  return item.entry.editorial?.resource || !item.exists ? item : refuse(404, gone);
};

/**
 * Gives an existing item back unchanged and fills in the starting values for a new one: a guide on
 * `first_show` in the home scene. The responsible editor starts empty, and `checkUpkeep` insists
 * on one before a guide can be published.
 */
const entryOf = ({ entry, exists }: Item): ResourceEntry => {
  const held = entry as ResourceEntry;
  // Spreads `blankResource` into a new object, so that the topic is not written into the shared
  // blank.
  const editorial = { ...held.editorial, kind: 'guide', resource: { ...blankResource, topic: topics[0] ?? '' } };
  return exists ? held : { ...held, sceneId: homeScene, resourceOwnerId: '', editorial };
};

/**
 * The order of the tests decides the wording: new, then unpublished, then published. An
 * unpublished draft under review reads “A private draft: only editors can read it. A review was
 * requested.”
 */
const noticeOf = ({ published, hasDraft, exists, state }: Item): string => {
  if (!exists) return 'Nothing becomes public until you preview and confirm its publication.';
  const asked = state === 'review' ? ' A review was requested.' : '';
  if (!published) return `${state === 'archived' ? 'Withdrawn' : 'A private draft'}: only editors can read it.${asked}`;
  return `${hasDraft ? 'Published. The changes saved here are private until they are published.' : 'Published as it stands here.'}${asked}`;
};

/**
 * Sorts the given array in place, so callers must pass one of their own. Both uses here hand over
 * a fresh `flatMap` result.
 */
const byName = <Named extends { name: string }>(all: Named[]): Named[] =>
  all.sort((one, other) => one.name.localeCompare(other.name));

const editOf = (town: Town, item: Item): SceneResourceEdit => {
  // Offers only what `checkLinks` would accept as a new link. An older link that has stopped being
  // public can therefore be in the entry and missing from the choices.
  const named = (store: Map<string, { id: string; name: string }>, kind: keyof typeof linkable) =>
    byName([...store.values()].flatMap(({ id, name }) => (linkable[kind](town, id) ? { id, name } : [])));
  const editors = [...town.accounts.keys()].filter((id) => mayMaintain(town, id));
  // The editorial block is split off because it is sent for existing items only. The starting
  // values of a new one are not lost: `planResource` calls `entryOf` again and merges them in.
  const { editorial, ...entry } = entryOf(item);
  return {
    id: item.id,
    version: item.version,
    notice: noticeOf(item),
    entry: { ...entry, ...(item.exists && { editorial }) },
    history: item.file.history.toReversed().map(({ action, at, reason }) => ({ action, at, reason })),
    options: {
      kinds: Object.entries(resourceKinds),
      topics,
      scenes: sceneChoices(town),
      owners: byName(editors.flatMap((id) => namedPerson(town, id) ?? [])),
      artists: named(town.bands, 'artist'),
      venues: named(town.venues, 'venue'),
      events: listedShows(town)
        .sort((one, other) => other.date.localeCompare(one.date))
        .map(({ id, title, date }) => ({ id, title: `${title} / ${dayLabel(date)}` })),
    },
  };
};

export const planResource = (town: Town, actor: Account, id: string, sent: Partial<ResourceSave>) => {
  const item = openDraft(town, id);
  // Checked before the merge below. Otherwise fields that the sender left out would be filled from
  // a version they have not seen.
  checkRevision(sent.version, item.version, 'Somebody else changed this resource.');
  const intent = oneOf(['save', 'review', 'publish', 'archive'], sent.intent, 'Choose what to do with this resource.');
  const held = entryOf(item);
  // Sent fields win over held ones, level by level. This makes a new object, so the assignment on
  // the next line does not alter the stored draft's block.
  const editorial = { ...held.editorial, ...sent.entry?.editorial };
  // Needed because the spread above replaces the resource block whole. If only `reviewBy` is sent,
  // the held topic and sources survive here; a sent list still replaces the held list entirely.
  editorial.resource = { ...held.editorial.resource, ...editorial.resource };
  const entry = shaped(item.shelf.blank, { ...held, ...sent.entry, editorial }) as ResourceEntry;
  // Title and format are all a draft has to have. The stricter demands sit in `publishResource`,
  // so unfinished work can be saved.
  if (!entry.title) refuse(400, 'Give the resource a title.');
  oneOf(Object.keys(resourceKinds), entry.editorial.kind, 'Choose the format.');
  // `#/resources/manage` and `#/resources/edit` are addresses of other pages.
  if (!item.exists && /^\W*(manage|edit)\W*$/i.test(entry.title)) refuse(400, 'Give the resource a longer title.');
  // `intent` and `entry` come after `sent` so that the checked intent and the merged entry replace
  // the raw ones.
  const { preview, apply } = planChange(town, item, actor, { ...sent, intent, entry });
  // `apply` is wrapped, not called: planning alone saves nothing. The preview returns the merged
  // entry, so the editor sees the result and not just what they sent.
  return { preview: { effect: preview.effect, entry }, apply: () => ({ id: apply() }) };
};

/**
 * Hono tries routes in the order they are registered. `/manage` has to stay above `/:id`, or it
 * would be read as the id of a resource.
 */
export const routes = new Hono<Env>()
  .basePath('/scene-resources')
  .get('/', (call) => {
    const notice = 'What the scene knows, written down: guides, history and interviews, each with a name behind it.';
    return call.json(listOf(call, published(call.var.town, readerOf(call)), ['archive_record'], notice));
  })
  .get('/manage', (call) => {
    // Must come before the list is built, since `maintained` includes private drafts and does not
    // look at the reader.
    staff(call, 'content');
    const notice =
      'Drafts and published resources. One needs review when its day passes or a linked venue or show changes.';
    return call.json(listOf(call, maintained(call.var.town), ['draft', 'review', 'archived'], notice));
  })
  .get('/:id', (call) => {
    const { town } = call.var;
    const reader = readerOf(call);
    return call.json(viewOf(town, reader, openResource(town, reader, call.req.param('id'))));
  })
  .get('/:id/edit', (call) => {
    staff(call, 'content');
    return call.json(editOf(call.var.town, openDraft(call.var.town, call.req.param('id'))));
  })
  .post('/:id/edit', async (call) => {
    const actor = staff(call, 'content');
    // Each call of this plan opens the draft afresh and compares the version again, so a change
    // made between two calls is noticed.
    const plan = (sent: Partial<ResourceSave>) => planResource(call.var.town, actor, call.req.param('id'), sent);
    return call.json(await twoSteps(call, plan));
  })
  .post(
    '/:id/corrections',
    replyTo((town, writer, id) => {
      // `replyTo` compares this version with the one the member sent, and calls `open` only once
      // the text and the version have passed.
      const resource = openResource(town, writer, id);
      return {
        version: versionOf(resource),
        open: (body) =>
          openCase(town, {
            account: writer.id,
            category: 'information',
            body,
            subject: `Resource correction: ${resource.title}`,
            submittedReference: `scene-resource:${id}`,
            routing: [{ href: path`#/resources/${id}`, label: 'Open the scene resource' }],
          }),
      };
    }),
  );
