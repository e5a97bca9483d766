import { html, type Markup } from '../../kit/markup.ts';

interface Heading {
  /** The kind of work: "Photography". */
  category: string;
  title: string;
  className?: string;
}

/** Heads the work desks of photographers, video makers and other specialists. */
export const specialistHeader = ({ category, title, className = '' }: Heading): Markup =>
  html`<header class="kx-specialist-header ${className}"><p class="eyebrow">${category}</p><h1>${title}</h1></header>`;
