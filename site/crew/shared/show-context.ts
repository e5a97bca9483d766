/** The show that a page of Crew HQ is about, for the header. Pages that have already loaded the show report it here. */
import type { Visit } from '../../kit/room.ts';
import type { DeskShow } from './crew-links.ts';

const shows = new WeakMap<Visit, DeskShow>();

export const showInContext = (visit: Visit, show?: DeskShow): DeskShow | undefined => {
  if (show) shows.set(visit, show);
  return shows.get(visit);
};
