/** The head of a band's or a venue's page, in the look that its team chose. */
import { croppedPicture } from '../../account/shared/profile-canvas.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { avatar } from '../../kit/small-markup.ts';
import { bannerCredit, imageCredit } from '../../posts/shared/page-photos.ts';
import type { LookField, PageLook } from '../../records/shared-edit-records.ts';
import './page-canvas.css';

const plainLook = {
  accent: 'white',
  background: 'plain',
  frame: 'plain',
  photoStyle: 'plain',
  bannerStyle: 'plain',
  font: 'scene',
};

/** Most pages have no special look, so the tables of all looks load only when needed. */
let lookAttributes = (_: PageLook): Markup =>
  html`data-frame="plain" data-photo-style="plain" data-banner-style="plain" data-font="scene" data-accent="white" data-uncoloured`;

/** Resolves when the page's look can be drawn. */
export const loadLook = async (page: PageLook): Promise<void> => {
  if (Object.entries(plainLook).every(([field, plain]) => (page[field as LookField] || plain) === plain)) return;
  const [attributes, sheets] = await Promise.all([
    import('../../account/shared/look-attributes.ts'),
    import('../../account/shared/look-sheets.ts'),
  ]);
  lookAttributes = attributes.lookAttributes;
  await sheets.loadLook(page);
};

interface Canvas {
  className?: string;
  /** Shown on the name plate, below the name. */
  under?: Value;
  /** Shown below the plate: the introduction, and the buttons. */
  body?: Value;
}

/** Await `loadLook(page)` before you show it. */
export const pageCanvas = (page: PageLook & { name: string }, { className, under, body }: Canvas): Markup => {
  const { name, photoUrl = '', bannerUrl } = page;
  const cover = bannerUrl && [croppedPicture(bannerUrl, page.bannerX, page.bannerY), bannerCredit(page)];
  return html`<section class="profile-canvas band-page ${className} ${page.background || 'plain'}-bg" ${lookAttributes(page)}>
    <div class="profile-cover">${cover}</div>
    <div class="profile-showcase">
      <div class="profile-identity">
        ${avatar({ display_name: name, photoUrl })}
        <div class="profile-name"><h1 ${name.length > 24 && html`class="long-name"`}>${name}</h1>${under}</div>
      </div>
      ${imageCredit(page.photoAttribution, 'photo:')}
    </div>
    <div class="profile-inner">${body}</div>
  </section>`;
};
