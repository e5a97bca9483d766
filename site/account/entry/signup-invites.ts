/** Inviting people who have no account yet: the window that crew tools open, and the page of all invites. */
import { messageOf, path, statusOf } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { unrefreshedMessage } from '../../kit/forms/form-sender.ts';
import { whileHeld } from '../../kit/forms/hold.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { built, fill, html, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dateTime } from '../../kit/small-markup.ts';
import type { SignupInvite, SignupInviteStatus, SignupInviteView } from '../../records/account-records.ts';
import './signup-invites.css';

const statuses: Record<SignupInviteStatus, [label: string, open: boolean]> = {
  sending: ['Queued for email', true],
  sent: ['Sent to mail provider', true],
  uncertain: ['Delivery unconfirmed', true],
  failed: ['Delivery failed', true],
  signup_pending: ['Signup pending email verification', false],
  verified: ['Email verified', false],
  expired: ['Expired', false],
  withdrawn: ['Withdrawn', false],
};
const statusLabel = (status: SignupInviteStatus): string => statuses[status]?.[0] ?? status;

const roleLabels: Record<string, string> = {
  decision: 'General task',
  promo: 'Promotion',
  flyer: 'Flyer artist',
  coverage: 'Photo coverage',
  photo: 'Photographer',
  video: 'Video crew',
  sound: 'Sound engineer',
  door: 'Door crew',
  show_lead: 'Show lead',
};
const roleLabel = (role: string): string => roleLabels[role] ?? role.replaceAll('_', ' ');

const staffingTools = ['Staffing', 'Crew & logistics', 'Shift offer', 'Show Day staffing'];

/** Opens the invite window; `source` names the tool it stands in. */
export const signupInviteButton = (source: string, showId = '', role = ''): Markup =>
  html`<button type="button" class="pill" data-signup-invite="${source}" data-invite-show="${showId}" data-invite-role="${role}">Invite to sign up</button>`;

/* ---- The invites of a view ---- */

const inviteActions = ({ id, revision, source, status, resume, ...invite }: SignupInvite): Markup => {
  const act = (action: string, label: string) =>
    html`<button type="button" class="pill" data-invite-action="${action}" data-id="${id}" data-revision="${revision}">${label}</button>`;
  return html`<div class="actions">
    ${status === 'verified' && resume && html`<a class="pill primary" href="${resume}">Resume ${staffingTools.includes(source) ? 'staffing' : 'assignment'}</a>`}
    ${invite.review && html`<a class="pill" href="${invite.review}">Account approvals</a>`}
    ${invite.reviewRecognition && html`<a class="pill" href="${invite.reviewRecognition}">Review member access</a>`}
    ${invite.mayResend && act('resend', 'Send fresh link')}${invite.mayWithdraw && act('withdraw', 'Withdraw link')}</div>`;
};

const inviteRow = (invite: SignupInvite): Markup => {
  const { email, status, source, role, date, sentAt, expires, followUp, history } = invite;
  const open = statuses[status]?.[1] ?? true;
  return html`<details class="invite"><summary><strong>${email}</strong> <span class="stamp" data-tone="${status === 'verified' ? 'good' : status === 'failed' ? 'bad' : 'info'}">${statusLabel(status)}</span></summary>
    <p>${[source, role && roleLabel(role), date].filter(Boolean).join(' · ')}</p>
    ${sentAt && html`<p class="muted">Last sent ${dateTime(sentAt)}</p>`}
    ${open && html`<p class="muted">Link expires ${dateTime(expires)}</p>`}
    ${followUp && html`<p>${followUp}</p>`}
    ${inviteActions(invite)}
    <details><summary>Invite history</summary><ul>${history.map(({ state, at }) => html`<li>${statusLabel(state)} · ${dateTime(at)}</li>`)}</ul></details></details>`;
};

const inviteList = ({ items }: SignupInviteView, showHeading: boolean): Markup =>
  html`${showHeading && html`<h3>Signup invites</h3>`}${items.length ? items.map(inviteRow) : html`<p class="muted">No signup invites for this workspace yet.</p>`}`;

/* ---- Sending ---- */

interface Place {
  view: SignupInviteView;
  source: string;
  role: string;
  show: string;
  /** The window, when it is not the page. */
  dialog?: HTMLDialogElement;
}

const sendForm = ({ view, source, role }: Place): Markup => {
  if (!view.configured) return html`<p>Signup invitation email is unavailable.</p>`;
  if (!view.sources.includes(source)) return nothing;
  return html`<form class="invite-form" data-invite-form>${input('email', 'Recipient email', '', 'email', html`required maxlength="254" autocomplete="off"`)}
    ${role && html`<p>Intended role · ${roleLabel(role)}</p>`}
    <p class="muted">They’ll get a K.X signup link. Staff confirm account approval, recognition and work separately.</p>
    <button class="pill primary">Send signup invite</button></form>`;
};

const bodyOf = (place: Place): Markup => html`<p role="status" data-invite-status></p>
  ${place.view.show && html`<p class="eyebrow">${place.view.show}</p>`}
  ${sendForm(place)}${inviteList(place.view, Boolean(place.dialog))}
  ${place.dialog && html`<button type="button" class="pill" data-invite-close>My work</button>`}`;

