/** The fields for the brief of volunteer and street-team work, and the function that reads them. */

import { area, box, input, selectField } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fold, formGrid, hint, hinted } from '../../kit/parts.ts';
import type { VolunteerPreparation } from '../../records/shift-records.ts';

/**
 * The keys are the stored values. `custom`, `unknown` and `all_ages` are also named in the rule
 * that ties the details field to this choice, so renaming one means changing it there too.
 */
const ages = {
  unknown: 'Not confirmed',
  all_ages: 'All ages',
  '18+': '18+',
  '21+': '21+',
  custom: 'Specific requirement / guardian policy',
};

/**
 * Each key is at once a property of the brief, the part of the field name after `prep:` and an
 * entry in `texts`. A key added here is therefore drawn as well as read back.
 */
const demands = {
  physical: 'Physical tasks / requirements',
  accessibility: 'Accessibility / arrangements and contact',
  training: 'Training / instructions',
  breaks: 'Breaks · actual policy',
  supplies: 'Supplies / who provides them',
  target: 'Distribution target · street team',
};

/**
 * The text properties that are read back. A name listed here needs a field with the `prep:` prefix
 * in the form below. The two approvals are missing on purpose, because they are checkboxes and are
 * read by presence.
 */
const texts = [
  ...['agePolicy', 'ageDetails', ...Object.keys(demands)],
  ...['route', 'routeSource', 'flyerUrl', 'flyerVersion', 'benefitRewardId'],
];

/** The brief is only stored if its checkbox is ticked. */
const ofBrief = chooses('prepEnabled');
const longText = html`maxlength="2000" ${ofBrief}`;

interface BriefOptions {
  enabled?: boolean;
  rewards?: readonly { id: string; name: string }[];
}

/**
 * Without `enabled`, the checkbox follows whether there is a brief. A caller can pass it to offer
 * a ticked, empty brief.
 */
export const volunteerPreparationFields = (
  given: VolunteerPreparation | null | undefined,
  { enabled = Boolean(given), rewards = [] }: BriefOptions = {},
): Markup => {
  // An empty brief lets each field read undefined instead of needing its own check for null.
  const brief: Partial<VolunteerPreparation> = given ?? {};
  const { benefitRewardId = '', benefitSnapshot } = brief;
  // A map, so that the check below can look up the chosen id. The empty id comes first and stands
  // for no benefit. If the brief holds r9 and the rewards do not, r9 is added last, under its
  // snapshot name or else under the id itself.
  const benefits = new Map([['', 'None / not benefit-only'], ...rewards.map(({ id, name }) => [id, name] as const)]);
  // A benefit that is no longer offered stays chosen until the member chooses another.
  if (!benefits.has(benefitRewardId)) benefits.set(benefitRewardId, benefitSnapshot?.name ?? benefitRewardId);
  const route = fold('Approved street route & flyer', [
    hint('Exact route is shared with allocated workers and current staffing leads. No tracking is collected.'),
    area('prep:route', 'Approved route / exact meeting point', brief.route, longText),
    input('prep:routeSource', 'Who approved this route / source', brief.routeSource, 'text', longText),
    box(
      'prep:routeApproved',
      'The route / meeting point is approved for this task',
      'true',
      brief.routeApproved,
      ofBrief,
    ),
    formGrid([
      input('prep:flyerUrl', 'Approved flyer · site asset or HTTPS link', brief.flyerUrl, 'text', longText),
      input('prep:flyerVersion', 'Flyer version / label', brief.flyerVersion, 'text', longText),
    ]),
    box(
      'prep:flyerApproved',
      'This exact flyer version is approved for distribution',
      'true',
      brief.flyerApproved,
      ofBrief,
    ),
  ]);
  // The route part is built above and nested here as a fold of its own. It stays closed unless
  // opened, while this outer one starts open.
  return fold(
    'Volunteer / street-team brief',
    [
      box('prepEnabled', 'Use the structured task brief · required facts before publishing', 'true', enabled),
      hint(
        'State actual requirements. Use “None required” only when that is true. A crew interest does not verify a qualification.',
      ),
      formGrid(
        [
          selectField('prep:agePolicy', 'Age requirement', Object.entries(ages), brief.agePolicy ?? 'unknown', {
            attributes: ofBrief,
          }),
          // Applicants read no details beside "Not confirmed" and "All ages".
          input(
            'prep:ageDetails',
            'Age / guardian details',
            brief.ageDetails,
            'text',
            html`maxlength="2000" ${chooses('prep:agePolicy', 'custom', 'unknown', 'all_ages')}`,
          ),
          Object.entries(demands).map(([name, label]) =>
            area(`prep:${name}`, label, brief[name as keyof typeof demands], longText),
          ),
        ],
        { columns: 2, className: 'short-areas' },
      ),
      route,
      hinted(
        selectField('prep:benefitRewardId', 'Funded benefit · for benefit-only work', [...benefits], benefitRewardId, {
          attributes: ofBrief,
        }),
        'A task claim is not entry or a benefit. Benefit-only coverage needs an actual confirmed reservation for this worker, using the existing benefit system.',
      ),
    ],
    { open: true, boxed: true },
  );
};

/**
 * Without a tick at `prepEnabled` the result is null, whatever the other fields hold, so unticking
 * it drops the brief on the next save.
 */
export const readVolunteerPreparation = (data: FormData): VolunteerPreparation | null => {
  if (!data.has('prepEnabled')) return null;
  // The prefix keeps these names apart from the other fields of the same form. It is taken off
  // again in the result, so `prep:route` becomes `route`.
  const typed = textsOf(data, ...texts.map((name) => `prep:${name}`));
  // An unticked checkbox is absent from the form data, so presence alone gives the approvals. The
  // cast checks nothing, and the benefit's snapshot is not part of what is returned.
  return {
    schema: 1,
    ...Object.fromEntries(texts.map((name) => [name, typed[`prep:${name}`]])),
    routeApproved: data.has('prep:routeApproved'),
    flyerApproved: data.has('prep:flyerApproved'),
  } as VolunteerPreparation;
};
