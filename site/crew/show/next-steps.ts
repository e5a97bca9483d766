/** The next steps for a show, and why its next phase has not passed yet. */
import { path } from '../../kit/answers.ts';
import { nightInZone, now } from '../../kit/time/scene-clock.ts';
import type { DeskItem, DeskShowView, ReadinessItem } from '../../records/desk-records.ts';
import { ops, staff, workspaceHref } from '../shared/desk-markup.ts';

const phaseLabels = new Map([
  ['draft', 'In progress'],
  ['submitted', 'In review'],
  ['passed', 'Passed'],
  ['revision', 'Changes requested'],
  ['failed', 'Needs decision'],
  ['changed', 'Needs another review'],
]);

/**
 * A status without a label is shown as it is.
 */
export const phaseLabel = (status: string): string => phaseLabels.get(status) ?? status;

export const phaseHref = (show: string, phase: string): string => path`#/production/${show}/${phase}`;

/**
 * An item counts as required unless `required` is exactly false, so one that leaves the field out
 * still counts.
 */
export const requiredItems = ({ ready }: DeskShowView): ReadinessItem[] =>
  ready.filter(({ required }) => required !== false);

export const openItems = (view: DeskShowView): ReadinessItem[] => requiredItems(view).filter(({ done }) => !done);

/** The decisions about a show. Practice reviews decide nothing, so they are left out. */
export const reviewsOf = ({ decisions }: DeskShowView): DeskItem[] =>
  decisions.filter(({ optionalPhase }) => !optionalPhase);

/**
 * `holds` is tested for truth only, so a rule may use a record or a text as its condition. Text
 * and address may be undefined because every row is built before its condition is tested, even
 * when there is no review or partner.
 */
type Rule = [holds: unknown, title: string, text: string | undefined, href: string | undefined];

/**
 * Picks the single most pressing step by going down a table of rules. The result is undefined when
 * no rule holds, for instance for a viewer without rights, tasks, reviews or assignments on a show
 * that is neither cancelled nor closed.
 */
export const nextShowAction = (view: DeskShowView): { title: string; text: string; href: string } | undefined => {
  const { id, date = '', timeZone, status, rights } = view.show;
  const { manage, day, financial } = rights ?? {};
  const [review] = reviewsOf(view);
  const [partner] = view.partners;
  const open = openItems(view);
  // An open item with an address is preferred, even when one without comes first. If none has an
  // address, the first is named and the rule links to the readiness page.
  const item = open.find(({ href }) => href) ?? open[0];
  const tasks = workspaceHref(id, 'tasks');
  const closeout = path`#/work/closeout/show/${id}`;
  const showDay = path`#/show-day/${id}`;
  // A show is over only when its date lies before both the server's today and the night in the
  // show's own zone. With a show on 2026-03-07 and today at 2026-03-08, it is not over while that
  // night is still 2026-03-07. An empty date sorts before everything and would count as over, so
  // the rules test `date` first.
  const isOver = date < view.today && date < nightInZone(now(), timeZone);
  // biome-ignore format: a table
  const rules: Rule[] = [
    [status === 'cancelled', 'Review cancellation', 'Check affected tasks and crew handoffs.', manage ? ops(id, 'changes') : tasks],
    [view.closeout?.closed, 'View closeout', 'The show is closed and ready to reference.', closeout],
    [date && isOver && financial, 'Finish closeout', 'Review totals, expenses, media, and follow-ups.', closeout],
    [date && date <= view.today && !isOver && day, 'Open show day', 'See the run of show, arrivals, and recent changes.', showDay],
    [review, 'Open next review', review?.title, review?.href],
    [manage && item, 'Check readiness', item?.label, item?.href || staff(id, 'readiness')],
    [manage && day, 'Open show day', 'Review the run of show and crew handoffs.', showDay],
    [partner, 'Open assignment', partner?.title, partner?.href],
    [view.tasks.some(({ optionalPhase }) => !optionalPhase), 'Open my tasks', 'See the work assigned to you.', tasks],
    [day, 'Open show day', 'See the run of show and your shift.', showDay],
    [manage, 'Open Show Sheet', 'Review the saved show details.', workspaceHref(id, 'sheet')],
  ];
  // The first rule that holds wins, so the order of the table is the order of urgency. A past show
  // with financial rights gets its closeout before an open review.
  const rule = rules.find(([holds]) => holds);
  return rule && { title: rule[1], text: rule[2] ?? '', href: rule[3] ?? '' };
};

/**
 * Translates a phase's field names into the keys of readiness items, where the two differ.
 */
const readinessOfField = new Map([
  ['runOfShow', 'schedule'],
  ['confirmedBands', 'lineup'],
]);

export const phaseNextReason = ({ phases, show, ready }: DeskShowView): { text: string; href: string } | undefined => {
  // Without phases, or when `next` names none of the steps, there is nothing to explain.
  const step = phases?.steps.find(({ id }) => id === phases.next);
  if (!step) return undefined;
  const { status, firstField = '' } = step;
  const [issue = ''] = step.issues;
  const base = phaseHref(show.id, step.id);
  // A phase that was handed in or sent back is answered by its status alone. Its issues matter
  // only in the states that remain.
  if (status === 'submitted')
    return show.rights?.admin
      ? { text: 'Ready for your review', href: `${base}/focus-review` }
      : { text: 'Waiting on K.X review', href: base };
  if (status === 'revision' || status === 'failed') return { text: phaseLabel(status), href: `${base}/focus-feedback` };
  // The wording of the issue is tested before the field. An issue that mentions "approved flyer"
  // leads to the artwork item whatever `firstField` says.
  const key = /approved flyer|flyer commission/.test(issue) ? 'artwork' : readinessOfField.get(firstField);
  const focus = firstField || (issue ? 'requirements' : 'submit');
  // The link of the readiness item is preferred. For `runOfShow` that is the item with the key
  // "schedule"; if it is missing or has no address, the link ends in "/focus-runOfShow" on the
  // phase's page.
  return {
    text: issue || 'Ready to submit',
    href: ready.find((item) => item.key === key)?.href || base + path`/focus-${focus}`,
  };
};
