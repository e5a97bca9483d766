/** The open points of each step in a city's setup, and the role responsible for it. */
import { contrast } from '../../../site/account/shared/profile-presentation.ts';
import { personas } from '../../../site/cities/shared/city-choices.ts';
import { spaced } from '../../../site/kit/markup.ts';
import type { CitySetup, CitySetupStep, CityStepId, Persona } from '../../../site/records/city-records.ts';
import { isHere } from '../../account/people.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { basisOf, type City, isActive, type Role, roleKeys, roles, setupOf } from './pilots.ts';

/** Whether a colour has a contrast of at least 4.5 to the site's dark panels. */
const isReadable = (accent: string): boolean => contrast(accent, '#1e1923') >= 4.5;

/** The reviewer of a perspective. Undefined once the setup has changed since the review. */
export const reviewerOf = (town: Town, city: City, persona: Persona): string | undefined =>
  city.reviewed[persona]?.basis === basisOf(town, city) ? city.reviewed[persona].by : undefined;

/** A condition, and what to do while it is not met, with the field where that is done. */
type Need = [holds: unknown, missing: string];

/**
 * Completeness is not stored anywhere in this table: `needs` is evaluated again for each
 * checklist, so a step can open or close without anybody editing that step.
 */
interface Step {
  label: string;
  owner: Role;
  /**
   * A need is met when its condition is truthy, so an empty text, a count of 0 and undefined all
   * leave the point open. The order of the needs is the order of the messages.
   */
  needs(setup: CitySetup, town: Town, city: City): Need[];
}

export const steps: Record<CityStepId, Step> = {
  identity: {
    label: 'Identity & art',
    owner: 'operator',
    // The last two needs apply to 'house_art' only. With another art mode, or none yet, their
    // first half already holds and neither the asset nor the credit is asked for.
    needs: ({ identity: { slug, title, description, accent, artMode, artAsset, artCredit } }) => [
      [slug, 'Choose a stable city slug.'],
      [title, 'Give the city its branded title.'],
      [description, 'Write a short local introduction.'],
      [isReadable(accent), 'Choose a lighter accent: this one cannot be read on the dark page.'],
      [artMode, 'Choose an art module.'],
      [artMode !== 'house_art' || artAsset, 'Choose an approved house asset.'],
      [artMode !== 'house_art' || artCredit, 'Credit the artwork.'],
    ],
  },
  geography: {
    label: 'Geography & time zone',
    owner: 'operator',
    needs: ({ geography: { municipalities, timeZone, approved } }) => [
      [municipalities.length, 'Name at least one municipality.'],
      [timeZone, 'Confirm the time zone.'],
      [approved, 'Confirm that the named boundaries were approved.'],
    ],
  },
  team: {
    label: 'Operator & team',
    owner: 'escalation',
    // Besides a fit holder for each role, the operator must have accepted: `acceptedBy` has to
    // equal the current operator's id, so naming another operator reopens this step. Without an
    // operator only the role itself is reported.
    needs: ({ team }, town, { acceptedBy }) => [
      ...roleKeys.map((role): Need => {
        // An id without an account gives undefined and is reported as "name a person". The other
        // wording is for an account that exists but no longer qualifies.
        const holder = town.accounts.get(team[role] ?? '');
        const isFit = holder && isHere(holder) && (role !== 'escalation' || isAdministrator(holder));
        return [isFit, `${roles[role].label}: name ${holder ? 'somebody who can still do it' : 'a person'}.`];
      }),
      [!team.operator || acceptedBy === team.operator, 'The operator has yet to accept responsibility.'],
    ],
  },
  sources: {
    label: 'Source registry',
    owner: 'references',
    // An empty registry yields just the first message. A source of type 'manual' needs no address,
    // but still a review date.
    needs: ({ sources }) => [
      [sources.length, 'Record at least one source reference.'],
      ...sources.flatMap(({ label, type, url, reviewedAt }): Need[] => [
        [url || type === 'manual', `${label}: add its address.`],
        [reviewedAt, `${label}: record when it was reviewed.`],
      ]),
    ],
  },
  policy: {
    label: 'Policy & escalation',
    owner: 'moderation',
    needs: ({ policy }) => [
      [policy.onboarding, 'Write the organizer onboarding instructions.'],
      [policy.eligibility, 'Write the neutral eligibility criteria.'],
      [policy.moderation, 'Say what is triaged locally and what stays with platform review.'],
      [policy.escalation, 'Write the escalation steps and their fallback.'],
      [policy.departure, 'Write the departure and handoff plan.'],
      [policy.neutral, 'Confirm that competing promoters receive the same eligibility.'],
    ],
  },
  resources: {
    label: 'Public resources',
    owner: 'references',
    // The step depends on the clock. A resource still counts on the day of `reviewBy` itself and
    // reopens the step the day after. A missing date becomes an empty text, which fails the
    // comparison and asks for a date instead of calling the review overdue.
    needs: ({ resources }, { clock }) => [
      [resources.length, 'Add at least one public-resource reference.'],
      ...resources.flatMap(({ title, credit, url, reviewedAt, reviewBy = '' }): Need[] => [
        [url, `${title}: add its address.`],
        [credit, `${title}: add its public credit.`],
        [reviewedAt, `${title}: record when it was reviewed.`],
        [reviewBy >= clock.day(), `${title}: ${reviewBy ? 'its review is overdue' : 'say when to review it again'}.`],
      ]),
    ],
  },
  readiness: {
    label: 'Launch readiness',
    owner: 'operator',
    // A perspective counts only while its review has the current basis, so a change of that basis
    // reopens the perspectives that were reviewed before it.
    needs: ({ capabilities }, town, city) => [
      [capabilities.length, 'Define at least one operational capability.'],
      ...personas.map(
        (persona): Need => [reviewerOf(town, city, persona), `Review the ${spaced(persona)} perspective.`],
      ),
    ],
  },
};

/**
 * The checklist follows the order in which the keys are written in `steps`.
 */
export const stepIds = Object.keys(steps) as CityStepId[];

export const stepOf = (town: Town, city: City, id: CityStepId): CitySetupStep => {
  const setup = setupOf(town, city);
  const { label, owner, needs } = steps[id];
  // A met need adds nothing and an unmet one adds its words: two needs, of which the second fails,
  // give a list with the second message alone.
  const missing = needs(setup, town, city).flatMap(([holds, words]) => (holds ? [] : words));
  return { id, label, complete: !missing.length, missing, owner: setup.team[owner] ?? '' };
};

export const checklistOf = (town: Town, city: City) => {
  const all = stepIds.map((id) => stepOf(town, city, id));
  // A city that is active already is never `ready`, even with all steps complete.
  return { steps: all, ready: !isActive(town, city) && all.every(({ complete }) => complete) };
};
