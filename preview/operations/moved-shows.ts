/** Notifies a show's bands of a new date, time or venue that they are not asked to acknowledge. */
import { path } from '../../site/kit/answers.ts';
import { clockText } from '../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import type { ShowFacts } from '../../site/records/operations-records.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { bandPeople } from './cancellation.ts';
import { type Acting, tellPeople } from './desk-news.ts';
import { showFactsOf } from './show-facts.ts';

type Place = Pick<ShowFacts, 'date' | 'doorsTime' | 'time' | 'venue'>;

/** The changed facts in words, so that somebody who is already on the way need only read the notice. */
export const movedTo = (old: Place, next: Place): string[] => {
  const movesDoors = old.doorsTime !== next.doorsTime && next.doorsTime !== '';
  // Music that begins with the doors has no time of its own to report.
  const movesMusic = old.time !== next.time && next.time !== '' && !(movesDoors && next.time === next.doorsTime);
  return [
    ...(old.date === next.date ? [] : [dayLabel(next.date)]),
    ...(movesDoors ? [`doors ${clockText(next.doorsTime)}`] : []),
    ...(movesMusic ? [`music ${clockText(next.time)}`] : []),
    ...(old.venue === next.venue || !next.venue ? [] : [next.venue]),
  ];
};

export const tellBandsOfMove = (acting: Acting, before: ShowRecord): void => {
  const { town, account } = acting;
  const next = showFactsOf(town, town.shows.get(before.id) ?? before);
  // A fact that was empty before does not count as changed.
  const known = Object.entries(showFactsOf(town, before)).filter(([, fact]) => fact);
  const facts = movedTo({ ...next, ...Object.fromEntries(known) }, next);
  if (!facts.length) return;
  const people = bandPeople(town, before.id).filter((id) => id !== account.id);
  tellPeople(acting, people, `the show changed: ${facts.join(', ')}`, path`#/work/home`, { urgent: true });
};
