import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';

interface Heading {
  /** The kind of work, such as "Photography". */
  category: string;
  title: string;
  className?: string;
  /** The page's own links, the main one first. */
  tools?: Value;
}

/** The heading of the desks for photographers, video makers and other specialists. */
export const specialistHeader = ({ category, title, className = '', tools }: Heading): Markup => {
  const words = html`<p class="eyebrow">${category}</p><h1>${title}</h1>`;
  return html`<header class="kx-specialist-header ${className}">${
    isGiven(tools) ? html`<div class="desk-heading"><div class="head-words">${words}</div>${tools}</div>` : words
  }</header>`;
};
