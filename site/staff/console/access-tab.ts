/** The console's tab for band and venue access: requests to join a page, and existing links. */
import { path } from '../../kit/answers.ts';
import { hiddenField, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  asTyped,
  button,
  cards,
  emptyLine,
  facts,
  fold,
  hint,
  panel,
  sectionHead,
  segmented,
} from '../../kit/parts.ts';
import type { Catalog } from '../../records/catalog-records.ts';
import type { AccessKind, BandRequest, PageLink, SharedPageRequest } from '../../records/console-records.ts';
import type { AdminOverview } from '../../records/staff-records.ts';
import {
  approvalQueue,
  batchPanel,
  decisionForm,
  multiChoice,
  recordSection,
  statusDecision,
} from './console-parts.ts';

/**
 * Builds the tab where staff decide on access to band and venue pages, for one kind at a time. The
 * switch on top counts what is pending: 3 band requests and 2 page requests of kind `artist` read
 * "5 pending", while venues have only page requests to count. Membership of existing bands is
 * drawn by `bandAccessMarkup`, for the artist kind alone, and requests for pages by
 * `adminRequests`, for both. Lists missing from the overview count as empty, and without a
 * catalogue there are no existing pages to choose. Forms carry their target in data attributes,
 * and nothing is sent from here.
 */
export const pageAccessMarkup = (overview: AdminOverview, kind: AccessKind, catalog?: Catalog): Value => {
  const { bandRequests = [], sharedPageRequests = [] } = overview;
  const toggle = (own: AccessKind, label: string, more = 0) =>
    button(
      html`${label} <small>${more + sharedPageRequests.filter((request) => request.kind === own).length} pending</small>`,
      { action: 'access-kind', pressed: own === kind, attributes: html`data-kind="${own}"` },
    );
  return [
    segmented(
      'Kind of page',
      [toggle('artist', 'Band / artist access', bandRequests.length), toggle('venue', 'Venue access')],
      { className: 'console-kinds' },
    ),
    sectionHead(kind === 'venue' ? 'venue page access' : 'band / artist page access'),
    kind === 'artist'
      ? bandAccessMarkup(overview)
      : hint(
          'Approve venue teams and managers here. Membership alone does not grant editing. Approve editing separately in Access & Invitations.',
        ),
    adminRequests(overview, kind, (kind === 'venue' ? catalog?.venues : catalog?.artists) ?? []),
  ];
};

/**
 * A function, so each form gets its own control. The keys are the submitted values and the texts
 * are the labels.
 */
const approveOrDeny = () => statusDecision({ approved: 'approve', denied: 'deny' });

/**
 * Shows both names, since the display name alone may not tell two people apart. The link goes by
 * username.
 */
const requester = ({ display_name, username }: BandRequest | SharedPageRequest): Markup =>
  html`<a href="${path`#/profile/${username}`}">${display_name} / @${username}</a>`;

/* ---- Existing links ---- */

const linkKinds = {
  band: {
    picker: ['membership', 'Band links'],
    // Uses the same attributes as the review form of a pending request, so revoking a band link is
    // a band review with a different status. `data-created` is left empty here, while a pending
    // request fills it with its own time.
    marks: ({ target, user_id }: PageLink) =>
      html`data-band-review="${target}" data-user-id="${user_id}" data-created=""`,
  },
  venue: {
    picker: ['venueLink', 'Venue links'],
    // Venue links have their own attribute for revoking, which is why their form needs no status
    // field.
    marks: ({ target, user_id }: PageLink) => html`data-venue-revoke="${target}" data-user-id="${user_id}"`,
  },
} as const;

/**
 * Serves bands and venues alike. The noun picks the picker name and the attributes from
 * `linkKinds` and also goes into titles and ids, so the two kinds do not share a form id. Callers
 * add `name`, because the two sorts of link keep the page name under different properties.
 */
