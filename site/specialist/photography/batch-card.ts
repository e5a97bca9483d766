/** One delivered batch, with the forms that its viewer may use. */

import { path } from '../../kit/answers.ts';
import { decisionField } from '../../kit/forms/decisions.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { asTyped, badge, dotted, facts, formGrid, hint, panel } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import type { BatchRights, DeliveredPhoto, PhotoBatch } from '../../records/photography-records.ts';
import { passage } from '../shared/media-desk.ts';
import { form } from './photo-desk.ts';

/**
 * The batch's own `files` win, then those inside `data`, then an empty list, so callers can map
 * and count without checking for a missing list. Read the photos of a batch through this, so that
 * the count, the photo sheet and the publishing choices agree.
 */
const filesOf = ({ files, data }: PhotoBatch): DeliveredPhoto[] => files ?? data.files ?? [];

const addressOf = ({ id }: DeliveredPhoto): string => path`/community/media/${id}`;

/**
 * A missing `preview` falls back to the media address with `?variant=thumb`. The default applies
 * to undefined only, so a null preview would not trigger it.
 */
const thumbnail = (file: DeliveredPhoto): Markup => {
  const { preview = `${addressOf(file)}?variant=thumb`, alt, caption } = file;
  // `||` rather than `??`, so an empty `alt` also falls through to the caption, and an empty
  // caption to the fixed words.
  return html`<img src="${preview}" alt="${alt || caption || 'Delivered photo'}" loading="lazy" decoding="async">`;
};

const linked = (file: DeliveredPhoto): Markup =>
  html`<a href="${file.src ?? addressOf(file)}" target="_blank" rel="noopener noreferrer">${thumbnail(file)}</a>`;

/**
 * An unavailable photo loses its image and link but keeps its credits, caption and consent line,
 * so the sheet still accounts for each delivered file.
 */
const figure = (file: DeliveredPhoto): Markup =>
  html`<figure>
    ${file.unavailable ? html`<p class="photo-gone muted">Image unavailable</p>` : linked(file)}
    <figcaption class="stack tight">
      <p>${photoCreditsMarkup(file)}</p>
      ${file.caption && html`<p class="muted">${file.caption}</p>`}
      ${hint(file.consent ? 'Creator offered gallery publication' : 'Private review only')}
    </figcaption>
  </figure>`;

/**
 * The keys are the values sent as `action`; the texts are only what the reviewer reads.
 */
const decisions = {
  approve: 'Approve delivery · keep private',
  changes: 'Request changes',
  decline: 'Decline delivery',
};

/**
 * Each form needs both a right and a fitting batch status; one that does not apply leaves `false`
 * in its place in the list. For an approved batch with gallery choices, a viewer with `publish`
 * and `own` gets `[false, publish form, withdraw form]`.
 */
const batchForms = (batch: PhotoBatch, may: BatchRights) => {
  const { id, revision } = batch;
  const { status, publicationIds } = batch.data;
  // The three forms go to the same address with the batch's id and the revision that was on
  // screen. Publish and withdraw fix their `action` here. The review form calls this without one,
  // because its decision field already supplies `action`. The hidden `batchId` is also how
  // `photoForms` recognises these forms.
  const on = (action?: string) => ({
    to: path`/batch/${id}`,
    hidden: { batchId: id, revision, ...(action && { action }) },
  });
  // Photos of one night often have the same credits, so each picture is shown too.
  const offered = filesOf(batch)
    .filter((file) => publicationIds.includes(file.id))
    .map(
      (file) =>
        html`<label>${thumbnail(file)}<span class="checkbox-line"><input type="checkbox" name="mediaIds" value="${file.id}">${dotted(file.band, file.venue, file.credit)}</span></label>`,
    );
  const review = [
    decisionField('action', 'Decision', decisions),
    passage('review', 'Review note / requested changes', '', 2000),
  ];
  // Review is possible only while the batch is `submitted`. Publishing stays open after
  // `published`, so that more photos can follow, but needs at least one file listed in
  // `publicationIds`. The owner can withdraw from any status except `withdrawn`.
  return [
    may.review && status === 'submitted' && form('review', formGrid(review), 'Save review', on()),
    may.publish &&
      (status === 'approved' || status === 'published') &&
      offered.length > 0 &&
      form(
        'publish',
        [
          hint(
            'Publish only these selected photos to the show gallery. This does not add them to a personal portfolio or the homepage.',
          ),
          html`<div class="photo-sheet">${offered}</div>`,
        ],
        'Publish selected gallery photos',
        { ...on('publish'), question: 'Publish {n} selected photos to this show’s public gallery?' },
      ),
    may.own &&
      status !== 'withdrawn' &&
      form(
        'withdraw',
        hint(
          'Withdraw this batch and remove its show-gallery uses. Your private originals stay in Media library. Other approved submissions or your Portfolio may still use the same file; use Hide everywhere in Media library to remove all public uses.',
        ),
        'Withdraw batch',
        {
          ...on('withdraw'),
          quiet: true,
          question: 'Withdraw this batch and remove its show-gallery uses? Private files will remain.',
        },
      ),
  ];
};

/**
 * `may` comes from the caller and is not worked out here. The title counts the files shown,
 * unavailable ones included. Without a reviewer, the line has only the time of submission.
 */
export const batchCard = (batch: PhotoBatch, may: BatchRights, zone?: string): Markup => {
  const { id, reviewer, data } = batch;
  const files = filesOf(batch);
  return panel(
    `Batch ${data.version} · ${files.length} photos`,
    [
      data.note && asTyped(data.note),
      facts([['Review', data.review && asTyped(data.review)]]),
      html`<div class="photo-sheet">${files.map(figure)}</div>`,
      batchForms(batch, may),
    ],
    {
      line: dotted(`Submitted ${recordedLabel(data.submittedAt, zone)}`, reviewer && `reviewed by ${reviewer.name}`),
      actions: badge(data.status),
      attributes: html`data-photo-batch="${id}"`,
    },
  );
};
