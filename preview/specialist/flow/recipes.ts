/** Show recipes. A step becomes a task that carries its key, so applying a recipe again adds only what is missing. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import { mayTake } from '../../../site/production/shared/work-task.ts';
import type {
  RecipeApplied,
  RecipePreview,
  RecipeStep,
  Recipes,
  ShowRecipe,
} from '../../../site/records/flow-records.ts';
import { keysOf, mostSteps, stepKinds } from '../../../site/specialist/shared/flow-words.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { phasePlans } from '../../production/guide/phase-plans.ts';
import { changeProduction, showAtWork, showsWith } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, digest, oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { datedShow, showsAtWork, wholeNumber, written } from './flow-fields.ts';

/** The recipe version that was last applied to a show, and by key the steps that its tasks were made from. */
type Pin = NonNullable<Recipes['prior']> & { steps: Record<string, RecipeStep> };

// biome-ignore format: a table
const essentials: RecipeStep[] = [
  { key: 'lineup', title: 'Confirm the lineup in writing', phase: 'assets', kind: 'decision', offset: -49, owner: 'lead', approval: false, instructions: 'One message from each band that names the date and the venue.' },
  { key: 'flyer', title: 'Make the flyer', phase: 'assets', kind: 'flyer', offset: -42, owner: 'unassigned', approval: true, instructions: '' },
  { key: 'announce', title: 'Announce with the bands', phase: 'public', kind: 'promo', offset: -35, owner: 'lead', approval: false, instructions: '' },
  { key: 'advance', title: 'Advance the show with the venue', phase: 'final', kind: 'decision', offset: -7, owner: 'lead', approval: false, instructions: 'Load-in, curfew, backline and who has the key.' },
  { key: 'photos', title: 'Deliver the photos', phase: 'postshow', kind: 'coverage', offset: 3, owner: 'unassigned', approval: false, instructions: '' },
];

/**
 * The built-in recipe starts at revision 0, and saveRecipe takes that number to mean that a recipe
 * can be copied but not edited.
 */
export const stores = () => ({
  showRecipes: new Map<string, ShowRecipe>([
    ['essentials', { id: 'essentials', name: 'Show essentials', version: 1, revision: 0, rows: essentials }],
  ]),
  recipePins: new Map<string, Pin>(),
});

/**
 * Put before a step's key in a task's templateKey, as in 'recipe:flyer'. The recipe's id is not
 * part of it, so two recipes with a step of the same key share one task on a show.
 */
const mark = 'recipe:';

export const recipesOf = (town: Town, account: Account, wanted = ''): Recipes => {
  const listed = showsAtWork(town, account, 'assign');
  // Looked up in the wider list of shows, so a show that is missing from the menu can still be
  // opened by its id. It is then added to the menu below.
  const asked = showsWith(town, account, 'assign').find(({ id }) => id === wanted);
  // Without a usable wanted id the first listed show is taken. With no shows at all the id is
  // blank.
  const eventId = (asked ?? listed[0])?.id ?? '';
  const pin = town.recipePins.get(eventId);
  return {
    eventId,
    recipes: [...town.showRecipes.values()],
    admin: isAdministrator(account),
    shows: [...new Set([...listed, ...(asked ? [asked] : [])])].map(datedShow),
    prior: pin ? { recipeId: pin.recipeId, name: pin.name, version: pin.version } : null,
    phases: phasePlans.map(({ id, title }) => ({ id, title })),
  };
};

/**
 * Preview and apply both come through here, so the same checks and the same calculation stand
 * behind the proof that they compare.
 */
const planOf = (town: Town, account: Account, sent: Sent) => {
  const { show, production } = showAtWork(town, account, text(sent.eventId), 'assign');
  checkStillOn(town, show.id);
  const { id, name, version, rows } =
    town.showRecipes.get(text(sent.recipeId)) ?? refuse(404, 'Choose a recipe from the list.');
  // A cancelled task does not count as made, so applying the recipe again creates that step's task
  // anew.
  const made = tasksOn(town, show.id).filter(
    ({ templateKey, status }) => templateKey?.startsWith(mark) && status !== 'cancelled',
  );
  const lead = crewPeople(town).find((one) => one.id === production.lead);
  const today = town.clock.day(0, show.timeZone);
  const steps = rows.map((step) => {
    const task = made.find(({ templateKey }) => templateKey === mark + step.key);
    // An offset of -42 on a show dated 2031-06-20 gives 2031-05-09.
    const day = dayAfter(show.date, step.offset);
    // Days compare as text. A step whose day has passed is due today instead, and one that already
    // has a task is not overdue here, since the task's own due day stands.
    const overdue = !task && Boolean(day) && day < today;
    // An existing task keeps its assignee, even a blank one. A new task goes to the lead only if
    // the step asks for that and the lead may take this kind of task.
    const assignee = task?.assignee ?? (step.owner === 'lead' && lead && mayTake(lead, step.kind) ? lead.id : '');
    return { step, task, overdue, assignee, due: task?.due ?? (overdue ? today : day) };
  });
  // The rows hold what the reader is shown, and the proof is made from them. 'changed' compares
  // the step that a task was made from with the step as it stands now. 'removed' names recipe
  // tasks that no step of this recipe matches; they are listed, not cancelled.
  const preview = {
    recipe: { id, name, version },
    eventId: show.id,
    rows: steps.map(({ step, task, overdue, assignee, due }) => ({
      title: step.title,
      approval: task ? Boolean(task.holdsPhase) : step.approval,
      due,
      overdue,
      existing: Boolean(task),
      ownerName: personOf(town, assignee)?.name ?? '',
      changed: Boolean(task) && digest(town.recipePins.get(show.id)?.steps[step.key]) !== digest(step),
    })),
    removed: made.filter((one) => !steps.some(({ task }) => task === one)).map(({ title }) => ({ title })),
  };
  // The proof covers the account and the whole preview. An overdue step shows today's date, so a
  // preview made yesterday no longer matches.
  return { steps, preview: { ...preview, proof: digest([account.id, preview]) } satisfies RecipePreview };
};

