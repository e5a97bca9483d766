/*
 * Turns layout and request records into the pages of the homepage desk: the list of shows, the
 * layout of one show, and the promoters' requests. The functions hold no state and send nothing.
 * What a form or button needs for its later action is written into data attributes, such as the
 * slot, the request's id and its revision, and the desk's handlers read them back from there. One
 * table of media slots drives the upload forms, the removal choices and the download buttons, so
 * these agree in order and wording.
 */
import { path } from '../../kit/answers.ts';
import { area, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  button,
  cards,
  emptyLine,
  fileLine,
  formFrame,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  sectionHead,
  stack,
  stamp,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { pictures } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { featureRemovals } from '../../production/shared/feature-removals.ts';
import type { FeatureRequestReview, HomepageLayout, HomepageShows } from '../../records/promotion-records.ts';
import type { FeatureSlot } from '../../records/show-answers.ts';
import './homepage-desk.css';

/**
 * Base of all links within the desk. It has to match the route paths in this section's room.
 */
export const deskHref = '#/admin/homepage-feature';

/**
 * The keys are the stored modes and the values sent by the layout form; their order is that of the
 * choices in the select field.
 */
const modes = { off: 'Regular listing', feature: 'Full feature', partial: 'Part-feature' };

/**
 * `max` is in megabytes, here and in the slots below.
 */
const video = { accept: 'video/mp4,.mp4', max: 16, verb: 'Upload video' };

/**
 * `satisfies` makes a forgotten slot a type error and still keeps the exact properties of each
 * entry. `max` is used twice, in the label of the file field and as the limit when the file is
 * read, so the two cannot differ.
 */
export const layoutSlots = {
  main: { label: 'Main video', ...video },
  additional: { label: 'Additional video', ...video },
  background: {
    label: 'Part-feature background',
    accept: `${pictures},image/gif`,
    max: 4,
    verb: 'Upload image',
  },
} satisfies Record<FeatureSlot, object>;

/**
 * `Object.keys` returns plain strings, hence the cast. The order above is the order on the page.
 */
const slots = Object.keys(layoutSlots) as FeatureSlot[];

/** Replaces the desk's own title on the page of a single item. */
const pageHead = (title: string, line?: string): Markup =>
  stack(
    [
      html`<div data-way-out>${pageBackLink(deskHref, 'All homepage shows')}</div>`,
      sectionHead(title, { className: 'record-head', line }),
    ],
    { gap: 'tight' },
  );

/**
 * Each show links to its layout page. A show in the regular listing gets a quiet stamp, the other
 * modes a live one.
 */
export const showList = ({ shows }: HomepageShows): Value => [
  sectionHead('Upcoming homepage shows', {
    ways: linkButton(`${deskHref}/requests`, 'Promoter feature requests'),
  }),
  recordList(
    shows.map(({ id, title, date, mode }) =>
      recordRow({
        title,
        href: deskHref + path`/${id}`,
        line: dayLabel(date),
        stamp: stamp(mode === 'off' ? 'quiet' : 'live', modes[mode]),
      }),
    ),
    { empty: 'Publish a show with a ticket link to manage its feature here.' },
  ),
];

/**
 * Each slot has a form of its own, so files are sent one at a time. `data-slot` tells the handler
 * which slot is meant, and the slot in `data-key` gives each of these forms a different key. The
 * file name shown is that of the draft.
 */
const uploadForm = (slot: FeatureSlot, { draft }: HomepageLayout): Markup => {
  const { label, accept, max, verb } = layoutSlots[slot];
  return formFrame({
    body: fileLine('file', `${label} (${max} MB max)`, {
      accept,
      attributes: html`required data-carried`,
      present: draft[slot]?.filename ?? 'No file saved',
    }),
    actions: [button(verb, { submit: true, small: true }), statusLine()],
    attributes: html`data-feature-form="upload" data-slot="${slot}" data-key="upload ${slot}"`,
  });
};

/**
 * The heading names the present mode, while the select field starts with the requested one if
 * there is one. With mode `off` and requested mode `feature`, the heading says "Regular listing"
 * and the field "Full feature".
 */
export const layoutDesk = (layout: HomepageLayout): Value => {
  const { show, mode, requestedMode, draft } = layout;
  // Pairs of id and label for the removal choices; the draft is passed along with them.
  const named = slots.map((id) => ({ id, label: layoutSlots[id].label }));
  return [
    pageHead(show.title, `Current homepage layout: ${modes[mode]}`),
    panel(
      'Feature media',
      cards(
        slots.map((slot) => uploadForm(slot, layout)),
        { className: 'homepage-slots' },
      ),
      {
        level: 3,
        line: 'Uploads stay private until you save the homepage layout. Full features pick the soonest upcoming full-feature show for the homepage spotlight. A part-feature adds a background to its show row.',
      },
    ),
    panel(
      'Homepage layout',
      formFrame({
        body: [
          selectField('mode', 'Layout', Object.entries(modes), requestedMode ?? mode),
          featureRemovals('Remove saved media', named, draft),
        ],
        actions: [submitButton('Save homepage layout'), statusLine()],
        attributes: html`data-feature-form="layout" data-key="layout ${show.id}"`,
      }),
      { level: 3 },
    ),
  ];
};

/**
 * One request with its answer form. The revision in the attributes goes back with the decision.
 * Without `canApprove` the approve button is left out and a hint gives the reason, but declining
 * stays possible.
 */
const requestCard = ({ id, title, date, mode, note, media, canApprove, revision }: FeatureRequestReview): Markup => {
  // A slot without media gives no button.
  const downloads = slots.map(
    (slot) =>
      media[slot] &&
      button(`Download ${media[slot].filename}`, { small: true, attributes: html`data-feature-download="${slot}"` }),
  );
  // Both buttons submit the same form, and the value of `action` tells the two decisions apart.
  const decide = (value: string) => ({ submit: true, name: 'action', value });
  return panel(
    title,
    formFrame({
      body: [
        note && html`<p class="as-typed">${note}</p>`,
        actions(downloads),
        area('note', 'Response (optional)', '', html`maxlength="2000" rows="2"`),
        !canApprove && hint('Save a public ticket link on the show before approving a layout.'),
      ],
      actions: [
        canApprove && submitButton('Approve and copy to layout draft', decide('approve')),
        button('Decline request', decide('decline')),
      ],
      attributes: html`data-feature-form="decision" data-id="${id}" data-key="request ${id}" data-revision="${revision}"`,
    }),
    { level: 3, line: `${dayLabel(date)} · ${modes[mode]}` },
  );
};

/**
 * Replaces an empty list with a line that says so.
 */
export const requestReview = (requests: FeatureRequestReview[]): Value => [
  pageHead('Promoter feature requests'),
  requests.length ? requests.map(requestCard) : emptyLine('No pending feature requests.'),
];
