/** The first page of Roles & work, and its sections. */

import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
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
import type { RoleCard, RoleSection, RoleShow, RoleWorkspaceView } from '../../records/role-records.ts';
import { smallLink } from '../shared/desk-words.ts';
import { rolePager, searchForm } from './role-markup.ts';

const card = (body: Value, foot: Value): Markup =>
  html`<article class="panel role-card"><div class="stack tight">${body}</div>${foot}</article>`;

const bullets = (title: string, items: string[]): Markup =>
  html`<h3>${title}</h3><ul>${items.map((item) => html`<li>${item}</li>`)}</ul>`;

const roleCard = (role: RoleCard): Markup =>
  card(
    [
      cluster([badge(role.state), hint(role.publicBadge ? 'Public recognition' : 'Private access / qualification')]),
      html`<h2>${role.name}</h2><p>${role.task}</p>`,
      hint(role.scope),
      fold('What this allows / what it doesn’t', [
        bullets('Allowed within scope', role.allowed),
        bullets('Requires other authority', role.forbidden),
        hint(role.qualificationSource),
        role.sources.map(({ source, scope, expires }) =>
          hint(`${source} / ${scope}${expires ? ` / ends ${deviceLabel(expires)}` : ''}`),
        ),
        hint(role.removal),
        hint(role.history),
      ]),
    ],
    role.state === 'reference_only'
      ? hint('Reference only. This card grants no access.')
      : actions(smallLink(role.destination, 'Open this work')),
  );

const roles = ({ cards: list }: RoleWorkspaceView, hash: string): Value => [
  list.total
    ? cards(list.items.map(roleCard))
    : emptyLine('No roles match this filter. Clear the search to see your other access.'),
  rolePager(hash, list),
];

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

const waysInto = ({ review, showState, href }: RoleShow, hash: string): Markup => {
  const link = (to: string, label: string) => smallLink(to && withReturn(to, hash), label);
  if (!review) return actions(link(href, 'Open authorized show work'));
  const isOver = showState === 'cancelled' || showState === 'removed';
  return actions([
    hint(review.scene),
    link(review.dateHref, review.datePending ? 'Review date request' : 'View date proposal'),
    link(
      review.phaseHref,
      isOver ? 'View phase history' : review.phasePending ? 'Review submitted phase' : 'View phases',
    ),
  ]);
};

const showCard = (show: RoleShow, hash: string): Markup => {
  const { title, date, timeZone, venue, showState, rights } = show;
  return card(
    [
      html`<p class="eyebrow">${deviceLabel(date, timeZone)} / ${eventLocalTimeLabel(timeZone)}</p><h2>${title}</h2>`,
      showState &&
        showState !== 'active' &&
        cluster(showState === 'past' ? stamp('past', 'Past show') : showStamp(showState)),
      html`<p>${venue || 'Venue not set'}</p>`,
      cluster(Object.keys(rights).map((right) => rights[right] && stamp('quiet', spaced(right)))),
    ],
    waysInto(show, hash),
  );
};

const shows = ({ shows: list, q }: RoleWorkspaceView, hash: string): Value => [
  list.total
    ? cards(list.items.map((show) => showCard(show, hash)))
    : emptyLine(
        q
          ? 'No authorized shows match.'
          : 'No show-level coordination access assigned. Your personal offers and tasks remain in My work.',
      ),
  rolePager(hash, list),
];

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

const sections: Record<RoleSection, [label: string, body: typeof roles, search?: string]> = {
  roles: ['My roles', roles, byRole],
  artists: ['Artists I work with', artists, byName],
  shows: ['Show coordination', shows, byName],
  history: ['My action history', history],
  catalog: ['Capability map', roles, byRole],
};

export const overviewPage = (view: RoleWorkspaceView, hash: string): Value => {
  const { section, admin, q } = view;
  const { reviewOnly } = view.shows;
  const [, body, search] = sections[section] ?? sections.history;
  return [
    deskHead({
      eyebrow: html`<span class="sr-only">Crew HQ / Your authorized work</span>`,
      title: reviewOnly ? 'Assigned dates & phases' : 'Your roles & work',
      line: reviewOnly
        ? 'Open a show to review its date request or submitted phase.'
        : 'Know what u can do, where to do it and who it applies to.',
      actions: [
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
