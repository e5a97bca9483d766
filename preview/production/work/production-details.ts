/** A production's notes, checks and lead, and the promotion checklist that fills its tasks. */
import { Hono } from 'hono';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { Production } from '../../../site/records/production-store-records.ts';
import type { AppliedTemplate } from '../../../site/records/work-page-records.ts';
import { changeLead } from '../../crew/calendar/assign-promoter.ts';
import { promotersOf } from '../../crew/calendar/projects.ts';
import { body, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import { showStateOf } from '../guide/guides.ts';
import { changeProduction, checkProduction, type ShowAtWork, workOn } from '../productions.ts';
import { createTask } from '../tasks/edits.ts';
import { tasksOn } from '../tasks/tasks.ts';

type Sent = Record<string, unknown>;

/** A copy of `held` with the sent values of its fields. A field that was not sent keeps its value. */
const overlaid = <Held extends object>(held: Held, sent: unknown, read: (value: unknown) => unknown): Held =>
  Object.fromEntries(Object.entries(held).map(([name, value]) => [name, read(Object(sent)[name] ?? value)])) as Held;

/**
 * The states that were kept pass through this list too, because overlaid reads held values as well
 * as sent ones.
 */
const checkState = (value: unknown) =>
  oneOf(['needed', 'waiting', 'confirmed', 'blocked'], value, 'Choose a state for each check from its list.');

/**
 * Each refusal comes before changeProduction, so a bad lead or check state leaves the notes
 * unsaved as well. The lead is not among the changes; changeLead handles it last.
 */
const saveDetails = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show, production, rights } = work;
  // A field counts as sent unless it is undefined, so a null leadId is refused here too.
  if (!rights.global && (sent.leadId !== undefined || sent.limits !== undefined))
    refuse(403, 'Only K.X changes the show lead and their controls.');
  checkProduction(production, sent.revision);
  // An empty lead skips the search of the list, and so does an unchanged one. A lead who has since
  // left the list therefore does not block the saving of notes.
  const lead = text(sent.leadId ?? production.lead);
  if (lead && lead !== production.lead && !promotersOf(town).some(({ id }) => id === lead))
    refuse(400, 'Choose a show lead from the list.');
  // Names that the production does not hold are dropped by overlaid. A limit is on only for a real
  // true: 'true' or 1 is read as false.
  const changes: Partial<Production> = {
    notes: text(sent.notes ?? production.notes, 16_000),
    checks: overlaid(production.checks, sent.checks, checkState),
    limits: overlaid(production.limits, sent.limits, (value) => value === true),
  };
  changeProduction(town, show.id, account.id, 'Production details saved', changes);
  changeLead(work, lead);
};

const applyTemplate = ({ town, account, show }: ShowAtWork, sent: Sent): AppliedTemplate => {
  const schedule = town.promotionTemplates[oneOf(['standard', 'short'], sent.template, 'Choose a schedule.')];
  if (!show.date) refuse(400, 'The checklist counts back from the show date. Choose a date first.');
  if (showStateOf(town, show) !== 'active')
    refuse(400, 'This show is over or not going ahead, so it needs no promotion.');
  // The template key comes first, so a task that was renamed still counts as held. A task without
  // a key counts by its title in lower case.
  const held = tasksOn(town, show.id).map(({ templateKey, title }) => templateKey ?? title.toLowerCase());
  const missing = schedule.filter(([title]) => !held.includes(title.toLowerCase()));
  const today = town.clock.day(0, show.timeZone);
  for (const [title, days] of missing) {
    // The days are negative for a deadline before the show: -7 for a show on day 20 gives day 13.
    const planned = dayAfter(show.date, days);
    const isLate = planned < today;
    createTask(town, account.id, {
      show: show.id,
      kind: 'promo',
      title,
      templateKey: title.toLowerCase(),
      due: isLate ? today : planned,
      assignee: text(sent.assignee),
    });
  }
  return { created: missing.length };
};

export const routes = new Hono<Env>()
  .put('/workspace/shows/:id', async (call) => {
    const sent = await body(call);
    // The body is awaited before this, so nothing pauses between finding the production, checking
    // its revision and changing it.
    const work = workOn(call, 'edit');
    saveDetails(work, sent);
    return call.json({ revision: work.production.revision });
  })
  .post('/workspace/shows/:id/template', async (call) => {
    const sent = await body(call);
    // Rights are checked outside once, so a repeated request has to pass them too.
    const work = workOn(call, 'assign');
    return call.json(await once(work.town, work.account, sent.requestId, () => applyTemplate(work, sent)));
  });
