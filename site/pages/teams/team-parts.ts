/** What the screens of shared pages have in common: their frame, a page's card, requests, invitations and fields. */

import { path } from '../../kit/answers.ts';
import { area, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import {
  type ButtonLooks,
  button,
  deskHead,
  dotted,
  fieldset,
  fold,
  formFrame,
  linkButton,
  note,
  recordList,
  recordRow,
  stamp,
  tabs,
  workSpace,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { dateTime } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ClaimSummary, PageInvitation, SharedPage } from '../../records/page-team-records.ts';
import { actionLabels, claimTypes, labelIn, pageActions, pageKinds } from '../shared/page-vocabulary.ts';
import { paperPicture } from '../shared/paper-picture.ts';

/** A page on which people wait for what others decide follows that. */
export const frame = (body: Value, width: 'form' | 'full' = 'full', { isAwaited = false } = {}): Markup =>
  workSpace(body, {
    className: 'pg-workspace',
    width,
    ...(isAwaited && { attributes: html`data-page-awaited` }),
  });

const places = {
  '#/my-bands': 'Your pages & invitations',
  '#/claims/search': 'Find or claim a page',
};

/** The same two at the end of a page that belongs to neither. */
export const placeLinks = html`<nav class="actions pg-navigation" aria-label="Shared pages">${[
  pageBackLink('#/me', 'Back to My Page'),
  Object.entries(places).map(([href, label]) => linkButton(href, label, { kind: 'text' })),
]}</nav>`;

/** The head of a page about shared pages, and under it the two places that such pages belong to. */
export const placeHead = (current: keyof typeof places, head: Parameters<typeof deskHead>[0]): Markup =>
  html`${pageBackLink('#/me', 'Back to My Page')}${deskHead(head)}${tabs(
    'Shared pages',
    Object.entries(places).map(([href, label]) => ({ href, label, current: href === current })),
  )}`;

/** Only an address of this site becomes a link to a record. */
export const ownAddress = (href: string): string => (href.startsWith('#/') ? href : '#/my-bands');

export const requestAddress = ({ kind, id }: SharedPage, type = ''): string =>
  path`#/claims/page?kind=${kind}&id=${id}` + (type && `&type=${type}`);

export const kindLabel = (kind: string): string => labelIn(pageKinds, kind);

/** Text with the line breaks that it was written with. */
export const written = (text: string): Markup => (text ? html`<p class="pg-written">${text}</p>` : nothing);

export const linkList = (links: readonly string[]): Markup =>
  links.length ? html`<ul class="pg-links">${links.map((link) => html`<li>${outsideLink(link)}</li>`)}</ul>` : nothing;

export const pagePicture = ({ image, name }: Pick<SharedPage, 'image' | 'name'>, className = 'pg-picture'): Markup =>
  image ? html`<img class="${className}" src="${image}" alt="" loading="lazy">` : paperPicture(name, className);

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

/** One of the buttons that say what a form shall do. */
export const choice = (action: string, label: string, looks: ButtonLooks = {}): Markup =>
  button(label, { submit: true, name: 'action', value: action, ...looks });

/** `about` is said before the boxes. */
export const actionBoxes = (
  offered: readonly string[],
  held: readonly string[] = [],
  about: Markup = nothing,
): Markup =>
  fieldset(
    'Page actions / separate from membership',
    [
      about,
      offered.map(
        (action) =>
          html`<label class="checkbox-line"><input type="checkbox" name="actions" value="${action}" ${held.includes(action) && html`checked`}>${labelIn(pageActions, action)}</label>`,
      ),
    ],
    { className: 'pg-actions' },
  );

export const reasonArea = area('reason', 'Reason & next step', '', html`${limit(1000, true)} rows="2"`);

export const associationSelect = (isPublic = false): Markup =>
  selectField(
    'publicAssociation',
    'Show this membership publicly?',
    [
      ['false', 'No / keep my association off public profiles'],
      ['true', 'Yes / show me on the page and my profile'],
    ],
    String(isPublic),
  );

/* ---- Lists ---- */

export const requestRows = (requests: readonly ClaimSummary[], empty: string): Markup =>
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
    { empty, className: 'titled-rows' },
  );

const isOpen = ({ state }: PageInvitation): boolean => state === 'pending' || state === 'review_pending';

const offerTitle = ({ pageName, purpose }: PageInvitation): Markup =>
  dotted(pageName, purpose === 'ownership' ? 'Ownership offer' : 'Team invitation');

const openOffer = (invitation: PageInvitation): Markup => {
  const {
    id,
    revision,
    purpose,
    recipient,
    state,
    expires,
    reason,
    actions,
    fromOwner,
    publicAssociation,
    mine,
    canCancel,
  } = invitation;
  const form = (name: string, body: Value, buttons: Value) =>
    formFrame({
      body,
      actions: buttons,
      className: 'pg-answer',
      attributes: html`data-page-invitation data-key="${name} ${id}" data-id="${id}" data-revision="${revision}"`,
    });
  const ownershipNote = note(
    'warning',
    html`Accepting makes u an owner with editing, publishing and team controls.${fromOwner && ' The transferring owner loses ownership; their separate access remains.'}`,
  );
  return html`<article class="panel stack tight pg-invitation" data-id="${id}">
    <h3>${offerTitle(invitation)}</h3>
    <p class="muted small">@${recipient.username} ${stamp(state)} Expires ${dateTime(expires)}</p>
    ${written(reason)}
    <p class="muted small">${actionLabels(actions) || 'Membership only / no editing authority'}</p>
    ${purpose === 'ownership' && ownershipNote}
    ${mine && state === 'pending' && form('answer', associationSelect(publicAssociation), [choice('accept', 'Accept invitation', { kind: 'primary' }), choice('decline', 'Decline')])}
    ${mine && state === 'review_pending' && note('info', 'Waiting for administrator membership review. No access has been granted.')}
    ${canCancel && form('cancel', nothing, choice('cancel', 'Cancel offer', { small: true }))}
  </article>`;
};

const closedOffer = (invitation: PageInvitation): Markup => {
  const { id, recipient, state, expires, reason } = invitation;
  return recordRow({
    title: offerTitle(invitation),
    line: reason,
    due: dotted(`@${recipient.username}`, `Expires ${dateTime(expires)}`),
    stamp: judgedStamp(state),
    attributes: html`data-id="${id}"`,
  });
};

/** What still waits for an answer stands in full, what is over is a line under it. */
export const invitationRows = (invitations: readonly PageInvitation[]): Markup => {
  const open = invitations.filter(isOpen);
  const closed = invitations.filter((invitation) => !isOpen(invitation));
  return html`${open.length > 0 && html`<div class="pg-invitations">${open.map(openOffer)}</div>`}
    ${closed.length > 0 && fold(`Closed offers / ${closed.length}`, recordList(closed.map(closedOffer)), { open: !open.length })}`;
};
