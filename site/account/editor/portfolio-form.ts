/** Lets photographers add photos to their portfolio, from the page editor and from the post menu. */

import { path } from '../../kit/answers.ts';
import { drawAfterWrite, sendPress } from '../../kit/forms/after-write.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { photoCreditFields, readPhotoCredits } from '../../kit/forms/photo-credit-fields.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dialogFrame, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import { pictures } from '../../kit/small-markup.ts';
import { fileId, fileKey } from '../../kit/sync/request-ids.ts';
import { discardQuestion, mediaPermissionFields, readMediaPermissions } from '../../posts/shared/media-permissions.ts';
import type { PortfolioPost } from '../../records/media-records.ts';
import { type CreditOptions, caption, creditOptions } from './profile-editor-form.ts';

/**
 * Both forms share these fields. The options are spread last, so a default credit given there
 * replaces the member's display name.
 */
const fields = (state: State, imageLabel: string, options: CreditOptions = {}): Markup =>
  html`${input('image', imageLabel, '', 'file', html`accept="${pictures}" required data-carried`)}${photoCreditFields(
    state,
    {},
    { defaultCredit: state.session.profile?.display_name ?? '', ...options },
  )}${caption('caption')}${mediaPermissionFields({ permittedUses: ['portfolio'] })}`;

/** The form below the page editor. */
export const portfolioForm = (state: State): Markup => {
  const isPhotographer = state.session.profile?.types?.includes('photographer');
  // The form is drawn for other members too, with its fieldset hidden and disabled. When the
  // photographer type is checked in the page editor, syncRoles finds the fieldset by its role and
  // opens it without drawing the page again.
  return html`<form id="portfolio-form">
    <fieldset class="panel" data-profile-role="photographer" ${!isPhotographer && html`hidden disabled`}>
      <legend>post a photo</legend>
      <p class="muted">Save the photographer role on your profile before posting.</p>
      ${fields(state, 'Image', creditOptions(state))}<button class="pill primary"><span>add to portfolio</span></button>
    </fieldset>
    <p class="form-error" role="alert"></p>
  </form>`;
};

/** The form in the dialog. */
export const portfolioComposer = (state: State): Markup => {
  // The dialog has no disabled state like the form in the page, so it refuses here, before
  // anything is drawn.
  if (!state.session.profile?.types?.includes('photographer'))
    throw new Error('Portfolio posting is available to photographers.');
  return dialogFrame({
    eyebrow: 'photographer / portfolio',
    title: 'Add Portfolio Photo',
    line: 'Band, venue and photographer stay with the photo. Use no band pictured when applicable. The K.X website photo section also needs its own permission below.',
    form: true,
    attributes: html`id="portfolio-post-form"`,
    body: html`${fields(state, 'Portfolio image')}<a href="#/media?upload=1">Upload a batch in Media library</a>`,
    foot: submitButton(html`<span>add to portfolio</span>`),
  });
};

export const composePortfolio = async ({ dialog, modal, state, loadCatalog }: ScreenHelpers): Promise<void> => {
  // The credit fields offer names from the catalogue, which many pages do not load.
  await loadCatalog();
  modal(portfolioComposer(state));
  // This needs the form that the line above has just put in the dialog.
  askBeforeClosing(dialog, dialog.querySelector('form') as HTMLFormElement, discardQuestion);
};

/** The picture that a form has already uploaded. If saving fails afterwards, the next attempt only sends the rest. */
const uploaded = new WeakMap<HTMLFormElement, { key: string; id: string }>();

/**
 * Saves in two requests: first the picture, then the post that names the picture by its id. It
 * works for the form in the dialog and for one that stays on the page, and tells them apart only
 * after saving.
 */
export const portfolioPosting = ({
  api,
  dialog,
  refresh,
  render,
  toast,
}: Pick<ScreenHelpers, 'api' | 'dialog' | 'refresh' | 'render' | 'toast'>): Sending<unknown> =>
  sending<void, object>({
    async send(form, data) {
      const file = data.get('image') as File;
      const credits = readPhotoCredits(data);
      const text = String(data.get('caption'));
      const key = fileKey(file);
      // The stored id counts only for the same file. If the member chooses another picture after a
      // failed attempt, the keys differ and the new picture is uploaded.
      let id = uploaded.get(form)?.key === key ? uploaded.get(form)?.id : undefined;
      id ??= (await imageUpload(api, file, credits.credit, text, fileId(form, file)))?.id;
      // Stored before the post is sent, because a refusal of the post ends this method at the next
      // request. A later picture replaces the entry of the earlier one.
      if (id) uploaded.set(form, { key, id });
      const post: PortfolioPost = { mediaId: id, ...credits, caption: text, ...readMediaPermissions(data) };
      await api('/portfolio', 'POST', post);
      // Once the post is saved the id is used up. Without this, choosing the same file again in a
      // form that stays on the page would post the old upload a second time.
      uploaded.delete(form);
    },
    onConflict: 'kept',
    listedIn: ['My page', '#/me'],
    // "Confirm that the creator permits this photo in a portfolio." leads to the permission
    // checkbox. Other messages are tied to no field.
    fieldOf: (message) => (/permits/.test(message) ? 'rightsAttestation' : undefined),
    async saved(_, form) {
      // A form in the page leaves the dialog alone. It is also why the form is reset below: it
      // stays there, and would still hold the posted photo.
      if (dialog.contains(form)) dialog.close();
      form.reset();
      await drawAfterWrite(
        { refresh, render, toast },
        { session: true, message: 'Added to your portfolio. Your profile visibility and approval apply.' },
      );
    },
  });

/* ---- Removing a photo ---- */

export const confirmRemoval = (id: string): Markup =>
  html`<h2><span>remove this portfolio photo?</span></h2>
    <p>This removes portfolio publication, including gallery reuse, featured photos and reposts. The original stays in Your Media. Existing normal posts and profile images keep their own audiences.</p>
    <button type="button" class="pill primary" data-action="confirm-remove-portfolio" data-id="${id}"><span>remove photo</span></button>`;

export const removePhoto = (shell: ScreenHelpers, button: HTMLElement): Promise<void> =>
  sendPress(button, shell, {
    // The button must carry the id of the photo, as the one drawn by confirmRemoval does.
    send: () => shell.api(path`/portfolio/${button.dataset.id ?? ''}`, 'DELETE', {}),
    saved() {
      shell.dialog.close();
      // What was written about the photo goes with it, and is not offered for copying.
      const id = CSS.escape(button.dataset.id ?? '');
      // Finds the credit fields by an element inside them that has the id of the photo. On a page
      // without such fields there is nothing to forget.
      const beside = document.querySelector(`.profile-photo-credits:has([data-id="${id}"])`);
      if (beside) forgetTyping(beside);
    },
    session: true,
    message: 'Portfolio photo removed.',
  });
