/** The crew brief of a week or of one show. It is meant to be passed on, so it has no notes, feedback, links or pay. */

import { Hono } from 'hono';
import { weekBounds } from '../../../site/crew/shared/workspace-calendar.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { validDay } from '../../../site/kit/time/show-days.ts';
import type { CrewBrief, CrewBriefCard } from '../../../site/records/calendar-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { showAtWork, showsWith } from '../../production/productions.ts';
import { isOpenWork, tasksOn } from '../../production/tasks/tasks.ts';
import { type Env, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { confirmedCrew, isOff } from '../../staffing/shifts/shifts.ts';
import { personOf } from '../crew-members.ts';
import { crewMember } from '../workspace.ts';

/** What one chat message holds, with room to spare. */
const longestMessage = 1900;

/**
 * Calls that are over are dropped by their end and not their start, so a shift still running stays
 * in the brief. A call carries its date only when it differs from the show's, for example for
 * building up the day before.
 */
const callsOf = (town: Town, show: ShowRecord): CrewBriefCard['calls'] => {
  const calls = confirmedCrew(town, show.id)
    .filter(({ status, terms }) => status === 'confirmed' && terms.endsAt > town.clock.stamp())
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map(({ terms: { role, call, date } }) => ({ role, call, ...(date !== show.date && { date }) }));
  // Three door people called at the same hour give three equal objects, and one line is enough.
  // The JSON text serves as the key, which works because each object is built with its fields in
  // the same order. A Map keeps the place of the first one, so the calls stay sorted by start.
  return [...new Map(calls.map((call) => [JSON.stringify(call), call])).values()];
};

/**
 * Tasks without a due day sort as '9', which comes after a date that begins with 2, so they end up
 * last. The owner is empty when nobody is assigned, and `linesOf` turns that into 'Unassigned'.
 */
const cardOf = (town: Town, show: ShowRecord): CrewBriefCard => ({
  title: show.title,
  date: show.date,
  venue: show.venue ?? '',
  flyer: show.flyer && { src: show.flyer.src },
  calls: callsOf(town, show),
  tasks: tasksOn(town, show.id)
    .filter(isOpenWork)
    .sort((one, other) => (one.due || '9').localeCompare(other.due || '9'))
    .map(({ title, assignee, due }) => ({ title, due, owner: personOf(town, assignee)?.name ?? '' })),
});

/**
 * Empty and undefined parts are left out together with their separator, so a show without a venue
 * does not end in a dot.
 */
const joined = (...parts: (string | undefined)[]): string => parts.filter(Boolean).join(' · ');

/**
 * The empty first line sets a show apart from the one before it in the same message.
 */
const linesOf = ({ title, date, venue, calls, tasks }: CrewBriefCard): string[] => [
  '',
  joined(`**${title}**`, dayLabel(date), venue),
  ...calls.map(({ role, call, date }) => joined(`${crewRoleName(role)} call`, clockText(call), dayLabel(date))),
  ...tasks.map(({ title, owner, due }) => joined(`- ${title}`, owner || 'Unassigned', due && `Due ${dayLabel(due)}`)),
  ...(tasks.length ? [] : ['No open assignments.']),
];

/** Messages are cut between lines. */
export const chunksOf = (lines: readonly string[]): string[] => {
  const chunks: string[][] = [[]];
  for (const line of lines) {
    const last = chunks.at(-1) as string[];
    // The line breaks count too: 1,850 characters, a break and a line of 60 make 1,911, which is
    // over 1,900, so that line opens the next message.
    if ([...last, line].join('\n').length > longestMessage) chunks.push([line]);
    else last.push(line);
  }
  // Trimming removes the blank line of a card that happens to open a message.
  return chunks.map((chunk) => chunk.join('\n').trim());
};

/**
 * Without a week, as for a single show, the heading has no range and the answer has no `week` key.
 * The sentence about no shows can then not appear, since that caller passes one show.
 */
const briefOf = (town: Town, shows: readonly ShowRecord[], week?: CrewBrief['week']): CrewBrief => {
  const cards = shows.map((show) => cardOf(town, show));
  const heading = joined('**Crew brief**', week && `${dayLabel(week.start)} – ${dayLabel(week.end)}`);
  return {
    ...(week && { week }),
    showCount: cards.length,
    taskCount: cards.flatMap(({ tasks }) => tasks).length,
    cards,
    chunks: chunksOf([heading, ...(cards.length ? cards.flatMap(linesOf) : ['No shows this week.'])]),
  };
};

export const routes = new Hono<Env>().get('/workspace/discord', (call) => {
  const { town } = call.var;
  const account = crewMember(call);
  const { eventId, week: day = town.clock.day() } = call.req.query();
  // An event id wins over a week. This path does not look at whether the show is off, unlike the
  // week below.
  if (eventId) return call.json(briefOf(town, [showAtWork(town, account, eventId, 'manage').show]));
  const week = validDay(day) ? weekBounds(day) : refuse(400, 'Choose a day of the week.');
  // Days are compared as text, and both ends of the week belong to it.
  const shows = showsWith(town, account, 'manage').filter(
    ({ id, date }) => date >= week.start && date <= week.end && !isOff(town, id),
  );
  return call.json(briefOf(town, shows, week));
});
