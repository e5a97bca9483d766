/*
 * Checks how stickers fall into groups and what the rank panel says, without a server or a full
 * profile. Small builders make the definitions, with the id doubling as the name, so a whole
 * result can be compared as a short line of ids. The groups are tested on plain data, while the
 * panel is built into real elements and read back.
 */
import { describe, expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { BookBrowsing } from '../../records/book-design-records.ts';
import type { EarnedSticker, StickerBook, StickerCategory, StickerDefinition } from '../../records/sticker-records.ts';
import { attendanceTierMarkup } from './rank-panel.ts';
import { stickerGroups, stickerRows } from './sticker-groups.ts';

const sticker = (id: string, criteria: StickerDefinition['criteria'], more = {}): StickerDefinition => ({
  id,
  name: id,
  criteria,
  automatic: true,
  published: true,
  artwork: '',
  color: '#112233',
  ...more,
});
/**
 * Without a date the third argument is undefined, so the default of sticker applies and the
 * definition has no event at all.
 */
const show = (id: string, date?: string) => sticker(id, { kind: 'event' }, date && { event: { date } });
/**
 * The threshold gives the id, so rank(10) is "r10". The series is needed because the rank panel
 * ignores definitions outside it.
 */
const rank = (threshold: number) =>
  sticker(`r${threshold}`, { kind: 'attendance', threshold }, { series: 'kx-attendance' });
const earned = (definition: StickerDefinition, day = '2025-01-01'): EarnedSticker => ({
  id: definition.id,
  definition,
  earned: `${day}T21:00`,
});

describe('the groups of a category', () => {
  // These four go into the book as progress with a value of 0. Between them they cover a show
  // without a date, one later than every earned show, a rank, and a criterion from another
  // attendance group.
  const unearned = [show('undated'), show('coming', '2025-12-01'), rank(10), sticker('rooms', { kind: 'venues' })];
  const book: StickerBook = {
    book: [
      earned(show('old', '2024-03-01'), '2024-03-01'),
      earned(show('may', '2025-05-01'), '2025-05-01'),
      earned(show('june', '2025-06-01'), '2025-06-01'),
      earned(sticker('months', { kind: 'distinct_months' })),
      ...[5, 1].map((threshold) => earned(rank(threshold))),
    ],
    unopenedStickers: ['r5'],
    progress: unearned.map((definition) => ({ definition, value: 0 })),
  };

  // Each row gives the category, the settings that differ from the defaults, whether the owner is
  // looking, and the groups expected with their ids in order. In the album the unearned "coming"
  // stands last in its year under either order, while the year view places it by its December
  // date. The visitor's row has no unearned stickers.
  test.each<[StickerCategory, Partial<BookBrowsing>, boolean, string]>([
    ['shows', {}, true, 'Show archive: undated | 2025: june may coming | 2024: old'],
    ['shows', { sort: 'oldest' }, true, 'Show archive: undated | 2025: may june coming | 2024: old'],
    ['shows', { view: 'year' }, true, '2025: coming june may | 2024: old | Undated: undated'],
    ['shows', { view: 'year', sort: 'oldest' }, true, '2024: old | 2025: may june coming | Undated: undated'],
    ['shows', { filter: 'progress' }, true, 'Show archive: undated | 2025: coming'],
    ['shows', {}, false, '2025: june may | 2024: old'],
    ['attendance', {}, true, 'General attendance: r1 r10 | Attendance across time: months | Exploration: rooms'],
  ])('%s with %o, for its owner: %s', (category, settings, owner, expected) => {
    // The catalogue also contains the sealed rank, which must stay hidden.
    const rows = stickerRows(book, owner, { achievements: [rank(5)] });
    // The row's settings are spread last so that they override the defaults. In the attendance row
    // the expected ids go from r1 to r10: r5 is unopened, and must not slip back in as an unearned
    // preview from the catalogue.
    const groups = stickerGroups(rows, category, { view: 'album', sort: 'newest', filter: 'all', ...settings });
    expect(groups.map(([name, rows]) => `${name}: ${rows.map(({ id }) => id).join(' ')}`).join(' | ')).toBe(expected);
  });
});

test('the groups of contributions stand in the order of their first rows', () => {
  const rows = ['discord_mod', 'volunteered', 'discord_joined', 'kx_community_beta'].map((contribution) => {
    const definition = sticker(contribution, { kind: 'contribution', contribution });
    return { id: contribution, definition };
  });
  const groups = stickerGroups(rows, 'contributions', { view: 'album', sort: 'newest', filter: 'all' });
  // Four rows make three groups: "discord_joined" joins the group that "discord_mod" opened,
  // although "volunteered" stands between them.
  expect(groups.map(([name]) => name)).toEqual(['Discord', 'Community contributions', 'K.X Community']);
});

describe('the rank panel', () => {
  // The tiers are out of order on purpose, so the panel passes only if it sorts them by threshold
  // itself.
  const tiers = [25, 1, 10].map(rank);
  // Follows the order of the tiers above: top is r25, first is r1 and second is r10.
  const [top, first, second] = tiers.map((tier) => earned(tier)) as [EarnedSticker, EarnedSticker, EarnedSticker];

  // Each row gives the book, the heading, a part of the text, and the rank in the data attribute.
  // With 12 check-ins, r25 is 25 - 12 = 13 away. With an empty book or a reversed r10, the next
  // tier is already reached by count, so its award is pending.
  test.each<[StickerBook, string, string, string | undefined]>([
    [{ book: [] }, 'Attendance Progress', 'award pending', undefined],
    [{ book: [first, second] }, 'r10', '13 more to r25', 'r10'],
    [{ book: [first, second], unopenedStickers: ['r10'] }, 'New rank to open', '13 more to r25', undefined],
    [{ book: [first, { ...second, creditStatus: 'reversed' }] }, 'r1', 'award pending', 'r1'],
    [{ book: [first, second, top] }, 'r25', 'all published tiers collected', 'r25'],
  ])('%#', (book, heading, next, shown) => {
    const panel = built(attendanceTierMarkup({ attendanceTotal: 12, ...book }, tiers)).firstElementChild as HTMLElement;
    expect(panel.querySelector('h3')?.textContent).toBe(heading);
    expect(panel.textContent).toContain(next);
    // The attribute is absent, and so undefined, when no rank is earned or the highest one is
    // still sealed.
    expect(panel.dataset.attendanceRank).toBe(shown);
  });
});
