/** All stickers: one for every show, and those that staff have defined. */
import type { StickerDefinition } from '../../site/records/sticker-records.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';

/** Ranks of the attendance series: name, colour, material and how many confirmed shows they take. */
const ranks: [tier: string, color: string, material: string, threshold: number][] = [
  ['Iron', '#8a8d94', 'Cast iron', 1],
  ['Copper', '#bf7f58', 'Hammered copper', 3],
  ['Steel', '#a9b4c2', 'Brushed steel', 5],
  ['Bronze', '#c08a4e', 'Bell bronze', 10],
  ['Silver', '#d5d8de', 'Sterling', 20],
  ['Gold', '#d8bd85', 'Gold leaf', 35],
  ['Diamond', '#bfeaf2', 'Stylus diamond', 50],
  ['Ruby', '#d8455f', 'Cut ruby', 75],
  ['Sapphire', '#5d84e0', 'Star sapphire', 100],
  ['Obsidian', '#6d5a86', 'Black glass', 150],
];

const rankSticker = ([tier, color, material, threshold]: (typeof ranks)[number]): StickerDefinition => ({
  id: `attendance-${tier.toLowerCase()}`,
  name: `${tier} regular`,
  description: `Confirmed at ${threshold} ${threshold === 1 ? 'show' : 'shows'}.`,
  series: 'kx-attendance',
  tier: tier.toLowerCase(),
  material,
  criteria: { kind: 'attendance', threshold },
  automatic: true,
  published: true,
  artwork: `/assets/kx-attendance-${tier.toLowerCase()}.svg`,
  color,
});

export const stores = () => ({
  /** The stickers that staff have defined. One with the id of a show's sticker replaces that. */
  stickers: new Map(ranks.map(rankSticker).map((definition) => [definition.id, definition])),
});

const SHOW = 'show-';
export const showStickerId = (show: string): string => SHOW + show;

const rims = ['#c9a274', '#f0e6d2', '#e8a2d8', '#a9c7f2', '#9fd8a4', '#ff9f85', '#ffd75e'];

/**
 * A show's sticker is its flyer, and changes with that. It can be earned until the morning after, while the door is
 * open.
 */
const showSticker = (show: ShowRecord, yesterday: string): StickerDefinition => {
  const { id, title, subtitle, date, flyer } = show;
  const isOver = date < yesterday || !show.published || Boolean(show.mergedInto);
  return {
    id: showStickerId(id),
    name: title,
    ...(subtitle && { description: subtitle }),
    criteria: { kind: 'event', eventId: id },
    automatic: true,
    published: true,
    ...(isOver && { earningState: 'unavailable' as const }),
    ...(show.status === 'cancelled' && { earningState: 'cancelled' as const }),
    artwork: flyer?.src ?? '',
    color: rims[id.length % rims.length] as string,
    ...(flyer?.credit && { artistCredit: { name: flyer.credit } }),
    ...(show.flyerCredit?.name && { artistCredit: { name: show.flyerCredit.name, url: show.flyerCredit.url ?? '' } }),
    event: { date },
  };
};

/** Finds stickers by their id, published or not. */
export const stickerFinder = (town: Town): ((id: string) => StickerDefinition | undefined) => {
  const yesterday = town.clock.day(-1);
  return (id) => {
    const show = id.startsWith(SHOW) ? town.shows.get(id.slice(SHOW.length)) : undefined;
    return town.stickers.get(id) ?? (show && showSticker(show, yesterday));
  };
};

/** Every published sticker. Those of shows are only included from `since` to `until`. */
export const stickerDefinitions = (town: Town, since = '', until = '9'): StickerDefinition[] => {
  const shows = [...town.shows.values()].filter(
    ({ published, teaser, mergedInto, date }) => published && !teaser && !mergedInto && date >= since && date <= until,
  );
  const ids = new Set([...town.stickers.keys(), ...shows.map(({ id }) => showStickerId(id))]);
  const find = stickerFinder(town);
  return [...ids].flatMap((id) => find(id) ?? []).filter(({ published }) => published);
};

/** The stickers that a book shows as still available: the coming weeks' shows, and a missed one for a few days. */
export const offeredStickers = (town: Town): StickerDefinition[] =>
  stickerDefinitions(town, town.clock.day(-7), town.clock.day(15));
