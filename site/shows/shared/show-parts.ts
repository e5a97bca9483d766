/** Shared by the members' and the visitors' page of a show. */

import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { Day, FlyerCredit } from '../../records/show-records.ts';
import './show-parts.css';

export type Fact = [label: string, value: Value, attributes?: Markup];

export const factList = (facts: readonly Fact[], className = 'ev-facts'): Markup =>
  html`<dl class="${className}">${facts.map(([label, value, attributes]) => html`<div><dt>${label}</dt><dd ${attributes}>${value}</dd></div>`)}</dl>`;

export { outsideLink };

export const flyerBy = ({ name, url }: FlyerCredit): Markup =>
  name ? html`Flyer by ${outsideLink(url, name)}` : nothing;

/** The date in large type, for a show without a flyer. */
export const dateSheet = (day: Day): Markup =>
  validDay(day)
    ? html`<div class="ev-flyer ev-date-sheet" aria-hidden="true">
        <span>${dayLabel(day, { as: 'Fri' })}</span><b>${Number(day.slice(8))}</b><span>${dayLabel(day, { as: 'Mar' })}</span>
      </div>`
    : nothing;
