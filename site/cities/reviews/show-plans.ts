/** Reusable show plans: saved from a show's debrief, and used to start a private request. */

import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  actions,
  dotted,
  emptyLine,
  facts,
  fieldset,
  foldList,
  linkButton,
  panel,
  stamp,
  wide,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { SavePlanView, ShowPlan, ShowPlansView } from '../../records/show-review-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';

/**
 * Draws two screens: the list of reusable plans, and the form that makes a plan from one show. The
 * list turns each plan into a fold whose forms post to one path with the plan's id and an action.
 * Its links for source shows lead to the second screen, which posts the plan's name, use, lesson
 * and ticked tasks to a path of that show. Both screens take their venue and crew rows from the
 * same helper, so the two read alike.
 */
const venueAndRoles = (venue: string, roles: string[]) =>
  [
    ['Venue', venue],
    ['Crew roles', capitalised(roles.map(spaced).join(', '))],
  ] as const;

/**
 * An archived plan keeps its facts but loses both forms. For other plans the request form is there
 * for each viewer of the list, while archiving needs `admin`. The assignment count prefers
 * `taskCount`, then the length of `tasks`, then 0; a `taskCount` of 0 is kept, since `??` skips
 * only null and undefined.
 */
const planFold = ({ id, data }: ShowPlan, { admin, today }: ShowPlansView): Markup => {
  const request = [
    kit.input('title', 'New show name', '', 'text', true),
    kit.input('date', 'Preferred date', today, 'date', true),
  ];
  return recordFold(
    id,
    [data.title],
    [
      facts([
        ...venueAndRoles(data.venue, data.roles),
        ['Reusable lesson', data.lesson],
        ['Assignments', data.taskCount ?? data.tasks?.length ?? 0],
      ]),
      !data.archived && [
        kit.form('/show-plans', request, 'Start private show request', { id, action: 'draft', operationId: '' }),
        admin && kit.form('/show-plans', '', 'Archive plan', { id, action: 'archive' }, { kind: 'text' }),
      ],
    ],
    {
      line: [`${capitalised(data.type)} plan`, data.venue],
      stamp: data.archived && stamp('archived'),
      state: data.archived && 'done',
    },
  );
};

export const showPlans: StaffTool<ShowPlansView> = {
  draw(view) {
    const sources = view.sources.map(({ id, title }) =>
      linkButton(kit.showLink(id, 'save-plan'), `Build plan from ${title}`),
    );
    const plans = view.plans.map((plan) => planFold(plan, view));
    return [
      kit.top('Reusable show plans', 'Start a private request with work that held up on a previous show.'),
      view.admin &&
        panel(
          'Create from a debrief',
          sources.length ? actions(sources) : emptyLine('Completed shows with a saved debrief appear here.'),
        ),
      panel('Venue and series plans', foldList(plans, { empty: 'No reusable show plans yet.' })),
    ];
  },
};

/**
 * The offset is in days from the show, negative before it: -3 gives a count of 3 with "before", 2
 * gives a count of 2 with "after", and 0 gives "show day".
 */
const timing = (offset: number): string =>
  offset ? `${counted(Math.abs(offset), 'day')} ${offset < 0 ? 'before' : 'after'}` : 'show day';

/**
 * The boxes share one name, so a form can send several task ids. They start unticked, so a task is
 * reused only when someone picks it.
 */
const taskBoxes = ({ tasks }: SavePlanView): Value =>
  tasks.map(
    ({ id, title, offset }) =>
      html`<label class="checkbox-line"><input type="checkbox" name="taskIds" value="${id}">${title} · ${timing(offset)}</label>`,
  );

/**
 * A show without a `venueId` can only become a series plan. The lesson starts as the first 500
 * characters of the debrief, to fit the limit given to its field: a debrief of 620 characters
 * loses its last 120 here.
 */
export const savePlan: StaffTool<SavePlanView> = {
  draw: (view, { show }) => [
    kit.showTop('Save a show plan', dotted(view.title, dayLabel(view.date), view.venue), [
      linkButton(kit.showLink(show, 'debrief'), 'Debrief'),
      linkButton('#/work/staff/show-plans', 'Show plans'),
    ]),
    panel('Choose what to reuse', [
      emptyLine(
        'Select tasks and write a lesson that any K.X promoter can reuse. Check task titles for names or details that should stay with the original show.',
      ),
      facts(venueAndRoles(view.venue, view.roles)),
      kit.form(
        kit.showPath(show, 'save-plan'),
        [
          kit.input('title', 'Name of plan', '', 'text', true),
          kit.select('type', 'Use for', view.venueId ? ['venue', 'series'] : ['series']),
          kit.area('lesson', 'Reusable lesson', view.debrief.slice(0, 500), 500),
          view.tasks.length > 0 && wide(fieldset('Tasks', taskBoxes(view))),
        ],
        'Save reusable show plan',
      ),
    ]),
  ],
};
