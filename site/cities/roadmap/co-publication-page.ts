/** Offering a post to a band or a venue, and answering such offers. */
import { path } from '../../kit/answers.ts';
import { select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { asTyped, cluster, deskHead, emptyLine, hint, linkButton, panel, section, stamp } from '../../kit/parts.ts';
import type { CoPublication, CoPublicationList } from '../../records/roadmap-records.ts';
import { roadmapForm, roadmapPage } from './roadmap-form.ts';

/**
 * Draws offers to place a post on another page, with a form to invite a page above them when the
 * viewer may do so. Each offer becomes an article whose buttons depend on its own `canRespond` and
 * `canWithdraw`. Its forms share one path built from the post, so the target is sent too: it tells
 * apart two placements of the same post.
 */
const placement = ({ postId, target, page, state, preview, canRespond, canWithdraw, revision }: CoPublication) => {
  const about = { to: path`/co-publications/${postId}`, target, revision };
  return html`<article class="panel stack placement" data-key="${postId} ${target}">
    ${cluster([html`<h3>${page?.name ?? 'Former page'}</h3>`, stamp(state, state)], { apart: true })}
    ${linkButton(path`#/post/${postId}`, 'Open original post', { kind: 'text' })}
    ${preview.body && html`<blockquote>${asTyped(preview.body)}</blockquote>`}
    ${preview.credit && hint(`Creator credit · ${preview.credit}`)}
    ${
      (canRespond || canWithdraw) &&
      cluster([
        canRespond && roadmapForm({ ...about, action: 'accept', submit: 'Accept placement' }),
        canWithdraw && roadmapForm({ ...about, action: 'withdraw', submit: 'Withdraw placement', undoes: true }),
      ])
    }
  </article>`;
};

/**
 * An empty `post` leaves out the link back to all invitations, while `canInvite` alone decides on
 * the invite form, whose path is built from `post`.
 */
export const coPublicationPage = ({ items, canInvite, options }: CoPublicationList, post: string): Markup => {
  const pages = (options ?? []).map(({ id, name }) => [id, name] as const);
  // The first choice has an empty value, so with `required` the browser holds the form back until
  // a page is picked.
  const fields = select('target', 'Band or venue', [['', 'Choose a page'], ...pages], '', html`required`);
  return roadmapPage(
    [
      deskHead({
        title: 'Co-publication',
        ways: post && linkButton('#/co-publication', 'All invitations'),
      }),
      canInvite &&
        panel(
          'Invite a band or venue',
          roadmapForm({ action: 'invite', to: path`/co-publications/${post}`, fields, submit: 'Invite co-publisher' }),
        ),
      section(
        'Invitations and placements',
        items.length ? items.map(placement) : emptyLine('No invitations or placements yet.', { className: 'empty' }),
      ),
    ],
    true,
  );
};
