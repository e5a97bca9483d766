/**
 * Reads the form of a setup step. Wrong values are refused; unfinished ones are saved, and the checklist lists them.
 */
import { houseAssets, sourceTypes } from '../../../site/cities/shared/city-choices.ts';
import type { CityReference, CitySetup, CityStepId } from '../../../site/records/city-records.ts';
import { isHere } from '../../account/people.ts';
import { fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text, texts, zoneFrom } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { bringsShows, providerKeys, providerNames, sourceOf } from '../integrations/sources.ts';
import type { Working } from './changes.ts';
import { byRole, isActive, roles, setupOf } from './pilots.ts';

/**
 * The readiness step accepts these six keys and no others, and the workspace offers the same list,
 * so a new capability has to be added here.
 */
export const capabilityOptions = [
  ...['show_listings', 'show_production', 'organizer_onboarding'],
  ...['public_resources', 'member_support', 'operator_reporting'],
];

/** Connected show sources, and those that the city already refers to. */
export const providersFor = ({ town, city }: Pick<Working, 'town' | 'city'>) =>
  providerKeys
    .filter(bringsShows)
    .filter(
      (id) =>
        sourceOf(town, id).condition !== 'unconfigured' || city.setup.sources.some((row) => row.providerId === id),
    )
    .map((id) => ({ id, name: providerNames[id] }));

const line = (sent: unknown): string => text(sent, 1500);
/**
 * Needs the boolean itself: the string `true` or the number 1 counts as not ticked, so a malformed
 * form cannot give an approval.
 */
const ticked = (sent: unknown): boolean => sent === true;
/**
 * Keeps the first of equal names and drops empty ones, so `The Locks`, an empty row and `The
 * Locks` again become one entry. Capital letters count, so `Wexcombe` and `wexcombe` would both
 * stay.
 */
const names = (sent: unknown): string[] => [...new Set(texts(sent).map(read.line))].filter(Boolean);

const otherCities = (town: Town, id: string) => [...town.cityPilots.values()].filter((other) => other.id !== id);

/** Refuses names that another city has, as bands are assigned to a city by its name. */
export const cityNameFrom = (town: Town, id: string, sent: unknown): string => {
  // `refuse` does not return, so `name` is a non-empty string from here on.
  const name = text(sent, 80) || refuse(400, 'Give the city a name.');
  // Looks at scenes and at pilots, as an inactive pilot has no scene yet. Both are brought to the
  // same shape, with an ID and a name.
  const taken = [...town.scenes.values(), ...otherCities(town, id).map(({ id, setup }) => ({ id, ...setup.identity }))];
  // The city's own ID is left out, or an active pilot would clash with its own scene on each save.
  // Case is ignored: `wexcombe` is taken once `Wexcombe` exists.
  return taken.some((other) => other.id !== id && other.name.toLowerCase() === name.toLowerCase())
    ? refuse(400, 'Another city already has this name.')
    : name;
};

const slugFrom = ({ town, city }: Working, sent: unknown): string => {
  const slug = text(sent, 60);
  // Sending the same slug again is fine, so the other identity fields of an active pilot can still
  // be saved.
  if (isActive(town, city) && slug !== city.setup.identity.slug)
    refuse(400, 'The slug of an active pilot stays as it is.');
  // The outer group is optional, so an unfinished, empty slug passes. `alder-crossing` passes too,
  // while `-alder` and `alder--crossing` are refused.
  if (!/^(?:[a-z\d]+(?:-[a-z\d]+)*)?$/.test(slug))
    refuse(400, 'Write the slug in lower-case letters, digits and hyphens.');
  // A slug also claims the scene ID built from it. `wexcombe` is therefore refused for other
  // cities once `scene-wexcombe` is a scene, but stays open to that city itself.
  const isTaken =
    (town.scenes.has(`scene-${slug}`) && city.id !== `scene-${slug}`) ||
    otherCities(town, city.id).some(({ setup }) => setup.identity.slug === slug);
  // Empty slugs are never taken, as several unfinished cities can have one at the same time.
  return slug && isTaken ? refuse(400, 'Another city already has this slug.') : slug;
};

/**
 * Sources and resources share the link and the review date; `own` adds the fields that differ. The
 * list sent replaces the saved one, so a row left out is removed.
 */