const say = (root: ParentNode | null, message: string): void => {
  const line = root?.querySelector('[data-invite-status]');
  if (line) line.textContent = message;
};

export const createSignupInvitesUI = ({ api, render }: Pick<ScreenHelpers, 'api' | 'render'>) => {
  let page: Place | undefined;

  const load = (show: string) => api<SignupInviteView>(`/workspace/signup-invites${show && path`?show=${show}`}`);

  /** Shows the newest invites; gives the body they stand in now. */
  const drawAgain = async (place: Place, body: HTMLElement): Promise<ParentNode> => {
    if (!place.dialog) {
      await render();
      return document;
    }
    place.view = await load(place.show);
    fill(body, bodyOf(place));
    body.querySelector<HTMLElement>('[data-invite-close]')?.focus();
    return body;
  };

  const write = (place: Place, body: HTMLElement, button: HTMLButtonElement, change: object): Promise<void> =>
    whileHeld([button], async () => {
      say(body, '');
      let message: string;
      let stale = false;
      try {
        const showId = place.view.showId ?? place.show;
        message = (await api<{ message: string }>('/workspace/signup-invites', 'POST', { ...change, showId })).message;
        for (const form of body.querySelectorAll('form')) {
          form.reset();
          formSaved(form);
        }
      } catch (failure) {
        message = messageOf(failure);
        stale = statusOf(failure) === 409;
        if (!stale) return say(body, message);
      }
      if (!body.isConnected) return;
      const drawn = await drawAgain(place, body).catch(() => undefined);
      say(drawn ?? body, drawn || stale ? message : unrefreshedMessage);
    });

  const bind = (place: Place, body: HTMLElement): void => {
    body.addEventListener('submit', (event) => {
      event.preventDefault();
      event.stopPropagation();
      const form = event.target as HTMLFormElement;
      const button = form.querySelector('button') as HTMLButtonElement;
      const { source, role } = place;
      if (!button.disabled)
        void write(place, body, button, { action: 'send', source, role, email: new FormData(form).get('email') });
    });
    body.addEventListener('click', (event) => {
      const button = (event.target as Element).closest<HTMLButtonElement>('[data-invite-action]');
      if (!button || button.disabled) return;
      event.stopPropagation();
      const { inviteAction: action, id, revision } = button.dataset;
      void write(place, body, button, { action, id, revision: Number(revision) });
    });
  };

  const openWindow = async (opener: HTMLElement, source: string, role: string, show: string): Promise<void> => {
    const dialog =
      built(html`<dialog class="page-dialog invite-dialog" aria-labelledby="invite-title"><button type="button" class="dialog-close" data-invite-close aria-label="Close signup invite">×</button>
      <h2 id="invite-title">Invite to sign up</h2><div data-signup-invites>Loading invites.</div></dialog>`)
        .firstElementChild as HTMLDialogElement;
    const body = dialog.querySelector<HTMLElement>('[data-signup-invites]') as HTMLElement;
    dialog.addEventListener('click', (event) => {
      if ((event.target as Element).closest('[data-invite-close], a')) dialog.close();
    });
    dialog.addEventListener('close', () => {
      dialog.remove();
      if (opener.isConnected) opener.focus();
    });
    document.body.append(dialog);
    dialog.showModal();
    try {
      const place: Place = { view: await load(show), source, role, show, dialog };
      if (!dialog.open) return;
      fill(body, bodyOf(place));
      bind(place, body);
      body.querySelector('input')?.focus();
    } catch (failure) {
      body.textContent = messageOf(failure);
    }
  };

  return {
    /** Opens the invite window for the tool that a button stands in. */
    async open(opener: HTMLElement): Promise<void> {
      if (document.querySelector('.invite-dialog')) return;
      const { signupInvite: source = '', inviteRole, inviteShow } = opener.dataset;
      const form = opener.closest('form');
      const field = (name: string) => (form ? String(new FormData(form).get(name) ?? '') : '');
      const show = inviteShow || field('eventId');
      if (show || source === 'staffing' || source === 'promoter')
        return openWindow(opener, source, inviteRole || field('role') || field('kind'), show);
      if (!opener.nextElementSibling?.matches('[data-invite-note]'))
        opener.after(built(html`<span role="status" data-invite-note>Choose a show first.</span>`));
    },

    async page(show = ''): Promise<Markup> {
      const view = await load(show);
      const source = view.sources.includes('staffing') ? 'staffing' : (view.sources[0] ?? '');
      page = { view, source, role: '', show };
      const back = show ? path`#/work/show/${show}/sheet/logistics` : '#/work/staff/staffing';
      return html`<section class="work-space"><h1>Signup invites</h1><a class="kx-back" href="${back}">Back to work</a><div class="invite-page" data-signup-invites>${bodyOf(page)}</div></section>`;
    },

    mount(root: HTMLElement): void {
      const body = root.querySelector<HTMLElement>('[data-signup-invites]');
      if (body && page) bind(page, body);
    },
  };
};

export type SignupInvitesUI = ReturnType<typeof createSignupInvitesUI>;