const approvedLinks = (noun: keyof typeof linkKinds, links: (PageLink & { name: string })[]): Markup => {
  const { picker, marks } = linkKinds[noun];
  // One person can belong to several pages and one page has several people, so only the pair is a
  // usable key. User `u1` and target `b2` give `u1|b2`, with the user first, as in the band
  // requests below. The order must stay the same wherever the value is read.
  const keyOf = ({ user_id, target }: PageLink) => `${user_id}|${target}`;
  const choices = links.map((link) => ({
    value: keyOf(link),
    label: `${link.display_name} / ${link.name} / ${link.role}`,
  }));
  const card = (link: PageLink & { name: string }) => {
    // For a band the hidden field supplies the decision `revoked`, as the form shows no choice
    // between approving and denying. For a venue the first entry is `false` and the reason stands
    // alone.
    const fields = [noun === 'band' && hiddenField('status', 'revoked'), reasonField('Reason', 1000)];
    return panel(
      link.name,
      fold('revoke access', decisionForm(`link:${keyOf(link)}`, marks(link), fields, `revoke ${noun} link`)),
      {
        level: 3,
        line: `${link.display_name} / ${link.role}`,
        attributes: html`data-staff-item data-staff-status="approved" data-view-anchor="link:${keyOf(link)}"`,
      },
    );
  };
  // Serves as heading and as section key, so changing the wording also changes the key.
  const title = `approved ${noun} links`;
  return recordSection(
    { key: title, title },
    links.length
      ? [
          batchPanel({
            id: `bulk-${noun}-revoke-form`,
            title: `revoke multiple ${noun} links`,
            picker: multiChoice(picker[0], picker[1], choices),
            fields: reasonField('Reason / visible to affected members', 1000),
            button: 'review revocations',
          }),
          cards(links.map(card), { className: 'console-links' }),
        ]
      : emptyLine(`No approved ${noun} links.`),
  );
};

/* ---- Bands ---- */

const bandSection = (request: BandRequest): Markup => {
  // The `role` is what the person asked for. It is preselected in the form below, but the staff
  // can approve the other role instead.
  const { user_id, artist_id, bandName, display_name, role, statement, positions, created } = request;
  // Names the person and the band. The section key adds `created`, so a later request by the same
  // person for the same band counts as a new section, while the decision form keeps the plain
  // pair.
  const key = `${user_id}|${artist_id}`;
  const roles = Object.entries({ member: 'band member', manager: 'band manager' });
  return recordSection(
    { key: `${key}:${created}`, title: bandName, line: [display_name, `${role} request`], status: 'pending' },
    [
      html`<h3><a href="${path`#/band/${artist_id}`}">${bandName}</a></h3> <p>${requester(request)}</p>`,
      asTyped(statement),
      positions.length > 0 && hint(positions.join(' / ')),
      decisionForm(
        key,
        html`data-band-review="${artist_id}" data-user-id="${user_id}" data-created="${created}"`,
        [
          approveOrDeny(),
          selectField('role', 'Approved role', roles, role),
          reasonField('Review note / visible to requester', 1000),
        ],
        'save band review',
      ),
    ],
  );
};

/**
 * Pending requests come before existing links. The batch form is drawn only when there is
 * something to select, whereas the queue is always there and says when it is empty.
 */
export const bandAccessMarkup = ({ bandRequests = [], bandMembers = [] }: AdminOverview): Value => {
  // Values have the same shape as the key in `bandSection`, the user before the band, so a
  // selected entry points to one request.
  const choices = bandRequests.map(({ user_id, artist_id, display_name, bandName, role }) => ({
    value: `${user_id}|${artist_id}`,
    label: `${display_name} / ${bandName} / ${role}`,
  }));
  // `requested` exists only in the batch form: with it each person gets the role they asked for.
  // Choosing `member` or `manager` gives that one role to the whole selection.
  const roles = Object.entries({ requested: 'each requested role', member: 'member', manager: 'manager' });
  return [
    hint(
      'Approve real band members and managers. Both can edit the shared band page. These links grant no staff permissions or access to anyone’s personal account.',
    ),
    choices.length > 0 &&
      batchPanel({
        id: 'bulk-band-review-form',
        title: 'review multiple band requests',
        picker: multiChoice('request', 'Requests', choices),
        fields: [
          approveOrDeny(),
          selectField('role', 'Approved access', roles),
          reasonField('Reason / visible to each requester', 1000),
        ],
        button: 'review selected requests',
      }),
    approvalQueue(bandRequests.map(bandSection), emptyLine('No Pending Band Requests')),
    approvedLinks(
      'band',
      bandMembers.map((link) => ({ ...link, name: link.bandName })),
    ),
  ];
};