const references = (
  { town, city }: Working,
  { items }: Sent,
  own: Record<string, (sent: unknown) => string>,
): CityReference[] => {
  if (!Array.isArray(items) || items.length > 40) return refuse(400, 'Keep it to a list of up to 40 references.');
  // The day is that of the city's saved time zone, which is why geography should be saved first.
  // An empty zone becomes `undefined` and leaves the choice to the clock.
  const today = town.clock.day(0, city.setup.geography.timeZone || undefined);
  return items.map((item) => {
    const row = fieldsFrom(Object(item), { ...own, url: read.link, reviewedAt: read.day });
    // The days are compared as strings. An empty date sorts before today and passes, which lets an
    // unfinished row be saved.
    return row.reviewedAt > today ? refuse(400, 'The review date cannot be in the future.') : row;
  });
};

const teamFrom = ({ town, city }: Working, sent: Sent): CitySetup['team'] => {
  const held = setupOf(town, city).team;
  return byRole((role) => {
    // A role missing from the form keeps its holder, while an empty string clears it.
    const id = sent[role] === undefined ? (held[role] ?? '') : text(sent[role]);
    // An unchanged holder skips the checks below. Otherwise one member who has left would block
    // changes to the other roles.
    if (id === held[role]) return id;
    // Applies once there is an operator, and to clearing the role as well. The first operator can
    // still be named here.
    if (role === 'operator' && held[role]) refuse(400, 'The current operator changes through Handoff & export.');
    const holder = town.accounts.get(id);
    if (id && !(holder && isHere(holder))) refuse(400, `${roles[role].label}: choose an accepted member.`);
    // Being named here gives nobody administrator rights; the contact must have them beforehand.
    if (id && role === 'escalation' && !isAdministrator(holder))
      refuse(400, 'The platform escalation contact must already be a platform administrator.');
    return id;
  });
};

/** The part of the setup that each step saves. */
export const stepValues: Record<CityStepId, (work: Working, sent: Sent) => Partial<CitySetup>> = {
  identity: (work, sent) => ({
    identity: fieldsFrom(
      sent,
      {
        name: (name: unknown) => cityNameFrom(work.town, work.city.id, name),
        slug: (slug: unknown) => slugFrom(work, slug),
        title: line,
        description: read.passage,
        // Takes six hex digits, so `#fff` is refused. `#95CEBA` is saved as `#95ceba`, and a
        // change of case alone therefore does not count as a difference.
        accent: (accent: unknown) =>
          /^#[\da-f]{6}$/i.test(line(accent)) ? line(accent).toLowerCase() : refuse(400, 'Choose an accent color.'),
        artMode: read.choice(['', 'text_only', 'house_art'], 'Choose an art module from the list.'),
        artAsset: read.choice(['', ...Object.keys(houseAssets)], 'Choose an approved house asset.'),
        artCredit: line,
      },
      { ...work.city.setup.identity },
    ),
  }),
  geography: ({ town, city }, sent) => ({
    geography: fieldsFrom(
      sent,
      {
        municipalities: names,
        areas: names,
        // A city in setup may leave the zone empty. For an active one even an empty value goes
        // through `zoneFrom`, since new shows take their zone from its scene.
        timeZone: (zone: unknown) => (text(zone) || isActive(town, city) ? zoneFrom(zone) : ''),
        approved: ticked,
      },
      city.setup.geography,
    ),
  }),
  team: (work, sent) => ({ team: teamFrom(work, sent) }),
  sources: (work, sent) => ({
    sources: references(work, sent, {
      label: read.needed(line, 'Name every source reference, or remove it.'),
      type: read.choice(Object.keys(sourceTypes), 'Choose the purpose of every source reference.'),
      // A row without a provider is saved with an empty one. Providers that the city refers to
      // stay on the list after they are disconnected, so old rows do not block a save.
      providerId: (id) =>
        oneOf(['', ...providersFor(work).map(({ id }) => id)], id ?? '', 'Choose a provider from the list.'),
    }),
  }),
  policy: ({ city }, sent) => ({
    policy: fieldsFrom(
      sent,
      {
        onboarding: read.passage,
        eligibility: read.passage,
        moderation: read.passage,
        escalation: read.passage,
        departure: read.passage,
        neutral: ticked,
      },
      city.setup.policy,
    ),
  }),
  // `reviewBy` is not held against today, unlike `reviewedAt`, because it normally lies ahead.
  resources: (work, sent) => ({
    resources: references(work, sent, {
      title: read.needed(line, 'Give every resource a title, or remove it.'),
      credit: line,
      reviewBy: read.day,
    }),
  }),
  // Duplicates and empty keys are dropped first. One unknown key then refuses the whole step, so
  // no partial list is saved.
  readiness: (_, sent) => ({
    capabilities: names(sent.capabilities).map((key) =>
      oneOf(capabilityOptions, key, 'Choose capabilities from the list.'),
    ),
  }),
};
