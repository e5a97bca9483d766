/** Buttons that any tool of the staff desk can use. */
import { type Api, messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';

/** The QR code of a ticket link, or a submitted photo. */
type Preview = { image: string } | { mime: string; base64: string };

const previewMarkup = (preview: Preview): Markup =>
  'image' in preview
    ? html`<img src="${preview.image}" alt="QR code for this ticket link"> <a class="pill" href="${preview.image}" download="kx-promo-qr.png">Download QR</a>`
    : html`<img src="${`data:${preview.mime};base64,${preview.base64}`}" alt="Submitted show photo">`;

export const showPreview = (button: HTMLButtonElement, api: Api): Promise<void> =>
  whileDisabled([button], async () => {
    const shown = await api<Preview>(`/workspace/staff${button.dataset.staffPreview}`).then(
      previewMarkup,
      (failure) => html`<span role="alert">${messageOf(failure)}</span>`,
    );
    const box = button.parentElement?.querySelector('[data-preview-result]');
    if (box) fill(box, shown);
  });
