/** Who has to hear that a show is called off, or on again. */
import { path } from '../../site/kit/answers.ts';
import { ownWork } from '../crew/own-work.ts';
import { tell } from '../posts/notices.ts';
import { producersOf } from '../production/productions.ts';
import { rowsOn } from '../server/desk-records.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { waitingFor } from '../staffing/open-work/openings.ts';

/**
 * The booking delegates of the bands whose offer was sent or confirmed, and of those on the public bill without any
 * offer.
 */
export const bandPeople = (town: Town, show: string): string[] => {
  const offers = rowsOn(town.offers, show);
  const { published = false, artistIds = [] } = town.shows.get(show) ?? {};
  const unasked = artistIds.filter((id) => published && !offers.some(({ artistId }) => artistId === id));
  const asked = offers.flatMap(({ status, artistId }) => (['offered', 'confirmed'].includes(status) && artistId) || []);
  const pages = [...unasked, ...asked].map((id) => `artist:${id}`);
  return [...town.memberships.values()].flatMap(({ account, page, actions }) =>
    pages.includes(page) && actions.some((action) => action.startsWith('organization.booking.')) ? account : [],
  );
};

/** The producers, everybody whose work on the show was not declined or ended, and the people of its bands. */
const crewOfShow = (town: Town, show: string): string[] => {
  const workers = [...town.accounts.keys()].filter((account) =>
    ownWork(town, account).some(
      (work) => work.show === show && !['declined', 'expired', 'cancelled'].includes(work.status ?? ''),
    ),
  );
  return [...producersOf(town, show), ...workers, ...bandPeople(town, show)];
};

/** The show's people, and everybody who has applied for work on it. */
export const everybodyOn = (town: Town, show: string): string[] => {
  const openings = [...town.openings.values()].filter((opening) => opening.show === show);
  return [...new Set([...crewOfShow(town, show), ...openings.flatMap((opening) => waitingFor(town, opening))])];
};

/** Notifies everybody concerned. Only the show's own people get the reason, which is never put on the listing. */
export const tellCrewWhetherOn = (town: Town, show: ShowRecord, actor?: string, reason = ''): void => {
  const { id, title, status } = show;
  const text =
    status === 'cancelled' ? `${title} is cancelled.` : `${title} is on again. Check the date and your work on it.`;
  const crew = crewOfShow(town, id);
  for (const account of everybodyOn(town, id))
    tell(town, {
      account,
      kind: 'work',
      show: id,
      urgent: true,
      text,
      href: producersOf(town, id).includes(account) ? path`#/work/show/${id}` : '#/work/home',
      ...(actor && { actor }),
      ...(reason && crew.includes(account) && { note: reason }),
    });
};
