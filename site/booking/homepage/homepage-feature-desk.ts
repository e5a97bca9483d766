/** Handles the pages of the homepage desk. Every write returns the whole layout, which is redrawn in place. */
import { messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile as downloadFeatureMaterial, fileData, type SentFile } from '../../kit/forms/files.ts';
import { errorLine, goOn, sending } from '../../kit/forms/form-sender.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { stack, statusLine } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { FeatureRequestReview, HomepageLayout, HomepageShows } from '../../records/promotion-records.ts';
import type { FeatureSlot } from '../../records/show-answers.ts';
import { deskHref, layoutDesk, layoutSlots, requestReview, showList } from './homepage-pages.ts';

/**
 * Derived from the factory, so the room's type for this screen follows each change to the methods
 * returned below.
 */
export type HomepageFeatureDesk = ReturnType<typeof createHomepageFeatureDesk>;

/**
 * Shows a message at one form and empties the status lines of all other forms on the desk, so that
 * only the latest message stands. It looks up the form with `presentForm` first, as a redraw may
 * have come in between. Outside a desk it does nothing.
 */
const say = (form: HTMLFormElement, message: string): void => {
  const here = presentForm(form);
  for (const line of here.closest('[data-feature-desk]')?.querySelectorAll('.status-line') ?? [])
    line.textContent = here.contains(line) ? message : '';
};

