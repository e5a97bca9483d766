/** The link to a show's photography, and the single photos that were delivered before there were batches. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { decisionField } from '../../kit/forms/decisions.ts';
import { sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  button,
  dotted,
  facts,
  fieldset,
  fold,
  foldList,
  hint,
  linkButton,
  panel,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import type { PhotoDelivery, SingleDelivery } from '../../records/show-cycle-records.ts';
import { operationsLink, showLine } from '../shared/staff-page-parts.ts';
import './show-cycle.css';

/**
 * The keys are sent as `action`, the same field that `withdraw` and `publish` fill in. That is why
 * the review form passes no action of its own.
 */
const decisions = { approve: 'Approve', decline: 'Decline' };

/**
 * Empty parts are dropped before joining, so a photo without a venue reads as band and credit with
 * one dot between them. If all three are missing, the name is empty.
 */
const nameOf = ({ data: { photo } }: SingleDelivery): string =>
  [photo.band, photo.venue, photo.credit].filter(Boolean).join(' • ');

/**
 * Options for the withdraw button; the question travels with it as a data attribute.
 */
const ending = {
  kind: 'danger',
  attributes: html`data-question="Withdraw this delivery? To offer the photo again, u will have to deliver it again."`,
} as const;

/**
 * One earlier delivery with the steps open to this reader. A review needs the right to review and
 * a `pending` status; withdrawing needs ownership and any status but `withdrawn`. An owner who may
 * also review therefore sees both forms on a pending delivery.
 */
const deliveryFold = (delivery: SingleDelivery, view: PhotoDelivery, { shell, show }: StaffPlace): Markup => {
  const { id, owner, revision, data } = delivery;
  // One address for the forms and the preview; the preview adds `?image=` with the delivery's id.
  const to = kit.showPath(show, 'photo-delivery');
  const review = [decisionField('action', 'Decision', decisions), kit.area('review', 'Review note', '', 1000)];
  return fold(
    dotted(nameOf(delivery), toned(toneOf(data.status), data.status)),
    [
      facts([
        ['Allowed use', data.usage],
        ['Caption', data.photo.caption],
        ['Review', data.review],
      ]),
      actions([
        button('View sanitized delivery', { attributes: html`data-staff-preview="${to + path`?image=${id}`}"` }),
        html`<div data-preview-result></div>`,
      ]),
      view.review && data.status === 'pending' && kit.form(to, review, 'Save review', { id, revision }),
      owner === shell.userId() &&
        data.status !== 'withdrawn' &&
        kit.form(to, '', 'Withdraw delivery', { id, revision, action: 'withdraw' }, ending),
    ],
    { className: 'agency-record', attributes: html`data-view-anchor="${id}"` },
  );
};

/**
 * All checkboxes share the name `photoIds`, so the form data holds one value for each ticked photo
 * and none for the others. The value is the id, because two photos can have the same displayed
 * name. Unlike the forms for a single delivery, this one sends no revision.
 */
const publishing = (permitted: SingleDelivery[], { show }: StaffPlace): Markup =>
  kit.form(
    kit.showPath(show, 'photo-delivery'),
    fieldset(
      'Approved for gallery and recap',
      permitted.map(
        (one) =>
          html`<label class="checkbox-line"><input type="checkbox" name="photoIds" value="${one.id}">${nameOf(one)}</label>`,
      ),
      { className: 'agency-wide' },
    ),
    'Publish permitted selections',
    { action: 'publish' },
  );

/**
 * The links to the photography pages are drawn for every show. The fold with single deliveries
 * appears only if there are some.
 */
export const photoDelivery: StaffTool<PhotoDelivery> = {
  draw(view, place) {
    const { show } = place;
    // A delivery with a `batchId` belongs to a batch and is left out here, as well as from the
    // count in the fold's title.
    const earlier = view.deliveries.filter(({ data }) => !data.batchId);
    // Approval alone is not enough: the allowed use must be exactly this text. An approved photo
    // with another use stays in the list above but cannot be ticked for publishing. Changing the
    // wording in the records without changing it here would empty the publishing form.
    const permitted = earlier.filter(({ data }) => data.status === 'approved' && data.usage === 'gallery and recap');
    return [
      kit.showTop('Show photography', showLine(view), view.review && operationsLink(show)),
      panel('Assignments & deliveries', [
        hint('Review the brief, confirm show-specific access, then submit and review credited batches.'),
        actions([
          linkButton(path`#/work/photography?eventId=${show}`, 'Open photography assignments'),
          view.review && linkButton(path`#/work/photography/new?eventId=${show}`, 'Offer photo coverage'),
        ]),
      ]),
      earlier.length > 0 &&
        fold(
          `Earlier deliveries · ${earlier.length}`,
          [
            foldList(earlier.map((one) => deliveryFold(one, view, place))),
            view.publish && permitted.length > 0 && publishing(permitted, place),
          ],
          { boxed: true, attributes: sentByButton },
        ),
    ];
  },
};
