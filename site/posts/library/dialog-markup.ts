/** The library's three dialogs: details of one file, changing several files, and deleting for good. */
import { area, checked, input, labelWithNote, selectField } from '../../kit/forms/form-controls.ts';
import { photoCreditFields } from '../../kit/forms/photo-credit-fields.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dialogFrame, fieldset, hint, hinted, submitButton } from '../../kit/parts.ts';
import type { State } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { MediaBulkAction, MediaItem, MediaLibraryResult } from '../../records/media-records.ts';
import { mediaPermissionFields } from '../shared/media-permissions.ts';
import { mediaButton } from './library-markup.ts';
import './library-dialogs.css';

/** Checkboxes with a search field. */
const links = (name: string, find: string, choices: [id: string, label: string][], chosen: string[]): Markup =>
  html`<label>${find}<input type="search" data-media-find autocomplete="off"></label>
    <div class="media-links">${choices.map(
      ([id, label]) =>
        html`<label class="checkbox-line"><input type="checkbox" name="${name}" value="${id}" ${chosen.includes(id) && html`checked`}>${label}</label>`,
    )}</div>`;

/**
 * The day beside the title tells shows of the same name apart. A chosen show that is not among the
 * events of the result gets no checkbox; detailsIn notices that and keeps its id. Both the details
 * form and the bulk form are read by the field name eventIds, so a new name has to be changed
 * there too.
 */
const showLinks = ({ events }: MediaLibraryResult, chosen: string[]): Markup =>
  links(
    'eventIds',
    'Find a show',
    events.map(({ id, title, date }) => [id, `${title} · ${dayLabel(date)}`]),
    chosen,
  );

/**
 * Works like showLinks, with the names alone as labels. Only the details dialog uses it, and
 * detailsIn collects the ticked boxes under artistIds.
 */
const artistLinks = ({ artists }: MediaLibraryResult, chosen: string[]): Markup =>
  links(
    'artistIds',
    'Find an artist',
    artists.map(({ id, name }) => [id, name]),
    chosen,
  );

/**
 * The first entry of each pair is the value that the form sends. detailsIn turns everything except
 * public into private, so a third value added here would be saved as private until that is changed
 * as well.
 */
const visibilities = [
  ['private', 'Private · remove portfolio / gallery reuse'],
  ['public', 'Allow selected portfolio publication'],
] as const;

/**
 * The time of upload is a moment, so its calendar day depends on the zone, and the device's own
 * zone is used. Without a time the words "date unknown" appear.
 */
const uploadDate = (created: string): string => dayLabel(created, { zone: 'device', empty: 'date unknown' });

/**
 * Fills the form from the file, and is called again with the newest record after a conflict. The
 * field names are a contract with detailsIn, which reads them back. Members who are not
 * photographers get no visibility field, and detailsIn then leaves that value out of the request.
 * The size is rounded to whole kilobytes: 1536000 bytes show as 1500 KB, and anything below 512
 * bytes as 0 KB. The delete button carries the file's id, which the delete dialog uses to load the
 * record.
 */
export const detailsMarkup = (
  state: State,
  file: MediaItem,
  result: MediaLibraryResult,
  isPhotographer: boolean,
): Markup =>
  dialogFrame({
    title: 'Photo details & permissions',
    form: true,
    wide: true,
    className: 'media-dialog',
    attributes: html`id="media-details-form" data-key="${file.id}"`,
    body: html`<div class="media-details">
      <div class="media-details-file">
        <img src="${file.preview}" alt="${file.alt || 'Your uploaded image'}">
        ${hint(`Original as uploaded · ${uploadDate(file.created)} · ${Math.round(file.bytes / 1024)} KB. Original file stays private to u and authorized admins.`)}
      </div>
      <div class="stack">
        ${hinted(
          input('creatorName', 'Creator name', file.creatorName, 'text', html`maxlength="500"`),
          'Use the credited creator’s public name. Confirm permission below before choosing public uses.',
        )}
        ${photoCreditFields(state, { id: file.id, ...file.credits }, { required: false })}
        ${area('caption', 'Caption', file.caption, html`maxlength="600"`)}
        ${hinted(
          area('alt', 'Image description / alt text', file.alt, html`maxlength="500"`),
          'Describe what someone needs to understand about the photo. Leave private contact and access details out.',
        )}
        ${fieldset('Linked shows', showLinks(result, file.eventIds))}
        ${fieldset(labelWithNote('Additional artists pictured / optional'), artistLinks(result, file.artistIds))}
        ${mediaPermissionFields(file)}
        ${isPhotographer && selectField('visibility', 'Portfolio / gallery visibility', visibilities, file.visibility)}
        ${hint('Profile images and normal posts using this file keep their own audiences. Use Hide everywhere to remove all public uses.')}
        ${hint('Details update existing uses. New files stay unpublished until u choose Publish. Profile privacy, approval and each selected reuse permission still apply.')}
      </div>
    </div>`,
    foot: [
      submitButton('Save details'),
      html`<a class="text-button" href="${file.original}" target="_blank" rel="noopener noreferrer">View private original</a>`,
      mediaButton('delete', 'Delete underlying file', { kind: 'danger', id: file.id }),
    ],
  });

