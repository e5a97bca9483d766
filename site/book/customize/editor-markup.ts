/** The book's editor as it opens, and the samples beside it. */
import { availableCosmeticPresets, cosmeticPresetPicker } from '../../account/shared/community-cosmetic-presets.ts';
import type { CosmeticAccess } from '../../account/shared/community-customization.ts';
import type { PickerItem } from '../../kit/forms/choices.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { BookDesign } from '../../records/book-design-records.ts';
import type { EarnedSticker, StickerCategory, StickerDefinition } from '../../records/sticker-records.ts';
import { sortedBook } from '../collection/sticker-groups.ts';
import { coverMarkup } from '../cover/community-book-cover.ts';
import { bookEmblemMarkup } from '../cover/scene-book-emblems.ts';
import { collectionLook } from '../looks/collection-look.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { categories, stickerCategory } from '../shared/sticker-rules.ts';
import { spreadArtwork } from '../spreads/spread-artwork.ts';
import { bookPicker } from './community-book-pickers.ts';
import {
  type Choices,
  coverLooks,
  type LookField,
  lookFields,
  offersSpreadDefaults,
  optionsOf,
} from './customization.ts';
import './editor-dialog.css';
import './book-editor.css';

/** What the editor shows at one moment. */
export interface Editing {
  /**
   * The saved design. The samples still take from it what the form has no field for, such as the
   * cover's controls and toggles.
   */
  design: BookDesign;
  access: CosmeticAccess;
  awards: EarnedSticker[];
  /**
   * Holds the choices of all categories at once, although the form shows those of one.
   */
  choices: Choices;
  /**
   * The category whose choices fill the inside panel and whose stickers are offered there.
   */
  category: StickerCategory;
}

/**
 * The label of the empty choice for a category's sticker, where the stored value is an empty
 * string.
 */
export const LATEST = 'Use latest earned';

/**
 * The category is worked out from each sticker's definition, because the award itself is not asked
 * for one. Several functions here rely on this same list and order, so the picker and the samples
 * agree.
 */
export const stickersOf = ({ awards, category }: Pick<Editing, 'awards' | 'category'>): EarnedSticker[] =>
  sortedBook(awards.filter(({ definition }) => stickerCategory(definition) === category));

/**
 * Each item is the award's id, then its name, then its material, with an empty string where there
 * is no material. The id comes first because it is the value that the choices store and that the
 * option pictures are looked up by.
 */
export const stickerChoices = (awards: readonly EarnedSticker[]): PickerItem[] =>
  awards.map(({ id, definition: { name, material = '' } }) => [id, name, material]);

export const editorMarkup = (editing: Editing): Markup => {
  const { access, awards, choices, category } = editing;
  // Puts the three groups into one object so that `look` can find any field by name. This works
  // only as long as no name occurs in two groups, since a later one would replace an earlier one
  // without notice.
  const values = { ...choices.cover, ...choices.inside, ...choices.categories[category] };
  // Label, options and current value all hang on the one field name, which is also the name of the
  // form control.
  const look = (field: LookField) => bookPicker(field, lookFields[field][0], optionsOf(field, access), values[field]);
  // The ids have to match those of the tab buttons below: for `cover`, the button
  // `kx-book-tab-cover` controls `kx-book-panel-cover`, and the panel is labelled by that button
  // in turn.
  const panel = (tab: string, fields: Markup) =>
    html`<div role="tabpanel" id="kx-book-panel-${tab}" aria-labelledby="kx-book-tab-${tab}">${fields}</div>`;
  // The keys here must be the same two names that are passed to `panel`, or a tab would point at a
  // panel that does not exist.
  return html`<div role="tablist" aria-label="Customize Sticker Book">${Object.entries({
    cover: 'Cover',
    inside: 'Inside',
  }).map(
    ([tab, title]) =>
      html`<button type="button" role="tab" id="kx-book-tab-${tab}" data-book-tab="${tab}" aria-controls="kx-book-panel-${tab}">${title}</button>`,
  )}</div>
    <button type="button" class="pill" data-book-preview-toggle aria-expanded="false" aria-controls="kx-book-preview">Show preview</button>
    <section id="kx-book-preview" aria-label="Book preview"></section>
    <form data-book-design-form="customize">
      ${panel(
        'cover',
        html`${
          availableCosmeticPresets(access).length > 0 &&
          html`<div class="kx-book-packs">
            ${cosmeticPresetPicker('book', nothing, access)}
            <p class="hint">Packs style the cover and inside. You can change individual options after choosing one.</p>
          </div>`
        }
        ${coverLooks.map(look)}
        ${bookPicker('sticker', 'Cover sticker', stickerChoices(awards), values.sticker, { empty: 'No cover sticker' })}`,
      )}
      ${panel(
        'inside',
        html`${bookPicker('category', 'Category', Object.entries(categories), category)}
        <div>
          ${look('paper')}
          <button type="button" class="text-button" data-book-paper-all>Use this paper in all categories</button>
          <p class="hint" role="status" data-book-paper-status></p>
        </div>
        ${look('view')}
        ${bookPicker('categorySticker', 'Category cover sticker', stickerChoices(stickersOf(editing)), values.categorySticker, { empty: LATEST })}
        ${look('categoryEmblem')}
        <hr>
        ${look('reveal')}
        <div data-book-inline-opening hidden></div>
        ${offersSpreadDefaults(access) && [look('spreadLayout'), look('noteStyle')]}
        ${look('noteFont')}`,
      )}
      <p class="form-error" role="alert"></p>
      <div class="kx-editor-foot"><button type="submit" class="pill primary">Save</button></div>
    </form>`;
};

