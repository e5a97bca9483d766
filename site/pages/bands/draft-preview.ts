/** The shared draft, drawn like the band's page. */
import { hometownChoice } from '../../account/shared/community-customization.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { note } from '../../kit/parts.ts';
import type { State } from '../../kit/room.ts';
import type { BandKit, BandPage, EditedKit } from '../../records/band-records.ts';
import type { DraftValues } from '../../records/shared-edit-records.ts';
import { loadLook } from '../shared/page-canvas.ts';
import { publicMarkup } from './band-page.ts';
import { bandWithDefaults, type KitWithDefaults } from './band-words.ts';

/**
 * Lays the values of the shared draft over the published kit and draws the outcome with the markup
 * of the public page. Draft values win wherever they exist, while hometown and images need a
 * closer look before they fit the page.
 */
const draftBand = (published: BandPage, values: DraftValues): KitWithDefaults['band'] => {
  const band = bandWithDefaults({ ...published, ...values, links: String(values.links ?? '').split('\n') });
  const { hometown = '' } = published;
  // The form offers a coarser choice than the stored hometown. If that choice is unchanged, the
  // published wording stays; a newly chosen `MV` is written out as Morvane.
  band.hometown = band.hometown === hometownChoice(hometown) ? hometown : band.hometown.replace('MV', 'Morvane');
  // An image that the draft does not change stays the published one, with its credit.
  for (const [field, clear] of [
    ['photo', 'clearPhoto'],
    ['banner', 'clearBanner'],
  ] as const) {
    const id = band[field];
    // With neither a new image nor a request to clear, the loop moves on. A new id gives the
    // address of that image, and clearing gives an empty one. Both drop the credit, which belonged
    // to the old image.
    if (!id && !values[clear]) continue;
    band[`${field}Url`] = id && !values[clear] ? path`/community/media/${id}` : '';
    delete band[`${field}Attribution`];
  }
  return band;
};

export const draftPreview = async (state: State, published: BandKit, values: DraftValues): Promise<Markup> => {
  const band = draftBand(published.band, values);
  const { featureTitle: title = '', featureUrl: url, ...fields } = values as EditedKit;
  // A title without an address makes no feature, so the box stays hidden. `canEdit` is switched
  // off so that the preview is drawn as for a visitor who cannot edit.
  const view = { ...published, band, kit: { ...fields, ...(url && { feature: { title, url } }) }, canEdit: false };
  await loadLook(band);
  return html`<div class="band-preview">
    ${note('warning', 'Private draft preview / this is not published.')}
    ${publicMarkup(state, view, { preview: true })}
  </div>`;
};
