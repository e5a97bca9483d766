/** From a working name to an active pilot: creating a city, saving its steps, reviewing and activating it. */
import { personas } from '../../../site/cities/shared/city-choices.ts';
import { spaced } from '../../../site/kit/markup.ts';
import type { CityChangePreview, CitySetup } from '../../../site/records/city-records.ts';
import { digest, oneOf, refuse } from '../../server/http.ts';
import { cityHref, type Intents, nameOf, requiredText, tellOf, type Working } from './changes.ts';
import { checklistOf, stepIds, steps } from './checklist.ts';
import { basisOf, byRole, type City, isActive, roleKeys, roles, setupOf } from './pilots.ts';
import { allow } from './rights.ts';
import { stepValues } from './step-values.ts';

/** The record of a city that has not been created yet. */
export const blankCity = (id: string, name: string): City => ({
  id,
  version: 0,
  setup: {
    identity: {
      name,
      slug: '',
      title: '',
      description: '',
      accent: '#f3c28d',
      artMode: '',
      artAsset: '',
      artCredit: '',
    },
    geography: { municipalities: [], areas: [], timeZone: '', approved: false },
    team: byRole(() => ''),
    sources: [],
    policy: { onboarding: '', eligibility: '', moderation: '', escalation: '', departure: '', neutral: false },
    resources: [],
    capabilities: [],
  },
  acceptedBy: '',
  reviewed: {},
  invitations: [],
  reviews: [],
  handoffs: [],
  history: [],
});

/**
 * Kept apart from `setupIntents`, and typed with `Working`, because a city that is not stored yet
 * has no rights to work with. Until `apply` runs, the blank record exists in memory alone, so a
 * preview leaves nothing behind.
 */
export const creation: Intents<Working> = {
  create: ({ town, city }) => ({
    preview: {
      effect: `Creates an unfinished private setup for ${nameOf(city)}. It grants no access and adds no public city.`,
    },
    did: 'created the private pilot of',
    apply: () => town.cityPilots.set(city.id, city),
  }),
};

/**
 * Compares role by role and leaves out those that stay the same. An empty string stands for a role
 * without a holder: naming a first reviewer gives one row with an empty `before`. The rows hold
 * account IDs and serve both the preview and the notices after saving.
 */
export const teamEffects = (
  before: CitySetup['team'],
  after: CitySetup['team'],
): NonNullable<CityChangePreview['teamEffects']> =>
  roleKeys
    .filter((role) => before[role] !== after[role])
    .map((role) => ({
      label: roles[role].label,
      before: before[role] ?? '',
      after: after[role] ?? '',
      actions: [...roles[role].actions],
      retained: 'Personal accounts, show teams and grants from elsewhere stay as they are.',
    }));

/** Saves the city as a scene, which members can choose and new shows take their time zone from. */
const keepScene = ({ town, city: { id, setup } }: Working): void =>
  void town.scenes.set(id, { id, name: setup.identity.name, timeZone: setup.geography.timeZone });

/**
 * Each intent checks rights and input first and then returns a plan. Changes to the city belong
 * inside `apply`, because the same code also runs for a preview that may never be confirmed.
 */
