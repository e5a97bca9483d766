/** The minimum for drawing a book: its colours, its knobs, and the look of a new book. Option names are not needed. */
import { sceneColors } from '../../kit/widgets/scene-colors.ts';
import type {
  BookDesign,
  BookSpread,
  CoverControls,
  CoverToggles,
  PedalControl,
} from '../../records/book-design-records.ts';

/* ---- Colours ---- */

const charcoal = '#57505b';
/**
 * A Map, unlike a plain object, finds nothing under inherited words such as `constructor`, so a
 * stray value falls through to the default.
 */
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

/**
 * The shades above take precedence over a scene colour of the same name. A missing, empty or
 * unknown value gives charcoal, so the result can go straight into a style.
 */
export const bookColor = (value = ''): string => shades.get(value) ?? sceneColors.get(value) ?? charcoal;

/** The inline style that paints a cover and its spine. */
export const bookCoverPaint = (materialColor?: string, spine?: string): string =>
  `--book-material-color:${bookColor(materialColor)};--book-spine-color:${bookColor(spine)}`;

/**
 * Entries here win over a scene's own colour: `scene-candy-shell` gets `hot-pink` although it has
 * a shade of its own.
 */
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

/**
 * Returns the name of a colour, not the colour itself. `kraft` gives `amber`; a scene material
 * with a colour of its own gives its own name, which `bookColor` can look up; one found in neither
 * place gives `charcoal`.
 */
export const defaultMaterialColor = (material: string): string =>
  materialColors.get(material) ?? (sceneColors.has(material) ? material : 'charcoal');

/* ---- Knobs, faders and switches ---- */

export const pedalKnobs = { drive: 'Drive', tone: 'Tone', level: 'Level' } as const;
export const pedalFaders = ['eq1', 'eq2', 'eq3', 'eq4', 'eq5'] as const;
/**
 * Besides filling gaps, these keys decide which controls `pedalValues` returns, so a new knob or
 * fader needs an entry here.
 */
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

/**
 * Both ends are valid, so 0 and 100 pass, while 12.5, 101 and the text `'50'` do not.
 */
export const validPedalValue = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= 100;

/**
 * Goes by the keys of the defaults: missing ones are filled in and unknown saved ones are dropped.
 * Values are judged singly, so `{ drive: 101, level: 0 }` keeps the 0 and replaces just `drive`,
 * with 37.
 */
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

/**
 * A saved `false` is valid and switches off `scene-kx-tv-static`, which is on by default.
 */
export const coverToggleValues = (values?: CoverToggles): CoverToggles =>
  overDefaults(coverToggleDefaults, values, (value) => typeof value === 'boolean');

/* ---- A new book ---- */

export const defaultBookDesign = (): BookDesign & { spreads: BookSpread[] } => ({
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
