/** The one private draft of each band and venue page, which its editors change together, field by field. */
import { Hono } from 'hono';
import { changedFields, mergeParts, sameValue } from '../../site/kit/sync/merge.ts';
import type {
  DraftPatch,
  DraftValues,
  FieldConflict,
  SharedEditSnapshot,
} from '../../site/records/shared-edit-records.ts';
import { type Account, cardOf } from '../account/people.ts';
import { ownMedia } from '../posts/media.ts';
import { body, type Call, type Env, member, refuse, revisionFor } from '../server/http.ts';
import { pageRights } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { bandDraft } from './band-draft.ts';
import type { DraftedPage } from './drafted-page.ts';
import { checkLook, lookValues, publishLook } from './page-looks.ts';
import { sharedPage } from './teams.ts';
import { venueDraft } from './venue-draft.ts';

/**
 * What a draft keeps of a snapshot. The other parts, such as the participants, are worked out anew
 * for each answer.
 */
type Held = 'generation' | 'revision' | 'values' | 'versions' | 'authors' | 'externalConflicts';

export interface Draft extends Required<Pick<SharedEditSnapshot, Held>> {
  /** The published page when the draft was last compared with it. */
  published: DraftValues;
  /** When each editor was last heard of, by account. */
  heard: Map<string, number>;
  /** Every upload that was brought into it; its editors may see them. */
  pictures: Set<string>;
}

export const stores = () => ({
  /** By page, as in `artist:<id>`. */
  sharedDrafts: new Map<string, Draft>(),
});

const kinds = new Map([
  ['artist', bandDraft],
  ['venue', venueDraft],
]);
/**
 * An editor who has not been heard of for this long is no longer listed as a participant.
 */
const longestSilence = 20_000;
const longestValue = 60_000;
const currentPage = 'the current page';
const resetMessage = 'This draft was started again from the current page. Review your edits.';

/**
 * Splits "artist:owl-tax" into the rules for bands and "owl-tax". An unknown kind ends the call
 * with a 404.
 */
const kindOf = (page: string): [DraftedPage, id: string] => {
  const [kind = '', id = ''] = page.split(':');
  return [kinds.get(kind) ?? refuse(404, 'This page is not available.'), id];
};

/**
 * The deep copy keeps edits of the draft away from the town's own records.
 */
const pageValues = (town: Town, page: string): DraftValues => {
  const [kind, id] = kindOf(page);
  return structuredClone({ ...kind.values(town, id), ...lookValues(town, page) });
};

const picturesIn = (page: string, values: DraftValues): string[] =>
  [values.photo, values.banner, ...(kindOf(page)[0].pictures?.(values) ?? [])].filter(Boolean).map(String);

/**
 * The revision counts through the whole draft and also becomes the version of the field. At
 * revision 5 a change makes both 6, so a field never gets the same version twice within a
 * generation.
 */
export const setField = (draft: Draft, field: string, value: unknown, author: string): void => {
  draft.values[field] = value;
  draft.versions[field] = ++draft.revision;
  draft.authors[field] = author;
};

/**
 * Replaces the draft that the page may have. The new generation makes patches for the old one
 * fail, while the list of who was heard of carries over. published is a copy, so that setField
 * does not change it too.
 */
export const startDraft = (town: Town, page: string): Draft => {
  const values = pageValues(town, page);
  const draft: Draft = {
    generation: crypto.randomUUID(),
    revision: 1,
    values,
    versions: Object.fromEntries(Object.keys(values).map((field) => [field, 1])),
    authors: {},
    externalConflicts: {},
    published: { ...values },
    heard: town.sharedDrafts.get(page)?.heard ?? new Map(),
    pictures: new Set(picturesIn(page, values)),
  };
  town.sharedDrafts.set(page, draft);
  return draft;
};

