/** The three staff pages with the defaults that new shows are planned from. Each saves its whole record at once. */

import { apiError } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  deskHead,
  fieldGroup,
  fold,
  foldList,
  formGrid,
  hint,
  recordList,
  recordRow,
  section,
  submitButton,
} from '../../kit/parts.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type {
  PresetsView,
  RulesView,
  ShowPreset,
  TemplateRow,
  TemplatesView,
} from '../../records/work-page-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { crewRoles, offsetRange, ruleFields } from '../shared/planning-defaults.ts';
import { workNav } from '../shared/work-nav.ts';
import { workForm } from '../workspace/work-markup.ts';
import type { DrawPage, WorkForm, WorkPage } from '../workspace/work-page.ts';
import { bindSchedules, scheduleFields } from './schedule-rows.ts';
import { templateRows, templateText } from './template-lines.ts';
import './defaults-pages.css';

interface Defaults<View> {
  /** The kind of its form, and the end of its path. */
  kind: string;
  title: string;
  line: string;
  save: string;
  /** What the record says, for whoever only reads it: the form is then folded below. */
  shown?(view: View): Value;
  fields(view: View): Value;
  read(data: FormData, view: View): object;
  mount?: WorkPage['mount'];
  fieldOf?: WorkForm['fieldOf'];
}

const defaultsPage =
  <View>({ kind, title, line, save, shown, fields, read, mount, fieldOf }: Defaults<View>): DrawPage<View> =>
  (view, { api, state }) => {
    const form = workForm(kind, fields(view), submitButton(save), { boxed: !shown });
    return {
      ...(mount && { mount }),
      body: [
        deskHead({ title, line }),
        workNav(state.session),
        shown?.(view),
        html`<div class="work-defaults">${shown ? fold('Edit the schedules', form, { boxed: true }) : form}</div>`,
      ],
      forms: {
        [kind]: {
          ...(fieldOf && { fieldOf }),
          async send(_, data) {
            const address = `/workspace/${kind}`;
            const sent = read(data, view);
            // The record has no revision, and all of it is sent: a colleague's save must not be undone unseen.
            if (JSON.stringify(await api(address)) !== JSON.stringify(view))
              throw apiError('Nothing was saved. This was changed elsewhere meanwhile.', 409);
            return api(address, 'PUT', sent);
          },
        },
      },
    };
  };

const presetFold = (id: string, { name, roles, offsets }: ShowPreset, phases: PresetsView['phases']): Markup => {
  const range = html`min="${offsetRange.min}" max="${offsetRange.max}" step="1"`;
  const role = (key: string): Markup =>
    html`<label class="checkbox-line"><input type="checkbox" name="${id}-roles" value="${key}" ${roles.includes(key) && html`checked`}>${crewRoleName(key)}</label>`;
  return fold(
    html`<h2>${name}</h2>`,
    [
      html`<h3>Crew suggestions</h3><div class="work-preset-roles">${crewRoles.map(role)}</div><h3>Phase offsets</h3>`,
      hint('Use days relative to the show date. Leave a field blank to use the standard SOP timeline.'),
      formGrid(
        phases.map((phase) => input(`${id}-${phase.id}`, phase.title, offsets[phase.id], 'number', range)),
        { columns: 3, short: true },
      ),
    ],
    { open: id === 'normal' },
  );
};

export const presetsPage = defaultsPage<PresetsView>({
  kind: 'presets',
  title: 'Show Presets',
  line: 'Set crew suggestions and phase deadlines for new shows.',
  save: 'Save show presets',
  fields: ({ presets, phases }) =>
    foldList(Object.entries(presets).map(([id, preset]) => presetFold(id, preset, phases))),
  read(data, { presets, phases }) {
    const entered = (id: string) => ({
      roles: data.getAll(`${id}-roles`),
      offsets: Object.fromEntries(phases.map((phase) => [phase.id, data.get(`${id}-${phase.id}`)])),
    });
    return { presets: Object.fromEntries(Object.keys(presets).map((id) => [id, entered(id)])) };
  },
});

type RuleField = (typeof ruleFields)[number];

export const rulesPage = defaultsPage<RulesView>({
  kind: 'guide-rules',
  title: 'Promoter Rules',
  line: 'SOP defaults, editable by K.X administrators. Changing a rule requires affected reports to be reviewed again.',
  save: 'Save rules',
  fields: ({ rules }) => {
    const field = ([rule, label, most]: RuleField, kind = ''): Markup =>
      html`<label><span>${kind && html`<span class="sr-only">${kind} / </span>`}${capitalised(label.slice(kind ? kind.length + 3 : 0))}</span><input type="number" name="${rule}" value="${rules[rule]}" required min="1" max="${most}" step="1"></label>`;
    const kinds = Map.groupBy(ruleFields, ([, label]) => / \/ m(in|ax)imum /.test(label) && label.split(' / ')[0]);
    return [...kinds].map(([kind, fields]) =>
      fieldGroup(
        kind || 'Lineup and guests',
        fields.map((one) => field(one, kind || '')),
        { short: true },
      ),
    );
  },
  read: (data) => ({ rules: Object.fromEntries(data) }),
  fieldOf(message, form) {
    const entered = (rule: string) => Number((form.elements.namedItem(rule) as HTMLInputElement).value);
    if (message.startsWith('A day fest')) return 'dayMax';
    if (!message.startsWith('A minimum')) return undefined;
    return entered('normalMin') > entered('normalMax') ? 'normalMin' : 'nightMin';
  },
});

const schedule = html`maxlength="12000" rows="9" spellcheck="false"`;

const daysFromShow = (offset: number): string => {
  if (!offset) return 'On the day of the show';
  return `${counted(Math.abs(offset), 'day')} ${offset < 0 ? 'before' : 'after'}`;
};

const scheduleRows = (title: string, rows: readonly TemplateRow[]): Markup =>
  section(
    title,
    recordList(
      rows.map(([task, offset]) => recordRow({ title: task, due: daysFromShow(offset) })),
      { empty: 'No tasks yet.' },
    ),
  );

export const templatesPage = defaultsPage<TemplatesView>({
  kind: 'templates',
  title: 'Promotion Templates',
  line: 'Reusable schedules, counted back from the show date.',
  save: 'Save templates',
  shown: ({ templates }) =>
    html`<div class="work-schedules">${[
      scheduleRows('Standard schedule', templates.standard),
      scheduleRows('Late announcement schedule', templates.short),
    ]}</div>`,
  fields: ({ templates }) => [
    hint('0 is the day of the show, and -1 the day after it.'),
    html`<div class="work-schedules">${[
      scheduleFields('standard', 'Standard schedule', templates.standard),
      scheduleFields('short', 'Late announcement schedule', templates.short),
    ]}</div>`,
    fold('Edit as text', [
      hint(
        'One task per line: day offset | title. Negative days are before the show. Applying a template keeps existing tasks and brings already-passed deadlines forward to today.',
      ),
      area('standard', 'Standard schedule', templateText(templates.standard), schedule),
      area('short', 'Late announcement schedule', templateText(templates.short), schedule),
    ]),
  ],
  mount: bindSchedules,
  read(data) {
    const { standard, short } = textsOf(data, 'standard', 'short');
    return { templates: { standard: templateRows(standard), short: templateRows(short) } };
  },
});
