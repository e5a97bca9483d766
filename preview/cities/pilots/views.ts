/** A member's list of cities, the workspace of one city, and its report. */
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { CityIndex, CityPilot, CityReport } from '../../../site/records/city-records.ts';
import { periodOf } from '../../account/measured-period.ts';
import { operatorFacts } from '../../account/operator-ledger.ts';
import { type Account, isHere } from '../../account/people.ts';
import { venueChoices } from '../../production/guide/guide-view.ts';
import { producersOf, showsWith } from '../../production/productions.ts';
import { homeScene } from '../../sample/places.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { withoutUndefined } from '../../server/without-undefined.ts';
import { namedPerson, pageAt } from '../../staff/paging.ts';
import { cityOf } from '../scenes.ts';
import { nameIn, nameOf } from './changes.ts';
import { checklistOf } from './checklist.ts';
import { listedIn } from './perspectives.ts';
import { byRole, type City, isActive, roles, rolesOf, setupOf } from './pilots.ts';
import { allow, type CityAtWork, opensCity } from './rights.ts';
import { capabilityOptions, providersFor } from './step-values.ts';

/**
 * Activity is asked first, because an active pilot stays one even when a saved step makes its
 * checklist incomplete again. The other two states tell apart whether an administrator could
 * activate it now.
 */
const stateOf = (town: Town, city: City): string => {
  if (isActive(town, city)) return 'private_pilot';
  return checklistOf(town, city).ready ? 'ready_to_activate' : 'in_setup';
};

/**
 * Administration wins over a role in the city: an administrator who is also its escalation contact
 * sees the progress of the setup. Others see their roles joined by slashes, and somebody without
 * one can be here just as an organizer.
 */
const scopeOf = (town: Town, account: Account, city: City): string => {
  if (isAdministrator(account)) {
    const { steps } = checklistOf(town, city);
    return `Platform administration · ${steps.filter(({ complete }) => complete).length} of ${steps.length} steps complete`;
  }
  const held = rolesOf(city, account.id).map((role) => roles[role].label);
  return `${held.join(' / ') || 'Organizer'}, in this city only`;
};

export const cityIndex = (town: Town, account: Account, handoffsPage: unknown): CityIndex => {
  // The spread makes a new array, so sorting by name leaves the town's own order alone.
  const all = [...town.cityPilots.values()].sort((one, other) => nameOf(one).localeCompare(nameOf(other)));
  // Offers are gathered from all cities, not just those the member can open, since the person
  // invited to take over need not belong to the team. Sorting is stable, so the `reverse` before
  // it puts the later of two offers with the same time first.
  const offers = all
    .flatMap((city) => city.handoffs.flatMap((handoff) => (handoff.incoming === account.id ? { city, handoff } : [])))
    .reverse()
    .sort((one, other) => other.handoff.proposedAt.localeCompare(one.handoff.proposedAt))
    .map(({ city, handoff }) => ({ id: city.id, city: nameOf(city), state: handoff.state, recordId: handoff.id }));
  // The cities are filtered by access, while invitations are picked by the account they name,
  // newest first within a city. `recordId` tells apart several offers from one city, which share
  // its `id`.
  return {
    cities: all
      .filter((city) => opensCity(account, city))
      .map((city) => ({
        id: city.id,
        name: nameOf(city),
        state: stateOf(town, city),
        scope: scopeOf(town, account, city),
      })),
    platform: isAdministrator(account),
    invitations: all.flatMap((city) =>
      city.invitations
        .flatMap(({ id, organizer, status }) => (organizer === account.id ? { id, city: nameOf(city), status } : []))
        .reverse(),
    ),
    handoffs: pageAt(handoffsPage, offers, 50),
    notice:
      'A pilot is private. Once it is active, signed-in members can choose it as a scene; the public site lists none of its shows.',
    publicScene: { name: cityOf(town, homeScene) },
    coreRelease: 'preview',
  };
};

/**
 * Starts from the shows that this account may work on, so two people can get different lists for
 * the same city.
 */
const showsIn = ({ town, account, city }: CityAtWork) =>
  showsWith(town, account).filter(({ sceneId }) => sceneId === city.id);

