/** The parts beside the guide of a production: its brief, its notes and lead, the promotion checklist, its history. */

import { personOptions } from '../../crew/shared/crew-people.ts';
import { priorityName } from '../../crew/shared/priorities.ts';
import { apiError, beforeWrite, path } from '../../kit/answers.ts';
import { area, checked, longChoice, type PickerItem, selectField } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  emptyLine,
  fieldset,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  panel,
  submitButton,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { AppliedTemplate } from '../../records/work-page-records.ts';
import { prioritySelect } from '../shared/show-priority.ts';
import { workDate } from '../shared/task-words.ts';
import { showBrief } from '../workspace/show-brief.ts';
import { longest, typedText, verbButton, workForm } from '../workspace/work-markup.ts';
import type { WorkContext, WorkPage } from '../workspace/work-page.ts';

/**
 * Each name is a field of the notes form, a key of data.checks and, capitalised, a label. The
 * total of 4 in the panel's line is written out by hand and has to follow the length of this list.
 */
const checks = ['lineup', 'venue', 'times', 'tickets'] as const;
const checkStates = Object.entries({
  needed: 'Needed',
  waiting: 'Waiting',
  confirmed: 'Confirmed',
  blocked: 'Blocked',
});

/**
 * The first word of each pair is the checkbox name, the key in data.limits and the key sent back
 * when the form is saved.
 */
const limits = [
  ['editProduction', 'Edit production notes + readiness'],
  ['assign', 'Create and assign work'],
  ['review', 'Approve artwork and deliveries'],
] as const;

/**
 * The select receives the override, while members who cannot set a priority read the priority in
 * data.priority. The link to the show page needs a guide with a public event id.
 */
const briefPanel = ({ event, project, guide, rights }: ProductionView): Markup =>
  panel('Show brief', [
    actions([
      verbButton('discord-show', 'Preview Discord task list'),
      guide?.publicEventId && linkButton(path`#/event/${guide.publicEventId}`, 'Open show page'),
    ]),
    rights.canSetPriority
      ? prioritySelect('Calendar priority', event.id, project.revision, project.data.priorityOverride)
      : html`<p>Priority: ${priorityName(project.data.priority)}</p>`,
    showBrief(event),
    hint('Public details follow the show catalog. Update the public listing from its show page.'),
  ]);

const leadControls = ({ project: { data }, members }: ProductionView): Markup => {
  // The current lead is kept even without a qualifying role. Members who are neither qualified nor
  // the lead are left out.
  const leads = members.filter(
    ({ id, qualifies }) => id === data.leadId || qualifies.includes('show_lead') || qualifies.includes('promoter'),
  );
  // A lead who can no longer be given work stays in the list, so that saving the notes does not remove them.
  const isMissing = data.lead && !leads.some(({ id }) => id === data.leadId);
  // A lead missing from the members goes first, with the id and name from the saved data. With no
  // lead set, nothing is added.
  const choices = personOptions(isMissing ? [{ id: data.leadId, name: data.lead?.name ?? '' }, ...leads] : leads);
  return fieldset('Show lead + approved controls', [
    searchableSelect('leadId', 'Show lead', choices, {
      value: data.leadId,
      empty: 'Unassigned',
      placeholder: 'Name or @username',
    }),
    html`<div>${limits.map(([name, label]) => checked(name, label, data.limits[name]))}</div>`,
    hint('These controls apply to this show only.'),
  ]);
};

const notesPanel = (view: ProductionView): Markup => {
  const { project, rights } = view;
  const { data } = project;
  const lead = html`<p>Show lead: ${data.lead?.name ?? 'Unassigned'}</p>`;
  // Only confirmed counts. With lineup and venue confirmed, times waiting and tickets not set, the
  // line reads "2 / 4 notes marked confirmed".
  const ready = checks.filter((check) => data.checks[check] === 'confirmed').length;
  // The form is built only for members who may edit. A check without a saved state is shown as
  // needed. The lead controls need the global right, and others see the lead as text.
  const form = () =>
    workForm(
      'production',
      [
        formGrid(
          checks.map((check) => selectField(check, capitalised(check), checkStates, data.checks[check] ?? 'needed')),
          { short: true },
        ),
        area('notes', 'Private production notes', data.notes, longest(16_000)),
        rights.global ? leadControls(view) : lead,
      ],
      submitButton('Save production details'),
    );
  return panel(
    'Production notes',
    rights.editProduction
      ? form()
      : [
          lead,
          typedText(data.notes || 'No production notes.'),
          hint('Your show access is read-only for these details.'),
        ],
    { line: `${ready} / 4 notes marked confirmed` },
  );
};

