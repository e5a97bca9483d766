/** One of the five groups of a closeout: its open points, who is responsible for them, and its review. */

import { path } from '../../kit/answers.ts';
import { hiddenFields, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { badge, facts, fold, formGrid, hint, panel, recordList, recordRow, split, toned } from '../../kit/parts.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import type { CloseoutGroup, CloseoutNeed, CloseoutReview, ShowStatistics } from '../../records/closeout-records.ts';
import { statisticLabels } from '../shared/show-statistics.ts';
import { form, link, reviewReason, textField } from './closeout-parts.ts';

/**
 * Takes the view first and the id later, so that the half-applied function can be handed on as a
 * plain lookup, as the show page does for its previews. Owners are searched before people, so an
 * id in both lists gets the owner's name. An unknown id gives a neutral role instead of an empty
 * text.
 */
export const nameIn =
  ({ source: { owners, people } }: CloseoutReview) =>
  (person: string): string =>
    [...owners, ...people].find(({ id }) => id === person)?.name ?? 'Assigned reviewer';

/**
 * Null values are kept, not filtered out, because each caller words them differently: the
 * publication form shows "Unknown" with a disabled box, the occurrence facts show "Not recorded".
 * The cast is needed since Object.entries types its keys as plain strings.
 */
export const statisticsIn = ({ source }: CloseoutReview) =>
  (Object.entries(source.statistics) as [keyof ShowStatistics, number | null][]).map(([key, value]) => ({
    key,
    value,
    label: statisticLabels[key],
  }));

/**
 * A checkbox in a list, or one that confirms a check. After a redraw its tick only stays if the page still says the
 * same.
 */
export const tickBox = (name: string, label: Value, value = 'on', more?: Markup | false): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" value="${value}" data-consent ${more}>${label}</label>`;

/** A required checkbox. `missing` is shown together with the messages for other missing fields. */
export const neededTick = (name: string, label: string, missing: string): Markup =>
  tickBox(name, label, 'on', html`required title="${missing}"`);

/**
 * Shows the facts of a group beside its review form. Readers without the edit right get the facts
 * alone. The two badges are independent: one tells whether the sources are complete, the other
 * whether somebody reviewed them as they stand, so a group can be reviewed and still have
 * outstanding points.
 */
export const groupPanel = (view: CloseoutReview, group: CloseoutGroup): Markup => {
  const { key, label, state, outstanding } = group;
  const { needs, financial } = view.source;
  // A review counts only for the basis it was made on. If it was stored with basis "a" and the
  // group now has basis "b", the group needs review again, although the old review is still there.
  const isReviewed = view.reviews[key]?.basis === group.basis;
  // Null covers both a view without financial data and an amount that is not resolved. The amount
  // is in cents: 12550 is shown as 125.50, and 0 as 0.00, which differs from "Not resolved".
  const owed = financial?.outstanding ?? null;
  const badges = [
    badge(state, state === 'complete' ? 'Recorded sources complete' : `Still outstanding / ${outstanding}`),
    isReviewed ? badge('reviewed', 'Reviewed current facts') : badge('needs_review', 'Needs current review'),
  ];
  const rows = needs.filter((need) => need.group === key).map((need) => needRow(view, need));
  // The occurrence and financial groups add their own facts below the needs. An empty list of
  // needs is left out altogether, without a line saying so.
  const sources = [
    rows.length > 0 && recordList(rows),
    key === 'occurrence' && occurrence(view),
    key === 'financial' &&
      financial &&
      html`<p>Outstanding USD: <strong>${owed === null ? 'Not resolved' : (owed / 100).toFixed(2)}</strong></p>`,
  ];
  const review = fold('Review this group', reviewForm(view, group), {
    open: !isReviewed,
    // After the review, the key changes, so that the fold closes.
    attributes: html`data-key="${`review ${key} ${isReviewed}`}"`,
  });
  return panel(label, view.rights.edit ? split(sources, review) : sources, {
    actions: badges,
    attributes: html`data-co-group="${key}" data-key="${key}"`,
  });
};

/**
 * Shows one outstanding point with its assignment, or a call to choose an owner and date if it has
 * none. The fold with the assignment form appears for editors only.
 */
const needRow = (view: CloseoutReview, need: CloseoutNeed): Markup => {
  const { key, label, href, followup } = need;
  // A need can name a follow-up that is not among those in this view. Its owner and date are still
  // shown then, but no link to its page.
  const mayOpen = view.followups.some(({ id }) => id === followup?.id);
  return recordRow({
    title: label,
    line: followup
      ? `Owner: ${nameIn(view)(followup.owner)} / due ${recordedLabel(followup.due)} / ${spaced(followup.status)}`
      : toned('attention', 'Choose an owner and actual due date before archiving.'),
    actions: [
      href ? link(href, 'Open actual work') : hint('Its details stay with the authorized reviewer.'),
      followup && mayOpen && link(path`#/work/closeout/followup/${followup.id}`, 'Follow-up & outcome'),
    ],
    more: view.rights.edit && fold(followup ? 'Change assignment' : 'Assign this follow-up', followupForm(view, need)),
    attributes: html`data-key="${key}"`,
  });
};

/**
 * Serves both a first assignment and a change. The need merely points to its follow-up; the values
 * to edit come from the matching record in the view. Without a match the defaults apply, so the
 * form sends itemId "new" with revision 0, and the show page posts it to the address ending in
 * /followup/new.
 */
const followupForm = ({ followups, source }: CloseoutReview, { key, restricted, followup }: CloseoutNeed): Markup => {
  const {
    id = 'new',
    revision = 0,
    owner = '',
    due = '',
    note = '',
  } = followups.find(({ id }) => id === followup?.id) ?? {};
  // For a restricted need, `restricted` is the name of a property of the owners, and only owners
  // for whom it is truthy can be chosen. An unrestricted need offers them all.
  const owners = source.owners
    .filter((one) => !restricted || one[restricted])
    .map(({ id, name }): [string, string] => [id, name]);
  const fields = [
    hiddenFields({ key, itemId: id, revision }),
    formGrid([
      selectField('owner', 'Responsible person', [['', 'Choose an accepted owner'], ...owners], owner, {
        attributes: html`required`,
      }),
      input('due', 'Actual follow-up due date', due, 'date', html`required`),
    ]),
    textField('note', 'Specific next action', note),
    reviewReason,
  ];
  // Each need draws a form of this same kind, so the key of the need is what tells them apart.
  return form('followup', fields, 'Assign follow-up', { key });
};

/**
 * Lists the measures one by one and never adds them up. The form that confirms completion needs
 * the edit right and a show that is neither completed nor cancelled, so it disappears once it has
 * done its work.
 */
const occurrence = (view: CloseoutReview): Value => {
  const { occurrence, completed, cancelled } = view.source;
  return [
    facts(
      [
        ['Actual occurrence', occurrence],
        ...statisticsIn(view).map(({ label, value }) => [label, value ?? 'Not recorded'] as const),
      ],
      { className: 'sums' },
    ),
    hint('These are different measures. Ticket purchases and self-reports do not verify attendance.'),
    view.rights.edit &&
      !completed &&
      !cancelled &&
      form(
        'occurrence',
        [
          neededTick(
            'confirmActual',
            'I verified this show actually happened and has finished.',
            'Confirm that u verified the show actually finished.',
          ),
          reviewReason,
        ],
        'Verify actual show completion',
      ),
  ];
};

const reviewForm = (view: CloseoutReview, { key, basis }: CloseoutGroup): Markup => {
  const { artists } = view.source;
  // Just the occurrence group asks about the lineup, and only if artists are listed; otherwise
  // this is false and adds nothing. The confirming box belongs to the artist boxes: the review
  // handler of the show page refuses ticked artists without it, unless the lineup was confirmed
  // earlier.
  const lineup = key === 'occurrence' &&
    artists.length > 0 && [
      tickBox(
        'lineupReviewed',
        'I checked which listed artists actually performed.',
        'on',
        view.lineupReviewed && html`checked`,
      ),
      html`<div class="closeout-artists">${artists.map(({ id, name }) =>
        tickBox('actualArtistIds', name, id, view.actualArtistIds.includes(id) && html`checked`),
      )}</div>`,
    ];
  // The basis goes along with the review, which ties it to the facts shown on this page. It is the
  // value that the reviewed badge is later compared with.
  const fields = [hiddenFields({ revision: view.revision, group: key, basis }), lineup, reviewReason];
  return form('review', fields, 'Mark current facts reviewed', { key, quiet: true });
};
