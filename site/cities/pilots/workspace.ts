/** One city's header and tabs, its overview with the checklist, and the organizers' view of it. */
import { path } from '../../kit/answers.ts';
import { input, longChoice } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { steps } from '../../kit/parts/steps.ts';
import {
  deskHead,
  dotted,
  facts,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  stack,
  tabs,
  wide,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CityPilot, CitySetupStep, OrganizerCity, TeamCity } from '../../records/city-records.ts';
import { cityForm, cityHref, indexHref, intentButton, line } from './city-parts.ts';

/**
 * Draws the frame around one city: a header with the viewer's access, tabs limited by rights, and
 * the setup checklist beside a page. Rights arrive with the city record and are only read here, to
 * decide what is shown. Team members get `overview` or a step page, both wrapped by
 * `withChecklist`; organizers get `organizerView`, which has no tabs or checklist. `buildShow` is
 * shared by the two sides.
 */
export const mayHandOver = ({ rights, entry }: TeamCity, viewer: string): boolean =>
  rights.platform || entry.team.operator === viewer;

/**
 * The first match wins, so an organizer's view reads "Organizer" whatever rights come with it.
 * Otherwise the viewer's roles are joined: someone holding two sees both labels with a slash
 * between. No role gives an empty string, which falls back to "City team".
 */
const accessOf = (city: CityPilot, viewer: string): string => {
  if (city.organizerOnly) return 'Organizer';
  if (city.rights.platform) return 'Platform administrator';
  const held = Object.keys(city.team).filter((role) => city.team[role]?.id === viewer);
  return held.map((role) => city.teamLabels[role] ?? role).join(' / ') || 'City team';
};

const cityTabs = (city: TeamCity, section: string, viewer: string): Markup => {
  // Organizer intake opens with either of two rights, onboarding or eligibility. Handoff has no
  // flag here and depends on `mayHandOver`, so an operator sees it without platform rights.
  const { onboard, eligibility, preview, report } = city.rights;
  const all = [
    ['', 'Setup', true],
    ['onboarding', 'Organizer intake', onboard || eligibility],
    ['preview', 'Perspectives', preview],
    ['report', 'Reporting', report],
    ['handoff', 'Handoff & export', mayHandOver(city, viewer)],
  ] as const;
  // A step id such as `policy` is not a tab key, so it falls back to the empty key and marks
  // "Setup". The search covers hidden tabs as well: a section whose tab is not shown leaves no tab
  // marked, instead of marking "Setup" wrongly.
  const current = all.some(([key]) => key === section) ? section : '';
  return tabs(
    'City workspace',
    all.flatMap(([key, label, isShown]) =>
      isShown ? { href: cityHref(city.id, key), label, current: key === current } : [],
    ),
    { attributes: html`data-specialist-nav` },
  );
};

/**
 * The heading takes the branded title, then the plain name, then "City setup", so a city that has
 * just been started still has one. The check of `organizerOnly` also narrows the type, as
 * `cityTabs` accepts a `TeamCity` alone.
 */
export const cityHeader = (city: CityPilot, section: string, viewer: string): Markup => {
  const { identity, geography } = city.entry;
  return stack([
    deskHead({
      back: { href: indexHref, label: 'Back to cities' },
      title: identity.title || identity.name || 'City setup',
      line: dotted(
        identity.name && `City: ${identity.name}`,
        `Your access: ${accessOf(city, viewer)}`,
        geography.timeZone && `Time zone: ${eventLocalTimeLabel(geography.timeZone)}`,
      ),
      attributes: html`data-way-out`,
    }),
    hint(city.notice),
    !city.organizerOnly && cityTabs(city, section, viewer),
  ]);
};

/**
 * The step stores its owner as a person's id, which is looked up among the team's current holders.
 * Vacant roles are passed over, and an id that no longer holds a role reads "Not assigned".
 */
export const ownerOf = ({ team }: TeamCity, { owner }: CitySetupStep): string =>
  `Owner: ${Object.values(team).find((person) => person?.id === owner)?.name ?? 'Not assigned'}`;

/** Puts the checklist beside a page of the setup, or above it on narrow screens. */
export const withChecklist = (city: TeamCity, current: string, page: Value): Markup =>
  html`<div class="city-setup">${steps(
    'Setup checklist',
    city.checklist.steps.map((step) => ({
      href: cityHref(city.id, step.id),
      label: step.label,
      line: html`${step.complete ? 'Complete' : `${step.missing.length} to resolve`} <span class="city-owner">${ownerOf(city, step)}</span>`,
      tone: step.complete ? 'good' : 'attention',
      current: step.id === current,
      attributes: html`data-complete="${String(step.complete)}"`,
    })),
  )}${stack(page)}</div>`;

/**
 * Without `showCreate` the panel stays and explains what is needed, so the page does not change
 * shape. The venue is optional and its first choice sends an empty value. The form's key `show`
 * has a handler of its own in the room, apart from the general one for city forms.
 */
const buildShow = ({ rights, venues }: CityPilot): Markup =>
  panel(
    'Build a show',
    rights.showCreate
      ? [
          hint(
            'Create the same private Show Sheet everyone uses. Phase 1 guides the proposal and date request; Work holds its tasks.',
          ),
          cityForm(
            'show',
            formGrid([
              wide(line('title', 'Working show name')),
              input('date', 'Preferred date', '', 'date'),
              longChoice('venueId', 'Preferred venue / optional', [
                ['', 'Not chosen'],
                ...venues.map(({ id, name }) => [id, name] as const),
              ]),
            ]),
            intentButton('show', 'Create draft & open Phase 1'),
          ),
        ]
      : hint(
          'New show creation needs an active private pilot and explicit city-scoped creator access. Existing assigned shows stay in their current workflows.',
        ),
  );

/**
 * Passes an empty current step, so the checklist marks none of the steps as the one being viewed.
 */
export const overview = (city: TeamCity): Markup =>
  withChecklist(city, '', [
    panel(
      'Three separate access levels',
      facts([
        [
          'Platform',
          'Approves teams, private pilot activation, independent eligibility decisions and final operator transfer.',
        ],
        [
          'This city',
          'Only the explicit capabilities shown on its team. Affiliation or a public badge alone grants nothing.',
        ],
        [
          'Specific shows',
          'Assigned Show Sheet, phase and task work. Personal accounts, private cases and unrelated shows stay separate.',
        ],
      ]),
    ),
    buildShow(city),
  ]);

/**
 * The sheet and phase links carry the show's id, while the work link leads to the general list of
 * assignments. A show without a date is still listed, with "Date not set".
 */
export const organizerView = (city: OrganizerCity): Value => [
  buildShow(city),
  panel(
    'Your assigned shows',
    recordList(
      city.shows.map(({ id, title, date }) =>
        recordRow({
          title,
          line: dayLabel(date, { empty: 'Date not set' }),
          actions: [
            linkButton(path`#/work/show/${id}/sheet`, 'Show Sheet', { small: true }),
            linkButton(path`#/production/${id}/proposal`, 'Phases', { small: true }),
            linkButton('#/work/assignments', 'Work', { small: true }),
          ],
        }),
      ),
      { empty: 'No show drafts or assignments yet. Start a private proposal above when your city access is approved.' },
    ),
  ),
];
