/** Shared parts of the screens about pages: their frame, a page's card, requests, invitations and fields. */
import { path } from '../../kit/answers.ts';
import { area, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import {
  type ButtonOptions,
  button,
  dotted,
  fieldset,
  formFrame,
  linkButton,
  note,
  recordList,
  recordRow,
  stamp,
  workSpace,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { dateTime } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ClaimSummary, PageInvitation, SharedPage } from '../../records/page-team-records.ts';
import { actionLabels, claimTypes, labelIn, pageActions, pageKinds } from '../shared/page-vocabulary.ts';
import { paperPicture } from '../shared/paper-picture.ts';

/**
 * Gives these screens their common class, on which the shared styles can rely. The full width is
 * the default; the team and organization screens ask for the narrower 'form'.
 */
export const frame = (body: Value, width: 'form' | 'full' = 'full'): Markup =>
  workSpace(body, { className: 'pg-workspace', width });

/**
 * Made once when the module loads and used by several screens, so it must not depend on the visit
 * or the viewer.
 */
export const navigation = html`<nav class="actions pg-navigation" aria-label="Shared pages">${[
  pageBackLink('#/me', 'Back to My Page'),
  linkButton('#/my-bands', 'Your pages & invitations', { small: true }),
  linkButton('#/claims/search', 'Find or claim a page', { small: true }),
]}</nav>`;

/** Only an address of this site becomes a link to a record. */
export const ownAddress = (href: string): string => (href.startsWith('#/') ? href : '#/my-bands');

/**
 * An empty type adds nothing, because `type &&` then gives the empty string. For a venue with id
 * 7, 'recovery' gives `#/claims/page?kind=venue&id=7&type=recovery`; without a type the request
 * screen falls back to 'member'. The type is joined on outside the `path` tag, and the callers
 * here pass fixed words.
 */
export const requestAddress = ({ kind, id }: SharedPage, type = ''): string =>
  path`#/claims/page?kind=${kind}&id=${id}` + (type && `&type=${type}`);

export const kindLabel = (kind: string): string => labelIn(pageKinds, kind);

/** Text with the line breaks that it was written with. */
export const written = (text: string): Markup => (text ? html`<p class="pg-written">${text}</p>` : nothing);

/**
 * An empty list gives no element at all, so the card has no empty `ul` in it.
 */
export const linkList = (links: readonly string[]): Markup =>
  links.length ? html`<ul class="pg-links">${links.map((link) => html`<li>${outsideLink(link)}</li>`)}</ul>` : nothing;

/**
 * The empty `alt` is deliberate: the cards that use this print the page's name as a heading beside
 * it, and a screen reader would otherwise read it twice. A page without an image gets a picture
 * made from its name.
 */
export const pagePicture = ({ image, name }: Pick<SharedPage, 'image' | 'name'>): Markup =>
  image ? html`<img class="pg-picture" src="${image}" alt="" loading="lazy">` : paperPicture(name, 'pg-picture');

/**
 * `more` is placed after the 'View page' link, for extra buttons. `level` sets the heading so that
 * the card can stand under a section heading without breaking the outline of the screen.
 */
export const identityCard = (page: SharedPage, more: Value = nothing, level: 2 | 3 = 2): Markup =>
  html`<article class="panel pg-identity">
    ${pagePicture(page)}
    <div class="stack tight">
      <p class="eyebrow">${dotted(kindLabel(page.kind), page.scene)}</p>
      <div class="cluster"><h${level}>${page.name}</h${level}>${stamp(page.status)}</div>
      ${linkList(page.links)}
    </div>
    <div class="actions">${linkButton(ownAddress(page.href), 'View page', { small: true })}${more}</div>
  </article>`;

/* ---- Fields ---- */

export const limit = (length: number, required = false): Markup =>
  html`maxlength="${length}"${required && html` required`}`;

/** One of several submit buttons, each with its own action. */
export const choice = (action: string, label: string, options: ButtonOptions = {}): Markup =>
  button(label, { submit: true, name: 'action', value: action, ...options });

/**
 * The boxes share the name `actions`, and the sender gathers the ticked ones with `getAll`.
 * `offered` decides which boxes exist and `held` only ticks them, so an action held but not
 * offered has no box. Leaving out `held` gives a set with nothing ticked, as for an invitation.
 */
export const actionBoxes = (offered: readonly string[], held: readonly string[] = []): Markup =>
  fieldset(
    'Page actions / separate from membership',
    offered.map(
      (action) =>
        html`<label class="checkbox-line"><input type="checkbox" name="actions" value="${action}" ${held.includes(action) && html`checked`}>${labelIn(pageActions, action)}</label>`,
    ),
    { className: 'pg-actions' },
  );

/**
 * One constant for the forms that need a reason. It is required and holds at most 1000 characters,
 * so the browser stops a team change that has no reason.
 */
export const reasonArea = area('reason', 'Reason & next step', '', html`${limit(1000, true)} rows="2"`);

/**
 * The values are text, and the invitation sender treats only 'true' as yes. The private answer
 * stands first and no preset is passed, so showing the membership is left as a choice to make.
 */
export const associationSelect = selectField('publicAssociation', 'Show this membership publicly?', [
  ['false', 'No / keep my association off public profiles'],
  ['true', 'Yes / show me on the page and my profile'],
]);

/* ---- Lists ---- */

export const requestRows = (requests: readonly ClaimSummary[]): Markup =>
  recordList(
    requests.map(({ id, kind, page, proposedPage, requestType, status, nextStep, requester, created }) =>
      recordRow({
        title: page?.name ?? proposedPage?.name ?? 'Shared page',
        href: path`#/claims/${id}`,
        line: html`${dotted(kindLabel(kind), labelIn(claimTypes, requestType))}<br>${nextStep}`,
        due: dotted(`@${requester.username}`, dayLabel(created, { zone: 'device' })),
        stamp: stamp(status),
        attributes: html`data-id="${id}"`,
      }),
    ),
    { empty: 'No requests match these filters.' },
  );

/**
 * Draws one invitation for both of its audiences: the recipient, marked by `mine`, can answer
 * while it is 'pending', and whoever has `canCancel` can withdraw it while it is open. During
 * 'review_pending' the recipient sees only a note, because an administrator has to act first.
 */
const invitationRow = (invitation: PageInvitation): Markup => {
  const { id, revision, pageName, purpose, recipient, state, expires, reason, actions, fromOwner, mine, canCancel } =
    invitation;
  const isOwnership = purpose === 'ownership';
  // Both states count as open, which sets `data-open`, gives the ownership note its warning tone
  // and allows cancelling. Answering is narrower and needs 'pending' itself.
  const isOpen = state === 'pending' || state === 'review_pending';
  // The answer and cancel forms of one invitation can be on the screen together with the same id
  // and revision, so `name` keeps their keys apart, as in 'answer 7' and 'cancel 7'. They share
  // one sender, which learns what was asked from the button's `action` value.
  const form = (name: string, body: Value, buttons: Value) =>
    formFrame({
      body,
      actions: buttons,
      className: 'pg-answer',
      attributes: html`data-page-invitation data-key="${name} ${id}" data-id="${id}" data-revision="${revision}"`,
    });
  return html`<article class="panel stack tight pg-invitation" data-id="${id}" ${isOpen && html`data-open`}>
    <h3>${pageName} · ${isOwnership ? 'Ownership offer' : 'Team invitation'}</h3>
    <p class="muted small">@${recipient.username} · ${stamp(state)} Expires ${dateTime(expires)}</p>
    ${written(reason)}
    <p class="muted small">${actionLabels(actions) || 'Membership only / no editing authority'}</p>
    ${
      isOwnership &&
      note(
        isOpen ? 'warning' : 'info',
        html`Accepting makes u an owner with editing, publishing and team controls.${fromOwner && ' The transferring owner loses ownership; their separate access remains.'}`,
      )
    }
    ${mine && state === 'pending' && form('answer', associationSelect, [choice('accept', 'Accept invitation', { kind: 'primary' }), choice('decline', 'Decline')])}
    ${mine && state === 'review_pending' && note('info', 'Waiting for administrator membership review. No access has been granted.')}
    ${canCancel && isOpen && form('cancel', nothing, choice('cancel', 'Cancel offer', { small: true }))}
  </article>`;
};

/**
 * The wrapper is drawn even for an empty list and has no text for that case, so callers check the
 * length first.
 */
export const invitationRows = (invitations: readonly PageInvitation[]): Markup =>
  html`<div class="pg-invitations">${invitations.map(invitationRow)}</div>`;
