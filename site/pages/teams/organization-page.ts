/** The page of a vendor brand, a media organization or a service. */
import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, button, fold, formFrame, linkButton, stamp, submitButton } from '../../kit/parts.ts';
import { isAdministrator } from '../../kit/session.ts';
import { postSection } from '../../posts/shared/community-posts-ui.ts';
import type { OrganizationView } from '../../records/page-team-records.ts';
import type { Session } from '../../records/session-records.ts';
import { frame, kindLabel, limit, linkList, pagePicture, placeLinks, requestAddress, written } from './team-parts.ts';
import { vendorBrandCard } from './vendor-brand-card.ts';
import '../organization/community-organization.css';

const editForm = ({ page: { kind, id, name, bio, links }, revision }: OrganizationView): Markup =>
  formFrame({
    body: [
      input('name', 'Page name', name, 'text', limit(140, true)),
      area('bio', 'Public description', bio, html`${limit(1200)} rows="4"`),
      area('links', 'Official links / one per line', links.join('\n'), limit(10_000)),
    ],
    actions: submitButton('Save page'),
    attributes: html`data-page-edit data-key="edit ${kind} ${id}" data-kind="${kind}" data-id="${id}" data-revision="${revision}"`,
  });

const poster = (page: OrganizationView['page']): Markup =>
  html`<header class="org-head">
    ${pagePicture(page, 'org-logo')}
    <div class="org-name">
      <p class="eyebrow">${kindLabel(page.kind)}</p>
      <h1 ${page.name.length > 32 && html`class="long-name"`}>${page.name}</h1>
      <p>${page.scene}</p>
    </div>
    ${page.status !== 'active' && stamp(page.status)}
  </header>`;

export const organizationPage = (view: OrganizationView, session: Session): Markup => {
  const { page, vendorBrand, posts } = view;
  const { kind, id, bio, canEdit, canPublish, member } = page;
  return frame(
    [
      poster(page),
      written(bio),
      linkList(page.links),
      vendorBrandCard(vendorBrand),
      actions([
        (member || isAdministrator(session)) && linkButton(path`#/team/${kind}/${id}`, 'Team & access'),
        canPublish && button('Post as this page / choose Acting as', { action: 'new-post' }),
        page.status === 'active' && linkButton(requestAddress(page), 'Request connection / correction'),
      ]),
      canEdit && fold('Edit shared page', editForm(view), { boxed: true }),
      html`<div class="pg-work" data-work-place></div>`,
      postSection(posts),
      placeLinks,
    ],
    'form',
  );
};
