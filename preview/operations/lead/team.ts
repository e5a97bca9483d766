/** The people of a show as the Lead Desk names them, and the fields that its forms have in common. */
import type { WorkPerson } from '../../../site/records/production-store-records.ts';
import { personOf } from '../../crew/crew-members.ts';
import { producersOf, type ShowAtWork } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { confirmedCrew } from '../../staffing/shifts/shifts.ts';

/** Undefined for an account that was removed. */
export const named = (town: Town, id: string | undefined): { name: string } | undefined => {
  const person = personOf(town, id);
  return person && { name: person.name };
};

/** The producers, everybody with a position on the show, and its confirmed crew. */
export const teamOf = ({ town, show, production }: ShowAtWork): WorkPerson[] => {
  const crew = confirmedCrew(town, show.id).flatMap(({ account = [] }) => account);
  return [...new Set([...producersOf(town, show.id), ...Object.values(production.positions).flat(), ...crew])]
    .flatMap((id) => personOf(town, id) ?? [])
    .sort((one, other) => one.name.localeCompare(other.name));
};

export const memberFrom = (work: ShowAtWork, sent: unknown): string =>
  teamOf(work).find(({ id }) => id === sent)?.id ?? refuse(400, 'Choose somebody from this show’s team.');

export const reasonFrom = (sent: Sent): string =>
  text(sent.reason, 1800) || refuse(400, 'Give the reason in a few words.');

export const instantFrom = (sent: unknown, refusal: string): string =>
  /^\d{4}-\d\d-\d\dT/.test(text(sent)) && Date.parse(text(sent))
    ? new Date(text(sent)).toISOString()
    : refuse(400, refusal);
