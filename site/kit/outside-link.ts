/** Links out of the site. Their addresses are typed by people, so only a plain `https` address becomes one. */
import { html, type Markup, type Value } from './markup.ts';

/** The address when it is `https` and carries no name or password; otherwise the empty text. */
export const httpsAddress = (address: string | null | undefined): string => {
  try {
    const { protocol, username, password, href } = new URL(address ?? '');
    return protocol === 'https:' && !username && !password ? href : '';
  } catch {
    return '';
  }
};

/** Opens in a new tab; an address that is not fit for a link leaves its words. */
export const outsideLink = (
  address: string | null | undefined,
  words: Value = address,
  className = '',
  attributes?: Markup,
): Markup => {
  const link = httpsAddress(address);
  return link
    ? html`<a ${className && html`class="${className}"`} href="${link}" target="_blank" rel="noopener noreferrer" ${attributes}>${words}</a>`
    : html`${words}`;
};
