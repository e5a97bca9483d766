/** The findings of one week, each with its fix and its lesson. */
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { dueWords } from '../../kit/parts/due-words.ts';
import { figures } from '../../kit/parts/figures.ts';
import { actions, foldList, section, stack, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { ReviewFinding, WeeklyReviewView } from '../../records/show-review-records.ts';
import { choiceBar } from '../shared/choice-bar.ts';
import { recordFold } from '../shared/record-folds.ts';
import type { StaffOpsKit } from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './reviews.css';

const presets = Object.entries({ normal: 'Normal show', night: 'Night fest', day: 'Day fest' });

const fixForm = ({ id, title, owner }: ReviewFinding, { members, end }: WeeklyReviewView, kit: StaffOpsKit): Markup =>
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

const lessonForm = ({ id, title }: ReviewFinding, { end }: WeeklyReviewView, kit: StaffOpsKit): Markup =>
  kit.form(
    '/review',
    [kit.input('title', 'Lesson for future shows', title, 'text', true), kit.select('preset', 'Preset', presets)],
    'Add lesson',
    { id, action: 'preset', end },
  );

/** Assignments have names of their own; other findings are called much the same at every show. */
const hasOwnNames = (category: string): boolean => category === 'late_assignment';

const findingFold = (item: ReviewFinding, view: WeeklyReviewView, kit: StaffOpsKit): Markup => {
  const [title, line] = hasOwnNames(item.category) ? [item.title, item.showTitle] : [item.showTitle, item.title];
  return recordFold(
    item.id,
    [title],
    [
      kit.note(item.resolved ? 'Completed after its deadline.' : 'Still open.'),
      item.fix
        ? actions(kit.pill(assignmentPath(item.fix), 'Open corrective assignment'))
        : item.canAssign && fixForm(item, view, kit),
      view.admin && kit.sub('Improve a future preset', lessonForm(item, view, kit)),
    ],
    {
      line,
      due: item.resolved ? dayLabel(item.due) : dueWords(item.due),
      // All that has no stamp is open.
      stamp: item.fix ? stamp('assigned', 'fix assigned') : item.resolved && stamp('done'),
    },
  );
};

/** The findings of one kind. */
const kindOf = (category: string, view: WeeklyReviewView, kit: StaffOpsKit): Value => {
  const items = view.items.filter((item) => item.category === category);
  return (
    items.length > 0 &&
    section(capitalised(category), foldList(items.map((item) => findingFold(item, view, kit))), {
      level: 3,
    })
  );
};

export const weeklyReview: StaffTool<WeeklyReviewView> = {
  draw(view, { kit }) {
    const kinds = [...new Set([...Object.keys(view.counts), ...view.items.map(({ category }) => category)])];
    return [
      kit.top(
        'Weekly production review',
        `${dayLabel(view.from)} through ${dayLabel(view.end)} · crew lookahead through ${dayLabel(view.crewThrough)}`,
        choiceBar(input('end', 'Week ending', view.end, 'date', html`required min="2000-01-01"`), 'Load review'),
      ),
      kit.panel('Findings', [
        figures(Object.entries(view.counts).map(([category, value]) => ({ label: spaced(category), value }))),
        stack(
          kinds.map((category) => kindOf(category, view, kit)),
          { gap: 'loose', className: 'review-kinds' },
        ),
      ]),
    ];
  },
};
