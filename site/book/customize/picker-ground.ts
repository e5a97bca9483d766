/** A picker with pictures, and the one kind of picture that a category page needs. The others load with the editors. */
import type { Item } from '../../kit/forms/choices.ts';
import { mountCrewPickers, searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import { withBookLooks } from '../looks/book-sheets.ts';
import { collectionLook } from '../looks/collection-look.ts';
import './community-book-pickers.css';

/**
 * The class of the outer element is what `mountPickersWith` searches for, so a picker drawn
 * without this wrapper would get no pictures.
 */
export const bookPicker = (
  name: string,
  label: string,
  choices: readonly Item[],
  value: string,
  { empty = null, attributes = nothing }: { empty?: string | null; attributes?: Markup } = {},
): Markup =>
  html`<div class="kx-book-picker">${searchableSelect(name, label, choices, { value, empty, attributes, placeholder: 'Search options', retainSelection: true, toggle: true })}</div>`;

/** Pickers that list every matching option. The others ask for a narrower search. */
const listedWhole =
  /^(?:material|materialColor|spine|placement|emblem|categoryEmblem|paper|view|reveal|spreadLayout|noteStyle|noteFont)$/;

/**
 * Goes over the pickers under `root` and gives each one the pictures and the limit for its name.
 * Sticker and category pickers are not in `listedWhole`, so they show 16 results at most.
 */
export const mountPickersWith = (
  root: ParentNode,
  picture: (name: string, value: string, form: HTMLFormElement | null) => Markup | undefined,
): void => {
  for (const holder of root.querySelectorAll('.kx-book-picker')) {
    const list = holder.querySelector('select');
    if (!list) continue;
    mountCrewPickers(holder, {
      // The form is read from the list at the time of each call, and is null for a list outside a
      // form. A picture can therefore follow the other choices in the same form.
      resultArtwork: (name, value) => picture(name, value, list.form),
      maxResults: listedWhole.test(list.name) ? Number.POSITIVE_INFINITY : 16,
    });
  }
};

/** The frame around an option's picture. */
export const lookSample = (kind: string, value: string, picture?: Value): Markup =>
  withBookLooks(
    html`<span class="kx-book-look" data-sample="${kind}" data-look="${value}" aria-hidden="true" ${scenePack(value) && html`data-scene-look`}>${picture}</span>`,
  );

/**
 * The same piece of markup four times over, which is enough for a small picture of a grid.
 */
export const fourOf = (cell: Markup): Markup[] => [cell, cell, cell, cell];
const rows = fourOf(html`<span class="kx-sticker-row"><i class="kx-sticker-art"></i></span>`);

/**
 * The paper is fixed at `charcoal`, so that the options differ only in their view.
 */
export const viewSample = (view: string): Markup =>
  lookSample(
    'view',
    view,
    html`<span ${collectionLook('charcoal', view)}><span class="kx-sticker-grid">${rows}</span></span>`,
  );