/**
 * Mixes unsaved and saved parts: the look comes from the choices, the controls and toggles from
 * the design. The hint appears only when no sticker is chosen, since the one on the cover is then
 * just a sample.
 */
export const coverSample = ({ design, awards, choices: { cover } }: Editing): Markup =>
  html`${coverMarkup(cover, awards, {
    controls: design.coverControls,
    toggles: design.coverToggles,
    bound: true,
    playEmblem: true,
    sampleSticker: true,
  })}${!cover.sticker && html`<p class="hint">Sample sticker for placement</p>`}`;

/** Up to three of the category's stickers, and never none. */
export const examplesOf = (editing: Editing): [StickerDefinition, ...StickerDefinition[]] => {
  // Stands in for a category without stickers. Its criteria follow the category, `event` for shows
  // and `contribution` for the others.
  const placeholder: StickerDefinition = {
    id: 'sample',
    name: 'Sample sticker',
    criteria: { kind: editing.category === 'shows' ? 'event' : 'contribution' },
    automatic: false,
    published: true,
    placeholder: true,
    artwork: '',
    color: '',
  };
  // The default applies only when the list is empty. Five stickers give the first and two more,
  // one sticker gives just itself, and none gives the placeholder alone, so the result always has
  // a first entry.
  const [first = placeholder, ...more] = stickersOf(editing).map(({ definition }) => definition);
  return [first, ...more.slice(0, 2)];
};

/**
 * Draws the inside of one category from the choices, so it has to be drawn again after a change.
 * The caller passes in whether the spread preview is open, because new markup would otherwise
 * start closed.
 */
export const insideSample = (editing: Editing, isSpreadOpen: boolean): Markup => {
  const { category, choices } = editing;
  const { paper, view, categorySticker, categoryEmblem } = choices.categories[category];
  const { spreadLayout, noteStyle, noteFont } = choices.inside;
  const examples = examplesOf(editing);
  // Looks only among this category's stickers. An empty choice or an id from elsewhere finds
  // nothing, and the first example is shown in the header instead.
  const pinned = stickersOf(editing).find(({ id }) => id === categorySticker)?.definition;
  // The examples are bare definitions without an award's id, so their position serves as one: `0`,
  // `1` and `2`. The entries of the spread below refer to the same ids, and the two must stay in
  // step.
  const awards = examples.map((definition, index) => ({ id: String(index), definition }));
  const spread = {
    layout: spreadLayout,
    entries: awards.map(({ id }) => ({ sticker: id })),
    captions: [{ text: 'Sample note', style: noteStyle, font: noteFont }],
  };
  return html`<div class="kx-inside-sample" ${collectionLook(paper, view)}>
      <header>
        <span>${stickerArtMarkup(pinned ?? examples[0])}</span>
        <h3 class="kx-book-category-title">${categories[category]}</h3>
        ${bookEmblemMarkup(categoryEmblem)}
      </header>
      <div class="kx-sticker-grid">${examples.map(
        (definition) =>
          html`<div class="kx-sticker-row">${stickerArtMarkup(definition)}<div class="kx-sticker-copy"><h4 class="kx-sticker-name">${definition.name}</h4></div></div>`,
      )}</div>
    </div>
    <details ${isSpreadOpen && html`open`}>
      <summary>New spread preview</summary>
      ${spreadArtwork(spread, awards)}
    </details>
    <button type="button" class="pill" data-book-play-opening>Preview opening</button>
    <div data-book-opening-stage hidden></div>`;
};
