/** A member's shared pages: news of their teams, what is offered to them, their pages and their requests. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  button,
  cards,
  cluster,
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
import { frame, invitationRows, kindLabel, ownAddress, pagePicture, placeHead, requestRows } from './team-parts.ts';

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

const editors: Partial<Record<string, string>> = { artist: 'band-edit', venue: 'venue-edit' };

const pageCard = (page: PageHub['pages'][number], hash: string): Markup => {
  const { id, kind, name, status, teamHref, canEdit } = page;
  const href = ownAddress(page.href);
  const editor = editors[kind];
  return html`<article class="panel stack pg-page">
    ${pagePicture(page)}
    <div class="pg-name"><p>${kindLabel(kind)}</p><h3>${name}</h3></div>
    ${stamp(status)}
    <div class="actions">${[
      linkButton(href, 'View page', { small: true }),
      kind === 'artist' && linkButton(path`#/band-workspace/${id}`, 'Band workspace', { kind: 'primary', small: true }),
      linkButton(withReturn(ownAddress(teamHref), hash), 'Team & access', { small: true }),
      canEdit && linkButton(editor ? path`#/${editor}/${id}` : href, 'Edit page', { small: true }),
    ]}</div>
  </article>`;
};

export const pageHub = ({ canReview, notices, page, invitations, pages, requests }: PageHub, hash: string): Markup => {
  // Only what waits for an answer, and older news that was turned to, come before the pages.
  const isTurned = page > 1;
  const hasUpdates = notices.items.length > 0 || isTurned;
  const updates = panel(`Team updates${notices.unread > 0 ? ` (${notices.unread} unread)` : ''}`, [
    recordList(notices.items.map(noticeRow), { empty: 'No team updates.' }),
    (isTurned || notices.hasMore) &&
      actions([
        isTurned && linkButton(`#/my-bands/?page=${page - 1}`, 'Newer updates', { small: true }),
        notices.hasMore && linkButton(`#/my-bands/?page=${page + 1}`, 'Older updates', { small: true }),
      ]),
  ]);
  return frame(
    [
      placeHead('#/my-bands', {
        title: 'Your Shared Pages',
        line: 'Your account is personal. Team memberships and page actions are approved separately.',
        actions: canReview && linkButton('#/claims/queue?review=1', 'Review shared-page requests', { kind: 'primary' }),
      }),
      invitations.length > 0 && panel('Invitations & ownership offers', invitationRows(invitations)),
      isTurned && updates,
      section(
        'Your pages',
        pages.length
          ? cards(
              pages.map((own) => pageCard(own, hash)),
              { className: 'pg-pages' },
            )
          : emptyLine(
              html`<span>No shared pages yet. <a href="#/claims/search">Find a page</a> and request your connection.</span>${linkButton('#/claims/search?kind=artist', 'Add your band', { kind: 'primary' })}`,
              { className: 'empty' },
            ),
      ),
      !isTurned && hasUpdates && updates,
      requests.length > 0 && section('Your requests', requestRows(requests, '')),
      // What there is none of needs no headings for the eye.
      cluster(
        [
          !hasUpdates && section('Team updates', emptyLine('No team updates.'), { unseen: true }),
          !invitations.length &&
            section('Invitations & ownership offers', emptyLine('No page invitations.'), { unseen: true }),
          !requests.length && section('Your requests', emptyLine('U have asked for nothing yet.'), { unseen: true }),
        ],
        { className: 'pg-none small' },
      ),
    ],
    'full',
    { isAwaited: true },
  );
};
