/** A connection request as its requester and its reviewers see it, and the queue of all of them. */
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  button,
  deskHead,
  dotted,
  filterBar,
  fold,
  formFrame,
  note,
  panel,
  recordList,
  recordRow,
  toneOf,
} from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { dateTime } from '../../kit/small-markup.ts';
import type { PageClaim, PageHub, ProposedPage } from '../../records/page-team-records.ts';
import type { Session } from '../../records/session-records.ts';
import { actionLabels, claimTypes, labelIn, relationships } from '../shared/page-vocabulary.ts';
import { draftOrSubmit } from './claim-form.ts';
import {
  actionBoxes,
  choice,
  frame,
  identityCard,
  kindLabel,
  limit,
  linkList,
  navigation,
  reasonArea,
  requestRows,
  written,
} from './team-parts.ts';

/**
 * Draws a single connection request with the forms its viewer can use, and the filtered list of
 * requests. For the single request, the session tells whether the viewer is its requester or a
 * reviewer, and the status tells which steps are open. The update, withdraw and review forms all
 * go through claimForm, which puts the claim's id and revision on the form, so each one refers to
 * the state of the request that was drawn. The list takes its filter values from the address.
 */
const proposal = (kind: string, { name, bio, hometown, genres, links }: ProposedPage): Markup =>
  panel(
    name,
    [written(bio), html`<p class="muted">${[hometown, ...genres].filter(Boolean).join(' / ')}</p>`, linkList(links)],
    {
      line: dotted(kindLabel(kind), 'Proposed page / not published'),
    },
  );

/**
 * Ownership only affects the link to the invitations, which also needs an invitation id. Missing
 * or empty action lists give an empty label, so the fallback texts appear: a request without
 * actions reads "Membership only".
 */
const statusPanel = (claim: PageClaim, isOwn: boolean): Markup => {
  const { status, nextStep, reason, requester, requestType, relationship, requestedActions, approvedActions } = claim;
  return html`<section class="panel stack tight pg-status" data-tone="${toneOf(status)}">
    <h2>${spaced(status)}</h2>
    <p>${nextStep}</p>
    ${reason && note('info', written(reason))}
    <p class="muted small">${dotted(`@${requester.username}`, labelIn(claimTypes, requestType), labelIn(relationships, relationship))}</p>
    <p class="small">Requested: ${actionLabels(requestedActions) || 'Membership only'}</p>
    <p class="small">Approved: ${actionLabels(approvedActions) || 'No additional page actions'}</p>
    ${isOwn && claim.invitationId && html`<a class="pill primary" href="#/my-bands">Open your invitations</a>`}
  </section>`;
};

/**
 * A review is marked with data-page-review, the requester's two operations with data-page-request.
 * The operation is part of the key because the update and withdraw forms of one claim can be on
 * the page together.
 */
const claimForm = (
  { id, revision }: PageClaim,
  operation: 'update' | 'withdraw' | 'review',
  body: Value,
  actions: Value,
): Markup =>
  formFrame({
    body,
    actions,
    boxed: operation === 'update',
    attributes: html`${operation === 'review' ? html`data-page-review` : html`data-page-request`} data-page-operation="${operation}" data-key="${operation} ${id}" data-id="${id}" data-revision="${revision}"`,
  });

/**
 * The lists are joined with the separators that the labels name, so links stand one per line and
 * two positions read "bass, vocals". The request type and the requested actions cannot be changed
 * here.
 */
const updateForm = (claim: PageClaim): Markup =>
  claimForm(
    claim,
    'update',
    [
      area('statement', 'Update your explanation', claim.statement, html`${limit(2000, true)} rows="4"`),
      area('evidenceLinks', 'Supporting links / one per line', claim.evidenceLinks.join('\n'), limit(10_000)),
      input('positions', 'Positions / comma separated', claim.positions.join(', '), 'text', limit(800)),
    ],
    draftOrSubmit,
  );

/**
 * The boxes offer just the actions that were requested, and none are drawn if there were none.
 * Archival also asks for the page name to be typed.
 */
const reviewForm = (claim: PageClaim): Markup => {
  // Lets the browser send the form although a required field is empty. Otherwise an archival
  // request could not be denied or sent back without typing the page name. Approval keeps the
  // check.
  const unchecked = html`formnovalidate`;
  return claimForm(
    claim,
    'review',
    [
      claim.requestedActions.length > 0 && actionBoxes(claim.requestedActions),
      claim.requestType === 'deletion' &&
        input(
          'confirmation',
          'Archive permanently from active use / type exact page name',
          '',
          'text',
          html`required autocomplete="off"`,
        ),
      reasonArea,
    ],
    [
      choice('approve', 'Approve reviewed request', { kind: 'primary' }),
      choice('changes', 'Request changes', { attributes: unchecked }),
      choice('deny', 'Deny', { kind: 'danger', attributes: unchecked }),
    ],
  );
};

export const claimReceipt = (claim: PageClaim, { user, profile }: Session): Markup => {
  const { page, proposedPage, kind, status, statement, evidenceLinks, history } = claim;
  // Either capability is enough. Without a user this is undefined, and the review panel is left
  // out.
  const reviews = user?.permissions.some(({ capability }) => capability === 'admin' || capability === 'page_approval');
  const isOwn = claim.requester.username === profile?.username;
  // In these two states the requester can still edit. Once the status is "pending" they can only
  // withdraw, and the review form appears for reviewers; someone who is both sees both. In other
  // states, such as "approved", no form is drawn.
  const isInHand = status === 'requested' || status === 'changes_requested';
  return frame(
    [
      navigation,
      deskHead({ title: 'Connection Request' }),
      page ? identityCard(page) : proposedPage && proposal(kind, proposedPage),
      statusPanel(claim, isOwn),
      panel('Private evidence', [written(statement), linkList(evidenceLinks)]),
      isOwn && isInHand && updateForm(claim),
      isOwn &&
        (isInHand || status === 'pending') &&
        claimForm(claim, 'withdraw', nothing, choice('withdraw', 'Withdraw request')),
      reviews && status === 'pending' && panel('Administrator review', reviewForm(claim)),
      fold(
        'Request history',
        recordList(
          history.map(({ created, to, reason }) =>
            recordRow({ title: dotted(dateTime(created), spaced(to)), line: reason }),
          ),
        ),
        { boxed: true },
      ),
    ],
    'form',
  );
};

/**
 * These are the values the filter sends, in the order offered; the labels are made from them with
 * spaced.
 */
const statuses = ['requested', 'pending', 'changes_requested', 'approved', 'denied', 'withdrawn'];

export const claimQueue = ({ requests, page, hasMore }: PageHub, hash: string): Markup => {
  const query = queryOf(hash);
  // The empty value stands for no filter, and an address without a status selects it.
  const choices = [['', 'All'] as const, ...statuses.map((status) => [status, spaced(status)] as const)];
  // The hidden field carries the review value of the address through a new filter request, which
  // would otherwise lose it. The pager works from the full address, so the filters stay on further
  // pages.
  return frame([
    navigation,
    deskHead({ title: 'Shared-Page Requests' }),
    filterBar({
      search: input('q', 'Find page or requester', query.get('q'), 'search', limit(120)),
      filters: [
        selectField('status', 'Status', choices, query.get('status') ?? ''),
        html`<input type="hidden" name="review" value="${query.get('review')}">`,
        button('Filter requests', { submit: true }),
      ],
      attributes: html`data-page-filter data-key="${hash}"`,
    }),
    requestRows(requests),
    pager({ hash, page, more: hasMore, next: 'More requests' }),
  ]);
};
