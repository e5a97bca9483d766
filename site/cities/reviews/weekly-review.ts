/** The findings of one week, each with its fix and what was learned. */
import { input, sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { actions, emptyLine, foldList, linkButton, panel } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { ReviewFinding, WeeklyReviewView } from '../../records/show-review-records.ts';
import { choiceBar } from '../shared/choice-bar.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './reviews.css';

/**
 * Draws one week of findings as folds, each with the means to act on it. The view passes from
 * `draw` to each fold and on to its forms, which assign a fix or add a lesson to a preset. Both
 * forms post to the same path with the finding's id, an action and the end date of the week on
 * screen. The bar at the top asks for another week by its end date.
 */
const presets = Object.entries({ normal: 'Normal show', night: 'Night fest', day: 'Day fest' });

/**
 * The form starts from the finding's own title and owner, with the last day of the week as the due
 * date, so a fix can be assigned with few changes.
 */
const fixForm = ({ id, title, owner }: ReviewFinding, { members, end }: WeeklyReviewView): Markup =>
  kit.form(
    '/review',
    [
      kit.input('title', 'Corrective action', title, 'text', true),
      kit.people('owner', 'Owner', members, owner, true),
      kit.input('due', 'Due date', end, 'date', true),
      kit.area('note', 'Instructions'),
    ],
    'Assign fix',
    { id, action: 'assign', end },
  );

const lessonForm = ({ id, title }: ReviewFinding, { end }: WeeklyReviewView): Markup =>
  kit.form(
    '/review',
    [kit.input('title', 'Lesson for future shows', title, 'text', true), kit.select('preset', 'Preset', presets)],
    'Add lesson',
    { id, action: 'preset', end },
  );

/**
 * An existing fix takes the place of the form, so a finding that has one does not offer a second
 * assignment. With no fix, the form depends on `canAssign`. The lesson form depends only on
 * `admin`, so it also appears for findings that are resolved or already have a fix.
 */
const findingFold = (item: ReviewFinding, view: WeeklyReviewView): Markup =>
  recordFold(
    item.id,
    [capitalised(item.category), item.title, item.showTitle],
    [
      kit.line('Due', dayLabel(item.due)),
      emptyLine(item.resolved ? 'Completed after its deadline.' : 'Still open.'),
      item.fix
        ? actions(linkButton(assignmentPath(item.fix), 'Open corrective assignment'))
        : item.canAssign && fixForm(item, view),
      view.admin && kit.sub('Improve a future preset', lessonForm(item, view)),
    ],
  );

/**
 * The figures come from `view.counts` and not from counting the listed items, so the two agree
 * only if the view supplies them so.
 */
export const weeklyReview: StaffTool<WeeklyReviewView> = {
  draw: (view) => [
    kit.top(
      'Weekly production review',
      `${dayLabel(view.from)} through ${dayLabel(view.end)} · crew lookahead through ${dayLabel(view.crewThrough)}`,
    ),
    choiceBar(input('end', 'Week ending', view.end, 'date', html`required min="2000-01-01"`), 'Load review'),
    panel('Findings', [
      figures(Object.entries(view.counts).map(([category, value]) => ({ label: spaced(category), value }))),
      foldList(
        view.items.map((item) => findingFold(item, view)),
        { attributes: sentByButton },
      ),
    ]),
  ],
};
