/** Uploading artwork from the form, and downloading it. */
import { type Api, apiError } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { fill, html } from '../../kit/markup.ts';
import type { WorkspaceFile } from '../../records/desk-records.ts';

/**
 * Carries artwork between the user's files and the API. `follow` watches the file field and
 * `image` turns the chosen file into base64 for a request, while `open` fetches a stored file to
 * show or download. They share one pending promise and a list of object URLs, both of which `stop`
 * clears, so it must be called when the page is left. The file code loads on first use.
 */
const fileTools = () => import('../../kit/forms/files.ts');

export const sayOfUpload = (form: HTMLFormElement, words: string): void => {
  const line = presentForm(form).querySelector('[data-flyer-upload-status]');
  if (line) line.textContent = words;
};

export const artworkFiles = (api: Api) => {
  /** Pending while the file chooser is open: a form can be sent by keyboard before a file is chosen. */
  let choosing: PromiseWithResolvers<void> | undefined;
  // Object URLs keep their data in memory until revoked, so each is noted here for `stop`.
  const previews: string[] = [];
  // Clearing the promise lets the next click start a fresh wait. With nothing pending this does
  // nothing.
  const chosen = (): void => {
    choosing?.resolve();
    choosing = undefined;
  };

  return {
    follow(section: HTMLElement): void {
      const onField = (type: string, run: () => void) =>
        section.addEventListener(type, ({ target }) => (target as Element).matches('[type=file]') && run());
      onField('click', () => {
        // A second click keeps the first promise, since `image` may already be waiting on it.
        choosing ??= Promise.withResolvers();
      });
      onField('change', chosen);
      // Closing the chooser without a choice fires no change event; without this line a waiting
      // `image` would hang.
      onField('cancel', chosen);
    },

    stop(): void {
      // Releases a waiting `image` first; if the form has gone, it then throws instead of sending.
      chosen();
      for (const address of previews.splice(0)) URL.revokeObjectURL(address);
    },

    /** The chosen image for a request body; `undefined` if the version is only a link. */
    async image(form: HTMLFormElement, link: unknown): Promise<{ name: string; base64: string } | undefined> {
      if (choosing) {
        sayOfUpload(form, 'Waiting for the artwork selection…');
        await choosing.promise;
      }
      // Looked up after the wait, because the page may have changed meanwhile.
      const present = presentForm(form);
      if (!present.isConnected) throw apiError('The artwork was not saved: the page was left before it was chosen.');
      const file = present.querySelector<HTMLInputElement>('[type=file]')?.files?.[0];
      // An empty file counts as none, so a link alone is enough.
      if (!file?.size) {
        if (link) return undefined;
        throw apiError('Choose an image or add a restricted HTTPS link.');
      }
      // 4 × 1024 × 1024 bytes; a file of exactly that size passes.
      if (file.size > 4_194_304) throw apiError('Choose an image up to 4 MB.');
      sayOfUpload(form, 'Reading artwork…');
      const { fileData } = await fileTools();
      const base64 = await fileData(file, { megabytes: 4 }).catch(() => {
        throw apiError('The selected artwork could not be read. Choose it again.');
      });
      sayOfUpload(form, 'Uploading artwork · leave this form open');
      return { name: file.name, base64 };
    },

    /** Shows the file in the card of its version, or downloads it if there is no card. */
    async open(pressed: HTMLElement): Promise<void> {
      const href = pressed.dataset.flyerFile ?? pressed.dataset.openFile ?? '';
      const holder = pressed.closest('[data-id]')?.querySelector('[data-flyer-preview]');
      if (!holder) return (await import('../shared/private-documents.ts')).downloadPrivate(api, pressed, href);
      return whileDisabled([pressed as HTMLButtonElement], async () => {
        const [file, { fileBlob }] = await Promise.all([api<WorkspaceFile>(href), fileTools()]);
        // Checked before the URL is made, so a card that vanished during loading leaves nothing to
        // revoke.
        if (!holder.isConnected) return;
        const address = URL.createObjectURL(fileBlob(file));
        previews.push(address);
        fill(
          holder,
          html`<img src="${address}" alt="Private artwork version: ${file.name}">
            <a href="${address}" download="${file.name}">Download ${file.name}</a>`,
        );
      });
    },
  };
};
