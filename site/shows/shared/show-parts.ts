/** What the members' and the visitors' page of a show are both made of. */
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import type { Day, FlyerCredit } from '../../records/show-records.ts';
import { publicLink } from './event-admission.ts';
import { formatDate } from './show-utils.ts';
import './show-parts.css';

export type Fact = [label: string, value: Value, attributes?: Markup];

export const factList = (facts: readonly Fact[], className = 'ev-facts'): Markup =>
  html`<dl class="${className}">${facts.map(([label, value, attributes]) => html`<div><dt>${label}</dt><dd ${attributes}>${value}</dd></div>`)}</dl>`;

/** A link out of the site; an address that is not fit for one leaves its words. */
export const outsideLink = (address: string | undefined, words: Value, className = ''): Markup => {
  const link = publicLink(address);
  return link
    ? html`<a ${className && html`class="${className}"`} href="${link}" target="_blank" rel="noopener noreferrer">${words}</a>`
    : html`${words}`;
};

export const flyerBy = ({ name, url }: FlyerCredit): Markup =>
  name ? html`Flyer by ${outsideLink(url, name)}` : nothing;

/** A show without a flyer hangs its date. */
export const dateSheet = (day: Day): Markup =>
  html`<div class="ev-flyer ev-date-sheet" aria-hidden="true"><span>${formatDate(day, { weekday: 'short' })}</span><b>${Number(day.slice(8))}</b><span>${formatDate(day, { month: 'short' })}</span></div>`;
