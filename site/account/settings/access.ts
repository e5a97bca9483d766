/** What a member may do, and where. Some members can also give access to others. */

import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { input, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import {
  type ButtonOptions,
  button,
  deskHead,
  dotted,
  errorLine,
  fold,
  foldList,
  formFrame,
  formGrid,
  hint,
  linkButton,
  recordList,
  recordRow,
  section,
  stamp,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dateTime } from '../../kit/small-markup.ts';
import { instantOf } from '../../kit/time/local-date-time.ts';
import type { AccessChange, AccessGrant, AccessInvitation, AccessView } from '../../records/access-records.ts';
import { accessOfferDays } from '../shared/access-rules.ts';

/** A checkbox that must be ticked. It is not sent to the server. */
const promise = (text: string): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" data-consent required>${text}</label>`;

/**
 * Draws the form for giving access. It offers just the people, permissions and scopes that the
 * server listed in the view, and starts on 'invite', so giving access at once takes a deliberate
 * choice.
 */
const grantForm = ({ people, grantActions, scopes }: AccessView): Markup => {
  // Each list starts with an empty option and is required, so the browser holds the form back
  // until something has been chosen.
  const choose = (name: string, label: string, none: string, items: [string, string][]) =>
    selectField(name, label, [['', none], ...items], '', { attributes: html`required`, search: true });
  // The names of these fields are what `changeOf` reads back. The scope packs type and id into one
  // value with '|' between them, because a select can send only one text.
  const fields = [
    choose(
      'userId',
      'Person',
      'Choose a person',
      people.map(({ id, name, username }) => [id, `${name} / @${username}`]),
    ),
    choose('action', 'Permission', 'Choose a permission', Object.entries(grantActions)),
    choose(
      'scope',
      'Applies to',
      'Choose where',
      scopes.map(({ type, id, name }) => [`${type}|${id}`, `${type} / ${name}`]),
    ),
    input('expires', 'Access expires / optional', '', 'datetime-local'),
    reasonField('Why this access is needed', 1000),
    selectField(
      'operation',
      'How to apply',
      [
        ['invite', `Invite — recipient must accept within ${accessOfferDays} days`],
        ['grant', 'Grant now'],
      ],
      'invite',
    ),
    promise('I reviewed the person, permission and scope.'),
  ];
  return fold(
    html`<h2>Grant access or send an invitation</h2>`,
    formFrame({
      attributes: html`data-access-form="grant"`,
      body: formGrid(fields),
      actions: submitButton('Apply reviewed access'),
    }),
    { boxed: true },
  );
};

const invitation = (labels: AccessView['actions'], item: AccessInvitation): Markup => {
  const { id, revision, data, state } = item;
  // Each answer is a small form of its own with hidden fields, so it is sent the same way as the
  // larger forms. The revision is the one on the page, which tells the server which state of the
  // invitation was answered.
  const answer = (operation: string, label: string, options: ButtonOptions = {}) =>
    html`<form class="stack tight" data-access-form="action">
      <input type="hidden" name="operation" value="${operation}">
      <input type="hidden" name="id" value="${id}">
      <input type="hidden" name="revision" value="${revision}">
      ${button(label, { submit: true, small: true, ...options })}
      ${errorLine()}
    </form>`;
  // A permission without a label is shown under its raw name. Only pending invitations get
  // buttons: accept and decline for the recipient, cancel for whoever may take the offer back. The
  // others stay as a record.
  return recordRow({
    title: html`<h3>${labels[data.action] ?? data.action}</h3>`,
    line: [
      item.recipient,
      item.scopeLabel,
      `From ${item.grantorName}`,
      `Expires ${dateTime(item.expires)}`,
      data.reason,
    ],
    stamp: judgedStamp(state),
    actions: state === 'pending' && [
      item.mine && [answer('accept', 'Accept access', { kind: 'primary' }), answer('decline', 'Decline')],
      item.canCancel && answer('cancel', 'Cancel invitation'),
    ],
  });
};

/**
 * Sends an id and a reason but no revision, unlike the answers to an invitation. Its operation is
 * fixed in a hidden field, which is how `changeOf` recognises it.
 */
const revokeForm = (id: string): Markup =>
  formFrame({
    attributes: html`data-access-form="action"`,
    body: html`<input type="hidden" name="operation" value="revoke"><input type="hidden" name="id" value="${id}">${formGrid(
      [
        input('reason', 'Reason', '', 'text', html`required maxlength="1000"`),
        promise('Remove this access now; completed work stays.'),
      ],
    )}`,
    actions: submitButton('Remove access', { kind: 'danger' }),
  });

/**
 * The removal form needs both an active state and the right to revoke. Any other state marks the
 * fold as done but keeps its details readable. An empty `expires` means that the access has no end
 * and is shown as 'No expiration'.
 */
const grant = (item: AccessGrant): Markup =>
  fold(
    dotted(item.person, item.label),
    [
      hint(
        dotted(
          `Granted by ${item.grantorName}`,
          dateTime(item.created),
          item.expires ? `Expires: ${dateTime(item.expires)}` : 'No expiration',
        ),
      ),
      html`<p>${item.reason}</p>`,
      item.state === 'active' && item.canRevoke && revokeForm(item.id),
    ],
    { line: item.scopeLabel, stamp: stamp(item.state), state: item.state !== 'active' && 'done' },
  );

/**
 * Builds the whole page from one answer of the server and asks for nothing itself. The form for
 * giving access appears only with `canGrant`; the other parts are drawn for everyone, with texts
 * of their own where invitations or grants are missing.
 */
const accessPage = (view: AccessView): Markup =>
  workSpace(
    [
      deskHead({
        back: { href: '#/me', label: 'Back to Your Profile' },
        title: 'Access & Invitations',
        line: 'Permissions say what u can do and where. Recognition, membership and ownership stay separate.',
        ways: [
          linkButton('#/my-bands', 'Shared pages, claims & teams', { kind: 'text', small: true }),
          linkButton('#/work/roles', 'Your roles & work', { kind: 'text', small: true }),
        ],
      }),
      view.canGrant && grantForm(view),
      section(
        'Invitations',
        recordList(
          view.invitations.map((item) => invitation(view.actions, item)),
          {
            empty: html`No access invitations yet. If you expect a city invitation or operator handoff, check <a href="#/work/cities">Cities & operators</a>.`,
          },
        ),
      ),
      section(
        view.admin ? 'Access records' : 'Your access',
        foldList(view.grants.map(grant), {
          empty: 'No additional grants. Your own profile and assigned tasks remain available.',
        }),
        {
          line: 'Revoked and expired records stay here for accountability. Removing one grant does not remove another independent assignment.',
        },
      ),
      section(
        'Assigned shows',
        recordList(view.assignments.map(({ href, show, kind }) => recordRow({ href, title: dotted(show, kind) }))),
        {
          line: 'Show-lead assignments provide their own scoped controls, including the existing finance and incident responsibilities. Additional grants do not replace that assignment.',
        },
      ),
      fold(
        html`<h2>Your existing staff permissions</h2>`,
        [
          hint(
            'These older grants remain separate from public recognition. Full administrators manage them in Admin Desk → Members.',
          ),
          recordList(
            view.legacy.map(({ capability, event_id }) =>
              recordRow({ title: dotted(spaced(capability), event_id === '*' ? 'global' : event_id) }),
            ),
          ),
        ],
        { boxed: true },
      ),
    ],
    { className: 'access' },
  );

/**
 * The grant, answer and removal forms all end up here, and `operation` decides which shape is
 * sent. Each shape carries only its own fields, so a new form needs a branch here as well as its
 * markup.
 */
const changeOf = (data: FormData): AccessChange => {
  const { operation, id, revision, reason } = textsOf(data, 'operation', 'id', 'revision', 'reason');
  // Has to return before the scope is read, since this form has no person, permission or scope.
  if (operation === 'revoke') return { operation, id, reason };
  // The revision is left out if it is empty, because `Number('')` would turn it into 0, a revision
  // that nobody saw.
  if (operation === 'accept' || operation === 'decline' || operation === 'cancel')
    return { operation, id, ...(revision && { revision: Number(revision) }) };
  const grant = textsOf(data, 'userId', 'action', 'scope');
  const { scope } = grant;
  // Cuts at the first '|' only, as an id may contain one too. For 'page|artist|7' the position is
  // 4, which gives the type 'page' and the id 'artist|7'; splitting at the last one would give
  // 'page|artist' and '7'.
  const at = scope.indexOf('|');
  // Anything other than 'grant' becomes an invitation, so an unexpected value leads to an offer
  // that must be accepted and not to immediate access. The packed scope is sent along with its two
  // halves.
  return {
    operation: operation === 'grant' ? operation : 'invite',
    ...grant,
    scopeType: scope.slice(0, at),
    scopeId: scope.slice(at + 1),
    expires: instantOf(data, 'expires'),
    reason,
  };
};

/**
 * Takes just the four helpers it uses, so a caller needs no complete shell. The same path is read
 * by `page` and written by `form`.
 */
export const createAccessUI = (shell: Pick<ScreenHelpers, 'api' | 'refresh' | 'render' | 'toast'>) => {
  const { api } = shell;
  return {
    // Asks the server on each call and keeps nothing in between, so drawing the page again after a
    // change shows the rights as they are now.
    page: async (): Promise<Markup> => accessPage(await api<AccessView>('/access')),

    form: sending({
      // The request id comes from `sending` and goes out beside the change, after it in the
      // object, so no field of the change can replace it.
      send: (_, data, requestId) => api('/access', 'POST', { ...changeOf(data), requestId }),
      // The change may be about the member's own access.
      saved: () => drawAfterWrite(shell, { message: 'Saved.', session: true }),
      onConflict: 'drawn',
    }),
  };
};

/**
 * Derived from the factory, so a change to what it returns reaches the type without a second
 * declaration.
 */
export type AccessUI = ReturnType<typeof createAccessUI>;
