/** One show on the production desk. Those who do not run it see their own work and little else. */

import { Hono } from 'hono';
import { isFinishedTask } from '../../site/crew/shared/finished-tasks.ts';
import { path } from '../../site/kit/answers.ts';
import type { CrewShiftLine, DeskShowView } from '../../site/records/desk-records.ts';
import { isNightOver } from '../../site/shows/shared/show-hours.ts';
import { confirmedLineup } from '../booking/offers.ts';
import { importedSummary } from '../cities/sheets/imported-sheets.ts';
import { occurrenceOf } from '../money/completion.ts';
import { partnerLines } from '../operations/desk-source.ts';
import { guideState } from '../production/guide/phases.ts';
import { type ShowAtWork, workOn } from '../production/productions.ts';
import { deskTaskRows } from '../production/tasks/views.ts';
import type { Env } from '../server/http.ts';
import { withoutUndefined } from '../server/without-undefined.ts';
import { fellThrough, shiftHref, shiftsOn } from '../staffing/shifts/shifts.ts';
import { coverageGaps } from '../staffing/shifts/views.ts';
import { crewPeople, personName, personOf } from './crew-members.ts';
import { deskOf } from './desk-preferences.ts';
import { deskShowOf } from './desk-show.ts';
import { assetsOf, deskItems } from './desk-work.ts';
import { promoterTeamOf } from './promoter-team.ts';
import { closeoutOf, milestonesOf, readinessOf } from './readiness.ts';

const phasesOf = ({ town, show }: ShowAtWork): NonNullable<DeskShowView['phases']> => {
  // The guide's state has everything needed here; the rest only reshapes it for the desk.
  const { steps, next, passed } = guideState(town, show.id);
  return {
    // Once all have passed, there is none left to work on.
    next: passed < steps.length ? next : '',
    passed,
    total: steps.length,
    steps: steps.map(({ id, number, title, status, gates, requirements, definition }) => {
      const missing = requirements.filter(({ done }) => !done);
      // The page can jump to the first unfinished requirement if that is a field of the phase. If
      // it is not, or nothing is missing, the value is undefined and is left out.
      const firstField = definition.find((field) => field.id === missing[0]?.key)?.id;
      // Unfinished requirements come first, then the gates in their own words. A missing "Budget"
      // and a gate "Date approved" give "Finish: Budget" and "Date approved".
      return withoutUndefined({
        id,
        number,
        title,
        status,
        firstField,
        issues: [...missing.map(({ label }) => `Finish: ${label}`), ...gates.map(({ label }) => label)],
      });
    }),
  };
};

const actsOf = ({ town, show }: ShowAtWork): DeskShowView['lineup'] => {
  // The show's own bands come first, so that if two bands share a name, the act links to the one
  // booked here. The others follow because an act may be confirmed without being among the show's
  // artists.
  const bands = [...show.artistIds.flatMap((id) => town.bands.get(id) ?? []), ...town.bands.values()];
  return confirmedLineup(town, show).map((title) => {
    // The name has to match exactly. An act without such a band is listed without a link.
    const band = bands.find(({ name }) => name === title);
    return withoutUndefined({ title, href: band && path`#/band/${band.id}` });
  });
};

/**
 * Shifts that fell through are left out for everybody. Those who neither manage the show nor
 * assign its shifts see only their own.
 */
const crewOf = ({ town, account, show, rights }: ShowAtWork): CrewShiftLine[] =>
  shiftsOn(town, show.id)
    .filter((shift) => !fellThrough(shift) && (rights.manage || rights.assignShifts || shift.account === account.id))
    .map((shift) => {
      const { role: title, date, call } = shift.terms;
      return withoutUndefined({
        title,
        date,
        call,
        status: shift.status,
        href: shiftHref(shift),
        person: personOf(town, shift.account),
      });
    });

/** The part that only those who run the show can see. */
const forProducers = (work: ShowAtWork, tasks: DeskShowView['tasks']) => {
  const { town, show, production } = work;
  // Worked out once and used twice, so the milestones cannot disagree with the items beside them.
  const ready = readinessOf(work);
  // Counts from the task rows that the desk already shows, so the numbers in the team agree with
  // the list. Finished tasks are left out.
  const openTasksOf = (account: string) =>
    tasks.filter((task) => task.assignee === account && !isFinishedTask(task)).map(({ id }) => id);
  // The activity is the last six entries in reverse order: of eight, the eighth down to the third.
  return withoutUndefined({
    ready,
    milestones: milestonesOf(ready),
    phases: phasesOf(work),
    coverageGaps: coverageGaps(town, show),
    activity: production.activity
      .slice(-6)
      .reverse()
      .map(({ label, actor, created }) => ({ label, created, name: personName(town, actor) })),
    occurrence: occurrenceOf(work),
    promoterTeam: promoterTeamOf(work, openTasksOf),
    artwork: production.artwork ? { fileId: production.artwork } : undefined,
  });
};

/**
 * Everybody gets the same shape of answer. The rights decide which parts are filled, so the page
 * needs no separate version for crew.
 */
const showDeskOf = (work: ShowAtWork): DeskShowView => {
  const { town, account, show, production, rights } = work;
  const tasks = deskTaskRows(town, account, show.id);
  const day = town.clock.day();
  // The test for an empty date is needed because an empty string sorts before any day, and an
  // undated show would pass for one that began earlier. An overnight show counts until its night
  // is over.
  const isOvernight = show.date !== '' && show.date < day && !isNightOver(show, town.clock.now());
  // The empty lists near the end are what people without the `manage` right receive. For the
  // others `forProducers` is spread after them and replaces them, so it must stay last. Parts that
  // are undefined, such as the closeout without the financial right, are dropped from the answer.
  return withoutUndefined({
    show: deskShowOf(work),
    // An all-night show lasts longer than the page can tell from its date.
    today: isOvernight ? show.date : day,
    pinned: deskOf(town, account.id).pins.includes(show.id),
    lead: personOf(town, production.lead),
    lineup: actsOf(work),
    tasks,
    members: rights.assign ? crewPeople(town) : [],
    decisions: deskItems(town, account, 'review').filter((item) => item.show === show.id),
    partners: partnerLines(work),
    imported: rights.notion ? importedSummary(town, show.id) : undefined,
    crew: crewOf(work),
    assets: assetsOf(work),
    closeout: rights.financial ? closeoutOf(work) : undefined,
    ready: [],
    milestones: [],
    coverageGaps: [],
    activity: [],
    ...(rights.manage && forProducers(work, tasks)),
  });
};

/**
 * Both routes ask `workOn` for no particular right, since `showDeskOf` narrows the answer itself.
 * The navigation route returns just the show, without the work of building the desk.
 */
export const routes = new Hono<Env>()
  .get('/workspace/desk/show/:id', (call) => call.json(showDeskOf(workOn(call))))
  .get('/workspace/desk/show/:id/navigation', (call) => call.json(deskShowOf(workOn(call))));
