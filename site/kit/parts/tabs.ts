/** Tabs of two levels, and the side rail for desks with more sections than a row holds. */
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
  /** The second level stands below the first and is quieter. */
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

/** A rail beside its page. In a narrow window `narrow` (a select, mostly) takes its place; without one it scrolls as a row. */
export const withRail = (side: Value, page: Value, options: Extras & { narrow?: Value } = {}): Markup =>
  html`<div ${outer('with-rail', options)}>
    ${options.narrow && html`<div class="rail-narrow">${options.narrow}</div>`}${side}
    <div class="stack loose">${page}</div>
  </div>`;
