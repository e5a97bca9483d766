/** The tone of a page: the kind of work it belongs to, which colours it. */
import type { RouteParts } from './room.ts';

export type PageTone =
  'booking' | 'people' | 'artwork' | 'crew' | 'review' | 'live' | 'money' | 'reference' | 'safety' | 'vendors' | 'book';

/** How the pages of one part of the site are coloured, called and marked. */
export interface PageStyle {
  tone(route: RouteParts): PageTone;
  title(route: RouteParts): string;
  mark(heading: Element, tone: PageTone): void;
}
