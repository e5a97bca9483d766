/** What to repeat and what to change after a show. */
import { path } from '../../kit/answers.ts';
import { select } from '../../kit/forms/form-controls.ts';
import type { Markup } from '../../kit/markup.ts';
import { deskHead, fieldset, formGrid, linkButton, note, panel, workSpace } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PostShowLearning } from '../../records/roadmap-records.ts';
import { longField, roadmapForm, textField } from './roadmap-form.ts';

/**
 * Draws the form for what to repeat and change after a show, filled from the saved record if there
 * is one. The form can also carry an action into a later show, as long as none is linked yet. A
 * first save has no record, so `roadmapForm` sends revision 0.
 */
export const learningsPage = (
  { show, record, linked, hasLinked, targets = [] }: PostShowLearning,
  id: string,
): Markup => {
  const later = targets.map(({ id, title, date }) => [id, `${title} · ${dayLabel(date)}`] as const);
  // With `hasLinked` set, the choice of a next show disappears, and the panel below shows a link
  // to the task, or only a note when `linked` is absent. The empty first choice saves the text
  // without linking a show.
  const fields = [
    longField('repeat', 'What to repeat', record?.repeat),
    longField('change', 'What to change', record?.change),
    !hasLinked &&
      later.length > 0 &&
      fieldset(
        'Carry into the next show',
        formGrid([
          select('nextId', 'Next show', [['', 'Save as a note for now'], ...later]),
          textField('title', 'Action title if linking a show', '', { optional: true }),
        ]),
      ),
  ];
  return workSpace(
    [
      deskHead({ title: 'Post-show learnings', ways: linkButton(path`#/work/closeout/show/${id}`, 'Closeout') }),
      panel(show.title, [
        linked
          ? linkButton(path`#/work/task/${linked.taskId}`, `Open action · ${linked.title}`)
          : hasLinked && note('info', 'This note has a linked action. The task is outside your current view.'),
        roadmapForm({
          action: 'learning',
          to: path`/workspace/learnings/${id}`,
          revision: record?.revision,
          fields,
          submit: 'Save learnings',
        }),
      ]),
    ],
    { width: 'form' },
  );
};
