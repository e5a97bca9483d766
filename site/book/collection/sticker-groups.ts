/** Which stickers are on a category page, in which groups and in which order. */
import type { BookBrowsing } from '../../records/book-design-records.ts';
import type { Catalog } from '../../records/catalog-records.ts';
import type { EarnedSticker, StickerBook, StickerCategory, StickerDefinition } from '../../records/sticker-records.ts';
import { stickerCategory, stickerThreshold, timeKinds } from '../shared/sticker-rules.ts';

/**
 * A row stands either for an opened sticker or for one that can still be earned. `stickerRows`
 * builds the rows and `stickerGroups` filters, groups and sorts them.
 */
export interface StickerRow extends Pick<EarnedSticker, 'id' | 'definition' | 'creditLabel'> {
  /**
   * Missing or empty means not earned yet. Filter and row order both test it for truth, so an
   * empty string counts as unearned.
   */
  earned?: string;
  /** The owner's progress towards it. */
  value?: number;
}

/**
 * Either list may be missing and then counts as empty. `stickerRows` reads the achievements,
 * `stickerGroups` the events.
 */
type Known = Partial<Pick<Catalog, 'achievements' | 'events'>>;

/**
 * Gives 1, 0 or -1 by plain character order, not by the rules of a language. That suits dates that
 * start with the year: '2024' against '2023' gives 1 - 0 = 1. An undefined value becomes '' and so
 * comes before any text.
 */
const compare = (one = '', other = ''): number => Number(one > other) - Number(one < other);

/**
 * Returns a new array and leaves the book as it was. Any `sort` other than 'oldest' means newest
 * first. The direction applies to the date alone, so stickers with the same date follow their ids
 * upwards in both orders, and the result does not depend on the order of the input.
 */
export const sortedBook = (book: readonly EarnedSticker[] = [], sort = 'newest'): EarnedSticker[] =>
  book.toSorted(
    (one, other) => (sort === 'oldest' ? 1 : -1) * compare(one.earned, other.earned) || compare(one.id, other.id),
  );

/** The stickers whose seal is broken, newest first. */
export const openedStickers = ({ book, unopenedStickers }: StickerBook): EarnedSticker[] => {
  // A book without this list gives an empty set, and then nothing counts as sealed.
  const sealed = new Set(unopenedStickers);
  // Filtering keeps the order, so the result is still newest first.
  return sortedBook(book).filter(({ id }) => !sealed.has(id));
};

/** The owner also sees stickers that can still be earned. A sealed sticker is left out, even as one of those. */
export const stickerRows = (book: StickerBook, owner: boolean, { achievements = [] }: Known = {}): StickerRow[] => {
  // The achievements go before the progress entries on purpose: in the map below, a later row with
  // the same id replaces the earlier one. A bare definition thus gives way to the entry that knows
  // the owner's progress. Visitors start with no rows, so they see opened stickers and nothing
  // else.
  const unearned = owner ? [...achievements.map((definition) => ({ definition })), ...(book.progress ?? [])] : [];
  // A replaced row keeps the place of the first one, so progress entries do not move achievements
  // about.
  const rows = new Map<string, StickerRow>(
    unearned.map((row) => [row.definition.id, { id: row.definition.id, ...row }]),
  );
  // The earned fields go over the row that is already there, so a progress value survives unless
  // the earned sticker has a field of that name. An earned sticker without such a row is added at
  // the end, the newest of them first.
  for (const earned of openedStickers(book)) rows.set(earned.id, { ...rows.get(earned.id), ...earned });
  // `openedStickers` has left the sealed ones out already, but their ids may have come in above as
  // achievements or progress. Without this step the owner would see a sealed sticker as one still
  // to be earned.
  for (const id of book.unopenedStickers ?? []) rows.delete(id);
  return [...rows.values()];
};

/**
 * In these views the groups are years, whatever the category. The other views use the names from
 * `groupNames`.
 */
export const isChronological = (view: string): boolean => ['year', 'scene-all-ages', 'scene-late-slot'].includes(view);

/**
 * These names are the headings on the page and also the keys by which rows and groups are ordered
 * below. Using the constants keeps the places in step when a heading is reworded.
 */
const RANKS = 'General attendance';
const OVER_TIME = 'Attendance across time';
const EXPLORATION = 'Exploration';

/**
 * The order of this list is the order of the groups on the attendance page.
 */
const attendanceGroups = [RANKS, OVER_TIME, EXPLORATION];

