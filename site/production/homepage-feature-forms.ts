/** Sends a request for a place on the home page, and the films and pictures for it. */
import { path } from '../kit/answers.ts';
import { drawAfterWrite } from '../kit/forms/after-write.ts';
import '../kit/forms/decisions.ts';
import { fileData } from '../kit/forms/files.ts';
import { sendForm, sending } from '../kit/forms/form-sender.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import type { HomepageFeatureRequest } from '../records/show-answers.ts';
import { featureMaterialSlots, type MaterialSlot } from './homepage-feature-request.ts';

/**
 * The limit is in megabytes, as in `MaterialSlot.max`.
 */
export const readFeatureFile = (file: File | null | undefined, max: number): Promise<string> =>
  fileData(file, { megabytes: max });

/**
 * Call it after each drawing, since a redrawn panel is a new element without a listener. Without a
 * panel on the page it does nothing.
 */
export const mountFeatureRequest = (root: ParentNode, shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>): void => {
  const { api } = shell;
  const panel = root.querySelector<HTMLElement>('[data-promoter-feature]');
  // A second listener on the same panel would have its own `writing` flag and send each form
  // twice.
  if (!panel || 'mounted' in panel.dataset) return;
  panel.dataset.mounted = '';
  const address = path`/workspace/shows/${panel.dataset.id ?? ''}/feature-request`;
  const find = (selector: string) => panel.querySelector(selector) as HTMLElement;
  const say = (hook: 'status' | 'error', words: string) => {
    find(`[data-feature-request-${hook}]`).textContent = words;
  };
  // Read anew for each write, because a saved upload changes it. A panel drawn at revision 2 sends
  // 2 with its first upload; if the answer says 3, the next write sends 3.
  const revision = () => Number(panel.dataset.revision);
  // One flag for all forms of the panel. They share one revision, so a write begun before the last
  // answer would carry an outdated number.
  let writing = false;

  const upload = (slot: MaterialSlot) =>
    sending({
      onConflict: 'drawn',
      async send(_: HTMLFormElement, data: FormData) {
        say('status', 'Uploading material…');
        const file = data.get('file') as File;
        // A file over the slot's limit fails here, before anything is sent.
        const base64 = await readFeatureFile(file, slot.max);
        const body = { revision: revision(), slot: slot.id, filename: file.name, base64 };
        const request = await api<HomepageFeatureRequest>(`${address}/media`, 'POST', body);
        return { name: file.name, ...request };
      },
      // Changes the drawn panel in place instead of redrawing it, so wishes typed in the other
      // form stay as they are.
      saved({ revision, media, name }, form) {
        panel.dataset.revision = String(revision);
        find('[data-feature-materials-revision]').textContent = String(revision);
        find(`[data-feature-file="${slot.id}"]`).textContent = media[slot.id]?.filename ?? name;
        find(`[name=remove][value="${slot.id}"]`).removeAttribute('disabled');
        // Empties the file field. Otherwise `decide` would take the saved file for an unsaved one
        // and refuse to send the request.
        form.reset();
        say('status', 'Material saved.');
      },
      failed: () => say('status', ''),
    });

  // The action is 'submit' or 'withdraw', from the form's data attribute. The withdraw form has no
  // fields, so its mode and note are sent as null and its removals as an empty list.
  const decide = (action: string) =>
    sending({
      onConflict: 'drawn',
      send(_: HTMLFormElement, data: FormData) {
        // Each file has a form of its own, and would not be sent with the request.
        const files = [...panel.querySelectorAll<HTMLInputElement>('[name=file]')].flatMap(({ files }) => [
          ...(files ?? []),
        ]);
        // Thrown before the call, so nothing is sent. With several unsaved files, the message
        // names the first.
        if (files[0]) throw new Error(`${files[0].name} is chosen but not saved yet. Save or remove it first.`);
        return api(address, 'POST', {
          revision: revision(),
          action,
          mode: data.get('mode'),
          note: data.get('note'),
          remove: data.getAll('remove'),
        });
      },
      saved: () =>
        drawAfterWrite(shell, {
          message: action === 'submit' ? 'Feature request sent.' : 'Feature request withdrawn.',
          success: true,
        }),
    });

  panel.addEventListener('submit', async (event) => {
    const form = event.target as HTMLFormElement;
    const { featureRequestUpload, featureRequestAction } = form.dataset;
    const slot = featureMaterialSlots.find(({ id }) => id === featureRequestUpload);
    // Any other form inside the panel is left to its own handlers.
    if (!slot && !featureRequestAction) return;
    event.preventDefault();
    event.stopPropagation();
    // Comes after `preventDefault`, so that a second press during a write is dropped and does not
    // make the browser submit the form itself.
    if (writing) return;
    writing = true;
    // Messages appear in the form whose button was pressed.
    form.append(find('[data-feature-request-status]'), find('[data-feature-request-error]'));
    say('error', '');
    // A form with a known slot is an upload; otherwise its action decides.
    await sendForm(form, slot ? upload(slot) : decide(featureRequestAction ?? ''), shell, event.submitter);
    writing = false;
  });
};
