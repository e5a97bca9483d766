/** How many people watched each set. A night is one row of `crowdCounts`, which is used to estimate a band's pull. */
import { rosterNameKey } from '../../../site/booking/shared/roster-names.ts';
import type { SetCrowdsView } from '../../../site/records/show-queue-records.ts';
import type { CrowdCount } from '../../booking/band-figures.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { bandNamed } from '../../booking/roster.ts';
import { tallyOf } from '../../money/night/tally.ts';
import { isShowDay } from '../../operations/day/progress.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { checkRevision, refuse } from '../../server/http.ts';
import { toolRoutes } from '../tool-routes.ts';

/** The counted night of a show. Nights from the reference library are left alone, as the next import replaces them. */
const nightOf = ({ town, show }: ShowAtWork): [key: string, night?: CrowdCount] =>
  [...town.crowdCounts].find(([key, night]) => night.show === show.id && !key.startsWith('imported:')) ?? [show.id];

/** The acts of the confirmed lineup, else of the run of show. An act without a page has a key made from its name. */
export const actsOf = ({ town, show }: ShowAtWork): { id: string; name: string }[] => {
  const lineup = confirmedLineup(town, show);
  const sets = runOfShowOf(town, show.id).flatMap(({ kind, activity }) => (kind === 'set' ? activity : []));
  return [...new Set(lineup.length ? lineup : sets)].map((name) => ({
    id: bandNamed(town, name)?.id ?? `act:${rosterNameKey(name)}`,
    name,
  }));
};

const crowdsView = (work: ShowAtWork): SetCrowdsView => {
  const { town, show } = work;
  const [, night] = nightOf(work);
  return {
    title: show.title,
    date: show.date,
    editable: isShowDay(town, show),
    total: tallyOf(town, show.id).admissions || null,
    artists: actsOf(work).map((act) => {
      const { crowd = null, total = null, revision = 0 } = night?.sets.find((set) => set.artistId === act.id) ?? {};
      return { ...act, crowd, total, revision };
    }),
  };
};

export const countSet = (work: ShowAtWork, sent: Sent): void => {
  const { town, show } = work;
  const { artists, editable, total: atDoor } = crowdsView(work);
  const act = artists.find(({ id }) => id === sent.artistId) ?? refuse(400, 'Choose an act on this show.');
  if (!editable) refuse(409, 'Counts open on show day.');
  const crowd = read.needed(read.count, 'Enter how many people watched the set.')(sent.crowd);
  const total = read.count(sent.total);
  if (total !== null && crowd > total) refuse(400, 'More people cannot have watched the set than came to the show.');
  checkRevision(sent.revision ?? 0, act.revision, 'Somebody else counted this set first.');
  const [key, night] = nightOf(work);
  const sets = [
    ...(night?.sets ?? []).filter(({ artistId }) => artistId !== act.id),
    { artistId: act.id, crowd, total, revision: act.revision + 1 },
  ];
  const came = sets.findLast((set) => set.total != null)?.total ?? atDoor ?? 0;
  const room = Math.max(came, ...sets.map((set) => set.crowd));
  town.crowdCounts.set(key, { show: show.id, date: show.date, title: show.title, room, sets });
};

export const routes = toolRoutes('/show/:id/set-crowds', {
  open: (call) => workOn(call, 'doorReport'),
  read: crowdsView,
  write: countSet,
});
