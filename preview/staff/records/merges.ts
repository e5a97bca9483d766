/** Merging two records into one. A merge is a list of changed rows, so that it can be shown first and undone later. */
import { isDeepStrictEqual } from 'node:util';
import { sameValue } from '../../../site/kit/sync/merge.ts';
import type { MergeJournalEntry, MergePreview, RecordKind, ReviewState } from '../../../site/records/merge-records.ts';
import type { Account } from '../../account/people.ts';
import { showStickerId } from '../../book/sticker-catalogue.ts';
import { teamsJoined } from '../../pages/access/merged-teams.ts';
import { confirmedShows } from '../../pages/band-workspace.ts';
import { photoJoined } from '../../pages/page-looks.ts';
import { billRenamed, guestRenamed, renamedFrom, setRenamed } from '../../pages/renamed-band.ts';
import { withGuests } from '../../production/guide/guest-list.ts';
import { digest, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { type Identity, kinds } from './identities.ts';
import { type RowChange, type RowOf, repoint, rowsOf, type StoreName, type Tables } from './relations.ts';

export interface StoredMerge extends MergeJournalEntry {
  changes: RowChange[];
  /** Made in Crew HQ, where those who run the show can undo it. */
  inProduction?: boolean;
}

/** Oldest first. */
export const stores = () => ({ merges: new Map<string, StoredMerge>() });

export const recovery =
  'This merge can be undone under “Merge history and recovery” for as long as none of the records that it changes is edited again.';

export type Merging = Pick<ReviewState, 'kind' | 'keepId' | 'mergeId' | 'choices'>;

type Fields = Record<string, unknown>;

export const bothOf = (town: Town, { kind, keepId, mergeId }: Merging): [Identity, Identity] => {
  if (!keepId || !mergeId || keepId === mergeId) refuse(400, 'Choose two different records.');
  const all = kinds[kind].all(town);
  const find = (wanted: string) =>
    all.find(({ id }) => id === wanted) ?? refuse(409, 'One of these records was merged or removed in the meantime.');
  return [find(keepId), find(mergeId)];
};

const withheld = 'Private. After the merge the address is withheld, whichever record is used.';

/** The combined record, and the fields in which the two differ. */
const joined = (kind: RecordKind, keep: Fields, merge: Fields, choices: Merging['choices']) => {
  const { fields, lists } = kinds[kind];
  const record = { ...keep };
  const conflicts: MergePreview['conflicts'] = [];
  for (const field of [...Object.keys(fields), ...lists]) {
    const combined = lists.includes(field);
    const none = combined ? [] : '';
    const kept = keep[field] ?? none;
    const other = merge[field] ?? none;
    if (sameValue(kept, other)) continue;
    conflicts.push({ field, keep: kept, merge: other, combined });
    if (combined) record[field] = [...new Set([kept, other].flat())];
    else if (choices[field] === 'merge') for (const one of [field, ...(fields[field] ?? [])]) record[one] = merge[one];
  }
  // A page without a photo takes that of the other.
  if (!keep.photoUrl && merge.photoUrl) record.photoUrl = merge.photoUrl;
  if (kind !== 'artist') {
    // The name that is dropped becomes an alias, so that people still find the record by it.
    const name = kind === 'event' ? 'title' : 'name';
    const names = new Set([record.aliases ?? [], keep[name], merge[name]].flat());
    record.aliases = [...names].filter((one) => one !== record[name]);
  }
  if (kind === 'venue' && (keep.addressPrivate || merge.addressPrivate)) {
    Object.assign(record, { address: '', addressPrivate: true });
    const address = conflicts.find(({ field }) => field === 'address');
    if (address) for (const side of ['keep', 'merge'] as const) address[side] ||= withheld;
  }
  return { record, conflicts };
};

/** Changes the copies that shows have of their venue's name and of whether its address is private. */
const showsFollowing = (town: Town, { keepId, mergeId }: Merging, { name, addressPrivate }: Fields): RowChange[] =>
  [...town.shows.values()]
    .filter(({ venueId }) => venueId === keepId || venueId === mergeId)
    .map((before): RowChange => {
      const after = { ...before, venueId: keepId, venue: name, ...(addressPrivate === true && { addressPrivate }) };
      return { store: 'shows', key: before.id, before, after };
    })
    .filter(({ before, after }) => !sameValue(before, after));

/** A change of a row, on top of what is planned for it already. */
const follow = <Store extends StoreName>(
  town: Town,
  planned: RowChange[],
  store: Store,
  key: string,
  changed: (row: RowOf<Store>) => RowOf<Store>,
): void => {
  const known = planned.find((change) => change.store === store && change.key === key);
  const before = known ? known.after : rowsOf(town, store).get(key);
  const after = before && changed(before as RowOf<Store>);
  if (sameValue(before, after)) return;
  if (known) known.after = after;
  else planned.push({ store, key, before, after });
};

/** Changes the band's name in its shows and their plans. */
const namesFollowing = (
  town: Town,
  { keepId, mergeId }: Merging,
  before: string[],
  name: string,
  planned: RowChange[],
): void => {
  const renamed = renamedFrom(before, name);
  for (const key of town.partners.keys())
    follow(town, planned, 'partners', key, (partner) => ({ ...partner, band: renamed(partner.band) }));
  for (const { id, artistIds } of town.shows.values())
    if (artistIds.includes(keepId) || artistIds.includes(mergeId))
      follow(town, planned, 'shows', id, (show) => billRenamed(town, show, before, renamed));
  for (const { id } of [keepId, mergeId].flatMap((band) => confirmedShows(town, band))) {
    follow(town, planned, 'runsOfShow', id, (kept) => ({
      ...kept,
      rows: kept.rows.map((row) => setRenamed(row, renamed)),
    }));
    follow(town, planned, 'guides', id, (guide) => withGuests(guide, (row) => guestRenamed(row, renamed)));
  }
};

/** The sticker of a merged show has no attendance behind it any more, so it stays as one that staff gave. */
const stickersKept = (town: Town, show: string, actor: Account): RowChange[] =>
  [...town.awards]
    .filter(([, { sticker, reversed }]) => sticker === showStickerId(show) && !reversed)
    .map(([key, before]) => ({ store: 'awards', key, before, after: { by: actor.id, ...before } }));

export const planMerge = (town: Town, merging: Merging, actor: Account, tables?: Tables) => {
  const { kind, keepId, mergeId, choices } = merging;
  const { store, plays } = kinds[kind];
  const [keep, merge] = bothOf(town, merging);
  const [kept, merged] = [keepId, mergeId].map((id) => rowsOf(town, store).get(id)) as [Fields, Fields];
  const { record, conflicts } = joined(kind, kept, merged, choices);
  const related = repoint(town, kind, mergeId, keepId, tables);
  const gone = kind === 'event' ? { ...merged, mergedInto: keepId, published: false, publication: 'draft' } : undefined;
  const changes: RowChange[] = [
    { store, key: keepId, before: kept, after: record },
    ...related.changes.filter((change) => kind !== 'venue' || change.store !== 'shows'),
    ...(kind === 'venue' ? showsFollowing(town, merging, record) : []),
    ...(kind === 'event'
      ? stickersKept(town, mergeId, actor)
      : [teamsJoined, photoJoined].flatMap((join) => join(town, `${kind}:${keepId}`, `${kind}:${mergeId}`))),
    { store, key: mergeId, before: merged, after: gone },
  ];
  if (kind === 'artist') {
    const names = [kept.name, merged.name].map(String);
    namesFollowing(town, merging, names, String(record.name), changes);
  }
  const showsOf = (id: string) =>
    [...town.shows.values()]
      .filter((show) => !show.mergedInto && plays(show, id))
      .sort((one, other) => other.date.localeCompare(one.date))
      .map(({ id, title, date }) => ({ id, title, date }));
  const preview: MergePreview = {
    keep,
    merge,
    relatedShows: { keep: showsOf(keepId), merge: showsOf(mergeId) },
    linked: { keep: repoint(town, kind, keepId, mergeId).counts, merge: related.counts },
    counts: { ...related.counts, content: (related.counts.content ?? 0) + 2 },
    collisions: related.collisions,
    conflicts,
    recovery,
    token: digest([actor.id, changes]),
  };
  return { preview, changes };
};

/** Writes a row without notifying anybody: a merge does not count as an edit of a show. */
const write = (town: Town, { store, key }: RowChange, row: unknown): void => {
  const show = store === 'shows' && town.shows.get(key);
  const next = structuredClone(row) as ShowRecord;
  // A higher revision, so that an editor opened earlier cannot save the old record again.
  if (show) town.shows.set(key, { ...next, viewRevision: Math.max(show.viewRevision, next.viewRevision) + 1 });
  else if (row === undefined) rowsOf(town, store).delete(key);
  else rowsOf(town, store).set(key, next);
};

export const applyMerge = (town: Town, merging: Merging, changes: RowChange[], reason: string): StoredMerge => {
  const id = crypto.randomUUID();
  const merge: StoredMerge = {
    id,
    reason,
    kind: merging.kind,
    source_id: merging.mergeId,
    target_id: merging.keepId,
    state: 'merged',
    created: town.clock.stamp(),
    changes: structuredClone(changes),
  };
  town.merges.set(id, merge);
  for (const change of changes) write(town, change, change.after);
  return merge;
};

/** A row without `viewRevision`, which the merge raises. Any other difference is a later change. */
const substance = (row: unknown): unknown => {
  const { viewRevision, ...rest } = Object(row) as Fields;
  return row && rest;
};

/** Undoing a merge must not bring back records of an account that was removed. */
const isOfRemovedAccount = (town: Town, row: unknown): boolean => {
  const { account } = Object(row) as Fields;
  return typeof account === 'string' && account !== '' && !town.accounts.has(account);
};

/**
 * Rows of these stores change without an edit, as when somebody opens a show or acts as another page. Undoing a merge
 * leaves such rows as they are now.
 */
const changeUnasked: StoreName[] = ['desks', 'identityChoices', 'measured'];

export const undoMerge = (town: Town, merge: StoredMerge): void => {
  if (merge.state !== 'merged') refuse(409, 'This merge has been undone already.');
  const isAsLeft = ({ store, key, after }: RowChange) =>
    isDeepStrictEqual(substance(rowsOf(town, store).get(key)), substance(after));
  const changes = merge.changes.filter((change) => !changeUnasked.includes(change.store) || isAsLeft(change));
  if (!changes.every(isAsLeft)) refuse(409, 'These records changed after the merge, so it can no longer be undone.');
  for (const change of changes.toReversed())
    if (!isOfRemovedAccount(town, change.before)) write(town, change, change.before);
  merge.state = 'undone';
};
