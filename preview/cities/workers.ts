/** The people to choose from in a show's staff tools: the crew, the show's partners, and the teams of its bands. */
import type { WorkPerson } from '../../site/records/production-store-records.ts';
import { isHere } from '../account/people.ts';
import { crewPeople, personOf } from '../crew/crew-members.ts';
import { teamIds } from '../pages/advances.ts';
import { rowsOn } from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';

/**
 * `already` are people selected before. A form that saves several at once would remove those that it does not offer.
 */
export const workersFor = (town: Town, show: string, already: string[] = []): WorkPerson[] => {
  const bands = [
    ...(town.shows.get(show)?.artistIds ?? []),
    ...rowsOn(town.offers, show).flatMap(({ artistId }) => artistId ?? []),
  ];
  const ids = new Set([
    ...already,
    ...crewPeople(town).map(({ id }) => id),
    ...rowsOn(town.partners, show).map(({ owner }) => owner),
    ...bands.flatMap((band) => teamIds(town, band)),
  ]);
  return [...town.accounts.values()]
    .filter((account) => ids.has(account.id) && isHere(account))
    .flatMap(({ id }) => personOf(town, id) ?? [])
    .sort((one, other) => one.name.localeCompare(other.name));
};

/** The id of one of these people, or a refusal. */
export const workerFrom = (town: Town, show: string, sent: unknown, refusal: string): string =>
  workersFor(town, show).find(({ id }) => id === sent)?.id ?? refuse(400, refusal);
