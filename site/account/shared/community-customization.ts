/**
 * Every choice for the look of a page, with its colour and who may use it. How a choice is drawn is in the style sheets
 * of the looks, under the choice's value.
 */
import { sceneProfileChoices } from '../../kit/widgets/scene-cosmetics.ts';
import { hometowns } from './hometowns.ts';
import { type CosmeticAccess, cosmeticAllowed, drawnFields, packOf, type profileColorFields } from './worn-looks.ts';

export * from './profile-vocabulary.ts';
export * from './worn-looks.ts';

export interface LookOption {
  value: string;
  label: string;
  /** Only for members who were given this choice. */
  admin?: true;
  pack?: string;
}

/* ---- The choices ---- */

const free = (value: string, label: string): LookOption => ({ value, label });
const restricted = (value: string, label: string): LookOption => {
  const pack = packOf(value);
  return { value, label, admin: true, ...(pack && { pack }) };
};
const named = (value: string) => restricted(value, value.replaceAll('-', ' '));

export const profileFonts: readonly LookOption[] = [
  free('scene', 'Scene / Space Grotesk'),
  free('clean', 'Clean / Montserrat'),
  free('editorial', 'Editorial / Georgia'),
  free('typewriter', 'Typewriter / monospace'),
  restricted('dancing-script', 'Diary script / Dancing Script'),
  restricted('instrument-serif', 'Liner notes / Instrument Serif'),
  restricted('rubik-dirt', 'Photocopy / Rubik Dirt'),
  restricted('rudire', 'K.X / Rudire Nightfold'),
  ...sceneProfileChoices('font'),
];

export const profileColors: readonly LookOption[] = [
  free('white', 'Electric white'),
  free('gold', 'Gold'),
  free('ice', 'Ice'),
  free('violet', 'Violet'),
  free('charcoal', 'Charcoal'),
  restricted('jet-black', 'Jet black'),
  restricted('emo-ink', 'Ink blue'),
  restricted('indie-ochre', 'Sleeve ochre'),
  restricted('hot-pink', 'Hot pink'),
  restricted('acid', 'Acid lime'),
  restricted('ember', 'Ember'),
  restricted('rose', 'Rose'),
  restricted('cobalt', 'Cobalt'),
  restricted('mint', 'Mint'),
  ...sceneProfileChoices('accent'),
  restricted('copper', 'Copper'),
];

/** Colours for single parts. Without one, a part keeps the colours it is drawn with. */
export const profileSurfaceColors: readonly LookOption[] = [free('default', 'Default finish'), ...profileColors];

export const profileBackgrounds: readonly LookOption[] = [
  free('plain', 'Plain'),
  free('grid', 'Grid'),
  free('grain', 'Grain'),
  free('spotlight', 'Spotlight'),
  restricted('emo-notebook', 'Ink-wash notebook'),
  restricted('indie-linen', 'Record shop linen'),
  restricted('cut-and-paste', 'Cut-and-paste'),
  restricted('pedalboard', 'Pedalboard'),
  ...sceneProfileChoices('background'),
  ...['risograph', 'photocopy', 'halftone', 'notebook', 'darkroom', 'stagelight', 'neon-city', 'radiated'].map(named),
];

export const profileFrames: readonly LookOption[] = [
  free('plain', 'Clean edge'),
  restricted('diary-binding', 'Diary binding'),
  restricted('sleeve-edge', 'Record sleeve edge'),
  restricted('zine-staples', 'Zine staples'),
  restricted('stompbox', 'Stompbox'),
  ...sceneProfileChoices('frame'),
  ...['torn-flyer', 'film-sprocket', 'stitched-patch', 'chain', 'riveted'].map(named),
];

export const profilePhotoStyles: readonly LookOption[] = [
  free('plain', 'Original photo'),
  restricted('emo-taped-photo', 'Taped photo'),
  restricted('instant-print', 'Instant print'),
  restricted('cutout', 'Cutout photo'),
  restricted('footswitch', 'Footswitch bezel'),
  ...sceneProfileChoices('photo'),
];

export const profileBannerStyles: readonly LookOption[] = [
  free('plain', 'Original banner'),
  restricted('emo-folded-letter', 'Folded letter'),
  restricted('indie-contact-sheet', 'Contact sheet'),
  restricted('flyer-wall', 'Flyer wall'),
  restricted('faceplate', 'Pedal faceplate'),
  ...sceneProfileChoices('banner'),
];

export const profileColorLabels: Record<(typeof profileColorFields)[number], string> = {
  fontColor: 'Font color',
  backgroundColor: 'Background color',
  photoColor: 'Photo treatment color',
  bannerColor: 'Banner treatment color',
};

/** The lists under the names that are used in access keys. */
export const profileCosmeticGroups: Record<string, readonly LookOption[]> = {
  font: profileFonts,
  accent: profileColors,
  surface: profileSurfaceColors,
  background: profileBackgrounds,
  frame: profileFrames,
  photoStyle: profilePhotoStyles,
  bannerStyle: profileBannerStyles,
};

/** The parts of a look that the style sheets draw, with all their choices. */
export const drawnLooks = drawnFields.map((field) => [field, profileCosmeticGroups[field] ?? []] as const);

/* ---- Who may use what ---- */

export const profileOptionKey = (list: readonly LookOption[], value: string): string =>
  `profile:${Object.keys(profileCosmeticGroups).find((group) => profileCosmeticGroups[group] === list)}:${value}`;

export const profileOptionAllowed = (
  list: readonly LookOption[],
  option: LookOption,
  access: CosmeticAccess | undefined,
): boolean => !option.admin || cosmeticAllowed(access, profileOptionKey(list, option.value));

/** Returns the value if it is a choice that the member may use, or otherwise the fallback. */
export const appearanceChoice = (
  list: readonly LookOption[],
  value: string | undefined,
  fallback: string,
  access: CosmeticAccess = true,
): string => {
  const option = list.find((known) => known.value === value);
  return option && profileOptionAllowed(list, option, access) ? option.value : fallback;
};

export const profileFont = (value: string | undefined, access: CosmeticAccess = true): string =>
  appearanceChoice(profileFonts, value, 'scene', access);

/* ---- Home towns ---- */

export { hometowns };

/** The state that people may write after the city's name. */
const sceneState = 'CA|California';
const sceneCity = new RegExp(`^(?:MV|Morvane(?:\\s*,?\\s*(?:${sceneState}))?)$`, 'i');

export const hometownChoice = (text: string): string => {
  const typed = text.trim();
  if (sceneCity.test(typed)) return 'MV';
  const code = typed.toUpperCase();
  return hometowns.includes(code) ? code : '';
};
