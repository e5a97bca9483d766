/** What the reference pages and a band's booking record are both drawn with. */
import { type Markup, nothing } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';

/** An address that is not fit for a link draws nothing. */
export const referenceLink = (address: string | undefined, title: string, className = 'pill small'): Markup =>
  httpsAddress(address) ? outsideLink(address, `${title} ↗`, className) : nothing;
