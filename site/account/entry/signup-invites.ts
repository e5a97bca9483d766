/** Invites for people without an account: a dialog that crew tools open, and the page with all invites. */

import { messageOf, path, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { unrefreshedMessage } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { formSaved, keepTyping } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { built, fill, html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { openOwnDialog } from '../../kit/page/own-dialog.ts';
import {
  actions,
  button,
  deskHead,
  dialogFrame,
  dotted,
  fold,
  foldList,
  formFrame,
  hint,
  linkButton,
  note,
  stack,
  stamp,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dateTime } from '../../kit/small-markup.ts';
import { underRequestId } from '../../kit/sync/request-ids.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type {
  NewSignupInvite,
  SignupInvite,
  SignupInviteChange,
  SignupInviteStatus,
  SignupInviteStep,
  SignupInviteView,
} from '../../records/account-records.ts';
import type { Told } from '../../records/plain-answers.ts';

/**
 * The second value tells whether the link still counts as open, which decides if a row names its
 * expiry.
 */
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
/**
 * The type promises an entry for each status, but the value comes from the server, so an unknown
 * one is shown as it is instead of failing.
 */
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
const roleLabel = (role: string): string => roleLabels[role] ?? spaced(role);

/**
 * Compared exactly with the `source` of an invite: "Staffing" gives "Resume staffing", while a
 * source outside this list gives "Resume assignment".
 */
const staffingTools = ['Staffing', 'Crew & logistics', 'Shift offer', 'Show Day staffing'];

/* ---- The list of invites ---- */

const inviteActions = ({ id, revision, source, status, resume, ...invite }: SignupInvite): Markup => {
  // The id, action and revision travel on the button, where the click listener of `bind` reads
  // them back. The revision is the one that was drawn, so the server can refuse a step on an
  // invite that has changed since.
  const act = (action: string, label: string) =>
    button(label, { id, attributes: html`data-invite-action="${action}" data-revision="${revision}"` });
  const resumed = staffingTools.includes(source) ? 'staffing' : 'assignment';
  return actions([
    status === 'verified' && resume && linkButton(resume, `Resume ${resumed}`, { kind: 'primary' }),
    invite.review && linkButton(invite.review, 'Account approvals'),
    invite.reviewRecognition && linkButton(invite.reviewRecognition, 'Review member access'),
    invite.mayResend && act('resend', 'Send fresh link'),
    invite.mayWithdraw && act('withdraw', 'Withdraw link'),
  ]);
};

const inviteRow = (invite: SignupInvite): Markup => {
  const { email, status, source, role, date, sentAt, expires, followUp, history } = invite;
  // An unknown status counts as open, so its expiry stays visible. A withdrawn invite that was
  // never sent gets no such line at all.
  const open = statuses[status]?.[1] ?? true;
  return fold(
    email,
    [
      (sentAt || open) &&
        hint(dotted(sentAt && `Last sent ${dateTime(sentAt)}`, open && `Link expires ${dateTime(expires)}`)),
      followUp && html`<p>${followUp}</p>`,
      inviteActions(invite),
      fold(
        'Invite history',
        html`<ul class="hint">${history.map(({ state, at }) => html`<li>${dotted(statusLabel(state), dateTime(at))}</li>`)}</ul>`,
      ),
    ],
    {
      className: 'invite',
      line: [source, role && roleLabel(role), dayLabel(date)],
      stamp: stamp(status, statusLabel(status)),
    },
  );
};

/**
 * The heading is for the dialog; the page has its title from `deskHead`.
 */
const inviteList = ({ items }: SignupInviteView, showHeading: boolean): Markup =>
  html`${showHeading && html`<h3>Signup invites</h3>`}${foldList(items.map(inviteRow), { empty: 'No signup invites for this workspace yet.' })}`;

/* ---- Sending ---- */

interface Place {
  /**
   * Replaced by `drawAgain` when the dialog reloads, so later steps on the same place work with
   * the newest view.
   */
  view: SignupInviteView;
  source: string;
  /**
   * Empty when no role is known; the form then leaves out the line about the intended role.
   */
  role: string;
  show: string;
  /** The dialog, when the list is not on the page. */
  dialog?: HTMLDialogElement;
}

/**
 * Without configured email there is a warning in place of the form, and a source that the view
 * doesn't list gets no form. The list of invites is drawn in both cases.
 */
const sendForm = ({ view, source, role, dialog }: Place): Markup => {
  if (!view.configured) return note('warning', 'Signup invitation email is unavailable.');
  if (!view.sources.includes(source)) return nothing;
  return formFrame({
    boxed: !dialog,
    attributes: html`data-invite-form`,
    body: stack(
      [
        input('email', 'Recipient email', '', 'email', html`required maxlength="254" autocomplete="off"`),
        role && html`<p>Intended role · ${roleLabel(role)}</p>`,
        hint('They’ll get a K.X signup link. Staff confirm account approval, recognition and work separately.'),
      ],
      { gap: 'tight' },
    ),
    actions: submitButton('Send signup invite'),
  });
};

/**
 * The status line starts empty and is part of what a redraw replaces. A message must therefore be
 * written after the redraw, or it would vanish with the old line.
 */
const bodyOf = (
  place: Place,
): Markup => html`${note('info', '', { attributes: html`role="status" data-invite-status` })}
  ${place.view.show && html`<p class="eyebrow">${place.view.show}</p>`}
  ${sendForm(place)}${inviteList(place.view, Boolean(place.dialog))}
  ${place.dialog && button('My work', { attributes: html`data-own-close` })}`;

/**
 * The attribute is how `openWindow` and `mount` find the element to bind and to fill again.
 */
const invitesBlock = (body: Value): Markup => stack(body, { gap: 'loose', attributes: html`data-signup-invites` });

/**
 * Does nothing when there is no root or no status line, for instance when loading failed and the
 * body holds plain text.
 */
const say = (root: ParentNode | null, message: string): void => {
  const line = root?.querySelector('[data-invite-status]');
  if (line) line.textContent = message;
};

export const createSignupInvitesUI = ({ api, render }: Pick<ScreenHelpers, 'api' | 'render'>) => {
  // Set by `page` and read by `mount`, so the markup has to be made before its listeners are
  // attached.
  let page: Place | undefined;

  // An empty show leaves the query out altogether; "show 1" becomes `?show=show%201`.
  const load = (show: string) => api<SignupInviteView>(`/workspace/signup-invites${show && path`?show=${show}`}`);

  /** Shows the newest invites, and returns the element they are in now. */
  const drawAgain = async (place: Place, body: HTMLElement): Promise<ParentNode> => {
    // On the page the whole screen is rendered again, which may replace `body`, so the caller gets
    // the document to search for the new status line. A render that reports false is turned into
    // an error, which `write` words as a list that wasn't refreshed.
    if (!place.dialog) {
      if ((await render({ again: 'saved' })) === false) throw new Error(unrefreshedMessage);
      return document;
    }
    // Loaded before anything is touched: if this fails, the old list and the typing stay as they
    // are.
    place.view = await load(place.show);
    // Typing must be taken before `fill` replaces the fields and put back after it.
    const typing = keepTyping(body);
    fill(body, bodyOf(place));
    typing.restore(body);
    // The button that was pressed has gone with the old content, so focus is moved to one that is
    // still in the dialog.
    body.querySelector<HTMLElement>('[data-own-close]')?.focus();
    return body;
  };

  // Sends one change and then shows the newest list. A conflict goes on to the redraw as a success
  // does, since the list is known to be outdated; other failures leave the list and the form alone
  // and just say why.
  const write = (
    place: Place,
    body: HTMLElement,
    button: HTMLButtonElement,
    change: NewSignupInvite | SignupInviteStep,
  ): Promise<void> =>
    whileDisabled([button], async () => {
      say(body, '');
      let message: string;
      let stale = false;
      try {
        // The show that the view names comes first, then the one the place was opened with.
        const sent = { ...change, showId: place.view.showId ?? place.show };
        // The name ties retries together. A withdrawal is named by its invite, as in "signup
        // invite withdraw i1", but every send has the same name, "signup invite send false". So a
        // new address after a lost answer meets the unsettled send before it.
        const answer = await underRequestId(
          `signup invite ${change.action} ${'id' in change && change.id}`,
          sent,
          (requestId) =>
            api<Told>('/workspace/signup-invites', 'POST', { ...sent, requestId } satisfies SignupInviteChange),
        );
        message = answer.message;
        // Only a send empties the form, as an address may be half typed while another invite is
        // withdrawn. It has to happen before the redraw, which would otherwise carry the sent
        // address over.
        const form = change.action === 'send' && body.querySelector('form');
        if (form) {
          form.reset();
          formSaved(form);
        }
      } catch (failure) {
        message = messageOf(failure);
        stale = statusOf(failure) === 409;
        if (!stale) return say(body, message);
      }
      // The dialog or page may have gone while the request ran; a redraw would then disturb
      // whatever is shown now.
      if (!body.isConnected) return;
      // A failed redraw must not make a finished write look failed, so it becomes `undefined` and
      // is told as an addition to the message.
      const drawn = await drawAgain(place, body).catch(() => undefined);
      say(drawn ?? body, drawn || stale ? message : `${message} ${unrefreshedMessage}`);
    });

  // Listens on the body and not on the buttons, because a redraw in the dialog replaces its
  // contents but keeps this element. Binding the same element twice would send each change twice.
  const bind = (place: Place, body: HTMLElement): void => {
    body.addEventListener('submit', (event) => {
      event.preventDefault();
      // Keeps the event from submit listeners further up, so that this form is sent here alone.
      event.stopPropagation();
      const form = event.target as HTMLFormElement;
      const button = form.querySelector('button') as HTMLButtonElement;
      const { source, role } = place;
      if (!button.disabled)
        void write(place, body, button, { action: 'send', source, role, ...textsOf(new FormData(form), 'email') });
    });
    body.addEventListener('click', (event) => {
      const button = (event.target as Element).closest<HTMLButtonElement>('[data-invite-action]');
      if (!button || button.disabled) return;
      event.stopPropagation();
      // Dataset values are strings, so the revision is turned back into a number for the request.
      const { inviteAction, id = '', revision } = button.dataset;
      const action = inviteAction as SignupInviteStep['action'];
      void write(place, body, button, { action, id, revision: Number(revision) });
    });
  };

  // Shows the dialog at once with a loading text and fills it when the list arrives. If loading
  // fails, the reason takes the place of that text and no listeners are attached.
  const openWindow = async (opener: HTMLElement, source: string, role: string, show: string): Promise<void> => {
    const title = 'Invite to sign up';
    const { dialog } = openOwnDialog({
      name: 'invite-dialog',
      title,
      close: 'Close signup invite',
      body: dialogFrame({ title, body: invitesBlock('Loading invites.') }),
      closed: (stays) => stays && opener.focus(),
    });
    const body = dialog.querySelector<HTMLElement>('[data-signup-invites]') as HTMLElement;
    try {
      const place: Place = { view: await load(show), source, role, show, dialog };
      // It may have been closed during the load; there is nothing left to fill or bind.
      if (!dialog.open) return;
      fill(body, bodyOf(place));
      bind(place, body);
      askBeforeClosing(dialog, body, 'Close and discard this unsent invite?');
      // There is no input when the form was left out, hence the optional call.
      body.querySelector('input')?.focus();
    } catch (failure) {
      body.textContent = messageOf(failure);
    }
  };

  return {
    /** Opens the dialog for the tool that contains the button. */
    async open(opener: HTMLElement): Promise<void> {
      // They may have gone to another page while this code was loading.
      if (!opener.isConnected || document.querySelector('.invite-dialog')) return;
      const { signupInvite: source = '', inviteRole, inviteShow } = opener.dataset;
      const form = opener.closest('form');
      const field = (name: string) => (form ? String(new FormData(form).get(name) ?? '') : '');
      // The show on the button wins over the `eventId` of the form around it; outside a form the
      // field counts as empty.
      const show = inviteShow || field('eventId');
      const beside = opener.nextElementSibling;
      const said = beside?.matches('[data-invite-note]') ? beside : undefined;
      // Staffing and promoter tools may invite without a show. For the role, the button is asked
      // first, then the fields `role` and `kind`.
      if (show || source === 'staffing' || source === 'promoter') {
        said?.remove();
        return openWindow(opener, source, inviteRole || field('role') || field('kind'), show);
      }
      if (!said)
        opener.after(built(html`<span class="hint" role="status" data-invite-note>Choose a show first.</span>`));
    },

    async page(show = ''): Promise<Markup> {
      const view = await load(show);
      // Staffing is preferred, then the first source the view offers. With no sources this is
      // empty, and `sendForm` draws no form.
      const source = view.sources.includes('staffing') ? 'staffing' : (view.sources[0] ?? '');
      page = { view, source, role: '', show };
      const back = show ? path`#/work/show/${show}/sheet/logistics` : '#/work/staff/staffing';
      return workSpace(
        [
          deskHead({ title: 'Signup invites', back: { href: back, label: 'Back to work' } }),
          invitesBlock(bodyOf(page)),
        ],
        { width: 'form' },
      );
    },

    mount(root: HTMLElement): void {
      const body = root.querySelector<HTMLElement>('[data-signup-invites]');
      if (body && page) bind(page, body);
    },
  };
};

export type SignupInvitesUI = ReturnType<typeof createSignupInvitesUI>;
