/**
 * The words that a page's look is made of: every choice, the colour it stands for and who may use it.
 * How a choice is drawn stands in the style sheets of the looks, under the choice's value.
 */
import { scenePack, sceneProfileChoices } from '../../kit/widgets/scene-cosmetics.ts';

export interface LookOption {
  value: string;
  label: string;
  /** Only for members who were given it. */
  admin?: true;
  pack?: string;
}

/* ---- The choices ---- */

const free = (value: string, label: string): LookOption => ({ value, label });
const restricted = (value: string, label: string, pack?: string): LookOption => ({
  value,
  label,
  admin: true,
  ...(pack && { pack }),
});
const named = (value: string) => restricted(value, value.replaceAll('-', ' '));

export const profileFonts: readonly LookOption[] = [
  free('scene', 'Scene / Space Grotesk'),
  free('clean', 'Clean / Montserrat'),
  free('editorial', 'Editorial / Georgia'),
  free('typewriter', 'Typewriter / monospace'),
  restricted('dancing-script', 'Diary script / Dancing Script', 'emo'),
  restricted('instrument-serif', 'Liner notes / Instrument Serif', 'indie'),
  restricted('rubik-dirt', 'Photocopy / Rubik Dirt', 'riot-grrrl'),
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
  restricted('emo-ink', 'Ink blue', 'emo'),
  restricted('indie-ochre', 'Sleeve ochre', 'indie'),
  restricted('hot-pink', 'Hot pink', 'riot-grrrl'),
  restricted('acid', 'Acid lime'),
  restricted('ember', 'Ember'),
  restricted('rose', 'Rose'),
  restricted('cobalt', 'Cobalt'),
  restricted('mint', 'Mint'),
  ...sceneProfileChoices('accent'),
  restricted('copper', 'Copper'),
];

/** The colours of single parts; without one, a part keeps the colours it is drawn with. */
export const profileSurfaceColors: readonly LookOption[] = [free('default', 'Default finish'), ...profileColors];

export const profileBackgrounds: readonly LookOption[] = [
  free('plain', 'Plain'),
  free('grid', 'Grid'),
  free('grain', 'Grain'),
  free('spotlight', 'Spotlight'),
  restricted('emo-notebook', 'Ink-wash notebook', 'emo'),
  restricted('indie-linen', 'Record shop linen', 'indie'),
  restricted('cut-and-paste', 'Cut-and-paste', 'riot-grrrl'),
  restricted('pedalboard', 'Pedalboard', 'pedal'),
  ...sceneProfileChoices('background'),
  ...['risograph', 'photocopy', 'halftone', 'notebook', 'darkroom', 'stagelight', 'neon-city', 'radiated'].map(named),
];

export const profileFrames: readonly LookOption[] = [
  free('plain', 'Clean edge'),
  restricted('diary-binding', 'Diary binding', 'emo'),
  restricted('sleeve-edge', 'Record sleeve edge', 'indie'),
  restricted('zine-staples', 'Zine staples', 'riot-grrrl'),
  restricted('stompbox', 'Stompbox', 'pedal'),
  ...sceneProfileChoices('frame'),
  ...['torn-flyer', 'film-sprocket', 'stitched-patch', 'chain', 'riveted'].map(named),
];

export const profilePhotoStyles: readonly LookOption[] = [
  free('plain', 'Original photo'),
  restricted('emo-taped-photo', 'Taped photo', 'emo'),
  restricted('instant-print', 'Instant print', 'indie'),
  restricted('cutout', 'Cutout photo', 'riot-grrrl'),
  restricted('footswitch', 'Footswitch bezel', 'pedal'),
  ...sceneProfileChoices('photo'),
];

export const profileBannerStyles: readonly LookOption[] = [
  free('plain', 'Original banner'),
  restricted('emo-folded-letter', 'Folded letter', 'emo'),
  restricted('indie-contact-sheet', 'Contact sheet', 'indie'),
  restricted('flyer-wall', 'Flyer wall', 'riot-grrrl'),
  restricted('faceplate', 'Pedal faceplate', 'pedal'),
  ...sceneProfileChoices('banner'),
];

export const profileColorFields = ['fontColor', 'backgroundColor', 'photoColor', 'bannerColor'] as const;

export const profileColorLabels: Record<(typeof profileColorFields)[number], string> = {
  fontColor: 'Font color',
  backgroundColor: 'Background color',
  photoColor: 'Photo treatment color',
  bannerColor: 'Banner treatment color',
};

