/** The book's choice lists: searchable, with a small picture beside every option. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import { miniatureCover } from '../cover/community-book-cover.ts';
import { bookEmblemMarkup } from '../cover/scene-book-emblems.ts';
import { bookColor } from '../shared/book-paint.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import type { Award } from '../shared/sticker-rules.ts';
import { noteLook } from '../spreads/spread-artwork.ts';
import { fourOf, lookSample, mountPickersWith, viewSample } from './picker-ground.ts';

export { bookPicker, lookSample } from './picker-ground.ts';

/**
 * Wraps `optionSample` so that it also gets `awards`, which `mountPickersWith` does not know
 * about. Without awards, every option of the sticker pickers gets the `empty` frame, while the
 * other pickers look the same as before.
 */
export const mountBookPickers = (root: ParentNode, { awards = [] }: { awards?: readonly Award[] } = {}): void =>
  mountPickersWith(root, (name, value, form) => optionSample(name, value, form, awards));

/** Sets a picker's choice from code; a form without that picker is left alone. */
export const setPicker = (form: HTMLFormElement, name: string, value: string): void => {
  // `namedItem` gives null for an unknown name, and can give something other than a list for
  // another kind of control. The one `instanceof` check covers both.
  const list = form.elements.namedItem(name);
  if (!(list instanceof HTMLSelectElement)) return;
  list.value = value;
  // Setting `value` from code fires no event in the browser, so whoever listens on the list has to
  // be told. The event must come after the assignment, or listeners would still read the old
  // choice.
  list.dispatchEvent(new Event('crew-options'));
};

const cells = fourOf(html`<span><i class="kx-sticker-art"></i></span>`);

/**
 * Picks the picture by the field's name, not by its options, so a new picker needs a case here to
 * get one. A result of undefined means no picture at all, which is different from the `empty`
 * frame of a sticker picker.
 */
const optionSample = (
  name: string,
  value: string,
  form: HTMLFormElement | null,
  awards: readonly Award[],
): Markup | undefined => {
  // Reads what another field of the same form holds at this moment. The `||` makes the fallback
  // cover a missing form, a missing field and an empty value alike.
  const chosen = (field: string, fallback: string) =>
    (form?.elements.namedItem(field) as HTMLSelectElement | null)?.value || fallback;
  // A function, so the two colors are read only for the cover pictures, and again for each of
  // them.
  const paint = () => ({ materialColor: chosen('materialColor', 'charcoal'), spine: chosen('spine', 'charcoal') });
  const sample = (kind: string, picture?: Value) => lookSample(kind, value, picture);
  switch (name) {
    case 'sticker':
    case 'categorySticker': {
      const award = awards.find(({ id }) => id === value);
      // The choice of no sticker has an id that no award matches, so it ends up here with the
      // `empty` frame.
      return award ? sample('sticker', stickerArtMarkup(award.definition)) : sample('empty');
    }
    case 'materialColor':
    case 'spine':
      return sample('color', html`<span style="background:${bookColor(value)}"></span>`);
    case 'material':
      return sample('cover', miniatureCover({ material: value, ...paint() }));
    case 'placement':
      return sample(
        'placement',
        miniatureCover(
          { material: chosen('material', 'vinyl'), placement: value, ...paint() },
          { sampleSticker: true },
        ),
      );
    case 'emblem':
    case 'categoryEmblem':
      return value === 'none' ? undefined : sample('emblem', bookEmblemMarkup(value));
    case 'spreadLayout':
      return sample('spread', html`<span class="kx-spread-art" data-spread-layout="${value}">${cells}</span>`);
    case 'paper':
      return sample('paper', html`<span data-paper="${value}"></span>`);
    case 'category':
    case 'spreadCategory':
      return sample('category', fourOf(html`<i></i>`));
    case 'reveal':
    case 'style':
      return sample('reveal', scenePack(value) ? bookEmblemMarkup(value) : html`<b></b>`);
    case 'view':
    case 'bookView':
      return viewSample(value);
    case 'noteFont':
      return sample('font', html`<span data-font="${value}">Aa</span>`);
    case 'noteStyle':
      return sample('note', html`<span class="kx-spread-note" ${noteLook(value)}>Aa</span>`);
    default:
      return undefined;
  }
};
