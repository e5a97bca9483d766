/** Shows that a band has reposted. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { dateTime, reaction } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ShowRepost } from '../../records/show-repost-records.ts';
import './community-shared-show-activity.css';

/** Width and height reserve the space until the image has loaded. */
const flyerImage = ({ src, alt, width, height }: NonNullable<ShowRepost['event']['flyer']>, title: string): Markup =>
  html`<img src="${src}" alt="${alt || title}"${width && height && html` width="${width}" height="${height}"`} loading="lazy">`;

/**
 * The remove button carries the band and event ids that its request needs, and `data-show-repost`
 * marks the card to take away afterwards. The link is drawn without a picture if the flyer has no
 * `src`. A missing date label or venue is filtered out, so no bullet is left hanging.
 */
const repostCard = ({ id, created, repostedBy, event }: ShowRepost, editable: boolean): Markup =>
  html`<article class="community-post show-repost" data-show-repost="${id}">
    <p class="show-repost-by">reposted by <a href="${repostedBy.href}">${repostedBy.name}</a> <time datetime="${created}">${dateTime(created)}</time></p>
    <a class="show-repost-show" href="${path`#/event/${event.id}`}">
      ${event.flyer?.src && flyerImage(event.flyer, event.title)}
      <h3>${event.title}</h3>
    </a>
    <p class="muted">${[dayLabel(event.date), event.venue].filter(Boolean).join(' • ')}</p>
    ${reaction('event', event.id)}
    ${editable && html`<button type="button" class="text-button" data-action="remove-show-repost" data-page-id="${repostedBy.id}" data-event-id="${event.id}"><span>remove repost</span></button>`}
  </article>`;

/**
 * An empty list draws nothing, not even the heading. The class `show-reposts` is also what
 * `removeRepost` looks for when the last card goes. Cards are read-only unless the caller asks for
 * editing.
 */
export const showRepostCards = (reposts: readonly ShowRepost[], editable = false): Markup =>
  reposts.length
    ? html`<section class="show-reposts"><h2>shared shows</h2>${reposts.map((repost) => repostCard(repost, editable))}</section>`
    : nothing;
