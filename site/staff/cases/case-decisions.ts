/** The forms that assign, route and close a case, or the link to the place where it is decided instead. */
import { checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { fold, formGrid, hint, linkButton, section } from '../../kit/parts.ts';
import type { StaffCase } from '../../records/case-records.ts';
import { caseCategories, casePriorities, isOpenCase, workingStates } from '../shared/case-vocabulary.ts';
import { optionalText, requiredText } from '../shared/desk-fields.ts';
import { actionForm, keyChoices, plainSubmit } from './case-parts.ts';

/**
 * Chooses which decision forms a staff member gets for a case. A case with a moderation link gets
 * only a pointer to that review. Any other case gets the routing forms, followed by a pointer to
 * the public venue review if its lane is 'publication', or else by the forms that resolve, close,
 * merge or reopen it. Each form is built by actionForm under its own intent, which also adds the
 * private reason.
 */
const elsewhere = (title: string, words: string | undefined, href: string | undefined, label: string): Markup =>
  section(title, [hint(words), href && linkButton(href, label)], { level: 3, className: 'ci-elsewhere' });

export const caseDecisions = (held: StaffCase): Value => {
  const { moderationHref, lane, publicNotice, publicationHref } = held;
  const moderated =
    'Assignment, triage, visibility, restriction and appeal decisions stay with this case’s moderation review. The reporter thread remains separate.';
  // This comes before the lane is looked at, so a moderated case shows no routing form either,
  // whatever its lane.
  if (moderationHref) return elsewhere('Moderation decision', moderated, moderationHref, 'Open moderation review');
  // If publicationHref is missing, elsewhere still shows the notice, but without a button.
  return [
    routing(held),
    lane === 'publication'
      ? elsewhere('Public venue request', publicNotice, publicationHref, 'Open public venue review')
      : resolution(held),
  ];
};

const routing = (held: StaffCase): Markup => {
  const { reviewers, owner, state, priority, category, nextReview, lane, triaged } = held;
  // The empty value stands for no owner, so taking a case away from someone uses the same 'assign'
  // form as giving it to someone.
  const owners = [
    { value: '', label: 'Not assigned' },
    ...reviewers.map(({ id, name }) => ({ value: id, label: name })),
  ];
  const fields = formGrid(
    [
      selectField('state', 'Working state', keyChoices(workingStates), state),
      selectField('priority', 'Priority', keyChoices(casePriorities), priority),
      selectField('category', 'Category', keyChoices(caseCategories), category),
      input('nextReview', 'Follow-up date (optional)', nextReview, 'date'),
    ],
    { short: true },
  );
  // Assignment and case update are separate forms, so one preview never mixes the two. A case that
  // is no longer open keeps the owner form but loses the update form. The triage checkbox is added
  // in the 'restricted' lane only.
  return fold(
    'Assignment, priority & routing',
    [
      actionForm(
        held,
        'assign',
        selectField('owner', 'Case owner', owners, owner?.id),
        plainSubmit('Preview assignment'),
      ),
      isOpenCase(held) &&
        actionForm(
          held,
          'manage',
          [fields, lane === 'restricted' && checked('triaged', 'Admin triage completed', triaged)],
          plainSubmit('Preview case update'),
        ),
    ],
    { attributes: html`data-key="routing"` },
  );
};

/**
 * The empty choice is spread in first, so the list opens on it and not on a real outcome.
 */
const outcomeField = (outcomes: Record<string, string>): Markup =>
  selectField('decision', 'Actual outcome', Object.entries({ '': 'Choose an outcome', ...outcomes }));

/**
 * A case that is not open gets only the reopen form, whose one field is the reason that actionForm
 * adds.
 */
const resolution = (held: StaffCase): Markup => {
  if (!isOpenCase(held)) return fold('Reopen case', actionForm(held, 'reopen', '', plainSubmit('Preview reopening')));
  const resolving = [
    outcomeField({
      answered: 'Answered / no source change',
      corrected: 'Source correction completed',
      declined: 'Request declined / no source change',
      withdrawn: 'Withdrawn',
    }),
    requiredText('outcome', 'Outcome visible to the member', 2000),
    optionalText('remainingTask', 'Remaining work (private; optional)', 1000),
  ];
  // The names decision and outcome are used in the resolving fields too. They do not collide,
  // because each set sits in its own form and is sent alone. 'corrected' is offered for resolving
  // only.
  const closing = [
    outcomeField({ answered: 'Answered', declined: 'Declined', withdrawn: 'Withdrawn' }),
    requiredText('outcome', 'Closing explanation visible to the member', 2000),
  ];
  // The destination is typed by hand. The attributes check in the browser that it is filled in and
  // has at most 120 characters, not that such a case exists.
  const merging = [
    input('targetId', 'Destination case ID', '', 'text', html`required maxlength="120" autocomplete="off"`),
    requiredText('outcome', 'Duplicate explanation visible to this member', 2000),
  ];
  return fold('Resolve, close or merge', [
    actionForm(held, 'resolve', resolving, plainSubmit('Preview resolution')),
    html`<div>${fold('Close instead of resolve', actionForm(held, 'close', closing, plainSubmit('Preview closure')))}
    ${fold('Merge a duplicate report', [
      hint('Only a matching privacy route is allowed. Reporter threads, contacts and evidence stay separate.'),
      actionForm(held, 'merge', merging, plainSubmit('Preview exact duplicate link')),
    ])}</div>`,
  ]);
};
