/** Shows that a band has reposted, and the posts that it was tagged in. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { dateTime, reaction } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BandTags, ShowRepost } from '../../records/show-repost-records.ts';
import './community-shared-show-activity.css';

/** Its measures keep its place free until it has arrived. */
const flyerImage = ({ src, alt, width, height }: NonNullable<ShowRepost['event']['flyer']>, title: string): Markup =>
  html`<img src="${src}" alt="${alt || title}"${width && height && html` width="${width}" height="${height}"`} loading="lazy">`;

const repostCard = ({ id, created, repostedBy, event }: ShowRepost, editable: boolean): Markup =>
  html`<article class="community-post show-repost" data-show-repost="${id}">
    <p class="show-repost-by">reposted by <a href="${repostedBy.href}">${repostedBy.name}</a> <time datetime="${created}">${dateTime(created)}</time></p>
    <a class="show-repost-show" href="${path`#/event/${event.id}`}">
      ${event.flyer?.src && flyerImage(event.flyer, event.title)}
      <h3>${event.title}</h3>
    </a>
    <p class="muted">${[dayLabel(event.date), event.venue].filter(Boolean).join(' • ')}</p>
    ${reaction('event', event.id)}
    ${editable && html`<button type="button" class="text-button" data-action="remove-show-repost" data-page-id="${repostedBy.id}" data-event-id="${event.id}">remove repost</button>`}
  </article>`;

export const showRepostCards = (reposts: readonly ShowRepost[], editable = false): Markup =>
  reposts.length
    ? html`<section class="show-reposts"><h2>shared shows</h2>${reposts.map((repost) => repostCard(repost, editable))}</section>`
    : nothing;

const tagRow = (
  { id, href, targetId, type, title, unread, created }: BandTags['items'][number],
  band: string,
): Markup => {
  const dot = unread && html`<i class="band-tag-dot" role="img" aria-label="Unread tag"></i>`;
  const opening = html`data-action="open-band-tag" data-page-id="${band}" data-id="${id}" data-target-id="${targetId}" data-type="${type}"`;
  return html`<li data-band-tag-row="${id}">
    <a href="${href}" ${opening}>${title}${dot}</a>
    <small>${dayLabel(created, { zone: 'device' })}</small>
  </li>`;
};

export const bandNotificationsMarkup = (tags: BandTags | null | undefined, bandId: string): Markup =>
  tags
    ? html`<details class="panel band-tags">
        <summary>tagged posts ${tags.count > 0 && html`<b class="count-badge">${Math.min(tags.count, 99)}</b>`}</summary>
        <p class="hint">Visible to this band’s approved members and managers.</p>
        ${tags.items.length ? html`<ul>${tags.items.map((item) => tagRow(item, bandId))}</ul>` : html`<p class="muted">No available tagged posts yet.</p>`}
      </details>`
    : nothing;
