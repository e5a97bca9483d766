/** On a small screen the way in stays at hand while the page of a show is read. */
import { html, type Markup } from '../../kit/markup.ts';
import type { AdmissionSummary } from '../../records/show-records.ts';

/** The price, unless it is unknown or the link says it. */
export const priceBeside = ({ price, label }: AdmissionSummary): Markup | false =>
  price.type !== 'unknown' && !label.startsWith(price.label) && html`<b class="ev-price">${price.label}</b>`;

export const ticketBar = (link: Markup, admission: AdmissionSummary): Markup =>
  html`<aside class="ev-phone-action" aria-label="Quick admission action">${priceBeside(admission)}${link}</aside>`;

let watcher: IntersectionObserver | undefined;

/** The bar goes while the ticket itself is in view, from its link, which it must not cover, to its small print. */
export const watchTicketLink = (root: HTMLElement): void => {
  watcher?.disconnect();
  const bar = root.querySelector<HTMLElement>('.ev-phone-action');
  const admission = root.querySelector('#event-admission');
  if (!bar || !admission) return;
  watcher = new IntersectionObserver(
    ([entry]) => {
      bar.hidden = entry?.isIntersecting ?? false;
    },
    { rootMargin: '0px 0px -20%' },
  );
  watcher.observe(admission);
};
