/** The lettering and the paper of the notes on a spread. */
import {
  appearanceChoice,
  type CosmeticAccess,
  cosmeticAllowed,
  profileFonts,
} from '../../account/shared/community-customization.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';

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
