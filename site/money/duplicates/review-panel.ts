/** Two shows side by side: which one to keep, which details to use, and the effects of the merge. */
import { path } from '../../kit/answers.ts';
import { consent, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import {
  actions,
  asTyped,
  button,
  emptyLine,
  facts,
  fieldset,
  fold,
  linkButton,
  note,
  submitButton,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type {
  DuplicateShowPair,
  ShowFact,
  ShowIdentity,
  ShowMergeField,
  ShowMergePlan,
} from '../../records/duplicate-show-records.ts';
import { decisionReason, duplicateForm, factsOf } from './duplicate-parts.ts';
import type { Mode } from './room.ts';

export interface OpenReview {
  /**
   * a and b keep their places when the kept record changes; primary alone decides the roles.
   */
  pair: DuplicateShowPair;
  /** The id of the record to keep. */
  primary: string;
  /** Absent for a blocked pair. */
  plan?: ShowMergePlan | undefined;
  /** The choices with which the plan was requested. */
  choices: Record<string, string>;
  /** Whether the plan belongs to the choices on the page. */
  ready: boolean;
}

/**
 * With a = S1 and b = S2, primary S2 gives keep S2 and merge S1. A primary that matches neither id
 * also keeps b, so it must be one of the two.
 */
export const sidesOf = ({ pair: { a, b }, primary }: OpenReview) =>
  primary === a.id ? { keep: a, merge: b } : { keep: b, merge: a };

/**
 * Without a plan the panel shows why the pair is blocked; with one it shows the choices, and the
 * impact once they are previewed without blockers. Keeping the shows separate is offered in both
 * cases.
 */
export const reviewPanel = (mode: Mode, review: OpenReview): Markup => {
  const { pair, plan, ready } = review;
  const { keep, merge } = sidesOf(review);
  const about = `${keep.id} ${merge.id}`;
  // Also true for a ready review without a plan, since !undefined is true; hence the extra test
  // for the plan where the impact is drawn.
  const mayMerge = ready && !plan?.blocked.length;
  const swap = duplicateForm('swap', about, '', button('Keep this record', { submit: true, small: true }));
  const separate = duplicateForm('distinct', about, decisionReason, button('Keep separate', { submit: true }));
  return html`<section class="panel stack" data-staff-persistent>
    <h2 data-duplicate-review tabindex="-1">Compare shows · ${dayLabel(keep.date, { empty: 'No date' })}</h2>
    <div class="duplicate-sides">${card('Record to keep', keep)}${card('Record to merge', merge, !pair.blocked && swap)}</div>
    ${plan ? choices(plan, about, mayMerge) : blockedPair(mode, pair)}
    ${plan && mayMerge && impact(mode, plan, keep, about)}
    ${fold('Keep shows separate', separate)}
    ${actions(button('Close review', { attributes: html`data-duplicate-close` }))}
  </section>`;
};

const pageOf = (mode: Mode, { id }: ShowIdentity): string =>
  mode === 'public' ? path`#/admin/content/shows/${id}` : path`#/work/show/${id}/sheet`;

/** If two records look the same, their ids are shown. */
const card = (title: string, show: ShowIdentity, more?: Value): Markup =>
  html`<section class="duplicate-card">
    <h3>${title}</h3>
    <p>
      <strong class="duplicate-name">${show.name}</strong>
      <span class="muted small">${factLine(...factsOf(show))}</span>
      <small class="muted">ID ${show.id}</small>
    </p>
    ${more}
  </section>`;

/**
 * The links lead to the two records themselves, and from production also to the Admin Desk, as a
 * blocked pair has no merge form here.
 */
const blockedPair = (mode: Mode, { a, b, blocked }: DuplicateShowPair): Value => [
  note('warning', blocked, { attributes: html`role="status"` }),
  actions([
    [a, b].map((show) => linkButton(pageOf(mode, show), `Open ${show.name}`)),
    mode === 'production' && linkButton('#/admin/duplicate-shows', 'Admin Desk Duplicate shows'),
  ]),
];

/**
 * An empty list gives the word Empty, so that choosing that side is visibly choosing no value.
 */
const values = (list: ShowFact[]): Value =>
  list.length
    ? list.map(({ value, image }) => [image && html`<img src="${image}" alt="" loading="lazy">`, asTyped(value)])
    : html`<p class="muted">Empty</p>`;

/**
 * One list for both the columns and the options of the select. The first words are also the keys
 * of ShowMergeField and the values sent to the server, so they cannot be renamed here alone.
 */
const sides = [
  ['keep', 'Kept record'],
  ['merge', 'Other record'],
] as const;

/**
 * The field name begins with 'field.', which the preview step cuts off to get the id. The selected
 * option comes from the plan, so after a preview the fields show the sides which that plan holds.
 */
const choice = (field: ShowMergeField): Markup =>
  fieldset(
    field.label,
    html`<div class="duplicate-choice">
      ${sides.map(([side, name]) => html`<div data-side="${side}"><small>${name}</small>${values(field[side])}</div>`)}
      ${selectField(`field.${field.id}`, `Use for ${field.label}`, sides, field.choice)}
    </div>`,
  );

/**
 * isPreviewed is false while there are blockers, even straight after a preview, so Preview merge
 * stays highlighted until a merge is possible.
 */
const choices = ({ listing, blocked, showFields }: ShowMergePlan, about: string, isPreviewed: boolean): Value => [
  listing &&
    note(
      'info',
      'The public listing stays linked and keeps its published title, date, venue, timing, and checkout details.',
    ),
  blocked.length > 0 &&
    note('warning', html`<ul aria-label="Merge blockers">${blocked.map((text) => html`<li>${text}</li>`)}</ul>`),
  duplicateForm(
    'preview',
    about,
    showFields.length ? showFields.map(choice) : emptyLine('No differences in the editable show details.'),
    // The button for the next step is the highlighted one.
    button('Preview merge', { submit: true, ...(!isPreviewed && { kind: 'primary' }) }),
  ),
];

/**
 * Labels for the keys of counts. A key not listed here still gets a chip, with the key itself
 * passed through spaced().
 */
const relationships: Record<string, string> = {
  content: 'Show records',
  saves: 'Saved shows',
  attendance: 'Attendance',
  reactions: 'Reactions',
  reaction_activity: 'Reaction dates',
  workspace_shows: 'Show sheets',
  workspace_tasks: 'Assignments',
  agency_records: 'Production records',
  settings: 'Related settings',
  access_grants: 'Access grants',
  workspace_notifications: 'Assignment notices',
  workspace_files: 'Assignment files',
};

const effects = {
  production:
    'Assignments and their files follow the kept sheet. Existing show permissions stay with the kept record. Phase changes can require a new review.',
  public: 'Old links will point to it. Production and finance records keep their existing history.',
};

/**
 * The last step of a review: its form sends the reason and the tick, while the choices and the
 * token come from the open review.
 */
const impact = (
  mode: Mode,
  { showFields, counts, collisions }: ShowMergePlan,
  keep: ShowIdentity,
  about: string,
): Markup => {
  const named = showFields.find(({ label }) => label === 'Show title' || label === 'Show name');
  // The title after the merge is the first value of the chosen side. If the title field has choice
  // 'merge' and merge holds 'Late Show', that is shown; if the field is absent or the chosen side
  // is empty, the name of the kept record is.
  const title = named?.[named.choice][0]?.value || keep.name;
  const same = consent('confirmSame', 'These are the same dated show. I reviewed which record and details to keep.');
  const merge = submitButton(mode === 'production' ? 'Merge production shows' : 'Merge shows');
  const selected = facts(showFields.map((field) => [field.label, values(field[field.choice])]));
  return html`<section class="panel stack review-panel" data-duplicate-outcome>
    <h3 data-duplicate-impact tabindex="-1">Review merge impact</h3>
    <p><strong>${title}</strong> will use record ${keep.id}. ${effects[mode]}</p>
    ${fold('Selected show details', showFields.length ? selected : emptyLine('No differences in the editable show details.'))}
    <ul class="chips">${Object.entries(counts).map(([key, count]) => html`<li class="chip">${relationships[key] ?? spaced(key)} · ${count}</li>`)}</ul>
    ${collisions > 0 && html`<p>${collisions} overlapping relationships will be consolidated.</p>`}
    ${duplicateForm('merge', about, [decisionReason, same], merge)}
  </section>`;
};
