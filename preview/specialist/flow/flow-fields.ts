/** Form fields and lists that the tools of the crew flow share. */
import type { DatedShow } from '../../../site/records/flow-records.ts';
import type { ShowRight } from '../../../site/records/production-store-records.ts';
import type { Account } from '../../account/people.ts';
import { isStarted } from '../../crew/calendar/projects.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { comingFirst, showsWith } from '../../production/productions.ts';
import { refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';

export const wholeNumber = (sent: unknown, least: number, most: number, refusal: string): number => {
  const number = /^-?\d+$/.test(String(sent).trim()) ? Number(sent) : Number.NaN;
  return number >= least && number <= most ? number : refuse(400, refusal);
};

/** The text of a text area. With a `refusal`, an empty one is refused with that message. */
export const written = (sent: unknown, refusal = '', longest = 1500): string =>
  text(typeof sent === 'string' && sent.replaceAll('\r\n', '\n'), longest) || (refusal && refuse(400, refusal));

export const datedShow = ({ id, title, date }: ShowRecord): DatedShow => ({ id, title, date });

/** The started productions on which the account has this right, upcoming shows first. */
export const showsAtWork = (town: Town, account: Account, right: ShowRight): ShowRecord[] =>
  comingFirst(
    town,
    showsWith(town, account, right).filter(({ id }) => isStarted(town.productions.get(id)) && !isOff(town, id)),
  );

export const pickablePeople = (town: Town) =>
  crewPeople(town).map(({ id, name, username }) => ({ id, name, username }));

/** The id of a crew member, or an empty string. Refuses anybody else. */
export const crewFrom = (town: Town, sent: unknown): string =>
  !text(sent) || crewPeople(town).some(({ id }) => id === sent)
    ? text(sent)
    : refuse(400, 'Choose somebody from the crew.');