/** The people that the page needs by name. Only members who choose the team get everybody. */
const peopleOf = ({ town, city, rights }: CityAtWork) =>
  [...town.accounts.values()]
    .filter((one) => rolesOf(city, one.id).length > 0 || (rights.platform && isHere(one) && !one.testAccount))
    .map(({ id, username }) => ({ id, name: nameIn(town, id, username), username }))
    .sort((one, other) => one.name.localeCompare(other.name));

/**
 * Returns one of two shapes, told apart by `organizerOnly`: a short one for organizers and the
 * full workspace for the team.
 */
export const cityView = (work: CityAtWork): CityPilot => {
  const { town, account, city, rights, isTeam } = work;
  const entry = setupOf(town, city);
  const basics = {
    id: city.id,
    version: city.version,
    rights,
    venues: venueChoices(town, city.id),
    notice: isActive(town, city)
      ? 'Active private pilot. Signed-in members can choose this scene; the public site lists none of its shows.'
      : 'Private setup. Members cannot choose this city until a platform administrator activates it.',
  };
  // Returns before the checklist, people, handoff and history are gathered. What an organizer gets
  // is spelled out field by field, so a field added to the setup stays out until it is named here.
  // The shows are narrowed to those they produce.
  if (!isTeam) {
    const { identity, geography } = entry;
    return {
      ...basics,
      organizerOnly: true,
      entry: { identity: { name: identity.name, title: identity.title }, geography: { timeZone: geography.timeZone } },
      shows: showsIn(work)
        .filter(({ id }) => producersOf(town, id).includes(account.id))
        .map(({ id, title, date }) => ({ id, title, date })),
    };
  }
  // The latest offer, whatever became of it: a cancelled one still shows with its state. A city
  // without offers gives `undefined`, which ends up as `null` in the answer.
  const handoff = city.handoffs.at(-1);
  const incoming = namedPerson(town, handoff?.incoming);
  // `operatorAccepted` also asks for an operator, because in a blank city both IDs are empty and
  // would count as equal. In the history, the account ID in `by` is swapped for a name. `map`
  // returns a new array, so `reverse` does not turn the stored history round.
  return {
    ...basics,
    organizerOnly: false,
    entry,
    capabilityOptions,
    providers: providersFor({ town, city }),
    checklist: checklistOf(town, city),
    team: byRole((role) => namedPerson(town, entry.team[role])),
    teamLabels: byRole((role) => roles[role].label),
    teamActions: byRole((role) => [...roles[role].actions]),
    people: peopleOf(work),
    operatorAccepted: Boolean(entry.team.operator) && city.acceptedBy === entry.team.operator,
    commercial: { explanation: 'Capabilities say what the pilot does. They set no price and make no contract.' },
    handoff: handoff
      ? withoutUndefined({
          state: handoff.state,
          plan: handoff.plan,
          proposedAt: handoff.proposedAt,
          acceptedAt: handoff.acceptedAt,
          incoming: incoming && { name: incoming.name },
        })
      : null,
    history: city.history.map(({ by, ...line }) => ({ ...line, person: nameIn(town, by, 'Former member') })).reverse(),
  };
};

export const cityReport = (work: CityAtWork, days = ''): CityReport => {
  const { town, city, rights } = work;
  // Opening a city does not include its report, so this right is checked before figures are
  // gathered.
  allow(rights.report);
  // A city without a zone yet falls back to the general one, so that the report has a last day to
  // count to.
  const timeZone = city.setup.geography.timeZone || sceneZone;
  // The period ends today in the zone of the city, which can be a different date from that of the
  // server. `days` is still the raw text of the query here, and empty when it was not given.
  const period = periodOf(town, { days, to: town.clock.day(0, timeZone) });
  const { minutes, recurring, notice, totalRows } = operatorFacts(town, city.id, period);
  // The two show counts measure different things: `listed` is about the city, while
  // `authorizedWorkspaces` counts what this reader may work on, so it can differ between readers.
  return {
    notice: `What was recorded for ${nameOf(city)}, and for no other city.`,
    window: { label: `${dayLabel(period.from)} to ${dayLabel(period.to)}`, timeZone, days: period.days, to: period.to },
    operations: { minutes, recurring, notice, totalRows, canRecord: rights.platform },
    shows: { listed: listedIn(town, city).length, authorizedWorkspaces: showsIn(work).length },
  };
};
