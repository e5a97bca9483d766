/** Rules for personal pages: their sections, badges, song and readable colours. */

import { linkHosts } from '../../posts/shared/music-hosts.ts';
import type { Profile, SectionLayout } from '../../records/profile-records.ts';
import { freeColors, profileColorHex, profileHexes } from './worn-looks.ts';

/* ---- Sections ---- */

export type SectionKey = 'about' | 'rotation' | 'creative' | 'plans' | 'memories' | 'stickers' | 'pages';

/** In the order of a new page. */
export const profileSections: readonly { key: SectionKey; label: string }[] = [
  { key: 'about', label: 'About' },
  { key: 'rotation', label: 'In rotation' },
  { key: 'creative', label: 'Creative work' },
  { key: 'plans', label: 'Upcoming saved plans' },
  { key: 'memories', label: 'Show memories' },
  { key: 'stickers', label: 'Sticker book' },
  { key: 'pages', label: 'Managed pages' },
];

export const sectionKeys: readonly SectionKey[] = profileSections.map(({ key }) => key);

const known = (keys: readonly string[] = []): SectionKey[] =>
  [...new Set(keys)].filter((key): key is SectionKey => sectionKeys.includes(key as SectionKey));

/** All sections, in the order that the member chose. Sections they did not order come last. */
export const sectionLayout = ({
  order,
  hidden,
}: Partial<SectionLayout> = {}): {
  order: SectionKey[];
  hidden: SectionKey[];
} => ({ order: known([...(order ?? []), ...sectionKeys]), hidden: known(hidden) });

/* ---- Badges and song ---- */

/** The badges to show on the page. Without a choice, these are all of the member's badges. */
export const shownRoles = (roles: readonly string[] = [], chosen?: readonly string[] | null): string[] =>
  roles.filter((role) => !chosen || chosen.includes(role));

export const trackHost = linkHosts.spotify;

/** The short address of a track. Empty for an empty value, and `null` for anything that is no track. */
export const profileTrack = (value = ''): string | null => {
  if (!value) return '';
  const url = URL.parse(value);
  const track = /^\/track\/[A-Za-z\d]{22}(?=\/?$)/.exec(url?.pathname ?? '')?.[0];
  const plain = url?.protocol === 'https:' && url.host === trackHost && !url.username && !url.password;
  return plain && track ? `https://${trackHost}${track}` : null;
};

/* ---- Readable colours ---- */

const channels = (hex: string): number[] => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255);

const luminance = (hex: string): number => {
  const [red = 0, green = 0, blue = 0] = channels(hex).map((channel) =>
    channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
};

/** The contrast between two colours, from 1 to 21. */
export const contrast = (one: string, other: string): number => {
  const [darker = 0, lighter = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (lighter + 0.05) / (darker + 0.05);
};

const readable = 4.5;
/**
 * The backgrounds for which text is checked: the page itself, the panels over textures, and the plate with the name.
 */
const ground = '#101014';
const overTexture = '#55545e';
const namePlate = '#292831';
const electricWhite = '#e5e6ee';

export interface ReadableColors {
  surface: string;
  text: string;
  identityText: string;
  /** The text colour that the member chose. */
  requested: string;
  /** The text has another colour than the chosen one, so that it is readable. */
  adjusted: boolean;
  ratio: number;
  /** Readable colours similar to the chosen one, the most similar first. */
  suggestions: { value: string; hex: string }[];
}

/** The text colours of a page, changed where the chosen look would make them unreadable. */
export const readableProfile = (look: Partial<Profile> = {}, admin = false): ReadableColors => {
  const textured = Boolean(
    look.backgroundPhotoUrl || look.backgroundPhoto || (look.background && look.background !== 'plain'),
  );
  const surface = textured ? overTexture : profileColorHex(look.backgroundColor) || ground;
  const requested = profileColorHex(look.fontColor) || electricWhite;
  const identityText = contrast(requested, namePlate) >= readable ? requested : electricWhite;
  const asked = contrast(requested, surface);
  const common = { surface, requested, identityText };
  if (asked >= readable) return { ...common, text: requested, adjusted: false, ratio: asked, suggestions: [] };

  const wanted = channels(requested);
  const distance = (hex: string) =>
    channels(hex).reduce((sum, channel, index) => sum + (channel - (wanted[index] as number)) ** 2, 0);
  const suggestions = [...profileHexes]
    .map(([value, hex]) => ({ value, hex }))
    .filter(({ value }) => admin || freeColors.includes(value))
    .filter(({ hex }) => contrast(hex, surface) >= readable)
    .sort((one, other) => distance(one.hex) - distance(other.hex))
    .slice(0, 3);
  const text = suggestions[0]?.hex ?? (contrast('#08080a', surface) >= readable ? '#08080a' : '#ffffff');
  return { ...common, text, adjusted: true, ratio: contrast(text, surface), suggestions };
};