export const setupIntents: Intents = {
  save_step(work, sent) {
    const { town, city, rights } = work;
    const step = oneOf(stepIds, sent.step, 'Choose a step of the setup.');
    allow(rights.steps.includes(step));
    const before = setupOf(town, city);
    // The step replaces its own part and leaves the others as they were. `Object` turns a missing
    // entry into an empty one, so the field readers meet an object in any case.
    const setup = { ...before, ...stepValues[step](work, Object(sent.entry)) };
    const reason = requiredText(sent.reason, 'Give a reason for this change.');
    // Refusing a save without a difference matters, as a save costs the city its perspective
    // reviews and an open handoff offer. The digest covers the whole setup, of which just this
    // step can differ.
    if (digest(setup) === digest(before)) refuse(400, 'Nothing differs from the saved step.');
    // `readiness` is the one step whose name is not a key of the setup: its values are held under
    // `capabilities`.
    const valueIn = (held: CitySetup) => (step === 'readiness' ? { capabilities: held.capabilities } : held[step]);
    const label = steps[step].label.toLowerCase();
    return {
      preview: {
        effect: `Saves ${label} for ${nameOf(city)}. Earlier perspective reviews and an open handoff offer no longer count.`,
        step,
        ...(step === 'team'
          ? { teamEffects: teamEffects(before.team, setup.team) }
          : { entry: valueIn(setup), before: valueIn(before) }),
      },
      did: `saved ${label} of`,
      action: `save_${step}`,
      reason,
      apply() {
        // Comes first, because `keepScene` reads the name and time zone from the city and would
        // otherwise store the old ones.
        city.setup = setup;
        // An active city has a scene to keep in line with its setup. Storing one for an inactive
        // city would offer it to members before its activation.
        if (isActive(town, city)) keepScene(work);
        // Here `label` is that of the role and hides the step's label above. Steps other than the
        // team yield no rows and so no notices. A former holder is sent to the list of cities, as
        // the city itself may no longer open for them.
        for (const { label, before: from, after } of teamEffects(before.team, setup.team)) {
          tellOf(work, after, `your role is now “${label}”.`, cityHref(city, 'team'));
          tellOf(work, from, `your role “${label}” has ended.`, '#/work/cities');
        }
      },
    };
  },

  // Acceptance is personal, so not even an administrator can give it for the operator.
  accept_operator({ account, city }) {
    allow(city.setup.team.operator === account.id);
    if (city.acceptedBy === account.id) refuse(400, 'You have accepted this responsibility already.');
    return {
      preview: {
        effect: `You accept responsibility for running ${nameOf(city)}. This is not a price or contract, and grants no extra access.`,
        plan: city.setup.policy.departure,
      },
      did: 'accepted responsibility for',
      // Stores who accepted, not just that somebody did. When the operator changes, the ID no
      // longer matches the team, and the new operator has to accept in turn.
      apply: () => Object.assign(city, { acceptedBy: account.id }),
    };
  },

  review_preview({ town, account, city, rights }, sent) {
    allow(rights.preview);
    const persona = oneOf(personas, sent.persona, 'Choose one of the four perspectives.');
    const basis = basisOf(town, city);
    // The form returns the basis that came with the perspective. If a step was saved in the
    // meantime, the two differ, and the reviewer has to look again.
    if (sent.basis !== basis) refuse(409, 'The setup changed since this perspective was shown.');
    return {
      preview: { effect: `Records that you reviewed the ${spaced(persona)} perspective on the current setup.` },
      did: `reviewed the ${spaced(persona)} perspective of`,
      action: `review_${persona}_perspective`,
      // A second review of the same persona replaces the first. Keeping the basis with it makes it
      // possible to tell later whether the review still fits the setup.
      apply: () => Object.assign(city.reviewed, { [persona]: { basis, by: account.id } }),
    };
  },

  activate(work) {
    const { town, city, rights } = work;
    allow(rights.platform);
    if (isActive(town, city)) refuse(400, 'This pilot is active already.');
    // Checked again here and not just on the page, because a step saved since then may have undone
    // the reviews.
    if (!checklistOf(town, city).ready) refuse(400, 'Complete every step of the checklist first.');
    return {
      preview: {
        effect: `${nameOf(city)} becomes a scene that signed-in members can choose, and approved organizers can start shows in it. The public site lists none of them.`,
      },
      did: 'activated the private pilot of',
      // Storing the scene is the whole change to the town; the setup stays as it was reviewed.
      apply() {
        keepScene(work);
        // The set gives a person one notice, however many roles they hold: with June in three
        // roles, Wes in two and Noor in one, three notices go out.
        for (const holder of new Set(Object.values(city.setup.team)))
          tellOf(work, holder, 'the private pilot is active.', cityHref(city));
      },
    };
  },
};
