/**
 * The words that a sticker book's look is made of: every option, who may use it, and what a book looks like
 * before anything is chosen. How an option is drawn stands in the book's style sheets, under its value.
 */
import {
  appearanceChoice,
  type CosmeticAccess,
  cosmeticAllowed,
  profileFonts,
} from '../../account/shared/community-customization.ts';
import { sceneBookChoices, scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import type { BookDesign, CoverControls, CoverToggles, PedalControl } from '../../records/book-design-records.ts';

/* ---- The options ---- */

/** Option values with their labels. */
export type BookOptions = Readonly<Record<string, string>>;

const groups = new Map<BookOptions, { group: string; name: string; free: BookOptions }>();

const options = (
  group: string,
  name: string,
  packField: Parameters<typeof sceneBookChoices>[0],
  free: BookOptions,
  granted: BookOptions,
): BookOptions => {
  const table = { ...free, ...granted, ...sceneBookChoices(packField) };
  groups.set(table, { group, name, free });
  return table;
};

export const coverMaterials = options(
  'material',
  'Book covers',
  'cover',
  { vinyl: 'Grooved vinyl', kraft: 'Worn kraft', clear: 'Clear case' },
  { stompbox: 'Stompbox enclosure', zine: 'Stapled zine', sleeve: 'Record sleeve', diary: 'Cloth diary' },
);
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
export const views = options(
  'view',
  'Book views',
  'view',
  { list: 'Accessible list', grid: 'Grid', album: 'Album', year: 'By Year' },
  { pedalboard: 'Pedalboard', zine: 'Zine index', 'record-bin': 'Record bin', 'diary-index': 'Diary index' },
);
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

/** The tables, each with the word that access keys call it by. */
export const bookCosmeticGroups = [...groups].map(([table, { group, name }]) => ({ group, name, table }));

export const spreadLimit = 12;
export const spreadStickerLimit = 12;

/* ---- Who may use what ---- */

export const restrictedBookOption = (table: BookOptions, value: string): boolean =>
  Object.hasOwn(table, value) && !Object.hasOwn(groups.get(table)?.free ?? table, value);

export const bookOptionKey = (table: BookOptions, value: string): string => `book:${groups.get(table)?.group}:${value}`;

export const bookOptionAllowed = (table: BookOptions, value: string, access?: CosmeticAccess): boolean =>
  !restrictedBookOption(table, value) || cosmeticAllowed(access, bookOptionKey(table, value));

export const bookChoices = (table: BookOptions, access?: CosmeticAccess): [string, string][] =>
  Object.entries(table).filter(([value]) => bookOptionAllowed(table, value, access));

/** The value when it is an option that may be used, else the fallback. */
export const bookChoice = (table: BookOptions, value: unknown, fallback: string, access?: CosmeticAccess): string =>
  typeof value === 'string' && Object.hasOwn(table, value) && bookOptionAllowed(table, value, access)
    ? value
    : fallback;

/* ---- Notes ---- */

const paperFonts = new Map(
  Object.entries({
    hand: 'editorial',
    plain: 'scene',
    label: 'typewriter',
    clipping: 'rubik-dirt',
    'liner-note': 'instrument-serif',
    'margin-note': 'dancing-script',
  }),
);

const noteFonts = (access?: CosmeticAccess) =>
  profileFonts.filter(({ value, admin }) => !admin || cosmeticAllowed(access, `book:noteFont:${value}`));

export const noteFontChoices = (access?: CosmeticAccess): [string, string][] =>
  noteFonts(access).map(({ value, label }) => [value, label]);

/** A note without a font of its own takes its paper's. */
export const noteFont = (value: string | undefined, style = '', access: CosmeticAccess = true): string =>
  appearanceChoice(noteFonts(access), value || paperFonts.get(style) || scenePack(style)?.id, 'scene');

export const notePaperShape = (style: string): string => scenePack(style)?.noteShape ?? style;

/* ---- Colours ---- */

const charcoal = '#57505b';
const shades = new Map(
  Object.entries({
    charcoal,
    amber: '#ba7848',
    ice: '#769baa',
    violet: '#9675a9',
    'jet-black': '#08080a',
    'hot-pink': '#ff2da8',
    'indie-ochre': '#db9c52',
    'emo-ink': '#8295d3',
    'scene-soft-focus': '#e8e4ef',
    'scene-candy-shell': '#f2d9b0',
  }),
);

export const bookColor = (value = ''): string => shades.get(value) ?? scenePack(value)?.color ?? charcoal;

/** The inline style that paints a cover and its spine. */
export const bookCoverPaint = (materialColor?: string, spine?: string): string =>
  `--book-material-color:${bookColor(materialColor)};--book-spine-color:${bookColor(spine)}`;

const materialColors = new Map(
  Object.entries({
    kraft: 'amber',
    clear: 'ice',
    zine: 'hot-pink',
    sleeve: 'indie-ochre',
    diary: 'emo-ink',
    'scene-kx-tv-static': 'jet-black',
    'scene-candy-shell': 'hot-pink',
  }),
);

export const defaultMaterialColor = (material: string): string =>
  materialColors.get(material) ?? scenePack(material)?.id ?? 'charcoal';

/* ---- Knobs, faders and switches ---- */

export const pedalKnobs = { drive: 'Drive', tone: 'Tone', level: 'Level' } as const;
export const pedalFaders = ['eq1', 'eq2', 'eq3', 'eq4', 'eq5'] as const;
export const pedalDefaults: Readonly<Required<CoverControls>> = {
  drive: 37,
  tone: 50,
  level: 66,
  eq1: 75,
  eq2: 49,
  eq3: 31,
  eq4: 58,
  eq5: 83,
};

export const coverToggleDefaults: Readonly<CoverToggles> = {
  'scene-service-panel': false,
  'scene-side-door': false,
  'scene-late-slot': false,
  'scene-kx-tv-after-midnight': false,
  'scene-buddy-exe': false,
  'scene-night-circuit': false,
  'scene-kx-tv-static': true,
};

export const validPedalValue = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= 100;

const overDefaults = <Values extends object>(
  defaults: Values,
  saved: Record<string, unknown> | undefined,
  valid: (value: unknown) => boolean,
): Values =>
  Object.fromEntries(
    Object.entries(defaults).map(([key, value]) => [key, valid(saved?.[key]) ? saved?.[key] : value]),
  ) as Values;

export const pedalValues = (values?: CoverControls): Record<PedalControl, number> =>
  overDefaults(pedalDefaults, values, validPedalValue);

export const coverToggleValues = (values?: CoverToggles): CoverToggles =>
  overDefaults(coverToggleDefaults, values, (value) => typeof value === 'boolean');

/* ---- A new book ---- */

export const defaultBookDesign = (): BookDesign => ({
  cover: {
    material: 'vinyl',
    materialColor: 'charcoal',
    spine: 'charcoal',
    placement: 'center',
    sticker: '',
    emblem: 'none',
  },
  papers: { shows: 'charcoal', attendance: 'warm', contributions: 'graph' },
  categoryCovers: {},
  categoryEmblems: {},
  browsing: {},
  reveal: 'peel',
  spreadDefaults: { layout: 'flyer', noteStyle: 'hand', noteFont: 'editorial' },
  spreads: [],
});
