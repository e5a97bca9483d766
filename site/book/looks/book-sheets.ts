/**
 * The style sheets of the book's looks. What every member may use lies in the ground sheets; each pack has a
 * sheet of its own, which loads only where something of it is worn.
 */
import type { Markup } from '../../kit/markup.ts';
import { loadSheet } from '../../kit/style-sheets.ts';
import { sceneColors } from '../../kit/widgets/scene-colors.ts';
import '../../account/shared/look-fonts.css';
import './cuts.css';

const addresses = import.meta.glob<string>('./packs/*/look.css', { query: '?url', import: 'default', eager: true });

/** Older packs, whose options do not contain the pack's id: their typeface, and their options. */
const olderPacks = [
  ['pedal', 'typewriter', 'stompbox faceplate circuit pedalboard footswitch label'],
  ['riot-grrrl', 'rubik-dirt', 'zine inset xerox flyer-tear collage clipping'],
  ['indie', 'instrument-serif', 'sleeve jacket vellum record-bin sleeve-slide contact-sheet liner-note'],
  ['emo', 'dancing-script', 'diary letter-pocket letter-paper diary-index letter-unfold letter-stack margin-note'],
] as const;

/** The pack of each option. No two packs share a value, not even in different tables. */
const packs = new Map<string, { id: string; font: string }>([
  ...[...sceneColors.keys()].map((id) => [id, { id, font: id }] as const),
  ...olderPacks.flatMap(([id, font, values]) => values.split(' ').map((value) => [value, { id, font }] as const)),
]);

/** The typeface of the titles that goes with an option. */
export const packFont = (value: string): string => packs.get(value)?.font ?? 'rudire';

/** Most books use the site's own typeface, and never need the list of the others. */
const loadFont = (font: string): Promise<void> =>
  import('../../account/shared/look-sheets.ts').then(
    ({ loadLook }) => loadLook({ font }),
    () => {},
  );

const worn =
  /\bdata-(font|(?:binding-)?material|placement|paper|book-view|spread-layout|note-style|reveal-style)="([\w-]+)"/g;

/** Loads the style sheets of all looks in the markup, and returns when it can be shown. Never fails. */
export const loadBookLooks = async (markup: Markup, { lettering = true } = {}): Promise<void> => {
  const sheets = [...markup.toString().matchAll(worn)].map(([, attribute, value = '']) => {
    if (attribute === 'font') return lettering && value !== 'rudire' && loadFont(value);
    const address = addresses[`./packs/${packs.get(value)?.id}/look.css`];
    return address && loadSheet(address);
  });
  await Promise.all(sheets);
};

/** For markup that is shown at once, as in an editor's preview: its style sheets load afterwards. */
export const withBookLooks = (markup: Markup): Markup => {
  void loadBookLooks(markup);
  return markup;
};
