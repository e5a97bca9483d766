/** The seven steps of a city's setup: the text of each page, its fields, and how they are read into a value. */
import { checked, input, longChoice, type PickerItem } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { typedLines } from '../../kit/forms/typed-lists.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  fieldset,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  sectionHead,
  stack,
  stamp,
  wide,
} from '../../kit/parts.ts';
import type { CityBrand, CityStepId, TeamCity } from '../../records/city-records.ts';
import { houseAssets, personas } from '../shared/city-choices.ts';
import { bullets, cityForm, cityHref, intentButton, inWords, keyLabel, line, passage } from './city-parts.ts';
import { changeRows, referenceRows, referencesIn } from './references.ts';
import { ownerOf, withChecklist } from './workspace.ts';

/**
 * Holds a table with one entry for each setup step, and the code that turns an entry into a page
 * and a submitted form back into a value. `stepPage` draws the step's fields inside a shared form
 * beside the checklist, and `entryOf` later reads them with the same step's `entry`. The two
 * halves meet only through field names, so a renamed field must change in both. `bindSteps` then
 * adds the live behaviour to the drawn page: row buttons and the brand demo.
 */
interface Step {
  introduction: string;
  fields(city: TeamCity): Value;
  /**
   * Gets the form as well as its data because reference rows are read from their elements, and the
   * city because the team's roles come from it.
   */
  entry(data: FormData, form: HTMLFormElement, city: TeamCity): object;
  /** Shown below the form, even to members who may not edit the step. */
  after?(city: TeamCity, viewer: string): Value;
}

/**
 * Shared by the first drawing and the live update, so the demo shows the same text when the title
 * is empty.
 */
const untitled = 'Your local title';

/**
 * `bindSteps` finds this block and its two texts by their data attributes. Only the accent, title
 * and description follow the typing; the picture stays as drawn, from the saved art mode and
 * asset.
 */
const brandDemo = ({ accent, title, description, artMode, artAsset }: CityBrand): Markup =>
  html`<div class="city-brand" data-city-brand style="--city-accent: ${accent}">
    <div><strong data-brand-title>${title || untitled}</strong><p data-brand-description>${description}</p></div>
    ${artMode === 'house_art' && artAsset && html`<img src="${artAsset}" alt="Approved K.X house artwork">`}
  </div>`;

/**
 * Once an operator is set, that person is the sole choice, so this menu cannot change or clear the
 * role. While the role is vacant, and for other roles at any time, the list is "Not assigned" plus
 * the city's people. An operator id without a matching team record is kept under the fallback
 * label.
 */
const roleChoices = ({ entry, team, people }: TeamCity, role: string): PickerItem[] =>
  role === 'operator' && entry.team.operator
    ? [[entry.team.operator, team.operator?.name ?? 'Current operator / handoff required']]
    : [['', 'Not assigned'], ...people.map(({ id, name, username }) => [id, `${name} / @${username}`] as const)];

const policyTexts = {
  onboarding: 'Organizer onboarding / exactly what to do',
  eligibility: 'Neutral eligibility criteria',
  moderation: 'Local policy triage / what stays with platform review',
  escalation: 'Escalation steps and fallback',
  departure: 'Departure, continuity and handoff plan',
};

/**
 * Used for both drawing and reading, so a policy text added above is shown and saved without
 * further changes here.
 */
const policyNames = Object.keys(policyTexts) as (keyof typeof policyTexts)[];

