/** The two tabs of a commission with the artwork: its versions with their next step, and the feedback on them. */
import { consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import {
  asTyped,
  button,
  cards,
  cluster,
  dotted,
  emptyLine,
  fileLine,
  formGrid,
  hint,
  panel,
  recordList,
  recordRow,
  section,
  stack,
  stamp,
  statusLine,
} from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { ArtworkVersion, FlyerCommission } from '../../records/flyer-records.ts';
import { currentDelivery, savesIn, submitsIn, termsAccepted } from './flyer-rules.ts';
import { actionForm, noteField, olderWorkflow, ownerOf, when, zoneOf } from './flyer-words.ts';

/**
 * Draws the artwork side of a commission: its versions with whatever step comes next, and the
 * feedback, questions and update requests in a second tab. `artworkTab` works out who may edit and
 * passes the newest version to `latestSteps`; once the status is "final_ready", `handoff` adds
 * delivery and publication. Forms about a version go through `formAbout`, which ties them to one
 * delivery and one version of the terms, so a decision cannot drift to newer artwork. The two
 * labels here serve both the upload form and the later step that marks a version ready.
 */
const ready = { ready_for_review: 'Ready for review', final_delivery: 'Final exports ready' };

/**
 * Falls back to the stage when the version has no name, as in "v3 · final".
 */
const nameOf = ({ version, label, stage }: ArtworkVersion): string => `v${version} · ${label || stage}`;

/**
 * The `data-id` on the panel and the empty preview box inside it belong together: the artwork
 * button's handler looks for the nearest `data-id`, then for the box within it, and draws the
 * image there. Without the box the file would be downloaded instead.
 */
const versionCard = (view: FlyerCommission, version: ArtworkVersion): Markup => {
  const { id, stage, readiness, note, created, commissionVersion, fileId, url } = version;
  // A version may point to a file that is not in the view. It then has no button, and if it has no
  // usable link either, the hint says so.
  const file = view.files.find((one) => one.id === fileId);
  const link = httpsAddress(url) && outsideLink(url, 'Open restricted delivery link', 'pill');
  const opening = file && button(`View / download ${file.name}`, { attributes: html`data-flyer-file="${file.href}"` });
  // "Latest" and "Approved" are judged separately, so one version can carry both stamps, or an
  // older one can stay approved while a newer one is the latest.
  return panel(
    nameOf(version),
    [
      cluster([
        id === view.deliveries.at(-1)?.id && stamp('pending', 'Latest version'),
        stamp(stage),
        readiness ? stamp(readiness) : stamp('unknown', 'Legacy version'),
        id === view.approvedDeliveryId && stamp('approved', 'Approved version'),
      ]),
      note && asTyped(note),
      html`<div class="flyer-preview" data-flyer-preview data-keep="${id}"></div>`,
      opening,
      link,
      !opening && !link && hint('File unavailable'),
    ],
    {
      level: 3,
      line: `${when(created, zoneOf(view))} · terms v${commissionVersion ?? 'legacy'}`,
      attributes: html`data-id="${id}"`,
    },
  );
};

/**
 * Neither the file nor the link is marked as required, since either will do; the check that one is
 * present happens when the image is read for sending. The status line at the end is where the
 * upload reports its progress.
 */
const uploadForm = (): Markup =>
  actionForm(
    'upload',
    [
      input('label', 'Version name', '', 'text', html`required maxlength="120"`),
      formGrid([
        selectField('stage', 'Artwork stage', Object.entries({ draft: 'Draft', final: 'Final' })),
        selectField(
          'readiness',
          'Readiness',
          Object.entries({ work_in_progress: 'Work in progress · not ready', ...ready }),
        ),
      ]),
      noteField('Version notes', 2000, { required: false }),
      fileLine('image', 'Private JPEG, PNG or WebP · up to 4 MB', {
        accept: pictures,
        attributes: html`data-carried`,
      }),
      input('url', 'Or restricted HTTPS link for print/source files', '', 'url'),
      statusLine('', { attributes: html`data-flyer-upload-status` }),
    ],
    'Save artwork version',
    { quiet: true },
  );

/** A form for one version of the artwork and one version of the terms. */
const formAbout =
  ({ commission }: FlyerCommission, deliveryId = '') =>
  (action: string, body: Value, label: string, quiet = false): Markup =>
    actionForm(action, body, label, { hidden: { deliveryId }, about: commission?.terms.version ?? '', quiet });

const step = (form: Value): Markup => panel('', form, { className: 'next-step' });

/**
 * Offers the steps for the newest version alone. Marking it ready and submitting it exclude each
 * other, as the first needs unfinished work and the second finished work. The review pair depends
 * on the status and the viewer's right to review, not on ownership.
 */
const latestSteps = (view: FlyerCommission, latest: ArtworkVersion, isEditable: boolean): Value => {
  const { own, canReview, status, approvedDeliveryId } = view;
  const form = formAbout(view, latest.id);
  const v = `v${latest.version}`;
  // Older versions without a readiness count as ready, because only work marked as in progress is
  // held back.
  const isReady = latest.readiness !== 'work_in_progress';
  // A version that is already approved cannot be submitted again. If v2 is approved and v3 is
  // saved as ready, v3 can be submitted, provided that the terms are accepted and the status
  // allows it.
  const maySubmit =
    own && isReady && latest.id !== approvedDeliveryId && termsAccepted(view) && submitsIn.includes(status);
  // The version stands in the heading and the button as well as in the hidden field, so the
  // reviewer sees which artwork the words will be attached to.
  const changes = [
    html`<h3>Request changes · ${v}</h3>`,
    noteField('Version-specific feedback', 3000),
    input('reference', 'Area / element reference · optional', '', 'text', html`maxlength="500"`),
  ];
  const approval = [html`<h3>Approve ${latest.stage} · ${v}</h3>`, noteField('What was checked?', 3000)];
  return [
    isEditable &&
      !isReady &&
      step(
        form(
          'ready',
          selectField('readiness', `Mark saved ${v} ready`, Object.entries(ready)),
          'Mark saved version ready',
        ),
      ),
    maySubmit && step(form('submit', html`<p>Submit ${nameOf(latest)} for review.</p>`, 'Submit this exact version')),
    canReview &&
      status === 'draft_submitted' &&
      cards([
        panel('', form('revise', changes, `Request changes to ${v}`, true)),
        step(form('approve', approval, `Approve exact ${v}`)),
      ]),
  ];
};

/**
 * Works on the approved version rather than the newest. Before delivery the artist gets the form
 * to confirm it and others are told to wait. After delivery the date is shown, and publishing is
 * offered to those who both manage the commission and may publish.
 */
const handoff = (view: FlyerCommission): Markup => {
  const form = formAbout(view, view.approvedDeliveryId);
  const delivery = currentDelivery(view);
  const optional = { required: false };
  const handing = [
    noteField('Handoff notes', 2000, optional),
    consent('confirm', 'These exact approved final exports have been delivered.'),
  ];
  const publishing = [
    noteField('Publication note', 1000, optional),
    consent(
      'confirm',
      'Replace this show’s public flyer with this licensed, delivered, approved image and its agreed artist credit.',
    ),
  ];
  const body = delivery
    ? [
        html`<p>Final assets delivered ${instantLabel(delivery.at, { zone: 'device' })}</p>`,
        view.manage && view.canPublish && form('publish', publishing, 'Publish approved flyer to show'),
      ]
    : view.own
      ? form('deliver_final', handing, 'Deliver approved final assets')
      : html`<p>Waiting for the artist’s final handoff.</p>`;
  return panel('Final handoff', body, { className: 'next-step' });
};

/**
 * Uploading needs all four at once: the viewer's own work, a commission, accepted terms, and a
 * status in which saving is allowed. The same flag decides whether the newest version can be
 * marked ready.
 */
export const artworkTab = (view: FlyerCommission): Value => {
  const { id, own, commission, status, deliveries } = view;
  const isEditable = Boolean(own && commission && termsAccepted(view) && savesIn.includes(status));
  // Deliveries are ordered oldest first, so the last one is the newest.
  const latest = deliveries.at(-1);
  // The reversal acts on the new array that `map` returns, so `deliveries` keeps its order for the
  // other readers.
  const versions = latest
    ? deliveries.map((version) => versionCard(view, version)).reverse()
    : [emptyLine('No artwork saved yet.')];
  const steps = [
    isEditable && panel('', uploadForm(), { attributes: html`data-key="upload"` }),
    latest && latestSteps(view, latest, isEditable),
    commission && status === 'final_ready' && handoff(view),
    own && !commission && olderWorkflow(id),
  ];
  // With no step to offer, the versions are laid out on their own instead of beside an empty
  // column.
  return section(
    'Artwork & versions',
    cards(isGiven(steps) ? [stack(versions), stack(steps)] : versions, { className: 'flyer-pair' }),
    {
      line: 'Save a version, mark it ready, then submit it for review.',
    },
  );
};

/**
 * Times use the commission's zone, as on the version cards, so both tabs agree.
 */
export const feedbackTab = (view: FlyerCommission): Value => {
  const { commission, factLabels, manage, canReview, updateRequests } = view;
  const at = (instant: string) => when(instant, zoneOf(view));
  // The time is read through `decision.at` because unpacking it as `at` would hide the function of
  // that name.
  const decisions = (commission?.feedback ?? []).map(({ version, action, note, reference, ...decision }) =>
    recordRow({ title: `v${version} · ${action}`, line: [reference, at(decision.at)], body: asTyped(note) }),
  );
  const answering = noteField('Answer / where to find the confirmed fact', 2000);
  // The answer form is limited to open questions and to managers or reviewers. A question without
  // an answer names who has to decide. The answer field is the same for all, and the hidden
  // `questionId` tells the forms apart.
  const questions = (commission?.questions ?? []).map(({ id, field, state, note, answer }) =>
    recordRow({
      title: factLabels[field] ?? field,
      stamp: stamp(state),
      attributes: html`data-id="${id}"`,
      body: [
        asTyped(note),
        answer ? asTyped(`Answer: ${answer}`) : hint(`Decision owner: ${ownerOf(view)}`),
        (manage || canReview) &&
          state === 'open' &&
          actionForm('resolve_question', answering, 'Answer question', { hidden: { questionId: id } }),
      ],
    }),
  );
  const updates = updateRequests.map((request) => html`<p>${dotted(request.reason, at(request.at))}</p>`);
  return cards(
    [
      section('Versioned feedback', recordList(decisions, { empty: 'No version decisions yet.' })),
      section('Waiting on K.X details', recordList(questions, { empty: 'No open information requests.' })),
      updates.length > 0 && section('Show update requests', updates),
    ],
    { className: 'flyer-pair' },
  );
};