export const previewRecipe = (town: Town, account: Account, sent: Sent): RecipePreview =>
  planOf(town, account, sent).preview;

/**
 * Plans again from the current records and creates tasks only if the result equals what the person
 * saw. The proof must be checked before the first task is made.
 */
export const applyRecipe = (town: Town, account: Account, sent: Sent): RecipeApplied => {
  const { steps, preview } = planOf(town, account, sent);
  const { eventId: show, recipe, proof } = preview;
  // Versions are compared as text, so 2 and '2' agree.
  if (sent.proof !== proof || String(sent.version) !== String(recipe.version))
    refuse(409, 'The recipe or the show changed since this preview. Preview the tasks again.');
  const missing = steps.filter(({ task }) => !task);
  // An overdue task gets a fixed day, because its offset would put it in the past. The others get
  // the offset itself.
  for (const { step, overdue, assignee, due } of missing)
    createTask(town, account.id, {
      show,
      assignee,
      title: step.title,
      kind: step.kind,
      brief: step.instructions,
      templateKey: mark + step.key,
      guidePhase: step.phase,
      holdsPhase: step.approval,
      ...(overdue ? { due } : { dueOffset: step.offset }),
    });
  const { id: recipeId, name, version } = recipe;
  // Earlier steps stay and only those that got a task now are replaced. A kept task therefore
  // remains tied to the step it was made from, and a later preview can still mark it as changed.
  const origins = {
    ...town.recipePins.get(show)?.steps,
    ...Object.fromEntries(missing.map(({ step }) => [step.key, step])),
  };
  // The pin moves to this recipe and version even if no task was missing.
  town.recipePins.set(show, { recipeId, name, version, steps: origins });
  changeProduction(town, show, account.id, `Recipe applied: ${name} v${version}`);
  // With five steps, two of which had tasks, this gives 3 created and 2 kept.
  return { created: missing.length, kept: steps.length - missing.length };
};

/**
 * Refuses the whole save at the first bad field. Approval is on for the exact text '1' and off for
 * anything else.
 */
const stepFrom = (sent: Sent = {}): RecipeStep => ({
  key:
    /^[a-z0-9-]{1,32}$/.exec(text(sent.key))?.[0] ??
    refuse(400, 'A step key has up to 32 lower-case letters, digits and hyphens.'),
  title: text(sent.title, 180) || refuse(400, 'Give every step a task title.'),
  phase: oneOf(
    phasePlans.map(({ id }) => id),
    sent.phase,
    'Choose a phase of the guide.',
  ),
  kind: oneOf(keysOf(stepKinds), sent.kind, 'Choose a task type.'),
  offset: wholeNumber(sent.offset, -180, 60, 'Enter a whole number of days from -180 to 60.'),
  owner: oneOf(['unassigned', 'lead'], sent.owner, 'Choose a default owner.'),
  approval: sent.approval === '1',
  instructions: written(sent.instructions, '', 2500),
});

export const saveRecipe = (town: Town, account: Account, sent: Sent): { id: string } => {
  if (!isAdministrator(account)) refuse(403, 'Only administrators edit the recipe library.');
  const before = town.showRecipes.get(text(sent.id));
  // An id must name a recipe that has been saved before. An unknown id and the built-in recipe at
  // revision 0 are both refused; a copy is sent without an id.
  if (sent.id && !before?.revision) refuse(400, 'This recipe can only be copied.');
  if (before) checkRevision(sent.revision, before.revision, 'This recipe changed since you opened it.');
  const name = text(sent.name, 120) || refuse(400, 'Name the recipe.');
  // Object() turns null or a bare value into an object, so a malformed row meets the messages of
  // stepFrom and not a type error.
  const rows = (Array.isArray(sent.rows) ? sent.rows : []).map((row) => stepFrom(Object(row)));
  if (!rows.length || rows.length > mostSteps) refuse(400, `A recipe has from 1 to ${mostSteps} steps.`);
  // Keys tie steps to tasks, so two steps with one key would both claim the same task.
  if (new Set(rows.map(({ key }) => key)).size < rows.length) refuse(400, 'Give each step a key of its own.');
  // A new recipe starts from zero and is stored as version 1, revision 1, which makes it editable
  // from then on.
  const { id = crypto.randomUUID(), version = 0, revision = 0 } = before ?? {};
  town.showRecipes.set(id, { id, name, rows, version: version + 1, revision: revision + 1 });
  audit(town, {
    actor: account,
    action: 'production.recipe',
    did: `saved the recipe ${name} v${version + 1}`,
    reason: '',
    object: { id: `recipe:${id}`, name, href: '#/work/flow/recipes' },
  });
  return { id };
};
