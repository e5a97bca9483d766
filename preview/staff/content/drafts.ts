/** What the Content Desk keeps beside a public record: its working draft, its state and its history. */

import { mergeFields, sameValue } from '../../../site/kit/sync/merge.ts';
import type { ContentFields, ContentHistoryRow, ContentState } from '../../../site/records/content-records.ts';
import { digest, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { fileOf } from './desk-files.ts';
import { showShelf, venueShelf } from './listing-shelves.ts';
import { benefitShelf, stickerShelf } from './rule-shelves.ts';
import { type Shelf, shaped } from './shelf.ts';
import { galleryShelf, storyShelf } from './story-shelves.ts';

export type AnyShelf = Shelf<ContentFields>;

export const shelves = new Map(
  Object.entries({
    shows: showShelf,
    venues: venueShelf,
    achievements: stickerShelf,
    benefits: benefitShelf,
    galleries: galleryShelf,
    editorial: storyShelf,
  }) as [string, unknown][] as [string, AnyShelf][],
);

export interface DeskFile {
  section: string;
  id: string;
  /** Its id before the draft had a name; pages that are open there still find it. */
  formerId?: string | undefined;
  /** Only what differs from `base` counts, so that an edit made elsewhere is not undone by an older draft. */
  draft?: { base: ContentFields; edited: ContentFields } | undefined;
  state?: 'review' | 'archived' | undefined;
  /** `over` is a digest of the public record at that time: if it changes, nothing is published. */
  schedule?: { at: string; by: string; reason: string; over: string } | undefined;
  scheduleFailure?: string | undefined;
  /** The published values of the shelf's `own` fields. */
  own: ContentFields;
  /** Fields that imports leave alone. */
  manualFields: string[];
  ruleVersion: number;
  /** Oldest first. */
  history: ContentHistoryRow[];
}

export const stores = () => ({
  /** By section and id. */
  deskFiles: new Map<string, DeskFile>(),
});

export const shelfOf = (section: string): AnyShelf => shelves.get(section) ?? refuse(404, 'There is no such section.');

/** A record as the desk sees it, whether or not there is one yet. */
export const itemOf = (town: Town, section: string, id: string) => {
  const shelf = shelfOf(section);
  const live = shelf.live(town, id);
  const file = fileOf(town, section, id);
  const before = shaped(shelf.blank, live && { ...live.entry, ...file.own });
  const entry = file.draft ? mergeFields(file.draft.base, file.draft.edited, before) : before;
  const published = live?.published ?? false;
  const hasDraft = !sameValue(entry, before);
  const held = file.state === 'archived' && published ? undefined : file.state;
  const state: ContentState =
    (file.schedule && 'scheduled') || held || (published && !hasDraft ? 'published' : 'draft');
  // A draft of a merged record is hidden until the merge is undone.
  const isMerged = [...town.merges.values()].some(
    (merge) => merge.state === 'merged' && merge.kind === shelf.kind && merge.source_id === id,
  );
  return {
    shelf,
    section,
    id,
    live,
    file,
    before,
    entry,
    published,
    hasDraft,
    state,
    exists: Boolean(live || (file.draft && !isMerged)),
    provider: live?.provider || (live && !file.history.length ? 'K.X catalog' : 'Content Desk'),
    version: digest([before, entry, published, file.history.length]).slice(0, 20),
  };
};

export type Item = ReturnType<typeof itemOf>;

export const nameOf = ({ name, title }: ContentFields): string => name || title || '';

export const itemsOf = (town: Town, section: string): Item[] => {
  const drafted = [...town.deskFiles.values()].flatMap((file) => (file.section === section ? file.id : []));
  return [...new Set([...shelfOf(section).ids(town), ...drafted])]
    .map((id) => itemOf(town, section, id))
    .filter(({ exists }) => exists);
};

/** The record that an address names, or a refusal; `new` is a blank one. */
export const openItem = (town: Town, section: string, id: string): Item => {
  const renamed = [...town.deskFiles.values()].find((file) => file.section === section && file.formerId === id);
  const item = itemOf(town, section, renamed?.id ?? id);
  return item.exists || id === 'new' ? item : refuse(404, 'This content is no longer available.');
};

/** Like `openItem`, but refuses scene resources: they have an editor of their own. */
export const openHere = (town: Town, section: string, id: string): Item => {
  const item = openItem(town, section, id);
  return item.entry.editorial?.resource
    ? refuse(404, 'This is a scene resource. It is edited under Scene resources & history.')
    : item;
};
