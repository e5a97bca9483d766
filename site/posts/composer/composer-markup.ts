/** The markup of the composer: its form, the preview of a saved draft, and the list of drafts. */
import { path } from '../../kit/answers.ts';
import { checked, labelWithNote, selectField } from '../../kit/forms/form-controls.ts';
import { photoCreditFields } from '../../kit/forms/photo-credit-fields.ts';
import { formattedField } from '../../kit/forms/rich-text-editor.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  button,
  dialogFrame,
  errorLine,
  fileLine,
  fold,
  hint,
  recordList,
  recordRow,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import type { State } from '../../kit/room.ts';
import { dateTime, pictures } from '../../kit/small-markup.ts';
import type { DraftFields, DraftList, PostAudience } from '../../records/post-records.ts';
import type { ActingIdentity } from '../../records/session-records.ts';
import { postBody } from '../shared/community-posts-ui.ts';
import { contentTypeLabels } from '../shared/post-vocabulary.ts';

/**
 * One text for each way of leaving: the `confirm` in `mayLeave`, the question before closing, and
 * the attribute on the form.
 */
export const leaveQuestion = 'Leave unsaved post changes? Save draft first to keep them.';

/**
 * The scene that the form offers in every case, whatever the draft holds.
 */
const homeScene = 'scene-morvane';

/**
 * The order here is the order of the options. The `Record` type makes a new audience without a
 * label a type error.
 */
const audiences: Record<PostAudience, string> = {
  everyone: 'Everyone allowed by my profile',
  followers: 'Approved followers',
  only_you: 'Only me',
};

/**
 * Every id except the home scene gets the same general label, so no lookup is needed and an
 * unfamiliar scene can still be shown.
 */
const sceneName = (id: string): string => (id === homeScene ? 'Morvane Valley' : 'Existing non-local scene');

/**
 * `name` must be a key of `steps` in the workflow. `mode` is the view in which `turnTo` shows the
 * button; those for the preview start hidden because the composer opens for editing. Without a
 * mode the button stays visible in both views.
 */
const step = (name: string, label: string, mode?: 'edit' | 'preview', kind?: 'primary' | 'text'): Markup =>
  button(label, {
    ...(kind && { kind }),
    attributes: html`data-post-step="${name}"${mode && html` data-post-mode="${mode}"`}${mode === 'preview' && html` hidden`}`,
  });

/**
 * The leading space separates it from the message that it follows in the error line.
 */
export const reloadPhotoButton: Markup = html` ${step('reload-photo', 'Reload photo details · keep post text')}`;

export const publishedNote = (post: string): Markup =>
  html` Preview again to put these changes into it, or <a href="${path`#/post/${post}`}">open the published post</a>.`;

/**
 * The field names and `data-` hooks are a contract with `openDraft`, which finds the photo, the
 * status line and both views by them. Rename them in both places.
 */
export const composerForm = (
  state: State,
  fields: Partial<DraftFields>,
  identities: readonly ActingIdentity[],
): Markup => {
  const { editId = '', sceneId = '' } = fields;
  // The map removes duplicates. With no scene, or with the home scene, it has one entry; with
  // `scene-x` it has two, so a draft about another scene keeps its choice when it is saved again.
  const scenes = new Map([homeScene, sceneId || homeScene].map((id) => [id, sceneName(id)]));
  // Both views lie in one form and switch only by `hidden`. Hidden fields still count in
  // `FormData`, so the draft can be read during the preview too.
  return dialogFrame({
    title: editId ? 'Edit post' : 'Create a post',
    line: 'Photo credits are optional.',
    form: true,
    wide: true,
    className: 'post-composer',
    attributes: html`id="post-form" data-id="${editId}" data-unsaved-question="${leaveQuestion}" novalidate`,
    errorHook: html`data-publish-error`,
    body: html`<div data-composer-edit data-post-mode="edit">
        <section>
          <h3 tabindex="-1">1 · Author</h3>
          ${authorField(fields, identities)}
        </section>
        <section>
          <h3>2 · Type, scene & audience</h3>
          ${selectField('contentType', 'Content type', Object.entries(contentTypeLabels), fields.contentType ?? 'community')}
          ${selectField('sceneId', 'Where is this update about?', [['', 'Unconfirmed / elsewhere'], ...scenes], sceneId)}
          ${hint('Choose Morvane only for an update about the Valley. Your home or page location does not tag a distant tour as local.')}
          <div data-post-audience>${selectField('audience', 'Who can see this post?', Object.entries(audiences), fields.audience ?? 'everyone')}</div>
          ${hint('', { attributes: html`data-post-boundary` })}
        </section>
        <section>
          <h3>3 · Content & credits</h3>
          ${formattedField('body', 'Your update', fields.body, html`maxlength="3000"`)}
          <div data-post-photo>${photoFields(fields)}</div>
          ${fold('Optional credits & genres', photoCreditFields(state, fields, { required: false }))}
        </section>
      </div>
      <section data-post-preview data-post-mode="preview" hidden>
        <h3 tabindex="-1">4 · Preview</h3>
        <div data-preview-card></div>
        ${hint('This is a preview. It is not a published post.', { attributes: html`data-preview-note` })}
      </section>`,
    foot: html`${statusLine('', { attributes: html`data-publish-state` })}
      ${step('save', 'Save private draft', 'edit')}
      ${step('preview', 'Preview post', 'edit', 'primary')}
      ${step('edit', 'Edit draft', 'preview')}
      ${submitButton('Publish post', { attributes: html`data-post-mode="preview" hidden` })}
      ${step('drafts', 'Your saved drafts', undefined, 'text')}`,
  });
};

