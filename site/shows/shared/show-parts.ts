/** What the members' and the visitors' page of a show are both made of. */

import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { showTimeLabels } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { Day, FlyerCredit, PublicShow } from '../../records/show-records.ts';
import './show-parts.css';

export type Fact = [label: string, value: Value, attributes?: Markup];

export const factList = (facts: readonly Fact[], className = 'ev-facts'): Markup =>
  html`<dl class="${className}">${facts.map(([label, value, attributes]) => html`<div><dt>${label}</dt><dd ${attributes}>${value}</dd></div>`)}</dl>`;

export { outsideLink };

/** In the hand the hours stand beside the flyer, and only what is left on the ticket. */
export const hoursInHand = (show: PublicShow, place?: Value): Markup =>
  html`<span class="ev-hours">${[place, ...showTimeLabels(show)].map((fact) => fact && html`<span>${fact}</span>`)}</span>`;

/** For a fact of the ticket that stands beside the flyer as well. */
export const saidInHand = html`data-said-in-hand`;

export const flyerBy = ({ name, url }: FlyerCredit): Markup =>
  name ? html`Flyer by ${outsideLink(url, name)}` : nothing;

/** A show without a flyer hangs its date. */
export const dateSheet = (day: Day): Markup =>
  validDay(day)
    ? html`<div class="ev-flyer ev-date-sheet" aria-hidden="true">
        <span>${dayLabel(day, { as: 'Fri' })}</span><b>${Number(day.slice(8))}</b><span>${dayLabel(day, { as: 'Mar' })}</span>
      </div>`
    : nothing;
