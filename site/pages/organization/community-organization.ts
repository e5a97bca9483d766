/** The page of a promoter or a partner organization. */
import { path } from '../../kit/answers.ts';
import { sendPress } from '../../kit/forms/after-write.ts';
import { checked } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  button,
  dotted,
  fold,
  foldList,
  formFrame,
  hint,
  linkButton,
  panel,
  submitButton,
  tabs,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { OrganizationPageView, PublicOrganization } from '../../records/organization-records.ts';
import { partnerTypes } from '../shared/organization-vocabulary.ts';
import { addressOf, formHooks, publicBody } from './public-body.ts';
import './community-organization.css';

const rules =
  'Independent and competing promoters have the same eligibility. Use an accurate organization name and public scene information. Page connections need K.X review; editing and publishing need explicit permission. The representation badge is reviewed separately and is never purchased. No organization page implies a commercial partnership.';

const header = (page: PublicOrganization): Markup => {
  const { name, bannerUrl, image } = page;
  const credit = (given: string | undefined) => given || 'Credit not recorded';
  // A partner without a type counts as other. A type that the vocabulary lacks gives undefined
  // here, and the eyebrow then says Partner.
  const kind = page.kind === 'promoter' ? 'Promoter organization' : partnerTypes[page.partnerType || 'other'];
  return html`<header class="org-head">
    ${bannerUrl && html`<figure><img src="${bannerUrl}" alt="${name} banner"><figcaption>Banner: ${credit(page.bannerCredit)}</figcaption></figure>`}
    ${image && html`<img class="org-logo" src="${image}" alt="${name} logo">`}
    <div class="org-name">
      <p class="eyebrow">${kind ?? 'Partner'}</p>
      <h1 ${name.length > 32 && html`class="long-name"`}>${name}</h1>
      <p>${dotted(page.scene, page.serviceArea)}</p>
    </div>
    <div class="org-standing hint">
      <p>${page.claimed ? 'Claimed / accepted owner on file' : 'Unclaimed / no accepted owner on file'} · ${page.status}</p>
      ${image && html`<p>Logo / profile image: ${credit(page.photoCredit)}</p>`}
    </div>
  </header>`;
};

/**
 * A page that is not active takes no new followers: a follower gets only the way out, and others
 * get false in place of a button. The data attributes are what follow reads when the button is
 * pressed.
 */
const followButton = ({ kind, id, status }: PublicOrganization, isFollowed: boolean): Value => {
  const attributes = html`data-org-follow data-kind="${kind}" data-id="${id}"`;
  if (status !== 'active') return isFollowed && button('Unfollow archived page', { attributes });
  return button(isFollowed ? 'Following ✓' : 'Follow', {
    attributes,
    pressed: isFollowed,
    ...(!isFollowed && { kind: 'primary' }),
  });
};

const preferences = ({ page, followPreference }: OrganizationPageView): Markup =>
  fold(
    'Your update preferences',
    formFrame({
      attributes: formHooks('follow-settings', page),
      body: [
        checked('sceneOnly', 'Only updates in my selected scene', followPreference.sceneOnly),
        checked('notifications', 'Count new page posts in my Feed notifications', followPreference.notifications),
        hint('Your new-post notification settings apply.'),
      ],
      actions: submitButton('Save update preferences'),
    }),
  );

/**
 * These names are also the last part of the address, as in /manage/credits, so renaming one breaks
 * existing addresses.
 */
export type Tab = 'edit' | 'verification' | 'credits';

/** The tab in the address, if the viewer may open it. */
const openTab = ({ page, canEdit, canVerify, canManage }: OrganizationPageView, asked = ''): Tab | undefined => {
  // Show credits belong to promoters alone, so managing a partner does not open that tab.
  const open = { edit: canEdit, verification: canVerify, credits: canManage && page.kind === 'promoter' };
  // Looks only among these names, so an unknown or forbidden one gives undefined, and read then
  // falls back to the public body.
  return (Object.keys(open) as Tab[]).find((tab) => tab === asked && open[tab]);
};

/**
 * The bar for people with a role in this organization; others get false. The tabs go through
 * openTab, so a link appears under the same condition under which its address opens.
 */
