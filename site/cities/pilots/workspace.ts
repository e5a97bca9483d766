/** One city's header and tabs, its overview with the checklist, and what an organizer sees of it. */
import { path } from '../../kit/answers.ts';
import { input, longChoice } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isWide } from '../../kit/page/wide-folds.ts';
import { nextStep, steps } from '../../kit/parts/steps.ts';
import {
  deskHead,
  dotted,
  facts,
  fold,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  stack,
  tabs,
  toned,
  wide,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CityPilot, CitySetupStep, OrganizerCity, TeamCity } from '../../records/city-records.ts';
import { bullets, cityForm, cityHref, indexHref, intentButton, line } from './city-parts.ts';

export const mayHandOver = ({ rights, entry }: TeamCity, viewer: string): boolean =>
  rights.platform || entry.team.operator === viewer;

const accessOf = (city: CityPilot, viewer: string): string => {
  if (city.organizerOnly) return 'Organizer';
  if (city.rights.platform) return 'Platform administrator';
  const held = Object.keys(city.team).filter((role) => city.team[role]?.id === viewer);
  return held.map((role) => city.teamLabels[role] ?? role).join(' / ') || 'City team';
};

const cityTabs = (city: TeamCity, section: string, viewer: string): Markup => {
  const { onboard, eligibility, preview, report } = city.rights;
  const all = [
    ['', 'Setup', true],
    ['onboarding', 'Organizer intake', onboard || eligibility],
    ['preview', 'Perspectives', preview],
    ['report', 'Reporting', report],
    ['handoff', 'Handoff & export', mayHandOver(city, viewer)],
  ] as const;
  const current = all.some(([key]) => key === section) ? section : '';
  return tabs(
    'City workspace',
    all.flatMap(([key, label, isShown]) =>
      isShown ? { href: cityHref(city.id, key), label, current: key === current } : [],
    ),
    { attributes: html`data-specialist-nav` },
  );
};

/** Whether members can choose the city is said where its setup begins and where that is decided. */
const saysState = ({ organizerOnly }: CityPilot, section: string): boolean =>
  organizerOnly || section === '' || section === 'readiness';

export const cityHeader = (city: CityPilot, section: string, viewer: string): Markup => {
  const { identity, geography } = city.entry;
  const title = identity.title || identity.name || 'City setup';
  const parts = [
    deskHead({
      back: { href: indexHref, label: 'Back to cities' },
      title,
      line: dotted(
        !title.includes(identity.name) && identity.name,
        geography.timeZone && eventLocalTimeLabel(geography.timeZone),
        html`<span class="phone-sr-only">Your access: </span>${accessOf(city, viewer)}`,
      ),
    }),
    saysState(city, section) && hint(city.notice),
    !city.organizerOnly && cityTabs(city, section, viewer),
  ];
  return stack(parts);
};

export const ownerOf = ({ team }: TeamCity, { owner }: CitySetupStep): string | undefined => {
  const name = Object.values(team).find((person) => person?.id === owner)?.name;
  return name && `Owner: ${name}`;
};

const toResolve = ({ missing }: CitySetupStep): string => `${missing.length} to resolve`;

const neighbour = ({ id }: TeamCity, sign: string, direction: string, to: CitySetupStep | undefined): Markup =>
  linkButton(cityHref(id, to?.id), sign, {
    className: 'icon',
    attributes: to
      ? html`aria-label="${direction} step, ${to.label}"`
      : html`aria-label="${direction}: setup overview"`,
  });

/** The checklist beside a page of the setup. Where there is no room beside it, it is a picker above. */
export const withChecklist = (city: TeamCity, current: string, page: Value): Markup => {
  const list = city.checklist.steps;
  const at = list.findIndex(({ id }) => id === current);
  const complete = `${list.filter((step) => step.complete).length} of ${list.length} complete`;
  const rail = steps(
    'Setup checklist',
    list.map((step) => ({
      href: cityHref(city.id, step.id),
      label: step.label,
      // The tick says it to those who see it, and the step's own page names the owner.
      line: html`<span class="${step.complete && 'sr-only'}">${step.complete ? 'Complete' : toResolve(step)} <span class="city-owner">${ownerOf(city, step)}</span></span>`,
      tone: step.complete ? 'good' : 'attention',
      current: step.id === current,
      attributes: html`data-complete="${String(step.complete)}"`,
    })),
  );
  const isStep = at >= 0;
  return html`<div class="city-setup">
    <div class="city-steps">
      ${isStep && neighbour(city, '←', 'Previous', list[at - 1])}
      ${fold(isStep ? `Step ${at + 1} of ${list.length}` : 'Setup checklist', rail, {
        due: isStep ? list[at]?.complete && toned('good', 'Complete') : complete,
        boxed: true,
        open: isWide(),
        attributes: html`data-open-when-wide`,
      })}
      ${isStep && neighbour(city, '→', 'Next', list[at + 1])}
    </div>
    ${stack(page)}
  </div>`;
};

/** The first open step, of those that the viewer may edit if there is one. */
const nextOpenStep = ({ id, rights, checklist }: TeamCity): Markup | undefined => {
  const open = checklist.steps.filter(({ complete }) => !complete);
  const step = open.find((one) => rights.steps.includes(one.id)) ?? open[0];
  if (step)
    return nextStep({
      eyebrow: open.length > 1 ? `Next of ${open.length} open steps` : 'The one open step',
      title: step.label,
      body: bullets(step.missing),
      actions: linkButton(cityHref(id, step.id), `Open ${step.label.toLowerCase()}`, { kind: 'primary' }),
    });
  return checklist.ready
    ? nextStep({
        eyebrow: 'All steps are complete',
        title: 'Activate the private pilot',
        actions: linkButton(cityHref(id, 'readiness'), 'Open launch readiness', { kind: 'primary' }),
      })
    : undefined;
};

const buildShow = ({ rights, venues }: CityPilot): Markup =>
  rights.showCreate
    ? panel('Build a show', [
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
      ])
    : hint(html`<strong>Build a show</strong><br>
        New show creation needs an active private pilot and explicit city-scoped creator access. Existing assigned shows stay in their current workflows.`);

export const overview = (city: TeamCity): Markup =>
  withChecklist(city, '', [
    nextOpenStep(city),
    fold(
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
      { boxed: true },
    ),
    buildShow(city),
  ]);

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
