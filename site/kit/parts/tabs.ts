/** Tabs of two levels, and the side rail for desks with too many sections for one row. */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, optional, outer } from './extras.ts';
import { countBadge } from './tones.ts';

export interface Tab {
  href: string;
  label: Value;
  current?: boolean;
  count?: number | undefined;
  attributes?: Markup;
}

const tabLink = ({ href, label, current, count, attributes }: Tab): Markup =>
  html`<a href="${href}"${optional('aria-current', current && 'page')} ${attributes}>${label}${count !== undefined && html` ${countBadge(count)}`}</a>`;

interface TabOptions extends Extras {
  /** Tabs of the second level stand below those of the first, and are quieter. */
  level?: 1 | 2;
}

export const tabs = (label: string, items: readonly Tab[], options: TabOptions = {}): Markup =>
  html`<nav ${outer(classes('page-tabs', options.level === 2 && 'sub-tabs'), options)} aria-label="${label}">${items.map(tabLink)}</nav>`;

export interface RailGroup {
  title?: Value;
  items: readonly Tab[];
}

export const rail = (label: string, groups: readonly RailGroup[], extras?: Extras): Markup =>
  html`<nav ${outer('rail', extras)} aria-label="${label}">${groups.map(
    ({ title, items }) => html`<div>${title && html`<p>${title}</p>`}${items.map(tabLink)}</div>`,
  )}</nav>`;

/**
 * A page with its rail beside it. In a narrow window `narrow` (usually a dropdown) replaces the rail; without `narrow`,
 * the rail becomes a row that scrolls.
 */
export const withRail = (side: Value, page: Value, options: Extras & { narrow?: Value } = {}): Markup =>
  html`<div ${outer('with-rail', options)}>
    ${options.narrow && html`<div class="rail-narrow">${options.narrow}</div>`}${side}
    <div class="stack loose">${page}</div>
  </div>`;
