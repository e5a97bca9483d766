/** The first page of the roles workspace. Only the section that is asked for is worked out. */

import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { RoleSection, RoleShow, RoleWorkspaceView } from '../../../site/records/role-records.ts';
import type { Account } from '../../account/people.ts';
import { artistRights } from '../../booking/offer-answers.ts';
import { isCityReviewer } from '../../cities/pilots/pilots.ts';
import { cityOf } from '../../cities/scenes.ts';
import { decisionsFor, type WaitingDecision } from '../../production/guide/date-requests.ts';
import { showStateOf } from '../../production/guide/guides.ts';
import { comingFirst, showsWith } from '../../production/productions.ts';
import { grouped } from '../../server/grouped.ts';
import { type Env, member, ownedBy, text } from '../../server/http.ts';
import { holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { matches } from '../../staff/paging.ts';
import { coordinationRights } from './coordination.ts';
import { paged } from './history.ts';
import { capabilityMap, cardsOf } from './role-cards.ts';

const artistsOf = (town: Town, account: Account): RoleWorkspaceView['artists'] =>
  ownedBy(town.memberships, account.id).flatMap(({ page, role: relationship }) => {
    // Page keys carry their kind in front: "artist:b1" gives the band id "b1". Memberships of
    // other kinds of page, and of bands that no longer exist, are dropped.
    const band = page.startsWith('artist:') && town.bands.get(page.slice('artist:'.length));
    if (!band) return [];
    const { read, respond } = artistRights(town, account, band.id);
    // An archived team stays in the list with a mark. A page without a team record counts as not
    // archived.
    const archived = Boolean(town.teamRecords.get(page)?.archived);
    return {
      name: band.name,
      relationship,
      archived,
      rights: { read, respond },
      href: path`#/work/roles/artist/${band.id}`,
    };
  });

/**
 * Shared by the coordination list and the review list, so a show has the same link and rights in
 * both.
 */
const rowOf = (town: Town, account: Account, show: ShowRecord): RoleShow => {
  const { id, title, date, venue = '', timeZone = sceneZone } = show;
  const rights = coordinationRights(town, account, id);
  return {
    title,
    date,
    venue,
    timeZone,
    rights,
    showState: showStateOf(town, show),
    href: path`#/work/roles/show/${id}`,
  };
};

const coordinated = (town: Town, account: Account): RoleShow[] => {
  // Keeps shows whose production has a lead, or for which the reader holds a permission naming
  // that very show. The rights are known only once the row is built, so rows without a single
  // right are removed last.
  const shows = showsWith(town, account)
    .filter(({ id }) => town.productions.get(id)?.lead || account.permissions.some(({ event_id }) => event_id === id))
    .map((show) => rowOf(town, account, show))
    .filter(({ rights }) => Object.values(rights).includes(true));
  return comingFirst(town, shows);
};

const reviewOf = (
  town: Town,
  { id, sceneId }: ShowRecord,
  waiting: WaitingDecision[],
): NonNullable<RoleShow['review']> => {
  // A decision without a phase is about the date; one with a phase is about that phase. If a show
  // waits for its date and for phase "p2", both flags are true and phaseHref leads to "p2". With
  // several phases waiting, the link goes to the first, and with none it leads to the production
  // itself.
  const phase = waiting.find((decision) => decision.phase)?.phase;
  return {
    scene: cityOf(town, sceneId),
    dateHref: path`#/production/${id}/proposal`,
    datePending: waiting.some((decision) => !decision.phase),
    phaseHref: phase ? path`#/production/${id}/${phase.id}` : path`#/production/${id}`,
    phasePending: Boolean(phase),
  };
};

/**
 * Several decisions on one show become one row. Unlike the coordination list, rows are not
 * filtered by rights: a reviewer may see a show of which they coordinate nothing.
 */
const toReview = (town: Town, account: Account): RoleShow[] =>
  grouped(decisionsFor(town, account), ({ show }) => show).flatMap(([id, waiting]) => {
    const show = town.shows.get(id);
    return show ? { ...rowOf(town, account, show), review: reviewOf(town, show, waiting) } : [];
  });

/** Members without a role of their own begin with the bands that they work for. */
const firstSection = (town: Town, account: Account): RoleSection =>
  cardsOf(town, account).length || !artistsOf(town, account).length ? 'roles' : 'artists';

const viewOf = (town: Town, account: Account, asked: Record<string, string>): RoleWorkspaceView => {
  const q = text(asked.q, 200);
  const admin = isAdministrator(account);
  // The review list opens for operations leads and city reviewers. From anybody else the parameter
  // is ignored, and they get their usual list.
  const reviewOnly = asked.review === '1' && (holds(account, 'operations_lead') || isCityReviewer(town, account.id));
  const sections: RoleSection[] = ['roles', 'artists', 'shows', 'history', ...(admin ? (['catalog'] as const) : [])];
  // An unknown section, or the catalog asked for by somebody who is no administrator, is not found
  // in the list and falls back to a default: the shows for a review, otherwise the reader's first
  // section.
  const section = sections.find((key) => key === asked.section) ?? (reviewOnly ? 'shows' : firstSection(town, account));
  // The items come as a function so that a section nobody asked for costs nothing: it yields an
  // empty list with a total of 0. As one section at most is filled, a single page parameter serves
  // them all.
  const list = <Item>(keys: RoleSection[], all: () => Item[], words: (item: Item) => string[]) => {
    const found = keys.includes(section) ? all().filter((item) => matches(q, ...words(item))) : [];
    const { items, paging } = paged(found, asked.page);
    return { items, ...paging };
  };
  // The view wants the artists as a bare list, so their paging is split off. The other lists keep
  // both together.
  const { items: artists, ...artistPaging } = list(
    ['artists'],
    () => artistsOf(town, account),
    ({ name }) => [name],
  );
  const shows = list(
    ['shows'],
    () => (reviewOnly ? toReview : coordinated)(town, account),
    ({ title, venue }) => [title, venue],
  );
  // Cards are searched in their rights, limits and scopes too, not just by name. The history is
  // stored oldest first and is turned round here; map has already made a new list, so the stored
  // order is untouched.
  return {
    section,
    q,
    admin,
    artists,
    artistPaging,
    shows: { ...shows, reviewOnly },
    cards: list(
      ['roles', 'catalog'],
      () => (section === 'catalog' ? capabilityMap() : cardsOf(town, account)),
      ({ name, task, allowed, forbidden, sources }) => [
        name,
        task,
        ...allowed,
        ...forbidden,
        ...sources.map(({ scope }) => scope),
      ],
    ),
    history: list(
      ['history'],
      () =>
        ownedBy(town.roleActions, account.id)
          .map(({ action, at, label }) => ({ action, at, label }))
          .reverse(),
      ({ action, label }) => [action, label],
    ),
  };
};

export const routes = new Hono<Env>().get('/workspace/roles', (call) =>
  call.json(viewOf(call.var.town, member(call), call.req.query())),
);