/** A field of the look as attributes and style sheets write it: `photo-style`. */
export const lookFieldName = (field: string): string => field.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

/** The lists by the name that access keys call them. */
export const profileCosmeticGroups: Record<string, readonly LookOption[]> = {
  font: profileFonts,
  accent: profileColors,
  surface: profileSurfaceColors,
  background: profileBackgrounds,
  frame: profileFrames,
  photoStyle: profilePhotoStyles,
  bannerStyle: profileBannerStyles,
};

/* ---- Who may use what ---- */

/** `true` opens everything; otherwise the keys that the member was given. */
export type CosmeticAccess = true | readonly string[];

export const cosmeticAllowed = (access: CosmeticAccess | undefined, key: string): boolean =>
  access === true || (Array.isArray(access) && access.includes(key));

export const profileOptionKey = (list: readonly LookOption[], value: string): string =>
  `profile:${Object.keys(profileCosmeticGroups).find((group) => profileCosmeticGroups[group] === list)}:${value}`;

export const profileOptionAllowed = (
  list: readonly LookOption[],
  option: LookOption,
  access: CosmeticAccess | undefined,
): boolean => !option.admin || cosmeticAllowed(access, profileOptionKey(list, option.value));

/** The value when it is a choice that may be used, else the fallback. */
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

/* ---- Colours ---- */

const hexes = new Map(
  Object.entries({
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
);

/** The colour of a colour value; empty for the default finish. */
export const profileColorHex = (value = ''): string => hexes.get(value) ?? scenePack(value)?.color ?? '';

/** Whether a colour needs light text and controls on top of it. */
export const darkProfileColor = (value: string | undefined): boolean => value === 'charcoal' || value === 'jet-black';

/* ---- Home towns ---- */

/** The scene's own city first, then the states by name. */
export const hometowns: readonly string[] = (
  'MV AL AK AZ AR CA CO CT DE FL GA HI ID IL IN IA KS KY LA ME MD MA MI MN MS MO MT NE NV NH NJ NM NY NC ND OH OK ' +
  'OR PA RI SC SD TN TX UT VT VA WA WV WI WY'
).split(' ');

/** The state that the city's name may be written with. */
const sceneState = 'CA|California';
const sceneCity = new RegExp(`^(?:MV|Morvane(?:\\s*,?\\s*(?:${sceneState}))?)$`, 'i');

export const hometownChoice = (text: string): string => {
  const typed = text.trim();
  if (sceneCity.test(typed)) return 'MV';
  const code = typed.toUpperCase();
  return hometowns.includes(code) ? code : '';
};

/* ---- What else stands on a profile ---- */

export interface ConnectionPlatform {
  value: string;
  label: string;
  hosts: readonly [string, ...string[]];
  icon: string;
}

const platform = (value: string, label: string, hosts: ConnectionPlatform['hosts'], picture = `${value}.svg`) => ({
  value,
  label,
  hosts,
  icon: `/assets/connections/${picture}`,
});

export const connectionPlatforms: readonly ConnectionPlatform[] = [
  platform('youtube', 'YouTube', ['youtube.com', 'youtu.be']),
  platform('facebook', 'Facebook', ['facebook.com']),
  platform('tiktok', 'TikTok', ['tiktok.com']),
  platform('spotify', 'Spotify', ['open.spotify.com']),
  platform('podiums', 'Podiums', ['podiums.com'], 'podiums.png'),
  platform('soundcloud', 'SoundCloud', ['soundcloud.com']),
  platform('instagram', 'Instagram', ['instagram.com']),
];

/** What members are recognised for. */
export const recognitionRoles: Record<string, string> = {
  ambassador: 'K.X ambassador',
  crew: 'K.X crew',
  crew_lead: 'K.X CREW LEAD',
  discord_mod: 'Discord moderator',
  promoter: 'Promoter',
  manager: 'Manager',
  touring_artist: 'Touring Artist',
  kx_tv_crew: 'K.X TV Crew',
  sound_engineer: 'Sound Engineer',
  volunteer: 'Volunteer',
  show_lead: 'Show Lead',
  flyer_artist: 'Flyer Artist',
  vendor_coordinator: 'Vendor Coordinator',
};

export const profileTypeNames: Partial<Record<string, string>> = {
  fan: 'fan',
  artist: 'band member / artist',
  venue: 'venue team',
  vendor: 'vendor',
  photographer: 'photographer',
};

/** The most stickers that stand on a profile. */
export const FEATURED_LIMIT = 4;

/** What a page looks like before its owner chooses anything. */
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
