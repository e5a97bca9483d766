/** The tone of a page: the kind of work it belongs to, which colours it. */
import type { RouteParts } from './room.ts';

export type PageTone =
  'booking' | 'people' | 'artwork' | 'crew' | 'review' | 'live' | 'money' | 'reference' | 'safety' | 'vendors' | 'book';

/** The tones of address segments, written tone by tone. */
export const tonesOf = (table: Partial<Record<PageTone, string>>): ReadonlyMap<string | undefined, PageTone> =>
  new Map(
    (Object.entries(table) as [PageTone, string][]).flatMap(([tone, segments]) =>
      segments.split(' ').map((segment) => [segment, tone]),
    ),
  );

/** How the pages of one part of the house are coloured, called and marked. */
export interface PageStyle {
  tone(route: RouteParts): PageTone;
  title(route: RouteParts): string;
  mark(heading: Element, tone: PageTone): void;
}
