/** The assignments for a phase, and the forms that add new ones. */
import { personOptions, roleOptions } from '../../crew/shared/crew-people.ts';
import { path } from '../../kit/answers.ts';
import { area, consent, input, type PickerItem, reasonField } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { button, fold, foldList, formGrid, recordList, recordRow, section, stamp } from '../../kit/parts.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import type { GuidedView, GuidePhase, GuideTask, PhaseId } from '../../records/production-records.ts';
import { actionButton, chooser, guideForm } from './guide-parts.ts';

/**
 * The keys are the kinds that tasks carry, and the labels fill the work type chooser in this
 * order. Each value in `usualWork` must be one of these keys, or the assignment form would
 * preselect a kind that is not offered.
 */
const workTypes = {
  flyer: 'Flyer / artwork',
  promo: 'Promotion',
  coverage: 'Photo coverage',
  decision: 'Coordination / decision',
};

/** The kind of work that each phase usually needs. */
const usualWork: Partial<Record<PhaseId, string>> = {
  assets: 'flyer',
  promo: 'promo',
  public: 'promo',
  content: 'coverage',
  final: 'coverage',
  postshow: 'coverage',
};

/**
 * A decision can go to any member, while other kinds get their list from `roleOptions`. The result
 * depends on the kind, so a list built for one kind does not fit another.
 */
export const peopleFor = ({ members }: GuidedView, kind: string): PickerItem[] =>
  kind === 'decision' ? personOptions(members) : roleOptions(members, kind);

/**
 * Offers only tasks of the kind `decision`. The phase travels with the form, not as a field that
 * the member fills in.
 */
const linkForm = ({ tasks }: GuidedView, phase: string): Markup =>
  guideForm(
    'phase-task',
    [
      chooser(
        'taskId',
        'Existing assignment',
        tasks.filter(({ kind }) => kind === 'decision').map(({ id, title }) => [id, title]),
        '',
        html`required`,
      ),
      reasonField('Why this is the phase assignment', 2000),
      consent('confirm', 'Link this assignment to this phase.'),
    ],
    button('Link assignment', { submit: true }),
    { phase },
  );

const assignForm = (view: GuidedView, { id, due, intro }: GuidePhase): Markup => {
  // A phase without usual work starts with promotion, and the list of people is built for that
  // same kind. Due date and instructions are prefilled from the phase.
  const kind = usualWork[id] ?? 'promo';
  return guideForm(
    'assignment',
    formGrid([
      chooser('kind', 'Work type', Object.entries(workTypes), kind),
      input('title', 'Assignment title', '', 'text', html`required maxlength="180"`),
      searchableSelect('assignee', 'Person', peopleFor(view, kind), { placeholder: 'Name or @username' }),
      input('due', 'Due date', due, 'date'),
      area('brief', 'Instructions', intro),
      payoutEditor({}, false, { legend: 'Offered pay' }),
    ]),
    button('Create assignment', { submit: true }),
    { phase: id },
  );
};

export const supportMarkup = (view: GuidedView, phase: GuidePhase): Markup => {
  // One match is enough: made for this phase, linked as its evidence, or of its usual kind. The
  // last ignores the task's own phase, so `public` also lists a `promo` task that was created for
  // another phase. There is no fallback to `promo` here, unlike in the assignment form.
  const isRelated = ({ id, kind, guidePhase }: GuideTask) =>
    guidePhase === phase.id || phase.evidenceTaskIds?.includes(id) || kind === usualWork[phase.id];
  const rows = view.tasks
    .filter(isRelated)
    .map(({ id, title, status }) =>
      recordRow({ title, href: path`#/assignment/${id}`, stamp: stamp(status, spaced(status)) }),
    );
  // Without the right to assign, both forms are left out, but the list and the copy button remain.
  return section(
    'Work for this phase',
    [
      recordList(rows, { empty: 'No supporting assignments yet.' }),
      view.rights.assign &&
        foldList([
          fold('Link an existing coordination task', linkForm(view, phase.id)),
          fold('Assign work to someone', assignForm(view, phase)),
        ]),
    ],
    { level: 3, actions: actionButton('copy-brief', 'Copy handoff brief', { small: true }) },
  );
};
