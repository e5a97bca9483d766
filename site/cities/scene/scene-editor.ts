/** Editing a resource or an opportunity: saving after a preview, and polling the record in the meantime. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { goOn, type Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { type LivePage, livePage } from '../../kit/sync/live-page.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import type { Made } from '../../records/plain-answers.ts';
import type { SceneEditPreview } from '../../records/scene-listing-records.ts';
import type { Editor } from './editor-parts.ts';
import { sayAtFields } from './refused-fields.ts';
import type { ScenePlace } from './words.ts';

/**
 * Runs the edit page of a resource or an opportunity from loading to the confirmed save. The calls
 * come in a fixed order: page loads the record and its editor into next, mount moves them to open
 * once the section exists and starts polling unless the record is new, and stop ends the polling
 * and the review. A submitted form passes through a preview first, and the editor for its kind
 * supplies the fields, the body to send and the words of the preview. Saving and polling share the
 * object in open, so both work on the same record.
 */
type Edit = { version?: string; revision?: number };
type Save = { intent: string; entry: { title: string } };

interface Opened {
  route: string;
  place: ScenePlace;
  editor: Editor<Edit, Save>;
  edit: Edit;
}

const editors = {
  resources: async () => (await import('./resource-editor.ts')).resourceEditor,
  opportunities: async () => (await import('./opportunity-editor.ts')).opportunityEditor,
};

const listNames = { resources: 'the resources', opportunities: 'the listings' };

export const createSceneEditor = (shell: ScreenHelpers) => {
  // Holds what page loaded until mount takes it. mount clears it, so one load is mounted once at
  // most.
  let next: Opened | undefined;
  /** The current page. */
  let open: Opened & { section: HTMLElement };
  let live: LivePage<Edit> | undefined;
  /** The form and page that each write came from. */
  const madeWith = new WeakMap<Save, { form: HTMLFormElement; place: ScenePlace }>();

  // The route is given as a function because open has no value yet when this object is built, and
  // changes with each mounted page.
  const review = reviewPage<Save, SceneEditPreview<Save['entry']>, Made>(shell, {
    ...signed(shell.api, () => open.route),
    // The save object itself is the key under which the form and place are kept. That lets done
    // find where a write came from even if open has moved on to another page, but it works just
    // with this very object, not with a copy.
    input(form, data) {
      const save = open.editor.body(open.edit, data);
      madeWith.set(save, { form, place: open.place });
      return save;
    },
    panel: (preview, { intent }) => ({
      title: `Review exact ${spaced(intent)}`,
      body: html`<p>${preview.effect}</p><h3>${preview.entry.title}</h3>${open.editor.review(preview, open.edit)}`,
      confirm: `Confirm ${spaced(intent)}`,
    }),
    // Names a list for a new record alone. A staff member creating a resource gets 'the resources'
    // with #/admin/resources; anyone else gets the manage list of the kind.
    listedIn() {
      const { kind, target, staff } = open.place;
      return target === 'new' ? [listNames[kind], staff ? `#/admin/${kind}` : `#/${kind}/manage`] : undefined;
    },
    texts: {
      refused: ' Your text is retained.',
      failed: ' Your proposed changes remain here.',
      done: 'Reviewed changes saved.',
    },
    done({ id }, save) {
      const { form, place } = madeWith.get(save) as { form: HTMLFormElement; place: ScenePlace };
      const hash = place.staff ? path`#/admin/${place.kind}/${id}` : path`#/${place.kind}/edit/${id}`;
      // A saved record that is already at its own address is drawn again in place, since setting
      // the same hash fires no hashchange event. A new record with the answered id r9 differs from
      // the open address, which ends in new or has no id, so it moves on.
      if (pathOf(location.hash) === hash) return drawAfterWrite(shell);
      return goOn(form, hash, shell.go);
    },
  });

  const watch = (watched: typeof open): LivePage<Edit> => {
    const { section, route, editor, place } = watched;
    return livePage<Edit>(section, {
      every: 7000,
      shown: watched.edit,
      load: () => shell.api(route),
      // Compares by version where the record has one, and by revision otherwise.
      compare: ({ version, revision }) => version ?? revision,
      draw(edit) {
        // The form has to be read before the redraw, while it still holds the reader's choices.
        // They go to the editor's page as the chosen values.
        const form = section.querySelector<HTMLFormElement>('[data-sr-form]');
        // This is the same object as open, so the next preview is built on the newer record too.
        // Without this line a save would lay the newly drawn fields over the old record and send
        // its old version.
        watched.edit = edit;
        redraw(section, editor.page(edit, place, form ? new FormData(form) : undefined));
        // Clear the error: it was about the older record.
        section.querySelector('[data-sr-form] > .form-error')?.replaceChildren();
      },
      news: 'offered',
      texts: {
        newer: 'This source changed. Your text is retained. ',
        take: 'Read latest source / keep my text',
        taken:
          'Latest source loaded. Only your changed fields were retained; other fields use the current records. Preview again.',
        down: 'Refresh failed. The last successful data and your text are retained.',
        ended: 'Editing access ended. Private details cleared.',
      },
    });
  };

  return {
    form: {
      ...review.form,
      // Lets the review send first, because the refusal is read from the error line that sending
      // leaves in the form. If the form has left the document by then, open may belong to another
      // page, so nothing is marked.
      async send(form, data) {
        await review.form.send(form, data);
        if (form.isConnected) sayAtFields(form, open.editor.refusals, data.get('intent') === 'publish');
      },
    } satisfies Sending<unknown>,

    async page(route: string, place: ScenePlace, fresh: Visit['fresh']): Promise<() => Markup> {
      const [editor, edit] = await fresh(Promise.all([editors[place.kind](), shell.api<Edit>(route)]));
      // The cast gives up the exact record type. It holds as long as the route and the editor come
      // from the same kind, as they do for the caller, which builds the route from place.kind.
      const opened = { route, place, edit, editor: editor as unknown as Opened['editor'] };
      next = opened;
      // Leaves the drawing to the caller, which may draw twice and change place.framed in between.
      // The place is therefore passed as the same object and read at each drawing.
      return () => opened.editor.page(edit, place);
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector<HTMLElement>('[data-scene-tools][data-mode="edit"]');
      if (!section || !next) return;
      const mounted = { ...next, section };
      open = mounted;
      next = undefined;
      const changed = (field: unknown) =>
        field instanceof HTMLSelectElement && mounted.editor.changed?.(field, mounted.edit);
      // Setting a select from code fires no change event, so restored typing is listened for under
      // its own event name.
      for (const type of ['change', 'kx-typing-restored'])
        section.addEventListener(type, ({ target }) => changed(target));
      // The router restored typing before these listeners existed, so run them once.
      section.querySelectorAll('select').forEach(changed);
      if (mounted.place.target !== 'new') live = watch(mounted);
    },

    stop(): void {
      live?.stop();
      review.stop();
    },
  };
};
