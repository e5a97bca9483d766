/**
 * Everything that is needed to show a look. The lists of choices, which only the editors need, are in
 * `community-customization.ts`.
 */
import { sceneColors } from '../../kit/widgets/scene-colors.ts';

/** The look of a page before its owner has chosen anything. */
export const plainLook = {
  accent: 'white',
  font: 'scene',
  fontColor: 'default',
  background: 'plain',
  backgroundColor: 'default',
  frame: 'plain',
  photoStyle: 'plain',
  photoColor: 'default',
  bannerStyle: 'plain',
  bannerColor: 'default',
} as const;

export const profileColorFields = ['fontColor', 'backgroundColor', 'photoColor', 'bannerColor'] as const;

/** The parts of a look that are drawn by style sheets. Colours are set on the page itself. */
export const drawnFields = ['font', 'background', 'frame', 'photoStyle', 'bannerStyle'] as const;

/** The name of a field in attributes and style sheets: `photoStyle` becomes `photo-style`. */
export const lookFieldName = (field: string): string => field.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

const olderPacks = {
  emo: 'dancing-script emo-ink emo-notebook diary-binding emo-taped-photo emo-folded-letter',
  indie: 'instrument-serif indie-ochre indie-linen sleeve-edge instant-print indie-contact-sheet',
  'riot-grrrl': 'rubik-dirt hot-pink cut-and-paste zine-staples cutout flyer-wall',
  pedal: 'pedalboard stompbox footswitch faceplate',
};

/** The pack that a choice belongs to. Choices of a scene pack have its id as their value. */
export const packOf = (value: string): string | undefined =>
  sceneColors.has(value)
    ? value
    : Object.entries(olderPacks).find(([, values]) => values.split(' ').includes(value))?.[0];

export const profileHexes = new Map([
  ...Object.entries({
    white: '#e5e6ee',
    gold: '#d8bd85',
    ice: '#accbd7',
    violet: '#c6b0ec',
    charcoal: '#47464c',
    'jet-black': '#08080a',
    'emo-ink': '#8295d3',
    'indie-ochre': '#db9c52',
    'hot-pink': '#ff2da8',
    acid: '#b8d584',
    ember: '#e39a79',
    rose: '#d79eaf',
    cobalt: '#94b1eb',
    mint: '#95ceba',
    copper: '#bf9a81',
  }),
  ...sceneColors,
]);

/** Colours that every member may use. */
export const freeColors = ['white', 'gold', 'ice', 'violet', 'charcoal'];

/** The hex value of a colour. Empty for the default finish. */
export const profileColorHex = (value = ''): string => profileHexes.get(value) ?? '';

/** Whether a colour needs light text and controls on top of it. */
export const darkProfileColor = (value: string | undefined): boolean => value === 'charcoal' || value === 'jet-black';

/** `true` allows every choice. Otherwise, these are the keys of the choices that the member was given. */
export type CosmeticAccess = true | readonly string[];

export const cosmeticAllowed = (access: CosmeticAccess | undefined, key: string): boolean =>
  access === true || (Array.isArray(access) && access.includes(key));