export const createHomepageFeatureDesk = ({ api, staffFrame, ...shell }: ScreenHelpers) => {
  // The layout last received, shared by all the methods below. It supplies the show's id and the
  // revision for the next write, so the layout page must have been opened before an upload or a
  // save.
  let layout: HomepageLayout;

  const layoutPath = () => path`/admin/homepage-features/${layout.show.id}`;

  // Takes over a layout that a write or a reload returned, and redraws the desk with it.
  const show = async (next: HomepageLayout, form: HTMLFormElement): Promise<void> => {
    const desk = presentForm(form).closest<HTMLElement>('[data-feature-desk]');
    // The member may have left the page or opened another show while the answer was on its way.
    // Taking it over then would put one show's layout and revision in the place of another's.
    if (!desk?.isConnected || next.show.id !== layout.show.id) return;
    layout = next;
    await redraw(desk, html`${layoutDesk(next)}`);
    // A tick must not survive in a removal box that the new layout has disabled.
    for (const box of desk.querySelectorAll<HTMLInputElement>('[name="remove"]:disabled')) box.checked = false;
  };

  /** Runs writes one after another, as each needs the revision that the last one returned. */
  const alone = async (form: HTMLFormElement, write: () => Promise<HomepageLayout>): Promise<HomepageLayout> => {
    say(form, '');
    // Covers the buttons of the whole desk and not just this form's, because uploads and the
    // layout form share one revision.
    const buttons = document.querySelectorAll<HTMLButtonElement>('[data-feature-desk] button');
    // Clears the progress message after a failure too. On success this happens before `saved`
    // writes its own message.
    return whileDisabled([...buttons], write).finally(() => say(form, ''));
  };

  // Fetches the current layout, so that the next attempt carries the current revision.
  const onConflict = async (form: HTMLFormElement) => show(await api<HomepageLayout>(layoutPath()), form);

  // The attribute set here marks the element that messages, redraws and button locking look for.
  const framed = (body: Value): Promise<Markup> =>
    staffFrame('homepage-feature', stack(body, { attributes: html`data-feature-desk` }));

  return {
    list: async (): Promise<Markup> => framed(showList(await api<HomepageShows>('/admin/homepage-features'))),
    async requests(): Promise<Markup> {
      const { items } = await api<{ items: FeatureRequestReview[] }>('/admin/homepage-feature-requests');
      return framed(requestReview(items));
    },
    async layout({ params: { show }, fresh }: Visit<{ show: string }>): Promise<Markup> {
      layout = await fresh(api<HomepageLayout>(path`/admin/homepage-features/${show}`));
      return framed(layoutDesk(layout));
    },

    forms: {
      upload: sending({
        onConflict,
        send: (form, data) =>
          alone(form, async () => {
            const slot = form.dataset.slot as FeatureSlot;
            const file = data.get('file') as File;
            // Path and revision are read before the file is, which takes time. If another show is
            // opened meanwhile, both still belong to the show that the upload was meant for.
            const to = layoutPath();
            const { revision } = layout;
            const { label, max } = layoutSlots[slot];
            say(form, 'Uploading media…');
            // The limit comes from the slot: for the background, the refusal reads "Choose a
            // part-feature background under 4 MB."
            const base64 = await fileData(file, {
              megabytes: max,
              refusal: `Choose a ${label.toLowerCase()} under ${max} MB.`,
            });
            return api(`${to}/media`, 'POST', { revision, slot, filename: file.name, base64 });
          }),
        async saved(next: HomepageLayout, form) {
          const slot = form.dataset.slot as FeatureSlot;
          const removal = document.querySelector<HTMLInputElement>(`[name="remove"][value="${slot}"]`);
          // A tick made earlier for this slot would otherwise remove the new file with the next
          // save of the layout.
          if (removal) removal.checked = false;
          // Also drops the chosen file, which the layout form would otherwise report as not
          // uploaded yet.
          form.reset();
          // The layout may have been refused because this file was not uploaded yet.
          document.querySelector('[data-feature-form="layout"] .form-error')?.replaceChildren();
          // The redraw must come first, so that the message is written into the form as it stands
          // afterwards.
          await show(next, form);
          say(form, `${layoutSlots[slot].label} uploaded to draft.`);
        },
        elsewhere: 'Homepage media uploaded to draft.',
      }),

      layout: sending({
        onConflict,
        send(form, data) {
          // Each file has a form of its own, and would not be sent with the layout.
          const inputs = [...document.querySelectorAll<HTMLInputElement>('[data-feature-desk] [name=file]')];
          // If several files are waiting, the error names the first. It is thrown before anything
          // is sent.
          const [chosen] = inputs.flatMap(({ files }) => [...(files ?? [])]);
          if (chosen) throw new Error(`${chosen.name} is chosen but not uploaded yet. Upload or remove it first.`);
          return alone(form, () =>
            api(layoutPath(), 'PUT', {
              revision: layout.revision,
              mode: data.get('mode'),
              remove: data.getAll('remove'),
            }),
          );
        },
        async saved(next: HomepageLayout, form) {
          await show(next, form);
          say(form, 'Homepage layout saved.');
        },
        elsewhere: 'Homepage layout saved.',
      }),

      decision: sending({
        onConflict: 'drawn',
        // The revision is that of the request, taken from its card, and has nothing to do with
        // `layout`. It comes after the form's fields, so none of them can replace it.
        send: ({ dataset: { id = '', revision } }, data) =>
          api<{ eventId?: string }>(path`/admin/homepage-feature-requests/${id}`, 'POST', {
            ...Object.fromEntries(data),
            revision: Number(revision),
          }),
        // An answer with an event id leads to that show's layout page. Without one the request was
        // declined, and a line takes the place of the card's contents.
        saved({ eventId }: { eventId?: string }, form) {
          const card = form.closest('.panel');
          if (eventId) goOn(form, deskHref + path`/${eventId}`, shell.go);
          else if (card) fill(card, statusLine('Request declined.'));
        },
        elsewhere: 'Homepage request answered.',
      }),
    },

    // Clears the form's earlier error, then fetches the file with the button disabled. A failed
    // request is shown in the form's error line and not passed on to the caller.
    download(pressed: HTMLElement): Promise<void> {
      const form = pressed.closest('form') as HTMLFormElement;
      const route = path`/admin/homepage-feature-requests/${form.dataset.id ?? ''}/media/${pressed.dataset.featureDownload ?? ''}`;
      errorLine(form).textContent = '';
      return whileDisabled([pressed as HTMLButtonElement], () =>
        api<SentFile>(route).then(downloadFeatureMaterial, (failure) => {
          errorLine(form).textContent = messageOf(failure);
        }),
      );
    },
  };
};
