/** Where members browse, as whom they publish and which show they work on. */

import { Hono } from 'hono';
import type { ContextKey, IdentityContext } from '../../site/records/identity-records.ts';
import type { SessionNavigation } from '../../site/records/session-records.ts';
import { hasCityOffer, hasCityWork } from '../cities/pilots/pilots.ts';
import { cityOf, sceneChoices } from '../cities/scenes.ts';
import { identitiesOf, pagesOf } from '../pages/teams.ts';
import { comingFirst } from '../production/productions.ts';
import { homeScene } from '../sample/places.ts';
import { body, checkRevision, type Env, member, refuse } from '../server/http.ts';
import { isAdministrator, runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { Account } from './people.ts';

/**
 * Every choice is present and has a revision of its own.
 */
type Preferences = Required<IdentityContext['preferences']>;

export const stores = () => ({
  /** What each account chose; one that chose nothing has no entry. */
  identityChoices: new Map<string, Preferences>(),
});

/**
 * Shared by all accounts that have no entry, so it must never be changed in place; `choose` builds
 * a new object instead. A first change has to send revision 1 and is stored as revision 2.
 */
const firstChoices: Preferences = {
  scene: { value: homeScene, revision: 1 },
  homeScene: { value: '', revision: 1 },
  travelScenes: { value: [], revision: 1 },
  actingAs: { value: 'person', revision: 1 },
  show: { value: '', revision: 1 },
};

/**
 * Reading stores nothing, so an account gets its entry only with its first choice.
 */
const choicesOf = (town: Town, account: Account): Preferences => town.identityChoices.get(account.id) ?? firstChoices;

/** The scene whose shows and pages count as local for a member. */
export const browsedScene = (town: Town, account: Account): string => choicesOf(town, account).scene.value;

/** Upcoming shows first, then past ones, the latest first. */
const ownShows = (town: Town, account: Account): IdentityContext['shows'] => {
  // These shows are also the limit of what the member can pick as `show`, since `offered` reads
  // them from the context.
  const shows = [...town.shows.values()]
    .filter((show) => runsShow(town, account, show.id))
    .map(({ id, date, title }) => ({ id, date, title }));
  return comingFirst(town, shows);
};

const contextOf = (town: Town, account: Account): IdentityContext => ({
  scenes: sceneChoices(town),
  identities: identitiesOf(town, account.id),
  shows: ownShows(town, account),
  preferences: choicesOf(town, account),
});

/** The member's choices, as the session contains them. */
export const navigationOf = (town: Town, account: Account): SessionNavigation => {
  // The revision sent here belongs to `actingAs` alone and does not fit a change of another
  // choice. The home scene and the two city flags are left out when they do not apply, rather than
  // sent as empty or false.
  const { scene, homeScene, actingAs } = choicesOf(town, account);
  return {
    identities: identitiesOf(town, account.id),
    actingAs: actingAs.value,
    revision: actingAs.revision,
    rehearsalBands: pagesOf(town, account.id, 'artist').map(({ id, name }) => ({ id, name })),
    sceneId: scene.value,
    sceneName: cityOf(town, scene.value),
    ...(homeScene.value && { homeSceneId: homeScene.value }),
    ...((isAdministrator(account) || hasCityWork(town, account.id)) && { cityOperations: true }),
    ...(hasCityOffer(town, account.id) && { cityPending: true }),
  };
};

/** The values that a member can choose from. */
const offered = ({ scenes, identities, shows }: IdentityContext): Record<ContextKey, string[]> => {
  // The empty value lets a member clear the home scene or the show. The browsed scene and the
  // acting identity have no such value, so they can be changed but not cleared.
  const places = scenes.map(({ id }) => id);
  return {
    scene: places,
    homeScene: ['', ...places],
    travelScenes: places,
    actingAs: identities.map(({ value }) => value),
    show: ['', ...shows.map(({ id }) => id)],
  };
};

/** Keeps a choice that the member made. */
export const choose = <Key extends ContextKey>(
  town: Town,
  account: Account,
  key: Key,
  value: Preferences[Key]['value'],
): void => {
  // Only the chosen key gets a new value and revision, for example from 1 to 2. Nothing is checked
  // here: callers make sure that the value is offered and, where it matters, that the revision is
  // current.
  const choices = choicesOf(town, account);
  town.identityChoices.set(account.id, { ...choices, [key]: { value, revision: choices[key].revision + 1 } });
};

export const routes = new Hono<Env>()
  .get('/identity-context', (call) => call.json(contextOf(call.var.town, member(call))))
  .put('/identity-context', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<{ key: ContextKey; value: string | string[]; revision: number }>(call);
    const choices = choicesOf(town, account);
    // The stored choices serve as the list of valid keys, and checking own keys keeps out
    // inherited names such as `toString`.
    const key = sent.key && Object.hasOwn(choices, sent.key) ? sent.key : refuse(400, 'There is no such choice.');
    // Revisions are compared per key, so changing the scene in one window does not conflict with
    // changing the show in another.
    checkRevision(sent.revision, choices[key].revision, 'You changed this elsewhere. Here is what is in force.');
    // Brings a single value and a list into one shape for the check. A missing value becomes the
    // empty one, which clears the home scene or the show and is refused for the others.
    const values = [sent.value ?? ''].flat();
    const allowed = offered(contextOf(town, account))[key];
    // Only `travelScenes` takes a list: a list for `scene` is refused, and so is a single value
    // for `travelScenes`. An empty list passes and clears the travel scenes.
    if (Array.isArray(sent.value) !== (key === 'travelScenes') || !values.every((value) => allowed.includes(value)))
      refuse(400, 'Choose from the list.');
    choose(town, account, key, sent.value ?? '');
    // Built anew, so the answer contains the revision that the next change must send.
    return call.json(contextOf(town, account));
  });
