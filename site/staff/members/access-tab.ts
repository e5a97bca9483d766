/** A member's staff access: capabilities, scoped grants, full-admin requests and show positions. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, fold, formGrid, hint, recordList, recordRow, section, stamp, toned } from '../../kit/parts.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { FullAdminRequest, MemberRecord } from '../../records/member-desk-records.ts';
import { readersTime } from '../shared/staff-words.ts';
import { choicePicker, explainButton, explanationForm, foldedChange } from './change-forms.ts';
import type { MemberView } from './desk-view.ts';
import { permissionPanel } from './permission-editor.ts';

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

const requestRow = (request: FullAdminRequest): Markup => {
  const { id, revision, entry, entries = [], state, proposedBy, reason, canReject, canReview } = request;
  const title = entry.granted ? 'Grant full admin' : 'Remove full admin';
  const decide = (decision: string, label: string, deed: string) =>
    explainButton('admin-decision', label, {
      wish: { intent: 'admin_decide', reviewId: id, reviewVersion: revision, decision },
      subject: `${deed}: ${title} · proposed by ${proposedBy}.`,
    });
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

const grantForm = (record: MemberRecord): Markup =>
  foldedChange('grant', 'Grant an action in a scope', {
    body: [
      formGrid([
        selectField('grantAction', 'Action', Object.entries(record.actions ?? {})),
        input('expires', 'Expiry / optional', '', 'datetime-local'),
      ]),
      choicePicker({ name: 'grantScope', label: 'Grant scope', type: 'scope', selected: ['global|*'] }),
    ],
    handoff: record,
    submit: 'Review scoped grant',
  });

export const accessTab = (view: MemberView): Value => {
  const { record } = view;
  const { policy, grants = [], adminRequests = [], positions = [] } = record;
  const requests = [
    section(
      'Full-admin requests',
      recordList(adminRequests.map(requestRow), { empty: 'No full-admin change requests for this account.' }),
      { level: 3, attributes: html`data-key="requests"` },
    ),
    explanationForm(view, 'admin_decide'),
  ];
  const scoped = section(
    'Scoped action grants',
    recordList(grants.map(grantRow), { empty: 'No explicit action grants.' }),
    {
      level: 3,
    },
  );
  const held = recordList(
    positions.map(({ id, title, label }) =>
      recordRow({ href: path`#/work/positions/${id}`, title: dotted(title, label) }),
    ),
    { empty: 'No show positions assigned.' },
  );
  // What waits for a decision is what the reader came for.
  const waits = adminRequests.some(({ state }) => state === 'pending');
  return [
    waits && requests,
    permissionPanel(view),
    fold('Actual access / separate from badges', [
      hint(policy?.adminChanges),
      hint('High-risk actions require your current password. Full-admin rights wait for another current admin.'),
    ]),
    scoped,
    explanationForm(view, 'revoke'),
    grantForm(record),
    !waits && requests,
    section('Show positions', positions.length > 3 ? fold(counted(positions.length, 'show position'), held) : held, {
      level: 3,
      actions: html`<a href="#/work/positions">Manage show positions</a>`,
    }),
  ];
};
