/** Where a sticker is filed, what it takes to earn it, and which ones may be shown off. */
import type { EarnedSticker, StickerBook, StickerCategory, StickerDefinition } from '../../records/sticker-records.ts';

/** In the book's order, with their page titles. */
export const categories: Readonly<Record<StickerCategory, string>> = {
  shows: 'Shows',
  attendance: 'Attendance milestones',
  contributions: 'Contributions',
};

export const categoryKeys = Object.keys(categories) as StickerCategory[];

export const isCategory = (key = ''): key is StickerCategory => Object.hasOwn(categories, key);

/** The criteria that count attendance across time, with the noun for what they count. */
export const timeKinds: ReadonlyMap<string, string> = new Map([
  ['month_total', 'verified shows in one calendar month'],
  ['season_total', 'verified shows in one season'],
  ['distinct_months', 'different months with verified attendance'],
  ['distinct_seasons', 'different seasons with verified attendance'],
  ['attendance_years', 'elapsed years between first and latest verified shows'],
  ['annual_series', 'editions of the same annual show series'],
]);

const attendanceKinds = new Map([
  ['attendance', 'verified show check-ins'],
  ['venues', 'different venues with verified check-ins'],
  ['genres', 'different genres across verified shows'],
  ...timeKinds,
]);

export const stickerCategory = ({ criteria, series }: StickerDefinition): StickerCategory => {
  if (criteria?.kind === 'event') return 'shows';
  return series === 'kx-attendance' || attendanceKinds.has(criteria?.kind) ? 'attendance' : 'contributions';
};

export const stickerThreshold = ({ criteria }: StickerDefinition): number => Number(criteria?.threshold) || 1;

const counted = ({ criteria }: StickerDefinition): string => {
  if (criteria?.kind === 'event') return 'verified entry at the linked show';
  if (criteria?.kind === 'contribution')
    return `accepted ${(criteria.contribution || 'contribution').replaceAll('_', ' ')} credits`;
  return attendanceKinds.get(criteria?.kind) ?? 'reviewed credits';
};

/** The requirement sentence under a sticker. */
export const stickerCriteria = (definition: StickerDefinition, value = 0, earned = false): string => {
  const threshold = stickerThreshold(definition);
  const requirement = `${threshold} ${counted(definition)}`;
  if (earned) return `Earned for ${requirement}.`;
  if (definition.earningState === 'cancelled')
    return 'Show cancelled · attendance can no longer be earned for this date.';
  if (definition.earningState === 'unavailable')
    return 'This show is unavailable. No active attendance earning is offered.';
  if (definition.automatic === false) return `Requires staff approval for ${requirement}.`;
  return `${Math.max(0, threshold - value)} remaining · ${value} of ${requirement}.`;
};

/** The fields of an earned sticker that are needed to draw it. */
export type Award = Pick<EarnedSticker, 'id' | 'definition'>;

/** The stickers that can be used on a cover or a spread: published, and no longer sealed. */
export const openedAwards = ({ book = [], unopenedStickers = [] }: StickerBook): EarnedSticker[] => {
  const sealed = new Set(unopenedStickers);
  return book.filter(({ id, definition }) => definition.published !== false && !sealed.has(id));
};
