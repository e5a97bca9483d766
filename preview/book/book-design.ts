/** How members' books look, and their spreads. Every saved look is checked against what was granted. */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { Hono } from 'hono';
import { type CosmeticAccess, cosmeticAllowed } from '../../site/account/shared/community-customization.ts';
import {
  type BookOptions,
  bookOptionAllowed,
  coverEmblems,
  coverMaterials,
  coverPlacements,
  noteStyles,
  papers,
  revealStyles,
  spineColors,
  spreadLayouts,
  spreadLimit,
  spreadStickerLimit,
  views,
} from '../../site/book/shared/book-design.ts';
import {
  coverToggleDefaults,
  defaultBookDesign,
  pedalDefaults,
  validPedalValue,
} from '../../site/book/shared/book-paint.ts';
import { noteFontChoices } from '../../site/book/shared/note-looks.ts';
import { spreadPlacement } from '../../site/book/shared/spread-placement.ts';
import { categoryKeys, openedAwards, stickerCategory } from '../../site/book/shared/sticker-rules.ts';
import type { BookDesign, BookDesignAction, BookSpread, SpreadNote } from '../../site/records/book-design-records.ts';
import type { EarnedSticker, StickerCategory } from '../../site/records/sticker-records.ts';
import type { Account } from '../account/people.ts';
import { body, checkRevision, digest, type Env, member, oneOf, refuse, text } from '../server/http.ts';
import { isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import { shownBook } from './stickers.ts';

/**
 * Keeps one design per member and lets its owner change it. A request goes through `changeDesign`,
 * which puts a copy of the design on a desk with the owner's access and opened stickers, runs the
 * one matching action on it, and stores the copy at the end. Each check refuses by throwing, so a
 * refusal on the way leaves the stored design as it was. `takeOffLockedBookLooks` works on the
 * stored design directly, for owners whose access has shrunk.
 */
export type KeptDesign = ReturnType<typeof defaultBookDesign>;

export const stores = () => ({
  /** By member. */
  bookDesigns: new Map<string, KeptDesign>(),
});

/**
 * The default is made for the call and not stored, so changes to it are lost unless the caller
 * puts it in the map.
 */
export const designOf = (town: Town, account: string): KeptDesign =>
  town.bookDesigns.get(account) ?? defaultBookDesign();

/** The design as responses contain it: without an empty list of spreads. */
export const toldDesign = ({ spreads, ...design }: KeptDesign): BookDesign => ({
  ...design,
  ...withoutEmpty({ spreads }),
});

/**
 * `true` stands for everything and is for administrators. A member without a profile has an empty
 * list, which leaves only the looks that need no key.
 */
export const accessOf = (town: Town, account: Account): string[] | true =>
  isAdministrator(account) || (town.profiles.get(account.id)?.cosmeticAccess ?? []);

/** A copy of the design to change, and what its owner has to work with. */
interface Desk {
  /**
   * A copy, so actions may change it step by step before all their checks are done.
   */
  design: KeptDesign;
  access: CosmeticAccess;
  opened: EarnedSticker[];
}

const locked = 'This look is not unlocked for your book.';

/**
 * Two separate refusals: one for a value that is not in the table, one for a known look that the
 * owner has not unlocked. A missing value fails at the first.
 */
const look = ({ access }: Desk, table: BookOptions, value: unknown): string => {
  const known = oneOf(Object.keys(table), value, 'Choose one of the options.');
  return bookOptionAllowed(table, known, access) ? known : refuse(403, locked);
};

/**
 * The choices are already narrowed by access, so an unknown font and a locked one get the same
 * answer.
 */
const font = ({ access }: Desk, value: unknown): string =>
  noteFontChoices(access).find(([id]) => id === value)?.[0] ?? refuse(403, locked);

/**
 * The result is used as a key into the papers, emblems and browsing settings, so a name from a
 * client has to pass here first.
 */
const categoryFrom = (value: unknown): StickerCategory => oneOf(categoryKeys, value, 'Choose a category.');

/** The id of an opened sticker, or none. */
const shownOff = ({ opened }: Desk, id: unknown, category?: StickerCategory): string =>
  id === ''
    ? ''
    : (opened.find((one) => one.id === id && (!category || stickerCategory(one.definition) === category))?.id ??
      refuse(400, 'Choose a sticker that you have opened.'));

/**
 * Anything but an array counts as an empty list, and null items become empty objects, so that the
 * callers can read fields from them. Stickers and standalone notes each have the full limit to
 * themselves.
 */
const listOf = <Item>(value: Item[] | undefined, things: string): Partial<Item>[] => {
  const list = Array.isArray(value) ? value.map((item) => item ?? {}) : [];
  return list.length > spreadStickerLimit ? refuse(400, `A spread holds up to ${spreadStickerLimit} ${things}.`) : list;
};

/**
 * Only a literal `true` shares a note; a missing value or the text "true" does not.
 */
const noteFrom = (desk: Desk, sent: Partial<SpreadNote>): SpreadNote => ({
  text: text(sent.text, 180),
  style: look(desk, noteStyles, sent.style),
  font: font(desk, sent.font),
  shared: sent.shared === true,
});

const checkUnchanged = (held: BookSpread, revision: unknown): void =>
  checkRevision(revision, held.revision, 'This spread was changed elsewhere.');

/** Changed settings of a cover. Refuses unknown ones. */
const settingsFrom = <Changes extends object>(
  changes: Changes | undefined,
  known: object,
  valid: (value: unknown) => boolean,
): Changes | undefined =>
  Object.entries(changes ?? {}).every(([key, value]) => Object.hasOwn(known, key) && valid(value))
    ? changes
    : refuse(400, 'This is not a cover setting.');

/**
 * Read both when a cover is changed and when locked looks are taken off, so a field added here is
 * covered in both places. The cover's sticker is not here, because it depends on opened stickers
 * and not on a table.
 */
const coverTables = {
  material: coverMaterials,
  materialColor: spineColors,
  spine: spineColors,
  placement: coverPlacements,
  emblem: coverEmblems,
};

/** Resets the looks for which the owner has lost the keys. Stickers and notes stay where they are. */
export const takeOffLockedBookLooks = (town: Town, account: Account): void => {
  const design = town.bookDesigns.get(account.id);
  // Without a stored design there is nothing to take off.
  if (!design) return;
  // Reads the access as it is now, so the caller must have changed the profile or the rights
  // before calling.
  const access = accessOf(town, account);
  const plain = defaultBookDesign();
  const { layout, noteStyle, noteFont } = plain.spreadDefaults;
  // Replaces a look only if one is set and no longer allowed. Fields that are unset stay so.
  const takeOff = <Holder>(holder: Holder, field: keyof Holder, table: BookOptions, fallback: string | undefined) => {
    const worn = holder[field];
    if (typeof worn === 'string' && !bookOptionAllowed(table, worn, access))
      Object.assign(holder as object, { [field]: fallback });
  };
  // An empty font is no choice and is kept; a locked one falls back to the default.
  const wearable = (font: string) => (!font || noteFontChoices(access).some(([id]) => id === font) ? font : noteFont);
  for (const [field, table] of Object.entries(coverTables) as [keyof typeof coverTables, BookOptions][])
    takeOff(design.cover, field, table, plain.cover[field]);
  for (const category of categoryKeys) {
    takeOff(design.papers, category, papers, plain.papers[category]);
    takeOff(design.categoryEmblems, category, coverEmblems, 'none');
    // Without browsing settings for the category this works on a throwaway object. A locked view
    // is cleared, while the order and the filter stay.
    takeOff(design.browsing[category] ?? {}, 'view', views, undefined);
  }
  takeOff(design, 'reveal', revealStyles, plain.reveal);
  takeOff(design.spreadDefaults, 'layout', spreadLayouts, layout);
  takeOff(design.spreadDefaults, 'noteStyle', noteStyles, noteStyle);
  design.spreadDefaults.noteFont = wearable(design.spreadDefaults.noteFont);
  for (const spread of design.spreads) {
    // A snapshot, because the steps below change the spread in place and do not report whether
    // they did.
    const before = JSON.stringify(spread);
    takeOff(spread, 'layout', spreadLayouts, layout);
    // Joins the standalone notes with those on stickers; entries without a note drop out. They are
    // the stored objects themselves, so changing them here changes the spread.
    for (const note of [...spread.captions, ...spread.entries.flatMap(({ note }) => note ?? [])]) {
      takeOff(note, 'style', noteStyles, noteStyle);
      note.font = wearable(note.font);
    }
    // Raised only after a real change. An editor still open on the older revision is then refused
    // by `checkUnchanged` when it saves something different.
    if (JSON.stringify(spread) !== before) spread.revision++;
  }
};

/**
 * Ties each action's name to the shape of its own message, so an action without a method does not
 * compile. `Partial` is a reminder that a client may leave out anything.
 */
type Actions = {
  [Name in BookDesignAction['action']]: (
    desk: Desk,
    sent: Partial<Extract<BookDesignAction, { action: Name }>>,
  ) => void;
};

const actions: Actions = {
  customize(desk, { preset, cover = {}, inside }) {
    const { design } = desk;
    // The pack itself is not stored. This only checks the right to it, and the looks sent along
    // are still checked one by one.
    if (preset && !cosmeticAllowed(desk.access, `pack:${preset}`)) refuse(403, 'This pack is not unlocked for you.');
    // Only fields that were sent are touched, so a client can change the spine alone.
    for (const [field, table] of Object.entries(coverTables) as [keyof typeof coverTables, BookOptions][])
      if (field in cover) design.cover[field] = look(desk, table, cover[field]);
    // An empty id passes `shownOff` and takes the sticker off the cover.
    if ('sticker' in cover) design.cover.sticker = shownOff(desk, cover.sticker);
    if (!inside) return;
    if ('reveal' in inside) design.reveal = look(desk, revealStyles, inside.reveal);
    if ('spreadLayout' in inside) design.spreadDefaults.layout = look(desk, spreadLayouts, inside.spreadLayout);
    if ('noteStyle' in inside) design.spreadDefaults.noteStyle = look(desk, noteStyles, inside.noteStyle);
    if ('noteFont' in inside) design.spreadDefaults.noteFont = font(desk, inside.noteFont);
    for (const [key, { paper, view, categoryEmblem, categorySticker }] of Object.entries(inside.categories ?? {})) {
      const category = categoryFrom(key);
      if (paper !== undefined) design.papers[category] = look(desk, papers, paper);
      // Merged into the held settings, so that choosing a view keeps the order and the filter.
      if (view !== undefined)
        design.browsing[category] = { ...design.browsing[category], view: look(desk, views, view) };
      if (categoryEmblem !== undefined) design.categoryEmblems[category] = look(desk, coverEmblems, categoryEmblem);
      // Compared with `undefined`, because an empty id is a real choice that clears the cover
      // sticker. Any other must belong to this category.
      if (categorySticker !== undefined) design.categoryCovers[category] = shownOff(desk, categorySticker, category);
    }
  },
  browse(desk, sent) {
    const category = categoryFrom(sent.category);
    // Replaces all three settings together, so each must be sent, unlike in `customize`.
    desk.design.browsing[category] = {
      view: look(desk, views, sent.view),
      sort: oneOf(['newest', 'oldest'], sent.sort, 'Choose an order.'),
      filter: oneOf(['all', 'earned', 'progress'], sent.filter, 'Choose what the page shows.'),
    };
    desk.design.browsing.lastCategory = category;
  },
  'cover-controls'({ design, access }, { changes }) {
    // Either of the two looks is enough to use the controls.
    if (!['book:material:stompbox', 'book:emblem:eq'].some((key) => cosmeticAllowed(access, key))) refuse(403, locked);
    design.coverControls = { ...design.coverControls, ...settingsFrom(changes, pedalDefaults, validPedalValue) };
  },
  'cover-toggles'(desk, { changes }) {
    const toggles = settingsFrom(changes, coverToggleDefaults, (value) => typeof value === 'boolean');
    // Each toggle has the name of an emblem, and that emblem must be unlocked even to switch its
    // toggle off.
    for (const emblem of Object.keys(toggles ?? {})) look(desk, coverEmblems, emblem);
    desk.design.coverToggles = { ...desk.design.coverToggles, ...toggles };
  },
  spread(desk, sent) {
    const { spreads } = desk.design;
    // A new spread takes its id from the request's id, so the same request sent twice arrives at
    // the same id and finds the first one.
    const id = sent.id || digest(sent.requestId || randomUUID()).slice(0, 32);
    const known = spreads.find((spread) => spread.id === id);
    if (sent.id && !known) refuse(404, 'This spread was deleted elsewhere.');
    // A new spread that is sent again is a repeat after a lost answer. It replaces the first one, unless that was
    // edited since.
    const held = sent.id || known?.revision === 1 ? known : undefined;
    // Changing a spread in a full book is still allowed; only adding one is not.
    if (!held && spreads.length >= spreadLimit) refuse(400, `A book holds up to ${spreadLimit} spreads.`);
    const entries = listOf(sent.entries, 'stickers').map(({ sticker = '', placement, note }, index) => ({
      // A sticker that has become unavailable may stay on a spread that already has it.
      sticker: held?.entries.some((entry) => entry.sticker === sticker) ? sticker : shownOff(desk, sticker || null),
      placement: spreadPlacement(placement, index),
      ...(note && { note: noteFrom(desk, note) }),
    }));
    // Three entries with two different stickers give a set of 2, which is less than 3.
    if (new Set(entries.map(({ sticker }) => sticker)).size < entries.length)
      refuse(400, 'A sticker can be on a spread only once.');
    // `known` without `held` means that a repeated request met a spread edited since, so this one
    // gets a fresh id to avoid a clash. Revisions start at 1, and a spread held at 3 goes to 4.
    const next: BookSpread = {
      id: known && !held ? randomUUID() : id,
      revision: (held?.revision ?? 0) + 1,
      name: text(sent.name, 80) || refuse(400, 'Give the spread a name.'),
      arranged: sent.arranged === true,
      layout: look(desk, spreadLayouts, sent.layout),
      shared: sent.shared === true,
      entries,
      captions: listOf(sent.captions, 'standalone notes').map((note) => noteFrom(desk, note)),
    };
    // Must come before the revision check. If a save made from revision 3 was stored as 4 and its
    // answer was lost, the repeat still says 3; as its content matches, it ends here without a
    // refusal or a new revision.
    if (known && isDeepStrictEqual({ ...next, id, revision: known.revision }, known)) return;
    // Skipped for a repeated new spread, which has no earlier revision to compare.
    if (held && sent.id) checkUnchanged(held, sent.revision);
    // Written into the held object, so the spread keeps its position in the book.
    if (held) Object.assign(held, next);
    else spreads.push(next);
  },
  'delete-spread'(desk, sent) {
    // Deleting a spread that is already gone changes nothing and is not refused.
    const held = desk.design.spreads.find(({ id }) => id === sent.id);
    if (held) checkUnchanged(held, sent.revision);
    desk.design.spreads = desk.design.spreads.filter((spread) => spread !== held);
  },
};

/** Carries out one design action; a refused one changes nothing. */
export const changeDesign = (town: Town, account: Account, sent: Partial<BookDesignAction>): BookDesign => {
  // Only the names of the methods above are accepted, so the lookup below always finds one.
  const action = oneOf(Object.keys(actions) as (keyof Actions)[], sent.action, 'This cannot be done to a book.');
  const desk = {
    design: structuredClone(designOf(town, account.id)),
    access: accessOf(town, account),
    opened: openedAwards({ book: shownBook(town, account.id, true) }),
  };
  // The compiler cannot link the chosen name to the shape of its message, hence the cast. The
  // action checks the fields itself.
  actions[action](desk, sent as never);
  // Reached only when the action did not throw.
  town.bookDesigns.set(account.id, desk.design);
  return toldDesign(desk.design);
};

/**
 * The body is awaited before `changeDesign` starts, and that runs without a pause from copy to
 * store, so two requests from one member cannot overwrite each other halfway.
 */
export const routes = new Hono<Env>().put('/sticker-book/design', async (call) =>
  call.json(changeDesign(call.var.town, member(call), await body<BookDesignAction>(call))),
);
