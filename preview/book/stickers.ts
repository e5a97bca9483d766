/** Stickers, and who has earned them. */
import type { EarnedSticker, StickerDefinition } from '../../site/records/sticker-records.ts';
import type { Town } from '../server/town.ts';
import { attendanceOf } from './attendance.ts';

/** Ranks of the attendance series: name, colour and how many confirmed shows they take. */
const ranks: [tier: string, color: string, threshold: number][] = [
  ['Iron', '#8a8d94', 1],
  ['Copper', '#bf7f58', 3],
  ['Steel', '#a9b4c2', 5],
  ['Bronze', '#c08a4e', 10],
  ['Silver', '#d5d8de', 20],
  ['Gold', '#d8bd85', 35],
  ['Diamond', '#bfeaf2', 50],
  ['Ruby', '#d8455f', 75],
  ['Sapphire', '#5d84e0', 100],
  ['Obsidian', '#6d5a86', 150],
];

const rankStickers: StickerDefinition[] = ranks.map(([tier, color, threshold]) => ({
  id: `attendance-${tier.toLowerCase()}`,
  name: `${tier} regular`,
  description: `Confirmed at ${threshold} ${threshold === 1 ? 'show' : 'shows'}.`,
  series: 'kx-attendance',
  tier: tier.toLowerCase(),
  criteria: { kind: 'attendance', threshold },
  automatic: true,
  published: true,
  artwork: `/assets/kx-attendance-${tier.toLowerCase()}.svg`,
  color,
}));

/** Every show that hung up a flyer has a sticker of it. */
const showStickers = (town: Town): StickerDefinition[] =>
  [...town.shows.values()]
    .filter((show) => show.published && !show.teaser && show.flyer)
    .map((show) => ({
      id: `show-${show.id}`,
      name: show.title,
      criteria: { kind: 'event', eventId: show.id },
      automatic: true,
      published: true,
      ...(show.status === 'cancelled' && { earningState: 'cancelled' as const }),
      artwork: show.flyer?.src ?? '',
      color: '#c9a274',
      event: { date: show.date },
    }));

export const stickerDefinitions = (town: Town): StickerDefinition[] => [...rankStickers, ...showStickers(town)];

/** A member's book: the stickers that their confirmed shows have earned them. */
export const bookOf = (town: Town, account: string): EarnedSticker[] => {
  const attended = attendanceOf(town, account);
  const byShow = new Map(attended.map(({ show, at }) => [show, at]));
  const oldestFirst = attended.toReversed();
  return stickerDefinitions(town).flatMap((definition) => {
    const { eventId = '', threshold = 0 } = definition.criteria;
    const earned = eventId ? byShow.get(eventId) : oldestFirst[threshold - 1]?.at;
    return earned ? [{ id: definition.id, definition, earned }] : [];
  });
};
