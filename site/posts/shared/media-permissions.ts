/** The uses of a picture that its creator allows. A credit is not a permission. */
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { MediaPermissions, MediaUse } from '../../records/media-records.ts';
import './media-permissions.css';

/**
 * Keys are the values that the form submits, and the order is that of the checkboxes. The `Record`
 * type requires a label for every `MediaUse`, so a new use also gets its checkbox.
 */
export const mediaUseLabels: Readonly<Record<MediaUse, string>> = {
  video_thumbnail: 'Thumbnail for an approved K.X TV release',
  portfolio: 'My photographer portfolio',
  site_feature: 'K.X website photo section',
  event_gallery: 'Linked show / artist galleries',
  shared_feature: 'Featured photos on tagged pages',
  shared_repost: 'Reposts by tagged pages',
  page_image: 'Tagged page profile or banner image',
};

/**
 * Without an argument the form starts at its most private: the empty choice "Not confirmed / keep
 * private" and no use ticked. Given stored permissions, it starts with those selected.
 */
export const mediaPermissionFields = ({
  rightsAttestation = '',
  permittedUses = [],
}: Partial<MediaPermissions> = {}): Markup =>
  html`<fieldset class="media-permissions"><legend>Creator permission</legend>${selectField(
    'rightsAttestation',
    'Your permission',
    [
      ['', 'Not confirmed / keep private'],
      ['creator', 'I created this image and can permit these uses'],
      ['authorized', 'The creator has authorized these uses'],
    ],
    rightsAttestation,
  )}<p class="muted">A credit is attribution, not permission. Only select uses the creator has allowed. No personal tagging or face identification.</p>${Object.entries(
    mediaUseLabels,
  ).map(
    ([use, label]) =>
      html`<label class="checkbox-line"><input type="checkbox" name="permittedUses" value="${use}" ${permittedUses.includes(use) && html`checked`}>${label}</label>`,
  )}</fieldset>`;

/**
 * Reads back the two field names that `mediaPermissionFields` writes, so names must change in both
 * places. Browsers leave unticked boxes out of the form data: with none ticked `permittedUses` is
 * an empty array, and a missing choice becomes an empty string.
 */
export const readMediaPermissions = (form: FormData): MediaPermissions => ({
  rightsAttestation: String(form.get('rightsAttestation') ?? ''),
  permittedUses: form.getAll('permittedUses').map(String),
});

/** The question before a dialog with unsaved photo details is closed. */
export const discardQuestion = 'Discard unsaved photo details or selection changes?';
