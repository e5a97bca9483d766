/*
 * Drives the book's routes as signed-in members and compares the answers with the state of a town
 * held in memory. Every test gets a newly opened town, which the routes and the direct calls to
 * the ledger, the awards and the packs share, so a test can change a record and then read the
 * effect through a request. The sample members' books and sharing choices are the starting point,
 * and the expectations depend on them.
 */
import { beforeEach, expect, test } from 'vitest';
import { cosmeticPresets } from '../../site/account/shared/community-cosmetic-presets.ts';
import type { BookDesign, BookSpread } from '../../site/records/book-design-records.ts';
import type { StickerBook } from '../../site/records/sticker-records.ts';
import { visit } from '../../testing/visits.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { openTown, type Town } from '../server/town.ts';
import { grantPack } from './packs.ts';
import { setAttendance } from './participation/ledger.ts';
import { awardSticker, bookOf, sealedOf } from './stickers.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});
/**
 * Makes a new app for each member, but over the same `town`, so what one member changes the next
 * one sees.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  return {
    call,
    // The path can be replaced, so the same helper also reads another member's page. `Required`
    // only quiets the types; a field can still be missing from the answer.
    book: async (path = '/sticker-book') => (await call<Required<StickerBook>>('GET', path)).body,
    design: (action: object) => call<BookDesign>('PUT', '/sticker-book/design', action),
  };
};
const theo = sampleId('theo.l');

test('stickers arrive sealed, stay when their credit is withdrawn, and never come twice', () => {
  const attend = (active: boolean) =>
    setAttendance(town, { account: theo, show: 'quiet-car', active, by: sampleId('sol'), reason: 'The door list.' });
  const credits = () => bookOf(town, theo).map(({ creditStatus }) => creditStatus);
  attend(true);
  expect(sealedOf(town, theo)).toEqual(expect.arrayContaining(['show-quiet-car', 'attendance-iron']));
  // The count after the first attendance is the measure for the rest: a sticker lost on
  // withdrawal, or given again on return, would make the lists differ in length. It also relies on
  // every sticker in this book coming from that one attendance.
  const { length } = credits();
  attend(false);
  expect(credits()).toEqual(Array(length).fill('reversed'));
  attend(true);
  expect(credits()).toEqual(Array(length).fill(undefined));
  const give = () => awardSticker(town, { account: theo, sticker: 'crew', by: sampleId('sol') });
  expect([give(), give()]).toEqual([true, false]);
});

test('a visitor gets nothing sealed and nothing private, and no show without attendance', async () => {
  const own = await (await as('juno.park')).book();
  const visitor = await as('theo.l');
  // The sample book's first spread is shared and its second is not.
  const [shared, kept] = own.bookDesign.spreads ?? [];
  const exported = (spread?: BookSpread) =>
    visitor.call('GET', `/sticker-book/spread-share?username=juno.park&id=${spread?.id}`);
  // Asks afresh each time, so it reflects the sharing set just before. Page and export become one
  // string, so that a leak in any field is found.
  const told = async () =>
    JSON.stringify([await visitor.book('/profiles/juno.park?stickerBook=1&view=book'), await exported(shared)]);
  const visited = await visitor.book('/profiles/juno.park?stickerBook=1&view=book');
  // The owner's list includes sealed stickers, so the visitor's must be shorter by exactly that
  // number.
  expect(visited.book).toHaveLength(own.book.length - own.unopenedStickers.length);
  expect(await told()).toContain('My ears rang');
  expect(await told()).not.toMatch(/Met Sam|How it started|unopenedStickers/);
  expect((await exported(kept)).status).toBe(404);

  expect(await visitor.book('/profiles/vesna.q?stickerBook=1&view=book')).not.toHaveProperty('book');

  const { sharing } = town.profiles.get(sampleId('juno.park')) ?? {};
  // Changes the stored sharing in place. The note disappears along with the show stickers,
  // although the spread itself stays shared.
  Object.assign(sharing ?? {}, { attendance: 'only_you' });
  expect(await told()).not.toMatch(/"show-|My ears rang/);
  Object.assign(sharing ?? {}, { book: 'only_you' });
  expect(await told()).not.toMatch(/bookDesign|The loud year/);
});

test('a granted pack opens every one of its looks, and without it none can be saved', async () => {
  const member = await as('theo.l');
  const plain = (await member.book()).bookDesign;
  for (const { id, book } of cosmeticPresets) {
    const page = { paper: book.paper, view: book.view, categoryEmblem: book.emblem };
    const action = { action: 'customize', cover: book, inside: { ...book, categories: { shows: page } } };
    // Keys and saved design are both cleared for each preset; otherwise keys left by an earlier
    // pack could let the save through, and the comparison with `plain` would fail.
    Object.assign(town.profiles.get(theo) ?? {}, { cosmeticAccess: [] });
    town.bookDesigns.delete(theo);
    expect((await member.design(action)).status, id).toBe(403);
    expect((await member.book()).bookDesign).toEqual(plain);
    grantPack(town, theo, id);
    expect((await member.design({ ...action, preset: id })).status, id).toBe(200);
  }
});

test('what cannot be shown off is refused, and so is an old revision of a spread', async () => {
  const juno = await as('juno.park');
  const {
    bookDesign,
    unopenedStickers: [sealed],
    book,
  } = await juno.book();
  const spread = { action: 'spread', ...(bookDesign.spreads?.[1] as BookSpread) };
  const feature = (featured: unknown[]) => juno.call('PUT', '/profile/featured', { featured });
  // The order matters. The rename in sixth place succeeds and moves the revision on, so the last
  // two, which still carry the old one, get 409.
  const statuses = [
    await feature([sealed]),
    await feature(book.slice(-5).map(({ id }) => id)),
    await juno.design({ action: 'customize', cover: { sticker: sealed } }),
    await juno.design({ ...spread, entries: [{ sticker: sealed }] }),
    // An unavailable sticker may stay on its spread, but cannot be put on another.
    await juno.design({ ...spread, id: '' }),
    await juno.design({ ...spread, name: 'Early days' }),
    await juno.design(spread),
    await juno.design({ ...spread, action: 'delete-spread' }),
  ].map(({ status }) => status);
  expect(statuses).toEqual([400, 400, 400, 400, 400, 200, 409, 409]);
});

test('a spread whose answer was lost is kept once, however it is sent again', async () => {
  const { design } = await as('theo.l');
  const save = async (spread: object) =>
    (await design({ action: 'spread', layout: 'four', ...spread })).body.spreads?.map(({ name }) => name);
  // An empty id asks for a new spread, and `requestId` lets a repeat be recognised: sent again
  // with another name, it renames the spread instead of adding one.
  const first = { id: '', revision: 0, requestId: 'one', name: 'Stubs' };
  expect([await save(first), await save(first)]).toEqual([['Stubs'], ['Stubs']]);
  expect(await save({ ...first, name: 'Old stubs' })).toEqual(['Old stubs']);
  const [stored] = town.bookDesigns.get(theo)?.spreads ?? [];
  // A copy, so it keeps the revision from before the edit. Repeating the same edit is accepted,
  // but different content under that old revision is refused.
  const edit = { ...stored, name: 'All stubs' };
  expect([await save(edit), await save(edit)]).toEqual([['All stubs'], ['All stubs']]);
  expect((await design({ action: 'spread', ...edit, name: 'Too late' })).status).toBe(409);
  // Once the spread has been edited, the first request no longer touches it and adds a second one.
  expect(await save(first)).toEqual(['All stubs', 'Stubs']);
});
