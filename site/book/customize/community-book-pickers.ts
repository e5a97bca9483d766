/** The book's choice lists: searchable, with a small picture beside every option. */
import type { Item } from '../../kit/forms/choices.ts';
import { mountCrewPickers, searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import { miniatureCover } from '../cover/community-book-cover.ts';
import { bookEmblemMarkup } from '../cover/scene-book-emblems.ts';
import { withBookLooks } from '../looks/book-sheets.ts';
import { collectionLook } from '../looks/collection-look.ts';
import { bookColor } from '../shared/book-design.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import type { Award } from '../shared/sticker-rules.ts';
import { noteLook } from '../spreads/spread-artwork.ts';
import './community-book-pickers.css';

export const bookPicker = (
  name: string,
  label: string,
  choices: readonly Item[],
  value: string,
  { empty = null, attributes = nothing }: { empty?: string | null; attributes?: Markup } = {},
): Markup =>
  html`<div class="kx-book-picker">${searchableSelect(name, label, choices, { value, empty, attributes, placeholder: 'Search options', retainSelection: true, toggle: true })}</div>`;

/** These list every option that matches; the others ask for a narrower search. */
const listedWhole =
  /^(?:material|materialColor|spine|placement|emblem|categoryEmblem|paper|view|reveal|spreadLayout|noteStyle|noteFont)$/;

export const mountBookPickers = (root: ParentNode, { awards = [] }: { awards?: readonly Award[] } = {}): void => {
  for (const holder of root.querySelectorAll('.kx-book-picker')) {
    const list = holder.querySelector('select');
    if (!list) continue;
    mountCrewPickers(holder, {
      resultArtwork: (name, value) => optionSample(name, value, list.form, awards),
      showSelectionArtwork: true,
      maxResults: listedWhole.test(list.name) ? Number.POSITIVE_INFINITY : 16,
    });
  }
};

/** Sets a picker's choice from code; a form without that picker is left alone. */
export const setPicker = (form: HTMLFormElement, name: string, value: string): void => {
  const list = form.elements.namedItem(name);
  if (!(list instanceof HTMLSelectElement)) return;
  list.value = value;
  list.dispatchEvent(new Event('crew-options'));
};

/** The box that an option's picture stands in. */
export const lookSample = (kind: string, value: string, picture?: Value): Markup =>
  withBookLooks(
    html`<span class="kx-book-look" data-sample="${kind}" data-look="${value}" aria-hidden="true" ${scenePack(value) && html`data-scene-look`}>${picture}</span>`,
  );

const fourOf = (cell: Markup): Markup[] => [cell, cell, cell, cell];
const cells = fourOf(html`<span><i class="kx-sticker-art"></i></span>`);
const rows = fourOf(html`<span class="kx-sticker-row"><i class="kx-sticker-art"></i></span>`);

const optionSample = (
  name: string,
  value: string,
  form: HTMLFormElement | null,
  awards: readonly Award[],
): Markup | undefined => {
  const chosen = (field: string, fallback: string) =>
    (form?.elements.namedItem(field) as HTMLSelectElement | null)?.value || fallback;
  const paint = () => ({ materialColor: chosen('materialColor', 'charcoal'), spine: chosen('spine', 'charcoal') });
  const sample = (kind: string, picture?: Value) => lookSample(kind, value, picture);
  switch (name) {
    case 'sticker':
    case 'categorySticker': {
      const award = awards.find(({ id }) => id === value);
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
      return sample(
        'view',
        html`<span ${collectionLook('charcoal', value)}><span class="kx-sticker-grid">${rows}</span></span>`,
      );
    case 'noteFont':
      return sample('font', html`<span data-font="${value}">Aa</span>`);
    case 'noteStyle':
      return sample('note', html`<span class="kx-spread-note" ${noteLook(value)}>Aa</span>`);
    default:
      return undefined;
  }
};
