import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { goOn, sending } from '../../kit/forms/form-sender.ts';
import { imageData } from '../../kit/forms/image-upload.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { bookingHref } from './vendor-markup.ts';

/** The picture was converted, so its name needs the ending of the new format. */
const nameOf = ({ name }: File, base64: string): string =>
  name.replace(/(\.\w+)?$/, base64.startsWith('/9j/') ? '.jpg' : '.webp');

/** Sends the forms of Vendor Work and of the Vendor Desk. The answer to a new application has its id. */
export const vendorForm = (shell: ScreenHelpers) =>
  sending({
    async send({ dataset }, data, requestId) {
      const { photo, ...fields } = Object.fromEntries(data);
      const base64 = await imageData(photo as File | undefined);
      return shell.api<{ id?: string }>(dataset.vendorForm ?? '', 'POST', {
        ...fields,
        action: dataset.vendorAction,
        revision: Number(dataset.revision),
        requestId,
        ...(base64 && { base64, fileName: nameOf(photo as File, base64) }),
      });
    },
    saved({ id }, form) {
      const message = form.dataset.done ?? '';
      if (!id) return drawAfterWrite(shell, { message, success: true });
      goOn(form, bookingHref({ id }), shell.go);
      return shell.toast(message);
    },
    onConflict: 'drawn',
  });
