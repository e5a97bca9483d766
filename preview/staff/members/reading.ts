/** What the Member Desk reads: the directory, one member on one tab, and the choices of its pickers. */

import { Hono } from 'hono';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { RemoteChoice, RemoteChoices } from '../../../site/records/choice-records.ts';
import type {
  FoundMembers,
  MemberDirectory,
  MemberRecord,
  MemberTab,
} from '../../../site/records/member-desk-records.ts';
import { accountStates } from '../../../site/staff/shared/member-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { attendanceOf } from '../../book/attendance.ts';
import { stickerDefinitions } from '../../book/sticker-catalogue.ts';
import { activePages } from '../../pages/access/pages.ts';
import { pageCard } from '../../pages/teams.ts';
import { mediaUrl } from '../../posts/media.ts';
import { comingFirst } from '../../production/productions.ts';
import { type Env, refuse, text } from '../../server/http.ts';
import { holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { workOf } from '../active-work.ts';
import { matches, pageFrom } from '../paging.ts';
import { accountStateOf } from './account-state.ts';
import { associationsOf } from './associations.ts';
import { historyOf } from './changes.ts';
import { cosmeticsOf } from './customization.ts';
import { adminPolicy, adminRequestsOf, waitingAdminReviews } from './full-admin.ts';
import { participationOf } from './participation.ts';
import { accessOf } from './permissions.ts';
import { recognitionsOf } from './recognitions.ts';
import { deskWorker, isInScope, listedMember, memberInScope, versionOf } from './standing.ts';

/**
 * Answers the read requests of the Member Desk and changes nothing itself. Each route first asks
 * deskWorker for the viewer, then narrows the result to what that viewer may see. The directory
 * filters and pages the accounts in scope, and the pickers take their lists from a table of
 * choices. The member route picks one tab and merges what its reader returns into the common
 * record. Both tables carry the right that an entry needs beside the function that reads it.
 */
type Reader = (town: Town, viewer: Account, account: Account, query: Record<string, string>) => Partial<MemberRecord>;

/** In their order. A tab that needs nothing is open to all who work this desk. */
const tabs: Record<MemberTab, { needs?: string; read: Reader }> = {
  overview: {
    // This tab is open to every desk worker, so the attendance count is added only for viewers who
    // hold that right themselves.
    read: (town, viewer, account) => ({
      counts: {
        associations: associationsOf(town, viewer, account).length,
        ...(holds(viewer, 'attendance_review') && { verifiedAttendance: attendanceOf(town, account.id).length }),
      },
      work: workOf(town, account),
      ...accountStateOf(town, viewer, account),
    }),
  },
  associations: {
    needs: 'content',
    read: (town, viewer, account) => ({ associations: associationsOf(town, viewer, account) }),
  },
  participation: {
    needs: 'attendance_review',
    read: (town, _, account, query) => participationOf(town, account, query),
  },
  recognitions: {
    needs: 'admin',
    read: (town, _, account) => ({ work: workOf(town, account), ...recognitionsOf(town, account) }),
  },
  access: {
    needs: 'admin',
    read: (town, viewer, account) => ({
      policy: { adminChanges: adminPolicy },
      work: workOf(town, account),
      ...accessOf(town, viewer, account),
      adminRequests: adminRequestsOf(town, viewer, account),
    }),
  },
  customization: { needs: 'admin', read: (town, _, account) => ({ cosmetics: cosmeticsOf(town, account) }) },
  history: { read: (town, viewer, account) => historyOf(town, viewer, account) },
};

/* ---- Choices ---- */

const byLabel = (one: RemoteChoice, other: RemoteChoice): number => one.label.localeCompare(other.label);

/**
 * A page without a card is dropped by the flatMap, because `?? []` adds no element for it. The
 * outer call fixes the kind, so the result fits the table of choices.
 */
const pageChoices = (kind: 'artist' | 'venue') => (town: Town) =>
  activePages(town, kind)
    .flatMap((page) => pageCard(town, page) ?? [])
    .map(({ id, name }) => ({ id, label: name }))
    .sort(byLabel);

const showChoices = (town: Town, prefix = ''): RemoteChoice[] => {
  // A show merged into another is not offered, so nothing new is attached to the one that was
  // given up.
  const shows = [...town.shows.values()].filter(({ mergedInto }) => !mergedInto);
  // Keeps the order of comingFirst and is not sorted by label as the pages are. The prefix becomes
  // part of the id: a show `x` is offered as `show|x` to pickers that need scope and id in one
  // value. An empty day or venue drops out together with its separator.
  return comingFirst(town, shows).map(({ id, title, date, venue }) => ({
    id: prefix + id,
    label: title,
    detail: [dayLabel(date), venue].filter(Boolean).join(' · '),
  }));
};

/**
 * The key is the `:type` in the address. The lists are functions, so they are built from the town
 * at each request. `scope` differs from `permissionScope` only in its first choice, which stands
 * for all shows.
 */
const choices = new Map<string, [needs: string, all: (town: Town) => RemoteChoice[]]>([
  ['artist', ['admin', pageChoices('artist')]],
  ['venue', ['admin', pageChoices('venue')]],
  ['event', ['content', (town) => showChoices(town)]],
  ['permissionScope', ['admin', (town) => showChoices(town, 'show|')]],
  [
    'scope',
    ['admin', (town) => [{ id: 'global|*', label: 'All shows', detail: 'Everywhere' }, ...showChoices(town, 'show|')]],
  ],
  [
    'achievement',
    [
      'admin',
      (town) =>
        stickerDefinitions(town).map(({ id, name, event, artwork, description = '' }) => ({
          id,
          label: name,
          ...(artwork && { image: mediaUrl(town, artwork) || artwork }),
          detail: event ? `Show · ${event.date}` : description,
        })),
    ],
  ],
]);

/**
 * The options route must stay ahead of the member route. Hono tries handlers in the order they
 * were added, and `/admin/members/options/artist` would also fit `:id/:tab`, with `options` taken
 * for a member's id.
 */
export const routes = new Hono<Env>()
  .get('/admin/members', (call) => {
    const { town } = call.var;
    const viewer = deskWorker(call);
    const admin = isAdministrator(viewer);
    const query = call.req.query();
    // A state that is not in the vocabulary becomes empty, which means no filter, and does not
    // cause an error. The answer returns the filters as they were understood.
    const filters = { q: text(query.q, 120), state: accountStates.find((state) => state === query.state) ?? '' };
    // Kept apart from the filtered list because unfilteredTotal counts it. That total therefore
    // covers the accounts this viewer may work on, not the whole town.
    const inScope = [...town.accounts.values()].filter((account) => isInScope(viewer, account));
    // Scope is settled before search, so a search cannot reach other accounts. The username breaks
    // ties between equal names, which keeps the order steady from page to page.
    const found = inScope
      .map((account) => listedMember(town, account))
      .filter(({ name, username }) => matches(filters.q, name, `@${username}`))
      .filter(({ status }) => !filters.state || status === filters.state)
      .sort((one, other) => one.name.localeCompare(other.name) || one.username.localeCompare(other.username));
    const { items, page, more } = pageFrom(call, found, 20);
    // A picker gets three fields for each person and no totals, although it went through the same
    // scope and filters as the directory.
    if (query.picker === 'members')
      return call.json({
        items: items.map(({ id, name, username }) => ({ id, name, username })),
        more,
      } satisfies FoundMembers);
    return call.json({
      items,
      total: found.length,
      unfilteredTotal: inScope.length,
      page,
      more,
      filters,
      canRecognize: admin,
      ...(admin && { adminReviews: waitingAdminReviews(town) }),
    } satisfies MemberDirectory);
  })
  .get('/admin/members/options/:type', (call) => {
    const viewer = deskWorker(call);
    // An unknown type stops here with 404, before any right is looked at.
    const [needs, read] = choices.get(call.req.param('type')) ?? refuse(404, 'There are no such choices.');
    if (!holds(viewer, needs)) refuse(403, 'These choices are not granted to your account.');
    const { q = '', selected = '' } = call.req.query();
    const all = read(call.var.town);
    const { items, more } = pageFrom(
      call,
      all.filter(({ label, detail }) => matches(q, label, detail)),
      6,
    );
    // Taken from the whole list, not from the page found, so a choice made earlier keeps its label
    // when the search hides it. With `selected=a,b`, both are returned if they exist; an id that
    // is no longer offered is left out.
    const named = all.filter(({ id }) => selected.split(',').includes(id));
    return call.json({ items, more, selected: named } satisfies RemoteChoices);
  })
  .get('/admin/members/:id/:tab', (call) => {
    const { town } = call.var;
    const viewer = deskWorker(call);
    const account = memberInScope(town, viewer, call.req.param('id'));
    const admin = isAdministrator(viewer);
    // Follows the key order of `tabs`, which is thus the order the viewer sees. An entry without
    // `needs` is open without a further right.
    const open = (Object.keys(tabs) as MemberTab[]).filter((tab) => !tabs[tab].needs || holds(viewer, tabs[tab].needs));
    // A tab that is unknown or closed to this viewer falls back to the overview. That one must
    // keep needing nothing, or the fallback would get round the check. The answer names the tab
    // actually read.
    const tab = open.find((name) => name === call.req.param('tab')) ?? 'overview';
    const { id, ...identity } = listedMember(town, account);
    // The email is blank unless the viewer is an administrator and the account is no test account.
    // The reader's fields come last, so one that returned a key such as `version` would replace
    // the common value.
    return call.json({
      id,
      tab,
      tabs: open,
      identity: {
        ...identity,
        email: admin && !account.testAccount ? account.email : '',
        created: account.created ?? '',
      },
      version: versionOf(town, account),
      admin,
      ...tabs[tab].read(town, viewer, account, call.req.query()),
    } satisfies MemberRecord);
  });