/** The draft of a page. Changes that were made to the published page meanwhile are merged, or become conflicts. */
export const draftOf = (town: Town, page: string): Draft => {
  const draft = town.sharedDrafts.get(page) ?? startDraft(town, page);
  const published = pageValues(town, page);
  const outside = Object.entries(changedFields(draft.published, published));
  for (const [field, value] of outside) {
    const drafted = draft.values[field];
    // A three-way merge: the page as last compared, the draft, and the page as it is now.
    const { merged, clashes } = mergeParts(draft.published[field], drafted, value);
    // An earlier conflict is out of date once the page has changed again; the new value may even
    // merge.
    delete draft.externalConflicts[field];
    if (clashes.length) {
      // Sets the same value again to raise its version. A patch that was made before the conflict
      // is then no longer current and cannot clear it unseen.
      setField(draft, field, drafted, draft.authors[field] ?? '');
      draft.externalConflicts[field] = { value, by: currentPage };
    } else if (!sameValue(merged, drafted)) setField(draft, field, merged, currentPage);
  }
  for (const picture of picturesIn(page, published)) draft.pictures.add(picture);
  // Moves the base forward, or the same outside change would be merged again at the next call.
  draft.published = published;
  return draft;
};

export const publishedRevision = (town: Town, page: string): number => revisionFor(pageValues(town, page));

/**
 * A viewer needs the right to edit a page whose draft holds the picture; the right to another page
 * does not help.
 */
export const showsMedia: ShowsMedia = (town, viewer, media) =>
  town.pageUploads.has(media) &&
  [...town.sharedDrafts].some(([page, { pictures }]) => pictures.has(media) && pageRights(town, viewer, page).edit);

/* ---- Calls ---- */

const editing = (call: Call) => {
  const editor = member(call);
  const { town } = call.var;
  const { kind = '', id = '' } = call.req.param();
  const page = `${kind}:${id}`;
  // The page and the rights are checked before draftOf, so a refused call neither starts a draft
  // nor counts as a sign of life.
  if (!kinds.has(kind) || !sharedPage(town, kind, id)) refuse(404, 'This page is not available.');
  if (!pageRights(town, editor, page).edit) refuse(403, 'Page editing needs separate approval.');
  const draft = draftOf(town, page);
  draft.heard.set(editor.id, town.clock.now());
  const answer = (outcome?: Partial<SharedEditSnapshot>) => {
    // Taken when the answer is made, so it includes what the handler has just changed. The three
    // named fields stay on the server.
    const { published, heard, pictures, ...held } = draft;
    // The absolute difference also drops entries from the future, which appear when the clock is
    // set back.
    const participants = [...heard].flatMap(([id, at]) => {
      const account = Math.abs(town.clock.now() - at) < longestSilence && town.accounts.get(id);
      return account ? { id, name: cardOf(town, account).display_name } : [];
    });
    return call.json({
      ...held,
      publishedRevision: publishedRevision(town, page),
      participants,
      ...outcome,
    } satisfies SharedEditSnapshot);
  };
  return { town, editor, page, draft, answer };
};

/**
 * typeof calls both a list and null an object, so these two get names of their own.
 */
const shapeOf = (value: unknown): string => (Array.isArray(value) ? 'list' : value === null ? 'none' : typeof value);

/** Checks new values of a draft. They may be unfinished, but contain nothing that the editor has no right to use. */
const admit = (town: Town, page: string, editor: Account, draft: Draft, changed: DraftValues): void => {
  const [kind, id] = kindOf(page);
  for (const [field, value] of Object.entries(changed)) {
    // hasOwn keeps out names that an object inherits, such as "constructor".
    const fits = Object.hasOwn(draft.values, field) && shapeOf(value) === shapeOf(draft.values[field]);
    if (!fits || JSON.stringify(value).length > longestValue) refuse(400, `The draft cannot take this ${field}.`);
    checkLook(town, page, editor, field, value);
  }
  // Pictures that are already in the draft need no owner check, so editors can keep what another
  // one brought in.
  const added = picturesIn(page, changed).filter((picture) => !draft.pictures.has(picture));
  const isImage = (picture: string) => picture === changed.photo || picture === changed.banner;
  const own = added.filter((picture) => isImage(picture) || !kind.offers?.(town, id, picture));
  // Ownership is checked for all of them before the next loop records one, so a refusal leaves
  // nothing behind.
  for (const picture of own) ownMedia(town, editor, picture);
  for (const picture of own) {
    draft.pictures.add(picture);
    town.pageUploads.add(picture);
  }
};

