/** Links from typed addresses. Only web addresses and paths of this site become links; others stay text. */
import { html, type Markup, nothing } from '../../kit/markup.ts';

const isFit = (address: string): boolean => {
  const url = URL.canParse(address, location.href) ? new URL(address, location.href) : undefined;
  return /^https?:\/\//i.test(address) ? Boolean(url) : /^[/#]/.test(address) && url?.origin === location.origin;
};

export const typedLink = (address: string, words = address): Markup =>
  isFit(address) ? html`<a href="${address}" target="_blank" rel="noopener noreferrer">${words}</a>` : html`${words}`;

export const linkList = (links: readonly Markup[]): Markup =>
  links.length ? html`<ul class="amb-links">${links.map((link) => html`<li>${link}</li>`)}</ul>` : nothing;
