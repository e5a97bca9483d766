/** Loads the private file or approved artwork that a button names, and shows the result beside the button. */
import { type Api, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile, fileBlob } from '../../kit/forms/files.ts';
import { fill } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import type { AgencyFile } from '../../records/operations-records.ts';

/**
 * The blob address must be released by hand, or the browser keeps the file in memory as long as
 * the page lives. Both `load` and `error` do it, as only one of them follows for a picture, and by
 * then the address is no longer needed.
 */
const showPicture = (result: HTMLElement, file: Blob): void => {
  const picture = new Image();
  picture.alt = 'Approved flyer preview';
  picture.src = URL.createObjectURL(file);
  for (const end of ['load', 'error']) picture.addEventListener(end, () => URL.revokeObjectURL(picture.src));
  result.replaceChildren(picture);
};

export const fetchFile = (api: Api, button: HTMLButtonElement): Promise<void> =>
  whileDisabled([button], async () => {
    const { agencyReceipt, agencyAsset = '' } = button.dataset;
    const result = button.parentElement?.querySelector('[data-asset-result]') as HTMLElement;
    try {
      // A receipt is appended as it stands, so it must bring its own leading slash. It goes before
      // an asset id, which is used only if the button has no receipt attribute.
      const file = await api<AgencyFile>(`/workspace/agency${agencyReceipt ?? path`/asset/${agencyAsset}`}`);
      // A picture of any other type, such as SVG, is downloaded even if a preview was asked for.
      if ('url' in file) {
        fill(result, outsideLink(file.url, 'Open approved asset'));
        result.querySelector('a')?.focus();
      } else if ('assetPreview' in button.dataset && /^image\/(?:png|jpeg|webp)$/.test(file.mime))
        showPicture(result, fileBlob(file));
      else {
        downloadFile({ ...file, filename: file.name }, document.createElement('a'));
        result.textContent = 'Download started.';
      }
    } catch (failure) {
      result.textContent = messageOf(failure);
    }
  });