/** The reason why a draft cannot be kept or published, if there is one. */
const objection = (draft: Draft, sent: Partial<SharedEditSnapshot>): string | undefined => {
  if (sent.generation !== draft.generation) return resetMessage;
  if (Object.keys(draft.externalConflicts).length) return 'Resolve the highlighted shared edits before saving.';
  return undefined;
};

export const routes = new Hono<Env>()
  .basePath('/shared-edit/:kind/:id')
  .get('/', (call) => editing(call).answer())
  .patch('/', async (call) => {
    // The body is read before the draft is looked up. From there on nothing waits, so no other
    // call can change the draft between the check and the write.
    const sent = await body<DraftPatch>(call);
    const { town, editor, page, draft, answer } = editing(call);
    if (sent.generation !== draft.generation) return answer({ ok: false, reset: true, message: resetMessage });
    const changes = Object.entries(sent.changes ?? {});
    // Values that the draft already has drop out. A write that is repeated because its answer was
    // lost therefore meets no conflict with itself.
    const changed = changedFields(draft.values, Object.fromEntries(changes.map(([field, to]) => [field, to?.value])));
    const isCurrent = (field: string) => sent.changes?.[field]?.version === draft.versions[field];
    // Unknown fields are passed over here, because admit refuses them.
    const conflicts = Object.keys(changed)
      .filter((field) => Object.hasOwn(draft.values, field) && !isCurrent(field))
      .map((field): [string, FieldConflict] => [
        field,
        { value: draft.values[field], version: draft.versions[field] ?? 0, by: draft.authors[field] },
      ]);
    if (conflicts.length) return answer({ ok: false, conflicts: Object.fromEntries(conflicts) });
    admit(town, page, editor, draft, changed);
    // Goes through the sent fields, not the changed ones: sending the drafted value again with its
    // current version is a choice too. It must come before setField, which raises the versions.
    for (const [field] of changes) if (isCurrent(field)) delete draft.externalConflicts[field];
    for (const [field, value] of Object.entries(changed))
      setField(draft, field, value, cardOf(town, editor).display_name);
    return answer({ ok: true });
  })
  .post('/retain', async (call) => {
    const sent = await body<SharedEditSnapshot>(call);
    const { draft, answer } = editing(call);
    // Drafts never expire here, so there is nothing to save.
    const message = objection(draft, sent);
    return answer(message ? { ok: false, message } : { ok: true });
  })
  .post('/publish', async (call) => {
    const sent = await body<SharedEditSnapshot>(call);
    const { town, editor, page, draft, answer } = editing(call);
    // True for any other revision, so an editor publishes only the state that was on the screen.
    const isNewer = sent.revision !== draft.revision;
    const message =
      objection(draft, sent) ?? (isNewer && 'Another editor changed the draft. Review it and publish again.');
    if (message) return answer({ ok: false, message });
    const [kind, id] = kindOf(page);
    // If this refuses, the look is not published either and the draft stays as it was.
    kind.publish(town, id, structuredClone(draft.values), editor);
    publishLook(town, page, draft.values);
    // Takes the page as the new base, or draftOf would treat this publication as a change from
    // outside. Where publishing altered a value, the loop brings it back into the draft.
    draft.published = pageValues(town, page);
    for (const [field, value] of Object.entries(changedFields(draft.values, draft.published)))
      setField(draft, field, value, currentPage);
    return answer({ ok: true });
  });
