/** Links to other sites. Their addresses are typed by people, so only plain `https` addresses become links. */
import { html, type Markup, type Value } from './markup.ts';

/** The address if it is `https` without a user name or password; otherwise an empty text. */
export const httpsAddress = (address: string | null | undefined): string => {
  try {
    const { protocol, username, password, href } = new URL(address ?? '');
    return protocol === 'https:' && !username && !password ? href : '';
  } catch {
    return '';
  }
};

/** A link that opens in a new tab. If the address is unsafe, only the text is shown. */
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
