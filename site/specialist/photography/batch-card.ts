/** One delivered batch, with the forms that its viewer may use. */

import { path } from '../../kit/answers.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { asTyped, badge, dotted, facts, fold, formGrid, hint, panel } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import { counted } from '../../kit/words.ts';
import type { BatchRights, DeliveredPhoto, PhotoBatch } from '../../records/photography-records.ts';
import { passage } from '../shared/media-desk.ts';
import { form } from './photo-desk.ts';

const thumbnail = ({
  id,
  src = path`/community/media/${id}`,
  preview = `${src}?variant=thumb`,
  alt,
  caption,
}: DeliveredPhoto) =>
  html`<a href="${src}" target="_blank" rel="noopener noreferrer"><img src="${preview}" alt="${alt || caption || 'Delivered photo'}" loading="lazy" decoding="async"></a>`;

/** One that can be published has its tick box beside its credits. */
const figure = (file: DeliveredPhoto, isOffered: boolean): Markup =>
  html`<figure>
    ${file.unavailable ? html`<p class="photo-gone muted">Image unavailable</p>` : thumbnail(file)}
    <figcaption class="stack tight">
      ${
        isOffered
          ? html`<label class="checkbox-line"><input type="checkbox" name="mediaIds" value="${file.id}" aria-label="${dotted(file.band, file.venue, file.credit)}"><span>${photoCreditsMarkup(file)}</span></label>`
          : html`<p>${photoCreditsMarkup(file)}</p>`
      }
      ${file.caption && html`<p class="muted">${file.caption}</p>`}
      ${hint(file.consent ? 'Creator offered gallery publication' : 'Private review only')}
    </figcaption>
  </figure>`;

const decisions = Object.entries({
  approve: 'Approve delivery · keep private',
  changes: 'Request changes',
  decline: 'Decline delivery',
});

const on = ({ id, revision }: PhotoBatch, action?: string) => ({
  to: path`/batch/${id}`,
  hidden: { batchId: id, revision, ...(action && { action }) },
});

/** The photos, in the form that publishes those that are ticked where the viewer may. */
const photos = (batch: PhotoBatch, may: BatchRights): Markup => {
  const { files, data } = batch;
  const mayPublish = may.publish && (data.status === 'approved' || data.status === 'published');
  const isOffered = ({ id }: DeliveredPhoto) => mayPublish && data.publicationIds.includes(id);
  const sheet = html`<div class="photo-sheet">${files.map((file) => figure(file, isOffered(file)))}</div>`;
  if (!files.some(isOffered)) return sheet;
  return form(
    'publish',
    [
      hint(
        'Publish only these selected photos to the show gallery. This does not add them to a personal portfolio or the homepage.',
      ),
      sheet,
    ],
    'Publish selected gallery photos',
    { ...on(batch, 'publish'), question: 'Publish {n} selected photos to this show’s public gallery?' },
  );
};

const batchForms = (batch: PhotoBatch, may: BatchRights) => {
  const { status } = batch.data;
  const review = [
    selectField('action', 'Decision', decisions),
    passage('review', 'Review note / requested changes', '', 2000),
  ];
  return [
    may.review && status === 'submitted' && form('review', formGrid(review), 'Save review', on(batch)),
    may.own &&
      status !== 'withdrawn' &&
      form(
        'withdraw',
        hint(
          'Withdraw this batch and remove its show-gallery uses. Your private originals stay in Media library. Other approved submissions or your Portfolio may still use the same file; use Hide everywhere in Media library to remove all public uses.',
        ),
        'Withdraw batch',
        {
          ...on(batch, 'withdraw'),
          quiet: true,
          question: 'Withdraw this batch and remove its show-gallery uses? Private files will remain.',
        },
      ),
  ];
};

export const batchCard = (batch: PhotoBatch, may: BatchRights, zone: string, attributes?: Markup): Markup => {
  const { id, files, reviewer, data } = batch;
  const title = `Batch ${data.version} · ${counted(files.length, 'photo')}`;
  const body = [
    data.note && asTyped(data.note),
    facts([['Review', data.review && asTyped(data.review)]]),
    photos(batch, may),
    batchForms(batch, may),
  ];
  const looks = {
    line: dotted(`Submitted ${recordedLabel(data.submittedAt, zone)}`, reviewer && `reviewed by ${reviewer.name}`),
    attributes: html`data-photo-batch="${id}" ${attributes}`,
  };
  return data.status === 'replaced'
    ? fold(html`<h2>${title}</h2>`, body, { ...looks, stamp: badge(data.status), boxed: true })
    : panel(title, body, { ...looks, actions: badge(data.status) });
};
