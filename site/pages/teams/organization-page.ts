/** The page of a vendor brand, a media organization or a service. */
import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, button, deskHead, fold, formFrame, linkButton, submitButton } from '../../kit/parts.ts';
import { isAdministrator } from '../../kit/session.ts';
import { postSection } from '../../posts/shared/community-posts-ui.ts';
import type { OrganizationView } from '../../records/page-team-records.ts';
import type { Session } from '../../records/session-records.ts';
import { frame, identityCard, limit, navigation, requestAddress, written } from './team-parts.ts';
import { vendorBrandCard } from './vendor-brand-card.ts';

/**
 * The sender for `data-page-edit` builds its address from `data-kind` and `data-id` and puts
 * `data-revision` in the body, so all three must stay on the form. The links are joined with line
 * breaks to match one per line, and the limit of 10,000 characters covers the whole box, not a
 * single link.
 */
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

export const organizationPage = (view: OrganizationView, session: Session): Markup => {
  const { page, vendorBrand, posts } = view;
  // The rights are independent of each other: the team link needs membership or an administrator's
  // session, posting needs `canPublish`, and the edit form needs `canEdit`. A visitor with none of
  // them still gets the request link, which is how a connection or a correction is asked for.
  const { kind, id, name, bio, canEdit, canPublish, member } = page;
  return frame(
    [
      navigation,
      deskHead({ title: name }),
      identityCard(page),
      written(bio),
      vendorBrandCard(vendorBrand),
      actions([
        (member || isAdministrator(session)) && linkButton(path`#/team/${kind}/${id}`, 'Team & access'),
        canPublish && button('Post as this page / choose Acting as', { action: 'new-post' }),
        linkButton(requestAddress(page), 'Request connection / correction'),
      ]),
      canEdit && fold('Edit shared page', editForm(view), { boxed: true }),
      postSection(posts),
    ],
    'form',
  );
};
