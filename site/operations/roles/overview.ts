/** The first page of Roles & work, and its sections. */

import { html, type Markup, type Value } from '../../kit/markup.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { sectionSwitch } from '../../kit/parts/section-switch.ts';
import {
  actions,
  badge,
  cards,
  cluster,
  deskHead,
  emptyLine,
  fold,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  stamp,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { RoleCard, RoleSection, RoleShow, RoleWorkspaceView } from '../../records/role-records.ts';
import { smallLink } from '../shared/desk-words.ts';
import { rolePager, searchForm } from './role-markup.ts';

/**
 * Draws the start page of the workspace, with one section at a time under a shared heading and
 * tabs. A table gives each section its label, its drawing function and, where it can be searched,
 * the label of the search field. Those functions share the signature of view and hash, and each
 * ends with a pager for its own list. Links to shows pass through a helper together with the
 * current hash, so that the way back is known. The whole view is handed in, and nothing is loaded
 * here.
 */
const card = (body: Value, foot: Value): Markup =>
  html`<article class="panel role-card"><div class="stack tight">${body}</div>${foot}</article>`;

const bullets = (title: string, items: string[]): Markup =>
  html`<h3>${title}</h3><ul>${items.map((item) => html`<li>${item}</li>`)}</ul>`;

/**
 * A role with the state reference_only gets a hint in place of the button, as its card opens
 * nothing. What the role allows and forbids, where it comes from and how it ends are folded away
 * beneath the row, and a source without an expiry simply leaves that part out.
 */
const roleRow = (role: RoleCard): Markup =>
  recordRow({
    title: html`<h2>${role.name}</h2>`,
    line: [role.task, role.scope, role.publicBadge ? 'Public recognition' : 'Private access / qualification'],
    stamp: badge(role.state),
    actions:
      role.state === 'reference_only'
        ? hint('Reference only. This card grants no access.')
        : linkButton(role.destination, 'Open this work', { small: true }),
    more: fold('What this allows / what it doesn’t', [
      bullets('Allowed within scope', role.allowed),
      bullets('Requires other authority', role.forbidden),
      hint(role.qualificationSource),
      role.sources.map(({ source, scope, expires }) =>
        hint(`${source} / ${scope}${expires ? ` / ends ${deviceLabel(expires)}` : ''}`),
      ),
      hint(role.removal),
      hint(role.history),
    ]),
  });

/**
 * Serves both the roles and the catalog section, which differ in the data that the view carries.
 * The choice between list and empty line follows the total, not the items of the current page.
 */
const roles = ({ cards: list }: RoleWorkspaceView, hash: string): Value => [
  list.total
    ? recordList(list.items.map(roleRow), { className: 'role-rows' })
    : emptyLine('No roles match this filter. Clear the search to see your other access.'),
  rolePager(hash, list),
];

/**
 * Reading bookings and answering offers are separate approvals, so each has its own hint and a
 * card can show one as approved and the other as missing. An archived act keeps its card and its
 * link and gains a stamp.
 */
const artistCard = ({ name, relationship, archived, rights, href }: RoleWorkspaceView['artists'][number]): Markup =>
  card(
    [
      html`<h2>${name}</h2>`,
      cluster([badge(relationship), archived && stamp('archived', 'Archived')]),
      hint(rights.read ? 'Booking reads approved' : 'Sent offers require booking-read approval'),
      hint(
        rights.respond ? 'Exact offer responses approved' : 'Accepting / declining needs separate explicit approval',
      ),
    ],
    actions(smallLink(href, 'Open artist work')),
  );

/**
 * An empty list has two wordings. After a search it says that nothing matched; without one it
 * explains that a badge does not make someone a representative. The link to shared pages follows
 * in both cases.
 */
const artists = ({ artists: list, artistPaging, q }: RoleWorkspaceView, hash: string): Value => [
  list.length
    ? cards(list.map(artistCard))
    : [
        emptyLine(
          q
            ? 'No approved acts match.'
            : 'No approved artist memberships here yet. A badge alone does not establish representation.',
        ),
        actions(linkButton('#/my-bands', 'Shared pages & membership')),
      ],
  rolePager(hash, artistPaging),
];

/** The links to a show whose date or phases need a review. */
const reviewLinks = ({ review, showState }: RoleShow, hash: string): Value => {
  // Without a review there are no links here, and showRow then offers the show's own link instead.
  if (!review) return undefined;
  // An empty address is passed on as it is. Wrapping it with a return address would make it look
  // like a real one.
  const link = (to: string, label: string) => smallLink(to && withReturn(to, hash), label);
  // For a cancelled or removed show the phases are offered as history, even if a phase is still
  // pending. The label of the date link depends on datePending alone.
  const isOver = showState === 'cancelled' || showState === 'removed';
  return [
    hint(review.scene),
    link(review.dateHref, review.datePending ? 'Review date request' : 'View date proposal'),
    link(
      review.phaseHref,
      isOver ? 'View phase history' : review.phasePending ? 'Review submitted phase' : 'View phases',
    ),
  ];
};

/**
 * An active show, or one without a state, gets no stamp. A past show is stamped here, and the
 * remaining states go to showStamp.
 */
const stateStamp = ({ showState }: RoleShow): Value => {
  if (!showState || showState === 'active') return false;
  return showState === 'past' ? stamp('past', 'Past show') : showStamp(showState);
};

/**
 * A row has either the review links or a single onward link, never both, as both depend on whether
 * review is set.
 */
const showRow = (show: RoleShow, hash: string): Markup => {
  const { title, date, timeZone, venue, rights, review, href } = show;
  // Lists the names of the rights that are on. Rights of { dates: true, phases: true, notes: false
  // } become "dates, phases" before capitalising, and with none the text is empty.
  const held = Object.keys(rights).filter((right) => rights[right]);
  return recordRow({
    title: html`<h2>${title}</h2>`,
    line: [
      `${deviceLabel(date, timeZone)} / ${eventLocalTimeLabel(timeZone)}`,
      venue || 'Venue not set',
      capitalised(held.join(', ')),
    ],
    stamp: stateStamp(show),
    actions: reviewLinks(show, hash),
    onward: !review && smallLink(href && withReturn(href, hash), 'Open authorized show work'),
  });
};

/**
 * As with the artists, the empty wording depends on the search text, so a search without a match
 * is not mistaken for having no access.
 */
const shows = ({ shows: list, q }: RoleWorkspaceView, hash: string): Value => [
  list.total
    ? recordList(
        list.items.map((show) => showRow(show, hash)),
        { columns: true },
      )
    : emptyLine(
        q
          ? 'No authorized shows match.'
          : 'No show-level coordination access assigned. Your personal offers and tasks remain in My work.',
      ),
  rolePager(hash, list),
];

/**
 * Lists the member's own actions. The section has no search text in the table, so its empty
 * wording need not consider a filter.
 */
const history = ({ history: list }: RoleWorkspaceView, hash: string): Value => [
  panel(
    'Your recorded actions',
    recordList(
      list.items.map(({ action, at, label }) => recordRow({ title: action, due: deviceLabel(at), line: label })),
      { empty: 'No actions recorded in this workspace yet. Older source histories remain in their original tools.' },
    ),
  ),
  rolePager(hash, list),
];

const byRole = 'Find a role, task or access boundary';
const byName = 'Find a show or artist';

/**
 * A third item in an entry turns on the search form for that section, and history goes without.
 * The keys are also the values of section in the address, and their order is the order of the
 * tabs.
 */
const sections: Record<RoleSection, [label: string, body: typeof roles, search?: string]> = {
  roles: ['My roles', roles, byRole],
  artists: ['Artists I work with', artists, byName],
  shows: ['Show coordination', shows, byName],
  history: ['My action history', history],
  catalog: ['Capability map', roles, byRole],
};

/**
 * The Capability map tab is listed for an admin alone. The search form carries the section as a
 * hidden field, so a search stays in the section where it was started.
 */
export const overviewPage = (view: RoleWorkspaceView, hash: string): Value => {
  const { section, admin, q } = view;
  // Taken from the shows list, yet it changes the heading of the page in every section and adds
  // the link to the city workspace.
  const { reviewOnly } = view.shows;
  // A section name that the table lacks is drawn as history, and so without a search form.
  const [, body, search] = sections[section] ?? sections.history;
  return [
    deskHead({
      eyebrow: 'Crew HQ / Your authorized work',
      title: reviewOnly ? 'Assigned dates & phases' : 'Your roles & work',
      line: reviewOnly
        ? 'Open a show to review its date request or submitted phase.'
        : 'Know what u can do, where to do it and who it applies to.',
      ways: [
        linkButton('#/work/home', 'My work'),
        linkButton('#/access', 'Access & invitations'),
        reviewOnly && linkButton('#/work/cities', 'City workspace'),
      ],
    }),
    sectionSwitch(
      Object.entries(sections)
        .filter(([key]) => admin || key !== 'catalog')
        .map(([key, [label]]) => ({ href: `#/work/roles?section=${key}`, label, current: key === section })),
      { tabs: 'Role workspace sections', selector: 'Workspace section', attributes: html`data-role-section` },
    ),
    search && searchForm('filter', search, q, 'Search', { section }),
    body(view, hash),
  ];
};
