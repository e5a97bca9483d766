/** The routes of open work. */

import { Hono } from 'hono';
import type {
  OpportunityAction,
  OpportunityEdit,
  OpportunityList,
  OpportunityOptions,
} from '../../../site/records/open-work-records.ts';
import type { WorkPerson } from '../../../site/records/production-store-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { type Account, isHere } from '../../account/people.ts';
import { sceneChoices } from '../../cities/scenes.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { body, type Call, type Env, keyOf, member, once } from '../../server/http.ts';
import { isCrew } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { chosen, matches, pageFrom } from '../../staff/paging.ts';
import { isOff, staffsShow, titleOfShow } from '../shifts/shifts.ts';
import { shiftRoles } from '../shifts/terms.ts';
import { showsToStaff, staffedShow } from '../shifts/views.ts';
import { skills } from '../skills.ts';
import { act } from './applications.ts';
import { type Opening, openingFor, openingsFor, stands } from './openings.ts';
import { fundedRewards, saveOpening } from './posting.ts';
import { verifiesSkills } from './qualifications.ts';
import { opportunityDetail, opportunityRow } from './views.ts';

/**
 * The `open` view is left to `openingsFor`, and the others search all the openings in town.
 * `manage` goes by the show, while `mine` and `history` go by the member's own application.
 */
const inView = (town: Town, account: Account, view: string): Opening[] => {
  if (view === 'open') return openingsFor(town, account);
  return [...town.openings.values()].filter(({ id, show }) => {
    if (view === 'manage') return staffsShow(town, account, show);
    // Without an application the work is in neither list. One that stands belongs to `mine` until
    // it is fulfilled or reassigned, and from then on to `history`.
    const own = town.applications.get(keyOf(account.id, id));
    const isCurrent = stands(own) && own?.state !== 'fulfilled' && own?.state !== 'reassigned';
    return own && isCurrent === (view === 'mine');
  });
};

const listOf = (call: Call): OpportunityList => {
  const { town } = call.var;
  const account = member(call);
  const { q = '', role, from, until, scene } = call.req.query();
  const view = chosen(call, 'view', ['open', 'mine', 'manage', 'history']);
  // Filters before it cuts pages, so `total` counts all the matches. A missing `from` becomes an
  // empty string, which sorts before every date, and `until` includes its own day.
  const all = inView(town, account, view)
    .filter(
      ({ commitment }) =>
        (!role || commitment.role === role) && commitment.date >= (from ?? '') && (!until || commitment.date <= until),
    )
    .filter(({ show }) => !scene || town.shows.get(show)?.sceneId === scene)
    .filter(({ title, show, commitment }) =>
      matches(q, title, titleOfShow(town, show), commitment.location, crewRoleName(commitment.role)),
    )
    .sort((one, other) => one.commitment.startsAt.localeCompare(other.commitment.startsAt));
  // History runs from latest to earliest and the other views the opposite way. `reverse` changes
  // the array in place, which is harmless because the filters have made a new one.
  const { items, page, more } = pageFrom(call, view === 'history' ? all.reverse() : all, 20);
  // These are shifts that still need somebody, not openings. They ignore the search, the filters
  // and the chosen view, and only the crew receive them.
  const posts = [...town.shifts.values()]
    .filter(
      ({ status, openToCrew, show, terms }) =>
        status === 'needed' && openToCrew && !isOff(town, show) && terms.endsAt > town.clock.stamp(),
    )
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt));
  return {
    page,
    hasMore: more,
    total: all.length,
    roles: shiftRoles,
    items: items.map((opening) => opportunityRow(town, account, opening)),
    canCreate: showsToStaff(town, account).length > 0,
    legacy: (isCrew(town, account) ? posts : []).map(({ show, terms }) => ({
      title: titleOfShow(town, show),
      date: terms.date,
      role: crewRoleName(terms.role),
    })),
  };
};

/**
 * Without a search the list is the crew and the viewer, at full length. A search cuts it to 30
 * people.
 */
const peopleFor = (town: Town, account: Account, search: string): WorkPerson[] => {
  const crew = crewPeople(town).map(({ id }) => id);
  // Anybody's skills can be verified, so a search by those who verify goes beyond the crew.
  const ids =
    search && verifiesSkills(account)
      ? [...town.accounts.values()].filter(isHere).map(({ id }) => id)
      : [...crew, account.id];
  // The viewer may also be in the crew, so double ids are removed. Ids for which `personOf` finds
  // nobody are left out.
  const people = [...new Set(ids)].flatMap((id) => personOf(town, id) ?? []);
  return search ? people.filter(({ name, username }) => matches(search, name, `@${username}`)).slice(0, 30) : people;
};

/**
 * Serves both creating and editing: a POST has no id in its path and makes new work, while a PUT
 * loads the existing opening first.
 */
const save = async (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  const id = call.req.param('id');
  const sent = await body<OpportunityEdit>(call);
  // Handed over as a function, so that `once` decides whether it runs for this request id. The
  // opening is looked up inside it, and is therefore read at the moment of saving.
  const work = () => ({ id: saveOpening(town, account, sent, id ? openingFor(town, account, id) : undefined).id });
  return call.json(await once(town, account, sent.requestId, work));
};

/**
 * Hono tries routes in the order they are added. `options` must stay ahead of `:id`, or it would
 * be taken for the id of an opening.
 */
export const routes = new Hono<Env>()
  .get('/workspace/opportunities', (call) => call.json(listOf(call)))
  .get('/workspace/opportunities/options', (call) => {
    const { town } = call.var;
    const account = member(call);
    const { q = '', peopleQ = '' } = call.req.query();
    const shows = showsToStaff(town, account);
    // Somebody who verifies skills but staffs no show still needs the list of people. Other
    // members get no people and no benefits.
    const isStaff = shows.length > 0 || verifiesSkills(account);
    return call.json({
      shows: shows
        .filter(({ title, venue, date }) => matches(q, title, venue, date))
        .slice(0, 12)
        .map((show) => staffedShow(town, show)),
      roles: shiftRoles,
      skills,
      people: isStaff ? peopleFor(town, account, peopleQ) : [],
      fundedRewards: isStaff ? fundedRewards(town).map(({ id, definition }) => ({ id, name: definition.name })) : [],
      scenes: sceneChoices(town),
    } satisfies OpportunityOptions);
  })
  .get('/workspace/opportunities/:id', (call) => {
    const { town } = call.var;
    const account = member(call);
    return call.json(opportunityDetail(town, account, openingFor(town, account, call.req.param('id'))));
  })
  .post('/workspace/opportunities', save)
  .put('/workspace/opportunities/:id', save)
  .post('/workspace/opportunities/:id', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<OpportunityAction>(call);
    // The result of the action is not sent back, so the page has to load the opening again to see
    // its new state and revisions.
    await once(town, account, sent.requestId, () =>
      act(town, account, openingFor(town, account, call.req.param('id')), sent),
    );
    return call.json({ ok: true });
  });
