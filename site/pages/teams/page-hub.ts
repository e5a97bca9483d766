/** A member's shared pages: news of their teams, what is offered to them, their pages and their requests. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  button,
  cards,
  deskHead,
  emptyLine,
  errorLine,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import type { PageHub, PageNotice } from '../../records/page-team-records.ts';
import { frame, invitationRows, kindLabel, navigation, ownAddress, pagePicture, requestRows } from './team-parts.ts';

/**
 * An unread notice has a badge and a small form; a seen one has neither and takes the `pg-seen`
 * class. The form needs no fields, because its sender reads `data-id` and posts it as a list of
 * one.
 */
const noticeRow = ({ id, href, body, seen }: PageNotice): Markup =>
  recordRow({
    title: body,
    href: ownAddress(href),
    stamp: !seen && stamp('new', 'New'),
    actions:
      !seen &&
      html`<form data-page-notice data-key="notice ${id}" data-id="${id}">${button('Mark read', { submit: true, small: true })}${errorLine()}</form>`,
    className: seen ? 'pg-seen' : undefined,
    attributes: html`data-id="${id}"`,
  });

/**
 * Kinds with an editor of their own, by route name. `Partial` makes a lookup of another kind
 * possibly undefined, so `pageCard` has to handle that case.
 */
const editors: Partial<Record<string, string>> = { artist: 'band-edit', venue: 'venue-edit' };

/**
 * `hash` is the address of the hub as it is now shown. It goes into the team link as the return
 * address, which the team screen reads for its back link, so a member on a later page of updates
 * can come back to it.
 */
const pageCard = (page: PageHub['pages'][number], hash: string): Markup => {
  const { id, kind, name, status, teamHref, canEdit } = page;
  const href = ownAddress(page.href);
  // An artist with id 7 gets an edit link to `#/band-edit/7`. A vendor has no entry, so its edit
  // link is the page's own address, where `organizationPage` offers the edit form in a fold.
  const editor = editors[kind];
  return html`<article class="panel stack pg-page">
    ${pagePicture(page)}
    <div class="pg-name"><p>${kindLabel(kind)}</p><h3>${name}</h3></div>
    ${stamp(status)}
    <div class="actions">${[
      linkButton(href, 'View page', { small: true }),
      linkButton(withReturn(ownAddress(teamHref), hash), 'Team & access', { small: true }),
      canEdit && linkButton(editor ? path`#/${editor}/${id}` : href, 'Edit page', { small: true }),
    ]}</div>
  </article>`;
};

/**
 * The unread number comes from the server and can be larger than the number of unread rows drawn,
 * since only one page of notices is listed. With `page` 1 and more to show, the older link asks
 * for `?page=2`, which the hub's loader passes on to the server. The queue link appears only for
 * those who may review.
 */
export const pageHub = ({ canReview, notices, page, invitations, pages, requests }: PageHub, hash: string): Markup =>
  frame([
    navigation,
    deskHead({
      title: 'Your Shared Pages',
      line: 'Your account is personal. Team memberships and page actions are approved separately.',
      actions: canReview && linkButton('#/claims/queue?review=1', 'Review shared-page requests', { kind: 'primary' }),
    }),
    cards(
      [
        panel(`Team updates${notices.unread > 0 ? ` (${notices.unread} unread)` : ''}`, [
          recordList(notices.items.map(noticeRow), { empty: 'No team updates.' }),
          notices.hasMore && linkButton(`#/my-bands/?page=${page + 1}`, 'Older updates', { small: true }),
        ]),
        panel(
          'Invitations & ownership offers',
          invitations.length ? invitationRows(invitations) : emptyLine('No page invitations.'),
        ),
      ],
      { className: 'pg-pages' },
    ),
    section(
      'Your pages',
      pages.length
        ? cards(
            pages.map((own) => pageCard(own, hash)),
            { className: 'pg-pages' },
          )
        : emptyLine('No shared pages yet. Find a page and request your connection.', { className: 'empty' }),
    ),
    section('Your requests', requestRows(requests)),
  ]);
