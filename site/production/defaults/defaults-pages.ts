/** The three staff pages with the defaults for new shows. Each saves its whole record at once. */

import { apiError, beforeWrite } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { deskHead, fold, foldList, formGrid, hint, submitButton } from '../../kit/parts.ts';
import type { PresetsView, RulesView, ShowPreset, TemplatesView } from '../../records/work-page-records.ts';
import { crewRoles, offsetRange, ruleFields } from '../shared/planning-defaults.ts';
import { workNav } from '../shared/work-nav.ts';
import { workForm } from '../workspace/work-markup.ts';
import type { DrawPage } from '../workspace/work-page.ts';
import { templateRows, templateText } from './template-lines.ts';
import './defaults-pages.css';

/**
 * What one page supplies to defaultsPage. View is the record as loaded: it is drawn, handed to
 * read, and compared with the server's copy before saving.
 */
interface Defaults<View> {
  /** The kind of the page's form, and the end of its path. */
  kind: string;
  title: string;
  line: string;
  save: string;
  /**
   * The field names drawn here must be the ones read looks up.
   */
  fields(view: View): Value;
  /**
   * Builds the body of the PUT request. It may throw to refuse the input, as templatesPage does
   * through templateRows.
   */
  read(data: FormData, view: View): object;
}

/**
 * Takes the description once and returns the function that draws the page. The view it draws stays
 * in reach of send, which uses it as the state the member started from.
 */
const defaultsPage =
  <View>({ kind, title, line, save, fields, read }: Defaults<View>): DrawPage<View> =>
  (view, { api, state }) => ({
    body: [
      deskHead({ title, line }),
      workNav(state.session),
      html`<div class="work-defaults">${workForm(kind, fields(view), submitButton(save), { boxed: true })}</div>`,
    ],
    forms: {
      [kind]: {
        async send(_, data) {
          const address = `/workspace/${kind}`;
          // Reading comes before the first request, so input that read refuses stops the save
          // without asking the server. The comparison below is between JSON texts, so the order of
          // keys counts as well as the values.
          const sent = read(data, view);
          // The record has no revision and is sent whole, so check that a colleague has not changed it in the meantime.
          if (JSON.stringify(await beforeWrite(api(address))) !== JSON.stringify(view))
            throw apiError('Nothing was saved. This was changed elsewhere in the meantime.', 409);
          return api(address, 'PUT', sent);
        },
      },
    },
  });

/**
 * All presets share one form, so each field name starts with the preset's id: the roles of
 * "normal" are sent as "normal-roles". Only that preset starts unfolded.
 */
const presetFold = (id: string, { name, roles, offsets }: ShowPreset, phases: PresetsView['phases']): Markup => {
  const range = html`min="${offsetRange.min}" max="${offsetRange.max}" step="1"`;
  // The checkboxes of a preset share one name, which lets getAll in presetsPage collect the ticked
  // ones as a list.
  const role = (key: string): Markup =>
    html`<label class="checkbox-line"><input type="checkbox" name="${id}-roles" value="${key}" ${roles.includes(key) && html`checked`}>${spaced(key)}</label>`;
  return fold(
    html`<h2>${name}</h2>`,
    [
      html`<h3>Crew suggestions</h3><div class="work-preset-roles">${crewRoles.map(role)}</div><h3>Phase offsets</h3>`,
      hint('Use days relative to the show date. Leave a field blank to use the standard SOP timeline.'),
      hint('Negative days are before the show.'),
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
  // Preset and phase ids come from the view, because unticked checkboxes send nothing. A preset
  // with no role ticked is still sent, with an empty list.
  read(data, { presets, phases }) {
    // Offsets go out as the text that was typed, such as "-21", and a blank field as an empty
    // text. Nothing is converted to a number here.
    const entered = (id: string) => ({
      roles: data.getAll(`${id}-roles`),
      offsets: Object.fromEntries(phases.map((phase) => [phase.id, data.get(`${id}-${phase.id}`)])),
    });
    return { presets: Object.fromEntries(Object.keys(presets).map((id) => [id, entered(id)])) };
  },
});

export const rulesPage = defaultsPage<RulesView>({
  kind: 'guide-rules',
  title: 'Promoter Rules',
  line: 'SOP defaults, editable by K.X administrators. Changing a rule requires affected reports to be reviewed again.',
  save: 'Save rules',
  fields: ({ rules }) =>
    formGrid(
      ruleFields.map(([rule, label, most]) =>
        input(rule, label, rules[rule], 'number', html`required min="1" max="${most}" step="1"`),
      ),
    ),
  // Each named field of the form becomes a rule under its own name, with its value as text. A
  // field added to this form would be sent as a rule too.
  read: (data) => ({ rules: Object.fromEntries(data) }),
});

/**
 * Shared by both schedule boxes. The browser applies maxlength to what somebody types, not to text
 * the page puts in.
 */
const schedule = html`maxlength="12000" rows="9" spellcheck="false"`;

export const templatesPage = defaultsPage<TemplatesView>({
  kind: 'templates',
  title: 'Promotion Templates',
  line: 'Reusable schedules, counted back from the show date.',
  save: 'Save templates',
  fields: ({ templates }) => [
    hint(
      'One task per line: day offset | title. Negative days are before the show. Applying a template keeps existing tasks and brings already-passed deadlines forward to today.',
    ),
    area('standard', 'Standard schedule', templateText(templates.standard), schedule),
    area('short', 'Late announcement schedule', templateText(templates.short), schedule),
  ],
  // Turns both texts back into rows: "-21 | Announce" becomes the title "Announce" with offset
  // -21. A line that cannot be read in either box throws, so neither schedule is saved.
  read(data) {
    const { standard, short } = textsOf(data, 'standard', 'short');
    return { templates: { standard: templateRows(standard), short: templateRows(short) } };
  },
});
