/** What a member may do and where, and giving that to others. */
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dateTime } from '../../kit/small-markup.ts';
import type { AccessChange, AccessGrant, AccessInvitation, AccessView } from '../../records/access-records.ts';
import './access.css';

/** A box that must be ticked; it says nothing to the server. */
const promise = (text: string): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" data-consent required>${text}</label>`;

const errorLine = html`<p class="form-error" role="alert"></p>`;

const grantForm = ({ people, grantActions, scopes }: AccessView): Markup => {
  const required = { attributes: html`required`, search: true };
  return html`<details class="panel access-give"><summary><h2>Grant access or send an invitation</h2></summary>
    <form class="access-form" data-access-form="grant">
      ${selectField('userId', 'Person', [['', 'Choose a person'], ...people.map(({ id, name, username }): [string, string] => [id, `${name} / @${username}`])], '', required)}
      ${selectField('action', 'Permission', [['', 'Choose a permission'], ...Object.entries(grantActions)], '', required)}
      ${selectField('scope', 'Applies to', [['', 'Choose where'], ...scopes.map(({ type, id, name }): [string, string] => [`${type}|${id}`, `${type} / ${name}`])], '', required)}
      ${input('expires', 'Access expires / optional', '', 'datetime-local')}
      ${area('reason', 'Why this access is needed', '', html`required maxlength="1000"`)}
      ${selectField(
        'operation',
        'How to apply',
        [
          ['invite', 'Invite — recipient must accept within 7 days'],
          ['grant', 'Grant now'],
        ],
        'invite',
      )}
      ${promise('I reviewed the person, permission and scope.')}
      ${errorLine}<button class="pill primary">Apply reviewed access</button></form></details>`;
};

const invitation = (actions: AccessView['actions'], item: AccessInvitation): Markup => {
  const { id, revision, data, state } = item;
  const answer = (operation: string, label: string, look = 'pill') =>
    html`<form data-access-form="action"><input type="hidden" name="operation" value="${operation}"><input type="hidden" name="id" value="${id}"><input type="hidden" name="revision" value="${revision}"><button class="${look}">${label}</button>${errorLine}</form>`;
  const pending = state === 'pending';
  return html`<li><h3>${actions[data.action] ?? data.action}</h3>
    <p>${item.recipient} · ${item.scopeLabel} · ${state}</p>
    <p class="muted">From ${item.grantorName} · Expires ${dateTime(item.expires)}</p>
    <p>${data.reason}</p>
    <div class="actions">${pending && item.mine && html`${answer('accept', 'Accept access', 'pill primary')}${answer('decline', 'Decline')}`}${pending && item.canCancel && answer('cancel', 'Cancel invitation')}</div></li>`;
};

const grant = (
  item: AccessGrant,
): Markup => html`<li><details><summary>${item.person} · ${item.label} <span class="stamp" data-tone="${item.state === 'active' ? 'good' : 'info'}">${item.state}</span></summary>
  <p>${item.scopeLabel}</p>
  <p class="muted">Granted by ${item.grantorName} · ${dateTime(item.created)}</p>
  <p class="muted">${item.expires ? `Expires: ${dateTime(item.expires)}` : 'No expiration'}</p>
  <p>${item.reason}</p>
  ${
    item.state === 'active' && item.canRevoke
      ? html`<form class="access-form" data-access-form="action"><input type="hidden" name="operation" value="revoke"><input type="hidden" name="id" value="${item.id}">
          ${input('reason', 'Reason', '', 'text', html`required maxlength="1000"`)}
          ${promise('Remove this access now; completed work stays.')}
          ${errorLine}<button class="pill">Remove access</button></form>`
      : nothing
  }</details></li>`;

const accessPage = (view: AccessView): Markup => html`<div class="access">
  ${pageBackLink('#/me', 'Back to Your Profile')}
  <h1>Access & Invitations</h1>
  <div class="actions"><a class="pill" href="#/my-bands">Shared pages, claims & teams</a><a class="pill" href="#/work/roles">Your roles & work</a></div>
  <p class="muted">Permissions say what u can do and where. Recognition, membership and ownership stay separate.</p>
  ${view.canGrant && grantForm(view)}
  <section class="panel"><h2>Invitations</h2>${
    view.invitations.length
      ? html`<ul>${view.invitations.map((item) => invitation(view.actions, item))}</ul>`
      : html`<p class="muted">No access invitations yet. If you expect a city invitation or operator handoff, check <a href="#/work/cities">Cities & operators</a>.</p>`
  }</section>
  <section class="panel"><h2>${view.admin ? 'Access records' : 'Your access'}</h2>
    <p class="muted">Revoked and expired records stay here for accountability. Removing one grant does not remove another independent assignment.</p>
    ${
      view.grants.length
        ? html`<ul>${view.grants.map(grant)}</ul>`
        : html`<p>No additional grants. Your own profile and assigned tasks remain available.</p>`
    }</section>
  <section class="panel"><h2>Assigned shows</h2>
    <p class="muted">Show-lead assignments provide their own scoped controls, including the existing finance and incident responsibilities. Additional grants do not replace that assignment.</p>
    <ul>${view.assignments.map(({ href, show, kind }) => html`<li><a href="${href}">${show} · ${kind}</a></li>`)}</ul></section>
  <details class="panel"><summary><h2>Your existing staff permissions</h2></summary>
    <p class="muted">These older grants remain separate from public recognition. Full administrators manage them in Admin Desk → Members.</p>
    <ul>${view.legacy.map(
      ({ capability, event_id }) =>
        html`<li>${capability.replaceAll('_', ' ')} · ${event_id === '*' ? 'global' : event_id}</li>`,
    )}</ul></details></div>`;

/** An instant from the local date and time of a field. */
const instant = (local: string): string => (local ? new Date(local).toISOString() : '');

const changeOf = (data: FormData): AccessChange => {
  const { scope, expires = '', revision, ...fields } = Object.fromEntries(data) as Record<string, string>;
  const at = scope?.indexOf('|') ?? -1;
  return {
    ...fields,
    ...(scope && { scope, scopeType: scope.slice(0, at), scopeId: scope.slice(at + 1), expires: instant(expires) }),
    ...(revision && { revision: Number(revision) }),
  } as unknown as AccessChange;
};

export const createAccessUI = ({ api, refresh, render }: Pick<ScreenHelpers, 'api' | 'refresh' | 'render'>) => {
  const load = () => api<AccessView>('/access');
  return {
    page: async (): Promise<Markup> => accessPage(await load()),

    form: sending({
      send: (_, data) => api('/access', 'POST', changeOf(data)),
      async saved() {
        // The member's own rights may be what changed.
        await refresh();
        await render();
      },
      async latest(form) {
        const { invitations } = await load();
        const newest = invitations.find(({ id }) => id === new FormData(form).get('id'));
        const revision = form.elements.namedItem('revision') as HTMLInputElement | null;
        if (newest && revision) revision.value = String(newest.revision);
      },
    }),
  };
};

export type AccessUI = ReturnType<typeof createAccessUI>;