/**
 * The first choice has an empty value, so the checklist can be sent without an assignee.
 */
const checklistFold = ({ members }: ProductionView): Markup => {
  const people = members.map(({ id, name, username }): PickerItem => [id, `${name} / @${username}`]);
  const schedules = Object.entries({ standard: 'Standard lead time', short: 'Late announcement' });
  const fields = [
    formGrid([
      selectField('template', 'Schedule', schedules),
      longChoice('assignee', 'Assign checklist to', [['', 'Unassigned'], ...people]),
    ]),
    hint(
      'Creates dated tasks for announcements, band collaborations, flyers, Discord, stories and the final push. Existing checklist tasks are kept. Review dates after a show date changes.',
    ),
  ];
  return fold('Apply promotion checklist', workForm('template', fields, submitButton('Add checklist')));
};

const historyFold = ({ audit }: ProductionView): Markup =>
  fold(
    'Production history',
    audit.length
      ? audit.map(
          ({ created, actor, reason }) => html`<p>${workDate(created)} · <strong>${actor}</strong> · ${reason}</p>`,
        )
      : emptyLine('No changes recorded yet.'),
  );

/**
 * Without the right to assign, the checklist form is not built. The history is there for every
 * reader of the tools.
 */
export const productionTools = (view: ProductionView): Markup =>
  html`<div class="work-columns">${briefPanel(view)}${notesPanel(view)}</div>
    ${foldList([view.rights.assign && checklistFold(view), historyFold(view)])}`;

/** The saved values of the fields that the notes form sends. */
const savedDetails = ({ project: { data } }: ProductionView): string =>
  JSON.stringify([data.notes, data.checks, data.leadId, data.limits]);

/**
 * Supplies the handlers for the verb button and the two forms drawn above; the keys have to equal
 * the names given to verbButton and workForm.
 */
export const toolActions = (view: ProductionView, context: WorkContext): Pick<WorkPage, 'forms' | 'verbs'> => {
  const { api } = context;
  const address = path`/workspace/shows/${view.event.id}`;
  // Taken when the handlers are created, as the state that a later save is compared with.
  const drawn = savedDetails(view);
  return {
    verbs: {
      'discord-show': async () =>
        (await import('../shared/crew-brief.ts')).openCrewBrief(context, { eventId: view.event.id }),
    },
    forms: {
      production: {
        // Reads the production again, stops if the details differ from those drawn, and otherwise
        // writes with the revision just read. If the revision went from 7 to 8 through some other
        // change, the details still match and the save goes out with 8.
        async send(_, data) {
          // Every live answer raises the page's revision, but this form keeps the values it was drawn with, so compare
          // those.
          const latest = await beforeWrite(api<ProductionView>(address));
          // Both sides are compared as JSON text, so a different order of keys would also count as
          // a change. On a difference the error is thrown before the PUT, and nothing is written.
          if (savedDetails(latest) !== drawn)
            throw apiError('Nothing was saved. This was changed elsewhere in the meantime.', 409);
          // The lead and the limits are sent only with the global right, since only then are their
          // fields drawn. Without this condition, the absent checkboxes would be read as false and
          // switch every limit off.
          return api(address, 'PUT', {
            revision: latest.project.revision,
            ...textsOf(data, 'notes'),
            checks: textsOf(data, ...checks),
            ...(view.rights.global && {
              ...textsOf(data, 'leadId'),
              limits: Object.fromEntries(limits.map(([name]) => [name, data.has(name)])),
            }),
          });
        },
      },
      template: {
        send: (_, data, requestId) =>
          api(`${address}/template`, 'POST', { ...textsOf(data, 'template', 'assignee'), requestId }),
        // The number comes from the server's answer, so created: 6 gives "6 promotion tasks
        // added."
        ending: ({ created }: AppliedTemplate) => ({ message: `${created} promotion tasks added.` }),
      },
    },
  };
};
