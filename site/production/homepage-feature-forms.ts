/** Sends a request for a place on the home page, and the films and pictures for it. */
import { messageOf, path } from '../kit/answers.ts';
import { drawAfterWrite } from '../kit/forms/after-write.ts';
import { fileData } from '../kit/forms/files.ts';
import { whileHeld } from '../kit/forms/hold.ts';
import { formSaved } from '../kit/forms/typing.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import type { HomepageFeatureRequest } from '../records/show-answers.ts';
import { featureMaterialSlots, type MaterialSlot } from './homepage-feature-request.ts';

export const readFeatureFile = (file: File | null | undefined, max: number): Promise<string> =>
  fileData(file, { megabytes: max });

export const mountFeatureRequest = (
  root: ParentNode,
  { api, render, toast }: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>,
): void => {
  const panel = root.querySelector<HTMLElement>('[data-promoter-feature]');
  if (!panel || 'mounted' in panel.dataset) return;
  panel.dataset.mounted = '';
  const address = path`/workspace/shows/${panel.dataset.id ?? ''}/feature-request`;
  const find = (selector: string) => panel.querySelector(selector) as HTMLElement;
  const say = (hook: 'status' | 'error', words: string) => {
    find(`[data-feature-request-${hook}]`).textContent = words;
  };
  let writing = false;

  const upload = async (form: HTMLFormElement, slot: MaterialSlot): Promise<void> => {
    say('status', 'Uploading material…');
    const file = new FormData(form).get('file') as File;
    const { revision, media } = await api<HomepageFeatureRequest>(`${address}/media`, 'POST', {
      revision: Number(panel.dataset.revision),
      slot: slot.id,
      filename: file.name,
      base64: await readFeatureFile(file, slot.max),
    });
    panel.dataset.revision = String(revision);
    find('[data-feature-materials-revision]').textContent = String(revision);
    find(`[data-feature-file="${slot.id}"]`).textContent = media[slot.id]?.filename ?? file.name;
    find(`[name=remove][value="${slot.id}"]`).removeAttribute('disabled');
    form.reset();
    say('status', 'Material saved.');
  };

  const decide = async (form: HTMLFormElement, action: string): Promise<void> => {
    const data = new FormData(form);
    await api(address, 'POST', {
      revision: Number(panel.dataset.revision),
      action,
      mode: data.get('mode'),
      note: data.get('note'),
      remove: data.getAll('remove'),
    });
    formSaved(form);
    const sent = action === 'submit' ? 'Feature request sent.' : 'Feature request withdrawn.';
    await drawAfterWrite({ render, toast }, { message: sent, success: true });
  };

  panel.addEventListener('submit', async (event) => {
    const form = event.target as HTMLFormElement;
    const { featureRequestUpload, featureRequestAction } = form.dataset;
    const slot = featureMaterialSlots.find(({ id }) => id === featureRequestUpload);
    if (!slot && !featureRequestAction) return;
    event.preventDefault();
    event.stopPropagation();
    if (writing) return;
    writing = true;
    // What comes of it is said where it was pressed.
    form.append(find('[data-feature-request-status]'), find('[data-feature-request-error]'));
    say('error', '');
    const button = (event.submitter ?? form.querySelector('button')) as HTMLButtonElement;
    try {
      await whileHeld([button], () => (slot ? upload(form, slot) : decide(form, featureRequestAction ?? '')));
    } catch (failure) {
      say('status', '');
      say('error', messageOf(failure));
    } finally {
      writing = false;
    }
  });
};