/**
 * An author for whom the member may no longer post stays chosen, with a note, so that the draft does not silently
 * change its author.
 */
const authorField = ({ publisher = 'person', editId }: Partial<DraftFields>, identities: readonly ActingIdentity[]) => {
  const authors = new Map(identities.map(({ value, name }) => [value, name]));
  // The identities hold no name for this author, so a neutral label stands in.
  if (!authors.has(publisher)) authors.set(publisher, 'Your authorized identity');
  // The author of an existing post cannot be changed. A disabled select is left out of `FormData`,
  // so the hidden input carries the publisher instead; for a new post only the select does.
  return html`${selectField('publisher', 'Posting as', [...authors], publisher, { attributes: html`${editId && html`disabled`}` })}${
    editId && html`<input type="hidden" name="publisher" value="${publisher}">`
  }`;
};

/**
 * Also called after an upload with nothing but the new `mediaId`. That sets `mediaRevision` to 0,
 * clears the chosen file and unticks the removal box. The hidden inputs exist even without a
 * photo, as an empty id and 0, because the upload looks up `mediaId` to announce the change.
 */
export const photoFields = ({ mediaId = '', mediaRevision = 0 }: Partial<DraftFields>): Markup =>
  html`<input type="hidden" name="mediaRevision" value="${mediaRevision}"><input type="hidden" name="mediaId" value="${mediaId}">
    ${mediaId && html`<div class="composer-photo"><img src="${path`/community/media/${mediaId}`}" alt="Current attached photo">${checked('removePostImage', 'Remove attached photo')}</div>`}
    ${fileLine('postImageFile', labelWithNote(mediaId ? 'Replace photo / optional' : 'Photo / optional'), {
      accept: pictures,
      hint: 'Choose a JPEG, PNG or WebP.',
    })}`;

/** Posts of a page are public; only a person can choose an audience. */
export const showAudience = (form: HTMLFormElement): void => {
  // Read through `FormData` and not from the select, because in an edit the value comes from the
  // hidden input.
  const isPersonal = new FormData(form).get('publisher') === 'person';
  (form.querySelector('[data-post-audience]') as HTMLElement).hidden = !isPersonal;
  // Hiding the field does not clear it. Without this, a choice such as `only_you` would come back
  // unnoticed after switching to a page and back to `person`.
  if (!isPersonal) (form.elements.namedItem('audience') as HTMLSelectElement).value = 'everyone';
  (form.querySelector('[data-post-boundary]') as HTMLElement).textContent = isPersonal
    ? 'Your profile privacy and activity settings also limit this audience. Choosing Everyone does not make a private or Ghost account public. An image shared elsewhere can still be visible there.'
    : 'Shared-page posts are public. Save draft keeps unfinished work private to u.';
};

/**
 * Shows the fields that were last saved, not the live form, so the card matches the revision that
 * will be published. The audience label applies only to `person`; other publishers are shown as
 * public.
 */
export const previewCard = (fields: DraftFields, identities: readonly ActingIdentity[]): Markup => {
  const { publisher, sceneId, mediaId } = fields;
  // Empty parts drop out: band `A`, no venue and credit `C` give `A · C`. If all three are empty,
  // the result is an empty string and the credit line is omitted.
  const credits = [fields.band, fields.venue, fields.credit].filter(Boolean).join(' · ');
  return html`<article class="community-post">
    <p class="eyebrow">${contentTypeLabels[fields.contentType]}</p>
    <b>${identities.find(({ value }) => value === publisher)?.name ?? 'Your authorized identity'}</b>
    <p class="post-audience-label">${sceneId ? sceneName(sceneId) : 'Location unconfirmed'} · ${publisher === 'person' ? audiences[fields.audience] : 'Public shared-page post'}</p>
    ${postBody(fields.body)}
    ${mediaId && html`<div class="post-photo"><img src="${path`/community/media/${mediaId}`}" alt="Attached photo preview"></div>`}
    ${credits && html`<p class="post-credit">${credits}</p>`}
  </article>`;
};

/**
 * Each delete button carries the revision shown in its row, which `discard` sends along so that a
 * newer version can cause a conflict. The error line at the end is where `say` reports failures of
 * this list.
 */
export const draftList = ({ drafts }: DraftList): Markup =>
  dialogFrame({
    title: 'Your private post drafts',
    line: 'Only u can open these. Publication checks your current page access again.',
    body: html`${recordList(
      drafts.map(({ id, title, updated, revision }) =>
        recordRow({
          title,
          line: dateTime(updated),
          actions: [
            button('Resume draft', { small: true, attributes: html`data-resume-post="${id}"` }),
            button('Delete draft', {
              kind: 'text',
              small: true,
              attributes: html`data-discard-post="${id}" data-revision="${revision}"`,
            }),
          ],
        }),
      ),
      { empty: 'No saved drafts.' },
    )}${errorLine('', { attributes: html`data-publish-error` })}`,
  });
