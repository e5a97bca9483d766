/** The rooms of the page's look: the kind of work a page belongs to, which colours it. */
import type { RouteParts } from './room.ts';

export type VisualRoom =
  'booking' | 'people' | 'artwork' | 'crew' | 'review' | 'live' | 'money' | 'reference' | 'safety' | 'vendors' | 'book';

/** The rooms of address segments, written room by room. */
export const roomsOf = (table: Partial<Record<VisualRoom, string>>): ReadonlyMap<string | undefined, VisualRoom> =>
  new Map(
    (Object.entries(table) as [VisualRoom, string][]).flatMap(([room, segments]) =>
      segments.split(' ').map((segment) => [segment, room]),
    ),
  );

/** How the pages of one part of the house are coloured, called and marked. */
export interface PageStyle {
  room(route: RouteParts): VisualRoom;
  title(route: RouteParts): string;
  mark(heading: Element, room: VisualRoom): void;
}
