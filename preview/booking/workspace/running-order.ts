/** The order of the confirmed lineup, and who in it is local or on tour. */
import { rosterNameKey } from '../../../site/booking/shared/roster-names.ts';
import type { LineupEntry } from '../../../site/records/booking-records.ts';
import { lineupNames, setLineup } from '../../production/guide/lineup.ts';
import { changeProduction, checkProduction, type ShowAtWork } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, texts } from '../../server/http.ts';
import { offerState, offerTo, sameName } from '../offers.ts';
import { confirmedArtists } from '../packets.ts';

/**
 * Both conditions must hold: an act named on the bill of an unpublished show still reads "Not
 * announced". Names are compared with sameName, because the bill holds names and no ids.
 */
export const publicStateOf = ({ town, show }: Pick<ShowAtWork, 'town' | 'show'>, name: string): string =>
  show.published && lineupNames(town, show).some((billed) => sameName(billed, name))
    ? 'On the public bill'
    : 'Not announced';

export const lineupEntries = (work: ShowAtWork): Required<LineupEntry>[] =>
  confirmedArtists(work.town, work.show).map(({ id: band, name }) => {
    // A confirmed act without a band id gets one made from its name, so that the page can send it
    // back and a locality can be stored under it.
    const id = band || `name:${rosterNameKey(name)}`;
    const offer = offerTo(work.town, work.show.id, name);
    return {
      id,
      name,
      status: offer ? offerState(work.town, offer) : 'confirmed',
      publicState: publicStateOf(work, name),
      locality: work.production.localities?.[id] ?? 'not_recorded',
    };
  });

/** Reorders the lineup. A public bill gets the new order only for the acts it already names, and nobody is notified. */
export const reorderLineup = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show, production } = work;
  checkProduction(production, sent.projectRevision);
  const entries = lineupEntries(work);
  // Repeated ids collapse here, and flatMap below then drops the ids that match no entry.
  const ids = [...new Set(texts(sent.ids))];
  const ordered = ids.flatMap((id) => entries.find((entry) => entry.id === id) ?? []);
  // The first comparison catches an unknown id, the second a missing act. With A, B and C
  // confirmed, sending A, B, X gives 2 found of 3 sent, and sending A, B gives 2 of 3 entries;
  // both are refused before anything is written.
  if (ordered.length !== ids.length || ordered.length !== entries.length)
    refuse(409, 'The confirmed lineup changed since you opened it.');
  // An act for which no locality was sent keeps its stored one. Object() turns a missing map into
  // an empty one.
  const localities = Object.fromEntries(
    ordered.map(({ id, locality }) => [
      id,
      oneOf(
        ['local', 'touring', 'not_recorded'] as const,
        Object(sent.localities)[id] ?? locality,
        'Choose local or touring.',
      ),
    ]),
  );
  for (const [place, { name }] of ordered.entries()) Object.assign(offerTo(town, show.id, name) ?? {}, { place });
  // findIndex gives -1 for a billed name outside the confirmed lineup; adding 1 makes that 0,
  // which falls through to the last place. With three acts the places are 1 to 3 and such a name
  // gets 4.
  const placeOf = (name: string) => ordered.findIndex((entry) => sameName(entry.name, name)) + 1 || ids.length + 1;
  const billed = lineupNames(town, show);
  const names = [...billed].sort((one, other) => placeOf(one) - placeOf(other));
  // The show is rewritten, and its view revision raised, just when the order on the bill really
  // differs.
  if (names.some((name, at) => name !== billed[at]))
    town.shows.set(show.id, { ...setLineup(town, show, names), viewRevision: show.viewRevision + 1 });
  changeProduction(town, show.id, account.id, `Running order: ${ordered.map(({ name }) => name).join(', ')}`, {
    localities,
  });
};
