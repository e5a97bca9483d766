/** What the preset of each pack sets, for a profile and for a sticker book. */
import { defaultMaterialColor } from '../../book/shared/book-paint.ts';
import { noteFont } from '../../book/shared/note-looks.ts';
import { scenePacks } from '../../kit/widgets/scene-cosmetics.ts';
import type { ProfileLook } from '../../records/profile-records.ts';
import { profileColorFields } from './community-customization.ts';

/**
 * Fields that take a plain choice in every preset. A scene pack fills each of them with its own
 * id, so a field added here also has to be added to each preset written by hand below.
 */
const bookFields = ['material', 'placement', 'emblem', 'paper', 'view', 'reveal', 'spreadLayout', 'noteStyle'] as const;

/**
 * `spine` stands apart because a preset may leave it out, as Pedal does. Scene packs add it to the
 * list of fields themselves.
 */
type BookChoices = Record<(typeof bookFields)[number], string> & { spine?: string };

export interface CosmeticPreset {
  id: string;
  name: string;
  /**
   * May lack parts: Pedal names no font and no accent, and then neither key is present here.
   */
  profile: Partial<ProfileLook>;
  /**
   * `materialColor` and `noteFont` are worked out from `material` and `noteStyle`, so a row of the
   * table cannot choose them.
   */
  book: BookChoices & { materialColor: string; noteFont: string };
}

/**
 * The parts of a profile get the accent of the preset. A book's colour and note font depend on its material and note
 * paper.
 */
const preset = (id: string, name: string, look: Partial<ProfileLook>, book: BookChoices): CosmeticPreset => {
  // One accent fills every colour field: `hot-pink` gives each of them `hot-pink`, while Pedal,
  // without an accent, gives each `default`.
  const colors = Object.fromEntries(profileColorFields.map((field) => [field, look.accent ?? 'default']));
  // In both spreads the derived values come last, so they win over a value of the same name in the
  // given look or book.
  return {
    id,
    name,
    profile: { ...look, ...colors },
    book: { ...book, materialColor: defaultMaterialColor(book.material), noteFont: noteFont('', book.noteStyle) },
  };
};

// biome-ignore format: a table
export const cosmeticPresets: readonly CosmeticPreset[] = [
  ...scenePacks.map(({ id, name }) => preset(id, name,
    { font: id, accent: id, background: id, frame: id, photoStyle: id, bannerStyle: id },
    Object.fromEntries([...bookFields, 'spine'].map((field) => [field, id])) as BookChoices)),
  preset('pedal', 'Pedal',
    { background: 'pedalboard', frame: 'stompbox', photoStyle: 'footswitch', bannerStyle: 'faceplate' },
    { material: 'stompbox', placement: 'faceplate', emblem: 'eq', paper: 'circuit', view: 'pedalboard', reveal: 'footswitch', spreadLayout: 'pedalboard', noteStyle: 'label' }),
  preset('riot-grrrl', 'Riot Grrrl',
    { font: 'rubik-dirt', accent: 'hot-pink', background: 'cut-and-paste', frame: 'zine-staples', photoStyle: 'cutout', bannerStyle: 'flyer-wall' },
    { material: 'zine', spine: 'hot-pink', placement: 'inset', emblem: 'cutout-star', paper: 'xerox', view: 'zine', reveal: 'flyer-tear', spreadLayout: 'collage', noteStyle: 'clipping' }),
  preset('indie', 'Indie',
    { font: 'instrument-serif', accent: 'indie-ochre', background: 'indie-linen', frame: 'sleeve-edge', photoStyle: 'instant-print', bannerStyle: 'indie-contact-sheet' },
    { material: 'sleeve', spine: 'indie-ochre', placement: 'jacket', emblem: 'record-label', paper: 'vellum', view: 'record-bin', reveal: 'sleeve-slide', spreadLayout: 'contact-sheet', noteStyle: 'liner-note' }),
  preset('emo', 'Emo',
    { font: 'dancing-script', accent: 'emo-ink', background: 'emo-notebook', frame: 'diary-binding', photoStyle: 'emo-taped-photo', bannerStyle: 'emo-folded-letter' },
    { material: 'diary', spine: 'emo-ink', placement: 'letter-pocket', emblem: 'stitched-heart', paper: 'letter-paper', view: 'diary-index', reveal: 'letter-unfold', spreadLayout: 'letter-stack', noteStyle: 'margin-note' }),
];
