/** The page of one K.X TV release. */
import { apiError } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { VideoList } from '../../records/music-records.ts';
import { videoSection } from '../shared/community-video.ts';

/**
 * Uses only the first item of the list. An empty list leaves release undefined, which becomes a
 * 404 error instead of a blank page.
 */
export const releasePage = ({ items: [release] }: VideoList): Markup => {
  if (!release) throw apiError('This K.X TV release is unavailable.', 404);
  return html`<header class="page-heading"><h1>${release.title}</h1></header>${videoSection([release])}`;
};