const steps: Record<CityStepId, Step> = {
  identity: {
    introduction: 'Set the local title and an intentional art treatment on the shared K.X core.',
    fields: ({ entry: { identity } }) => [
      formGrid([
        line('name', 'City name', identity.name),
        line('slug', 'Stable city slug', identity.slug),
        wide(line('title', 'Branded title', identity.title)),
        passage('description', 'Short local introduction', identity.description),
        input('accent', 'Readable accent', identity.accent, 'color'),
        longChoice(
          'artMode',
          'Art module',
          [
            ['', 'Choose'],
            ['text_only', 'Intentional title-only'],
            ['house_art', 'Approved K.X house art'],
          ],
          identity.artMode,
        ),
        longChoice(
          'artAsset',
          'Approved house asset',
          [['', 'No image'], ...Object.entries(houseAssets)],
          identity.artAsset,
        ),
        line('artCredit', 'Visible art credit', identity.artCredit),
      ]),
      brandDemo(identity),
    ],
    // These names must match the fields above; one left out would be drawn but missing from the
    // value.
    entry: (data) =>
      textsOf(data, 'name', 'slug', 'title', 'description', 'accent', 'artMode', 'artAsset', 'artCredit'),
  },

  geography: {
    introduction: 'Name the exact municipalities/areas. Confirm the time zone; no radius is guessed.',
    // Lists are edited as text with one entry to a line: two areas become two lines, and
    // `typedLines` makes a list of them again on reading.
    fields: ({ entry: { geography } }) => [
      passage('municipalities', 'Municipalities / one per line', geography.municipalities.join('\n')),
      passage('areas', 'Other approved named areas / one per line', geography.areas.join('\n')),
      line('timeZone', 'IANA time zone', geography.timeZone),
      checked('approved', 'These named boundaries were explicitly approved; no guessed radius.', geography.approved),
    ],
    // A browser leaves an unticked checkbox out of the form data, so the presence of `approved`
    // gives the boolean.
    entry(data) {
      const { municipalities, areas, timeZone } = textsOf(data, 'municipalities', 'areas', 'timeZone');
      return {
        municipalities: typedLines(municipalities),
        areas: typedLines(areas),
        timeZone,
        approved: data.has('approved'),
      };
    },
  },

  team: {
    introduction:
      'Platform admins approve the exact city capabilities listed below. These roles never own members or grant global administration.',
    // The menus are drawn from the keys of `teamLabels`, but `entry` reads the keys of
    // `teamActions`. The two records must therefore name the same roles, or a choice would be
    // shown and not read.
    fields: (city) => [
      hint(
        'The current operator changes through Handoff & export: replacement accepts, then a platform admin confirms. This menu handles initial setup and the other named responsibilities.',
      ),
      formGrid(
        Object.entries(city.teamLabels).map(([role, label]) =>
          longChoice(role, label, roleChoices(city, role), city.entry.team[role]),
        ),
      ),
      foldList(
        Object.entries(city.teamActions).map(([role, granted]) =>
          fold(
            `${city.teamLabels[role] ?? role} capabilities`,
            granted.length
              ? bullets(granted.map(inWords))
              : hint('Must already have platform authority; none is granted here.'),
          ),
        ),
      ),
    ],
    entry: (data, _, { teamActions }) => textsOf(data, ...Object.keys(teamActions)),
    // Appears just for the person who is set as operator and has not accepted yet. Acceptance is a
    // form of its own, apart from saving the step.
    after: ({ entry, operatorAccepted }, viewer) =>
      entry.team.operator === viewer &&
      !operatorAccepted &&
      cityForm(
        'operator',
        html`<p>Read the local operational policy and departure plan. This accepts responsibility, not pricing or a contract, and grants no extra access.</p>`,
        intentButton('accept_operator', 'Review operator responsibility'),
        { boxed: true },
      ),
  },

  sources: {
    introduction: 'Record who maintains each reference. This registry does not pretend a provider is connected.',
    fields: (city) => referenceRows(city, 'sources'),
    // The fields carry row numbers such as `label.0`, so they are gathered row by row from the
    // form instead of by name from its data.
    entry: (_, form) => referencesIn(form),
  },

  policy: {
    introduction:
      'Write usable instructions. Competing promoters follow the same criteria; a decline/revocation needs independent platform review.',
    fields: ({ entry: { policy } }) => [
      policyNames.map((name) => passage(name, policyTexts[name], policy[name])),
      checked(
        'neutral',
        'Competing promoters receive the same eligibility. No exclusivity, hidden paid ranking or ownership of people.',
        policy.neutral,
      ),
    ],
    // `neutral` is read by presence, as it is a checkbox and not one of the policy texts.
    entry: (data) => ({ ...textsOf(data, ...policyNames), neutral: data.has('neutral') }),
  },

  resources: {
    introduction:
      'Keep public guidance sourced, credited and current. Private SOPs and personal contact data do not belong here.',
    fields: (city) => referenceRows(city, 'resources'),
    entry: (_, form) => referencesIn(form),
  },

  readiness: {
    introduction:
      'Review all four perspectives against the current setup before a platform admin activates private operations.',
    fields: ({ capabilityOptions, entry, commercial }) => [
      fieldset(
        'Defined operational/service capabilities',
        html`<div class="city-capabilities">${capabilityOptions.map(
          (key) =>
            html`<label class="checkbox-line"><input type="checkbox" name="capabilities" value="${key}" ${entry.capabilities.includes(key) && html`checked`}>${keyLabel(key)}</label>`,
        )}</div>`,
      ),
      html`<div><p><strong>Price: not approved · Contract: not approved</strong></p>${hint(commercial.explanation)}</div>`,
    ],
    // The checkboxes share one name, so `getAll` is needed: `get` would return the first ticked
    // one alone. With none ticked the list is empty.
    entry: (data) => ({ capabilities: data.getAll('capabilities') }),
    // The preview links are shown whatever the viewer's rights. The activation form needs platform
    // rights, and its button stays disabled until the checklist is ready.
    after: ({ id, rights, checklist }) => [
      actions(
        personas.map((persona) =>
          linkButton(`${cityHref(id, 'preview')}?as=${persona}`, keyLabel(`${persona} preview`), { small: true }),
        ),
      ),
      rights.platform
        ? cityForm(
            'activate',
            html`<p>Activation enables this private pilot only. Public browsing stays Morvane-only.</p>`,
            intentButton('activate', 'Review private activation', { disabled: !checklist.ready }),
            { boxed: true },
          )
        : hint('A platform admin performs the explicit activation after current checks are complete.'),
    ],
  },
};

