/** The choices in the book's editor: their start values, the effect of a pack, and the changes that are sent. */
import type { CosmeticPreset } from '../../account/shared/community-cosmetic-presets.ts';
import type { CosmeticAccess } from '../../account/shared/community-customization.ts';
import type { BookCover, BookCustomization, BookDesign } from '../../records/book-design-records.ts';
import type { StickerCategory } from '../../records/sticker-records.ts';
import {
  type BookOptions,
  bookChoice,
  bookChoices,
  coverEmblems,
  coverMaterials,
  coverPlacements,
  noteStyles,
  papers,
  revealStyles,
  spineColors,
  spreadLayouts,
  views,
} from '../shared/book-design.ts';
import { defaultBookDesign, defaultMaterialColor } from '../shared/book-paint.ts';
import { noteFont, noteFontChoices } from '../shared/note-looks.ts';
import { categoryKeys } from '../shared/sticker-rules.ts';

/**
 * The two names with `category` in front keep these fields apart from `sticker` and `emblem` of
 * the cover when all are put in one form.
 */
export type CategoryChoices = Record<'paper' | 'view' | 'categorySticker' | 'categoryEmblem', string>;

/**
 * Every field always has a string, so two states can be compared field by field with `!==`. For
 * the sticker fields, an empty string means that none is chosen.
 */
export interface Choices {
  cover: Required<BookCover>;
  inside: Record<'reveal' | 'spreadLayout' | 'noteStyle' | 'noteFont', string>;
  categories: Record<StickerCategory, CategoryChoices>;
}

/** The fields that choose a look, with their labels and options. */
export const lookFields = {
  material: ['Material', coverMaterials],
  materialColor: ['Material color', spineColors],
  spine: ['Spine color', spineColors],
  placement: ['Sticker placement', coverPlacements],
  emblem: ['Cover emblem', coverEmblems],
  paper: ['Page stock', papers],
  view: ['Collection view', views],
  categoryEmblem: ['Category emblem', coverEmblems],
  reveal: ['Opening style', revealStyles],
  spreadLayout: ['New spread layout', spreadLayouts],
  noteStyle: ['New note paper', noteStyles],
  noteFont: ['New note font'],
} as const satisfies Record<string, readonly [string, BookOptions?]>;

export type LookField = keyof typeof lookFields;

/**
 * These three lists decide which fields a pack may touch in each group. `sticker` and
 * `categorySticker` are in none of them, which is why a pack leaves chosen stickers alone.
 */
export const coverLooks = ['material', 'materialColor', 'spine', 'placement', 'emblem'] as const;
const insideLooks = ['reveal', 'spreadLayout', 'noteStyle', 'noteFont'] as const;
const categoryLooks = ['paper', 'view', 'categoryEmblem'] as const;

/**
 * Note fonts have no table in `lookFields` and come from their own function. Any other field added
 * without a table would reach `bookChoices` with nothing to list.
 */
export const optionsOf = (field: LookField, access: CosmeticAccess): [string, string][] =>
  field === 'noteFont' ? noteFontChoices(access) : bookChoices(lookFields[field][1], access);

/** Without access to any of these, the defaults for new spreads are not offered. */
export const offersSpreadDefaults = (access: CosmeticAccess): boolean =>
  access === true || access.some((key) => /^book:(?:spreadLayout|noteStyle):/.test(key));

/**
 * Builds one value for every category. `Object.fromEntries` forgets which keys it was given, so
 * the cast restores the type, and it holds because `categoryKeys` supplies the keys.
 */
const byCategory = <Value>(make: (category: StickerCategory) => Value) =>
  Object.fromEntries(categoryKeys.map((category) => [category, make(category)])) as Record<StickerCategory, Value>;

