/** Links to addresses that strangers sent in or an import brought. Those may still be plain `http`. */
import { html, type Markup, type Value } from '../../kit/markup.ts';

/** Nothing for an address that is not on the web, or that carries a name or a password. */
export const webLink = (address: string | undefined, words: Value, className = ''): Markup | undefined => {
  const url = URL.parse(address ?? '');
  return url && /^https?:\/\//i.test(address ?? '') && !url.username && !url.password
    ? html`<a ${className && html`class="${className}"`} href="${url.href}" target="_blank" rel="noopener noreferrer">${words}</a>`
    : undefined;
};
