/** The facts of a show that texts, release packs and approvals are based on. */
import { clockValue } from '../../site/kit/time/clock-display.ts';
import type { PackFacts, ShowFacts } from '../../site/records/operations-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { lineupNames } from '../production/guide/lineup.ts';
import { digest, refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isOff } from '../staffing/shifts/shifts.ts';

export const showFactsOf = (town: Town, show: ShowRecord): ShowFacts => ({
  date: show.date,
  time: startTimeOf(show),
  doorsTime: clockValue(show.doorsTime),
  venue: show.venue ?? '',
  venueId: show.venueId ?? '',
  lineup: lineupNames(town, show).join(' / '),
  age: show.age ?? '',
  ticketUrl: show.url ?? '',
});

export const packFactsOf = (town: Town, show: ShowRecord): PackFacts => {
  const { doorsTime, venueId, ...facts } = showFactsOf(town, show);
  return { title: show.title, ...facts, description: show.description ?? '' };
};

/** A fingerprint of the show's public facts. An approval is valid while it stays the same. */
export const factsBasis = (town: Town, id: string): string => {
  const show = town.shows.get(id);
  return show ? digest([show.title, showFactsOf(town, show), isOff(town, id)]).slice(0, 16) : '';
};

export const checkStillOn = (town: Town, id: string): void => {
  if (isOff(town, id)) refuse(400, 'This show is cancelled or unavailable, so nothing new can be added to it.');
};