/* ---- New pages and venues ---- */

type Pages = readonly { id: string; name: string; archived?: boolean }[];

/**
 * Covers two sorts of request. With a `target_id` the person wants access to an existing page,
 * which is linked and needs no page choice. Without one, they ask for a new page, and the staff
 * may still attach them to a page that exists already.
 */
const sharedSection = (request: SharedPageRequest, pages: Pages): Markup => {
  const { id, created, kind, name, display_name, username, statement, target_id, proposed = {} } = request;
  // The first entry has an empty value and stands for making a new page under the requested name.
  // Archived pages are left out, so nobody is linked to one from here. The list is built for each
  // request but used only when `target_id` is missing.
  const targets = [
    { value: '', label: `Create the new page “${name}”` },
    ...pages.filter(({ archived }) => !archived).map((page) => ({ value: page.id, label: page.name })),
  ];
  // The key joins id and creation time, as in the band sections. The search text also holds the
  // username and the statement, so a request can be found by words that its heading does not show.
  return recordSection(
    {
      key: `${id}:${created}`,
      title: name,
      line: [display_name, target_id ? 'access request' : 'new page request'],
      status: 'pending',
      search: [name, display_name, `@${username}`, statement].join(' '),
    },
    [
      target_id && html`<h3><a href="${path`#/${kind === 'venue' ? 'venue' : 'band'}/${target_id}`}">${name}</a></h3>`,
      html`<p>${requester(request)}</p>`,
      asTyped(statement),
      facts([
        ['about', proposed.bio],
        ['hometown', proposed.hometown],
        ['genres', proposed.genres?.join(' • ')],
        ['links', proposed.links?.join(' • ')],
      ]),
      decisionForm(
        id,
        html`data-shared-review="${id}" data-created="${created}"`,
        [
          approveOrDeny(),
          !target_id && selectField('targetId', 'Page', targets),
          reasonField('Review note / visible to requester', 1000),
        ],
        'save page review',
      ),
    ],
  );
};

/**
 * Used for both kinds. The artist kind gets a heading, because this part follows the band requests
 * on the same tab. The venue kind gets its approved links at the end, as `bandAccessMarkup` has
 * already drawn those for bands.
 */
export const adminRequests = (overview: AdminOverview, kind: AccessKind, pages: Pages): Value => {
  const { sharedPageRequests = [], venueMembers = [] } = overview;
  // The overview holds requests of both kinds in one list. Filtering once here keeps the batch
  // choices and the queue in agreement.
  const requests = sharedPageRequests.filter((request) => request.kind === kind);
  // The value is the request id alone, without the user, because a page request has an id of its
  // own and a band request is known by its pair.
  const choices = requests.map(({ id, display_name, name }) => ({ value: id, label: `${display_name} / ${name}` }));
  return [
    kind === 'artist' && sectionHead('new band / artist pages'),
    choices.length > 0 &&
      batchPanel({
        id: 'bulk-shared-review-form',
        title: 'review multiple page requests',
        picker: multiChoice('requestId', 'Page requests', choices),
        fields: [approveOrDeny(), reasonField('Reason / visible to each requester', 1000)],
        button: 'review selected requests',
      }),
    approvalQueue(
      requests.map((request) => sharedSection(request, pages)),
      emptyLine('No pending page requests.'),
    ),
    kind === 'venue' &&
      approvedLinks(
        'venue',
        venueMembers.map((link) => ({ ...link, name: link.venueName })),
      ),
  ];
};