/**
 * The record type demands an entry for each bulk action, so adding an action without its words
 * fails the type check. The heading becomes the dialog's title, and the text stands last in the
 * body, just before the button that confirms.
 */
const bulkWords: Record<MediaBulkAction, [heading: string, text: string]> = {
  associate: [
    'Replace show links / selected credits',
    'Only checked shows will remain linked. Links become visible only on published, permitted galleries.',
  ],
  publish: [
    'Publish to your photographer portfolio',
    'Each photo needs complete credits, creator permission and the portfolio use enabled. Only these selected photos will publish. Public visibility still depends on your profile’s privacy and approval.',
  ],
  hide: [
    'Hide selected photos everywhere',
    'Publications, galleries, featured photos, reposts and page images will stop showing these files. Originals stay privately stored; u can restore availability.',
  ],
  restore: [
    'Restore file availability',
    'Restores availability. Each surface still checks profile privacy, publication and permitted use.',
  ],
};

/**
 * Only associate has fields to fill in; the other actions show the chosen pictures, the
 * explanation and the confirming button. The show boxes start unticked even if the files have
 * links already, because several files may differ in theirs. The ticked ones are sent as the
 * complete list, so earlier links are not visible in this form. The credit fields start empty too,
 * and bulkCredits uses them only when applyCredits is ticked.
 */
export const bulkMarkup = (
  state: State,
  action: MediaBulkAction,
  files: MediaItem[],
  result: MediaLibraryResult,
): Markup =>
  dialogFrame({
    title: bulkWords[action][0],
    line: `${files.length} photos selected`,
    form: true,
    className: 'media-dialog',
    attributes: html`id="media-bulk-form"`,
    body: html`<div class="media-chosen">${files.map(
      ({ preview, alt, caption }) => html`<img src="${preview}" alt="${alt || caption || 'Selected image'}">`,
    )}</div>
    ${
      action === 'associate' && [
        fieldset('Linked shows', showLinks(result, [])),
        checked('applyCredits', 'Replace the credits on all selected photos too'),
        photoCreditFields(state, {}, { required: false }),
      ]
    }
    <p>${bulkWords[action][1]}</p>`,
    foot: submitButton(`Confirm · ${files.length} photos`),
  });

/**
 * A constant is enough because nothing in it depends on the file. Which file is meant stands in
 * the file variable of library-dialogs, which has to be set before this opens. The browser
 * compares the pattern with the whole value and minds capitals, so "delete" or "DELETE" followed
 * by a space holds the form back. The form's id also matters: open uses it to leave out the
 * question about unsaved typing.
 */
export const deleteMarkup: Markup = dialogFrame({
  title: 'Delete the underlying file?',
  form: true,
  className: 'media-dialog',
  attributes: html`id="media-delete-form"`,
  body: html`<p>
      This permanently deletes the original and its optimized copies.
      It disappears from publications, galleries, page images and reposts.
      Removing only a portfolio entry is a separate action in the photo viewer.
    </p>
    ${input('confirmation', 'Type DELETE', '', 'text', html`required pattern="DELETE" title="Type DELETE in capital letters." autocomplete="off" autocapitalize="characters" autofocus`)}`,
  foot: submitButton('Permanently delete file', { kind: 'danger' }),
});
