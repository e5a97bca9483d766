/**
 * The vocabulary of a sticker book's look: every option, and who may use it. The book's style sheets draw each option
 * under its value.
 */
import { type CosmeticAccess, cosmeticAllowed } from '../../account/shared/worn-looks.ts';
import { sceneBookChoices } from '../../kit/widgets/scene-cosmetics.ts';

/* ---- The options ---- */

/** Option values with their labels. */
export type BookOptions = Readonly<Record<string, string>>;

/**
 * Keyed by the table object itself, so the functions below need the exported tables and not copies
 * of them. For a table that is not registered, `restrictedBookOption` treats its options as free.
 */
const groups = new Map<BookOptions, { group: string; name: string; free: BookOptions }>();

/**
 * Builds a table and registers it. Just the free options are remembered apart; granted and scene
 * options count as restricted because they are missing there. `group` becomes part of the access
 * keys, so renaming it would leave existing grants without effect.
 */
const options = (
  group: string,
  name: string,
  packField: Parameters<typeof sceneBookChoices>[0],
  free: BookOptions,
  granted: BookOptions,
): BookOptions => {
  // On equal values the later label wins, but a value that is also in `free` stays free.
  const table = { ...free, ...granted, ...sceneBookChoices(packField) };
  groups.set(table, { group, name, free });
  return table;
};

/**
 * `vinyl` can be used by anyone, while `zine` needs the grant `book:material:zine`.
 */
export const coverMaterials = options(
  'material',
  'Book covers',
  'cover',
  { vinyl: 'Grooved vinyl', kraft: 'Worn kraft', clear: 'Clear case' },
  { stompbox: 'Stompbox enclosure', zine: 'Stapled zine', sleeve: 'Record sleeve', diary: 'Cloth diary' },
);
/**
 * `bookColor` looks up its shades by these values. A new one needs a shade there or among the
 * scene colours, or it is painted charcoal.
 */
export const spineColors = options(
  'spine',
  'Book cover and spine colors',
  'spine',
  { charcoal: 'Charcoal', amber: 'Amber', ice: 'Ice', violet: 'Violet' },
  { 'jet-black': 'Jet black', 'hot-pink': 'Hot pink', 'indie-ochre': 'Sleeve ochre', 'emo-ink': 'Ink blue' },
);
export const coverPlacements = options(
  'placement',
  'Cover layouts',
  'placement',
  { center: 'Centered', corner: 'Lower right', tilt: 'Tilt left' },
  { faceplate: 'Raised plate', inset: 'Photo corners', jacket: 'Side sleeve', 'letter-pocket': 'Letter pocket' },
);
/**
 * `none` is an option like the others, so having no emblem is stored as a value and passes the
 * same checks.
 */
export const coverEmblems = options(
  'emblem',
  'Book emblems',
  'emblem',
  { none: 'No emblem' },
  { eq: 'Graphic EQ', 'cutout-star': 'Cutout star', 'record-label': '45 label', 'stitched-heart': 'Stitched heart' },
);
export const papers = options(
  'paper',
  'Book papers',
  'paper',
  { charcoal: 'Matte charcoal', warm: 'Warm paper', graph: 'Graph paper' },
  { circuit: 'Circuit board', xerox: 'Xerox cream', vellum: 'Liner paper', 'letter-paper': 'Letter paper' },
);
/**
 * Values may recur between tables: `zine` is a cover material too, but the view has its own key,
 * `book:view:zine`.
 */
export const views = options(
  'view',
  'Book views',
  'view',
  { list: 'Accessible list', grid: 'Grid', album: 'Album', year: 'By Year' },
  { pedalboard: 'Pedalboard', zine: 'Zine index', 'record-bin': 'Record bin', 'diary-index': 'Diary index' },
);
/**
 * The first and third arguments differ here: `spreadLayout` goes into access keys such as
 * `book:spreadLayout:collage`, while `spread` selects the scene choices.
 */
export const spreadLayouts = options(
  'spreadLayout',
  'Spread layouts',
  'spread',
  { flyer: 'Featured Flyer', four: 'Four-Up', timeline: 'Timeline' },
  { pedalboard: 'Pedalboard', collage: 'Collage', 'contact-sheet': 'Contact sheet', 'letter-stack': 'Letter stack' },
);
export const noteStyles = options(
  'noteStyle',
  'Book note papers',
  'note',
  { hand: 'Cream notepaper', plain: 'Plain stock' },
  { label: 'Pedal label', clipping: 'Clipping', 'liner-note': 'Liner note', 'margin-note': 'Margin note' },
);
/**
 * A new book starts with `peel`, which has to stay free to be usable without a grant.
 */
export const revealStyles = options(
  'reveal',
  'Sticker reveals',
  'reveal',
  { peel: 'Classic Peel', foil: 'Foil Lift', stamp: 'Stamp Reveal', instant: 'Instant' },
  {
    footswitch: 'Footswitch click',
    'flyer-tear': 'Tear the flyer',
    'sleeve-slide': 'Slide from sleeve',
    'letter-unfold': 'Unfold the letter',
  },
);

/** The tables, each with its name in access keys. */
export const bookCosmeticGroups = [...groups].map(([table, { group, name }]) => ({ group, name, table }));

export const spreadLimit = 12;
export const spreadStickerLimit = 12;

/* ---- Who may use what ---- */

export const restrictedBookOption = (table: BookOptions, value: string): boolean =>
  Object.hasOwn(table, value) && !Object.hasOwn(groups.get(table)?.free ?? table, value);

/**
 * For `views` and `pedalboard` this gives `book:view:pedalboard`.
 */
export const bookOptionKey = (table: BookOptions, value: string): string => `book:${groups.get(table)?.group}:${value}`;

/**
 * A value that is not in the table is not restricted, so it passes. Check membership first, as
 * `bookChoice` does.
 */
export const bookOptionAllowed = (table: BookOptions, value: string, access?: CosmeticAccess): boolean =>
  !restrictedBookOption(table, value) || cosmeticAllowed(access, bookOptionKey(table, value));

/**
 * Keeps the order of the table: free options, then granted ones, then those of the scenes.
 */
export const bookChoices = (table: BookOptions, access?: CosmeticAccess): [string, string][] =>
  Object.entries(table).filter(([value]) => bookOptionAllowed(table, value, access));

/** The value, if it is an option that may be used; otherwise the fallback. */
export const bookChoice = (table: BookOptions, value: unknown, fallback: string, access?: CosmeticAccess): string =>
  typeof value === 'string' && Object.hasOwn(table, value) && bookOptionAllowed(table, value, access)
    ? value
    : fallback;
