/** Promoters ask for a place on the home page and send the films and pictures for it. */

import { area, selectField } from '../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../kit/markup.ts';
import {
  button,
  errorLine,
  facts,
  fold,
  hint,
  note,
  recordList,
  recordRow,
  stack,
  stamp,
  statusLine,
  submitButton,
} from '../kit/parts.ts';
import { pictures } from '../kit/small-markup.ts';
import type { FeatureSlot, HomepageFeatureRequest } from '../records/show-answers.ts';
import { featureRemovals } from './shared/feature-removals.ts';

export interface MaterialSlot {
  id: FeatureSlot;
  label: string;
  /**
   * For the file field's `accept` attribute, which only narrows the browser's file picker. It does
   * not check what is sent.
   */
  accept: string;
  /** In megabytes. */
  max: number;
}

/**
 * The order here is the order on the page. Each id also serves as the key in `media`, in the data
 * attributes that the mounting code looks up and as the value of the removal box, so it has to
 * match in all of them.
 */
export const featureMaterialSlots: readonly MaterialSlot[] = [
  { id: 'main', label: 'Main video', accept: 'video/mp4,.mp4', max: 16 },
  { id: 'additional', label: 'Additional video', accept: 'video/mp4,.mp4', max: 16 },
  { id: 'background', label: 'Background image', accept: `${pictures},image/gif`, max: 4 },
];

/** The fields of the show guide that the panel needs. */
export interface FeatureRequestView {
  event: { id: string };
  rights: { editProduction?: boolean; admin?: boolean };
  /**
   * Without a request record there is no panel, not even an empty one.
   */
  guide: { showState: string; homepageFeatureRequest?: HomepageFeatureRequest };
}

/**
 * Labels the choices in the form as well as the published placement, in this order. The `Record`
 * type demands a label for each mode.
 */
const layouts: Record<HomepageFeatureRequest['mode'], string> = {
  feature: 'Full video spotlight',
  partial: 'Part-feature on the show list',
};

/**
 * A state without an entry, such as 'draft', is stamped 'Optional'.
 */
const stateLabels: Partial<Record<HomepageFeatureRequest['state'], string>> = {
  submitted: 'Awaiting K.X review',
  approved: 'Approved for homepage layout review',
  declined: 'Request declined',
};

/**
 * The last row depends on progress: a published placement comes first, then the next step for an
 * approved request, and otherwise there is no row. The revision has a span of its own because an
 * upload updates it without a redraw.
 */
const requestFacts = ({ reviewRole, revision, placement, state }: HomepageFeatureRequest): Markup =>
  facts([
    ['Review team', reviewRole],
    ['Materials revision', html`<span data-feature-materials-revision>${revision}</span>`],
    placement
      ? ['Published placement', layouts[placement]]
      : state === 'approved' && ['Next', 'K.X Operations reviews the layout for publication.'],
  ]);

/**
 * Each material has its own form, so one file can be saved without sending the others or the
 * wishes. When locked, the row still shows the saved file's name, but the form is gone. For 'Main
 * video' with a limit of 16, the button reads 'Save main video (16 MB max)'.
 */
const material = ({ id, label, accept, max }: MaterialSlot, saved: string | undefined, locked: boolean): Markup => {
  const name = label.toLowerCase();
  return recordRow({
    title: label,
    due: html`<span data-feature-file="${id}">${saved ?? 'No file saved'}</span>`,
    body:
      !locked &&
      html`<form class="agency-fields" data-feature-request-upload="${id}">
        ${stack(html`<input type="file" name="file" data-carried accept="${accept}" aria-label="Choose ${name}" required>`, { gap: 'tight' })}
        ${button(`Save ${name} (${max} MB max)`, { submit: true })}
      </form>`,
  });
};

/** Like `preselected` of `decisions.ts`. Its code is loaded with that of the forms, after the page is drawn. */
const preselected = html`data-preselected`;

/**
 * Mode, note and ticked removals travel together when the request is sent; removing a file is not
 * a write of its own. The `submit` in the data attribute becomes the action of that write.
 */
const wishes = ({ mode, note, media }: HomepageFeatureRequest): Markup =>
  html`<form class="agency-form" data-feature-request-action="submit">
    ${selectField('mode', 'Preferred layout', Object.entries(layouts), mode, { attributes: preselected })}
    ${area('note', 'What should we highlight? (optional)', note, html`maxlength="3000" rows="4"`)}
    ${featureRemovals('Remove saved materials', featureMaterialSlots, media)}
    ${statusLine('', { attributes: html`data-said` })}
    ${submitButton('Send feature request')}</form>`;

const written = (text: string): Markup => html`<p class="formatted-copy">${text}</p>`;

export const featureRequestMarkup = ({ event, rights, guide }: FeatureRequestView): Markup => {
  const request = guide.homepageFeatureRequest;
  // Only an active show gets the panel, and either of the two rights is enough.
  if (!request || !(rights.editProduction || rights.admin) || guide.showState !== 'active') return nothing;
  const { state, revision, decision, previousRequests, media } = request;
  // While a request awaits review, its files are locked and its note is shown as plain text. It
  // has to be withdrawn before it can be edited.
  const pending = state === 'submitted';
  const earlier = previousRequests.map(
    (before) => html`<li>Revision ${before.revision} · ${before.decision || 'No decision recorded'}</li>`,
  );
  const materials = [
    hint('Attach MP4 videos or a background image for K.X to review.'),
    recordList(featureMaterialSlots.map((slot) => material(slot, media[slot.id]?.filename, pending))),
    pending
      ? html`<form class="agency-form" data-feature-request-action="withdraw">${request.note && written(request.note)}${button('Withdraw to edit', { submit: true })}</form>`
      : wishes(request),
  ];
  // The status and error lines start empty at the end of the panel. On a submit, the mounting code
  // moves them into the form that was used.
  const body = [
    requestFacts(request),
    decision && note('info', written(decision), { title: 'K.X response' }),
    earlier.length > 0 && fold('Previous request decisions', html`<ul>${earlier}</ul>`),
    materials,
    statusLine('', { attributes: html`data-feature-request-status` }),
    errorLine('', { attributes: html`data-feature-request-error` }),
  ];
  // The mounting code takes the show's id and the revision from these attributes. The fold starts
  // open if there is something to follow, a pending review or a decision, and closed for a fresh
  // draft.
  return html`<section data-promoter-feature data-id="${event.id}" data-revision="${revision}">${fold(
    'Request a homepage feature',
    body,
    {
      boxed: true,
      className: 'stamps-below',
      open: pending || Boolean(decision),
      stamp: stamp(state, stateLabels[state] ?? 'Optional', { className: 'kx-feature-state' }),
    },
  )}</section>`;
};
