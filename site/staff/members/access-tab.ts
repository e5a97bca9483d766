/** A member's staff access: capabilities, scoped grants, full-admin requests and show positions. */
import { path, withoutNull } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, formGrid, hint, panel, recordList, recordRow, section, stamp, toned } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { FullAdminRequest, MemberRecord } from '../../records/member-desk-records.ts';
import { readersTime } from '../shared/staff-words.ts';
import { changePanel, choicePicker, explainButton, explanationForm } from './change-forms.ts';
import type { MemberView } from './desk-view.ts';
import { permissionPanel } from './permission-editor.ts';

/**
 * Draws the access tab of one member from the loaded record and changes nothing itself. A button
 * on a grant or request row carries a wish as JSON. Once the view holds that wish as its open
 * explanation, the form asking for the reason appears below the list it came from. This works only
 * while the intent in a row's wish equals the intent given to the explanation form under that
 * list, here 'revoke' and 'admin_decide'. Grants that are no longer active stay listed, without a
 * button.
 */
const grantRow = ({
  id,
  label,
  scopeLabel,
  state,
  expires,
  reason,
}: NonNullable<MemberRecord['grants']>[number]): Markup =>
  recordRow({
    attributes: html`data-id="${id}"`,
    title: label,
    line: [scopeLabel, expires ? `Expires: ${readersTime(expires)}` : 'No expiry', reason],
    stamp: stamp(state),
    actions:
      state === 'active' &&
      explainButton('revoke-grant', 'Review revocation', {
        wish: { intent: 'revoke', grantId: id },
        subject: `Revoke ${label} · ${scopeLabel}.`,
      }),
  });

const stale = html`<br>${toned('attention', 'This source is stale; reject it and start a fresh proposal.')}`;

/**
 * A destructuring default applies only to undefined, so the request passes through withoutNull
 * before entries can fall back to an empty list.
 */
const requestRow = (request: FullAdminRequest): Markup => {
  const { id, revision, entry, entries = [], state, proposedBy, reason, canReject, canReview } = withoutNull(request);
  // The title speaks for the one entry only. With three entries the row adds "3 changes"; with one
  // or none it adds no count.
  const title = entry.granted ? 'Grant full admin' : 'Remove full admin';
  // The wish carries the revision that was drawn, so the decision names the state of the request
  // that the reader saw.
  const decide = (decision: string, label: string, deed: string) =>
    explainButton('admin-decision', label, {
      wish: { intent: 'admin_decide', reviewId: id, reviewVersion: revision, decision },
      subject: `${deed}: ${title} · proposed by ${proposedBy}.`,
    });
  // True where the reader can still decide, whoever proposed the request. Pending with canReject
  // and canReview offers both buttons; with canReject alone it offers only the rejection, and the
  // stale note explains why.
  const isMine = state === 'pending' && canReject;
  return recordRow({
    attributes: html`data-id="${id}"`,
    title: dotted(title, entries.length > 1 && `${entries.length} changes`),
    line: html`${dotted(capitalised(state), `proposed by ${proposedBy}`, reason)}${isMine && !canReview && stale}`,
    actions: isMine && [
      canReview && decide('approve', 'Review approval', 'Approve'),
      decide('reject', 'Review rejection', 'Reject'),
    ],
  });
};

/**
 * Passing the record as handoff makes the form end with the member's active work, the
 * acknowledgement and a handoff note, not just the reason. The scope starts as 'global|*' and the
 * expiry starts empty.
 */
const grantForm = (record: MemberRecord): Markup =>
  changePanel('grant', 'Grant an action in a scope', {
    body: [
      formGrid(selectField('grantAction', 'Action', Object.entries(record.actions ?? {}))),
      choicePicker({ name: 'grantScope', label: 'Grant scope', type: 'scope', selected: ['global|*'] }),
      formGrid(input('expires', 'Expiry / optional', '', 'datetime-local')),
    ],
    handoff: record,
    submit: 'Review scoped grant',
  });

export const accessTab = (view: MemberView): Value => {
  const { record } = view;
  // Lists that the record leaves out become empty ones, so their sections still appear with the
  // text for no entries.
  const { policy, grants = [], adminRequests = [], positions = [] } = record;
  return [
    panel(
      'Actual access / separate from badges',
      [
        hint(policy?.adminChanges),
        hint('High-risk actions require your current password. Full-admin rights wait for another current admin.'),
      ],
      { level: 3 },
    ),
    permissionPanel(view),
    section('Scoped action grants', recordList(grants.map(grantRow), { empty: 'No explicit action grants.' }), {
      level: 3,
    }),
    explanationForm(view, 'revoke'),
    grantForm(record),
    section(
      'Full-admin requests',
      recordList(adminRequests.map(requestRow), { empty: 'No full-admin change requests for this account.' }),
      { level: 3, attributes: html`data-key="requests"` },
    ),
    explanationForm(view, 'admin_decide'),
    section(
      'Show positions',
      [
        recordList(
          positions.map(({ id, title, label }) =>
            recordRow({ href: path`#/work/positions/${id}`, title: dotted(title, label) }),
          ),
          { empty: 'No show positions assigned.' },
        ),
        html`<p><a href="#/work/positions">Manage show positions</a></p>`,
      ],
      { level: 3 },
    ),
  ];
};
