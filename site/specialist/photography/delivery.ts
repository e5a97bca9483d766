/** Choosing photos from the member's library for a batch. */
import { input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, button, formGrid, hint, linkButton, panel, statusLine } from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import type { MediaItem, MediaLibraryResult } from '../../records/media-records.ts';
import { passage } from '../shared/media-desk.ts';
import { form } from './photo-desk.ts';

export type Library = Pick<MediaLibraryResult, 'items' | 'next'>;

const libraryLink = (hash: string): Markup =>
  linkButton(withReturn('#/media', hash), 'Upload / edit photos in Media library');

/**
 * Gives the reason why a photo cannot go to the gallery, or `false` when nothing stands in the
 * way. The attestation is looked at first: without it, the listed uses are not considered at all.
 */
const galleryObstacle = ({ rightsAttestation, permittedUses }: MediaItem): string | false =>
  rightsAttestation
    ? !permittedUses.includes('event_gallery') && 'Gallery use is not permitted. Private review is still available.'
    : 'Confirm creator permission in Media library.';

/** A hidden photo is visible to nobody else, so it cannot be delivered. */
export const mediaChoices = (items: readonly MediaItem[]): Markup[] =>
  items
    .filter(({ state }) => state !== 'hidden')
    .map((item) => {
      // An obstacle disables only the gallery checkbox and takes the place of its hint; the photo
      // can still be delivered for private review. Both checkboxes must stay inside the
      // `data-photo-file` element, since `pairTicks` finds one from the other through it, and the
      // search narrows by the same elements.
      const { id, preview, alt, caption, credits, creatorName } = item;
      const obstacle = galleryObstacle(item);
      return html`<div data-photo-file="${id}" role="group" aria-label="${alt || caption || 'Your uploaded photo'}">
        <img src="${preview}" alt="${alt || caption || 'Your uploaded photo'}" loading="lazy" decoding="async">
        <label class="checkbox-line"><input type="checkbox" name="mediaIds" value="${id}">Deliver this photo</label>
        <p>${photoCreditsMarkup({ ...credits, photographer: creatorName })}</p>
        <p class="muted">${caption || 'No caption'}</p>
        <label class="checkbox-line"><input type="checkbox" name="publicationIds" value="${id}" ${obstacle && html`disabled`}>Allow this photo in this show’s public gallery</label>
        ${hint(obstacle || 'Optional. Submission and approval do not publish.')}
      </div>`;
    });

/**
 * `kind` names the form and so selects its rule in `photoForms`, while `extra` is placed ahead of
 * the search field, as the show picker is for voluntary photos. A null `next` means that the
 * library is fully loaded, and the button for more is left out.
 */
export const deliveryForm = (
  hash: string,
  { items, next }: Library,
  kind: string,
  extra: Value,
  options: Parameters<typeof form>[3],
): Markup => {
  const search = html`placeholder="Caption, band, venue or creator" autocomplete="off" data-photo-file-search`;
  const body = [
    formGrid([extra, input('', 'Find a photo in this selection', '', 'search', search)]),
    statusLine('0 photos selected', { attributes: html`data-photo-selected` }),
    html`<div class="photo-sheet" data-photo-choices>${mediaChoices(items)}</div>`,
    next !== null &&
      actions(button('Load more of your photos', { attributes: html`data-photo-library-more data-next="${next}"` })),
    passage('note', 'Delivery note / optional', '', 2000),
  ];
  return panel('Deliver a batch', form(kind, body, 'Submit selected photos for review', options), {
    line: 'Check creator credit and gallery permission before delivering. Select up to 20 photos.',
    actions: libraryLink(hash),
  });
};

/** Updates the count and the rows for the ticks and the search. */
export const showSelection = (delivery: Element): void => {
  // Works from the present state of the form, so it can be repeated at any time. The count covers
  // each ticked delivery box in the form, whatever the search text is, and the line is rewritten
  // only when its words change.
  const search = delivery.querySelector<HTMLInputElement>('[data-photo-file-search]');
  narrow(delivery.querySelectorAll<HTMLElement>('[data-photo-file]'), search?.value);
  const line = delivery.querySelector('[data-photo-selected]');
  const count = `${delivery.querySelectorAll('[name=mediaIds]:checked').length} photos selected`;
  if (line && line.textContent !== count) line.textContent = count;
};

/** A photo for the gallery must also be delivered, so these two checkboxes depend on each other. */
const pairTicks = ({ target }: Event): void => {
  const box = target as HTMLInputElement;
  // Only two changes lead: ticking the gallery box and unticking the delivery box. Ticking
  // delivery alone leaves the gallery box as it is, and so does unticking the gallery box for
  // delivery. Other fields have neither name and never lead.
  const leads = box.name === (box.checked ? 'publicationIds' : 'mediaIds');
  const other =
    leads && box.closest('[data-photo-file]')?.querySelector<HTMLInputElement>(`input:not([name=${box.name}])`);
  // `click()` is used because setting `checked` would fire no change event. That event comes back
  // to `pairTicks`, where the second box does not lead, so it ends there. For example, ticking the
  // gallery box clicks delivery on, and a ticked `mediaIds` is not a leading change. The
  // comparison keeps a box that already agrees from being toggled away.
  if (other && other.checked !== box.checked) other.click();
};

/**
 * Listens on the form, so rows added later by `more` are covered without binding again. Call it
 * once for each drawn form, as a second call would add the counting listeners twice. The last line
 * corrects the count at once, since the markup starts from 0 whatever is ticked.
 */
export const bindDelivery = (delivery: HTMLFormElement): void => {
  delivery.addEventListener('change', pairTicks);
  for (const type of ['input', 'change']) delivery.addEventListener(type, () => showSelection(delivery));
  showSelection(delivery);
};
