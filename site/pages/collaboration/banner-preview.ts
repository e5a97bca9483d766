/** Keeps the banner preview of a page form in step with the draft. */
import { loadLook } from '../../account/shared/look-sheets.ts';
import { path } from '../../kit/answers.ts';
import type { SharedEditSnapshot } from '../../records/shared-edit-records.ts';

export const bannerPreview = (form: HTMLFormElement) => {
  const image = form.querySelector<HTMLImageElement>('[data-shared-banner-preview]');
  let published = image?.getAttribute('src') ?? '';
  let chosen = '';
  let last: SharedEditSnapshot | undefined;

  const forgetChosen = (): void => {
    // An object URL keeps its file in memory until it is revoked, so a new choice first lets the
    // old one go.
    if (chosen) URL.revokeObjectURL(chosen);
    chosen = '';
  };

  return {
    forgetChosen,
    /** Shows a file before it is uploaded. */
    choose(file: File): void {
      forgetChosen();
      chosen = URL.createObjectURL(file);
    },
    draw(snapshot: SharedEditSnapshot, current: (field: string) => unknown): void {
      // If the previous snapshot had `clearBanner` set and the published revision has moved since,
      // the old picture must not return as the last resort. This needs the previous snapshot, so
      // it comes before `last` is replaced.
      if (last?.values.clearBanner && last.publishedRevision !== snapshot.publishedRevision) published = '';
      last = snapshot;
      if (!image) return;
      const banner = String(current('banner') ?? '');
      // A cleared banner beats everything; then come the file chosen here, the banner in the draft
      // and the published picture.
      const source = current('clearBanner') ? '' : chosen || (banner && path`/community/media/${banner}`) || published;
      const bannerStyle = String(current('bannerStyle') || 'plain');
      image.closest('[data-banner-style]')?.setAttribute('data-banner-style', bannerStyle);
      void loadLook({ bannerStyle });
      if (source && source !== image.getAttribute('src')) image.src = source;
      image.hidden = !source;
      form.querySelector('[data-shared-banner-empty]')?.toggleAttribute('hidden', Boolean(source));
      // `??` keeps a position of 0, which `||` would turn into 50.
      image.style.objectPosition = `${current('bannerX') ?? 50}% ${current('bannerY') ?? 50}%`;
    },
  };
};