/**
 * Looks at the table's own keys, so a section from an address such as `toString` is not taken for
 * a step.
 */
export const isStep = (section: string): section is CityStepId => Object.hasOwn(steps, section);

/**
 * An id that is not a step yields an empty object instead of an error.
 */
export const entryOf = (id: string, form: HTMLFormElement, data: FormData, city: TeamCity): object =>
  isStep(id) ? steps[id].entry(data, form, city) : {};

export const stepPage = (city: TeamCity, id: CityStepId, viewer: string): Markup => {
  const { introduction, fields, after } = steps[id];
  // If the city's checklist lacks this step, the page area stays empty and the checklist is still
  // drawn.
  const step = city.checklist.steps.find((one) => one.id === id);
  // The right to edit is decided for each step by `rights.steps`; without it the fields are not
  // drawn at all. The form adds a reason to whatever the step asks for, and the steps' `entry`
  // methods do not include it in their value.
  return withChecklist(
    city,
    id,
    step && [
      stack(
        [
          sectionHead(step.label, { actions: step.complete && stamp('complete', 'Current step complete') }),
          hint(introduction),
          hint(ownerOf(city, step)),
        ],
        { gap: 'tight' },
      ),
      !step.complete && note('warning', bullets(step.missing), { title: 'To resolve' }),
      city.rights.steps.includes(id)
        ? cityForm(
            'step',
            [
              fields(city),
              line('reason', 'Reason / no credentials or private case contents', '', 'Give a reason for this change.'),
            ],
            intentButton('save_step', `Review ${step.label.toLowerCase()}`),
            { id, boxed: true },
          )
        : panel('Read-only step', hint('This step is outside your current city authority.'), { level: 3 }),
      after?.(city, viewer),
    ],
  );
};

/** Binds the reference rows and the brand demo of a page. */
export const bindSteps = (page: HTMLElement): void => {
  // Bound to the page, so buttons in rows added later work too. It stands before the early return
  // below because the steps with reference rows have no brand demo.
  page.addEventListener('click', ({ target }) => changeRows(target as Element));
  const demo = page.querySelector<HTMLElement>('[data-city-brand]');
  const form = demo?.closest('form');
  if (!demo || !form) return;
  const follow = (): void => {
    // Reads the fields afresh at each input, so no copy of the title or accent has to be kept in
    // step.
    const { accent, title, description } = textsOf(new FormData(form), 'accent', 'title', 'description');
    demo.style.setProperty('--city-accent', accent);
    // `replaceChildren` inserts a string as text, so markup typed into the title is shown
    // literally.
    demo.querySelector('[data-brand-title]')?.replaceChildren(title || untitled);
    demo.querySelector('[data-brand-description]')?.replaceChildren(description);
  };
  page.addEventListener('input', follow);
  // Runs once at binding, so the demo agrees with the fields before the first input.
  follow();
};