const management = (view: OrganizationPageView, shown?: Tab): Value => {
  const { page, member, canEdit, canManage, canVerify } = view;
  if (!(member || canEdit || canManage || canVerify)) return false;
  // Gives a list of one link or none, so that it can be spread into links without leaving a gap.
  const own = (tab: Tab, label: string) =>
    openTab(view, tab) ? [{ href: `${addressOf(page)}/manage/${tab}`, label, current: shown === tab }] : [];
  // Public page is current exactly when no tab is open. The team link leaves this page, so it has
  // a condition of its own instead of an entry in openTab.
  const links = [
    { href: addressOf(page), label: 'Public page', current: !shown },
    ...own('edit', 'Edit organization'),
    ...(member || canVerify ? [{ href: path`#/team/${page.kind}/${page.id}`, label: 'Team & access' }] : []),
    ...own('credits', 'Show credits'),
    ...own('verification', 'Representation review'),
  ];
  return html`<div class="org-management">${tabs('Manage this organization', links)}${view.canPublish && button('Post / choose Acting as this page', { action: 'new-post', small: true })}</div>`;
};

/**
 * Returns false without managed venues, so the panel does not appear with only the general work
 * link.
 */
const venueWork = ({ managedVenues }: OrganizationPageView): Value =>
  managedVenues.length > 0 &&
  panel(
    'Your venue work',
    actions([
      managedVenues.map(({ id, name }) => linkButton(path`#/venue-edit/${id}`, `Manage ${name}`)),
      linkButton('#/work', 'Your scoped show work'),
    ]),
  );

export type OrganizationExperience = ReturnType<typeof createOrganizationExperience>;

/**
 * Serves an organization's page: read turns the address into a record and a body, page draws both,
 * and follow answers the button that page drew. page and follow both go by state.following, which
 * holds keys such as promoter:night-crew.
 */
export const createOrganizationExperience = (shell: ScreenHelpers) => {
  const { api, state } = shell;

  /** Reads the record for an address, and the contents of its open tab. */
  const read = async (hash: string) => {
    // For #/organization/promoter/night-crew/manage/edit?x=1 this gives the route
    // promoter/night-crew, asked edit and the query ?x=1. Without /manage, asked is undefined; an
    // address that does not match at all leaves the route empty.
    const [, route = '', asked, query = ''] =
      /^#\/organization\/([^/]+\/[^/?]+)(?:\/manage\/(\w+))?[^?]*(\?.*)?/.exec(hash) ?? [];
    const view = await api<OrganizationPageView>(`/organization-profiles/${route}${query}`);
    // The tab can be settled only now, since the viewer's rights come with the record.
    const tab = openTab(view, asked);
    // manage-tabs is imported only for an open tab, so the public page does without it.
    const body = tab ? await (await import('./manage-tabs.ts')).manageTab(api, view, tab, query) : publicBody(view);
    return { view, tab, body };
  };

  return {
    read,

    async page({ hash }: Pick<Visit, 'hash'>): Promise<Markup> {
      const { view, tab, body } = await read(hash);
      const { page } = view;
      const { kind, id, verification } = page;
      const isFollowed = state.following.has(`${kind}:${id}`);
      return html`<article class="org-page">
        ${pageBackLink('#/my-bands', 'Back to Your Pages')}
        ${actions(linkButton(path`#/claims/search?kind=${kind}`, 'Find or claim a page', { kind: 'text', small: true }))}
        ${header(page)}
        <div class="org-ties">
          ${fold(`Representation ${verification.verified ? '' : 'not '}confirmed`, html`<p>${verification.summary}</p>${hint(verification.explanation)}`, { className: `org-badge ${verification.verified ? 'confirmed' : ''}` })}
          ${actions([followButton(page, isFollowed), linkButton(path`#/claims/page?kind=${kind}&id=${id}`, 'Request connection / correction')])}
          ${isFollowed && preferences(view)}
        </div>
        ${management(view, tab)}
        <div data-org-body>${body}</div>
        ${venueWork(view)}
        ${foldList([fold('Listing & representation rules', hint(rules))])}
      </article>`;
    },

    follow(pressed: HTMLElement): Promise<void> {
      const { kind: type, id } = pressed.dataset;
      // The request names the wanted end state, not a toggle: with promoter:night-crew in the set
      // it sends following as false. The shared state decides this, not the button's label.
      const following = !state.following.has(`${type}:${id}`);
      return sendPress(pressed, shell, { send: () => api('/follow', 'POST', { type, id, following }), session: true });
    },
  };
};
