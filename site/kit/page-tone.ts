/** The tone of a page: the kind of work it belongs to, which colours it. */
import type { RouteParts } from './room.ts';

export type PageTone =
  'booking' | 'people' | 'artwork' | 'crew' | 'review' | 'live' | 'money' | 'reference' | 'safety' | 'vendors' | 'book';

/** The tone, title and mark of a page. */
export interface PageStyle {
  tone(route: RouteParts): PageTone;
  title(route: RouteParts): string;
  mark(heading: Element, tone: PageTone): void;
}
