/** The submitted versions, and the two forms that add one. */
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { type Api, path } from '../../kit/answers.ts';
import { fileData, pictureTypes } from '../../kit/forms/files.ts';
import { area, hiddenField, input, selectField } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { fileLine, fold, hint, panel, recordList, recordRow, stamp, submitButton } from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import type { TaskDelivery, WorkTask } from '../../records/task-records.ts';
import { workDate } from '../shared/task-words.ts';
import { typedLink } from '../workspace/show-brief.ts';
import { longest, typedText, verbButton, workForm } from '../workspace/work-markup.ts';

export const previewSlot = html`<div data-work-file-preview></div>`;

/**
 * Version 3 at stage "final" reads "v3 · final".
 */
export const versionName = ({ version, stage }: TaskDelivery): string => `v${version} · ${stage}`;

/** The button that shows a version's file, or the link to it. */
export const wayTo = ({ fileId, url }: TaskDelivery, { files }: WorkTask, view: string, open: string): Value => {
  // A stored file takes precedence over a link. If the fileId is not among the task's files, the
  // url is tried, and with neither the reader gets a plain sentence. The button's label joins the
  // verb and the file name, as in "View / download poster.png".
  const file = files.find(({ id }) => id === fileId);
  if (file) return verbButton('file', `${view} ${file.name}`, { id: file.id, small: true });
  return url ? typedLink(url, open) : html`<span class="muted">File no longer available.</span>`;
};

/**
 * sendDelivery reads this field as "image" and the one in linkField as "url", so the names must
 * change together.
 */
const imageField = (label: string): Markup =>
  fileLine('image', label, { accept: pictures, attributes: html`data-carried` });

const linkField = (label: string): Markup =>
  input('url', label, '', 'url', html`maxlength="2000" placeholder="https://"`);

/**
 * Uses the same form name as uploadForm but lacks its data-task-submit-delivery attribute, so
 * sendDelivery adds the version without submitting it for review.
 */
const addForm = ({ id }: WorkTask): Markup =>
  workForm(
    'delivery',
    [
      selectField('stage', 'Version', Object.entries({ draft: 'Draft / work in progress', final: 'Final delivery' })),
      imageField('Image file / original quality, up to 4 MB'),
      linkField('Or HTTPS gallery / file link'),
      hint(
        'For print PDFs, source files, videos or full galleries, use a restricted delivery link shared with the people working on this assignment.',
      ),
      area('note', 'Delivery notes', '', longest(2000)),
    ],
    submitButton('Add version'),
    { key: `${id} version` },
  );

/** Adds a version and sends it for review in one step. */
export const uploadForm = ({ id, kind, status }: WorkTask): Markup => {
  // Only a flyer lets the sender choose a stage. Any other kind sends "final" through a hidden
  // field, so sendDelivery finds a stage either way. An approved flyer starts at "final", any
  // other status at "draft".
  const isArtwork = kind === 'flyer';
  const stages = Object.entries({ draft: 'Draft', final: 'Final' });
  return workForm(
    'delivery',
    [
      isArtwork
        ? selectField('stage', 'Artwork version', stages, status === 'approved' ? 'final' : 'draft')
        : hiddenField('stage', 'final'),
      imageField('Upload an image'),
      linkField(isArtwork ? 'Or paste a file link' : 'Or paste a gallery link'),
      area('note', 'Delivery notes (optional)', '', longest(2000)),
    ],
    submitButton(isArtwork ? 'Submit artwork for review' : 'Submit photos for review'),
    { key: `${id} upload`, attributes: html`data-task-submit-delivery` },
  );
};

export const deliveriesPanel = (task: WorkTask): Markup => {
  const { kind, rights, data } = task;
  // The stamp goes to the one version whose id equals approvedDeliveryId, which need not be the
  // newest.
  const row = (delivery: TaskDelivery): Markup =>
    recordRow({
      title: versionName(delivery),
      line: workDate(delivery.created),
      stamp: delivery.id === data.approvedDeliveryId && stamp('approved'),
      body: [
        delivery.note && typedText(delivery.note),
        html`<p>${wayTo(delivery, task, 'View / download', 'Open delivery ↗')}</p>`,
      ],
    });
  // The form for adding a version needs an unfinished task and either the own or the assign right.
  // The list and the preview slot are shown regardless.
  return panel(
    kind === 'flyer' ? 'Artwork + versions' : 'Files + deliveries',
    [
      recordList(data.deliveries.map(row), { empty: 'No files delivered yet.' }),
      previewSlot,
      !isFinishedTask(task) && (rights.own || rights.assign) && fold('Add an image or delivery link', addForm(task)),
    ],
    { line: data.approvedDeliveryId && 'Approved version is marked below.' },
  );
};

/**
 * Sends one version by one of two routes: a link goes to the delivery address, an image to the
 * files address as base64 text with its name.
 */
export const sendDelivery = async (api: Api, { id, revision }: WorkTask, form: HTMLFormElement, data: FormData) => {
  // The url is split off so that the image route does not send it.
  const { url, ...entered } = textsOf(data, 'stage', 'note', 'url');
  // The mere presence of the attribute decides whether the version is also submitted for review.
  // The task's revision goes along on both routes.
  const version = { ...entered, revision, submit: form.hasAttribute('data-task-submit-delivery') };
  const image = data.get('image');
  // A file field left empty still yields a File, with size 0, so the size has to be tested too.
  if (!(image instanceof File && image.size))
    return api(path`/workspace/tasks/${id}/delivery`, 'POST', { ...version, url });
  // Having both is refused before the image is read, so neither is silently dropped. A link of
  // spaces counts as empty.
  if (url.trim()) throw new Error('Add either an image or a link. You can add the other as a separate version.');
  const refusal = 'Choose a JPEG, PNG or WebP image up to 4 MB.';
  // The refusal text also serves as a marker: a failure with exactly this message is passed on,
  // and any other becomes the general reading error. Both uses must therefore share the one
  // constant.
  const base64 = await fileData(image, { megabytes: 4, types: pictureTypes, refusal }).catch((failure: Error) => {
    throw failure.message === refusal ? failure : new Error('Could not read this image.');
  });
  return api(path`/workspace/tasks/${id}/files`, 'POST', { ...version, base64, name: image.name });
};