/** A saved look that the member may no longer use starts as its fallback. */
export const startOf = (design: BookDesign, access: CosmeticAccess): Choices => {
  const { cover, spreadDefaults } = design;
  // Binds `access`, so that each field below passes through the same check and names only its
  // table, saved value and fallback.
  const allowed = (table: BookOptions, value: unknown, fallback: string) => bookChoice(table, value, fallback, access);
  // The fallback for the material color depends on the saved material, and is itself checked
  // against the access. The order is therefore the saved color, then the material's default, then
  // `charcoal`.
  const ownColor = allowed(spineColors, defaultMaterialColor(cover.material), 'charcoal');
  return {
    cover: {
      material: allowed(coverMaterials, cover.material, 'vinyl'),
      materialColor: allowed(spineColors, cover.materialColor, ownColor),
      spine: allowed(spineColors, cover.spine, 'charcoal'),
      placement: allowed(coverPlacements, cover.placement, 'center'),
      emblem: allowed(coverEmblems, cover.emblem, 'none'),
      sticker: cover.sticker || '',
    },
    inside: {
      reveal: allowed(revealStyles, design.reveal, 'peel'),
      spreadLayout: allowed(spreadLayouts, spreadDefaults.layout, 'flyer'),
      noteStyle: allowed(noteStyles, spreadDefaults.noteStyle, 'hand'),
      noteFont: noteFont(spreadDefaults.noteFont, spreadDefaults.noteStyle || 'hand', access),
    },
    categories: byCategory((category) => ({
      paper: allowed(papers, design.papers[category], defaultBookDesign().papers[category]),
      view: allowed(views, design.browsing[category]?.view, 'album'),
      categorySticker: design.categoryCovers[category] ?? '',
      categoryEmblem: allowed(coverEmblems, design.categoryEmblems[category], 'none'),
    })),
  };
};

/**
 * A pack has a single `emblem`, used for the cover and for the categories. In the tests, `eq` from
 * the `pedal` pack arrives both as `emblem` and as `categoryEmblem`.
 */
const valueIn = ({ book }: CosmeticPreset, field: LookField): string | undefined =>
  book[field === 'categoryEmblem' ? 'emblem' : field];

/** Whether the pack has a value for this field that the member may not use. */
const isLocked = (pack: CosmeticPreset, field: LookField, access: CosmeticAccess): boolean =>
  valueIn(pack, field) !== undefined && !optionsOf(field, access).some(([value]) => value === valueIn(pack, field));

/** Applies a pack's look. Fields that the pack does not set are as `before` the first pack. Chosen stickers stay. */
export const withPack = (now: Choices, before: Choices, pack: CosmeticPreset, access: CosmeticAccess): Choices => {
  // A locked field and a field that the pack leaves open both take the old value, and only the
  // rest take the pack's. With access to just `book:material:diary`, the `emo` pack changes the
  // material to `diary` and leaves the other looks as they were.
  const dressed = <Field extends LookField>(fields: readonly Field[], old: Record<Field, string>) =>
    Object.fromEntries(
      fields.map((field) => [field, isLocked(pack, field, access) ? old[field] : (valueIn(pack, field) ?? old[field])]),
    ) as Record<Field, string>;
  // `now` is spread first so that its sticker fields survive, and the looks are then written over
  // it. Since those come from the pack or from `before`, single looks changed by hand since then
  // are dropped. `inside` has no sticker, so it is replaced whole.
  return {
    cover: { ...now.cover, ...dressed(coverLooks, before.cover) },
    inside: dressed(insideLooks, before.inside),
    categories: byCategory((key) => ({ ...now.categories[key], ...dressed(categoryLooks, before.categories[key]) })),
  };
};

/** The changed choices; with a pack, also every look that it sets. */
export const changesOf = (
  now: Choices,
  start: Choices,
  access: CosmeticAccess,
  pack?: CosmeticPreset,
): BookCustomization => {
  // Sticker fields are not in `lookFields` and so never count here; they are sent only when
  // changed. A look that the pack leaves open is not locked, so it does count and is sent with its
  // present value.
  const isSetByPack = (field: string) => pack && field in lookFields && !isLocked(pack, field as LookField, access);
  // The editor shows no picker for these two fields when they are not offered, so they are held
  // back here too, even if a pack sets them. `noteFont` is shown either way and is not held back.
  const isOffered = (field: string) => offersSpreadDefaults(access) || !['spreadLayout', 'noteStyle'].includes(field);
  // Keeps a field that differs from its old value or that the pack sets. If `paper` goes to
  // `graph` and `view` stays the same, the result without a pack is `{ paper: 'graph' }`.
  const sent = <Fields extends Record<string, string>>(values: Fields, old: Fields) =>
    Object.fromEntries(
      Object.entries(values).filter(
        ([field, value]) => isOffered(field) && (value !== old[field] || isSetByPack(field)),
      ),
    ) as Partial<Fields>;
  // Compares every category first; those with no field left are filtered out below. One new paper
  // for `attendance` thus sends `attendance` alone.
  const categories = Object.entries(byCategory((key) => sent(now.categories[key], start.categories[key])));
  // `preset` is missing altogether without a pack, while `cover` and `categories` are present even
  // when they are empty.
  return {
    ...(pack && { preset: pack.id }),
    cover: sent(now.cover, start.cover),
    inside: {
      ...sent(now.inside, start.inside),
      categories: Object.fromEntries(categories.filter(([, fields]) => Object.keys(fields).length)),
    },
  };
};
