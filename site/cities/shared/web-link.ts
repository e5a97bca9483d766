/** Links to addresses from strangers or from an import. These may still be plain `http`. */
import { html, type Markup, type Value } from '../../kit/markup.ts';

/** `undefined` for an address that is not on the web, or that contains a user name or a password. */
export const webLink = (address: string | undefined, words: Value, className = ''): Markup | undefined => {
  const url = URL.parse(address ?? '');
  return url && /^https?:\/\//i.test(address ?? '') && !url.username && !url.password
    ? html`<a ${className && html`class="${className}"`} href="${url.href}" target="_blank" rel="noopener noreferrer">${words}</a>`
    : undefined;
};
