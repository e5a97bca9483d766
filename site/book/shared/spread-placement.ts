/** Where a sticker lies on a spread. */
import type { StickerPlacement } from '../../records/book-design-records.ts';

const within = (value: unknown, fallback: number, least: number, most: number, steps = 10): number => {
  const given = typeof value === 'number' && Number.isFinite(value) ? value : fallback;
  return Math.round(Math.min(most, Math.max(least, given)) * steps) / steps || 0;
};

/** Missing values come from the entry's position in the list: two columns, leaning apart. */
export const spreadPlacement = (value?: Partial<StickerPlacement>, index = 0): StickerPlacement => ({
  x: within(value?.x, index % 2 ? 72 : 28, 12, 88),
  y: within(value?.y, 18 + 19 * Math.floor(index / 2), 12, 88),
  rotation: within(value?.rotation, index % 2 ? 4 : -4, -180, 180, 1),
  size: within(value?.size, 1, 0.5, 1.6),
});