/**
 * Names the group of a sticker for the views that are not chronological. Stickers with the same
 * returned name end up together, so these functions alone decide how many groups a category has.
 */
const groupNames: Record<StickerCategory, (definition: StickerDefinition, year: string) => string> = {
  // The year is '' when no date is known for the sticker.
  shows: (_, year) => year || 'Show archive',
  attendance({ series, criteria }) {
    // The series is tested first, so its stickers are ranks whatever kind their criteria have.
    if (series === 'kx-attendance') return RANKS;
    return timeKinds.has(criteria.kind) ? OVER_TIME : EXPLORATION;
  },
  contributions({ criteria }) {
    const { contribution = '' } = criteria ?? {};
    // The prefix gathers the various Discord contributions in one group. A definition without
    // criteria, or with a contribution not named here, falls through to 'Community contributions'.
    if (contribution.startsWith('discord')) return 'Discord';
    if (contribution === 'kx_tv') return 'K.X TV';
    return contribution === 'kx_community_beta' ? 'K.X Community' : 'Community contributions';
  },
};

/**
 * Picks the rows of one category, groups them, sorts within the groups and then sorts the groups.
 * The sorting is done in place, but on arrays made here, so `all` and its order stay untouched.
 * Groups without rows do not appear in the result.
 */
export const stickerGroups = (
  all: readonly StickerRow[],
  category: StickerCategory,
  { view, sort, filter }: BookBrowsing,
  { events = [] }: Known = {},
): [name: string, rows: StickerRow[]][] => {
  const showDates = new Map(events.map(({ id, date }) => [id, date]));
  // Takes the first date that is not empty: the one on the event itself, the one of the known
  // event that the criteria point to, then the day it was earned. An unearned sticker without an
  // event gives ''. The `||` matters, as `??` would stop at an empty date.
  const dateOf = ({ definition: { event, criteria }, earned }: StickerRow): string =>
    event?.date || showDates.get(criteria?.eventId ?? '') || earned || '';
  // The filter names what to keep, so a row is compared with the opposite of its own state: an
  // earned row is dropped for 'progress', an unearned one for 'earned'. With another value both
  // kinds stay.
  const rows = all.filter(
    ({ definition, earned }) => stickerCategory(definition) === category && filter !== (earned ? 'progress' : 'earned'),
  );
  const direction = sort === 'oldest' ? 1 : -1;
  const byYear = isChronological(view);
  const byName = (one: StickerRow, other: StickerRow) => one.definition.name.localeCompare(other.definition.name);

  const rowOrder = (group: string) => (one: StickerRow, other: StickerRow) => {
    // The name settles equal dates and runs from A to Z in both directions, because the direction
    // is applied to the date alone.
    if (byYear) return direction * compare(dateOf(one), dateOf(other)) || byName(one, other);
    // Ranks climb from the lowest threshold to the highest. Neither the chosen sort nor being
    // earned changes that.
    if (group === RANKS) return stickerThreshold(one.definition) - stickerThreshold(other.definition);
    // With equal dates this gives 0, and since sorting is stable the rows keep the order in which
    // they came.
    if (one.earned && other.earned) return direction * compare(one.earned, other.earned);
    // Earned rows go first: for an earned row against an unearned one this is 0 - 1 = -1. Two
    // unearned rows give 0 here and are ordered by name.
    return Number(!one.earned) - Number(!other.earned) || byName(one, other);
  };
  const groupOrder = (one: string, other: string): number => {
    // 'Undated' goes last for both sort directions: against '2024' the first part is 1 - 0 = 1,
    // and the direction is not reached. Two years give 0 there and are compared as text.
    if (byYear) return Number(one === 'Undated') - Number(other === 'Undated') || direction * compare(one, other);
    // The arguments are swapped for a descending order, and `sort` has no say in it.
    if (category === 'shows') return compare(other, one);
    // Contributions keep the order in which their groups first appear.
    return attendanceGroups.indexOf(one) - attendanceGroups.indexOf(other);
  };

  // `Map.groupBy` keeps groups in the order of their first row, which is what the rule for
  // contributions in `groupOrder` relies on.
  const groups = Map.groupBy(rows, (row) => {
    // Dates start with a year of four digits, so '2024-05-01' gives '2024'. A row without a date
    // gives ''.
    const year = dateOf(row).slice(0, 4);
    return byYear ? year || 'Undated' : groupNames[category](row.definition, year);
  });
  for (const [name, members] of groups) members.sort(rowOrder(name));
  return [...groups].sort(([one], [other]) => groupOrder(one, other));
};
