/** The section "photos + theme", which the editors of bands and of venues share. */
import { profilePresetPicker } from '../../account/shared/community-cosmetic-presets.ts';
import { plainLook, profileCosmeticGroups } from '../../account/shared/community-customization.ts';
import { path } from '../../kit/answers.ts';
import { checked, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { formGrid, linkButton, panel, stack } from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import type { PhotoPageKind } from '../../records/photo-records.ts';
import type { LookField, PageLook } from '../../records/shared-edit-records.ts';
import { sharedBannerPreview } from './panel.ts';
import '../../account/shared/pack-picker.css';

/**
 * Builds the form section in which an editor sets a page's photos, banner position and look. The
 * page kind picks a row of this table, and that row supplies the wording and the route segment for
 * everything below. Current values of the page prefill the controls, and the banner preview is
 * drawn from the same two position values as the sliders. The result is markup alone; saving is
 * left to the form around it.
 */
const words = {
  artist: { route: 'band', own: 'Band', remove: 'Remove current band', font: 'Band profile font' },
  venue: { route: 'venue', own: 'Venue', remove: 'Remove', font: 'Page font' },
};

export const themeFields = (kind: PhotoPageKind, page: PageLook & { id: string }, isAdmin: boolean): Markup => {
  const { route, own, remove, font } = words[kind];
  // Defaults step in only for undefined, so a stored 0, which is a valid end of the 0 to 100
  // range, is kept and not moved to the middle.
  const { bannerX = 50, bannerY = 50 } = page;
  const image = (field: 'photo' | 'banner', clear: string) =>
    stack(
      [
        input(`${field}File`, `${own} ${field}`, '', 'file', html`accept="${pictures}"`),
        (page[field] || page[`${field}Url`] || page.taggedImageSelected?.[field]) &&
          checked(clear, `${remove} ${field}`),
      ],
      { gap: 'tight' },
    );
  const look = (field: LookField, label: string) => {
    // Admin options are withheld from other editors, except the one the page already wears, so
    // that opening and saving the form does not change it. An admin option that belongs to a pack
    // gets no such exception.
    const offered = (profileCosmeticGroups[field] ?? []).filter(
      ({ admin, pack, value }) => !admin || isAdmin || (value === page[field] && !pack),
    );
    // An unset field shows the plain look as chosen.
    return select(field, label, offered, page[field] || plainLook[field]);
  };
  const range = html`min="0" max="100"`;
  return panel('photos + theme', [
    linkButton(path`#/${route}-photos/${page.id}`, 'Choose from tagged portfolio photos', { kind: 'text' }),
    formGrid([image('photo', 'clearPhoto'), image('banner', 'clearBanner')]),
    sharedBannerPreview(page.bannerUrl, bannerX, bannerY, page.bannerStyle),
    profilePresetPicker(isAdmin || []),
    formGrid([
      input('bannerX', 'Banner side to side', bannerX, 'range', range),
      input('bannerY', 'Banner up and down', bannerY, 'range', range),
    ]),
    formGrid(
      [
        look('accent', 'Color'),
        look('background', 'Background'),
        look('frame', 'Frame'),
        look('photoStyle', 'Photo treatment'),
        look('bannerStyle', 'Banner treatment'),
        look('font', font),
      ],
      { columns: 3 },
    ),
  ]);
};
